#include "columns/VQTagLibTableColumn.h"

#include <algorithm>

#include "table/VQTagLibTableContentView.h"

VQTagLibTableColumn::VQTagLibTableColumn(const VQTagLibTableColumnRow& row)
    : row(row),
      accessory(VQTagLibTableAccessoryRowFind(QLatin1String(row.identifier))),
      title(QLatin1String(row.title)),
      readOnly(row.is(VQTagLibTableColumnRow::ReadOnly)),
      minWidth(row.minWidth),
      maxWidth(row.maxWidth),
      m_identifier(QLatin1String(row.identifier)),
      m_width(row.width) {}

// Those without titles open an editor of their own; until there is one the value is edited in place.
bool VQTagLibTableColumn::hasButton() const {
    return accessory && accessory->titles != VQTagLibTableAccessoryRow::Titles::None;
}

Qt::Alignment VQTagLibTableColumn::textAlignment() const {
    if (row.is(VQTagLibTableColumnRow::AlignRight)) return Qt::AlignRight;
    return row.is(VQTagLibTableColumnRow::AlignCentre) ? Qt::AlignHCenter : Qt::AlignLeft;
}

void VQTagLibTableColumn::setWidth(int width) {
    m_width = std::min(std::max(width, minWidth), maxWidth);
    if (m_tableView) m_tableView->columnWidthDidChange(*this);
}
