#include "appkit/MediaPasteboard.h"

#include "appkit/FileIcons.h"
#include "appkit/Pasteboard.h"
#include "appkit/data/Images.h"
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

// The file that a path means on this computer; empty when there is none.
std::string fileOf(const std::string& path) {
    const std::string file = VQShortcutFileTarget(path).value_or(path);
    return VQURLIsFile(file) && VQFileInfo::IsFile(file) ? file : std::string();
}

std::string mediaPath(const std::string& path) {
    if (VQFileSystem::FolderExists(path)) return path;
    std::string file = fileOf(path);
    const bool opens =
        !file.empty() && (VQTagFileIsSupportedExtension(file) ||
                          VQPlaylistFormatOfPath(file) != VQPlaylistFormat_None || VQPathIsCueSheet(file));
    return opens ? file : std::string();
}

std::string picturePath(const std::string& path) {
    std::string file = fileOf(path);
    const bool mayHoldOne =
        !file.empty() && (VQTagFileIsSupportedExtension(file) || VQNSImageCanInitWithPath(file) ||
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
