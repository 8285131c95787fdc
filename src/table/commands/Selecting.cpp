/*
 * Answers questions about the table's selection and changes it for the select commands. The
 * commands read the current range, stretch it to whole rows or columns with lastCell, hand it to
 * the table and then emit a report. Except when deselecting, they pass the current cell along
 * unchanged. selectedAmong turns the selection into the columns and rows that an operation should
 * work on.
 */
#include "commands/Selecting.h"

#include <algorithm>

#include "commands/Reports.h"

namespace lorimel {

bool hasSelection(const Table& table) {
    return !table.selection().isEmpty();
}

// Menus and the toolbar ask at each change of the selection: most often the first record answers.
bool hasEditableCells(const Table& table) {
    const CellRange range = table.selection().range();
    const auto columns = table.columns.displayed().mid(std::max(range.firstColumn, 0),
                                                       range.lastColumn - range.firstColumn + 1);
    // Columns are checked first because without an editable one no row can matter, and the loop
    // below could then run through the whole selection.
    if (std::ranges::none_of(columns, [](const auto* column) { return column->isEditable(); })) return false;
    for (int row = range.firstRow; row <= range.lastRow; ++row)
        if (table.records.objectAtIndexSafe(row)->isEditable()) return true;
    return false;
}

void selectAll(Table& table) {
    table.select(allCells, table.selection().current());
    Q_EMIT table.report(aboutSelectAll());
}

void deselectAll(Table& table) {
    CellSelection selection = table.selection();
    selection.deselect();
    table.select(selection);
    Q_EMIT table.report(aboutDeselectAll());
}

void selectColumns(Table& table) {
    const CellRange range = table.selection().range();
    table.select({range.firstColumn, 0, range.lastColumn, lastCell}, table.selection().current());
    Q_EMIT table.cellsToSee({range.firstColumn, -1, range.lastColumn, -1});
    Q_EMIT table.report(aboutSelectedColumns(titlesOf(table.selectedColumns())));
}

void selectRows(Table& table) {
    const CellRange range = table.selection().range();
    table.select({1, range.firstRow, lastCell, range.lastRow}, table.selection().current());
    if (range.firstRow == range.lastRow) Q_EMIT table.cellsToSee({-1, range.firstRow, -1, range.firstRow});
    Q_EMIT table.report(aboutSelectedRows(range.lastRow - range.firstRow + 1));
}

Columns selectedAmong(const Table& table, const Columns& columns, int& firstRow, int& lastRow,
                      bool takesAll) {
    // Only a single cell grows to the whole table. With 20 rows and one cell selected in row 4,
    // the rows are 0 to 19 if takesAll is set and 4 to 4 otherwise; a larger selection stays as it
    // is.
    const bool isForAll = takesAll && table.selection().isSingle();
    const CellRange range = table.selection().range();
    firstRow = isForAll ? 0 : std::max(range.firstRow, 0);
    lastRow = isForAll ? table.records.arrangedCount() - 1 : range.lastRow;
    Columns selected = isForAll ? table.columns.shown() : table.selectedColumns();
    selected.removeIf([&](const VQTagLibTableColumn* column) { return !columns.contains(column); });
    return selected;
}

} // namespace lorimel
