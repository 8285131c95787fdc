#pragma once

#include <string>
#include <string_view>

// What is taken off the end of a name.
enum VQTagLibImportCleanParts : unsigned {
    kVQTagLibImportCleanYears = 1,
    kVQTagLibImportCleanBrackets = 2,
    kVQTagLibImportCleanAll = 255,
};

// "Blue Hours" for "01_Blue_Hours (Live)".
std::string VQTagLibImportCleanName(std::string_view name, unsigned parts = kVQTagLibImportCleanAll);

struct VQTagLibImportCleanedTitle {
    std::string text;
    int rounds; // how often something was taken off
};
VQTagLibImportCleanedTitle VQTagLibImportTitleCleanup(std::string_view title, unsigned parts);
