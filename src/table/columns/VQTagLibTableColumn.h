#pragma once

#include <Qt>

#include "columns/ColumnTable.h"

namespace lorimel {

struct VQTagLibTableColumn;
using Columns = QList<const VQTagLibTableColumn*>;

// A column that the table can show. There is one of each for all tables.
struct VQTagLibTableColumn {
    explicit VQTagLibTableColumn(const ColumnRow& row);

    static const std::vector<VQTagLibTableColumn>& all(); // in their default order
    static const VQTagLibTableColumn& rowNumbers();       // always shown first, and none of them
    static const VQTagLibTableColumn& of(Field field);
    static const VQTagLibTableColumn* find(const QString& identifier); // as settings hold it

    const ColumnRow& row;
    const std::optional<Field> field; // none: it shows a fact, which nobody can edit
    const AccessoryRow* accessory;    // may be null
    QString title;

    const QString& identifier() const { return m_identifier; }
    QString textOf(const Song& song) const; // of a picture there is none
    bool isText() const { return row.kind != ColumnRow::Kind::Artwork; }
    bool isEditable() const { return field.has_value(); }
    bool isSearchable() const { return row.is(ColumnRow::Searchable); }
    bool isEditableText() const { return isEditable() && isSearchable(); }
    bool showsSound() const { return !isEditable() && row.category & AudioPropertiesCategory; }
    bool completes() const; // what is typed into its cells
    bool hasButton() const; // in its current cell
    Qt::Alignment textAlignment() const;
    SortDescriptor sortDescriptor() const;

  private:
    QString m_identifier;
};

// Of all columns, shown or not, in their default order.
Columns columnsPassing(const std::function<bool(const VQTagLibTableColumn& column)>& test);
Columns columnsOf(const Fields& fields);
Fields fieldsOf(const Columns& columns);
QStringList titlesOf(const Columns& columns);
QStringList identifiersOf(const Columns& columns);
Columns columnsNamed(const QStringList& identifiers); // those that are columns

} // namespace lorimel
