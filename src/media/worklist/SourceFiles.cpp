/*
 * Finds out whether a small file stands for something else, and what it names. VQShortcutFileKind
 * goes by the extension where it can and opens the file where it must, while VQSourceFileExpand
 * ignores the extension and tries one format after the other on the content. VQShortcutFileTarget
 * alternates between the two until it arrives at something that is no shortcut. Files that cannot
 * be read count as files that say nothing.
 */
#include "worklist/SourceFiles.h"

#include <algorithm>
#include <set>

#include "audio/MediaProbe.h"
#include "files/FileBytes.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/SystemFolders.h"
#include "filetypes/ContentSignature.h"
#include "filetypes/FileTypes.h"
#include "jobs/ProcessInterface.h"
#include "tags/VQTagLibPropertyFile.h"
#include "text/Characters.h"
#include "text/KeyValues.h"
#include "text/TextEncoding.h"
#include "text/TextLines.h"
#include "worklist/PlaylistPaths.h"
#include "worklist/PropertyList.h"

namespace lorimel {

namespace {

std::string loadSmallFile(std::string_view path) {
    // Asking for one byte more than the maximum tells a file of exactly 1,000,000 bytes, which
    // passes, from a longer one, which is treated as empty.
    constexpr std::size_t maximum = 1'000'000;
    std::string bytes = VQFileLoad(path, maximum + 1).value_or(std::string());
    return bytes.size() > maximum ? std::string() : textOfFile(std::move(bytes));
}

// The address in the text of a .url or .desktop file, empty when it has none; nothing for any other text.
std::optional<std::string> addressInShortcut(std::string_view text) {
    // isRead holds while the lines belong to a wanted section; isShortcut stays true once such a
    // section was met. Without a Type line the file counts as a link.
    bool isShortcut = false, isLink = true, isRead = false;
    std::optional<std::string> address;
    VQTextForEachLine(text, '\n', LineBlanks::Trim, [&](std::string_view line) {
        VQKeyValueEntry entry;
        if (line.starts_with('[')) {
            isRead =
                equalsIgnoringCase(line, "[InternetShortcut]") || equalsIgnoringCase(line, "[Desktop Entry]");
            isShortcut = isShortcut || isRead;
        } else if (isRead && VQKeyValueSplit(entry, line, '=')) {
            // The first URL wins, but the last Type. Type may follow URL, so the two are put
            // together only after the last line.
            if (equalsIgnoringCase(entry.key, "URL") && !address) address = entry.value;
            if (equalsIgnoringCase(entry.key, "Type")) isLink = entry.value == "Link";
        }
        return true;
    });
    if (!isShortcut) return std::nullopt;
    // Empty text, unlike nothing, says that this is a shortcut without a usable address.
    // VQSourceFileExpand then gives up and does not try the other formats.
    return isLink ? address.value_or(std::string()) : std::string();
}

std::optional<VQPlaylist> playlistOf(std::string location) {
    if (location.empty()) return std::nullopt;
    VQPlaylist playlist{.entries = {}, .format = VQPlaylistFormat_Plain};
    playlist.entries.emplace_back().location = std::move(location);
    return playlist;
}

} // namespace

ShortcutKind VQShortcutFileKind(std::string_view path, bool mayBeAlias) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    if (extension == ".webloc" || extension == ".fileloc") return ShortcutKind_PropertyList;
    if (extension == ".url") return ShortcutKind_Internet;
    if (extension == ".desktop") {
        // A .desktop file can also start a program; it counts as a shortcut only if it is a link
        // with an address.
        const bool isLink = !addressInShortcut(loadSmallFile(path)).value_or(std::string()).empty();
        return isLink ? ShortcutKind_Internet : ShortcutKind_None;
    }
    if (extension == ".ram") {
        const bool isMedia = VQFileFormatMagickTypeOfFile(path, VQFileFormatMagickType_RealMedia) != 0;
        return isMedia ? ShortcutKind_None : ShortcutKind_Streams;
    }
    // Comes last because it has to look into the file, and is skipped when the caller rules
    // aliases out.
    return mayBeAlias && !VQAliasFileResolve(path).empty() ? ShortcutKind_Alias : ShortcutKind_None;
}

std::vector<std::string> openableExtensions() {
    std::vector<std::string> all = songExtensions();
    const std::vector<std::string> playlists = VQPlaylistExtensions();
    all.insert(all.end(), playlists.begin(), playlists.end());
    all.insert(all.end(), std::begin(shortcutExtensions), std::end(shortcutExtensions));
    all.insert(all.end(), {".cue", ".smil"});
    return all;
}

std::optional<VQPlaylist> VQSourceFileExpand(const std::string& path) {
    // The order matters: the M3U parser at the end gets only what no stricter format has claimed.
    if (std::string target = VQAliasFileResolve(path); !target.empty()) return playlistOf(std::move(target));

    const std::string text = loadSmallFile(path);
    if (auto address = addressInShortcut(text)) return playlistOf(std::move(*address));
    if (auto playlist = playlistOf(propertyListText(text, "URL"))) return playlist;
    // A zero byte means that this is no list of lines.
    if (text.find('\0') != text.npos) return std::nullopt;
    VQProcessInterfaceStd nobody;
    auto playlist = VQPlaylistParse(nobody, text, VQPlaylistFormat_M3U);
    return playlist && playlist->entries.empty() ? std::nullopt : playlist;
}

std::optional<std::string> VQShortcutFileTarget(const std::string& path) {
    std::optional<std::string> target;
    std::set<std::string> seen;
    // Without a first round the result stays unset, which tells the caller that the path is no
    // shortcut. An empty target ends the loop too.
    for (std::string file = path; VQFileInfo::IsFile(file) && VQShortcutFileKind(file); file = *target) {
        VQProcessInterfaceStd nobody;
        VQPlaylist playlist = VQSourceFileExpand(file).value_or(VQPlaylist());
        VQPlaylistResolve(nobody, playlist, file);
        const auto next = std::ranges::find_if(playlist.entries, [&](const VQPlaylistEntry& entry) {
            // Inserting while searching picks the first location not met before and so breaks
            // circles. If a leads to b and b to a, the rounds give b, then a, then nothing new,
            // and the answer is empty.
            return seen.insert(entry.location).second;
        });
        target = next == playlist.entries.end() ? std::string() : next->location;
    }
    return target;
}

bool VQCTaskFormatIsMedia(std::string_view path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    // An .asx file can be a playlist in spite of its media extension; it must not pass as media
    // then, or ProcessFile would add it without reading what it lists.
    return VQFileTypeIsMedia(extension) && VQAVMediaShouldProbe(path) &&
           (extension != ".asx" || VQPlaylistFormatOfPath(path) == VQPlaylistFormat_None);
}

} // namespace lorimel
