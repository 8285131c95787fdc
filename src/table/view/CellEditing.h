#pragma once

#include "view/CellPool.h"
#include "view/EditSession.h"

class QAction;
class QMenu;
class QTableView;

namespace lorimel {

// Begins the edits of cells on the screen: by a key, by the button of a cell, and by what a cell offers in a
// menu.
class CellEditing : public QObject {
    Q_OBJECT

  public:
    CellEditing(Table& table, CellPool& cells, QTableView& view);

    EditSession session;
    bool isComposing = false; // an input method begins an edit

    void start(Cell cell, const EditStart& start);
    void place(); // the open edit, where its cell is by now

    bool isOnButton(Cell cell, const QPoint& position) const;
    void pressButton(Cell cell, const QString& typed = {});
    void addActions(QMenu* menu, Cell cell);

    // The selected cells of the column, or the cell alone when it lies beside the selection.
    Cells cellsOfColumn(Cell cell) const;

    void explainRenaming() const; // unless the current cell is no name

  private:
    void open(std::unique_ptr<CellEdit> edit, Cell cell, const QRect& anchor);
    void showButtonMenu(Cell cell, const QList<CellAction>& actions);
    QAction* makeItem(const CellAction& action, Cell cell, QObject* parent);
    void explainEditing(Cell cell) const;

    Table& m_table;
    CellPool& m_cells;
    QTableView& m_view;
};

} // namespace lorimel
