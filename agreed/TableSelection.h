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

inline const VQTagLibTableColumn* lastSelectedColumn(const VQTagLibTableView& view) {
    return view.table().columns.at(view.table().selection().current().column);
}

} // namespace lorimel
