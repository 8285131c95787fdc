#pragma once

#include <QString>
#include <string>
#include <string_view>

namespace lorimel {

// Moves a file to a name that nobody has, on any file system. Else it stays, and `errno` tells why.
bool moveToFreeName(int fromFolder, const char* name, int toFolder, const char* newName);
bool isUnknownToFileSystem(int error);

// A rename with flags, which not all file systems know. Of one where it had to be done in another way nobody
// asks for it again: on a network disk that takes its time.
bool renameWithFlags(int fromFolder, const char* name, int toFolder, const char* newName, unsigned flags);
void rememberWithoutFlags(int folder, const char* name, unsigned flags);

// Two names of one file, as on disks that take no notice of letter case. A second link to it is a file of its
// own.
bool isSameEntry(int fromFolder, const char* name, int toFolder, const char* newName);

// Gives a file another name in its folder and keeps the extension, in lower case. When the name is taken it
// gets a number: "Song 2.mp3". Answers the new path. Throws FileError when the file keeps its name, or a link
// has come into its path.
std::string renameFileWithName(const std::string& path, const QString& name);

// What it makes of a name: in one line, and no longer than file systems take.
QString possibleFileName(const QString& text);

// The path that it gives the file when nothing else is there.
std::string filePathWithName(const std::string& path, const QString& name);

// Puts a space where a file name may not hold the character, and drops the dots in front: they would hide the
// file.
std::string VQFileNameReplaceUnsafe(std::string_view text);

} // namespace lorimel
