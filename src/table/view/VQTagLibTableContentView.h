#pragma once

#include <QList>
#include <QTableView>
#include <functional>
#include <memory>

#include "cells/VQTagLibTableCellView.h"

class QMenu;

namespace lorimel {

class CellDrop;
class CellPool;

// The rows of a table on the screen: one record each, one field a column. It draws, and takes keys and mouse;
// what is shown and selected the table itself knows. Column 0 numbers the rows, the others are "regular".
class VQTagLibTableContentView : public QTableView {
    Q_OBJECT

  public:
    explicit VQTagLibTableContentView(Table& table, QWidget* parent = nullptr);
    ~VQTagLibTableContentView() override;
    void cleanup();

    // What the table view does for it.
    std::function<void()> deleteBlock;
    std::function<bool(QKeyEvent*)> keyHandlerBlock; // true: taken
    std::function<void()> mouseDownBlock;
    std::function<void(int column)> headerClickBlock; // a double click at the right edge of a column
    std::function<void()> cornerClickBlock;           // a click on the header of the row numbers
    std::function<void(const QPoint& globalPosition, int row, int column, bool inHeader)> contextMenuBlock;

    int numberOfRows() const;

    // ---- Columns, in display order

    const Columns& tableColumns() const;
    int numberOfColumns() const;
    int columnWithIdentifier(const QString& identifier) const; // -1 when it is not shown

    // ---- Indexes from outside are repaired, never reported as errors

    bool isRowIndexValid(int row) const;
    bool isColumnIndexValid(int column) const;
    bool isColumnIndexRegularValid(int column) const;
    int adjustRowIndex(int row) const;
    int adjustColumnIndex(int column, int minimum = 0) const;
    int adjustColumnIndexRegular(int column) const { return adjustColumnIndex(column, 1); }
    int numberOfRowsInScreen() const;
    void scrollRowToVisibleSafe(int row);
    bool scrollColumnToVisibleSafe(int column); // false: it is there already
    bool scrollColumnToVisibleSafeFromIndex(int fromIndex, int toIndex);

    // ---- Cells exist for what is on the screen only

    CellPool& cells() const;
    CellDrop& cellDrop() const;
    CellState stateOfCell(int row, int column) const;
    QRect cellRect(int row, int column) const; // in the viewport
    bool isCellVisibleAtRow(int row, int column) const;
    CellRange cellsOnScreen() const;
    void addActionsOfCell(QMenu* menu, int column, int row); // what it offers in a context menu

    // ---- Changing the selection. An open edit is committed first

    void selectCellAtRow(int row, int column, bool extendSelection);
    void selectFullRow(int row, bool extendSelection);
    void selectCellAndPreserveSelectionAtRow(int row, int column);
    void shiftSelectionByRows(int rows, int columns, bool extendSelection);

    // ---- Asking for it. Without a range the current cell is the selection

    CellRange getValidSelectedRange() const;
    bool hasSelection() const;
    bool isSingleSelection() const;

    // ---- The current cell

    int lastSelectedRowIndex() const;
    int lastSelectedColumnIndex() const;

    // ---- Editing. One cell of a table edits at a time

    void startEditing(const EditStart& start = {}); // the current cell, which comes into view
    void endEditing();                              // commits
    void discardEditing();                          // does not
    bool editingInProgress() const;
    CellEdit* openEdit() const; // null when there is none
    void makeFirstResponder();
    int keyDownPositions() const; // how far a held key moves at once

  protected:
    bool event(QEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void focusInEvent(QFocusEvent* event) override;
    void selectionChanged(const QItemSelection& selected, const QItemSelection& deselected) override;
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;
    bool focusNextPrevChild(bool next) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

  private:
    // What the table announces.
    void recordsHaveChanged(const RecordsChange& change);
    void columnsHaveChanged();
    void selectionHasChanged();
    void letInputMethodIn();

    void setupRows();
    void setupHeader();

    void changeSelection(const std::function<void(CellSelection&)>& change);
    void scrollIntoView(QScrollBar* bar, int start, int end, int room);

    void paintCells(QPainter& painter, const QRect& area);
    void refreshCells();

    void startEditingWithKey(const QKeyEvent& event, const EditStart& start);
    void editHasEnded(VQEditEnd reason, bool isCommitted);
    void moveToNextCell(bool forwards);
    void selectionWasDragged(Cell cell, bool isFromRowNumbers);

    struct Private;
    std::unique_ptr<Private> d;
};

} // namespace lorimel
