/*
 * Turns the static rows of the column table into column objects that are made once, on first use,
 * and shared by pointer. The lookups by field and by identifier are indexes over that one list, so
 * they hand out the same objects, and comparing pointers is enough to compare columns. The free
 * functions translate between lists of columns, fields, titles and identifiers. Those that filter
 * answer in default order, while the others keep the order they are given.
 */
#include "columns/VQTagLibTableColumn.h"

#include <QHash>
#include <array>

namespace lorimel {

VQTagLibTableColumn::VQTagLibTableColumn(const ColumnRow& row)
    : row(row),
      field(row.value.field),
      accessory(field ? findAccessoryRow(*field) : nullptr),
      title(QLatin1String(row.title)),
      m_identifier(QLatin1String(row.value.name)) {}

const std::vector<VQTagLibTableColumn>& VQTagLibTableColumn::all() {
    // Built in full and never freed: the indexes below and all Columns lists point into this
    // vector, so it must not grow or go away.
    static const auto* const columns = [] {
        const auto rows = allColumnRows();
        return new std::vector<VQTagLibTableColumn>(rows.begin(), rows.end());
    }();
    return *columns;
}

const VQTagLibTableColumn& VQTagLibTableColumn::rowNumbers() {
    static const auto* const column = new VQTagLibTableColumn(columnOfRowNumbers());
    return *column;
}

// The field needs a row in the table. One without a row leaves a null entry in the array, and that
// is dereferenced here.
const VQTagLibTableColumn& VQTagLibTableColumn::of(Field field) {
    static const auto* const columns = [] {
        auto* byField = new std::array<const VQTagLibTableColumn*, Field::count>{};
        for (const VQTagLibTableColumn& column : all())
            if (column.field) (*byField)[column.field->index()] = &column;
        return byField;
    }();
    return *(*columns)[field.index()];
}

// Null for an identifier that no column has, and for the column of row numbers, which is not among
// all().
const VQTagLibTableColumn* VQTagLibTableColumn::find(const QString& identifier) {
    static const auto* const columns = [] {
        auto* byIdentifier = new QHash<QString, const VQTagLibTableColumn*>;
        for (const VQTagLibTableColumn& column : all()) byIdentifier->insert(column.identifier(), &column);
        return byIdentifier;
    }();
    return columns->value(identifier);
}

QString VQTagLibTableColumn::textOf(const Song& song) const {
    return field ? song.text(*field) : song.fact(m_identifier).toString();
}

bool VQTagLibTableColumn::hasButton() const {
    return accessory;
}

bool VQTagLibTableColumn::completes() const {
    return row.is(ColumnRow::CompletesFromMenu) || row.kind == ColumnRow::Kind::Genre;
}

// With both flags set, right wins over centre.
Qt::Alignment VQTagLibTableColumn::textAlignment() const {
    if (row.is(ColumnRow::AlignRight)) return Qt::AlignRight;
    return row.is(ColumnRow::AlignCentre) ? Qt::AlignHCenter : Qt::AlignLeft;
}

SortDescriptor VQTagLibTableColumn::sortDescriptor() const {
    return {QLatin1String(row.sortKey), row.comparison, true};
}

Columns columnsPassing(const std::function<bool(const VQTagLibTableColumn&)>& test) {
    Columns columns;
    for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all())
        if (test(column)) columns.append(&column);
    return columns;
}

Columns columnsOf(const Fields& fields) {
    return columnsPassing(
        [&](const VQTagLibTableColumn& column) { return column.field && fields.contains(*column.field); });
}

// Columns that show a fact drop out, so columnsOf(fieldsOf(columns)) may be shorter than what went
// in.
Fields fieldsOf(const Columns& columns) {
    Fields fields;
    for (const VQTagLibTableColumn* column : columns)
        if (column->field) fields.insert(*column->field);
    return fields;
}

QStringList titlesOf(const Columns& columns) {
    QStringList titles;
    for (const VQTagLibTableColumn* column : columns) titles.append(column->title);
    return titles;
}

QStringList identifiersOf(const Columns& columns) {
    QStringList identifiers;
    for (const VQTagLibTableColumn* column : columns) identifiers.append(column->identifier());
    return identifiers;
}

// Keeps the order of the identifiers, and a repeated one gives its column twice.
Columns columnsNamed(const QStringList& identifiers) {
    Columns columns;
    for (const QString& identifier : identifiers)
        if (const VQTagLibTableColumn* column = VQTagLibTableColumn::find(identifier)) columns.append(column);
    return columns;
}

} // namespace lorimel
