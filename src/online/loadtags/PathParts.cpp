#include "loadtags/PathParts.h"

#include <QStandardPaths>
#include <algorithm>
#include <array>

#include "files/Path.h"
#include "files/SystemFolders.h"
#include "filetypes/FileTypes.h"
#include "matching/TextCleanup.h"
#include "text/Characters.h"
#include "text/Dates.h"
#include "text/TextEncoding.h"
#include "text/Unicode.h"
#include "text/WordList.h"

namespace lorimel {

namespace {

constexpr std::string_view digits = "0123456789";

// Folders that say where a file lies and nothing about its music.
bool isPlace(std::string_view folder) {
    constexpr std::string_view systemFolders[] = {"/home", "/media", "/run", "/run/media", "/mnt", "/tmp"};
    static const auto* userFolders = [] {
        auto* folders = new std::vector<std::string>;
        for (const auto location :
             {QStandardPaths::HomeLocation, QStandardPaths::MusicLocation, QStandardPaths::DownloadLocation,
              QStandardPaths::DesktopLocation, QStandardPaths::DocumentsLocation,
              QStandardPaths::PicturesLocation, QStandardPaths::MoviesLocation})
            folders->push_back(QStandardPaths::writableLocation(location).toStdString());
        return folders;
    }();
    return std::ranges::find(systemFolders, folder) != std::end(systemFolders) ||
           std::ranges::find(*userFolders, folder) != userFolders->end();
}

// "CD1", "cd 2"
bool isDiscName(std::string_view name) {
    return name.size() <= 6 && equalsIgnoringCase(name.substr(0, 2), "cd");
}

bool isNameWithoutMusic(std::string_view name) {
    constexpr std::string_view words[] = {
        "album",   "albums",    "applications", "artwork", "artworks",     "cover",       "covers",
        "desktop", "documents", "downloads",    "dropbox", "google drive", "home videos", "itunes media",
        "itunes",  "lyrics",    "movies",       "music",   "photos",       "pictures",    "podcasts",
        "public",  "text",      "texts",        "user",    "users",        "volumes"};
    struct Beginning {
        std::string_view text;
        std::size_t longestName;
    };
    constexpr Beginning beginnings[] = {{"lp ", 6},     {"ep ", 6},    {"disc ", 7},
                                        {"volume ", 9}, {"audio ", 8}, {"video ", 8}};
    constexpr std::size_t longestNumber = 4;

    const auto isName = [&](std::string_view word) { return equalsIgnoringCase(word, name); };
    const auto begins = [&](const Beginning& row) {
        return name.size() <= row.longestName &&
               equalsIgnoringCase(name.substr(0, row.text.size()), row.text);
    };
    const bool isNumber = // but not "10cc"
        name.size() <= longestNumber && numberAtStart(trimBlanks(name)) != 0 && !VQTextHasLetter(name);
    return isNumber || std::ranges::any_of(words, isName) || isName(VQGetUserName()) ||
           std::ranges::any_of(beginnings, begins) || isDiscName(name);
}

std::string withoutExtensions(std::string name) {
    constexpr int mostExtensions = 16;
    for (int i = 0; i < mostExtensions && VQIsFileExtension(VQFileExt::GetLowerExtension(name)); ++i)
        name = VQPath::GetFileNameFromPath(name);
    return name;
}

bool isNoField(std::string_view field) {
    constexpr int highestNumber = 100;
    if (field.size() < 2 || equalsIgnoringCase(field, "lp") || equalsIgnoringCase(field, "ep") ||
        VQDateStringIsDate(field))
        return true;
    const int number = field.find_first_not_of(digits) == field.npos ? numberAtStart(field) : 0;
    return (number > 0 && number <= highestNumber) || VQYearIsPlausible(number);
}

std::string withSpacesFor(std::string_view characters, std::string_view text) {
    std::string replaced(text);
    for (char& c : replaced)
        if (characters.find(c) != characters.npos) c = ' ';
    return replaced;
}

// What stands in brackets or quotes holds no track number.
std::string textWithNumber(std::string_view name) {
    std::string text(name);
    for (const std::string_view pair : {"()", "[]", "{}", "\"\""}) {
        std::size_t start = 0, end;
        while ((start = text.find(pair[0], start)) != text.npos &&
               (end = text.find(pair[1], start + 1)) != text.npos) {
            std::fill(text.begin() + start, text.begin() + end + 1, ' ');
            start = end + 1;
        }
    }
    return VQStrReplaceChar(withSpacesFor("!,.?_", text), '=', '-');
}

// A number as tracks have it: no year, no date.
bool hasCount(const VQToken& token) {
    return VQYearIsImplausible(token.number) && !VQDateStringIsDate(token.text);
}
bool isCount(const VQToken& token) {
    return hasCount(token) && VQTextIsDigitsOrPunctuation(token.text);
}

// The number of the tokens that pass the test when they all have the same.
template <typename Test>
int onlyNumber(const VQTokenList& tokens, Test test) {
    int number = 0;
    for (const VQToken& token : tokens) {
        if (!test(token)) continue;
        if (number != 0 && number != token.number) return 0;
        number = token.number;
    }
    return number;
}

struct Keyword {
    std::string_view word, other = {};
};

// The number behind a word ("No 5") or within it ("CD2").
int numberOf(const Keyword& keyword, const VQTokenList& tokens) {
    for (std::size_t i = 1; i < tokens.size(); ++i) {
        const std::string& word = tokens[i - 1].text;
        if ((equalsIgnoringCase(word, keyword.word) || equalsIgnoringCase(word, keyword.other)) &&
            VQYearIsImplausible(tokens[i].number))
            return tokens[i].number;
    }
    const auto begins = [](std::string_view text, std::string_view word) {
        return !word.empty() && equalsIgnoringCase(text.substr(0, word.size()), word);
    };
    for (const VQToken& token : tokens)
        if ((begins(token.text, keyword.word) || begins(token.text, keyword.other)) &&
            VQYearIsImplausible(token.number))
            return token.number;
    return 0;
}

int trackNumberOf(const VQTokenList& tokens) {
    if (tokens.empty()) return 0;
    if (hasCount(tokens.front())) return tokens.front().number;
    const VQToken& last = tokens.back();
    const bool hasSeveral = tokens.size() > 1;
    if (hasSeveral && VQYearIsImplausible(last.number) &&
        last.text.find_first_not_of(digits) == last.text.npos)
        return last.number;
    if (const int number = onlyNumber(tokens, isCount)) return number;

    // The first three may name the track; the others count discs, volumes and works.
    constexpr Keyword keywords[] = {{"n", "no"}, {"#"},   {"'"},  {"bwv"},  {"hwv"},
                                    {"twv"},     {"vol"}, {"cd"}, {"disc"}, {"disk"}};
    constexpr std::size_t trackKeywords = 3;
    std::array<int, std::size(keywords)> named;
    std::ranges::transform(keywords, named.begin(),
                           [&](const Keyword& keyword) { return numberOf(keyword, tokens); });
    const auto isFree = [&](const VQToken& token) {
        return std::ranges::find(named, token.number) == named.end();
    };
    if (const int number = onlyNumber(tokens, [&](const VQToken& t) { return isCount(t) && isFree(t); }))
        return number;
    if (const int number = onlyNumber(tokens, [&](const VQToken& t) { return hasCount(t) && isFree(t); }))
        return number;
    for (std::size_t i = 0; i < trackKeywords; ++i)
        if (named[i] != 0) return named[i];
    return hasSeveral && hasCount(last) ? last.number : 0;
}

} // namespace

std::string readableName(std::string_view name) {
    const bool isUTF8 = VQUTF8ValidPrefixLength(name) == name.size();
    return VQStringUnicodeNormalize(isUTF8 ? name : QString::fromLatin1(name).toStdString());
}

PathNames namesOfPath(std::string_view path) {
    const std::string fileName = withoutExtensions(VQPath::GetFullFileNameFromPath(path));
    std::vector<std::string> names;
    if (!isDiscName(fileName)) names.push_back(fileName);
    for (std::string folder = VQPath::GetFolderFromPath(path); folder.size() > 1 && names.size() < 3;
         folder = VQPath::GetFolderFromPath(folder)) {
        std::string name = VQPath::GetFullFileNameFromPath(folder);
        if (!isPlace(folder) && !isNameWithoutMusic(name)) names.push_back(std::move(name));
    }
    if (names.empty()) names.push_back(fileName);
    names.resize(3);
    for (std::string& name : names) name = readableName(name);
    return {names[0], names[1], names[2]};
}

int discNumberOfPath(std::string_view path) {
    const std::string folder = VQPath::GetFullFileNameFromPath(VQPath::GetFolderFromPath(path));
    VQTokenList words;
    words.SplitWords(withSpacesFor("()[]-_.", folder));
    const int number = numberOf({"cd"}, words);
    return number != 0 ? number : numberOf({"disc", "disk"}, words);
}

std::vector<std::string> VQTextSplitFields(std::string_view text, std::size_t count) {
    const auto dashLength = [](std::string_view rest) -> std::size_t {
        return rest.starts_with(" - ") ? 3 : 0;
    };
    const std::string unified = VQTextUnifySeparators(text);
    std::vector<std::string> fields;
    fields.reserve(count);
    VQTokenizeT(std::string_view(unified), kVQTokenizeSkipGroups | kVQTokenizeSkipEmpty, dashLength,
                [&](std::string_view field) {
                    if (isNoField(field)) return;
                    if (fields.size() < count)
                        fields.push_back(VQTextTrim(field));
                    else
                        fields.back() += ' ' + VQTextTrim(field);
                });
    if (fields.empty()) fields.push_back(VQTextTrim(unified));
    fields.resize(count);
    return fields;
}

int VQTagLibImportYearFromNames(const PathNames& names) {
    for (const std::string& name : {names.folder, names.parent, names.file}) {
        VQTokenList words;
        words.SplitWords(withSpacesFor("!\"'(),-.=?[]_{}", name));
        for (const VQToken& word : words)
            if (VQYearIsPlausible(word.number)) return word.number;
    }
    return 0;
}

int VQTagLibImportNumberFromPart(std::string_view fileName, std::string_view folderName) {
    const std::string text = textWithNumber(fileName);
    VQTokenList tokens;
    if (tokens.SplitDashParts(text))
        if (const int number = trackNumberOf(tokens)) return number;
    tokens.SplitWords(text);
    const auto hasNumber = [](const VQToken& word) { return word.number != 0; };
    if (std::ranges::none_of(tokens, hasNumber)) tokens.SplitWords(textWithNumber(folderName));
    return trackNumberOf(tokens);
}

} // namespace lorimel
