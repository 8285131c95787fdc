/*
 * Grades how well two names fit: same, alike, contrary, or silent when either has no value.
 * fitOfNames compares whole names by the letters that lettersOf leaves, then allows for slips and
 * cut ends. The functions for titles, albums and editions try the whole names first and then the
 * names without those remarks that may differ; the one for credits goes on to compare the people.
 * standsForNoName reduces names to the same letters to look them up among the placeholders.
 */
#include "matching/Spelling.h"

#include <algorithm>
#include <numeric>
#include <ranges>
#include <set>
#include <utility>

#include "matching/NameMatch.h"
#include "matching/Remarks.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

// Each word maps to the form that is compared. "and" maps to nothing because "&" leaves no letters
// either.
constexpr std::pair<std::string_view, std::string_view> sameWords[] = {
    {"part", "pt"}, {"volume", "vol"}, {"number", "no"}, {"and", ""}, {"featuring", "feat"}, {"ft", "feat"}};

// As capitals show them, and keyboards that lack them.
constexpr std::pair<char32_t, std::u32string_view> sameLetters[] = {
    {U'ß', U"ss"}, {U'œ', U"oe"}, {U'æ', U"ae"}, {U'ø', U"o"}, {U'ł', U"l"},
    {U'đ', U"d"},  {U'ð', U"d"},  {U'þ', U"th"}, {U'ı', U"i"}, {U'ς', U"σ"}};

// Of the letters that are no ASCII.
std::string withPlainLetters(const std::string& name) {
    std::u32string letters;
    for (const char32_t c : VQStringUTF8ToUTF32(name)) {
        // "ß" becomes "ss", so that "Straße" meets "STRASSE". Other signs beyond ASCII that are no
        // letter, number or mark become blanks and so end a word.
        const auto row = std::ranges::find(sameLetters, c, [](const auto& each) { return each.first; });
        if (row != std::end(sameLetters))
            letters += row->second;
        else
            letters += c < 0x80 || QChar::isLetterOrNumber(c) || QChar::isMark(c) ? c : U' ';
    }
    return VQStringUTF32ToUTF8(letters);
}

// What programs write for want of a name, with any number for a 1.
constexpr std::string_view noNames =
    "track 1|audio track 1|side a 1|side b 1|titel 1|nummer 1|seite a 1|seite b 1|piste 1|pista 1|traccia 1|"
    "faixa 1|spår 1|spor 1|raita 1|ścieżka 1|stopa 1|sáv 1|дорожка 1|трек 1|トラック 1|音轨 1|"
    "unknown|unknown title|unknown artist|unknown album|unbekannter interpret|unbekannter künstler|"
    "unbekanntes album|artiste inconnu|album inconnu|artista desconocido|álbum desconocido|"
    "artista sconosciuto|album sconosciuto|artista desconhecido|álbum desconhecido|onbekende artiest|"
    "onbekend album|nieznany wykonawca|nieznany album|okänd artist|okänt album|ukendt kunstner|ukendt album|"
    "ukjent artist|ukjent album|tuntematon esittäjä|tuntematon albumi|neznámý interpret|neznámé album|"
    "ismeretlen előadó|ismeretlen album|неизвестный исполнитель|неизвестный альбом|不明なアーティスト|"
    "不明なアルバム|未知艺术家|未知专辑";

// As digits with blanks between them, without zeros in front.
std::string numbersOf(std::string_view name) {
    constexpr std::string_view roman[] = {"ii", "iii", "iv", "vi", "vii", "viii", "ix"}; // "I", "V" are words
    constexpr std::string_view values[] = {"2", "3", "4", "6", "7", "8", "9"};
    std::string numbers;
    // "Part II" gives "2 ", just as "Part 2" does. A word without digits adds nothing, not even a
    // blank.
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
    std::vector<std::size_t> costs(b.size() + 1);
    std::iota(costs.begin(), costs.end(), 0);
    for (std::size_t i = 0; i < a.size(); ++i) {
        // diagonal keeps the value that costs[j] had before this round overwrote it. From "ab" to
        // "b" the row goes from 0 1 over 1 1 to 2 1, which makes one edit.
        std::size_t diagonal = std::exchange(costs[0], i + 1);
        for (std::size_t j = 0; j < b.size(); ++j) {
            const std::size_t exchanged = diagonal + (a[i] != b[j]);
            diagonal = costs[j + 1];
            costs[j + 1] = std::min({exchanged, diagonal + 1, costs[j] + 1});
        }
    }
    return costs.back();
}

