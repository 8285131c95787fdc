/*
 * Presents the arranged records to Qt as a table of rows, columns and texts. The row count is a
 * cached number that changes only in updateRowCount, while cell texts are fetched from the records
 * controller at each request. A change in the number of arranged records therefore reaches the
 * views only after that call.
 */
#include "table/core/VQTagLibTableModel.h"

// Screen readers and the header ask here; the cells on the screen read their records.
QVariant VQTagLibTableModel::data(const QModelIndex& index, int role) const {
    if (role != Qt::DisplayRole || !index.isValid()) return {};
    const VQTagLibTableColumn* column = m_columns.value(index.column());
    return column ? m_records->valueAtIndexSafe(index.row(), column->identifier()) : QVariant();
}

QVariant VQTagLibTableModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation != Qt::Horizontal) return {};
    if (role == Qt::TextAlignmentRole) return int(Qt::AlignLeft | Qt::AlignVCenter);
    const VQTagLibTableColumn* column = m_columns.value(section);
    return role == Qt::DisplayRole && column ? column->title : QVariant();
}

// Growing from 3 records to 5 announces rows 3 to 4 as new, and shrinking back removes the same
// two. An equal count announces nothing, even if other records now stand in those rows.
void VQTagLibTableModel::updateRowCount() {
    const int count = m_records->arrangedCount();
    if (count > m_rowCount) {
        beginInsertRows({}, m_rowCount, count - 1);
        m_rowCount = count;
        endInsertRows();
    } else if (count < m_rowCount) {
        beginRemoveRows({}, count, m_rowCount - 1);
        m_rowCount = count;
        endRemoveRows();
    }
}

void VQTagLibTableModel::appendColumn(VQTagLibTableColumn* column) {
    beginInsertColumns({}, int(m_columns.size()), int(m_columns.size()));
    m_columns.append(column);
    endInsertColumns();
}

void VQTagLibTableModel::removeColumnAt(int index) {
    beginRemoveColumns({}, index, index);
    m_columns.removeAt(index);
    endRemoveColumns();
}

// The places stay, their columns change.
void VQTagLibTableModel::moveColumnTo(int fromIndex, int toIndex) {
    m_columns.move(fromIndex, toIndex);
    Q_EMIT headerDataChanged(Qt::Horizontal, std::min(fromIndex, toIndex), std::max(fromIndex, toIndex));
}
