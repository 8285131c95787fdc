#include "appkit/MediaPasteboard.h"

#include "appkit/FileIcons.h"
#include "appkit/Pasteboard.h"
#include "pictures/Images.h"
#include "core/FileInfo.h"
#include "core/Path.h"
#include "core/Url.h"
#include "filetypes/FileTypes.h"
#include "tags/VQTagFile.h"
#include "tags/VQTagLibPropertyFile.h"
#include "worklist/CueSheet.h"
#include "worklist/Playlist.h"
#include "worklist/SourceFiles.h"

namespace {

// What a path means, behind a shortcut.
std::string targetOf(const std::string& path) {
    return VQShortcutFileTarget(path).value_or(path);
}

bool isFileHere(const std::string& path) {
    return VQURLIsFile(path) && VQFileInfo::IsFile(path);
}

std::string mediaPath(const std::string& path) {
    std::string target = targetOf(path);
    const bool opens = VQFileSystem::FolderExists(target) ||
                       (isFileHere(target) && (VQTagFileIsSupportedExtension(target) ||
                                               VQPlaylistFormatOfPath(target) != VQPlaylistFormat_None ||
                                               VQPathIsCueSheet(target)));
    return opens ? target : std::string();
}

std::string picturePath(const std::string& path) {
    std::string file = targetOf(path);
    const bool mayHoldOne =
        isFileHere(file) && (VQTagFileIsSupportedExtension(file) || VQNSImageCanInitWithPath(file) ||
                             VQFileTypeIsMedia(VQFileExt::GetLowerExtension(file)));
    return mayHoldOne ? file : std::string();
}

QImage pictureOf(const std::string& file) {
    if (VQNSImageCanInitWithPath(file)) return VQNSImageCreateWithPath(file);
    const auto tags = VQTagFile::createWithPath(file);
    return tags ? tags->getimg() : QImage();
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

QImage VQTagLibPasteboardImageGet(const QMimeData* pasteboard) {
    const auto files = VQNSPasteboardParseFilePathsPred(pasteboard, 0, picturePath);
    for (const std::string& file : files)
        if (const QImage image = pictureOf(file); !image.isNull()) return image;
    const QImage image = VQNSPasteboardImageGet(pasteboard);
    return image.isNull() ? VQNSImageLoadSystemIconForPaths(files) : image;
}
