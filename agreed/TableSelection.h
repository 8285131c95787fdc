#pragma once

#include "view/VQTagLibTableView.h"

namespace lorimel {

// The selected cells of a table view by their places. All of it stands here, so that the tests of every room
// can use it.

inline void setupSelectionSafe(const VQTagLibTableView& view, int startRow, int endRow, int startColumn,
                               int endColumn, int activeRow, int activeColumn) {
    view.tableView()->endEditing();
    CellSelection selection = view.table().selection();
    selection.select({startColumn, startRow, endColumn, endRow}, {activeRow, activeColumn});
    view.table().select(selection);
}

inline const VQTagLibTableColumn* tableColumnAtIndexSafe(const VQTagLibTableView& view, int column) {
    return view.table().columns.at(column);
}

inline const VQTagLibTableColumn* lastSelectedColumn(const VQTagLibTableView& view) {
    return tableColumnAtIndexSafe(view, view.table().selection().current().column);
}

} // namespace lorimel
