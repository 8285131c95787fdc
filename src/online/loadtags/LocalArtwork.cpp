/*
 * Finds a cover among the image files of a folder and compares covers. The search lists the
 * candidates, picks the one with the best name and tries to read it; a failure removes it and the
 * next best gets its turn. What can be read is brought to the common size limit. The list's order
 * matters, since the choice by name settles ties in favour of the earlier entry.
 */
#include "loadtags/LocalArtwork.h"

#include <algorithm>
#include <array>
#include <cstdlib>

#include "files/Directory.h"
#include "files/FilePlace.h"
#include "files/Path.h"
#include "filetypes/FileTypes.h"
#include "pictures/Picture.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

struct FolderContent {
    std::vector<std::string> folders, pictures;
    bool hasSongs = false;
};

FolderContent contentOf(const std::string& folder) {
    FolderContent content;
    for (VQDirectoryEnumeratorAll entries(folder); entries.IsOpen(); entries.Next()) {
        if (entries.EntryName().starts_with('.')) continue;
        if (entries.EntryIsFolder()) {
            // Links to folders are not followed, so a link back to a parent cannot make the walk
            // endless.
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
    return asLowerCase(path.substr(path.rfind('/') + 1));
}

} // namespace

std::vector<std::string> VQTagLibImportLocalArtworkList(VQProcessInterface& process,
                                                        const std::string& folder) {
    std::vector<std::string> pictures, folders = {folder};
    // The list grows while it is walked, level by level, hence an index: appending may move the
    // elements and would invalidate iterators. A stop request keeps what was found so far.
    for (std::size_t i = 0; i < folders.size() && !process.isStopRequested(); ++i) {
        FolderContent content = contentOf(folders[i]);
        // The starting folder counts even with songs in it. A lower one with songs is left before
        // its own folders are queued, so everything below it is skipped too.
        if (i > 0 && content.hasSongs) continue;
        std::ranges::move(content.pictures, std::back_inserter(pictures));
        std::ranges::move(content.folders, std::back_inserter(folders));
    }
    // Sorts by the length of the folder part, then by the whole path. A folder's path is shorter
    // than those below it, so "/a/z.jpg" with its last slash at 2 comes before "/a/b/c.jpg" with
    // 4.
    std::ranges::sort(pictures, {}, [](const std::string& path) {
        return std::pair(path.rfind('/'), std::string_view(path));
    });
    return pictures;
}

std::string VQTagLibImportLocalArtworkPick(const std::vector<std::string>& pictures) {
    constexpr std::array<std::string_view, 3> wholeNames = {"front", "folder", "artwork"};
    constexpr std::array<std::string_view, 6> words = {"cover", "cvr", "frnt", "fron", "folder", "artwork"};
    if (pictures.empty()) return {};
    // Compares the whole name without case and extension: "Folder.JPG" matches, "my folder.jpg"
    // does not.
    const auto named = std::ranges::find_if(pictures, [&](const std::string& path) {
        const std::string name = lowerName(path);
        return std::ranges::find(wholeNames, std::string_view(name).substr(0, name.rfind('.'))) !=
               wholeNames.end();
    });
    if (named != pictures.end()) return *named;
    // Counts the words contained in each name: "cover front.jpg" has "cover" and "fron" and beats
    // "cover.jpg" by 2 to 1. Among equals the first one wins, so without any match it is the first
    // picture of the list.
    return *std::ranges::max_element(pictures, {}, [&](const std::string& path) {
        return std::ranges::count_if(
            words, [name = lowerName(path)](std::string_view word) { return name.find(word) != name.npos; });
    });
}

Picture VQTagLibImportLocalArtworkSearch(VQProcessInterface& process, const std::string& path) try {
    const FilePlace inFolder(path + "/.");
    const std::string folder = inFolder.linkToFolder();
    std::vector<std::string> pictures = VQTagLibImportLocalArtworkList(process, folder);
    while (!pictures.empty() && !process.isStopRequested()) {
        const std::string best = VQTagLibImportLocalArtworkPick(pictures);
        // An album from a stranger may hold a link to any picture of the user.
        const Picture picture =
            Picture::read(loadImageFile(openWithin(folder, best.substr(folder.size() + 1))));
        if (!picture.isNull()) return VQTagLibImportArtworkImageNormalize(picture);
        // Without this the same picture would be picked again and the loop would not end.
        std::erase(pictures, best);
    }
    return {};
} catch (const FileError&) { // the folder is gone
    return {};
}

Picture VQTagLibImportArtworkImageNormalize(const Picture& picture) {
    constexpr int largestSide = 2048;
    return picture.packed(largestSide);
}

bool looksLikeSameArtwork(const Picture& a, const Picture& b) {
    // The same motif in another size counts as different; only equal sizes get as far as the
    // comparison of colours.
    if (a.size() != b.size()) return false;
    if (a == b) return true;
    // A colour value may be off by up to 11 of 255: 100 against 111 still passes, 100 against 112
    // does not.
    constexpr int side = 16, smallestDifference = 12;
    const auto small = [](const Picture& picture) {
        return picture.image({4 * side, 4 * side}, Qt::KeepAspectRatioByExpanding)
            .scaled(side, side, Qt::IgnoreAspectRatio, Qt::SmoothTransformation)
            .convertToFormat(QImage::Format_RGB888);
    };
    const QImage smallA = small(a), smallB = small(b);
    if (smallA.isNull() || smallB.isNull()) return false; // damaged
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < 3 * side; ++x)
            if (std::abs(smallA.constScanLine(y)[x] - smallB.constScanLine(y)[x]) >= smallestDifference)
                return false;
    return true;
}

} // namespace lorimel
