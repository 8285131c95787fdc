/*
 * Keeps the selection, which consists of the current cell and an optional rectangular range in
 * d->selectedRange, and answers questions about it. Most changes end in selectCellAtRow or
 * setupSelectionSafe; the select-all methods write the range directly and then update the visible
 * cells. A plain selection of one cell stores no range, so the queries go through
 * getValidSelectedRange, which builds one from the current cell. Column 0 is not part of a
 * selection, which is why ranges start at column 1. Range values are written in the order start
 * column, start row, end column, end row.
 */
#include <QApplication>
#include <cstdlib>

#include "core/UsageEvents.h"
#include "table/core/VQTagLibTableContentView_Private.h"

using Range = VQTagLibContentViewSelectedRange;

// ---- Changing it
// ----------------------------------------------------------------------------------------------

namespace {

// One side of a range that grows or shrinks towards the new cell; the other side stays.
void extend(int& start, int& end, int current, int target) {
    // current is where the moving side was and target where it goes. For 3 to 6 with current 6,
    // target 8 moves the end to 8 and target 4 moves it back to 4; with current 3, target 5 moves
    // the start to 5.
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

int clamped(int value, int low, int high) {
    // The low limit is tested first: for 1 to 7, -5 gives 1 and 9 gives 7.
    return value <= low ? low : std::min(value, high);
}

} // namespace

void VQTagLibTableContentView::selectCellAtRow(int row, int column, bool fullRow, bool extendSelection,
                                               bool scrollRow, bool scrollColumn) {
    row = adjustRowIndex(row);
    column = adjustColumnIndexRegular(column);
    if (!isRowIndexValid(row) || !isColumnIndexValid(column)) return;
    // Remembered so that the cells which lose their selection can be updated at the end.
    Range previous;
    getValidSelectedRange(previous);

    // Selecting a row keeps the current column and does not scroll sideways; the column passed in
    // is not used.
    if (fullRow) {
        column = lastSelectedColumnIndexSafe();
        scrollColumn = false;
    }
    if (scrollRow) scrollRowToVisibleSafe(row);
    if (scrollColumn) scrollColumnToVisibleSafe(column);
    // The column taken over from the current cell could be 0, which cannot be selected.
    column = std::max(column, 1);

    const int currentRow = lastSelectedRowIndex(), currentColumn = lastSelectedColumnIndex();
    const int lastColumn = numberOfColumns() - 1;
    // Extending needs a current cell to grow from; without one the call selects afresh. The
    // current cell is the moving corner of the range and is set to the new cell below, so the next
    // extension goes on from there.
    if (extendSelection && currentRow >= 0 && currentColumn >= 1) {
        Range range = previous;
        extend(range.m_StartRow, range.m_EndRow, currentRow, row);
        range.m_EndRow = std::max(range.m_EndRow, range.m_StartRow);
        extend(range.m_StartColumn, range.m_EndColumn, currentColumn, column);
        range.m_StartColumn = std::min(range.m_StartColumn, range.m_EndColumn);
        // Rows are extended by their numbers alone, and the range then covers the full width.
        if (fullRow) {
            range.m_StartColumn = 1;
            range.m_EndColumn = lastColumn;
        }
        d->selectedRange = range;
    } else {
        // Selecting the current cell again leaves a range that contains it untouched. In other
        // cases the old range goes, and for a single cell no new one is stored.
        const bool isCurrentCell = !fullRow && row == currentRow && column == currentColumn;
        if (!isCurrentCell || (d->selectedRange.isValid() && !d->selectedRange.contains(row, column)))
            deselectAllNoUpdate();
        if (fullRow) d->selectedRange = {1, row, lastColumn, row};
    }
    setLastSelectedCellIndexPathRow(row, column);

    Range now;
    getValidSelectedRange(now);
    // Both ranges are passed, because cells can have joined the selection as well as left it.
    selectionUpdateCells(now, previous);
    // An edit that should be kept must be ended before this method is called, as mousePressEvent
    // does with endEditing.
    discardEditing();
}

void VQTagLibTableContentView::selectCellAtRow(int row, int column, bool extendSelection) {
    selectCellAtRow(row, column, false, extendSelection, true, true);
}

void VQTagLibTableContentView::selectFullRow(int row, int column, bool extendSelection) {
    selectCellAtRow(row, column, true, extendSelection, true, true);
}

void VQTagLibTableContentView::selectCellAndPreserveSelectionAtRow(int row, int column) {
    if (!isColumnIndexRegularValid(column) || !isRowIndexValid(row)) return;
    endEditing();
    // Scrolling happens just when the cell is out of sight, so a click on a visible cell does not
    // make the table jump. That is also why the call below asks for no scrolling.
    if (!isCellVisibleAtRow(row, column)) {
        scrollRowToVisibleSafe(row);
        scrollColumnToVisibleSafe(column);
    }
    if (!d->selectedRange.contains(row, column)) {
        selectCellAtRow(row, column, false, false, false, false);
        return;
    }
    // Inside the range the current cell moves alone and the range stays.
    setLastSelectedCellIndexPathRow(row, column);
    selectionUpdateCells_AllVisible();
}

void VQTagLibTableContentView::selectCellAtIndexPath(const VQTagLibTableCellIndexPath& address) {
    // An identifier that no column has gives -1, which the method called here refuses.
    if (!address.identifier.isEmpty())
        selectCellAndPreserveSelectionAtRow(address.row, columnWithIdentifier(address.identifier));
}

void VQTagLibTableContentView::setupSelectionSafe(int startRow, int endRow, int startColumn, int endColumn,
                                                  int activeRow, int activeColumn) {
    const int lastRow = numberOfRows() - 1, lastColumn = numberOfColumns() - 1;
    if (lastRow < 0 || lastColumn < 0) return;
    // Each end is limited by its start, so the range cannot turn round. In a table of 10 rows, 4
    // to 12 becomes 4 to 9, and an active row of 2 is raised to 4.
    startRow = clamped(startRow, 0, lastRow);
    endRow = clamped(endRow, startRow, lastRow);
    startColumn = clamped(startColumn, 1, lastColumn);
    endColumn = clamped(endColumn, startColumn, lastColumn);
    // The cell is selected first, since that may clear the range; the range is written afterwards.
    selectCellAtRow(clamped(activeRow, startRow, endRow), clamped(activeColumn, startColumn, endColumn),
                    false, false, false, false);
    d->selectedRange = {startColumn, startRow, endColumn, endRow};
    selectionUpdateCells_AllVisible();
}

void VQTagLibTableContentView::selectRowsFromIndex(int fromIndex, int toIndex) {
    // The current cell goes to the first column of the first row in the range.
    setupSelectionSafe(fromIndex, toIndex, 1, numberOfColumns() - 1, fromIndex, 1);
}

void VQTagLibTableContentView::syncSelectionWithLastSelectedCellAndUpdate() {
    // Sends the present selection through the limits again, which pulls range and current cell
    // back into the table and the cell into the range.
    setupSelectionSafe(selectedStartRow(), selectedEndRow(), selectedStartColumn(), selectedEndColumn(),
                       lastSelectedRowIndex(), lastSelectedColumnIndex());
}

void VQTagLibTableContentView::shiftSelectionByRows(int rows, int columns, bool extendSelection,
                                                    bool moveLastSelectedCell) {
    const int row = currentRowShiftedTo(rows), column = currentColumnShiftedTo(columns);
    // -1 means that nothing is selected, so there is nothing to shift.
    if (row < 0 || column < 0) return;
    const int currentRow = lastSelectedRowIndex(), currentColumn = lastSelectedColumnIndex();
    // At the edge of the table the clamped position equals the old one, and extending would change
    // nothing.
    if (extendSelection && row == currentRow && column == currentColumn) return;
    selectCellAtRow(row, column, false, extendSelection, moveLastSelectedCell, moveLastSelectedCell);
    // Without moveLastSelectedCell the range has grown but the current cell went with it; the rest
    // puts the cell back where it was and scrolls to it.
    if (moveLastSelectedCell) return;

    setupSelectionSafe(selectedStartRow(), selectedEndRow(), selectedStartColumn(), selectedEndColumn(),
                       currentRow, currentColumn);
    scrollColumnToVisibleSafe(currentColumn);
    scrollRowToVisibleSafe(currentRow);
}

void VQTagLibTableContentView::selectAllCells(QObject* sender) {
    VQUsageEventRecord("ae_lr_menu_edit_select_all");
    // Fewer than two columns means that there is none beside column 0, so nothing can be selected.
    if (numberOfRows() == 0 || numberOfColumns() < 2) {
        deselectAll(sender);
        return;
    }
    endEditing();
    // The current cell is left where it is; just the range changes.
    d->selectedRange = {1, 0, numberOfColumns() - 1, numberOfRows() - 1};
    selectionUpdateCells_AllVisible();
    if (selectAllBlock) selectAllBlock(sender);
}

void VQTagLibTableContentView::selectAllColumnCellsFromIndex(int fromIndex, int toIndex) {
    if (numberOfRows() == 0 || numberOfColumns() < 2) return;
    endEditing();
    // The indexes are used as they come, so the caller must pass existing columns in ascending
    // order.
    d->selectedRange = {fromIndex, 0, toIndex, numberOfRows() - 1};
    adjustColumnOfLastSelectedCell(fromIndex, toIndex);
    scrollColumnToVisibleSafeFromIndex(fromIndex, toIndex);
    selectionUpdateCells_AllVisible();
}

void VQTagLibTableContentView::selectAllRowCellsFromIndex(int fromIndex, int toIndex) {
    if (numberOfRows() == 0 || numberOfColumns() < 2) return;
    endEditing();
    // The rows are not limited here either. The table scrolls for a single row but stays put for
    // several.
    d->selectedRange = {1, fromIndex, numberOfColumns() - 1, toIndex};
    if (fromIndex == toIndex) scrollRowToVisibleSafe(fromIndex);
    selectionUpdateCells_AllVisible();
}

// Into the range, by the shorter way.
void VQTagLibTableContentView::adjustColumnOfLastSelectedCell(int fromIndex, int toIndex) {
    const int column = lastSelectedColumnIndex(), row = lastSelectedRowIndex();
    if (column <= 0 || row < 0 || (column >= fromIndex && column <= toIndex)) return;
    // With the current cell in column 7 and the range 2 to 4, the distances are 5 and 3, so it
    // goes to column 4; from column 1 it would go to column 2.
    const bool isNearerToFirst = std::abs(column - fromIndex) < std::abs(column - toIndex);
    setLastSelectedCellIndexPathRow(row, isNearerToFirst ? fromIndex : toIndex);
}

// Updates no cells and calls no block, so the caller has to do what is needed, as selectCellAtRow
// and deselectAll do.
void VQTagLibTableContentView::deselectAllNoUpdate() {
    clearLastSelectedCellIndexPath();
    d->selectedRange = {};
}

void VQTagLibTableContentView::deselectAll(QObject* sender) {
    deselectAllNoUpdate();
    endEditing();
    selectionUpdateCells_AllVisible();
    if (deselectAllBlock) deselectAllBlock(sender);
}

// Unlike deselectAll it does not call deselectAllBlock. With the range gone, a current cell still
// counts as the selection.
void VQTagLibTableContentView::deselectAllWithLeavingCurrentCell(QObject*) {
    d->selectedRange = {};
    endEditing();
    selectionUpdateCells_AllVisible();
}

void VQTagLibTableContentView::deleteSelectedContent(QObject* sender) {
    // The table deletes nothing itself; the owner decides what the key means.
    if (deleteBlock) deleteBlock(sender);
}

// ---- Asking for it
// --------------------------------------------------------------------------------------------

bool VQTagLibTableContentView::getValidSelectedRange(Range& range) const {
    // The range is reset first, so callers that do not look at the result get its default values
    // and not old ones.
    range = {};
    // A stored range of one cell is passed over in favour of the current cell.
    if (d->selectedRange.isValid() && !d->selectedRange.isSingle()) {
        range = d->selectedRange;
        return true;
    }
    const int row = lastSelectedRowIndex(), column = lastSelectedColumnIndex();
    if (row < 0 || column <= 0) return false;
    range = {column, row, column, row};
    return true;
}

const Range& VQTagLibTableContentView::selectedRange() const {
    // This is the stored range, which can be invalid while a single cell is selected;
    // getValidSelectedRange covers that case.
    return d->selectedRange;
}

bool VQTagLibTableContentView::hasSelection() const {
    Range range;
    return getValidSelectedRange(range);
}

bool VQTagLibTableContentView::isSingleSelection() const {
    Range range;
    return getValidSelectedRange(range) && range.isSingle();
}

bool VQTagLibTableContentView::isAllSelected() const {
    return numberOfRows() > 0 && numberOfColumns() > 1 &&
           d->selectedRange == Range{1, 0, numberOfColumns() - 1, numberOfRows() - 1};
}

bool VQTagLibTableContentView::isCellSelectedAtRow(int row, int column) const {
    Range range;
    return getValidSelectedRange(range) && range.contains(row, column);
}

bool VQTagLibTableContentView::isCellSelectedAtRow(int row, const QString& identifier) const {
    if (identifier.isEmpty() || !d->currentCell) return false;
    // The current cell is compared by identifier, which needs no search through the columns. Other
    // cells can be selected through a range alone.
    if (d->currentCell->isEqualToRow(row, identifier)) return true;
    return d->selectedRange.isValid() && isCellSelectedAtRow(row, columnWithIdentifier(identifier));
}

int VQTagLibTableContentView::selectedStartRow() const {
    Range range;
    getValidSelectedRange(range);
    return range.m_StartRow;
}

int VQTagLibTableContentView::selectedEndRow() const {
    Range range;
    getValidSelectedRange(range);
    return range.m_EndRow;
}

int VQTagLibTableContentView::selectedStartColumn() const {
    Range range;
    getValidSelectedRange(range);
    return range.m_StartColumn;
}

int VQTagLibTableContentView::selectedEndColumn() const {
    Range range;
    getValidSelectedRange(range);
    return range.m_EndColumn;
}

void VQTagLibTableContentView::enumerateSelectedCells(
    const std::function<bool(int row, int column)>& visit) const {
    Range range;
    if (!getValidSelectedRange(range)) return;
    // Goes row by row and from left to right, until visit returns false.
    for (int row = range.m_StartRow; row <= range.m_EndRow; ++row)
        for (int column = range.m_StartColumn; column <= range.m_EndColumn; ++column)
            if (!visit(row, column)) return;
}

namespace {

QList<int> indexesFrom(int first, int last) {
    QList<int> indexes;
    // Both ends are included, so 3 to 5 gives three indexes; a last index before the first gives
    // an empty list, and max keeps the reserved size from being negative.
    indexes.reserve(std::max(last - first + 1, 0));
    for (int index = first; index <= last; ++index) indexes.append(index);
    return indexes;
}

} // namespace

QList<int> VQTagLibTableContentView::selectedCellRowIndexes() const {
    Range range;
    if (!getValidSelectedRange(range)) return {};
    // The end is cut to the last row, so the list holds no row beyond the table even if the range
    // does.
    return indexesFrom(range.m_StartRow, std::min(range.m_EndRow, numberOfRows() - 1));
}

QList<int> VQTagLibTableContentView::selectedCellRowIndexesForIdentifier(const QString& identifier) const {
    const int column = columnWithIdentifier(identifier);
    // Tested on the stored range as well, because getValidSelectedRange passes over a range of one
    // cell and would answer for the current cell.
    const bool isOutside = d->selectedRange.isValid() &&
                           (column < d->selectedRange.m_StartColumn || column > d->selectedRange.m_EndColumn);
    Range range;
    if (column < 0 || isOutside || !getValidSelectedRange(range)) return {};
    return column >= range.m_StartColumn && column <= range.m_EndColumn ? selectedCellRowIndexes()
                                                                        : QList<int>();
}

QList<int> VQTagLibTableContentView::selectedRangeRowIndexes() const {
    // Uses the stored range even when it holds one cell, and falls back to the current row without
    // one.
    if (d->selectedRange.isValid())
        return indexesFrom(d->selectedRange.m_StartRow,
                           std::min(d->selectedRange.m_EndRow, numberOfRows() - 1));
    const int row = lastSelectedRowIndex();
    return row >= 0 ? QList<int>{row} : QList<int>();
}

int VQTagLibTableContentView::numberOfSelectedRowsWithIdentifier(const QString& identifier) const {
    return int(selectedCellRowIndexesForIdentifier(identifier).size());
}

QStringList VQTagLibTableContentView::selectionIdentifiersWithStartRow(int& startRow, int& endRow,
                                                                       bool allIfSingleSelection) const {
    const int lastRow = numberOfRows() - 1;
    // startRow and endRow are left untouched when there are no rows.
    if (lastRow < 0) return {};
    // One selected cell stands for the whole table if the caller wants that: with 10 rows the
    // result is rows 0 to 9 and the identifiers from column 1 on.
    if (allIfSingleSelection && isSingleSelection()) {
        startRow = 0;
        endRow = lastRow;
        return columnIdentifiers();
    }
    const int start = selectedStartRow(), end = selectedEndRow();
    startRow = clamped(start, 0, lastRow);
    endRow = end <= start ? start : std::min(end, lastRow);
    return selectedColumnIdentifiers();
}

int VQTagLibTableContentView::currentRowShiftedTo(int delta) const {
    const int row = lastSelectedRowIndex();
    // In a table of 100 rows, row 95 shifted by 20 gives 99. Without a selection the result is -1,
    // which shiftSelectionByRows checks for.
    return hasSelection() && row >= 0 ? clamped(row + delta, 0, numberOfRows() - 1) : -1;
}

int VQTagLibTableContentView::currentColumnShiftedTo(int delta) const {
    const int column = lastSelectedColumnIndex();
    // The low limit is 1, so a shift to the left does not enter column 0.
    return hasSelection() && column >= 0 ? clamped(column + delta, 1, numberOfColumns() - 1) : -1;
}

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
    const int column = lastSelectedColumnIndex();
    // Column 0 passes unchanged if it is valid, so callers that need a selectable column must
    // raise it to 1, as selectCellAtRow does.
    return isColumnIndexValid(column) ? column : adjustColumnIndexRegular(column);
}

