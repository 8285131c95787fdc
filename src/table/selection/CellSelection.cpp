/*
 * Keeps one rectangle and one current cell inside a table whose size comes from setSize(), with
 * column 0 left out of both. Both ways of selecting clamp what they are given before it is stored,
 * so range() can hand out the rectangle as it is, or the current cell when there is no rectangle
 * of several cells. While the table has no rows, or nothing but column 0, selecting does nothing.
 */
#include "selection/CellSelection.h"

#include <algorithm>

namespace lorimel {

namespace {

// One side of a rectangle grows or shrinks from the current cell towards the target; the other side stays.
void extend(int& first, int& last, int current, int target) {
    // The current cell tells which side moves. Rows 2 to 5 with current row 5 become 2 to 3 for
    // target 3, and 1 to 5 for target 1.
    if (target < current)
        (target < first ? first : last) = target;
    else if (target > current)
        (target > last ? last : first) = target;
}

// An empty span gives its low end.
int clamped(int value, int low, int high) {
    return value <= low ? low : std::min(value, high);
}

} // namespace

CellRange CellSelection::range() const {
    if (m_range.isValid() && !m_range.isSingle()) return m_range;
    if (!m_current.isValid()) return {};
    return {m_current.column, m_current.row, m_current.column, m_current.row};
}

void CellSelection::setSize(int rows, int columns) {
    m_rows = rows;
    m_columns = columns;
    if (!hasCells()) {
        m_range = {};
        m_current.row = -1; // rows that come back find the column
        return;
    }
    m_range.lastColumn = std::min(m_range.lastColumn, columns - 1);
    m_range.lastRow = std::min(m_range.lastRow, rows - 1);
    // Rows 5 to 7 in a table cut down to 4 rows would end at 3, before they begin, so nothing of
    // the rectangle is left.
    if (m_range.lastColumn < m_range.firstColumn || m_range.lastRow < m_range.firstRow) m_range = {};
    m_current.row = std::min(m_current.row, rows - 1);
    m_current.column = std::min(m_current.column, columns - 1);
}

void CellSelection::select(Cell cell, Mode mode) {
    if (!hasCells()) return;
    const bool isWholeRow = cell.column == 0;
    cell.row = clamped(cell.row, 0, m_rows - 1);
    // A row number names no field, so the current column stays, or becomes 1 if there was none.
    cell.column = clamped(isWholeRow ? m_current.column : cell.column, 1, m_columns - 1);

    if (mode == Extend && m_current.isValid()) {
        CellRange range = this->range();
        extend(range.firstRow, range.lastRow, m_current.row, cell.row);
        extend(range.firstColumn, range.lastColumn, m_current.column, cell.column);
        m_range = range;
    } else if (isWholeRow) {
        m_range.firstRow = m_range.lastRow = cell.row;
    } else if (!m_range.contains(cell) || (mode != Within && cell != m_current)) {
        m_range = {};
    }
    if (isWholeRow) {
        m_range.firstColumn = 1;
        m_range.lastColumn = m_columns - 1;
    }
    m_current = cell;
}

void CellSelection::select(CellRange range, Cell current) {
    if (!hasCells()) return;
    range.firstRow = clamped(range.firstRow, 0, m_rows - 1);
    range.lastRow = clamped(range.lastRow, range.firstRow, m_rows - 1);
    range.firstColumn = clamped(range.firstColumn, 1, m_columns - 1);
    range.lastColumn = clamped(range.lastColumn, range.firstColumn, m_columns - 1);
    m_range = range;
    m_current = {clamped(current.row, range.firstRow, range.lastRow),
                 clamped(current.column, range.firstColumn, range.lastColumn)};
}

void CellSelection::deselect() {
    m_range = {};
}

void CellSelection::clear() {
    m_range = {};
    m_current = {};
}

} // namespace lorimel
