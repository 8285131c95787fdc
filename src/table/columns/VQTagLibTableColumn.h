#pragma once

#include <Qt>

#include "columns/ColumnTable.h"

namespace lorimel {

// A column that the table can show. There is one of each for all tables.
struct VQTagLibTableColumn {
    explicit VQTagLibTableColumn(const ColumnRow& row);

    static const std::vector<VQTagLibTableColumn>& all(); // in their default order
    static const VQTagLibTableColumn& rowNumbers();       // always shown first, and none of them
    static const VQTagLibTableColumn* find(const QString& identifier);

    const ColumnRow& row;
    const AccessoryRow* accessory; // may be null
    QString title;
    bool readOnly;

    const QString& identifier() const { return m_identifier; } // the record key of the field
    bool isText() const { return row.kind != ColumnRow::Kind::Artwork; }
    bool isEditable() const { return !readOnly; }
    bool isSearchable() const { return row.is(ColumnRow::Searchable); }
    bool isEditableText() const { return isEditable() && isSearchable(); }
    bool showsSound() const { return readOnly && row.category & AudioPropertiesCategory; }
    bool completes() const; // what is typed into its cells
    bool hasButton() const; // in its current cell
    Qt::Alignment textAlignment() const;
    SortDescriptor sortDescriptor() const;

  private:
    QString m_identifier;
};

} // namespace lorimel
