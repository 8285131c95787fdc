#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "worklist/Playlist.h"

namespace lorimel {

// Small files that stand for others: shortcuts to addresses and files, aliases, lists of streams.

enum ShortcutKind {
    ShortcutKind_None = 0,
    ShortcutKind_PropertyList = 1, // .webloc, .fileloc
    ShortcutKind_Internet = 2,     // .url, and .desktop when it is a link
    ShortcutKind_Streams = 3,      // .ram, unless it holds sound itself
    ShortcutKind_Alias = 4,
};
// An alias can have any name and is known by its content, which costs a look at the file.
ShortcutKind VQShortcutFileKind(std::string_view path, bool mayBeAlias = true);

// The locations as they are written in the file; nothing when there are none.
std::optional<VQPlaylist> VQSourceFileExpand(const std::string& path);

// With their dots: those of shortcuts, and those of all that can be opened, songs and what leads to them.
inline constexpr std::string_view shortcutExtensions[] = {".desktop", ".fileloc", ".ram", ".url", ".webloc"};
std::vector<std::string> openableExtensions();

// Where a shortcut leads in the end, over other shortcuts too; empty when that is nowhere. Nothing for a file
// that is no shortcut.
std::optional<std::string> VQShortcutFileTarget(const std::string& path);

// Whether the extension is that of a file with sound or film.
bool VQCTaskFormatIsMedia(std::string_view path);

} // namespace lorimel
