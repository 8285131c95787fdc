#pragma once

#include <QImage>
#include <QMimeData>
#include <string>
#include <vector>

// What a drop or a paste brings into the program. A shortcut file counts as the file that it leads to.

// What can be opened in the table: media files, playlists, CUE sheets, and folders as they are.
bool VQTagLibPasteboardMediaPathHas(const QMimeData* pasteboard);
std::vector<std::string> VQTagLibPasteboardMediaPathGet(const QMimeData* pasteboard);

// What can become artwork: a picture file or the artwork of a media file, else a picture as such, else the
// icon of the file.
bool VQTagLibPasteboardImageHas(const QMimeData* pasteboard);
QImage VQTagLibPasteboardImageGet(const QMimeData* pasteboard);
