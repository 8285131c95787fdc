#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// What is taken off the end of a name.
enum CleanParts : unsigned {
    ImportCleanYears = 1,
    ImportCleanBrackets = 2,
    ImportCleanAll = 255,
    ImportKeepNumbers = 0x100, // also one in front, which is mostly that of a track
};

// "Blue Hours" for "01_Blue_Hours (Live)".
std::string VQTagLibImportCleanName(std::string_view name, unsigned parts = ImportCleanAll);

struct CleanedTitle {
    std::string text;
    int rounds; // how often something was taken off
};
CleanedTitle VQTagLibImportTitleCleanup(std::string_view title, unsigned parts);

} // namespace lorimel
