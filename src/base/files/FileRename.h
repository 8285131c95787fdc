#pragma once

#include <QString>
#include <string>
#include <string_view>

#include "files/FilePlace.h"

namespace lorimel {

// Moves a file to a name that nobody has, on any file system. Else it stays, and `errno` tells why.
bool moveToFreeName(int fromFolder, const char* name, int toFolder, const char* newName);
bool isUnknownToFileSystem(int error);

// Where an old file stands beside its new version, so that people see it: "Song.mp3.bak". The name is free.
FilePlace placeForOld(const FilePlace& place);

// The same for names that some disk takes for one.
QString comparableName(std::string_view name);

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
