/*
 * Tells names apart by the numbers in them, and finds names that differ by a slip of spelling.
 * Numbers are read word by word from the plain, lower-case form of a name, while the count of
 * edits works on the two texts just as the caller passes them, so case and blanks count there. The
 * two tests do not depend on each other and keep no state.
 */
#include "matching/NameFit.h"

#include <algorithm>
#include <numeric>
#include <string>
#include <utility>
#include <vector>

#include "matching/SongVersion.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

// As digits with blanks between them, without zeros in front.
std::string numbersOf(std::string_view name) {
    constexpr std::string_view roman[] = {"ii", "iii", "iv", "vi", "vii", "viii", "ix"}; // "I", "V" are words
    constexpr std::string_view values[] = {"2", "3", "4", "6", "7", "8", "9"};
    std::string numbers;
    // "Part IV" gives "4 ", "Track 07" gives "7 " and "Hits" gives an empty text. A zero is kept
    // only behind another digit of the same word, as in "10".
    for (const std::string& word : wordsOf(plainName(name))) {
        const auto found = std::ranges::find(roman, word);
        for (const char c : found == std::end(roman) ? word : values[found - std::begin(roman)])
            if (isDigitByte(c) && (c != '0' || (!numbers.empty() && numbers.back() != ' '))) numbers += c;
        if (!numbers.empty() && numbers.back() != ' ') numbers += ' ';
    }
    return numbers;
}

// As many letters as have to be added, taken away or exchanged.
std::size_t editsBetween(const std::u32string& a, const std::u32string& b) {
    // One row of the edit table is enough: before round i, costs[j] holds the edits from the first
    // i letters of a to the first j letters of b.
    std::vector<std::size_t> costs(b.size() + 1);
    std::iota(costs.begin(), costs.end(), 0);
    for (std::size_t i = 0; i < a.size(); ++i) {
        std::size_t diagonal = std::exchange(costs[0], i + 1);
        for (std::size_t j = 0; j < b.size(); ++j) {
            const std::size_t exchanged = diagonal + (a[i] != b[j]);
            diagonal = costs[j + 1];
            costs[j + 1] = std::min({exchanged, diagonal + 1, costs[j] + 1});
        }
    }
    return costs.back();
}

} // namespace

std::string plainName(std::string_view name) {
    return VQStringCollapseSpaces(
        VQStrReplaceChar(VQStringUnicodeLowercase(VQStringUnicodeNormalize(name)), '_', ' '));
}

bool haveOtherNumbers(std::string_view a, std::string_view b) {
    return numbersOf(a) != numbersOf(b);
}

bool differInFewLetters(std::string_view a, std::string_view b) {
    constexpr std::size_t shortest = 5, lettersForEdit = 8, longest = 300;
    constexpr char32_t firstIdeograph = 0x2E80; // each is a word or syllable
    const std::u32string lettersOfA = VQStringUTF8ToUTF32(a), lettersOfB = VQStringUTF8ToUTF32(b);
    const auto [shorter, longer] = std::minmax({lettersOfA.size(), lettersOfB.size()});
    const std::size_t allowed = std::max<std::size_t>(1, shorter / lettersForEdit);
    // The tests of length come first because max must not get an empty range, and because they
    // bound the table that editsBetween works through.
    return longer >= shortest && longer <= longest && longer - shorter <= allowed &&
           std::ranges::max(lettersOfA + lettersOfB) < firstIdeograph &&
           editsBetween(lettersOfA, lettersOfB) <= allowed;
}

} // namespace lorimel
