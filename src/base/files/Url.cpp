/*
 * Takes texts apart that are a file path or a URL, changes their paths and puts them together
 * again. schemeOf decides through isURLOfFile which of the two a text is, and most functions
 * branch on that first. For the web branch, VQURLSplit finds the raw parts, VQURLParts::set fills
 * in defaults and VQURLPartsToText writes them back. The functions share no state beyond a
 * constant table of ports.
 */
#include "files/Url.h"

#include <QByteArray>
#include <algorithm>

#include "files/FileInfo.h"
#include "files/Path.h"
#include "text/Characters.h"
#include "text/Codecs.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

struct SchemePort {
    std::string_view scheme;
    int port;
};
constexpr SchemePort defaultPorts[] = {{"http", 80},   {"https", 443}, {"ftp", 21}, {"smb", 139},
                                       {"mailto", 25}, {"mms", 1755},  {"smtp", 25}};

bool isAsciiLetterOrDigit(char byte) {
    return isLetterByte(byte) || isDigitByte(byte);
}

// The letters and digits in front of "://"; empty when the text does not begin like that.
std::string_view schemeOf(std::string_view text) {
    const auto end = std::find_if_not(text.begin(), text.end(), isAsciiLetterOrDigit);
    const size_t length = size_t(end - text.begin());
    return text.substr(length).starts_with("://") ? text.substr(0, length) : std::string_view();
}

// Lets `change` work on the path of a URL, without query and fragment.
template <typename Change>
std::string withPath(std::string_view url, Change change) {
    // Query and fragment are dropped from the result too, unless `change` brings new ones. A
    // change may return a path without its first slash, which would run into the host, so the
    // slash is put back.
    VQURLParts parts = VQURLPartsFromText(url);
    parts.path = change(VQURLStripQueryAndFragment(parts.path));
    if (!parts.path.starts_with('/')) parts.path.insert(0, 1, '/');
    return VQURLPartsToText(parts);
}

} // namespace

void VQURLParts::set(std::string_view newScheme, std::string_view newHost, int newPort,
                     std::string_view newPath) {
    // The scheme comes first because the port is derived from it: "https" with port 0 gives 443,
    // an unlisted scheme stays at 0. The arguments must not point into this record, as its strings
    // are overwritten while they are still being read.
    scheme = newScheme.empty() ? "http" : newScheme;
    host = newHost;
    port = newPort ? newPort : VQURLDefaultPort(scheme);
    path = newPath.starts_with('/') ? "" : "/";
    path += newPath;
}

int VQURLDefaultPort(std::string_view scheme) {
    for (const SchemePort& entry : defaultPorts)
        if (equalsIgnoringCase(scheme, entry.scheme)) return entry.port;
    return 0;
}

VQURLParts VQURLSplit(std::string_view url) {
    // The record's own defaults are cleared here, or "http", "/" and 80 would look as if the text
    // had named them.
    VQURLParts parts{.scheme = {}, .host = {}, .path = {}, .port = 0};
    if (url.starts_with('/')) {
        parts.scheme = "file";
    } else if (const size_t schemeEnd = url.find("://"); schemeEnd != url.npos) {
        parts.scheme = trimBlanks(url.substr(0, schemeEnd));
        url.remove_prefix(schemeEnd + 3);
    }
    // For "h:81/a?b" the host part ends at 4, which gives host "h", port 81 and path "/a?b". A
    // text that starts with a slash ends it at 0 and is all path. With neither sign the path stays
    // empty.
    const size_t hostEnd = std::min(url.find_first_of("/?"), url.size());
    parts.path = trimBlanks(url.substr(hostEnd));
    std::string_view host = url.substr(0, hostEnd);
    if (const size_t colon = host.find(':'); colon != host.npos) {
        parts.port = numberAtStart(trimBlanks(host.substr(colon + 1)));
        host = host.substr(0, colon);
    }
    parts.host = trimBlanks(host);
    return parts;
}

VQURLParts VQURLPartsFromText(std::string_view url) {
    const VQURLParts found = VQURLSplit(url);
    VQURLParts parts;
    parts.set(found.scheme, found.host, found.port, found.path);
    return parts;
}

std::string VQURLPartsToText(const VQURLParts& parts) {
    std::string text = parts.scheme + "://" + parts.host;
    // An unlisted scheme without a port has 0 on both sides of the comparison, so no ":0" is
    // written.
    if (!VQURLPartsHasDefaultPort(parts)) text += ':' + std::to_string(parts.port);
    return text += parts.path;
}