// As misspelt names do.
bool differInFewLetters(std::string_view a, std::string_view b) {
    constexpr std::size_t shortest = 5, lettersForEdit = 8, longest = 300;
    constexpr char32_t firstIdeograph = 0x2E80; // each is a word or syllable
    const std::u32string lettersOfA = VQStringUTF8ToUTF32(a), lettersOfB = VQStringUTF8ToUTF32(b);
    const auto [shorter, longer] = std::minmax({lettersOfA.size(), lettersOfB.size()});
    // "kitchen" and "kitchin" pass: 7 / 8 is 0, so the minimum of one edit applies. From 16
    // letters on, two are allowed.
    const std::size_t allowed = std::max<std::size_t>(1, shorter / lettersForEdit);
    return longer >= shortest && longer <= longest && longer - shorter <= allowed &&
           std::ranges::max(lettersOfA + lettersOfB) < firstIdeograph &&
           editsBetween(lettersOfA, lettersOfB) <= allowed;
}

Fit fitWithoutRemarks(std::string_view own, std::string_view known, unsigned topics) {
    const Fit whole = fitOfNames(own, known);
    // Equal names need no closer look, and cutting remarks cannot help a name without a value.
    if (whole == Fit::Same || whole == Fit::Silent) return whole;
    if (topics & OnVersion) {
        const std::string version = versionOfTitle(own), other = versionOfTitle(known);
        // Versions are compared before they are cut off below, or "Song (Live)" would fit "Song".
        if (version != other && lettersOf(version) != lettersOf(other)) return Fit::Contrary;
    }
    // std::max goes by the order of the Fit values, so cutting remarks can raise the grade but not
    // lower it.
    return std::max(whole, fitOfNames(withoutRemarks(own, topics), withoutRemarks(known, topics)));
}

// Old tags have room for thirty letters.
bool isCutOff(std::string_view own, std::string_view known) {
    constexpr std::size_t shortestCut = 25;
    // This works one way: own may be the beginning of known, not the reverse. The size is in
    // bytes.
    return own.size() >= shortestCut && plainName(known).starts_with(plainName(own));
}

} // namespace

std::string lettersOf(std::string_view name) {
    const std::string plain = VQStringUnicodeFold(plainName(name));
    std::string letters, word;
    const auto endWord = [&] {
        const auto row = std::ranges::find(sameWords, word, [](const auto& each) { return each.first; });
        // The article goes only in front: "The Band" gives "band", "Over the Sea" gives
        // "overthesea".
        const bool isArticle = letters.empty() && word == "the";
        if (!isArticle) letters += row == std::end(sameWords) ? word : row->second;
        word.clear();
    };
    // Bytes with the high bit belong to characters beyond ASCII and stay. An apostrophe is skipped
    // without ending the word, so "don't" gives "dont".
    for (const char c : isASCIIText(plain) ? plain : withPlainLetters(plain))
        if (isLetterByte(c) || isDigitByte(c) || c & 0x80)
            word += c;
        else if (c != '\'')
            endWord();
    endWord();
    // A name made of dropped words alone, such as "The The", falls back to its plain form instead
    // of becoming empty.
    return letters.empty() ? plain : letters;
}

