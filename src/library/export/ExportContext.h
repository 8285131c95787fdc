#pragma once

#include <QString>
#include <QStringList>
#include <functional>
#include <string>

#include "songs/Song.h"
#include "worklist/Playlist.h"

namespace lorimel {

// What one export is about, from the command to its result. The command makes it, the user's choices fill it,
// and the job adds how it went.
struct ExportContext {
    enum Type { Playlist = 1, CSV = 2, Text = 3 };
    explicit ExportContext(Type type);

    Type type;
    QString title;    // "Export to CSV file"
    QString entity;   // "CSV file"
    bool isAboutRows; // or about cells
    bool remembersFolderPerTable;
    QStringList allowedExtensions; // without dots, the usual one first
    QString nameLabel;             // empty: that of the save panel
    QString usualName;

    bool isSelectionOnly = false;
    QList<Song> songs; // in the order of the table
    struct Column {
        QString title;
        std::function<QString(const Song& song)> textOf;
    };
    QList<Column> columns;
    bool leavesColumnsOut = false; // which are shown, but not selected

    VQPlaylistFormat playlistFormat = VQPlaylistFormat_M3U;
    bool useRelativePaths = false, saveDurations = false;
    bool saveHeaders = false;
    std::string resultPath;

    int result = 0;      // how many songs the file has; 0: it was not written
    QString error;       // why
    QStringList leftOut; // files that this kind of playlist cannot name

    // "Please specify CSV file for exporting 3 files:"
    QString question() const;
    // "Exporting 3 files to CSV file"
    QString progressTitle() const;
};

// Without its dot.
QString VQPlaylistExtensionText(VQPlaylistFormat format);
// That of the format first, then those of all others.
QStringList VQPlaylistExtensionList(VQPlaylistFormat format);

} // namespace lorimel
