#include "commands/RefusedCell.h"

#include "commands/Reports.h"

namespace lorimel {

RefusedCell::RefusedCell(const Table& table)
    : m_table(table),
      m_onScreen(table.cellsOnScreen ? table.cellsOnScreen() : CellRange()),
      m_current(table.selection().current()) {}

void RefusedCell::take(int row, const VQTagLibTableColumn& column, const QString& reason) {
    if (!m_onScreen.containsRow(row)) return;
    const Cell cell{row, m_table.columns.placeOf(column)};
    if (!m_onScreen.contains(cell) || (isFound() && cell != m_current)) return;
    m_cell = cell;
    m_column = &column;
    m_reason = reason;
}

Report RefusedCell::toldBy(Report report) const {
    if (!isFound()) return report;
    report.where = Report::AtCell;
    report.boxText = m_reason;
    report.record = m_table.records.objectAtIndexSafe(m_cell.row);
    report.column = m_column;
    return report;
}

Report RefusedCell::toldAs(const QString& verb) const {
    return aboutRefusedCell(cannot(verb, *m_column), m_table.records.objectAtIndexSafe(m_cell.row), *m_column,
                            m_reason);
}

} // namespace lorimel
