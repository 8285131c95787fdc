#include "view/VQTagLibTableModel.h"

namespace lorimel {

// The cells on the screen read their records; this is for screen readers.
QVariant VQTagLibTableModel::data(const QModelIndex& index, int role) const {
    const VQTagLibTableColumn* column = m_columns.at(index.column());
    const VQTagLibRecordPtr record = m_records.objectAtIndexSafe(index.row());
    if (role == Qt::AccessibleDescriptionRole && index == m_described) return m_description;
    if (role != Qt::DisplayRole || !column || !record) return {};
    return index.column() == 0 ? QString::number(index.row() + 1) : record->textForKey(column->identifier());
}

QVariant VQTagLibTableModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation != Qt::Horizontal) return {};
    if (role == Qt::TextAlignmentRole) return int(Qt::AlignLeft | Qt::AlignVCenter);
    const VQTagLibTableColumn* column = m_columns.at(section);
    return role == Qt::DisplayRole && column ? column->title : QVariant();
}

// Row numbers have no part in a selection: a row is selected without them. A view takes the text of an input
// method only where something can be edited.
Qt::ItemFlags VQTagLibTableModel::flags(const QModelIndex& index) const {
    const Qt::ItemFlags flags = QAbstractTableModel::flags(index);
    if (index.column() == 0) return flags & ~Qt::ItemIsSelectable;
    const VQTagLibTableColumn* column = m_columns.at(index.column());
    const VQTagLibRecordPtr record = m_records.objectAtIndexSafe(index.row());
    const bool isEditable =
        column && record && column->isEditable() && record->isEditable(column->identifier());
    return isEditable ? flags | Qt::ItemIsEditable : flags;
}

// Who asks for the header of a column asks its first cell, also when a filter shows none.
QModelIndex VQTagLibTableModel::index(int row, int column, const QModelIndex& parent) const {
    const bool isForHeader = row == 0 && m_rowCount == 0 && column >= 0 && column < m_columnCount;
    return isForHeader ? createIndex(row, column) : QAbstractTableModel::index(row, column, parent);
}

void VQTagLibTableModel::describe(const QModelIndex& cell, const QString& description) {
    m_described = cell;
    m_description = description;
}

void VQTagLibTableModel::rowsHaveChanged() {
    const int count = m_records.arrangedCount();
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

void VQTagLibTableModel::valuesHaveChanged() {
    if (m_rowCount > 0 && m_columnCount > 0)
        Q_EMIT dataChanged(index(0, 0), index(m_rowCount - 1, m_columnCount - 1));
}

void VQTagLibTableModel::columnsHaveChanged() {
    const int count = m_columns.count();
    if (count > m_columnCount) {
        beginInsertColumns({}, m_columnCount, count - 1);
        m_columnCount = count;
        endInsertColumns();
    } else if (count < m_columnCount) {
        beginRemoveColumns({}, count, m_columnCount - 1);
        m_columnCount = count;
        endRemoveColumns();
    }
    if (count > 0) Q_EMIT headerDataChanged(Qt::Horizontal, 0, count - 1);
}

} // namespace lorimel
