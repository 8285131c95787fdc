/*
 * Turns mouse positions into the cell that a drag has reached, and scrolls while the mouse is
 * outside the viewport. Mouse moves and timer ticks both end in reach, which emits only when the
 * cell is another one. Without a valid start cell moves are ignored, so begin has to come first
 * and end makes later moves harmless.
 */
#include "view/SelectionDrag.h"

#include <QScrollBar>
#include <QTableView>
#include <algorithm>

#include "view/CellPlaces.h"

namespace lorimel {

namespace {

// The farther outside, the faster: thousands of rows must be within reach.
void scrollBeyond(QScrollBar& bar, int position, int size) {
    const int beyond = position < 0 ? position : std::max(position - size, 0);
    // Inside the view nothing moves. 25 pixels beyond the edge give a step of 25 * (1 + 2) = 75,
    // and 5 pixels before the start give -5.
    bar.setValue(bar.value() + beyond * (1 + std::abs(beyond) / 10));
}

} // namespace

void SelectionDrag::begin(Cell cell) {
    // The start counts as reached, so a mouse that stays in its first cell emits nothing.
    m_start = m_reached = cell;
}

void SelectionDrag::end() {
    m_scrolling.stop();
    m_start = {};
}

void SelectionDrag::moveTo(const QPoint& position) {
    if (!m_start.isValid()) return;
    reach(position);
    if (m_view.viewport()->rect().contains(position))
        m_scrolling.stop();
    else if (!m_scrolling.isActive())
        m_scrolling.start(40, this);
}

void SelectionDrag::timerEvent(QTimerEvent*) {
    scrollBeyond(*m_view.verticalScrollBar(), m_position.y(), m_view.viewport()->height());
    scrollBeyond(*m_view.horizontalScrollBar(), m_position.x(), m_view.viewport()->width());
    // The rows have moved, so the same position may now be over another cell.
    reach(m_position);
}

void SelectionDrag::reach(const QPoint& position) {
    m_position = position;
    // The nearest cell, also for a mouse outside the table.
    const QSize size = m_view.viewport()->size();
    Cell cell = cellAt(m_view, {std::clamp(position.x(), 0, size.width() - 1),
                                std::clamp(position.y(), 0, size.height() - 1)});
    // Beside the cells the last row or column stands in, as when the table is shorter than its
    // view.
    if (cell.row < 0) cell.row = m_view.model()->rowCount() - 1;
    if (cell.column < 0) cell.column = m_view.model()->columnCount() - 1;
    if (cell == m_reached) return;
    m_reached = cell;
    Q_EMIT reached(cell, m_start.column == 0);
}

} // namespace lorimel
