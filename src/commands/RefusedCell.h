#pragma once

#include <QString>

#include "records/VQTagLibTableCellIndexPath.h"

class VQTagLibTableCellView;
class VQTagLibTableContentView;

// Of all cells that refuse something one says so: the current cell, or else the first one on the screen.
class RefusedCell {
  public:
    explicit RefusedCell(VQTagLibTableContentView& view);

    int firstRow() const { return m_firstRow; } // of those on the screen
    int lastRow() const { return m_lastRow; }
    // Without a message the cell tells why it cannot be edited.
    void take(const QString& identifier, int row, const QString& message = {});

    VQTagLibTableCellView* cell() const; // null when no such cell is on the screen
    const QString& message() const { return m_message; }

  private:
    VQTagLibTableContentView& m_view;
    int m_firstRow, m_lastRow;
    VQTagLibTableCellIndexPath m_address;
    QString m_message;
};
