/*
 * Takes a path apart into the names that may be a title, an album or an artist. namesOfPath climbs
 * from the file to the root and keeps two lists: the first three useful names, and all folders up
 * to the edge of the music collection. Places and disks mark that edge, while folders such as
 * "Covers" are merely passed over as names. VQTextSplitFields works on a single name and cuts it
 * at its dashes into a fixed number of fields.
 */
#include "loadtags/PathParts.h"

#include <QStandardPaths>
#include <algorithm>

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
    // Asked for once and kept for the whole run, so later changes of the user's folders are not
    // seen.
    static const auto* userFolders = [] {
        auto* folders = new std::vector<std::string>;
        for (const auto location :
             {QStandardPaths::HomeLocation, QStandardPaths::MusicLocation, QStandardPaths::DownloadLocation,
              QStandardPaths::DesktopLocation, QStandardPaths::DocumentsLocation,
              QStandardPaths::PicturesLocation, QStandardPaths::MoviesLocation})
            folders->push_back(QStandardPaths::writableLocation(location).toStdString());
        return folders;
    }();
    // Compared with the last part of the path alone and in any case, so such a folder counts
    // wherever it lies.
    constexpr std::string_view names[] = {"desktop", "documents", "downloads", "dropbox", "google drive"};
    const std::string name = VQPath::GetFullFileNameFromPath(folder); // of another user, or copied from there
    return std::ranges::find(systemFolders, folder) != std::end(systemFolders) ||
           std::ranges::find(*userFolders, folder) != userFolders->end() ||
           std::ranges::any_of(names,
                               [&](std::string_view place) { return equalsIgnoringCase(place, name); });
}

// "/data", "/mnt/old", "/media/ann/USB"
bool isDisk(const std::string& folder) {
    const std::string above = VQPath::GetFolderFromPath(folder), top = VQPath::GetFolderFromPath(above);
    // "/data" lies right below the root, "/mnt/old" right in "/mnt", and "/media/ann/USB" two
    // levels below "/media".
    return above.size() <= 1 || above == "/mnt" || top == "/media" || top == "/run/media";
}

// "CD1", "cd 2"
bool isDiscName(std::string_view name) {
    return name.size() <= 6 && equalsIgnoringCase(name.substr(0, 2), "cd");
}

std::string withoutExtensions(std::string name) {
    // Peels "kelp.flac.mp3" down to "kelp" and stops at the first ending that is no file type. The
    // limit ends the loop even if a step leaves the name as it was.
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
    // Only a field made of digits alone counts as a number, so "10cc" gives 0 here and stays.
    // Above 100, a number is dropped only as a year or a date.
    const int number = field.find_first_not_of(digits) == field.npos ? numberAtStart(field) : 0;
    return (number > 0 && number <= highestNumber) || VQYearIsPlausible(number);
}

} // namespace

bool isNameWithoutMusic(std::string_view name) {
    constexpr std::string_view words[] = {
        "album",        "albums", "applications", "artwork", "artworks", "cover",  "covers",   "home videos",
        "itunes media", "itunes", "lyrics",       "movies",  "music",    "photos", "pictures", "podcasts",
        "public",       "text",   "texts",        "user",    "users",    "volumes"};
    struct Beginning {
        std::string_view text;
        std::size_t longestName;
    };
    // The lengths leave room for a short number and no more: "Disc 12" has seven characters and is
    // taken, "Disc Jockey" has eleven and may be an artist.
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

std::string readableName(std::string_view name) {
    const bool isUTF8 = VQUTF8ValidPrefixLength(name) == name.size();
    // Latin-1 has a character for every byte, so this way out cannot fail.
    const QString text = isUTF8 ? QString::fromUtf8(name) : QString::fromLatin1(name);
    // The plainest form of "½" would be another number.
    const auto isFraction = [](QChar c) { return c.decompositionTag() == QChar::Fraction; };
    QString readable;
    for (auto start = text.begin(); start != text.end();) {
        // Text between fractions is normalized piece by piece and the fractions are copied as they
        // are; otherwise "1½" could end up as "11/2". Each round moves on, since a fraction at the
        // start gives an empty piece and is then copied.
        const auto end = std::find_if(start, text.end(), isFraction);
        readable += VQNSStringNormalize(QString(start, end - start));
        start = end;
        while (start != text.end() && isFraction(*start)) readable += *start++;
    }
    return readable.toStdString();
}

PathNames namesOfPath(std::string_view path) {
    const std::string file = withoutExtensions(VQPath::GetFullFileNameFromPath(path));
    std::vector<std::string> names, folders;
    // Once false it stays so: no folder above a place or a disk joins folders. names may still
    // take one from there while it has fewer than three.
    bool isInCollection = true;
    // A file called "CD1.flac" says nothing of its music, so the folders move up: for
    // "/data/Ben/Tides/CD1.flac" the file is "Tides" and the folder "Ben".
    if (!isDiscName(file)) names.push_back(readableName(file));
    for (std::string folder = VQPath::GetFolderFromPath(path); folder.size() > 1;
         folder = VQPath::GetFolderFromPath(folder)) {
        const std::string name = VQPath::GetFullFileNameFromPath(folder);
        const bool isOfMusic = !isPlace(folder) && !isNameWithoutMusic(name);
        isInCollection = isInCollection && !isPlace(folder) && !isDisk(folder);
        if (isInCollection) folders.push_back(readableName(name));
        if (isOfMusic && names.size() < 3)
            names.push_back(isInCollection ? folders.back() : readableName(name));
    }
    // Neither the file nor a folder was of use, so the file's own name has to do.
    if (names.empty()) names.push_back(readableName(file));
    // Fills up with empty names, so that the three indices below exist.
    names.resize(3);
    return {names[0], names[1], names[2], std::move(folders)};
}

std::vector<std::string> VQTextSplitFields(std::string_view text, std::size_t count) {
    // Only a dash between blanks separates; the one in "A-ha" belongs to the name.
    const auto dashLength = [](std::string_view rest) -> std::size_t {
        return rest.starts_with(" - ") ? 3 : 0;
    };
    // Has to outlive the splitting, as the fields are views into it.
    const std::string unified = VQTextUnifySeparators(text);
    std::vector<std::string> fields;
    fields.reserve(count);
    VQTokenizeT(std::string_view(unified), kVQTokenizeSkipGroups | kVQTokenizeSkipEmpty, dashLength,
                [&](std::string_view field) {
                    if (isNoField(field)) return;
                    // With a count of 3, "Ann - Tides - Low - High" becomes "Ann", "Tides" and
                    // "Low High". The count must be at least 1, because the other branch adds to a
                    // last field that has to exist.
                    if (fields.size() < count)
                        fields.push_back(VQTextTrim(field));
                    else
                        fields.back() += ' ' + VQTextTrim(field);
                });
    // If every field was dropped, as in "1999 - 07", the whole text becomes the first one.
    if (fields.empty()) fields.push_back(VQTextTrim(unified));
    fields.resize(count);
    return fields;
}

} // namespace lorimel
