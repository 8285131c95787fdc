/*
 * Removes selected rows, with or without moving their files to the Bin, and shifts selected rows
 * up or down. Both ways of removing end in removeRecords, which drops records that have left the
 * table in the meantime and returns how many it took out, so reports give real numbers. Questions,
 * saves and the Bin job finish later through callbacks, which is why they keep lists of records
 * and not row numbers. Moving is done at once and puts the selection back on the shifted rows.
 */
#include <QApplication>
#include <algorithm>

#include "commands/CountTexts.h"
#include "commands/Reports.h"
#include "core/FileInfo.h"
#include "core/Settings.h"
#include "core/Trash.h"
#include "core/UsageEvents.h"
#include "msgbox/MessageBox.h"
#include "msgbox/RunJob.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

// ---- Removing

int VQTagLibTableView::removeRecords(const Records& records) {
    // The callers may have waited for an answer, a save or a job, so the list is checked against
    // the table again. If 5 were asked for and 1 is already gone, 4 are removed and 4 is returned.
    const Records present = stillInTable(records);
    d->tableView->endEditing();
    d->recordController->removeObjects(present);
    d->tableView->makeFirstResponder();
    return int(present.size());
}

void VQTagLibTableView::removeRecordsAndReport(const Records& records) {
    report(lorimel::aboutRemovedRows(removeRecords(records)));
}

void VQTagLibTableView::removeSelectedRows(QObject*) {
    VQUsageEventRecord("ae_lr_menu_file_remove_rows");
    d->tableView->endEditing();
    const QString title = u"Remove Rows"_s;
    const QPointer<VQTagLibTableView> self = this;
    const Records records = selectedObjects();
    // A filtered copy: only the modified records are offered for saving, while the full list is
    // what gets removed afterwards.
    Records modified = records;
    modified.removeIf([](const VQTagLibRecordPtr& record) { return !record->isModified(); });

    if (!modified.isEmpty()) {
        VQMessageBoxSaveDontSaveCancel(
            pageWindow(), title,
            u"Do you want to save the changes?\nYour changes will be lost if you don't save them."_s,
            [=](int answer, bool) {
                if (!self) return;
                if (answer == VQMessageBoxAnswerDontSave) self->removeRecordsAndReport(records);
                if (answer != VQMessageBoxAnswerSave) return;
                // The rows go only after a successful save, since removing them after a failed one
                // would lose the changes.
                self->saveObjects(modified, true, [=](bool success) {
                    if (self && success) self->removeRecordsAndReport(records);
                });
            });
    } else if (VQTableSettingShowConfirmationBeforeRemovingRows()) {
        VQMessageBoxYesNo(
            pageWindow(), title,
            u"Do you want to remove selected rows?\nThis will not delete the files associated with rows."_s,
            VQMessageBoxFlagSuppressionButton | VQMessageBoxFlagAlternateIsDefault,
            [=](int answer, bool suppressed) {
                // Stored before the table is checked and whatever the answer was, so the check box
                // also counts with "No".
                if (suppressed) VQTableSettingShowConfirmationBeforeRemovingRows(false);
                if (self && answer == VQMessageBoxAnswerYes) self->removeRecordsAndReport(records);
            });
    } else {
        removeRecordsAndReport(records);
    }
}

void VQTagLibTableView::removeSelectedRowsAndMoveToTrash(QObject*) {
    VQUsageEventRecord("ae_lr_menu_file_move_to_bin");
    d->tableView->endEditing();
    const Records records = selectedObjects();
    if (records.isEmpty()) return;
    const int count = int(records.size());
    const QString name = fileNameOfOnly(records);
    const QString title = name.isEmpty() ? u"Are you sure you want to move file%1 to the Bin?"_s.arg(s(count))
                                         : u"Are you sure you want to move the file to the Bin?"_s;
    const QString message = name.isEmpty() ? u"%1 selected file%2 will be moved to the Bin."_s.arg(
                                                 QString::number(count), s(count))
                                           : u"File '%1' will be moved to the Bin."_s.arg(name);
    VQMessageBoxYesNo(pageWindow(), title, message, VQMessageBoxFlagAlternateIsDefault,
                      [self = QPointer(this), records](int answer, bool) {
                          if (self && answer == VQMessageBoxAnswerYes)
                              self->moveToTrash(self->stillInTable(records));
                      });
}

