#pragma once

#include "columns/ColumnTable.h"

class VQTagLibTableContentView;

// One column of the table, shown or hidden.
class VQTagLibTableColumn {
  public:
    explicit VQTagLibTableColumn(const VQTagLibTableColumnRow& row);

    const VQTagLibTableColumnRow& row;
    const VQTagLibTableAccessoryRow* const accessory; // may be null
    const QString title;
    const bool readOnly;
    const int minWidth, maxWidth;

    const QString& identifier() const { return m_identifier; } // the record key of the field
    bool isText() const { return row.kind != VQTagLibTableColumnRow::Kind::Artwork; }
    bool hasButton() const; // in its current cell
    Qt::Alignment textAlignment() const;
    VQTagLibSortDescriptor sortDescriptor() const {
        return {QLatin1String(row.sortKey), row.comparison, true};
    }

    int width() const { return m_width; }
    void setWidth(
        int width); // within the limits; the header follows, and does not take it for the user's doing

    VQTagLibTableContentView* tableView() const { return m_tableView; }
    void setTableView(VQTagLibTableContentView* view) { m_tableView = view; }

  private:
    QString m_identifier;
    int m_width;
    VQTagLibTableContentView* m_tableView = nullptr;
};
