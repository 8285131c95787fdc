#include "appkit/MediaPasteboard.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "appkit/Pasteboard.h"
#include "files/Path.h"
#include "files/Url.h"
#include "filetypes/FileTypes.h"
#include "tags/VQTagLibPropertyFile.h"

namespace lorimel {

namespace {

constexpr std::string_view lists[] = {".asx", ".cue", ".m3u", ".m3u8", ".pls", ".smil", ".wpl", ".xspf"};
constexpr std::string_view shortcuts[] = {".desktop", ".fileloc", ".url", ".webloc"};

bool isOneOf(std::span<const std::string_view> extensions, const std::string& extension) {
    return std::ranges::find(extensions, extension) != extensions.end();
}

std::string mediaPath(const std::string& path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    const bool mayOpen = VQTagFileIsSupportedExtension(path) || isOneOf(lists, extension) ||
                         isOneOf(shortcuts, extension) ||
                         !VQIsFileExtension(extension); // of a folder, perhaps
    return mayOpen && isURLOfFile(path) ? path : std::string();
}

std::string picturePath(const std::string& path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    const bool mayHoldOne = VQTagFileIsSupportedExtension(path) || VQFileTypeIsImage(extension) ||
                            VQFileTypeIsMedia(extension) || isOneOf(shortcuts, extension);
    return mayHoldOne && isURLOfFile(path) ? path : std::string();
}

} // namespace

bool VQTagLibPasteboardMediaPathHas(const QMimeData* pasteboard) {
    return !VQNSPasteboardParseFilePathsPred(pasteboard, 1, mediaPath).empty();
}

std::vector<std::string> VQTagLibPasteboardMediaPathGet(const QMimeData* pasteboard) {
    return VQNSPasteboardParseFilePathsPred(pasteboard, 0, mediaPath);
}

bool VQTagLibPasteboardImageHas(const QMimeData* pasteboard) {
    return VQNSPasterboardImageHas(pasteboard) ||
           !VQNSPasteboardParseFilePathsPred(pasteboard, 1, picturePath).empty();
}

PictureSource VQTagLibPasteboardImageGet(const QMimeData* pasteboard) {
    return {.files = VQNSPasteboardParseFilePathsPred(pasteboard, 0, picturePath),
            .foreign = VQNSPasteboardImageGet(pasteboard)};
}

} // namespace lorimel
