/*
 * Runs an operation that may change rows, columns or values, and puts selection, current cell and
 * scroll position back as far as they still exist. performOperationAndRestoreSelection is the
 * entry; with ColumnsChange it goes through restoreSelectionOfColumns, which wraps
 * restoreSelection and then finds the range again by column identifiers. restoreSelection
 * remembers the record and column of one anchor cell, runs the operation, refreshes the table and
 * looks for that record again.
 */
#include <QDebug>

#include "table/core/VQTagLibTableContentView_Private.h"

using Range = VQTagLibContentViewSelectedRange;

namespace {

// A change that fails half-way must not take the selection with it.
void invoke(const std::function<void()>& operation) {
    if (!operation) return;
    try {
        operation();
    } catch (const std::exception& exception) {
        qWarning("A change of the table failed: %s", exception.what());
    }
}

} // namespace

void VQTagLibTableContentView::performOperationAndRestoreSelection(const std::function<void()>& operation,
                                                                   unsigned flags) {
    // Inside another operation the change just runs; the outermost call restores the selection
    // once, when everything is done.
    if (d->operationInProgress) {
        invoke(operation);
        return;
    }
    d->operationInProgress = true;
    if (flags & ColumnsChange)
        restoreSelectionOfColumns(operation, flags);
    else
        restoreSelection(operation, flags);
    d->operationInProgress = false;
}

// Columns go or come: the selected ones are found again by their identifiers.
void VQTagLibTableContentView::restoreSelectionOfColumns(const std::function<void()>& operation,
                                                         unsigned flags) {
    Range range;
    getValidSelectedRange(range);
    const auto identifierAt = [this](int column) {
        const VQTagLibTableColumn* tableColumn = tableColumnAtIndexSafe(column);
        return tableColumn ? tableColumn->identifier() : QString();
    };
    // Taken before the operation, since the indexes may mean other columns afterwards.
    const QString first = identifierAt(range.m_StartColumn), last = identifierAt(range.m_EndColumn);
    const int row = lastSelectedRowIndexSafe(), column = lastSelectedColumnIndexSafe();
    const QString current = identifierAt(column);

    restoreSelection(operation, flags);

    const int newFirst = columnWithIdentifier(first), newLast = columnWithIdentifier(last);
    // With both ends gone no range can be rebuilt, so one cell at the old position is selected.
    if (newFirst < 0 && newLast < 0) {
        deselectAllWithLeavingCurrentCell(nullptr);
        selectCellAtRow(row, column, false);
        return;
    }
    const int newCurrent = columnWithIdentifier(current);
    // If one end is gone, its old index stands in for it. With B, C, D selected in columns 2 to 4
    // and B removed, the start stays 2 and D is found at 3, which leaves C and D selected. Row and
    // column limits are applied by setupSelectionSafe.
    setupSelectionSafe(range.m_StartRow, range.m_EndRow, newFirst < 0 ? range.m_StartColumn : newFirst,
                       newLast < 0 ? range.m_EndColumn : newLast, row, newCurrent < 0 ? column : newCurrent);
}

