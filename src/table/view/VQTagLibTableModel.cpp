#include "view/VQTagLibTableModel.h"

namespace lorimel {

// The cells on the screen read their records; this is for screen readers.
QVariant VQTagLibTableModel::data(const QModelIndex& index, int role) const {
    const VQTagLibTableColumn* column = m_columns.at(index.column());
    const VQTagLibRecordPtr record = m_records.objectAtIndexSafe(index.row());
    if (role != Qt::DisplayRole || !column || !record) return {};
    return index.column() == 0 ? QString::number(index.row() + 1) : record->textForKey(column->identifier());
}

QVariant VQTagLibTableModel::headerData(int section, Qt::Orientation orientation, int role) const {
    if (orientation != Qt::Horizontal) return {};
    if (role == Qt::TextAlignmentRole) return int(Qt::AlignLeft | Qt::AlignVCenter);
    const VQTagLibTableColumn* column = m_columns.at(section);
    return role == Qt::DisplayRole && column ? column->title : QVariant();
}

// A view takes the text of an input method only where something can be edited.
Qt::ItemFlags VQTagLibTableModel::flags(const QModelIndex& index) const {
    const VQTagLibTableColumn* column = m_columns.at(index.column());
    const Qt::ItemFlags flags = QAbstractTableModel::flags(index);
    return column && column->isEditable() ? flags | Qt::ItemIsEditable : flags;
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
