#pragma once

#include "commands/Table.h"

namespace lorimel {

// What changes the values of cells.

// Gives the cell a text. False: it was refused, and a report says why.
bool setCell(Table& table, const VQTagLibRecordPtr& record, Field field, const QString& text);
// Copies the value of the song's cell to the other cells of its column.
void spreadCell(Table& table, const VQTagLibRecordPtr& record, const Cells& cells);
void countUse(const char* event, const Cells& cells); // of each column

void revertCells(Table& table); // to the values of the files
void clearCells(Table& table);

bool canEditCell(const Table& table); // the current one
void editCell(Table& table);

// Begin an edit in the current row, in a column that is shown for it.
void renameFiles(Table& table);
void replaceArtwork(Table& table);

// Each song gets a value of its own.
void loadPathPart(Table& table, const Cells& cells, const QString& part); // "file0", "folder1"
QString fileNameOf(const Song& song, unsigned flags);                     // made of its tags
void composeFileNames(Table& table, const Cells& cells, unsigned flags);
struct TrackNumbering {
    int start = 1;
    int total = 0; // 0 leaves the totals as they are
    bool isShuffled = false;
};
void numberTracks(Table& table, const Cells& cells, const TrackNumbering& numbering);

} // namespace lorimel