bool VQURLPartsHasDefaultPort(const VQURLParts& parts) {
    return parts.port == VQURLDefaultPort(parts.scheme);
}

void VQURLPartsNormalizePath(VQURLParts& parts) {
    // The query stays untouched, as dots in it are no folders: "/a/../b/?q=../c" becomes
    // "/b/?q=../c".
    const size_t pathEnd = std::min(parts.path.find('?'), parts.path.size());
    const std::string_view path = std::string_view(parts.path).substr(0, pathEnd);
    std::string normalized = standardizePathText(path);
    // A last slash tells a folder from a file on the web, so it is put back if normalizing took
    // it. `path` points into parts.path and must not be used after the replacement.
    if (VQPathEndsWithSeparator(path) && !normalized.ends_with('/')) normalized += '/';
    parts.path.replace(0, pathEnd, normalized);
    if (!parts.path.starts_with('/')) parts.path.insert(0, 1, '/');
}

bool isURLOfFile(std::string_view text) {
    const std::string_view scheme = schemeOf(text);
    return scheme.empty() || equalsIgnoringCase(scheme, "file");
}

std::string VQURLStripQueryAndFragment(std::string_view text) {
    return std::string(text.substr(0, text.find_first_of("?#")));
}

std::string VQURLNormalize(std::string_view text) {
    if (isURLOfFile(text)) {
        const std::string path = VQBufferAppendURLDecoded(text, URLDecode_Path);
        return path.starts_with("//") ? '/' + VQPathStandardize(path) : VQPathStandardize(path);
    }
    VQURLParts parts = VQURLPartsFromText(text);
    VQURLPartsNormalizePath(parts);
    return VQURLPartsToText(parts);
}

std::string VQURLToPath(std::string_view text) {
    const bool isFileURL = isURLOfFile(text) && !schemeOf(text).empty();
    return isFileURL ? VQURLNormalize(VQURLPartsFromText(text).path) : std::string(text);
}

std::string VQCFURLFromPath(std::string_view path) {
    // The array borrows the bytes without copying them; the encoding below makes new ones before
    // `path` can go away. A percent sign is encoded as well, so decoding gives back the same name.
    const auto bytes = QByteArray::fromRawData(path.data(), qsizetype(path.size()));
    return "file://" + bytes.toPercentEncoding("/").toStdString();
}

std::string VQURLGetFolder(std::string_view text) {
    if (isURLOfFile(text)) return VQPath::GetFolderFromPath(text);
    return withPath(text, [](const std::string& path) { return VQPath::GetFolderFromPath(path); });
}

std::string VQURLFileName(std::string_view text) {
    if (isURLOfFile(text)) return VQPath::GetFileNameFromPath(text);
    // The query has to go first, since a slash in it would be taken for the start of the name, as
    // in "/a/b.mp3?x=/c".
    const std::string path = VQURLStripQueryAndFragment(VQURLPartsFromText(text).path);
    return VQPath::GetFileNameFromPath(VQPathNormalize(path));
}

std::string VQURLJoinPath(std::string_view base, std::string_view relative) {
    if (isURLOfFile(base)) return VQPathJoin::Join(base, relative);
    // Two slashes start a new host and keep just the scheme of the base. This must be asked before
    // the single slash below, which replaces the path on the same host; anything else is added to
    // the base's path.
    if (relative.starts_with("//"))
        return VQURLPartsToText(
            VQURLPartsFromText(std::string(schemeOf(base)) + ':' + std::string(relative)));
    return withPath(base, [&](const std::string& path) {
        return relative.starts_with('/') ? std::string(relative) : VQPathJoin::Join(path, relative);
    });
}

std::vector<std::string> VQTextCollectPathsAndURLs(std::string_view text, size_t maximum) {
    std::vector<std::string> found;
    size_t misses = 0; // since the last line that was one
    VQTextForEachLine(text, '\n', LineBlanks::Trim, [&](std::string_view line) {
        if (line.empty()) return true;
        std::string item = VQURLToPath(line);
        // File URLs are paths by now, so an item with a scheme is one of the web. A word like
        // "notes" counts as a relative path and therefore as a miss.
        const bool isPath = isURLOfFile(item);
        if (!isPath || item.starts_with('/')) {
            found.push_back(isPath ? VQPathStandardize(item) : std::move(item));
            misses = 0;
        } else {
            ++misses;
        }
        // With a maximum of 3, the 31st miss in a row ends the search. Blank lines neither count
        // as misses nor reset them.
        return maximum == 0 || (misses <= 10 * maximum && found.size() < maximum);
    });
    return found;
}

} // namespace lorimel
