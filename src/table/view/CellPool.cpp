/*
 * Hands out the cell views of a table by row and column. at() makes a view when a place is first
 * asked for, but takes a waiting one of the same column if there is any. m_rows owns the views in
 * use and m_unused those that wait, and releasing moves them from one to the other.
 */
#include "view/CellPool.h"

#include <algorithm>

namespace lorimel {

VQTagLibTableCellView* CellPool::find(int row, int column) const {
    const auto found = m_rows.find(row);
    if (found == m_rows.end() || column < 0 || column >= int(found->second.size())) return nullptr;
    return found->second[column].get();
}

VQTagLibTableCellView& CellPool::at(int row, int column) {
    Row& cells = m_rows[row];
    // New places are null until they are asked for. The column has to be one that the table
    // displays now.
    cells.resize(m_table.columns.count());
    std::unique_ptr<VQTagLibTableCellView>& cell = cells[column];
    if (!cell) {
        const VQTagLibTableColumn& tableColumn = *m_table.columns.at(column);
        Row& unused = m_unused[&tableColumn];
        // A new view goes through the waiting ones too, so both cases continue alike.
        if (unused.empty()) unused.push_back(make(tableColumn));
        cell = std::move(unused.back());
        unused.pop_back();
        cell->show(m_table, tableColumn, m_table.records.objectAtIndexSafe(row), row);
    }
    return *cell;
}

bool CellPool::hasRowOf(const VQTagLibRecord& record) const {
    return std::ranges::any_of(m_rows, [&](const auto& row) {
        return m_table.records.objectAtIndexSafe(row.first).get() == &record;
    });
}

void CellPool::refresh() {
    for (const auto& [row, cells] : m_rows)
        for (const auto& cell : cells)
            if (cell) cell->refresh();
}

void CellPool::release(Row& row) {
    for (auto& cell : row) {
        if (!cell) continue;
        cell->release();
        m_unused[&cell->tableColumn()].push_back(std::move(cell));
    }
}

void CellPool::release() {
    for (auto& [row, cells] : m_rows) release(cells);
    m_rows.clear();
}

void CellPool::keepRows(int first, int last) {
    for (auto it = m_rows.begin(); it != m_rows.end();) {
        const bool isOnScreen = it->first >= first && (last < 0 || it->first <= last);
        if (!isOnScreen) release(it->second);
        // An erased entry cannot be stepped on from, so erase() gives the next one.
        it = isOnScreen ? std::next(it) : m_rows.erase(it);
    }
}

void CellPool::clear() {
    m_rows.clear();
    m_unused.clear();
}

} // namespace lorimel
