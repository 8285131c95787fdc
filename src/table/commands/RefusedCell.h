#pragma once

#include "commands/Report.h"
#include "commands/Table.h"

namespace lorimel {

// Of all cells that refuse something one says so: the current cell, or else the first one on the screen.
class RefusedCell {
  public:
    explicit RefusedCell(const Table& table);

    CellRange onScreen() const { return m_onScreen; } // others need not be told of
    void take(int row, const VQTagLibTableColumn& column, const QString& reason);

    bool isFound() const { return m_cell.isValid(); }
    Report toldBy(Report report, int changed) const; // at the cell, with what became of the others
    Report toldAs(const QString& verb) const;        // "Cannot clear Year."

  private:
    const Table& m_table;
    const CellRange m_onScreen;
    const Cell m_current;
    Cell m_cell;
    const VQTagLibTableColumn* m_column = nullptr;
    QString m_reason;
};

} // namespace lorimel
