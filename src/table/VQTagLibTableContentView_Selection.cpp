/*
 * Keeps and answers for the selection, which has two shared parts: the current cell and a
 * rectangle in selectedRange. When the rectangle is invalid or covers one cell, the current cell
 * alone is the selection, and getValidSelectedRange settles which of the two applies. A typical
 * change ends editing, sets one part or both, and calls selectionHasChanged last, so that
 * listeners see a finished state. Selected cells start at column 1, since column 0 is the corner
 * column.
 */
#include <algorithm>
#include <cstdlib>

#include "core/UsageEvents.h"
#include "table/VQTagLibTableContentView_Private.h"

using Range = VQTagLibContentViewSelectedRange;

// ---- Changing it

namespace {

// One side of a range that grows or shrinks towards the new cell; the other side stays.
void extend(int& start, int& end, int current, int target) {
    // The place of the current cell tells which side moves. In 2 to 5 with the current cell at 5,
    // target 3 gives 2 to 3, while target 1 passes the start and gives 1 to 5. With the current
    // cell at 2, target 4 gives 4 to 5. A target equal to the current place changes nothing.
    if (target < current) {
        if (target < start)
            start = target;
        else if (target < end)
            end = target;
    } else if (target > current) {
        if (target > end)
            end = target;
        else if (target > start)
            start = target;
    }
}

// An empty span gives its low end.
int clamped(int value, int low, int high) {
    return value <= low ? low : std::min(value, high);
}

} // namespace

void VQTagLibTableContentView::selectCellAtRow(int row, int column, bool fullRow, bool extendSelection,
                                               bool scrollRow, bool scrollColumn) {
    row = adjustRowIndex(row);
    // For a full row the column passed in is ignored: the current cell keeps its column while the
    // rows change.
    column = adjustColumnIndexRegular(fullRow ? lastSelectedColumnIndexSafe() : column);
    // Leaves before editing ends or anything scrolls, so a call that finds no valid cell has no
    // effect.
    if (!isRowIndexValid(row) || !isColumnIndexValid(column)) return;
    endEditing();
    if (scrollRow) scrollRowToVisibleSafe(row);
    if (scrollColumn && !fullRow) scrollColumnToVisibleSafe(column);

    // Read before the current cell is overwritten below, because extend needs to know where the
    // movement starts.
    const int currentRow = lastSelectedRowIndex(), currentColumn = lastSelectedColumnIndex();
    const int lastColumn = numberOfColumns() - 1;
    // Extending needs a cell to start from; without one the call selects as if it were not
    // extending.
    if (extendSelection && currentRow >= 0 && currentColumn >= 1) {
        Range range = getValidSelectedRange();
        extend(range.m_StartRow, range.m_EndRow, currentRow, row);
        range.m_EndRow = std::max(range.m_EndRow, range.m_StartRow);
        extend(range.m_StartColumn, range.m_EndColumn, currentColumn, column);
        range.m_StartColumn = std::min(range.m_StartColumn, range.m_EndColumn);
        if (fullRow) {
            range.m_StartColumn = 1;
            range.m_EndColumn = lastColumn;
        }
        d->selectedRange = range;
    } else if (fullRow) {
        d->selectedRange = {1, row, lastColumn, row};
    } else if (row != currentRow || column != currentColumn || !d->selectedRange.contains(row, column)) {
        d->selectedRange = {};
    }
    setLastSelectedCellIndexPathRow(row, column);
    selectionHasChanged();
}

void VQTagLibTableContentView::selectCellAtRow(int row, int column, bool extendSelection) {
    selectCellAtRow(row, column, false, extendSelection, true, true);
}

void VQTagLibTableContentView::selectFullRow(int row, bool extendSelection) {
    selectCellAtRow(row, 0, true, extendSelection, true, true);
}

// The range stays when the cell lies in it.
void VQTagLibTableContentView::selectCellAndPreserveSelectionAtRow(int row, int column) {
    // Wrong indexes are refused here, whereas selectCellAtRow adjusts them first.
    if (!isColumnIndexRegularValid(column) || !isRowIndexValid(row)) return;
    endEditing();
    if (!isCellVisibleAtRow(row, column)) {
        scrollRowToVisibleSafe(row);
        scrollColumnToVisibleSafe(column);
    }
    if (!d->selectedRange.contains(row, column)) {
        // The scrolling is already done above, so it is switched off. The call also reports the
        // change, hence the return.
        selectCellAtRow(row, column, false, false, false, false);
        return;
    }
    setLastSelectedCellIndexPathRow(row, column);
    selectionHasChanged();
}