void VQTagLibTableView::moveToTrash(const Records& records) {
    struct Moved {
        QList<int> indexes;
        int failed = 0;
    };
    lorimel::runJob(
        this, pageWindow(), u"Moving to Bin..."_s,
        [songs = lorimel::songsOf(records)](VQProcessInterface& job) {
            Moved moved;
            const int count = int(songs.size());
            // A stop request is looked at between files. The files not reached are counted neither
            // as moved nor as failed, so their rows stay. If 5 files are stopped after 3, one of
            // which failed, there are two indexes and one failure.
            for (int index = 0; index < count && !job.isStopRequested(); ++index) {
                const std::string path = songs[index].path();
                // A file that no longer exists counts as moved, so that its row disappears too.
                if (!VQFileSystem::PathExists(path) || VQFileMoveToTrash(path))
                    moved.indexes.append(index);
                else
                    ++moved.failed;
                lorimel::tellProgress(job, u"Moving"_s, index + 1, count);
            }
            return moved;
        },
        [=, this](const lorimel::Outcome<Moved>& outcome) {
            // A job that ended without a value counts every record as failed and removes no row.
            const Moved moved = outcome.value.value_or(Moved{{}, int(records.size())});
            Records gone;
            // The indexes were counted in the songs made from these records, so both lists must
            // have the same order.
            for (const int index : moved.indexes) gone.append(records[index]);
            report(lorimel::aboutFilesMovedToTheBin(removeRecords(gone), moved.failed));
        });
}

// ---- Moving

void VQTagLibTableView::moveRowUp(QObject*) {
    moveSelectedRows(-1);
}

void VQTagLibTableView::moveRowDown(QObject*) {
    moveSelectedRows(+1);
}

void VQTagLibTableView::moveSelectedRows(int direction) {
    // With a filter in effect nothing is moved: the filter is switched off, the selection is
    // restored and a beep sounds. The command has to be given again to move the rows.
    if (textFinderPanelFilterHasEffect()) {
        performOperationAndRestoreSelection(
            [this] { setTextFinderFilter(false); },
            VQTagLibTableContentView::KeepFirstResponder | VQTagLibTableContentView::KeepAllRowsSelected);
        QApplication::beep();
        return;
    }
    VQTagLibTableContentView* view = d->tableView;
    const int first = view->selectedStartRow(), last = view->selectedEndRow();
    // The free rows on the side of the move limit the shift. With 10 rows and rows 3 to 4 selected
    // there are 3 above and 10 - 1 - 4 = 5 below, so a step of 8 becomes -3 or +5. At the edge the
    // room is 0 and the method returns.
    const int room = direction < 0 ? first : view->numberOfRows() - 1 - last;
    if (!view->hasSelection() || room < 1) return;
    const int shift = direction * std::min(view->keyDownPositions(), room);
    // Columns and the last selected cell are read before the move, because the selection is
    // rebuilt from them afterwards.
    const int firstColumn = view->selectedStartColumn(), lastColumn = view->selectedEndColumn();
    const int row = view->lastSelectedRowIndex(), column = view->lastSelectedColumnIndex();

    view->endEditing();
    d->recordController->moveArrangedObjectsToPositions(shift, first, last);
    // The edge that leads the move is scrolled into view: the first row when going up, the last
    // when going down.
    view->scrollRowToVisibleSafe(direction < 0 ? first + shift : last + shift);
    view->setupSelectionSafe(first + shift, last + shift, firstColumn, lastColumn, row + shift, column);
}
