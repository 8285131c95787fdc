#pragma once

#include <QImage>
#include <QMimeData>
#include <string>
#include <vector>

// What a drop or a paste brings into the program. Files are judged by their names, since a slow disk would
// hold up the window: a job finds out what they are.

// What the table may be able to open: media files, playlists, CUE sheets, shortcuts to them, and whatever can
// be a folder.
bool VQTagLibPasteboardMediaPathHas(const QMimeData* pasteboard);
std::vector<std::string> VQTagLibPasteboardMediaPathGet(const QMimeData* pasteboard);

// What can become artwork: a picture file or the artwork of a media file, else a picture as such, else the
// icon of the file. `Get` reads the files.
bool VQTagLibPasteboardImageHas(const QMimeData* pasteboard);
QImage VQTagLibPasteboardImageGet(const QMimeData* pasteboard);