void VQTagLibTableContentView::selectCellAtIndexPath(const VQTagLibTableCellIndexPath& address) {
    // The column is looked up by its identifier and not taken from the address, as columns may
    // have moved since the address was made.
    selectCellAndPreserveSelectionAtRow(address.row, columnWithIdentifier(address.identifier));
}

// Fits the wish into the table instead of refusing it. Each start is clamped first and its end is
// then clamped to start or later, so the range cannot be reversed: with ten rows, 7 to 3 becomes 7
// to 7, and 12 to 15 becomes 9 to 9. The active cell is pulled into the result, so it never lies
// outside the range.
void VQTagLibTableContentView::setupSelectionSafe(int startRow, int endRow, int startColumn, int endColumn,
                                                  int activeRow, int activeColumn) {
    const int lastRow = numberOfRows() - 1, lastColumn = numberOfColumns() - 1;
    if (lastRow < 0 || lastColumn < 1) return;
    startRow = clamped(startRow, 0, lastRow);
    endRow = clamped(endRow, startRow, lastRow);
    startColumn = clamped(startColumn, 1, lastColumn);
    endColumn = clamped(endColumn, startColumn, lastColumn);
    endEditing();
    d->selectedRange = {startColumn, startRow, endColumn, endRow};
    setLastSelectedCellIndexPathRow(clamped(activeRow, startRow, endRow),
                                    clamped(activeColumn, startColumn, endColumn));
    selectionHasChanged();
}

// The row given first becomes the current one, at column 1, unless clamping moves it.
void VQTagLibTableContentView::selectRowsFromIndex(int fromIndex, int toIndex) {
    setupSelectionSafe(fromIndex, toIndex, 1, numberOfColumns() - 1, fromIndex, 1);
}

// Writes the present selection back through the clamping, which fits it to the present number of
// rows and columns.
void VQTagLibTableContentView::syncSelectionWithLastSelectedCellAndUpdate() {
    setupSelectionSafe(selectedStartRow(), selectedEndRow(), selectedStartColumn(), selectedEndColumn(),
                       lastSelectedRowIndex(), lastSelectedColumnIndex());
}

// Without `moveLastSelectedCell` only the range grows or shrinks.
void VQTagLibTableContentView::shiftSelectionByRows(int rows, int columns, bool extendSelection,
                                                    bool moveLastSelectedCell) {
    if (!hasSelection()) return;
    const int currentRow = lastSelectedRowIndex(), currentColumn = lastSelectedColumnIndex();
    const int row = clamped(currentRow + rows, 0, numberOfRows() - 1),
              column = clamped(currentColumn + columns, 1, numberOfColumns() - 1);
    // At the edge of the table there is nothing to extend, so an open edit is left alone.
    if (extendSelection && row == currentRow && column == currentColumn) return;
    selectCellAtRow(row, column, false, extendSelection, moveLastSelectedCell, moveLastSelectedCell);
    if (moveLastSelectedCell) return;

    // selectCellAtRow has grown the range but also moved the current cell, which is now put back.
    // From row 2 alone, one row down gives the range 2 to 3 with the current cell again in row 2.
    setupSelectionSafe(selectedStartRow(), selectedEndRow(), selectedStartColumn(), selectedEndColumn(),
                       currentRow, currentColumn);
    scrollColumnToVisibleSafe(currentColumn);
    scrollRowToVisibleSafe(currentRow);
}

void VQTagLibTableContentView::selectAllCells() {
    VQUsageEventRecord("ae_lr_menu_edit_select_all");
    // With fewer than two columns there is no column of cells, as column 0 does not count.
    if (numberOfRows() == 0 || numberOfColumns() < 2) {
        deselectAll();
        return;
    }
    endEditing();
    // The current cell is not touched and nothing scrolls.
    d->selectedRange = {1, 0, numberOfColumns() - 1, numberOfRows() - 1};
    selectionHasChanged();
}

