#pragma once

#include <functional>
#include <string>

namespace lorimel {

struct CrashNotice {
    std::string title, message;
    std::function<void()> continued; // when the user wants to tell more
};

// Starts the crash reporter if the program came with one, which then sends the reports of earlier runs. After
// a crash it shows the notice. Once in each run.
void VQCrashReportingStart(const std::function<void(const CrashNotice&)>& show);

} // namespace lorimel
