/*
 * Turns the content view's selected row and column indexes into records, values and answers about
 * editing, and turns records back into selected rows. Rows are resolved through the controller at
 * each call and nothing is kept in between. A row that has no record gives null and is passed over
 * or answered with false or an empty result, so callers need not check the rows themselves.
 */
#include <QSet>

#include "core/FileInfo.h"
#include "table/core/VQTagLibTableView_Private.h"

void VQTagLibTableView::performOperationAndRestoreSelection(const std::function<void()>& operation,
                                                            unsigned flags) {
    d->tableView->performOperationAndRestoreSelection(operation, flags);
}

VQTagLibTableView::Records VQTagLibTableView::selectedObjects() const {
    Records records;
    const QList<int> rows = d->tableView->selectedCellRowIndexes();
    for (const int row : rows)
        if (const VQTagLibRecordPtr record = d->recordController->objectAtIndexSafe(row))
            records.append(record);
    return records;
}

VQTagLibRecordPtr VQTagLibTableView::lastSelectedObject() const {
    return d->recordController->objectAtIndexSafe(d->tableView->lastSelectedRowIndex());
}

std::string VQTagLibTableView::lastSelectedObjectFilePath() const {
    const VQTagLibRecordPtr record = lastSelectedObject();
    const std::string path = record ? record->path() : std::string();
    // No selection, a file that has gone and a directory all give an empty string, so one test is
    // enough for callers.
    return VQFileSystem::PathExists(path) && !VQFileInfo::IsDirectory(path) ? path : std::string();
}

// One block of whole rows, from the first of the records to the last.
void VQTagLibTableView::selectObjects(const Records& records) {
    // Records at rows 7, 2 and 4 give the block 2 to 7, which takes in rows 3, 5 and 6 as well.
    // Records without a row are skipped, and if none has one the selection stays as it was.
    int first = -1, last = -1;
    for (const VQTagLibRecordPtr& record : records) {
        const int row = d->recordController->indexOfObject(record.get());
        if (row < 0) continue;
        first = first < 0 ? row : std::min(first, row);
        last = std::max(last, row);
    }
    if (first < 0) return;
    d->tableView->selectRowsFromIndex(first, last);
    d->tableView->scrollRowToVisibleSafe(d->tableView->lastSelectedRowIndex());
}

QStringList VQTagLibTableView::selectedValuesWithIdentifer(const QString& key, bool nonempty,
                                                           bool unique) const {
    QStringList values;
    if (key.isEmpty()) return values;
    QSet<QString> seen;
    const Records records = selectedObjects();
    for (const VQTagLibRecordPtr& record : records) {
        QString value = record->textForKey(key);
        // Trimming comes before both tests: with nonempty, "A" and "A " are one value for unique,
        // and blanks alone count as empty. Without it the spaces are kept and the two differ.
        if (nonempty) value = value.trimmed();
        if ((nonempty && value.isEmpty()) || (unique && seen.contains(value))) continue;
        seen.insert(value);
        values.append(value);
    }
    return values;
}

// Menus and the toolbar ask at each change of the selection: the columns are looked at once, not for each
// row.
bool VQTagLibTableView::hasEditableSelection() const {
    VQTagLibContentViewSelectedRange range;
    if (!d->tableView->getValidSelectedRange(range)) return false;
    bool hasEditableColumn = false;
    for (int column = range.m_StartColumn; column <= range.m_EndColumn; ++column) {
        const VQTagLibTableColumn* tableColumn = d->tableView->tableColumnAtIndexSafe(column);
        hasEditableColumn |= tableColumn && !tableColumn->readOnly;
    }
    // Skipped altogether when no selected column can be edited, and left at the first editable
    // record, so a large selection is rarely walked to its end.
    for (int row = range.m_StartRow; hasEditableColumn && row <= range.m_EndRow; ++row) {
        const VQTagLibRecordPtr record = d->recordController->objectAtIndexSafe(row);
        if (record && record->isEditable()) return true;
    }
    return false;
}

bool VQTagLibTableView::isCurrentCellEditable() const {
    const VQTagLibTableColumn* column = d->tableView->lastSelectedColumn();
    const VQTagLibRecordPtr record = lastSelectedObject();
    // Stricter than hasEditableSelection: the record is asked about this very column, not just in
    // general.
    return column && !column->readOnly && record && record->isEditable(column->identifier());
}

void VQTagLibTableView::enumerateSelectedCells(
    const CellVisit& editable, const CellVisit& readOnly,
    const std::function<void(int editableCount, int readOnlyCount)>& completion) {
    // A read-only cell is counted before its visitor runs, an editable one only after its visitor
    // has agreed. A visitor that is not given counts as agreeing, so passing neither just counts
    // the cells. The completion gets the totals even after a visitor has returned false.
    int editableCount = 0, readOnlyCount = 0;
    d->tableView->enumerateSelectedCells([&](int row, int column) {
        const VQTagLibTableColumn* tableColumn = d->tableView->tableColumnAtIndexSafe(column);
        const VQTagLibRecordPtr record = d->recordController->objectAtIndexSafe(row);
        if (!tableColumn || !record) return false;
        if (tableColumn->readOnly || record->isReadOnly()) {
            ++readOnlyCount;
            return !readOnly || readOnly(record, tableColumn->identifier(), row, column);
        }
        if (editable && !editable(record, tableColumn->identifier(), row, column)) return false;
        ++editableCount;
        return true;
    });
    if (completion) completion(editableCount, readOnlyCount);
}
