#pragma once

#include <QAbstractTableModel>

#include "columns/ColumnSet.h"
#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

// The arranged records and the shown columns as Qt's headers, scroll bars and screen readers want to see
// them. It keeps the counts that they were last told, and nothing else.
class VQTagLibTableModel : public QAbstractTableModel {
    Q_OBJECT

  public:
    VQTagLibTableModel(const VQTagLibRecordArrayController& records, const ColumnSet& columns,
                       QObject* parent)
        : QAbstractTableModel(parent), m_records(records), m_columns(columns) {}

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : m_rowCount; }
    int columnCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : m_columnCount;
    }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    QModelIndex index(int row, int column, const QModelIndex& parent = {}) const override;

    // What is heard of a cell beside its text; of one at a time.
    void describe(const QModelIndex& cell, const QString& description);

    // Tell the views what there is now.
    void rowsHaveChanged();
    void columnsHaveChanged();
    void valuesHaveChanged();

  private:
    const VQTagLibRecordArrayController& m_records;
    const ColumnSet& m_columns;
    int m_rowCount = 0, m_columnCount = 0;
    QPersistentModelIndex m_described;
    QString m_description;
};

} // namespace lorimel
