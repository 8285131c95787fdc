/*
 * Finds a cover for a folder of songs and brings it into the form of a JPEG or PNG of limited
 * size. The search lists the pictures of the folder tree, picks the one with the best name and
 * normalizes it, and goes on to the next best when that yields nothing. Listing and trying both
 * end early on a stop request.
 */
#include "loadtags/LocalArtwork.h"

#include <algorithm>
#include <array>

#include "core/Characters.h"
#include "core/Codecs.h"
#include "core/Directory.h"

#include "core/Path.h"
#include "filetypes/FileTypes.h"
#include "pictures/Images.h"
#include "tags/Artwork.h"

namespace {

constexpr int largestSide = 2048;

struct FolderContent {
    std::vector<std::string> folders, pictures;
    bool hasSongs = false;
};

// Linked folders are left out, as a link to a parent would send the walk in
// `VQTagLibImportLocalArtworkList` round in circles.
FolderContent contentOf(const std::string& folder) {
    FolderContent content;
    for (VQDirectoryEnumeratorAll entries(folder); entries.IsOpen(); entries.Next()) {
        if (entries.EntryName().starts_with('.')) continue;
        if (entries.EntryIsFolder()) {
            if (!entries.EntryIsSymlink()) content.folders.push_back(entries.EntryPath());
        } else if (VQNSImageCanInitWithPath(entries.EntryPath())) {
            content.pictures.push_back(entries.EntryPath());
        } else if (VQFileTypeIsMedia(VQFileExt::GetLowerExtension(entries.EntryPath()))) {
            content.hasSongs = true;
        }
    }
    return content;
}

std::string lowerName(const std::string& path) {
    return VQStrToLower(path.substr(path.rfind('/') + 1));
}

} // namespace

std::vector<std::string> VQTagLibImportLocalArtworkList(VQProcessInterface& process,
                                                        const std::string& folder) {
    std::vector<std::string> pictures, folders = {folder};
    // The list grows while it is walked, level by level, hence the index instead of iterators. The
    // first folder is exempt from the song check, since its songs are the ones that need the
    // cover; any other that holds songs is dropped with its subfolders.
    for (std::size_t i = 0; i < folders.size() && !process.isStopRequested(); ++i) {
        FolderContent content = contentOf(folders[i]);
        if (i > 0 && content.hasSongs) continue;
        std::ranges::move(content.pictures, std::back_inserter(pictures));
        std::ranges::move(content.folders, std::back_inserter(folders));
    }
    // The place of the last slash is the length of the folder's path, so "/a/z.jpg" (2) comes
    // before "/a/scans/b.jpg" (8); the path itself settles ties.
    std::ranges::sort(pictures, {}, [](const std::string& path) {
        return std::pair(path.rfind('/'), std::string_view(path));
    });
    return pictures;
}

std::string VQTagLibImportLocalArtworkPick(const std::vector<std::string>& pictures) {
    constexpr std::array<std::string_view, 3> wholeNames = {"front", "folder", "artwork"};
    constexpr std::array<std::string_view, 6> words = {"cover", "cvr", "frnt", "fron", "folder", "artwork"};
    if (pictures.empty()) return {};
    const auto named = std::ranges::find_if(pictures, [&](const std::string& path) {
        const std::string name = lowerName(path);
        return std::ranges::find(wholeNames, std::string_view(name).substr(0, name.rfind('.'))) !=
               wholeNames.end();
    });
    if (named != pictures.end()) return *named;
    // "cover front.jpg" scores 2, for "cover" and "fron", and beats "cover.jpg" with 1. Equal
    // scores, even all zero, go to the first in the list.
    return *std::ranges::max_element(pictures, {}, [&](const std::string& path) {
        return std::ranges::count_if(
            words, [name = lowerName(path)](std::string_view word) { return name.find(word) != name.npos; });
    });
}

QByteArray VQTagLibImportLocalArtworkSearch(VQProcessInterface& process, const std::string& folder) {
    std::vector<std::string> pictures = VQTagLibImportLocalArtworkList(process, folder);
    while (!pictures.empty() && !process.isStopRequested()) {
        // A copy, because the entry itself is erased below when the file proves useless.
        const std::string path = VQTagLibImportLocalArtworkPick(pictures);
        const auto bytes = VQFileLoad(path);
        const QByteArray picture =
            bytes ? VQTagLibImportArtworkImageNormalize(QByteArray::fromStdString(*bytes)) : QByteArray();
        if (!picture.isEmpty()) return picture;
        std::erase(pictures, path); // damaged
    }
    return {};
}

QByteArray VQTagLibImportArtworkImageNormalize(const QByteArray& file) {
    const QImage image = VQNSImageCreateWithData(file);
    const std::string format = VQImageMimeTypeOfData({file.constData(), std::size_t(file.size())});
    const bool isUsual = format == "image/jpeg" || format == "image/png";
    const bool isSmall = image.width() < largestSide && image.height() < largestSide;
    // A file that already fits keeps its bytes, which spares a JPEG another lossy encoding. A side
    // of exactly 2048 does not count as small.
    return isUsual && isSmall && !image.isNull() ? file : VQTagLibImportArtworkImageNormalize(image);
}

QByteArray VQTagLibImportArtworkImageNormalize(const QImage& image) {
    // JPEG has no transparency, so pictures with an alpha channel become PNG.
    return VQNSImageRepresentation(VQNSImageResizeLimit(image, largestSide),
                                   image.hasAlphaChannel() ? VQBitmapPNG : VQBitmapJPEG);
}
