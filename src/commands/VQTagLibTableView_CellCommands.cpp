#include <algorithm>

#include "cells/VQTagLibTableCellView.h"
#include "commands/RefusedCell.h"
#include "core/Job.h"
#include "core/UsageEvents.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;
using lorimel::Field;
using lorimel::Fields;
using lorimel::Song;

// Answers how many values have changed. The songs are changed on all processors: a large table has millions
// of values.
int VQTagLibTableView::changeRecords(const Records& records, const std::function<void(Song&)>& change) {
    std::vector<std::pair<Song, Song>> songs(records.size()); // before and after
    int changed = 0;
    VQProcessInterfaceStd job;
    lorimel::inOrder(
        job, int(records.size()),
        [&](int index) {
            auto& [before, after] = songs[index];
            before = after = records[index]->song();
            change(after);
        },
        [&](int index) {
            const auto [before, after] = std::exchange(songs[index], {});
            changed += records[index]->take(before, after);
        },
        lorimel::Work::Quick);
    return changed;
}

namespace {

void clear(Song& song, const Fields& fields) {
    if (fields.contains("image")) song.setPicture({});
    Fields filled;
    song.visitTexts([&](Field field, const QString&) { filled.insert(field); });
    for (const Field field : filled& fields) song.set(field, {});
}

} // namespace

void VQTagLibTableView::deleteSelectedContent(QObject*) {
    const Records records = selectedObjects();
    const QStringList identifiers = d->tableView->selectedColumnIdentifiers(),
                      editable = d->tableView->selectedColumnIdentifiersBlankingReadOnly();
    Records writable = records;
    writable.removeIf([](const VQTagLibRecordPtr& record) { return record->isReadOnly(); });
    int cleared = 0;
    performOperationAndRestoreSelection(
        [&] {
            cleared = changeRecords(writable,
                                    [fields = Fields::named(editable)](Song& song) { clear(song, fields); });
        },
        VQTagLibTableContentView::OnlyValuesChange);
    const int editableColumns = int(editable.size() - editable.count(QString()));
    const int readOnlyCells = int(records.size() * identifiers.size() - writable.size() * editableColumns);

    RefusedCell refused(*d->tableView);
    const int firstRow = d->tableView->selectedStartRow();
    for (int row = refused.firstRow(); row <= refused.lastRow(); ++row) {
        if (row < firstRow || row >= firstRow + records.size()) continue;
        const VQTagLibRecord& record = *records[row - firstRow];
        for (int column = 0; column < identifiers.size(); ++column) {
            QVariant nothing;
            QString message;
            if (record.isReadOnly() || editable[column].isEmpty() ||
                !record.validateValue(nothing, identifiers[column], &message))
                refused.take(identifiers[column], row, message);
        }
    }

    VQUsageEventRecord("ae_lr_cell_clear");
    recordUsageOfSelectedColumns("ae_lr_cell_clear");
    if (VQTagLibTableCellView* cellView = refused.cell())
        cellView->showCannotEditMessage(u"clear"_s, refused.message());
    else
        showMessageAboutClearedCellsNumber(cleared, readOnlyCells);
}

// Text fields undo for themselves before the command comes here: this brings back the values of the files.
void VQTagLibTableView::undo(QObject*) {
    VQUsageEventRecord("ae_lr_cell_undo");
    recordUsageOfSelectedColumns("ae_lr_cell_undo");
    Records records = selectedObjects();
    QStringList identifiers = d->tableView->selectedColumnIdentifiersBlankingReadOnly();
    const int cells = int(records.size() * identifiers.size());
    identifiers.removeAll(QString());
    records.removeIf([](const VQTagLibRecordPtr& record) { return record->isReadOnly(); });
    const int editableCells = int(records.size() * identifiers.size());
    int reverted = 0;
    performOperationAndRestoreSelection(
        [&] {
            reverted = changeRecords(
                records, [fields = Fields::named(identifiers)](Song& song) { song.revert(fields); });
        },
        VQTagLibTableContentView::OnlyValuesChange);
    showMessageAboutRevertedChanges(reverted, editableCells, cells - editableCells);
}

void VQTagLibTableView::editCurrentCell(QObject*) {
    d->tableView->startEditing(nullptr);
}
