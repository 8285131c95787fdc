#pragma once

#include <QTableView>

#include "selection/CellSelection.h"

namespace lorimel {

// In the viewport, perhaps outside of what can be seen.
inline QRect rectOfCell(const QTableView& view, Cell cell) {
    return {view.columnViewportPosition(cell.column), view.rowViewportPosition(cell.row),
            view.columnWidth(cell.column), view.rowHeight(cell.row)};
}

inline Cell cellAt(const QTableView& view, const QPoint& position) {
    return {view.rowAt(position.y()), view.columnAt(position.x())};
}

} // namespace lorimel