bool standsForNoName(std::string_view name) {
    // Built on the first call and kept until the program ends. The entries pass through lettersOf
    // because the names looked up do too.
    static const auto& all = *new std::set<std::string>([] {
        std::set<std::string> letters;
        for (const auto each : std::views::split(noNames, '|'))
            letters.insert(lettersOf({each.begin(), each.end()}));
        return letters;
    }());
    // "Unknown Album (12/3/2004 9:11:00 PM)", but not "The Unknown"
    std::string letters = lettersOf(VQStringStripBracketed(name));
    // Whatever number stands at the end becomes the 1 of the table: "Track 07" gives "track07" and
    // then "track1".
    if (const std::size_t number = letters.find_last_not_of("0123456789") + 1; number < letters.size())
        letters.replace(number, letters.npos, "1");
    return hasNoValue(name) || (all.contains(letters) && !plainName(name).starts_with("the "));
}

Fit fitOfNames(std::string_view own, std::string_view known) {
    if (hasNoValue(own) || hasNoValue(known)) return Fit::Silent;
    const std::string ownLetters = lettersOf(own), knownLetters = lettersOf(known);
    if (ownLetters == knownLetters) return Fit::Same;
    // The numbers have to agree first, since "hits2" and "hits3" are one edit apart and would pass
    // for a slip.
    const bool isAlike = numbersOf(own) == numbersOf(known) && differInFewLetters(ownLetters, knownLetters);
    return isAlike || isCutOff(own, known) ? Fit::Alike : Fit::Contrary;
}

namespace {

// The letters of all who are credited: two for "Ann feat. Ben".
std::vector<std::string> peopleOf(std::string_view credit) {
    constexpr std::string_view joints[] = {" featuring ", " feat. ", " feat ", " ft. ", " ft ",
                                           " with ",      " vs. ",   " vs ",   " and ", " & ",
                                           " + ",         "; ",      ";",      ", ",    "/"};
    std::vector<std::string> people;
    // The blanks added at both ends let a joint match there as well, and lower case is how the
    // joints are written.
    const std::string text = ' ' + asLowerCase(credit) + ' ';
    std::size_t start = 0;
    const auto add = [&](std::size_t end) {
        if (const std::string name = text.substr(start, end - start); !hasNoValue(name))
            people.push_back(lettersOf(name));
    };
    for (std::size_t i = 0; i < text.size(); ++i)
        for (const std::string_view joint : joints)
            if (std::string_view(text).substr(i).starts_with(joint)) {
                add(i);
                start = i + joint.size();
                // The loop adds 1, so the search goes on right behind the joint. In " ann feat.
                // ben " the joint begins at 4 and the next name at 11.
                i = start - 1;
                break;
            }
    add(text.size());
    return people;
}

} // namespace

Fit fitOfCredits(std::string_view own, std::string_view known) {
    const Fit whole = fitOfNames(own, known);
    if (whole != Fit::Contrary) return whole;
    const std::vector<std::string> people = peopleOf(own), credited = peopleOf(known);
    // The order of the people plays no part: "Ann & Ben" is the same as "Ben & Ann".
    if (std::ranges::is_permutation(people, credited)) return Fit::Same;
    const auto [guest, other] = std::ranges::mismatch(people, credited);
    // One list may be the beginning of the other: "Ann" and "Ann feat. Ben" are alike, "Ann & Ben"
    // and "Ann & Carl" are contrary.
    return guest == people.end() || other == credited.end() ? Fit::Alike : Fit::Contrary;
}

Fit fitOfTitles(std::string_view own, std::string_view known) {
    return fitWithoutRemarks(own, known, OnEdition | OnGuests | OnVersion);
}

Fit fitOfAlbumNames(std::string_view own, std::string_view known) {
    // Without OnVersion, "Album (Live)" keeps its remark and is contrary to "Album".
    return fitWithoutRemarks(own, known, OnFile | OnEdition);
}

Fit fitOfEditionNames(std::string_view own, std::string_view known) {
    // Remarks on the edition stay in the name here, so "Album (Deluxe)" and "Album" are contrary.
    return fitWithoutRemarks(own, known, OnFile);
}

} // namespace lorimel
