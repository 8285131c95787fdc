/*
 * Sorts out what a drop or paste offers: paths the table may open, and pictures for artwork. Two
 * filters, one for each purpose, return the path to accept it or an empty string to refuse it,
 * going by its name. The getters use the same filters as the matching tests, but the one for
 * images then opens the files.
 */
#include "appkit/MediaPasteboard.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "appkit/FileIcons.h"
#include "appkit/Pasteboard.h"
#include "core/FileInfo.h"
#include "core/Path.h"
#include "core/Url.h"
#include "filetypes/FileTypes.h"
#include "pictures/Images.h"
#include "tags/VQTagFile.h"
#include "tags/VQTagLibPropertyFile.h"
#include "worklist/SourceFiles.h"

namespace {

// Extensions are compared for equality after lowering, so a new entry needs lower case and its
// dot.
constexpr std::string_view lists[] = {".asx", ".cue", ".m3u", ".m3u8", ".pls", ".smil", ".wpl", ".xspf"};
constexpr std::string_view shortcuts[] = {".desktop", ".fileloc", ".url", ".webloc"};

bool isOneOf(std::span<const std::string_view> extensions, const std::string& extension) {
    return std::ranges::find(extensions, extension) != extensions.end();
}

std::string mediaPath(const std::string& path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    // A name without a known extension passes as well, since it may belong to a folder.
    const bool mayOpen = VQTagFileIsSupportedExtension(path) || isOneOf(lists, extension) ||
                         isOneOf(shortcuts, extension) ||
                         !VQIsFileExtension(extension); // of a folder, perhaps
    return mayOpen && VQURLIsFile(path) ? path : std::string();
}

std::string picturePath(const std::string& path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    const bool mayHoldOne = VQTagFileIsSupportedExtension(path) || VQFileTypeIsImage(extension) ||
                            VQFileTypeIsMedia(extension) || isOneOf(shortcuts, extension);
    return mayHoldOne && VQURLIsFile(path) ? path : std::string();
}

QImage pictureOf(const std::string& path) {
    // A shortcut is replaced by its target; other files stand for themselves.
    const std::string file = VQShortcutFileTarget(path).value_or(path);
    if (!VQFileInfo::IsFile(file)) return {};
    // Picture files are loaded directly; the rest must have readable tags, or the result is null.
    if (VQNSImageCanInitWithPath(file)) return VQNSImageCreateWithPath(file);
    const auto tags = VQTagFile::createWithPath(file);
    return tags ? tags->getimg().image() : QImage();
}

} // namespace

bool VQTagLibPasteboardMediaPathHas(const QMimeData* pasteboard) {
    return !VQNSPasteboardParseFilePathsPred(pasteboard, 1, mediaPath).empty();
}

std::vector<std::string> VQTagLibPasteboardMediaPathGet(const QMimeData* pasteboard) {
    return VQNSPasteboardParseFilePathsPred(pasteboard, 0, mediaPath);
}

bool VQTagLibPasteboardImageHas(const QMimeData* pasteboard) {
    // A true answer rests on names alone, so the getter may still find no artwork in the file and
    // fall back to its icon.
    return VQNSPasterboardImageHas(pasteboard) ||
           !VQNSPasteboardParseFilePathsPred(pasteboard, 1, picturePath).empty();
}

QImage VQTagLibPasteboardImageGet(const QMimeData* pasteboard) {
    // Files go before the picture on the pasteboard: if a song with artwork comes along with a
    // picture, the artwork wins. The icon is the last resort.
    const auto files = VQNSPasteboardParseFilePathsPred(pasteboard, 0, picturePath);
    for (const std::string& file : files)
        if (const QImage image = pictureOf(file); !image.isNull()) return image;
    const QImage image = VQNSPasteboardImageGet(pasteboard);
    return image.isNull() ? VQNSImageLoadSystemIconForPaths(files) : image;
}