QString VQTagLibTableContentView::lastSelectedColumnIdentifier() const {
    return d->currentCell ? d->currentCell->identifier : QString();
}

VQTagLibTableColumn* VQTagLibTableContentView::lastSelectedColumn() const {
    return tableColumnAtIndexSafe(lastSelectedColumnIndex());
}

VQTagLibTableCellView* VQTagLibTableContentView::lastSelectedCell() const {
    // Cells that have not been painted have no view, so callers must be ready for null.
    return cellAtRow(lastSelectedRowIndex(), lastSelectedColumnIndex());
}

// The nearest cell of the column on the screen: one that can be edited if there is one.
VQTagLibTableCellView* VQTagLibTableContentView::selectedEditableCellWithColumn(int column, int row) const {
    Range range;
    if (column < 0 || !getValidSelectedRange(range) || column < range.m_StartColumn ||
        column > range.m_EndColumn)
        return lastSelectedCell();
    const int target = row >= 0 ? row : lastSelectedRowIndexSafe();
    VQTagLibTableCellView* best = nullptr;
    // Ranks compare the kind first and the distance second, and 4 is worse than each kind below,
    // so the first candidate is taken.
    std::pair bestRank(4, 0);
    for (const auto& [candidate, rowView] : d->rowViews) {
        VQTagLibTableCellView* cellView = cellAtRow(candidate, column);
        if (!cellView || candidate < range.m_StartRow || candidate > range.m_EndRow) continue;
        // With target row 5, an editable visible cell in row 6 ranks (1, 1) and beats one in row 8
        // with (1, 3); a read-only cell in row 5 itself ranks (3, 0) and loses to both.
        const int kind = cellView->readOnly() ? 3 : isCellVisibleAtRow(candidate, column) ? 1 : 2;
        const std::pair rank(kind, std::abs(candidate - target));
        if (rank >= bestRank) continue;
        best = cellView;
        bestRank = rank;
    }
    return best ? best : lastSelectedCell();
}
