/*
 * Keeps the table of playlist formats and chooses from it the reader or writer for a file, a text
 * or a list. Reading goes from the path's extension to an expected format and on to
 * VQPlaylistParse(), which tries that format first and then the others. Writing looks up one
 * format and fails if the table lacks it. PlaylistCollector builds lists in which each location
 * occurs once.
 */
#include "worklist/Playlist.h"

#include <algorithm>

#include "files/FileBytes.h"
#include "files/Path.h"
#include "files/Url.h"
#include "platform/AppInfo.h"
#include "text/Characters.h"
#include "text/Codecs.h"
#include "text/TextEncoding.h"
#include "worklist/PathList.h"
#include "worklist/PlaylistFormats.h"

namespace lorimel {

namespace {

struct Format {
    VQPlaylistFormat format;
    std::vector<std::string_view> extensions; // the usual one first
    PlaylistReader* read;
    PlaylistWriter* write;
    // True where an entry ends with its line, so that a location with a line break cannot be
    // written.
    bool isOfLines = false;
};
// In the order in which they are offered, and tried on a text.
const std::vector<Format>& formats() {
    // Never deleted, so the pointers that formatOf() hands out stay valid until the process ends.
    static const auto* const all = new std::vector<Format>{
        {VQPlaylistFormat_M3U, {".m3u", ".m3u8"}, readM3UPlaylist, writeM3UPlaylist, true},
        {VQPlaylistFormat_XSPF, {".xspf"}, readXSPFPlaylist, writeXSPFPlaylist},
        {VQPlaylistFormat_PLS, {".pls"}, readPLSPlaylist, writePLSPlaylist, true},
        {VQPlaylistFormat_ASX, {".asx"}, readASXPlaylist, writeASXPlaylist},
        {VQPlaylistFormat_WPL, {".wpl"}, readWPLPlaylist, writeWPLPlaylist},
    };
    return *all;
}

// Null for what cannot be written.
const Format* formatOf(VQPlaylistFormat format) {
    // Plain has no row of its own and shares that of M3U.
    if (format == VQPlaylistFormat_Plain) format = VQPlaylistFormat_M3U;
    const auto found = std::ranges::find(formats(), format, &Format::format);
    return found == formats().end() ? nullptr : &*found;
}

bool beginsLikeASX(std::string_view text) {
    constexpr std::string_view beginnings[] = {"<asx", "http", "ftp", "mms", "#EXT", "[Int"};
    // Blanks in front do not count. Text that is empty or blank matches nothing.
    text = trimBlanks(text);
    return std::ranges::any_of(
        beginnings, [&](std::string_view beginning) { return startsIgnoringCase(text, beginning); });
}

} // namespace

void VQPlaylistEntry::setTitle(std::string_view text) {
    constexpr std::size_t longest = 259;
    // In "100%DEEP" the "%DE" decodes to the byte 0xDE, which in UTF-8 needs a continuation byte
    // but is followed by "E". The decoded text is thus invalid, and the original is used.
    const std::string decoded = VQStringAssignURLDecoded(text);
    // "100%DEEP" only looks as if something was escaped in it.
    const bool isText = VQUTF8ValidPrefixLength(decoded) == decoded.size();
    // Trimmed once more at the end, since decoding can bring out blanks: "%20Intro" becomes "
    // Intro".
    title = trimBlanks(VQStrCopyUTF8(isText ? decoded : readableText(trimBlanks(text)), longest + 1));
}

void VQPlaylistEntry::setTitleFromPath() {
    if (title.empty()) setTitle(VQURLFileName(location));
}

void PlaylistCollector::add(VQPlaylistEntry entry) {
    if (!VQPathLengthIsValid(entry.location)) return;
    entry.setTitleFromPath();
    // The index is the one that push_back() is about to fill. It stays right only as long as
    // entries are appended and none is removed or moved. A repeated location adds no entry; it can
    // only supply a title that the first one lacks.
    const auto [known, isNew] = m_indexes.try_emplace(entry.location, playlist.entries.size());
    if (isNew) {
        playlist.entries.push_back(std::move(entry));
    } else if (std::string& title = playlist.entries[known->second].title; title.empty()) {
        title = std::move(entry.title);
    }
}

std::string playlistHeading(std::string_view name, const VQPlaylist& playlist) {
    const std::size_t count = playlist.entries.size();
    return std::string(name) + ", " + std::to_string(count) + (count == 1 ? " track" : " tracks");
}

std::string playlistCreator() {
    return VQBaseAppInfoGetAppName() + " (" + VQBaseAppInfoGetCompanyDomain() + ')';
}

std::vector<VQPlaylistFormat> playlistFormats() {
    std::vector<VQPlaylistFormat> all;
    for (const Format& each : formats()) all.push_back(each.format);
    return all;
}

bool fitsIntoPlaylist(std::string_view location, VQPlaylistFormat format) {
    const Format* const known = formatOf(format);
    // A format outside the table sets no limit here.
    return !known || !known->isOfLines || location.find_first_of("\r\n") == location.npos;
}

VQPlaylistFormat VQPlaylistFormatOfPath(std::string_view path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    const auto found = std::ranges::find_if(formats(), [&](const Format& each) {
        return std::ranges::find(each.extensions, extension) != each.extensions.end();
    });
    if (found == formats().end()) return VQPlaylistFormat_None;
    // This extension alone does not decide: the first 128 bytes must look right as well. If the
    // file cannot be read, the extension counts.
    if (found->format == VQPlaylistFormat_ASX) {
        constexpr std::size_t headLength = 128;
        const auto head = VQFileLoad(path, headLength);
        if (head && !beginsLikeASX(textOfFile(*head))) return VQPlaylistFormat_None;
    }
    return found->format;
}

std::string VQPlaylistExtensionOfFormat(VQPlaylistFormat format) {
    const Format* const known = formatOf(format);
    // Formats outside the table get the extension of the first row, ".m3u".
    return std::string((known ? *known : formats().front()).extensions.front());
}

std::vector<std::string> VQPlaylistExtensions(VQPlaylistFormat format) {
    std::vector<std::string> texts;
    for (const Format& each : formats())
        if (format == VQPlaylistFormat_None || each.format == format)
            texts.insert(texts.end(), each.extensions.begin(), each.extensions.end());
    // Alphabetical order replaces that of the table, so the first is not necessarily the usual
    // one.
    std::ranges::sort(texts);
    return texts;
}

std::optional<VQPlaylist> VQPlaylistParse(VQProcessInterface& process, std::string_view text,
                                          unsigned expectedFormats) {
    // A copy, because the shared table must keep its order. The partition is stable, so expected
    // formats move to the front and both groups keep their order.
    std::vector<Format> candidates = formats();
    std::ranges::stable_partition(
        candidates, [&](const Format& candidate) { return (candidate.format & expectedFormats) != 0; });

    std::optional<VQPlaylist> best; // of those that are certain to no reader
    for (const Format& candidate : candidates) {
        std::optional<VQPlaylist> read = candidate.read(process, text);
        // A stop discards even a usable result found before, as it may not be the best one.
        if (process.isStopRequested()) return std::nullopt;
        if (!read) continue;
        // A reader that is certain puts its own format into the result, which ends the search.
        // Otherwise the longest list wins, and a tie stays with the earlier candidate: after 3
        // uncertain entries from one reader, another 3 change nothing.
        if (read->format == candidate.format) return read;
        if (!best || read->entries.size() > best->entries.size()) best = std::move(read);
    }
    return best;
}

std::optional<VQPlaylist> VQPlaylistReadFile(VQProcessInterface& process, const std::string& path,
                                             VQPlaylistFormat format) {
    // The format only decides which reader goes first, so a file whose content does not fit its
    // extension can still be read. A path that suggests no format is not loaded at all.
    if (format == VQPlaylistFormat_None) format = VQPlaylistFormatOfPath(path);
    if (format == VQPlaylistFormat_None) return std::nullopt;
    const std::optional<std::string> text = VQTextFileLoad(path);
    return text ? VQPlaylistParse(process, *text, format) : std::nullopt;
}

std::optional<std::string> VQPlaylistRender(VQProcessInterface& process, const VQPlaylist& playlist,
                                            VQPlaylistFormat format) {
    const Format* const known = formatOf(format);
    return known ? known->write(process, playlist) : std::nullopt;
}

} // namespace lorimel
