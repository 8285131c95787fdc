#include <algorithm>

#include "cells/VQTagLibTableCellView.h"
#include "commands/RefusedCell.h"
#include "core/UsageEvents.h"
#include "records/RecordJobs.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

// Answers how many values have changed. Texts are changed on all processors: a large table has millions.
int VQTagLibTableView::changeRecords(const Records& records, const QStringList& identifiers,
                                     const std::function<bool(VQTagLibRecord&)>& changeArtwork,
                                     const std::function<int(VQTagLibRecord&)>& changeTexts) {
    int changed = 0;
    if (identifiers.contains("image"_L1))
        for (const VQTagLibRecordPtr& record : records) changed += changeArtwork(*record);
    std::vector<int> changedTexts(records.size());
    VQRecordsWorkInOrder(
        int(records.size()), [&](int index) { changedTexts[index] = changeTexts(*records[index]); },
        [&](int index) {
            changed += changedTexts[index];
            return true;
        });
    return changed;
}

void VQTagLibTableView::deleteSelectedContent(QObject*) {
    const Records records = selectedObjects();
    const QStringList identifiers = d->tableView->selectedColumnIdentifiers(),
                      editable = d->tableView->selectedColumnIdentifiersBlankingReadOnly();
    Records writable = records;
    writable.removeIf([](const VQTagLibRecordPtr& record) { return record->isReadOnly(); });
    int cleared = 0;
    performOperationAndRestoreSelection(
        [&] {
            cleared = changeRecords(
                writable, editable,
                [](VQTagLibRecord& record) {
                    return record.hasImage() && record.setValueAndCheck({}, u"image"_s);
                },
                [keys = VQTagLibRecord::tagKeySet(editable)](VQTagLibRecord& record) {
                    return record.clearTexts(keys);
                });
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
                records, identifiers,
                [](VQTagLibRecord& record) {
                    const bool isModified = record.isModified(u"image"_s);
                    if (isModified) record.revertValueForKey(u"image"_s);
                    return isModified;
                },
                [keys = VQTagLibRecord::tagKeySet(identifiers)](VQTagLibRecord& record) {
                    return record.revertTexts(keys);
                });
        },
        VQTagLibTableContentView::OnlyValuesChange);
    showMessageAboutRevertedChanges(reverted, editableCells, cells - editableCells);
}

void VQTagLibTableView::editCurrentCell(QObject*) {
    d->tableView->startEditing(nullptr);
}
