/*
 * Turns the locations written in a playlist into paths of existing files, and paths back into
 * locations relative to a folder. VQPlaylistSanitize settles on one location for an entry and
 * strips its quotes; VQPlaylistResolve looks at that one location, so it belongs afterwards. Both
 * search through findFileOfPlaylist, which lets findReadingOfFileName propose spellings of a name
 * and tests them with findFileAsWritten. VQPlaylistMakeRelative goes the other way and compares
 * the text of absolute paths. The playlist is changed in place and keeps its order.
 */
#include "worklist/PlaylistPaths.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <optional>

#include "files/FilePlace.h"
#include "files/Path.h"
#include "files/Url.h"
#include "jobs/ProcessInterface.h"
#include "text/Characters.h"
#include "text/TextEncoding.h"
#include "worklist/PathList.h"

namespace lorimel {

namespace {

// Without "file:", "//" and the name of this computer; every other character stays as it is.
std::string_view withoutFileScheme(std::string_view location) {
    constexpr std::string_view scheme = "file:";
    if (!startsIgnoringCase(location, "file:/")) return location;
    const std::string_view rest = location.substr(scheme.size());
    return rest.starts_with("//") ? rest.substr(std::min(rest.find('/', 2), rest.size())) : rest;
}

// "\Music\a.mp3" begins at the top of a drive, which is one of the folders that the list lies in.
std::string folderWithDrivePath(std::string folder, std::string_view path) {
    // For a list in "/mnt/usb/Lists" this climbs to "/mnt/usb" when the file exists from there.
    // Without a match it ends at the top folder, and the caller's own lookup then fails.
    while (folder.size() > 1 && !fileTypeOfPath(VQPathJoin::Join(folder, path)))
        folder = VQPath::GetFolderFromPath(folder);
    return folder;
}

// Makes a path of the location and answers the type of that file, 0 when there is none. The plainest reading
// comes first: names may well hold "%20" or "\".
mode_t findFileAsWritten(std::string& location, const std::string& given, const std::string& folder) {
    const auto find = [&](std::string_view path) {
        location = VQPathStandardize(path);
        return fileTypeOfPath(location);
    };
    const std::string_view path = withoutFileScheme(given);
    mode_t type = find(path.starts_with('/') ? std::string(path) : VQPathJoin::JoinEntry(folder, path));
    if (!type && path.find('\\') != path.npos)
        type =
            find(VQPathJoin::Join(path.starts_with('\\') ? folderWithDrivePath(folder, path) : folder, path));
    // Decodes the result of the last attempt, not the given text, so a path with both "\" and
    // "%20" gets both conversions.
    if (!type && path.find('%') != path.npos) type = find(VQURLNormalize(location));
    return type;
}

// The part of the path that lies behind the folder; nothing when the path is somewhere else.
std::optional<std::string_view> pathBelow(std::string_view folder, std::string_view path) {
    const std::string_view rest = path.substr(std::min(folder.size(), path.size()));
    // The slash check keeps "/m/Rockabilly/a.mp3" out of "/m/Rock". The folder itself is not below
    // itself, because no name follows.
    const bool isBelow = path.starts_with(folder) && (folder.ends_with('/') || rest.starts_with('/'));
    const std::size_t nameStart = rest.find_first_not_of('/');
    return isBelow && nameStart != rest.npos ? std::optional(rest.substr(nameStart)) : std::nullopt;
}

// Without links; a folder that is gone keeps its path.
std::string realFolder(const std::string& folder) {
    std::error_code error;
    // With the error code a missing folder is reported instead of thrown.
    const std::filesystem::path real = std::filesystem::canonical(folder, error);
    return error ? folder : real.string();
}

// Keeps the entries that pass(entry) accepts; the others go to `rest`, when there is one.
template <typename Pass>
void keepEntries(VQPlaylist& playlist, VQPlaylist* rest, Pass pass) {
    // `end` is where the next kept entry goes. While nothing has been taken out it is the current
    // entry, which must not be moved onto itself.
    auto end = playlist.entries.begin();
    for (VQPlaylistEntry& entry : playlist.entries) {
        if (pass(entry)) {
            if (&*end != &entry) *end = std::move(entry);
            ++end;
        } else if (rest) {
            rest->entries.push_back(std::move(entry));
        }
    }
    playlist.entries.erase(end, playlist.entries.end());
}

} // namespace

bool findReadingOfFileName(std::string_view name, const std::function<bool(const std::string&)>& exists) {
    if (exists(std::string(name))) return true;
    // ASCII bytes read the same in the encodings below and have no accents to recompose, so more
    // lookups would be wasted.
    if (isASCIIText(name)) return false;
    const auto existsWithOtherAccents = [&](const std::string& reading) {
        const QString text = VQStringUTF8ToUTF16(reading);
        for (const auto form : {QString::NormalizationForm_C, QString::NormalizationForm_D})
            if (exists(VQStringUTF16ToUTF8(text.normalized(form)))) return true;
        return false;
    };
    // Valid UTF-8 is not reinterpreted. Otherwise a lone byte E9 becomes "é" through CP1252, the
    // first encoding tried. The search ends at the first success, so the last call of `exists` is
    // the accepted one.
    if (VQUTF8ValidPrefixLength(name) == name.size()) return existsWithOtherAccents(std::string(name));
    constexpr const char* encodings[] = {"CP1252", "ISO-8859-1", "MACINTOSH"};
    return std::ranges::any_of(encodings, [&](const char* encoding) {
        const auto reading = decodeText(name, encoding);
        return reading && existsWithOtherAccents(*reading);
    });
}

mode_t findFileOfPlaylist(std::string& location, const std::string& folder) {
    // findFileAsWritten overwrites `location` at each attempt, so the given text must be kept
    // apart.
    const std::string given = std::move(location);
    std::string firstPath;
    mode_t type = 0;
    const bool isFound = findReadingOfFileName(given, [&](const std::string& reading) {
        type = findFileAsWritten(location, reading, folder);
        if (firstPath.empty()) firstPath = location;
        return type != 0;
    });
    // A missing file keeps the path from its unchanged bytes, not one from the last encoding that
    // was guessed.
    if (!isFound) location = std::move(firstPath);
    return type;
}

std::string_view withoutPairsOfQuotes(std::string_view location) {
    // Two pairs around a.mp3 take two rounds; a single quote character is too short for a pair and
    // stays.
    while (location.size() > 1 && location.starts_with('"') && location.ends_with('"'))
        location = trimBlanks(location.substr(1, location.size() - 2));
    return location;
}

void VQPlaylistSanitize(VQPlaylist& playlist, std::string_view base, VQPlaylist* refused) {
    constexpr std::string_view suspicious = "<>%$@";
    const std::string folder = VQURLGetFolder(base);
    // Takes a copy, because the search rewrites its argument and the entry must keep its text
    // until it is accepted.
    const auto leadsToFile = [&](std::string location) {
        return isURLOfFile(location) && findFileOfPlaylist(location, folder) != 0;
    };
    keepEntries(playlist, refused, [&](VQPlaylistEntry& entry) {
        std::vector<std::string>& others = entry.otherLocations;
        if (!others.empty() && !leadsToFile(entry.location))
            if (const auto found = std::ranges::find_if(others, leadsToFile); found != others.end())
                std::swap(entry.location, *found);
        std::string location(trimBlanks(entry.location));
        if (location.empty()) return false;
        entry.location = withoutPairsOfQuotes(location);
        // A line such as "<html>" is refused, yet a song whose name begins with "$" stays when its
        // file exists.
        if (suspicious.find(location.front()) != suspicious.npos) return leadsToFile(location);
        return !entry.location.empty();
    });
}

bool VQPlaylistResolve(VQProcessInterface& process, VQPlaylist& playlist, std::string_view base,
                       VQPlaylist* missing) {
    const std::string folder = VQURLGetFolder(base);
    keepEntries(playlist, missing, [&](VQPlaylistEntry& entry) {
        // After a stop, entries not yet looked at leave the playlist too, so a short list does not
        // prove that files are gone.
        if (process.isStopRequested()) return false;
        if (!isURLOfFile(entry.location)) return true;
        // Beside a playlist on the web, a relative location becomes an address; no file is looked
        // for and `fileType` stays 0.
        if (!isURLOfFile(base)) {
            entry.location = VQURLJoinPath(folder, entry.location);
            return true;
        }
        entry.fileType = findFileOfPlaylist(entry.location, folder);
        return entry.fileType != 0;
    });
    return !playlist.entries.empty();
}

bool leadsBelow(const std::string& folder, std::string_view path) {
    const auto below = pathBelow(folder, path);
    // Among failures to open, just EXDEV counts against the path; after another error the answer
    // is still true.
    return below && (openWithin(folder, std::string(*below)).isopen() || errno != EXDEV);
}

bool VQPlaylistSelectUnder(VQPlaylist& playlist, std::string_view base) {
    const std::string folder = VQPath::GetFolderFromPath(base);
    // Compares text without following links, so the locations should have been resolved before.
    keepEntries(playlist, nullptr,
                [&](const VQPlaylistEntry& entry) { return pathBelow(folder, entry.location).has_value(); });
    return !playlist.entries.empty();
}

void VQPlaylistMakeRelative(VQProcessInterface& process, VQPlaylist& playlist, std::string_view folder) {
    const std::string base = VQPathStandardize(folder), realBase = realFolder(base);
    std::string lastFolder, lastRealFolder; // most songs lie beside the one before
    for (VQPlaylistEntry& entry : playlist.entries) {
        if (process.isStopRequested()) return;
        auto below = pathBelow(base, entry.location);
        // Must outlive the block below, since `below` may point into it.
        std::string realPath;
        if (!below && entry.location.starts_with('/')) { // perhaps by another way
            const std::string ownFolder = VQPath::GetFolderFromPath(entry.location);
            // Remembers the folder and its real path together; songs in the same folder then cost
            // one lookup. The song's own name is not resolved, so a link keeps its name.
            if (ownFolder != lastFolder) lastRealFolder = realFolder(lastFolder = ownFolder);
            realPath = VQPathJoin::JoinEntry(lastRealFolder, VQPath::GetFullFileNameFromPath(entry.location));
            below = pathBelow(realBase, realPath);
        }
        if (!below) continue;
        // Some names would read as a comment, lose a blank, or look like an address.
        const bool needsFolder = below->starts_with('#') || VQIsSpaceOrControl(below->front()) ||
                                 below->substr(0, below->find('/')).find(':') != below->npos;
        // "#1.mp3" becomes "./#1.mp3" and "a:b/c.mp3" becomes "./a:b/c.mp3", but "b/a:c.mp3"
        // stays, as its colon is behind the first slash.
        entry.location = (needsFolder ? "./" : "") + std::string(*below);
    }
}

} // namespace lorimel
