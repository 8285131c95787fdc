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

// Whether a file or folder belongs to root or to the owner of the program, and nobody else can change it:
// what is loaded from elsewhere could be anybody's.
bool isWrittenByInstallerOnly(const std::string& path);

} // namespace lorimel
