/*
 * Picks out of a drop or a paste the paths that can serve the table or become artwork. The
 * functions hand a test to the pasteboard parser, and the test answers with the path itself to
 * keep it or with an empty text to drop it. The two that only ask stop at one hit.
 */
#include "appkit/MediaPasteboard.h"

#include <QDeadlineTimer>
#include <algorithm>

#include "appkit/Pasteboard.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/Url.h"
#include "filetypes/FileTypes.h"
#include "tags/VQTagLibPropertyFile.h"
#include "worklist/SourceFiles.h"

namespace lorimel {

namespace {

// A folder may be called "Live.zip". On a slow disk nobody waits for all that have such names.
class MediaPath {
  public:
    std::string operator()(const std::string& path) const {
        const std::string extension = VQFileExt::GetLowerExtension(path);
        // A name without a known file extension may be a folder and passes without a look at the
        // disk. Only a known extension that is not in the list leads to isFolder.
        const bool mayOpen =
            std::ranges::find(m_openable, extension) != m_openable.end() || !VQIsFileExtension(extension);
        return isURLOfFile(path) && (mayOpen || isFolder(path)) ? path : std::string();
    }

  private:
    bool isFolder(const std::string& path) const {
        return !m_patience.hasExpired() && VQFileSystem::FolderExists(path);
    }

    const std::vector<std::string> m_openable = openableExtensions();
    // Runs from the making of the object, so all paths of one call share the 200 ms. After that
    // such names count as files and are dropped.
    QDeadlineTimer m_patience{200};
};

std::string picturePath(const std::string& path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    const bool mayHoldOne = VQTagFileIsSupportedExtension(path) || VQFileTypeIsImage(extension) ||
                            VQFileTypeIsMedia(extension) ||
                            std::ranges::find(shortcutExtensions, extension) != std::end(shortcutExtensions);
    return mayHoldOne && isURLOfFile(path) ? path : std::string();
}

} // namespace

bool VQTagLibPasteboardMediaPathHas(const QMimeData* pasteboard) {
    return !VQNSPasteboardParseFilePathsPred(pasteboard, 1, MediaPath()).empty();
}

std::vector<std::string> VQTagLibPasteboardMediaPathGet(const QMimeData* pasteboard, size_t limit) {
    return VQNSPasteboardParseFilePathsPred(pasteboard, limit, MediaPath());
}

bool VQTagLibPasteboardImageHas(const QMimeData* pasteboard) {
    // Asked first, as a picture on the pasteboard spares the walk through the paths.
    return VQNSPasterboardImageHas(pasteboard) ||
           !VQNSPasteboardParseFilePathsPred(pasteboard, 1, picturePath).empty();
}

PictureSource VQTagLibPasteboardImageGet(const QMimeData* pasteboard) {
    return {.files = VQNSPasteboardParseFilePathsPred(pasteboard, 0, picturePath),
            .foreign = VQNSPasteboardImageGet(pasteboard)};
}

} // namespace lorimel
