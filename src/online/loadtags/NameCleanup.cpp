/*
 * Strips a name of what surrounds the title: a number in front, brackets at the end and a year
 * behind it, as the flags ask. Separators are unified first, then rounds of cleaning run until one
 * changes nothing, since each removal can uncover the next.
 */
#include "loadtags/NameCleanup.h"

#include <utility>

#include "matching/TextCleanup.h"
#include "text/Characters.h"
#include "text/Dates.h"
#include "text/TextEncoding.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

std::string_view withoutYear(std::string_view title) {
    const std::size_t yearStart = title.find_last_not_of("0123456789") + 1;
    // A title of digits alone, such as "1999", has its start at 0 here, because npos + 1 wraps
    // around, and is kept.
    if (yearStart < 2 || yearStart == title.size()) return title;
    const auto separates = [](char c) { return VQIsSpaceOrControl(c) || c == '-' || c == '='; };
    const std::string_view year = title.substr(yearStart);
    std::string_view head = title.substr(0, yearStart);
    if (!separates(head.back()) || !VQYearIsPlausible(VQToken(year).number)) return title;
    while (!head.empty() && separates(head.back())) head.remove_suffix(1);
    // Counts characters, not bytes. "Album - 1999" becomes "Album", 5 against 4, but "Live 1999"
    // stays whole.
    return VQStringUTF8ToUTF32(head).size() > year.size() ? head : title;
}

std::string withoutFront(std::string_view name, unsigned parts) {
    return parts & ImportKeepNumbers ? withoutSignsAround(name) : VQTextStripLeadingNumber(name);
}

std::string withoutBrackets(std::string_view title, unsigned parts) {
    std::string text = withoutFront(title, parts);
    if (!text.empty() && std::string_view(")]}").find(text.back()) != std::string_view::npos) {
        const std::size_t opening = text.find_last_of("([{");
        // A title that is entirely in brackets is kept, or nothing would be left of it.
        if (opening != text.npos && opening > 0) return VQTextTrim(std::string_view(text).substr(0, opening));
    }
    return text;
}

} // namespace

CleanedTitle VQTagLibImportTitleCleanup(std::string_view name, unsigned parts) {
    constexpr int mostRounds = 16;
    std::string text(name);
    int rounds = 0;
    // "Album 1999 (Live)" loses its brackets in the first round and its year in the second; the
    // third changes nothing and is not counted, so the result says 2.
    while (rounds < mostRounds) {
        const std::string_view title = parts & ImportCleanYears ? withoutYear(text) : text;
        std::string next = parts & ImportCleanBrackets ? withoutBrackets(title, parts) : std::string(title);
        if (next == text) break;
        text = std::move(next);
        ++rounds;
    }
    return {std::move(text), rounds};
}

std::string VQTagLibImportCleanName(std::string_view name, unsigned parts) {
    const std::string text = VQTextUnifySeparators(VQTextUnderscoresToSpaces(name));
    // The front is stripped once more because the rounds touch it only when brackets are to be
    // cleaned.
    return withoutFront(VQTagLibImportTitleCleanup(text, parts).text, parts);
}

} // namespace lorimel
