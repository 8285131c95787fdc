#include "loadtags/PathParts.h"

#include <QStandardPaths>
#include <algorithm>

#include "files/Path.h"
#include "files/SystemFolders.h"
#include "filetypes/FileTypes.h"
#include "matching/NameMatch.h"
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

// "07" in "Artist - Album - 07 - Title", 5 in "Vol. 2 - 05 Title". The last part is the title, also when it
// is a number.
int numberBetweenDashes(const VQTokenList& parts) {
    for (std::size_t i = 0; i + 1 < parts.size(); ++i)
        if (isCount(parts[i])) return parts[i].number;
    for (const VQToken& part : parts)
        if (part.text.starts_with('0'))
            if (const int number = frontNumberOf(part.text).track) return number;
    return 0;
}

int trackNumberOf(std::string_view name) {
    if (const int number = frontNumberOf(name).track) return number;
    const std::string text = textWithNumber(name);
    VQTokenList tokens;
    tokens.SplitDashParts(text);
    if (const int number = numberBetweenDashes(tokens)) return number;
    tokens.SplitWords(text);
    if (tokens.empty()) return 0;
    for (const VQToken& word : tokens)
        if (word.text.starts_with('#') && hasCount(word)) return word.number;
    return VQStringIsPlaceholderName(name) && hasCount(tokens.back()) ? tokens.back().number : 0;
}

} // namespace

FrontNumber frontNumberOf(std::string_view name) {
    constexpr std::size_t longestNumber = 3;
    const auto digitsAt = [&](std::size_t start) {
        return std::min(name.find_first_not_of(digits, start), name.size()) - start;
    };
    const std::size_t start = std::min(name.find_first_not_of(" _"), name.size()), length = digitsAt(start);
    FrontNumber number{.length = start + length, .track = numberAtStart(name.substr(start))};
    if (length == 0 || length > longestNumber || number.length == name.size()) return {};
    // "2-07 Open Water"
    const std::size_t next = number.length + 1, nextLength = next < name.size() ? digitsAt(next) : 0;
    if ((name[number.length] == '-' || name[number.length] == '.') && nextLength == 2 &&
        std::string_view(" _").find(name[std::min(next + nextLength, name.size() - 1)]) !=
            std::string_view::npos)
        number = {
            .length = next + nextLength, .disc = number.track, .track = numberAtStart(name.substr(next))};

    const std::string_view rest = name.substr(number.length);
    const bool isPadded = name[start] == '0';
    const bool standsApart = std::string_view(" _.-)").find(rest[0]) != std::string_view::npos;
    if (number.track == 0 || !(standsApart || (isPadded && isLetterByte(rest[0])))) return {};
    // " - ", ". " or a blank, but not the dots of "...Baby One More Time"
    const auto withoutBlanks = [](std::string_view from) {
        return from.substr(std::min(from.find_first_not_of(" _"), from.size()));
    };
    std::string_view text = withoutBlanks(rest);
    if (!text.starts_with("..") && text.find_first_of(".-)") == 0) text = withoutBlanks(text.substr(1));
    number.length = name.size() - text.size();
    if (text.empty() || std::string_view("+,=/").find(text[0]) != std::string_view::npos) return {};
    // "50 Cent - In da Club": few albums have so many songs, and most write "05" for the fifth.
    constexpr int fewest = 10, most = 29;
    const bool isOfArtist = !isPadded && number.disc == 0 && rest[0] == ' ' && text == rest.substr(1) &&
                            (number.track < fewest || number.track > most) && text.find(" - ") != text.npos;
    return isOfArtist ? FrontNumber() : number;
}

std::string readableName(std::string_view name) {
    const bool isUTF8 = VQUTF8ValidPrefixLength(name) == name.size();
    const QString text = isUTF8 ? QString::fromUtf8(name) : QString::fromLatin1(name);
    // The plainest form of "½" would be another number.
    const auto isFraction = [](QChar c) { return c.decompositionTag() == QChar::Fraction; };
    QString readable;
    for (auto start = text.begin(); start != text.end();) {
        const auto end = std::find_if(start, text.end(), isFraction);
        readable += VQNSStringNormalize(QString(start, end - start));
        start = end;
        while (start != text.end() && isFraction(*start)) readable += *start++;
    }
    return readable.toStdString();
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
    if (const int number = numberOf({"cd"}, words)) return number;
    if (const int number = numberOf({"disc", "disk"}, words)) return number;
    return frontNumberOf(VQPath::GetFullFileNameFromPath(path)).disc;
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
    const int number = trackNumberOf(fileName);
    const bool hasNone = fileName.find_first_of(digits) == fileName.npos;
    return number == 0 && hasNone ? trackNumberOf(folderName) : number;
}

} // namespace lorimel
