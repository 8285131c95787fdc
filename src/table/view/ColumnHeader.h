#pragma once

#include "commands/Table.h"

class QHeaderView;

namespace lorimel {

// Has the header above the rows show the columns of the table, and passes on what the user does to them. It
// never decides: a moved section goes back to its place, and the columns of the table change instead.
class ColumnHeader : public QObject {
    Q_OBJECT

  public:
    ColumnHeader(Table& table, QHeaderView& header);
    void showColumns();

  Q_SIGNALS:
    void columnsHaveMoved();
    void cornerClicked(); // above the row numbers
    void borderDoubleClicked(int column);
    void menuWanted(const QPoint& globalPosition, int column);

  private:
    void setup();
    void wasClicked(int column);
    void wasMoved(int fromIndex, int toIndex);
    void wasResized(int column, int width);
    void showWidth(const VQTagLibTableColumn& column);
    void showSortIndicator();

    Table& m_table;
    QHeaderView& m_header;
    bool m_isProgramSizing = false; // a width comes from the program, not from the user
};

} // namespace lorimel
