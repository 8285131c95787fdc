/*
 * Turns the static rows of the column table into column objects and finds them by identifier.
 * all() builds the list on first use, and find() indexes that same list, so both give out the same
 * objects.
 */
#include "columns/VQTagLibTableColumn.h"

#include <QHash>

VQTagLibTableColumn::VQTagLibTableColumn(const VQTagLibTableColumnRow& row)
    : row(row),
      accessory(VQTagLibTableAccessoryRowFind(QLatin1String(row.identifier))),
      title(QLatin1String(row.title)),
      readOnly(row.is(VQTagLibTableColumnRow::ReadOnly)),
      m_identifier(QLatin1String(row.identifier)) {}

const std::vector<VQTagLibTableColumn>& VQTagLibTableColumn::all() {
    // Never deleted and never changed after it is built, so pointers to its elements, such as
    // those in find(), stay valid until the program ends.
    static const auto* const columns = [] {
        const auto rows = VQTagLibTableColumnRows();
        return new std::vector<VQTagLibTableColumn>(rows.begin(), rows.end());
    }();
    return *columns;
}

const VQTagLibTableColumn& VQTagLibTableColumn::rowNumbers() {
    static const auto* const column = new VQTagLibTableColumn(VQTagLibTableRowNumberColumn());
    return *column;
}

const VQTagLibTableColumn* VQTagLibTableColumn::find(const QString& identifier) {
    static const auto* const columns = [] {
        auto* byIdentifier = new QHash<QString, const VQTagLibTableColumn*>;
        for (const VQTagLibTableColumn& column : all()) byIdentifier->insert(column.identifier(), &column);
        return byIdentifier;
    }();
    // An unknown identifier gives null.
    return columns->value(identifier);
}

// Those without titles open an editor of their own; until there is one the value is edited in place.
bool VQTagLibTableColumn::hasButton() const {
    return accessory;
}

bool VQTagLibTableColumn::completes() const {
    return row.is(VQTagLibTableColumnRow::CompletesFromMenu) ||
           row.is(VQTagLibTableColumnRow::CompletesGenres);
}

Qt::Alignment VQTagLibTableColumn::textAlignment() const {
    // Right wins if a row has both flags.
    if (row.is(VQTagLibTableColumnRow::AlignRight)) return Qt::AlignRight;
    return row.is(VQTagLibTableColumnRow::AlignCentre) ? Qt::AlignHCenter : Qt::AlignLeft;
}

VQTagLibSortDescriptor VQTagLibTableColumn::sortDescriptor() const {
    return {QLatin1String(row.sortKey), row.comparison, true};
}
