#pragma once

#include <QHash>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "columns/VQTagLibTableColumn.h"
#include "jobs/ProcessInterface.h"
#include "songs/Song.h"
#include "worklist/ArtworkFromPaths.h"

namespace lorimel {

// What a copy puts on the clipboard, and what a paste makes of it.

struct CopiedCells {
    QString text = {}; // rows of tab-separated cells, each the first line of its value
    PictureSource image = {};
    // What the text lacks, by line and column: longer texts, and pictures (PictureSource).
    QHash<std::pair<int, int>, QVariant> fullValues = {};
    bool isOwn = false;        // the text was copied here: an empty last line is a row, too
    bool hasLinesOnly = false; // there is nothing but the text
    std::vector<std::string> files = {};
    int count = 0;
};

// Other programs get the picture of the chosen song, or else the first one. Pictures that are about to leave
// their files are kept in memory, as far as there is room.
CopiedCells copyCells(VQProcessInterface& job, const QList<Song>& songs, const Columns& columns,
                      int chosen = -1, bool keepsPictures = false);
CopiedCells copyFiles(const QList<Song>& songs);

// Several threads may paste at once.
class PastedCells {
  public:
    PastedCells(const CopiedCells& cells, bool isForImages);

    int lineCount() const { return int(m_lines.size()); }
    int filesToRead() const { return m_filesToRead; }

    struct Refusal {
        const VQTagLibTableColumn* column;
        QString reason;
    };
    struct Line {
        int width = 0, accepted = 0, readOnly = 0;
        std::vector<Refusal> refusals = {};
    };
    // A null column takes its cell and drops it.
    Line pasteLine(int line, Song& song, const Columns& columns) const;

  private:
    struct CopiedPicture {
        std::once_flag isRead;
        PictureSource source;
        Picture picture;
    };
    void take(const std::pair<int, int>& place, const QVariant& value);
    bool comesBack(QStringView pasted, const QString& value, const Song& song,
                   const VQTagLibTableColumn& column) const;
    static const Picture& read(CopiedPicture& copied);

    QString m_text;
    bool m_isOwn, m_hasLinesOnly;
    QList<QStringView> m_lines;
    QHash<std::pair<int, int>, QString> m_longTexts;
    std::map<std::pair<int, int>, std::unique_ptr<CopiedPicture>> m_pictures;
    int m_filesToRead = 0;
};

} // namespace lorimel

Q_DECLARE_METATYPE(lorimel::PictureSource)
