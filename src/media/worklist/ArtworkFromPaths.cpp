/*
 * Goes through the paths in order and stops at the first that yields a picture, so later files are
 * not opened.
 */
#include "worklist/ArtworkFromPaths.h"

#include "files/FileInfo.h"
#include "files/Path.h"
#include "filetypes/FileTypes.h"
#include "tags/WholeFile.h"
#include "worklist/SourceFiles.h"

namespace lorimel {

namespace {

Picture artworkOf(const std::string& path) try {
    if (VQFileTypeIsImage(VQFileExt::GetLowerExtension(path))) return Picture::read(loadImageFile(path));
    QByteArray picture;
    // The result can be ignored: without a picture the bytes stay empty, and the null picture read
    // from them sends the caller on to the next path.
    VQTagLibReadArtwork(path, picture);
    return Picture::read(picture);
} catch (const std::exception&) {
    return {}; // a damaged song
}

} // namespace

Picture VQArtworkFromPaths(const std::vector<std::string>& paths) {
    for (const std::string& path : paths) {
        const std::string file = VQShortcutFileTarget(path).value_or(path);
        if (!VQFileInfo::IsFile(file)) continue;
        if (const Picture picture = artworkOf(file); !picture.isNull()) return picture;
    }
    return {};
}

} // namespace lorimel
