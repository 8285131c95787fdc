#pragma once

#include <QAbstractTableModel>

#include "records/VQTagLibRecordArrayController.h"
#include "table/columns/VQTagLibTableColumn.h"

// The arranged records and the shown columns as Qt's header and scroll bars want to see them. It keeps the
// counts that they were last told, and nothing else.
class VQTagLibTableModel : public QAbstractTableModel {
    Q_OBJECT

  public:
    VQTagLibTableModel(VQTagLibRecordArrayController* records, QObject* parent)
        : QAbstractTableModel(parent), m_records(records) {}

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : m_rowCount; }
    int columnCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(m_columns.size());
    }
    QVariant data(const QModelIndex& index, int role) const override;
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override;

    // Tells the views how many rows there are now.
    void updateRowCount();

    // In display order.
    const QList<VQTagLibTableColumn*>& columns() const { return m_columns; }
    void appendColumn(VQTagLibTableColumn* column);
    void removeColumnAt(int index);
    void moveColumnTo(int fromIndex, int toIndex);

  private:
    VQTagLibRecordArrayController* m_records;
    QList<VQTagLibTableColumn*> m_columns;
    int m_rowCount = 0;
};