void VQTagLibTableContentView::selectAllColumnCellsFromIndex(int fromIndex, int toIndex) {
    if (numberOfRows() == 0 || numberOfColumns() < 2) return;
    endEditing();
    // The indexes are stored as they come, so callers must pass existing columns in ascending
    // order.
    d->selectedRange = {fromIndex, 0, toIndex, numberOfRows() - 1};
    // Has to come before the report, so that listeners find the current cell inside the new range.
    adjustColumnOfLastSelectedCell(fromIndex, toIndex);
    scrollColumnToVisibleSafeFromIndex(fromIndex, toIndex);
    selectionHasChanged();
}

void VQTagLibTableContentView::selectAllRowCellsFromIndex(int fromIndex, int toIndex) {
    if (numberOfRows() == 0 || numberOfColumns() < 2) return;
    endEditing();
    d->selectedRange = {1, fromIndex, numberOfColumns() - 1, toIndex};
    // A single row is brought into view; for several rows the view stays where it is.
    if (fromIndex == toIndex) scrollRowToVisibleSafe(fromIndex);
    selectionHasChanged();
}

// Into the range, by the shorter way.
void VQTagLibTableContentView::adjustColumnOfLastSelectedCell(int fromIndex, int toIndex) {
    const int column = lastSelectedColumnIndex(), row = lastSelectedRowIndex();
    if (column <= 0 || row < 0 || (column >= fromIndex && column <= toIndex)) return;
    // With columns 2 to 5 chosen and the current cell in column 7, the distances are 5 and 2, so
    // it moves to column 5. The row stays.
    const bool isNearerToFirst = std::abs(column - fromIndex) < std::abs(column - toIndex);
    setLastSelectedCellIndexPathRow(row, isNearerToFirst ? fromIndex : toIndex);
}

// Afterwards there is neither a range nor a current cell, so hasSelection is false.
void VQTagLibTableContentView::deselectAll() {
    endEditing();
    clearLastSelectedCellIndexPath();
    d->selectedRange = {};
    selectionHasChanged();
}

// Drops the rectangle alone. If there is a current cell, it counts as the selection from then on.
void VQTagLibTableContentView::deselectAllWithLeavingCurrentCell() {
    endEditing();
    d->selectedRange = {};
    selectionHasChanged();
}

// ---- Asking for it

Range VQTagLibTableContentView::getValidSelectedRange() const {
    // A rectangle of one cell is passed over in favour of the current cell, which may have moved
    // since it was stored. The result is invalid when neither is there.
    if (d->selectedRange.isValid() && !d->selectedRange.isSingle()) return d->selectedRange;
    const int row = lastSelectedRowIndex(), column = lastSelectedColumnIndex();
    return row < 0 || column <= 0 ? Range() : Range{column, row, column, row};
}

// The stored rectangle as it is; it can be invalid while a single cell is selected. Use
// getValidSelectedRange to learn what is selected.
const Range& VQTagLibTableContentView::selectedRange() const {
    return d->selectedRange;
}

bool VQTagLibTableContentView::hasSelection() const {
    return getValidSelectedRange().isValid();
}

bool VQTagLibTableContentView::isSingleSelection() const {
    const Range range = getValidSelectedRange();
    return range.isValid() && range.isSingle();
}

// Compares the stored rectangle, so in a table of one cell the current cell alone does not count
// as everything.
bool VQTagLibTableContentView::isAllSelected() const {
    return numberOfRows() > 0 && numberOfColumns() > 1 &&
           d->selectedRange == Range{1, 0, numberOfColumns() - 1, numberOfRows() - 1};
}

bool VQTagLibTableContentView::isCellSelectedAtRow(int row, int column) const {
    return getValidSelectedRange().contains(row, column);
}

int VQTagLibTableContentView::selectedStartRow() const {
    return getValidSelectedRange().m_StartRow;
}

int VQTagLibTableContentView::selectedEndRow() const {
    return getValidSelectedRange().m_EndRow;
}

int VQTagLibTableContentView::selectedStartColumn() const {
    return getValidSelectedRange().m_StartColumn;
}

