#include "worklist/ArtworkFromPaths.h"

#include "files/FileInfo.h"
#include "files/Path.h"
#include "filetypes/FileTypes.h"
#include "tags/WholeFile.h"
#include "text/Buffer.h"
#include "worklist/SourceFiles.h"

namespace lorimel {

namespace {

Picture artworkOf(const std::string& path) try {
    if (VQFileTypeIsImage(VQFileExt::GetLowerExtension(path))) return Picture::read(loadImageFile(path));
    VQBuffer buffer;
    VQTagLibReadArtwork(path, buffer);
    return Picture::read(QByteArray(buffer.data(), qsizetype(buffer.size())));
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
