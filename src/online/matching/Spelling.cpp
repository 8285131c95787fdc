#include "matching/Spelling.h"

#include <algorithm>
#include <ranges>
#include <set>
#include <span>
#include <utility>

#include "matching/NameFit.h"
#include "matching/NameMatch.h"
#include "matching/SongVersion.h"
#include "text/Characters.h"
#include "text/Dates.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"

namespace lorimel {

namespace {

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
        const auto row = std::ranges::find(sameLetters, c, [](const auto& each) { return each.first; });
        if (row != std::end(sameLetters))
            letters += row->second;
        else
            letters += c < 0x80 || QChar::isLetterOrNumber(c) || QChar::isMark(c) ? c : U' ';
    }
    return VQStringUTF32ToUTF8(letters);
}

// What programs write for want of a name.
constexpr std::string_view noNames =
    "track|audio track|side a|side b|titel|nummer|seite a|seite b|piste|pista|traccia|faixa|spår|spor|raita|"
    "ścieżka|stopa|sáv|дорожка|трек|トラック|音轨|unknown|unknown title|unknown artist|unknown album|"
    "unbekannter interpret|unbekannter künstler|unbekanntes album|artiste inconnu|album inconnu|"
    "artista desconocido|álbum desconocido|artista sconosciuto|album sconosciuto|artista desconhecido|"
    "álbum desconhecido|onbekende artiest|onbekend album|nieznany wykonawca|nieznany album|okänd artist|"
    "okänt album|ukendt kunstner|ukendt album|ukjent artist|ukjent album|tuntematon esittäjä|"
    "tuntematon albumi|neznámý interpret|neznámé album|ismeretlen előadó|ismeretlen album|"
    "неизвестный исполнитель|неизвестный альбом|不明なアーティスト|不明なアルバム|未知艺术家|未知专辑";

// What the last part of a name, in brackets or behind a dash, is about.
enum Remark : unsigned {
    OnFile = 1,    // "(Disc 1 of 2)", "[2014, MP3, 320]"
    OnEdition = 2, // "(2011 Remaster)", "[Deluxe Edition]"
    OnGuests = 4,
    OnVersion = 8,
};
constexpr struct {
    Remark about;
    std::string_view word;
} remarkWords[] = {
    {OnFile, "cd"},          {OnFile, "disc"},        {OnFile, "disk"},        {OnFile, "flac"},
    {OnFile, "kbps"},        {OnFile, "mp3"},         {OnFile, "vinyl"},       {OnEdition, "anniversary"},
    {OnEdition, "bonus"},    {OnEdition, "deluxe"},   {OnEdition, "digital"},  {OnEdition, "edition"},
    {OnEdition, "expanded"}, {OnEdition, "explicit"}, {OnEdition, "import"},   {OnEdition, "limited"},
    {OnEdition, "mono"},     {OnEdition, "reissue"},  {OnEdition, "remaster"}, {OnEdition, "remastered"},
    {OnEdition, "special"},  {OnEdition, "stereo"},   {OnVersion, "version"}};

bool isOneOf(std::string_view word, std::span<const std::string_view> words) {
    return std::ranges::find(words, word) != words.end();
}

unsigned topicsOf(const std::string& remark) {
    constexpr std::string_view guests[] = {"feat", "featuring", "ft", "with"};
    const std::vector<std::string> words = wordsOf(remark);
    unsigned topics = versionOfTitle("x" + remark).empty() ? 0 : OnVersion;
    for (const auto& [topic, word] : remarkWords)
        if (std::ranges::find(words, word) != words.end()) topics |= topic;
    if (words.size() == 1 && VQYearIsPlausible(numberAtStart(words[0]))) topics |= OnFile;
    if (!words.empty() && isOneOf(words[0], guests)) topics |= OnGuests;
    return topics;
}

// Cuts the last remark off a plain name: "(Live)", " - 2011 Remaster". Empty when there is none.
std::string cutRemark(std::string& name) {
    std::size_t start = name.npos;
    if (name.ends_with(')')) start = name.rfind('(');
    if (name.ends_with(']')) start = name.rfind('[');
    if (start == name.npos) start = name.rfind(" - ");
    if (start == name.npos || start == 0) return {};
    std::string remark = name.substr(start);
    name = trimBlanks(name.substr(0, start));
    return remark;
}

// The name without those of its last remarks that are on one of the topics.
std::string withoutRemarks(std::string_view name, unsigned topics) {
    std::string kept = plainName(name);
    for (std::string shorter = kept; !shorter.empty(); kept = shorter)
        if (const std::string remark = cutRemark(shorter); !(topicsOf(remark) & topics)) break;
    return kept;
}

