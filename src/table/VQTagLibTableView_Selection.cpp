/*
 * Translates between the selection of the content view, which is made of rows and columns, and the
 * records that commands work on. A row is a place among the arranged records, so it is valid only
 * until the arrangement changes, while a record can be looked up again. Whether something can be
 * edited depends on both the column and the record.
 */
#include <QSet>
#include <algorithm>

#include "core/FileInfo.h"
#include "table/VQTagLibTableView_Private.h"

void VQTagLibTableView::performOperationAndRestoreSelection(const std::function<void()>& operation,
                                                            unsigned flags) {
    d->tableView->performOperationAndRestoreSelection(operation, flags);
}

VQTagLibTableView::Records VQTagLibTableView::selectedObjects() const {
    return d->table->cells().records;
}

VQTagLibRecordPtr VQTagLibTableView::lastSelectedObject() const {
    return d->recordController->objectAtIndexSafe(d->tableView->lastSelectedRowIndex());
}

std::string VQTagLibTableView::lastSelectedObjectFilePath() const {
    const VQTagLibRecordPtr record = lastSelectedObject();
    // No record, a missing file and a folder all end in an empty path.
    const std::string path = record ? record->path() : std::string();
    return VQFileSystem::PathExists(path) && !VQFileInfo::IsDirectory(path) ? path : std::string();
}

// One block of whole rows, from the first of the records to the last.
void VQTagLibTableView::selectObjects(const Records& records) {
    // Records in rows 7, 3 and 5 select rows 3 to 7, so 4 and 6 are included. Records that are not
    // arranged are skipped; if none remains, the selection stays as it was.
    int first = -1, last = -1;
    for (const VQTagLibRecordPtr& record : records) {
        const int row = d->recordController->indexOfObject(record.get());
        if (row < 0) continue;
        first = first < 0 ? row : std::min(first, row);
        last = std::max(last, row);
    }
    if (first < 0) return;
    d->tableView->selectRowsFromIndex(first, last);
    d->tableView->scrollRowToVisibleSafe(first);
}

QStringList VQTagLibTableView::selectedValuesWithIdentifer(const QString& key, bool nonempty,
                                                           bool unique) const {
    QStringList values;
    if (key.isEmpty()) return values;
    QSet<QString> seen;
    const Records records = selectedObjects();
    for (const VQTagLibRecordPtr& record : records) {
        QString value = record->textForKey(key);
        // Trimming happens only with `nonempty`, and before the test for duplicates: "a" and " a"
        // are one value with both flags, but two with `unique` alone.
        if (nonempty) value = value.trimmed();
        if ((nonempty && value.isEmpty()) || (unique && seen.contains(value))) continue;
        if (unique) seen.insert(value);
        values.append(value);
    }
    return values;
}

// Menus and the toolbar ask at each change of the selection: most often the first record answers.
bool VQTagLibTableView::hasEditableSelection() const {
    const QStringList identifiers = d->tableView->selectedColumnIdentifiersBlankingReadOnly();
    // Read-only columns come as empty identifiers. all_of is also true for an empty list, so
    // having no selected columns answers false here too.
    if (std::ranges::all_of(identifiers, &QString::isEmpty)) return false;
    const Records& records = d->recordController->arrangedObjects();
    // The records are indexed without a bounds check, so the selected rows must lie within the
    // arranged records.
    for (int row = d->tableView->selectedStartRow(); row <= d->tableView->selectedEndRow(); ++row)
        if (records[row]->isEditable()) return true;
    return false;
}

bool VQTagLibTableView::isCurrentCellEditable() const {
    const VQTagLibTableColumn* column = d->tableView->lastSelectedColumn();
    const VQTagLibRecordPtr record = lastSelectedObject();
    // The record is asked about this very column, so a writable column alone is not enough; with
    // no column or no record the answer is false.
    return column && !column->readOnly && record && record->isEditable(column->identifier());
}
