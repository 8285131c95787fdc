#include "tags/Languages.h"

#include <algorithm>

#include "tags/LanguageTable.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

bool startsWith(std::string_view text, std::string_view start) {
    return text.size() >= start.size() && equalsIgnoringCase(text.substr(0, start.size()), start);
}

bool isEqual(std::string_view column, std::string_view text) {
    return column.size() == text.size() && equalsIgnoringCase(column, text);
}

// From the strictest to the loosest way to mean a language.
using Rule = bool (*)(const LanguageRow& language, std::string_view text);
constexpr Rule rules[] = {
    [](const LanguageRow& language, std::string_view text) {
        return isEqual(language.name, text) || isEqual(language.code, text) ||
               isEqual(language.ownCode, text) || isEqual(language.shortCode, text);
    },
    [](const LanguageRow& language, std::string_view text) {
        return !language.shortCode.empty() && startsWith(language.name, text);
    },
    [](const LanguageRow& language, std::string_view text) {
        return !language.shortCode.empty() && startsWith(text, language.name);
    },
    [](const LanguageRow& language, std::string_view text) { return startsWith(language.name, text); },
    [](const LanguageRow& language, std::string_view text) { return startsWith(text, language.name); },
    [](const LanguageRow& language, std::string_view text) {
        return text.size() <= 3 && !language.shortCode.empty() && startsWith(text, language.shortCode);
    },
};

} // namespace

std::string VQLanguageNameFromCode(std::string_view code) {
    const std::string lowerCode = asLowerCase(code);
    for (const LanguageRow& language : VQLanguageTable)
        if (language.code == lowerCode) return std::string(language.name);
    return {};
}

std::string VQLanguageCodeFromText(std::string_view text) {
    if (text.empty()) return {};
    for (const Rule rule : rules)
        for (const LanguageRow& language : VQLanguageTable)
            if (rule(language, text)) return std::string(language.code);
    return {};
}

std::vector<std::string> VQLanguageNameList() {
    std::vector<std::string> names;
    for (const LanguageRow& language : VQLanguageTable)
        if (language.isOffered) names.emplace_back(language.name);
    std::sort(names.begin(), names.end());
    return names;
}

} // namespace lorimel
