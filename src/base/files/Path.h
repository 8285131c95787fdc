#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// Arithmetic on the text of a path. "/" separates folders; "\" does so too in texts that do not begin
// with "/", which come out of playlists and CUE sheets and never from the file system.

namespace VQPath {

// "/a" of "/a/b.mp3", "/" of "/b.mp3", nothing of "b.mp3".
std::string GetFolderFromPath(std::string_view path);

// "b.mp3" of "/a/b.mp3"; nothing when the path ends with a separator.
std::string GetFullFileNameFromPath(std::string_view path);

// The same without the extension. A dot in front begins no extension.
std::string GetFileNameFromPath(std::string_view path);

// The leading folders that fit, "/.../" and the last name, in less than `maxLength` bytes; empty when not
// even one folder fits. A path that is shorter than `maxLength` comes back as it is.
std::string CondensePath(std::string_view path, size_t maxLength);

// Keeps "/"; "//" becomes empty.
std::string RemoveTrailingSeparators(std::string_view path);

} // namespace VQPath

namespace VQPathJoin {

// Joins a folder and a name out of a playlist, a CUE sheet or the program: "\" in the name becomes "/", and
// separators around it are dropped. The suffix follows without a dot.
std::string Join(std::string_view folder, std::string_view name, std::string_view suffix = {});

// Joins a folder and the name of a file in it, as the file system gave it.
std::string JoinEntry(std::string_view folder, std::string_view entryName);

} // namespace VQPathJoin

namespace VQFileExt {

// ".mp3" of "/a/B.MP3"; ASCII letters are lower-cased.
std::string GetLowerExtension(std::string_view path);

} // namespace VQFileExt

std::string VQPathToForwardSlashes(std::string_view path);

// Forward slashes, and one "/" at the end dropped.
std::string VQPathNormalize(std::string_view path);

// Forward slashes, no doubled or trailing separators, "~" and "." resolved, and ".." as well in an absolute
// path. The parent of a linked folder is the one on the disk.
std::string VQPathStandardize(std::string_view path);

// The same for the path of a web address, which has nothing to do with the disk.
std::string standardizePathText(std::string_view path);

bool VQPathEndsWithSeparator(std::string_view path);

// "/x", "\\x" and "C:x".
bool VQPathIsAbsolute(std::string_view path);

bool VQPathIsDotOrSeparator(char character);

} // namespace lorimel
