#include "matching/NameFit.h"

#include <algorithm>
#include <numeric>
#include <string>
#include <utility>
#include <vector>

#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

using Numbers = std::vector<std::string>;

bool isOneOf(std::string_view word, std::initializer_list<std::string_view> words) {
    return std::ranges::find(words, word) != words.end();
}

std::string numberOf(std::string_view word) {
    constexpr std::string_view roman[] = {"ii", "iii", "iv", "vi", "vii", "viii", "ix"}; // "I", "V" are words
    constexpr int values[] = {2, 3, 4, 6, 7, 8, 9};
    if (const auto found = std::ranges::find(roman, word); found != std::end(roman))
        return std::to_string(values[found - std::begin(roman)]);
    if (!std::ranges::all_of(word, isDigitByte)) return {};
    const std::size_t start = std::min(word.find_first_not_of('0'), word.size() - 1);
    return std::string(word.substr(start));
}

bool isYear(std::string_view number) {
    return number.size() == 4 && (number.starts_with("19") || number.starts_with("20"));
}

// The numbers of a name, without those of discs. In brackets only what counts volumes is one: "(Part 2)",
// "(2)", but not "(2009 Remaster)". Digits stand apart from letters: "Vol2" has a 2.
class NumberReader {
  public:
    explicit NumberReader(std::string_view name) {
        for (const char each : name) {
            const char c = VQCharToLower(each);
            const bool isInWord = isLetterByte(c) || isDigitByte(c) || static_cast<unsigned char>(c) >= 0x80;
            if (!isInWord || (!m_word.empty() && isDigitByte(c) != isDigitByte(m_word.back()))) endWord();
            if (isInWord) m_word += c;
            if (std::string_view("([{").find(c) != std::string_view::npos) endGroup(true);
            if (std::string_view(")]}").find(c) != std::string_view::npos) endGroup(false);
        }
        endWord();
    }
    Numbers numbers;

  private:
    void endWord() {
        if (m_word.empty()) return;
        const std::string number = numberOf(m_word);
        const bool isDisc = isOneOf(m_before, {"cd", "disc", "disk"});
        const bool isVolume = isOneOf(m_before, {"vol", "volume", "part", "pt", "no", "book"});
        if (!number.empty() && !isDisc && (!m_isInBrackets || isVolume)) numbers.push_back(number);
        m_alone = m_before.empty() && !isYear(number) ? number : std::string();
        m_before = std::exchange(m_word, {});
    }
    void endGroup(bool isInBrackets) {
        if (m_isInBrackets && !m_alone.empty()) numbers.push_back(m_alone);
        m_isInBrackets = isInBrackets;
        m_before.clear();
        m_alone.clear();
    }

    std::string m_word, m_before, m_alone; // the last: a number with no other word in its brackets
    bool m_isInBrackets = false;
};

// As many letters as have to be added, taken away or exchanged.
std::size_t editsBetween(const std::u32string& a, const std::u32string& b) {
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
    const Numbers first{"1"};
    Numbers ofA = NumberReader(a).numbers, ofB = NumberReader(b).numbers;
    if (ofA.empty()) std::swap(ofA, ofB);
    if (ofB.empty() && (ofA == first || std::ranges::all_of(ofA, isYear))) return false;
    return ofA != ofB;
}

bool differInFewLetters(std::string_view a, std::string_view b) {
    constexpr std::size_t shortest = 5, lettersForEdit = 8, longest = 300;
    constexpr char32_t firstIdeograph = 0x2E80; // each is a word or syllable
    const std::u32string lettersOfA = VQStringUTF8ToUTF32(a), lettersOfB = VQStringUTF8ToUTF32(b);
    const auto [shorter, longer] = std::minmax({lettersOfA.size(), lettersOfB.size()});
    const std::size_t allowed = std::max<std::size_t>(1, shorter / lettersForEdit);
    return longer >= shortest && longer <= longest && longer - shorter <= allowed &&
           std::ranges::max(lettersOfA + lettersOfB) < firstIdeograph &&
           editsBetween(lettersOfA, lettersOfB) <= allowed;
}

} // namespace lorimel