// "Works" for "Works, Disc 2" and "Works CD2"
std::string withoutDisc(const std::string& name) {
    constexpr std::string_view words[] = {"cd", "disc", "disk"};
    const std::string_view text(name), number = text.substr(text.find_last_not_of("0123456789") + 1);
    std::string_view rest = trimBlanks(text.substr(0, text.size() - number.size()));
    const std::size_t lastWord = rest.find_last_of(" ,-") + 1;
    if (number.empty() || lastWord == 0 || !isOneOf(rest.substr(lastWord), words)) return name;
    return std::string(VQStringStripPunctuation(rest.substr(0, lastWord), StringStripPunctuation));
}

Fit fitWithoutRemarks(std::string_view own, std::string_view known, unsigned topics) {
    const Fit whole = fitOfNames(own, known);
    if (whole == Fit::Same || whole == Fit::Silent) return whole;
    if (topics & OnVersion) {
        const std::string version = versionOfTitle(own), other = versionOfTitle(known);
        if (version != other && lettersOf(version) != lettersOf(other)) return Fit::Contrary;
    }
    const auto bare = [topics](std::string_view name) {
        return withoutRemarks(withoutDisc(withoutRemarks(name, topics)), topics);
    };
    return std::max(whole, fitOfNames(bare(own), bare(known)));
}

// Old tags have room for thirty letters.
bool isCutOff(std::string_view cut, std::string_view whole) {
    constexpr std::size_t shortestCut = 25;
    return cut.size() >= shortestCut && plainName(whole).starts_with(plainName(cut));
}

} // namespace

std::string lettersOf(std::string_view name) {
    const std::string plain = VQStringUnicodeFold(plainName(name));
    std::string letters, word;
    const auto endWord = [&] {
        const auto row = std::ranges::find(sameWords, word, [](const auto& each) { return each.first; });
        const bool isArticle = letters.empty() && word == "the";
        if (!isArticle) letters += row == std::end(sameWords) ? word : row->second;
        word.clear();
    };
    for (const char c : isASCIIText(plain) ? plain : withPlainLetters(plain))
        if (isLetterByte(c) || isDigitByte(c) || c < 0)
            word += c;
        else if (c != '\'')
            endWord();
    endWord();
    return letters.empty() ? plain : letters;
}

bool standsForNoName(std::string_view name) {
    static const auto& all = *new std::set<std::string>([] {
        std::set<std::string> letters;
        for (const auto each : std::views::split(noNames, '|'))
            letters.insert(lettersOf({each.begin(), each.end()}));
        return letters;
    }());
    // "Track 07", "Unknown Album (12/3/2004 9:11:00 PM)", but "The Unknown"
    const std::string letters = lettersOf(VQStringStripBracketed(name));
    return hasNoValue(name) || (all.contains(letters.substr(0, letters.find_last_not_of("0123456789") + 1)) &&
                                !plainName(name).starts_with("the "));
}

Fit fitOfNames(std::string_view own, std::string_view known) {
    if (hasNoValue(own) || hasNoValue(known)) return Fit::Silent;
    const std::string ownLetters = lettersOf(own), knownLetters = lettersOf(known);
    if (ownLetters == knownLetters) return Fit::Same;
    const bool isAlike = !haveOtherNumbers(own, known) && differInFewLetters(ownLetters, knownLetters);
    return isAlike || isCutOff(own, known) || isCutOff(known, own) ? Fit::Alike : Fit::Contrary;
}

namespace {

// The letters of all who are credited: two for "Ann feat. Ben".
std::vector<std::string> peopleOf(std::string_view credit) {
    constexpr std::string_view joints[] = {" featuring ", " feat. ", " feat ", " ft. ", " ft ",
                                           " with ",      " vs. ",   " vs ",   " and ", " & ",
                                           " + ",         "; ",      ";",      ", ",    "/"};
    std::vector<std::string> people;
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
    if (std::ranges::is_permutation(people, credited)) return Fit::Same;
    const auto [guest, other] = std::ranges::mismatch(people, credited);
    return guest == people.end() || other == credited.end() ? Fit::Alike : Fit::Contrary;
}

Fit fitOfTitles(std::string_view own, std::string_view known) {
    return fitWithoutRemarks(own, known, OnEdition | OnGuests | OnVersion);
}

Fit fitOfAlbums(std::string_view own, std::string_view known) {
    return fitWithoutRemarks(own, known, OnFile | OnEdition);
}

Fit fitOfEditions(std::string_view own, std::string_view known) {
    return fitWithoutRemarks(own, known, OnFile);
}

} // namespace lorimel