void VQTagLibTableContentView::restoreSelection(const std::function<void()>& operation, unsigned flags) {
    // The anchor is the cell that must be found again: a field of a record.
    VQTagLibTableCellIndexPath anchor;
    Range selected;
    getValidSelectedRange(selected);
    // The anchor is looked for in three places: the start of the range if the flag asks for it,
    // then the current cell, then the start of the range after making it the current cell.
    if ((flags & AnchorAtRangeStart) && isRowIndexValid(selected.m_StartRow) &&
        isColumnIndexRegularValid(selected.m_StartColumn))
        anchor = {selected.m_StartRow, tableColumns()[selected.m_StartColumn]->identifier(),
                  selected.m_StartColumn};
    if (anchor.row < 0 && isRowIndexValid(lastSelectedRowIndex())) anchor = *d->currentCell;
    if (anchor.row < 0 && isRowIndexValid(selected.m_StartRow) &&
        setLastSelectedCellIndexPathRow(selected.m_StartRow, selected.m_StartColumn))
        anchor = *d->currentCell;
    const VQTagLibRecordPtr anchorRecord = d->records->objectAtIndexSafe(anchor.row);

    const int rowsBefore = d->records->arrangedCount();
    Range allRows;
    // A range over each row is remembered so that it can grow with the table: 10 selected rows and
    // 3 new ones end as rows 0 to 12. One row does not count, as it cannot be told from a plain
    // selection of that row.
    if ((flags & KeepAllRowsSelected) && d->selectedRange.isValid() && rowsBefore > 1 &&
        d->selectedRange.m_EndRow - d->selectedRange.m_StartRow + 1 >= rowsBefore)
        allRows = d->selectedRange;

    // The edit has to end while its row and column still mean the same cell.
    endEditing();
    invoke(operation);

    if (flags & OnlyValuesChange) {
        d->model->updateRowCount();
        updateCellViewsState();
    } else {
        reloadData();
    }
    // Cuts the range to the new size: rows 5 to 9 become 5 to 6 in a table of 7 rows, and in one
    // of 4 rows the range is dropped, because its end, 3, lies before its start.
    if (Range& range = d->selectedRange; range.isValid()) {
        range.m_EndColumn = std::min(range.m_EndColumn, numberOfColumns() - 1);
        range.m_EndRow = std::min(range.m_EndRow, numberOfRows() - 1);
        if (range.m_EndColumn < range.m_StartColumn || range.m_EndRow < range.m_StartRow) range = {};
    }

    int row = anchorRecord ? d->records->indexOfObject(anchorRecord.get()) : -1;
    bool isLost = row < 0;
    // When the record is gone, the row that took its place is used, or the last one if the table
    // became shorter.
    if (isLost) row = anchor.row < 0 ? numberOfRows() - 1 : std::min(anchor.row, numberOfRows() - 1);
    int column = columnWithIdentifier(anchor.identifier);
    if (column < 0) column = std::min(anchor.column, numberOfColumns() - 1);
    const VQTagLibTableColumn* tableColumn =
        isColumnIndexRegularValid(column) ? tableColumns()[column] : nullptr;

    // An anchor that is still in its place needs no new selection and no scrolling.
    const bool isUnchanged = !isLost && tableColumn && column == anchor.column && row == anchor.row &&
                             tableColumn->identifier() == anchor.identifier;
    if (!isUnchanged) {
        if (isLost) deselectAll(this);
        if (tableColumn && row >= 0) {
            // A range that no longer holds the found cell is out of date, so it is replaced by
            // that one cell. Otherwise the range stays and just the current cell follows its
            // record.
            if (d->selectedRange.isValid() && !d->selectedRange.contains(row, column)) isLost = true;
            if (isLost) {
                selectCellAtRow(row, column, false, false, !(flags & DoNotScrollRow),
                                !(flags & DoNotScrollColumn));
            } else {
                setLastSelectedCellIndexPathRow(row, column);
                if (!(flags & DoNotScrollRow)) scrollRowToVisibleSafe(row);
                if (!(flags & DoNotScrollColumn)) scrollColumnToVisibleSafe(column);
            }
        }
    }

    if (!(flags & KeepFirstResponder)) makeFirstResponder();
    // A table with rows is not left without a selection.
    if (!hasSelection() && numberOfRows() > 0)
        selectCellAtRow(lastSelectedRowIndexSafe(), lastSelectedColumnIndexSafe(), false);
    if (numberOfRows() == 0)
        d->selectedRange = {};
    else if (allRows.isValid())
        d->selectedRange = {allRows.m_StartColumn, 0, std::min(allRows.m_EndColumn, numberOfColumns() - 1),
                            numberOfRows() - 1};
    selectionUpdateCells_AllVisible();
}
