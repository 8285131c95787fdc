#include "worklist/Playlist.h"

#include <algorithm>

#include "files/FileBytes.h"
#include "files/FileReplace.h"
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
    PlaylistReader* read;
    PlaylistWriter* write;
};
// In the order in which they are tried on a text.
constexpr Format formats[] = {
    {VQPlaylistFormat_XSPF, readXSPFPlaylist, writeXSPFPlaylist},
    {VQPlaylistFormat_ASX, readASXPlaylist, writeASXPlaylist},
    {VQPlaylistFormat_WPL, readWPLPlaylist, writeWPLPlaylist},
    {VQPlaylistFormat_M3U, readM3UPlaylist, writeM3UPlaylist},
    {VQPlaylistFormat_PLS, readPLSPlaylist, writePLSPlaylist},
};

struct Extension {
    std::string_view text;
    VQPlaylistFormat format;
};
constexpr Extension extensions[] = {
    {".asx", VQPlaylistFormat_ASX}, {".m3u", VQPlaylistFormat_M3U}, {".m3u8", VQPlaylistFormat_M3U},
    {".pls", VQPlaylistFormat_PLS}, {".wpl", VQPlaylistFormat_WPL}, {".xspf", VQPlaylistFormat_XSPF},
};

bool beginsLikeASX(std::string_view text) {
    constexpr std::string_view beginnings[] = {"<asx", "http", "ftp", "mms", "#EXT", "[Int"};
    text = trimBlanks(text);
    return std::ranges::any_of(beginnings, [&](std::string_view beginning) {
        return equalsIgnoringCase(text.substr(0, beginning.size()), beginning);
    });
}

} // namespace

void VQPlaylistEntry::setTitle(std::string_view text) {
    constexpr std::size_t longest = 259;
    const std::string decoded = VQStringAssignURLDecoded(text);
    // "100%DEEP" only looks as if something was escaped in it.
    const bool isText = VQUTF8ValidPrefixLength(decoded) == decoded.size();
    title = trimBlanks(VQStrCopyUTF8(isText ? decoded : readableText(trimBlanks(text)), longest + 1));
}

void VQPlaylistEntry::setTitleFromPath() {
    if (title.empty()) setTitle(VQURLFileName(location));
}

void PlaylistCollector::add(VQPlaylistEntry entry) {
    if (!VQPathLengthIsValid(entry.location)) return;
    entry.setTitleFromPath();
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

VQPlaylistFormat VQPlaylistFormatOfPath(std::string_view path) {
    const auto found = std::ranges::find(extensions, VQFileExt::GetLowerExtension(path), &Extension::text);
    if (found == std::end(extensions)) return VQPlaylistFormat_None;
    if (found->format == VQPlaylistFormat_ASX) {
        constexpr std::size_t headLength = 128;
        const auto head = VQFileLoad(path, headLength);
        if (head && !beginsLikeASX(VQTextDecodeBOM(*head).value_or(*head))) return VQPlaylistFormat_None;
    }
    return found->format;
}

std::string VQPlaylistExtensionOfFormat(VQPlaylistFormat format) {
    const auto found = std::ranges::find(extensions, format, &Extension::format);
    return std::string(found == std::end(extensions) ? ".m3u" : found->text);
}

std::vector<std::string> VQPlaylistExtensions(VQPlaylistFormat format) {
    std::vector<std::string> texts;
    for (const Extension& extension : extensions)
        if (format == VQPlaylistFormat_None || extension.format == format) texts.emplace_back(extension.text);
    return texts;
}

std::optional<VQPlaylist> VQPlaylistParse(VQProcessInterface& process, std::string_view text,
                                          unsigned expectedFormats) {
    Format candidates[std::size(formats)];
    std::ranges::copy(formats, candidates);
    std::stable_partition(std::begin(candidates), std::end(candidates),
                          [&](const Format& candidate) { return (candidate.format & expectedFormats) != 0; });

    VQPlaylist best; // of those that a reader could take for its own only in part
    for (const Format& candidate : candidates) {
        std::optional<VQPlaylist> read = candidate.read(process, text);
        if (process.isStopRequested()) return std::nullopt;
        if (!read) continue;
        if (read->format == candidate.format) return read;
        if (read->entries.size() > best.entries.size()) best = std::move(*read);
    }
    return best.entries.empty() ? std::nullopt : std::optional(std::move(best));
}

std::optional<VQPlaylist> VQPlaylistReadFile(VQProcessInterface& process, const std::string& path,
                                             VQPlaylistFormat format) {
    if (format == VQPlaylistFormat_None) format = VQPlaylistFormatOfPath(path);
    if (format == VQPlaylistFormat_None) return std::nullopt;
    const std::optional<std::string> text = VQTextFileLoad(path);
    return text ? VQPlaylistParse(process, *text, format) : std::nullopt;
}

std::optional<std::string> VQPlaylistRender(VQProcessInterface& process, const VQPlaylist& playlist,
                                            VQPlaylistFormat format) {
    if (format == VQPlaylistFormat_Plain) format = VQPlaylistFormat_M3U;
    const auto found = std::ranges::find(formats, format, &Format::format);
    return found == std::end(formats) ? std::nullopt : found->write(process, playlist);
}

bool VQPlaylistWriteFile(VQProcessInterface& process, const std::string& path, const VQPlaylist& playlist) {
    const std::optional<std::string> text = VQPlaylistRender(process, playlist, playlist.format);
    return text && writeFileAtOnce(path, *text);
}

std::vector<std::string> VQPlaylistLocations(const VQPlaylist& playlist) {
    std::vector<std::string> locations;
    for (const VQPlaylistEntry& entry : playlist.entries) locations.push_back(entry.location);
    return locations;
}

} // namespace lorimel
