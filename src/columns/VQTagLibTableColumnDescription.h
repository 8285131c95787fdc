#pragma once

#include <memory>

#include "columns/VQTagLibTableColumn.h"

enum VQTagLibTableColumnCategory : unsigned {
    MainCategory = 0x1,
    AudioPropertiesCategory = 0x2,
    FilePropertiesCategory = 0x4,
    ClassicalCategory = 0x8,
    PeopleCategory = 0x10,
    SortingCategory = 0x20,
    MoodCategory = 0x40,
    PodcastCategory = 0x80,
    CommerceCategory = 0x100,
    NetworkCategory = 0x200,
    MusicCategory = 0x400,
    ArtworkCategory = 0x800,
    ListedFirst = 0x1000, // stands first in the menus of its categories
};

QString VQTagLibTableColumnCategoryName(unsigned category);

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
