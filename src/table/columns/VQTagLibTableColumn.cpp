#include "columns/VQTagLibTableColumn.h"

#include <QHash>

namespace lorimel {

VQTagLibTableColumn::VQTagLibTableColumn(const ColumnRow& row)
    : row(row),
      accessory(findAccessoryRow(QLatin1String(row.identifier))),
      title(QLatin1String(row.title)),
      readOnly(row.is(ColumnRow::ReadOnly)),
      m_identifier(QLatin1String(row.identifier)) {}

const std::vector<VQTagLibTableColumn>& VQTagLibTableColumn::all() {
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

const VQTagLibTableColumn* VQTagLibTableColumn::find(const QString& identifier) {
    static const auto* const columns = [] {
        auto* byIdentifier = new QHash<QString, const VQTagLibTableColumn*>;
        for (const VQTagLibTableColumn& column : all()) byIdentifier->insert(column.identifier(), &column);
        return byIdentifier;
    }();
    return columns->value(identifier);
}

// Those without titles open an editor of their own; until there is one the value is edited in place.
bool VQTagLibTableColumn::hasButton() const {
    return accessory;
}

bool VQTagLibTableColumn::completes() const {
    return row.is(ColumnRow::CompletesFromMenu) || row.is(ColumnRow::CompletesGenres);
}

Qt::Alignment VQTagLibTableColumn::textAlignment() const {
    if (row.is(ColumnRow::AlignRight)) return Qt::AlignRight;
    return row.is(ColumnRow::AlignCentre) ? Qt::AlignHCenter : Qt::AlignLeft;
}

SortDescriptor VQTagLibTableColumn::sortDescriptor() const {
    return {QLatin1String(row.sortKey), row.comparison, true};
}

} // namespace lorimel
