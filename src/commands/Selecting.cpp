/*
 * Changes what is selected in the table. Each command takes a copy of the selection, alters it and
 * hands it back through Table::select, since the copy alone has no effect on the view. The report
 * follows after that.
 */
#include "commands/Selecting.h"

#include <limits>

#include "columns/ColumnTable.h"
#include "commands/Reports.h"

namespace lorimel {

namespace {

// An open end for rows or columns, which spares the commands from asking how many there are.
constexpr int last = std::numeric_limits<int>::max();

} // namespace

bool hasSelection(const Table& table) {
    return !table.selection().isEmpty();
}

void selectAll(Table& table, int) {
    CellSelection selection = table.selection();
    selection.selectAll();
    table.select(selection);
    Q_EMIT table.report(aboutSelectAll());
}

void deselectAll(Table& table) {
    CellSelection selection = table.selection();
    selection.deselect();
    table.select(selection);
    Q_EMIT table.report(aboutDeselectAll());
}

void selectColumns(Table& table, int) {
    CellSelection selection = table.selection();
    const CellRange range = selection.range();
    // The numbers are first column, first row, last column, last row.
    selection.select({range.firstColumn, 0, range.lastColumn, last}, selection.current());
    table.select(selection);
    Q_EMIT table.cellsToSee({range.firstColumn, -1, range.lastColumn, -1});
    Q_EMIT table.report(aboutSelectedColumns(VQTagLibTableColumnTitles(table.selectedColumns())));
}

void selectRows(Table& table, int) {
    CellSelection selection = table.selection();
    const CellRange range = selection.range();
    // Columns start at 1 here, whereas rows start at 0.
    selection.select({1, range.firstRow, last, range.lastRow}, selection.current());
    table.select(selection);
    if (range.firstRow == range.lastRow) Q_EMIT table.cellsToSee({-1, range.firstRow, -1, range.firstRow});
    // Both ends count: rows 3 to 5 make 3.
    Q_EMIT table.report(aboutSelectedRows(range.lastRow - range.firstRow + 1));
}

} // namespace lorimel
