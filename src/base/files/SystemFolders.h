#pragma once

#include <string>
#include <string_view>

namespace lorimel {

namespace VQSystemFolders {

// A folder for temporary files that only this user can enter, the same on every run. Empty when there is
// none.
std::string TemporaryDirectory();

} // namespace VQSystemFolders

// Where programs keep the user's data.
std::string VQUserApplicationSupportFolder();

// The program's own folder in there, or a folder in that one; made when missing. Nobody else can enter it.
std::string VQAppSupportFolder(std::string_view subfolder = {});

// The same for what can be had again at any time.
std::string appCacheFolder();

// Where the program's own libraries lie.
std::string VQPrivateFrameworksPath();

// The login name; empty when the environment tells none.
std::string VQGetUserName();

// Makes an empty file of a new name, which ends with the suffix. Empty when that is impossible.
std::string VQTempFileCreateInFolder(std::string_view folder, std::string_view suffix = {});

// A small file that stands for another one, as the Mac's file manager makes them.
bool VQIsAliasFile(std::string_view path);

// The path an alias file leads to; empty when it is none or when nothing exists there.
std::string VQAliasFileResolve(std::string_view path);

} // namespace lorimel
