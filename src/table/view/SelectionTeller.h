#pragma once

#include <QAccessible>
#include <QItemSelection>

#include "commands/Table.h"
#include "view/VQTagLibTableModel.h"

class QTableView;

namespace lorimel {

// Tells Qt, and with it screen readers and input methods, what is selected in the table.
class SelectionTeller {
  public:
    SelectionTeller(const Table& table, VQTagLibTableModel& model, QTableView& view)
        : m_table(table), m_model(model), m_view(view) {}

    void tell() const;
    void hasChanged(const QItemSelection& selected, const QItemSelection& deselected) const;
    void tellOfCell(QAccessible::Event what, const QModelIndex& cell) const;

  private:
    const Table& m_table;
    VQTagLibTableModel& m_model;
    QTableView& m_view;
};

} // namespace lorimel
