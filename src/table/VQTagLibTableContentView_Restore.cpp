/*
 * Runs a change of rows or columns and puts the selection back afterwards. Row and column numbers
 * may mean something else after the change, so the record and the column identifier of the current
 * cell are noted first and looked up again by followRecord. Record changes that arrive outside
 * such an operation take the same path through recordsHaveChanged. The order matters: note,
 * change, announce, follow, then report the selection.
 */
#include <QScopedValueRollback>

#include "table/VQTagLibTableContentView_Private.h"

using Range = VQTagLibContentViewSelectedRange;

namespace {

// A change that fails half-way must not take the selection with it.
void invoke(const std::function<void()>& operation) {
    // Nothing is rethrown, so the steps after the operation still run, among them lowering the
    // count of open column changes.
    try {
        operation();
    } catch (const std::exception& exception) {
        qWarning("A change of the table failed: %s", exception.what());
    } catch (...) {
        qWarning("A change of the table failed");
    }
}

} // namespace

void VQTagLibTableContentView::performOperationAndRestoreSelection(const std::function<void()>& operation,
                                                                   unsigned flags) {
    // An operation started inside another one just runs; the outer one restores the selection
    // once, at its end.
    if (d->operationInProgress) return invoke(operation);
    const QScopedValueRollback inProgress(d->operationInProgress, true);
    if (flags & ColumnsChange)
        restoreSelectionOfColumns(operation, flags);
    else
        restoreSelection(operation, flags);
}

// Columns go or come: the selected ones are found again by their identifiers.
void VQTagLibTableContentView::restoreSelectionOfColumns(const std::function<void()>& operation,
                                                         unsigned flags) {
    const Range range = getValidSelectedRange();
    const int row = lastSelectedRowIndex(), column = lastSelectedColumnIndex();
    // Read before the operation, while the numbers still match the columns. No column gives an
    // empty identifier.
    const auto identifierAt = [this](int index) {
        const VQTagLibTableColumn* tableColumn = tableColumnAtIndexSafe(index);
        return tableColumn ? tableColumn->identifier() : QString();
    };
    const QString first = identifierAt(range.m_StartColumn), last = identifierAt(range.m_EndColumn),
                  current = identifierAt(column);

    // This already follows the current cell, but it keeps the range by its old column numbers. The
    // lines below set the columns of the range anew.
    restoreSelection(operation, flags);

    if (!range.isValid()) return;
    const auto placeOf = [this](const QString& identifier, int before) {
        const int now = columnWithIdentifier(identifier);
        // An end whose column has gone keeps its old number. With A, B, C, D at 1 to 4 and B to D
        // selected, removing B leaves the start at 2 and finds D at 3, so C and D are selected.
        return now < 0 ? before : now;
    };
    if (columnWithIdentifier(first) < 0 && columnWithIdentifier(last) < 0) {
        deselectAllWithLeavingCurrentCell();
        selectCellAtRow(row, column, false);
    } else {
        setupSelectionSafe(range.m_StartRow, range.m_EndRow, placeOf(first, range.m_StartColumn),
                           placeOf(last, range.m_EndColumn), row, placeOf(current, column));
    }
}

// The cell that must be found again: a field of a record.
VQTagLibTableCellIndexPath VQTagLibTableContentView::findAnchor(unsigned flags) {
    // The range lists columns before rows, whereas a cell path lists the row first.
    const auto [startColumn, startRow, endColumn, endRow] = d->selectedRange;
    if ((flags & AnchorAtRangeStart) && isRowIndexValid(startRow) && isColumnIndexRegularValid(startColumn))
        return {startRow, tableColumns()[startColumn]->identifier(), startColumn};
    // Without a current cell the start of the range becomes one, so that there is a record to
    // follow.
    if (!d->currentCell && isRowIndexValid(startRow)) setLastSelectedCellIndexPathRow(startRow, startColumn);
    return d->currentCell.value_or(VQTagLibTableCellIndexPath());
}

void VQTagLibTableContentView::clampSelectedRange() {
    // Just the ends are cut; a range that starts beyond the table is dropped. Rows 5 to 9 become 5
    // to 5 when six rows are left, and nothing when four are left.
    Range& range = d->selectedRange;
    range.m_EndColumn = std::min(range.m_EndColumn, numberOfColumns() - 1);
    range.m_EndRow = std::min(range.m_EndRow, numberOfRows() - 1);
    if (range.m_EndColumn < range.m_StartColumn || range.m_EndRow < range.m_StartRow) range = {};
}

