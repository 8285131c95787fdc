#pragma once

#include <QMimeData>
#include <string>
#include <vector>

#include "worklist/ArtworkFromPaths.h"

namespace lorimel {

// What a drop or a paste brings into the program. Files are judged by their names, since a slow disk would
// hold up the window: a job finds out what they are.

// What the table may be able to open: media files, playlists, CUE sheets, shortcuts to them, and whatever can
// be a folder.
bool VQTagLibPasteboardMediaPathHas(const QMimeData* pasteboard);
std::vector<std::string> VQTagLibPasteboardMediaPathGet(const QMimeData* pasteboard, size_t limit = 0);

// What can become artwork: picture files and the artwork of media files, else a picture as such.
bool VQTagLibPasteboardImageHas(const QMimeData* pasteboard);
PictureSource VQTagLibPasteboardImageGet(const QMimeData* pasteboard);

} // namespace lorimel
