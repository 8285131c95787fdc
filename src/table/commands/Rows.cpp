/*
 * Removes rows, moves their files to the bin and shifts rows up or down in the table. Both ways of
 * taking rows out end in removeRecords, which skips records that have left the table since they
 * were collected. Questions and the bin job continue in callbacks, so the records are collected at
 * the start and checked against the table again before rows go.
 */
#include "commands/Rows.h"

#include <QApplication>
#include <algorithm>

#include "commands/Files.h"
#include "commands/Reports.h"
#include "commands/Selecting.h"
#include "commands/TableSettings.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/Trash.h"
#include "msgbox/MessageBox.h"
#include "msgbox/RunJob.h"
#include "selection/Places.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

bool isFiltered(const Table& table) {
    return table.records.arrangedCount() != table.records.unarrangedCount();
}

Records stillThere(const Table& table, Records records) {
    records.removeIf(
        [&](const VQTagLibRecordPtr& record) { return table.records.indexOfObject(record.get()) < 0; });
    return records;
}

void selectRecords(Table& table, const Records& records) {
    const Records present = stillThere(table, records);
    if (present.isEmpty()) return;
    const auto rows = placesOf(present, table.rows());
    // With places, the block runs from the first to the last of them, so rows in between are
    // selected even if their records were not asked for. Without places, only the row of the first
    // present record is selected.
    const int first = rows ? rows->first : table.records.indexOfObject(present.first().get());
    table.select({1, first, lastCell, rows ? rows->last : first}, {first, 1});
    Q_EMIT table.cellsToSee({-1, first, -1, first});
}

QString fileNameOfOnly(const Records& records) {
    if (records.size() != 1) return {};
    return QString::fromStdString(VQPath::GetFullFileNameFromPath(records.first()->path()));
}

// ---- Removing

int removeRecords(Table& table, const Records& records) {
    // The result counts the records present now: with five given and two already gone, three are
    // removed and 3 is returned.
    const Records present = stillThere(table, records);
    Q_EMIT table.commandBegins();
    table.records.removeObjects(present);
    Q_EMIT table.focusWanted();
    return int(present.size());
}

void removeRows(Table& table) {
    const QString title = u"Remove Rows"_s;
    const Records records = table.cells().records;
    const auto remove = [=, &table] { Q_EMIT table.report(aboutRemovedRows(removeRecords(table, records))); };
    // This path and the question below both use the records collected above, so a selection that
    // changes meanwhile does not alter what is removed.
    if (haveEdits(records) || !VQTableSettingShowConfirmationBeforeRemovingRows())
        return offerToSave(table, title, records, remove);
    VQMessageBoxYesNo(
        table.page(), title,
        u"Do you want to remove selected rows?\nThis will not delete the files associated with rows."_s,
        VQMessageBoxFlagSuppressionButton | VQMessageBoxFlagAlternateIsDefault, &table,
        [=](int answer, bool isSuppressed) {
            if (isSuppressed) VQTableSettingShowConfirmationBeforeRemovingRows(false);
            if (answer == VQMessageBoxAnswerYes) remove();
        });
}

namespace {

struct Moved {
    QList<int> indexes;
    int failed = 0;
};

Moved moveFilesToBin(VQProcessInterface& job, const QList<Song>& songs) {
    Moved moved;
    const int count = int(songs.size());
    // Songs not reached after a stop are in neither count: stopped after 4 of 10, the indexes and
    // the failures add up to 4.
    for (int index = 0; index < count && !job.isStopRequested(); ++index) {
        const std::string path = songs[index].place();
        // A file that no longer exists counts as moved, so its row goes too. The bin is tried only
        // for paths that exist.
        if (!VQFileSystem::PathExists(path) || VQFileMoveToTrash(path))
            moved.indexes.append(index);
        else
            ++moved.failed;
        tellProgress(job, u"Moving"_s, index + 1, count);
    }
    return moved;
}

void moveToBin(Table& table, const Records& records) {
    runJob(
        &table, table.page(), u"Moving to Bin..."_s,
        [songs = songsOf(records)](VQProcessInterface& job) { return moveFilesToBin(job, songs); },
        [=, &table](const Outcome<Moved>& outcome) {
            // Without a result each record counts as failed and none as moved, so no row is
            // removed: three records give no indexes and 3 failures.
            const Moved moved = outcome.value.value_or(Moved{{}, int(records.size())});
            Records gone;
            for (const int index : moved.indexes) gone.append(records[index]);
            Q_EMIT table.report(aboutFilesMovedToTheBin(removeRecords(table, gone), moved.failed));
        });
}

} // namespace

void moveToBin(Table& table) {
    const Records records = table.cells().records;
    const int count = int(records.size());
    const QString name = fileNameOfOnly(records);
    const QString title = name.isEmpty()
                              ? u"Are you sure you want to move file%1 to the Bin?"_s.arg(pluralS(count))
                              : u"Are you sure you want to move the file to the Bin?"_s;
    const QString message = name.isEmpty() ? u"%1 selected file%2 will be moved to the Bin."_s.arg(
                                                 QString::number(count), pluralS(count))
                                           : u"File '%1' will be moved to the Bin."_s.arg(name);
    VQMessageBoxYesNo(table.page(), title, message, VQMessageBoxFlagAlternateIsDefault, &table,
                      [records, &table](int answer, bool) {
                          // Records that left the table while the question was open are dropped
                          // here, so their files stay where they are.
                          if (answer == VQMessageBoxAnswerYes) moveToBin(table, stillThere(table, records));
                      });
}

// ---- Moving

bool canMoveUp(const Table& table) {
    return table.selection().range().firstRow > 0;
}

bool canMoveDown(const Table& table) {
    return hasSelection(table) && table.selection().range().lastRow + 1 < table.records.arrangedCount();
}

namespace {

// A held key moves them farther and farther.
void moveRows(Table& table, int direction) {
    if (isFiltered(table)) { // where would they go among the hidden ones?
        Q_EMIT table.allRowsWanted();
        return QApplication::beep();
    }
    const CellRange range = table.selection().range();
    // The room is the number of rows between the block and the edge it moves towards, which keeps
    // the shift inside the table. With ten rows and 7 to 8 selected, going down leaves 10 - 1 - 8
    // = 1, so a step of 5 becomes a shift of 1 and the front is row 9.
    const int room = direction < 0 ? range.firstRow : table.records.arrangedCount() - 1 - range.lastRow;
    const int shift = direction * std::min(table.rowsForHeldKey ? table.rowsForHeldKey() : 1, room);
    table.records.moveArrangedObjectsToPositions(shift, range.firstRow, range.lastRow);
    const int front = shift + (direction < 0 ? range.firstRow : range.lastRow);
    Q_EMIT table.cellsToSee({-1, front, -1, front});
}

} // namespace

void moveUp(Table& table) {
    moveRows(table, -1);
}

void moveDown(Table& table) {
    moveRows(table, +1);
}

} // namespace lorimel
