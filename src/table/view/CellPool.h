#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "cells/VQTagLibTableCellView.h"

namespace lorimel {

// The cells of the rows on the screen. They live as long as their rows are there, and then wait for other
// rows of their column.
class CellPool {
  public:
    explicit CellPool(Table& table) : m_table(table) {}

    VQTagLibTableCellView* find(int row, int column) const; // null when it was never painted
    VQTagLibTableCellView& at(int row, int column);
    bool hasRowOf(const VQTagLibRecord& record) const;

    void refresh();                     // the values may be others
    void release();                     // the rows are others
    void keepRows(int first, int last); // alone are on the screen; -1: to the end
    void clear();                       // the cells were made to fit into another font

    std::function<std::unique_ptr<VQTagLibTableCellView>(const VQTagLibTableColumn&)> make =
        &VQTagLibTableCellView::make;

  private:
    using Row =
        std::vector<std::unique_ptr<VQTagLibTableCellView>>; // by column; those never painted are null
    void release(Row& row);

    Table& m_table;
    std::unordered_map<int, Row> m_rows;
    std::unordered_map<const VQTagLibTableColumn*, Row> m_unused;
};

} // namespace lorimel
