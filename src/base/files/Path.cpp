/*
 * Splits, joins and tidies paths as text. The first character decides what separates: a path that
 * starts with "/" is cut at "/" alone, others at "\" too. Normalizing and standardizing turn the
 * backslashes of those others forward first, so that later steps need to look for "/" only.
 * VQPathStandardize alone depends on more than the text: it asks the environment for the home
 * folder and the disk for links.
 */
#include "files/Path.h"

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "files/FileInfo.h"
#include "files/SystemPath.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

// After a leading "/" a backslash is an ordinary character of a name: "/a\b" ends in "a\b", but
// "a\b" ends in "b".
const char* separatorsOf(std::string_view path) {
    return path.starts_with('/') ? "/" : "/\\";
}

std::string_view lastComponent(std::string_view path) {
    // Without a separator, npos + 1 wraps to 0 and the whole text is the component.
    return path.substr(path.find_last_of(separatorsOf(path)) + 1);
}

std::string withForwardSlashes(std::string_view text) {
    std::string result(text);
    std::replace(result.begin(), result.end(), '\\', '/');
    return result;
}

void appendComponent(std::string& path, std::string_view component) {
    if (!path.empty() && path.back() != '/') path += '/';
    path += component;
}

// The folder a link leads to; anything else stays as it is.
std::string followLink(std::string folder) {
    if (!VQPathIsSymlink(folder)) return folder;
    // realpath allocates with malloc, so free must release the text. It gives null for a link that
    // leads nowhere; the folder then stays as written.
    const std::unique_ptr<char, decltype(&std::free)> target(realpath(folder.c_str(), nullptr), std::free);
    return target ? target.get() : folder;
}

// "/a/b/../c" becomes "/a/c", but "/x/c" if isOnDisk is set and "/a/b" links to "/x/y". At the
// root ".." changes nothing, and a relative path keeps it.
std::string standardize(std::string_view path, bool isOnDisk) {
    const bool isAbsolute = path.starts_with('/');
    std::string result(isAbsolute ? "/" : "");
    for (size_t start = 0; start < path.size();) {
        const size_t end = std::min(path.find('/', start), path.size());
        const std::string_view component = path.substr(start, end - start);
        start = end + 1;
        if (component.empty() || component == ".") continue;
        if (component == ".." && isAbsolute)
            result = VQPath::GetFolderFromPath(isOnDisk ? followLink(std::move(result)) : result);
        else
            appendComponent(result, component);
    }
    // "./" leaves no component and becomes "."; an empty path stays empty.
    return result.empty() && !path.empty() ? "." : result;
}

} // namespace

std::string VQPath::GetFolderFromPath(std::string_view path) {
    const size_t separator = path.find_last_of(separatorsOf(path));
    if (separator == path.npos || separator == 0) return path.starts_with('/') ? "/" : "";
    return std::string(path.substr(0, separator));
}

std::string VQPath::GetFullFileNameFromPath(std::string_view path) {
    return std::string(lastComponent(path));
}

std::string VQPath::GetFileNameFromPath(std::string_view path) {
    const std::string_view name = lastComponent(path);
    const size_t dot = name.rfind('.');
    // "a.tar.gz" gives "a.tar". Without a dot, npos takes the whole name.
    return std::string(dot == 0 ? name : name.substr(0, dot));
}

std::string VQPath::CondensePath(std::string_view path, size_t maxLength) {
    if (path.size() < maxLength) return std::string(path);
    // A "/" at the end would make the name empty. Without one, the loop below also finds a next
    // component after each "/".
    path = path.substr(0, path.find_last_not_of('/') + 1);
    const std::string_view name = path.substr(path.rfind('/') + 1);

    std::string result;
    for (size_t start = 0;;) {
        const bool isRoot = start == 0 && path.starts_with('/');
        const size_t end = isRoot ? 1 : path.find('/', start);
        if (end == path.npos) break;
        const std::string_view piece = path.substr(start, end - start);
        // 5 is the length of "/.../". For "/Music/Albums/Song.mp3" and 22, "/" needs 14 and
        // "Music" 19, but "Albums" 8 + 6 + 6 + 5 = 25, so "/Music/.../Song.mp3" comes out.
        if (name.size() + result.size() + piece.size() + 5 >= maxLength) break;
        appendComponent(result, piece);
        start = path.find_first_not_of('/', end);
    }
    return result.empty() ? result : result.append("/.../").append(name);
}

std::string VQPath::RemoveTrailingSeparators(std::string_view path) {
    if (path.size() > 1) path = path.substr(0, path.find_last_not_of(separatorsOf(path)) + 1);
    return std::string(path);
}

std::string VQPathJoin::Join(std::string_view folder, std::string_view name, std::string_view suffix) {
    std::string result = VQPathToForwardSlashes(folder);
    // A name of separators only gives npos, which substr would answer with an exception; the
    // minimum makes the name empty instead.
    name = name.substr(std::min(name.find_first_not_of("/\\"), name.size()));
    if (!result.empty() && result.back() != '/') result += '/';
    result += withForwardSlashes(name);
    result += withForwardSlashes(suffix);
    if (result.ends_with('/')) result.pop_back();
    return result;
}

std::string VQPathJoin::JoinEntry(std::string_view folder, std::string_view entryName) {
    std::string result;
    result.reserve(folder.size() + 1 + entryName.size());
    result = folder;
    // Nothing is converted, since a backslash in an entry name belongs to that name.
    appendComponent(result, entryName);
    return result;
}

std::string VQFileExt::GetLowerExtension(std::string_view path) {
    const std::string_view name = lastComponent(path);
    const size_t dot = name.rfind('.');
    // The dot stays in front. A name like ".mp3" counts as all extension here, unlike in
    // GetFileNameFromPath.
    return dot == name.npos ? std::string() : asLowerCase(name.substr(dot));
}

std::string VQPathToForwardSlashes(std::string_view path) {
    return path.starts_with('/') ? std::string(path) : withForwardSlashes(path);
}

std::string VQPathNormalize(std::string_view path) {
    std::string result = VQPathToForwardSlashes(path);
    if (result.ends_with('/')) result.pop_back();
    return result;
}

std::string VQPathStandardize(std::string_view path) {
    std::string text = VQPathToForwardSlashes(path);
    const char* const home = std::getenv("HOME");
    // Done before the text is taken apart, so that the path is already absolute when ".." is
    // resolved. "~name" stays as it is.
    if (home && (text == "~" || text.starts_with("~/"))) text.replace(0, 1, home);
    return standardize(text, true);
}

std::string standardizePathText(std::string_view path) {
    return standardize(VQPathToForwardSlashes(path), false);
}

bool VQPathEndsWithSeparator(std::string_view path) {
    return !path.empty() && std::string_view(separatorsOf(path)).find(path.back()) != std::string_view::npos;
}

bool VQPathIsAbsolute(std::string_view path) {
    if (path.empty()) return false;
    // A letter counts only with a colon behind it, so "C:x" passes and "Cx" does not.
    if (isLetterByte(path.front())) return path.size() > 1 && path[1] == ':';
    return path.starts_with('/') || path.starts_with("\\\\");
}

bool VQPathIsDotOrSeparator(char character) {
    return character == '.' || character == '/' || character == '\\';
}

} // namespace lorimel
