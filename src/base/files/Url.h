#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "text/Characters.h"

namespace lorimel {

// Texts that are either a path or the address of something on the web. A text has a scheme when ASCII letters
// and digits stand in front of "://". Without one, and with the scheme "file", it means a file.

struct VQURLParts {
    std::string scheme = "http";
    std::string host;
    std::string path = "/"; // with query and fragment
    int port = 80;

    // Empty parts take what the record has by default; port 0 becomes the usual one of the scheme.
    void set(std::string_view scheme, std::string_view host, int port, std::string_view path);

    bool operator==(const VQURLParts&) const = default;
};

// The usual port of a scheme, or 0.
int VQURLDefaultPort(std::string_view scheme);

// The parts as they stand in the text: what is missing is empty or 0. A path has the scheme "file".
VQURLParts VQURLSplit(std::string_view url);

// The same, completed by what a URL has by default.
VQURLParts VQURLPartsFromText(std::string_view url);
std::string VQURLPartsToText(const VQURLParts& parts);
bool VQURLPartsHasDefaultPort(const VQURLParts& parts);
void VQURLPartsNormalizePath(VQURLParts& parts);

bool isURLOfFile(std::string_view text);
std::string VQURLStripQueryAndFragment(std::string_view text);

// Resolves "." and "..". Percent codes are decoded in the path of a file, even in one without "file://".
std::string VQURLNormalize(std::string_view text);

// The path of a "file" URL. Every other text comes back as it is.
std::string VQURLToPath(std::string_view text);

// The "file" URL of a path. Bytes that are no UTF-8 survive the way there and back.
std::string VQCFURLFromPath(std::string_view path);

std::string VQURLGetFolder(std::string_view text);
std::string VQURLFileName(std::string_view text); // without its extension

// `base` is a folder.
std::string VQURLJoinPath(std::string_view base, std::string_view relative);

// The URLs and the absolute paths among the lines of a text; 0 sets no maximum. Gives up when too many lines
// are neither. Asks no disk: it may be a slow one, and somebody waits for a menu.
std::vector<std::string> VQTextCollectPathsAndURLs(std::string_view text, size_t maximum);

} // namespace lorimel