int VQTagLibTableContentView::selectedEndColumn() const {
    return getValidSelectedRange().m_EndColumn;
}

QList<int> VQTagLibTableContentView::selectedCellRowIndexes() const {
    const Range range = getValidSelectedRange();
    QList<int> rows;
    if (!range.isValid()) return rows;
    // Stops at the first row that no longer exists, as the range may be older than the present
    // rows.
    for (int row = range.m_StartRow; row <= range.m_EndRow && isRowIndexValid(row); ++row) rows.append(row);
    return rows;
}

QList<int> VQTagLibTableContentView::selectedCellRowIndexesForIdentifier(const QString& identifier) const {
    const Range range = getValidSelectedRange();
    return range.containsColumn(columnWithIdentifier(identifier)) ? selectedCellRowIndexes() : QList<int>();
}

int VQTagLibTableContentView::numberOfSelectedRowsWithIdentifier(const QString& identifier) const {
    const Range range = getValidSelectedRange();
    // Both end rows count: 3 to 5 gives 3.
    return range.containsColumn(columnWithIdentifier(identifier)) ? range.m_EndRow - range.m_StartRow + 1 : 0;
}

// With allIfSingleSelection one selected cell stands for the whole table: the rows become 0 to the
// last and the names of all columns but the first are returned. In a table without rows startRow
// and endRow are not written, so callers should set them beforehand.
QStringList VQTagLibTableContentView::selectionIdentifiersWithStartRow(int& startRow, int& endRow,
                                                                       bool allIfSingleSelection) const {
    const int lastRow = numberOfRows() - 1;
    if (lastRow < 0) return {};
    if (allIfSingleSelection && isSingleSelection()) {
        startRow = 0;
        endRow = lastRow;
        return columnIdentifiers();
    }
    startRow = std::max(selectedStartRow(), 0);
    endRow = selectedEndRow();
    return selectedColumnIdentifiers();
}

// ---- The current cell

std::optional<VQTagLibTableCellIndexPath> VQTagLibTableContentView::lastSelectedCellIndexPath() const {
    return d->currentCell;
}

void VQTagLibTableContentView::setLastSelectedCellIndexPathRow(int row, int column) {
    row = adjustRowIndex(row);
    column = adjustColumnIndexRegular(column);
    // A cell that cannot be placed clears the current one, so an old position is not kept by
    // mistake.
    if (!isRowIndexValid(row) || !isColumnIndexRegularValid(column)) return clearLastSelectedCellIndexPath();
    // The identifier finds the column again after a move, and the number is the fallback when the
    // column has gone. The record is kept beside them so that recordsHaveChanged can find its new
    // row.
    d->currentCell = {row, tableColumns()[column]->identifier(), column};
    d->currentRecord = d->records->objectAtIndexSafe(row);
    // For screen readers and input methods.
    selectionModel()->setCurrentIndex(d->model->index(row, column), QItemSelectionModel::NoUpdate);
}

// Cell and record go together; a record left behind would be followed although no cell is current.
void VQTagLibTableContentView::clearLastSelectedCellIndexPath() {
    d->currentCell.reset();
    d->currentRecord.reset();
}

// Without a current cell this gives -1, which the selecting methods test for before they extend or
// move.
int VQTagLibTableContentView::lastSelectedRowIndex() const {
    return d->currentCell ? d->currentCell->row : -1;
}

int VQTagLibTableContentView::lastSelectedColumnIndex() const {
    return d->currentCell ? d->currentCell->column : -1;
}

int VQTagLibTableContentView::lastSelectedRowIndexSafe() const {
    return adjustRowIndex(lastSelectedRowIndex());
}

int VQTagLibTableContentView::lastSelectedColumnIndexSafe() const {
    return adjustColumnIndexRegular(lastSelectedColumnIndex());
}

QString VQTagLibTableContentView::lastSelectedColumnIdentifier() const {
    return d->currentCell ? d->currentCell->identifier : QString();
}

// Null when there is no current cell, as -1 is no valid column.
VQTagLibTableColumn* VQTagLibTableContentView::lastSelectedColumn() const {
    return tableColumnAtIndexSafe(lastSelectedColumnIndex());
}
