/*
 * Picks one cell out of those a command could not change and tells the reason there. take() keeps
 * the first refusal on the screen until the current cell comes; toldBy() or toldAs() then makes
 * the report.
 */
#include "commands/RefusedCell.h"

#include "commands/Reports.h"

using namespace Qt::StringLiterals;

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

Report RefusedCell::toldBy(Report report, int changed) const {
    if (!isFound()) return report;
    // The verb only enters titles and the summary, which are not taken over here, so it may be
    // empty.
    const Report refusal = toldAs({});
    report.where = refusal.where;
    report.boxText = refusal.message;
    if (changed) report.boxText += "\n\n"_L1 + report.message;
    report.record = refusal.record;
    report.column = refusal.column;
    return report;
}

Report RefusedCell::toldAs(const QString& verb) const {
    return aboutRefusedCell(cannot(verb, *m_column), m_table.records.objectAtIndexSafe(m_cell.row), *m_column,
                            m_reason);
}

} // namespace lorimel
