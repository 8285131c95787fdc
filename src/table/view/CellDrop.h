#pragma once

#include <QMimeData>

#include "view/CellEditing.h"

namespace lorimel {

// What is dragged above a cell that has a use for it.
class CellDrop {
  public:
    CellDrop(const Table& table, CellPool& cells, const CellEditing& editing, const QTableView& view)
        : m_table(table), m_cells(cells), m_editing(editing), m_view(view) {}

    // The position is in the viewport. False: it is for the table.
    bool moveTo(const QPoint& position, const QMimeData& data);
    bool drop(const QPoint& position, const QMimeData& data);
    void leave();

    Cell target() const { return m_target; }

  private:
    bool isTakenBy(Cell cell, const QMimeData& data) const;

    const Table& m_table;
    CellPool& m_cells;
    const CellEditing& m_editing;
    const QTableView& m_view;
    Cell m_target;
};

} // namespace lorimel
