/*
 * Sifts refused cells as they are offered, keeping the address and message of at most one, and
 * makes its cell view only on request.
 */
#include "commands/RefusedCell.h"

#include "table/VQTagLibTableContentView.h"

RefusedCell::RefusedCell(VQTagLibTableContentView& view)
    : m_view(view), m_firstRow(view.rowAt(0)), m_lastRow(m_firstRow + view.numberOfRowsInScreen() + 1) {}

// Asked for every cell of a selection: rows elsewhere cost nothing.
void RefusedCell::take(const QString& identifier, int row, const QString& message) {
    if (row < m_firstRow || row > m_lastRow) return;
    const bool isCurrent =
        row == m_view.lastSelectedRowIndex() && identifier == m_view.lastSelectedColumnIdentifier();
    // Once a cell is kept, only the current cell may replace it.
    if (m_address.row >= 0 && !isCurrent) return;
    const int column = m_view.columnWithIdentifier(identifier);
    // Column 0 and identifiers without a column are passed over, as are cells scrolled out of
    // sight.
    if (column < 1 || !m_view.isCellVisibleAtRow(row, column)) return;
    m_address = {row, identifier, column};
    m_message = message;
}

VQTagLibTableCellView* RefusedCell::cell() const {
    return m_address.row < 0 ? nullptr : m_view.makeCellAtRow(m_address.row, m_address.column);
}
