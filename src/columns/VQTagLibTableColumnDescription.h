#pragma once

#include <memory>

#include "columns/VQTagLibTableColumn.h"

// The lasting side of a column: where it stands, how wide it is, whether it is shown, and what it is for.
class VQTagLibTableColumnDescription {
  public:
    VQTagLibTableColumnDescription(std::unique_ptr<VQTagLibTableColumn> column, bool searchable,
                                   bool defaultVisible, int indexDefault, unsigned category);

    VQTagLibTableColumn* column() const { return m_column.get(); }
    bool visible() const { return m_visible; }
    bool defaultVisible() const { return m_defaultVisible; }
    bool searchable() const { return m_searchable; }
    unsigned category() const { return m_category; }
    int index() const { return m_index; }
    int indexDefault() const { return m_indexDefault; }

    void load();
    void save(); // from what the table shows now; wrap many in a SettingsStore::Batch

  private:
    std::unique_ptr<VQTagLibTableColumn> m_column;
    bool m_searchable, m_defaultVisible, m_visible;
    int m_indexDefault, m_index;
    unsigned m_category;
};
