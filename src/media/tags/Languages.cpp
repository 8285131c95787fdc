/*
 * Finds languages by searching VQLanguageTable from top to bottom. A code must match a whole code,
 * while free text goes through rules that get looser, so the order of rules and rows decides which
 * language is found.
 */
#include "tags/Languages.h"

#include <algorithm>

#include "tags/LanguageTable.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

// From the strictest to the loosest way to mean a language.
using Rule = bool (*)(const LanguageRow& language, std::string_view text);
constexpr Rule rules[] = {
    [](const LanguageRow& language, std::string_view text) {
        return equalsIgnoringCase(language.name, text) || equalsIgnoringCase(language.code, text) ||
               equalsIgnoringCase(language.ownCode, text) || equalsIgnoringCase(language.shortCode, text);
    },
    [](const LanguageRow& language, std::string_view text) {
        // Languages with a short code get the first chance at a beginning such as "Engl"; the same
        // test without that condition follows further down.
        return !language.shortCode.empty() && startsIgnoringCase(language.name, text);
    },
    [](const LanguageRow& language, std::string_view text) {
        return !language.shortCode.empty() && startsIgnoringCase(text, language.name);
    },
    [](const LanguageRow& language, std::string_view text) {
        return startsIgnoringCase(language.name, text);
    },
    [](const LanguageRow& language, std::string_view text) {
        return startsIgnoringCase(text, language.name);
    },
    [](const LanguageRow& language, std::string_view text) {
        // An empty short code would be the start of any text, so it is ruled out first.
        return text.size() <= 3 && !language.shortCode.empty() &&
               startsIgnoringCase(text, language.shortCode);
    },
};

} // namespace

std::string VQLanguageNameFromCode(std::string_view code) {
    // Only the code asked for is made lower case, so the table must have its codes that way.
    const std::string lowerCode = asLowerCase(code);
    for (const LanguageRow& language : VQLanguageTable)
        if (language.code == lowerCode) return std::string(language.name);
    return {};
}

std::string VQLanguageCodeFromText(std::string_view text) {
    // An empty text is the start of every name and would get some language by chance.
    if (text.empty()) return {};
    // Each rule sees the whole table before the next one, so a loose match in an early row cannot
    // beat an exact one further down.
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