// What a change of the records does to the table. Within a larger change the selection is seen to at its end.
void VQTagLibTableContentView::recordsHaveChanged(const lorimel::RecordsChange& change) {
    using lorimel::RecordsChange;
    if (change.rows == RecordsChange::Changed) releaseCellViews();
    if (change.rows != RecordsChange::Stay) d->model->rowsHaveChanged();
    // Added rows leave the values of the present ones as they are, so the model need not announce
    // those.
    if (change.rows != RecordsChange::Added) d->model->valuesHaveChanged();
    refreshCellViews();
    placeEdit();
    // During an operation restoreSelection calls followRecord itself, so doing it here would move
    // the selection twice.
    if (change.rows == RecordsChange::Stay || d->operationInProgress) return;

    VQTagLibTableCellIndexPath before = d->currentCell.value_or(VQTagLibTableCellIndexPath());
    const VQTagLibRecordPtr record = d->currentRecord;
    // If rows 3 to 5 were selected with the current cell in row 5 and they are removed, the
    // selection goes to row 3, where the next row has closed up.
    if (record && d->records->indexOfObject(record.get()) < 0 && d->selectedRange.isValid())
        before.row = d->selectedRange.m_StartRow; // the selected rows have gone: there is the gap
    followRecord(record, before, DoNotScrollColumn);
    selectionHasChanged();
}

void VQTagLibTableContentView::restoreSelection(const std::function<void()>& operation, unsigned flags) {
    endEditing();
    const VQTagLibTableCellIndexPath anchor = findAnchor(flags);
    const VQTagLibRecordPtr record = d->records->objectAtIndexSafe(anchor.row);
    const int rowsBefore = numberOfRows();
    // A table with one row does not count as fully selected; otherwise rows added to it would be
    // selected too.
    const bool hadAllRows = (flags & KeepAllRowsSelected) && rowsBefore > 1 &&
                            d->selectedRange.m_StartRow == 0 && d->selectedRange.m_EndRow == rowsBefore - 1;
    const Range before = d->selectedRange;

    if (flags & OnlyValuesChange)
        invoke(operation);
    else
        changeColumnsTogether([&] { invoke(operation); });
    // This comes while operationInProgress is still set, so recordsHaveChanged brings the model up
    // to date and leaves the selection to the lines below.
    d->records->announceNow();
    followRecord(record, anchor, flags);
    // Has to follow followRecord, which may drop the range. If all 3 rows were selected and 5
    // remain, rows 0 to 4 are selected in the same columns.
    if (hadAllRows && numberOfRows() > 0)
        d->selectedRange = {before.m_StartColumn, 0, std::min(before.m_EndColumn, numberOfColumns() - 1),
                            numberOfRows() - 1};

    if (!(flags & KeepFirstResponder)) makeFirstResponder();
    selectionHasChanged();
}

// The current cell is a field of a record: it moves to where that stands now, or stays where it was when the
// record has gone.
void VQTagLibTableContentView::followRecord(const VQTagLibRecordPtr& record,
                                            const VQTagLibTableCellIndexPath& before, unsigned flags) {
    clampSelectedRange();
    int row = record ? d->records->indexOfObject(record.get()) : -1;
    const bool isGone = row < 0;
    // The same row number now holds the next record; past the end, the last row is taken.
    if (isGone) row = std::min(before.row, numberOfRows() - 1);
    int column = columnWithIdentifier(before.identifier);
    if (column < 0) column = std::min(before.column, numberOfColumns() - 1);

    if (row < 0 || column < 1) {
        // Nothing was selected, or no row is left.
        clearLastSelectedCellIndexPath();
        d->selectedRange = {};
        if (numberOfRows() > 0) selectCellAtRow(0, 1, false);
    } else if (isGone || (d->selectedRange.isValid() && !d->selectedRange.contains(row, column))) {
        d->selectedRange = {};
        selectCellAtRow(row, column, false, false, !(flags & DoNotScrollRow), !(flags & DoNotScrollColumn));
    } else if (row != before.row || column != before.column || !isRowIndexValid(lastSelectedRowIndex())) {
        setLastSelectedCellIndexPathRow(row, column);
        if (row != before.row && !(flags & DoNotScrollRow)) scrollRowToVisibleSafe(row);
        if (column != before.column && !(flags & DoNotScrollColumn)) scrollColumnToVisibleSafe(column);
    }
}
