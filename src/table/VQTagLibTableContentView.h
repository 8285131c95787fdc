#pragma once

#include <QList>
#include <QTableView>
#include <functional>
#include <limits>
#include <memory>

#include "cells/VQTagLibTableCellView.h"
#include "records/VQTagLibRecordArrayController.h"
#include "records/VQTagLibTableCellIndexPath.h"

class QInputEvent;
class QMenu;

// "No index" has two meanings: -1 stands for the last column, this one for the first.
constexpr int VQNotFound = std::numeric_limits<int>::max();

// The selected cells: a rectangle with its ends included, or none.
struct VQTagLibContentViewSelectedRange {
    int m_StartColumn = -1, m_StartRow = -1, m_EndColumn = -1, m_EndRow = -1;

    bool isValid() const {
        return m_StartColumn >= 0 && m_StartRow >= 0 && m_EndColumn >= 0 && m_EndRow >= 0;
    }
    bool isSingle() const { return m_StartRow == m_EndRow && m_StartColumn == m_EndColumn; }
    bool containsRow(int row) const { return isValid() && row >= m_StartRow && row <= m_EndRow; }
    bool containsColumn(int column) const {
        return isValid() && column >= m_StartColumn && column <= m_EndColumn;
    }
    bool contains(int row, int column) const { return containsRow(row) && containsColumn(column); }
    bool operator==(const VQTagLibContentViewSelectedRange&) const = default;
};

// The table itself: one record a row, one field a column, a rectangle of selected cells and, apart from it,
// one current cell. Column 0 is the row number "num"; the others are "regular" columns. The list of the shown
// columns is kept here; the header follows it.
class VQTagLibTableContentView : public QTableView {
    Q_OBJECT

  public:
    explicit VQTagLibTableContentView(lorimel::Table& table, QWidget* parent = nullptr);
    ~VQTagLibTableContentView() override;
    void cleanup();

    // What the table view does for it.
    std::function<void()> deleteBlock;
    std::function<bool(QKeyEvent*)> keyHandlerBlock; // true: taken
    std::function<void()> mouseDownBlock, selectionChangedBlock;
    std::function<void(int column)> headerClickBlock;   // a double click at the right edge of a column
    std::function<void()> cornerClickBlock;             // a click on the header of the row numbers
    std::function<void(int column)> columnResizedBlock; // by the user
    std::function<void(int fromIndex, int toIndex)> columnMovedBlock; // by the user
    std::function<void(const QList<VQTagLibSortDescriptor>&)> sortDescriptorsChangedBlock;
    std::function<void(const QPoint& globalPosition, int row, int column, bool inHeader)> contextMenuBlock;

    int numberOfRows() const;
    void reloadData(); // other rows may stand there now

    // ---- Columns, in display order

    const QList<VQTagLibTableColumn*>& tableColumns() const;
    int numberOfColumns() const;
    void addTableColumn(VQTagLibTableColumn* column);
    void removeTableColumn(VQTagLibTableColumn* column);
    void moveColumn(int fromIndex, int toIndex);
    // The header takes over several changes at once, when they are done.
    void changeColumnsTogether(const std::function<void()>& changes);

    int columnWithIdentifier(const QString& identifier) const; // -1 when it is not shown
    VQTagLibTableColumn* tableColumnAtIndexSafe(int column) const;
    QStringList columnIdentifiers() const;
    QStringList columnIdentifiersText() const;
    QStringList selectedColumnIdentifiers() const;
    QStringList selectedColumnIdentifiersBlankingReadOnly() const;
    QStringList columnIdentifiersSelectedText() const;
    QList<VQTagLibSortDescriptor> sortDescriptors() const;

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

    // ---- Cell views exist for what is on screen only

    VQTagLibTableCellView* cellAtRow(int row, int column) const;
    VQTagLibTableCellView* makeCellAtRow(int row, int column);
    std::function<std::unique_ptr<VQTagLibTableCellView>(const VQTagLibTableColumn&)> makeCellView;
    lorimel::CellState stateOfCell(int row, int column) const;
    QRect cellRect(int row, int column) const; // in the viewport
    bool isCellVisibleAtRow(int row, int column) const;
    void addActionsOfCell(QMenu* menu, int column, int row); // what it offers in a context menu

    // ---- Changing the selection. An open edit is committed first

    void selectCellAtRow(int row, int column, bool fullRow, bool extendSelection, bool scrollRow,
                         bool scrollColumn);
    void selectCellAtRow(int row, int column, bool extendSelection);
    void selectFullRow(int row, bool extendSelection);
    void selectCellAndPreserveSelectionAtRow(int row, int column);
    void selectCellAtIndexPath(const VQTagLibTableCellIndexPath& address);
    void setupSelectionSafe(int startRow, int endRow, int startColumn, int endColumn, int activeRow,
                            int activeColumn);
    void selectRowsFromIndex(int fromIndex, int toIndex);
    void syncSelectionWithLastSelectedCellAndUpdate();
    void shiftSelectionByRows(int rows, int columns, bool extendSelection, bool moveLastSelectedCell = true);
    void selectAllCells();
    void selectAllColumnCellsFromIndex(int fromIndex, int toIndex);
    void selectAllRowCellsFromIndex(int fromIndex, int toIndex);
    void deselectAll();
    void deselectAllWithLeavingCurrentCell();

    // ---- Asking for it. Without a range the current cell is the selection

    VQTagLibContentViewSelectedRange getValidSelectedRange() const;
    const VQTagLibContentViewSelectedRange& selectedRange() const;
    bool hasSelection() const;
    bool isSingleSelection() const;
    bool isAllSelected() const;
    bool isCellSelectedAtRow(int row, int column) const;
    int selectedStartRow() const;
    int selectedEndRow() const;
    int selectedStartColumn() const;
    int selectedEndColumn() const;
    QList<int> selectedCellRowIndexes() const;
    QList<int> selectedCellRowIndexesForIdentifier(const QString& identifier) const;
    int numberOfSelectedRowsWithIdentifier(const QString& identifier) const;
    QStringList selectionIdentifiersWithStartRow(int& startRow, int& endRow, bool allIfSingleSelection) const;

    // ---- The current cell

    std::optional<VQTagLibTableCellIndexPath> lastSelectedCellIndexPath() const;
    void setLastSelectedCellIndexPathRow(int row, int column);
    void clearLastSelectedCellIndexPath();
    int lastSelectedRowIndex() const;
    int lastSelectedColumnIndex() const;
    int lastSelectedRowIndexSafe() const;
    int lastSelectedColumnIndexSafe() const;
    QString lastSelectedColumnIdentifier() const;
    VQTagLibTableColumn* lastSelectedColumn() const;

    // Runs a change of rows, columns or values so that afterwards the current cell is the same field of the
    // same record, wherever it now stands. Within another such change it only runs.
    enum RestoreFlags : unsigned {
        KeepFirstResponder = 1,
        OnlyValuesChange = 2,
        DoNotScrollColumn = 4,
        DoNotScrollRow = 8,
        AnchorAtRangeStart = 16,
        KeepAllRowsSelected = 32,
        ColumnsChange = 64,
    };
    void performOperationAndRestoreSelection(const std::function<void()>& operation, unsigned flags = 0);

    // ---- Editing. One cell of a table edits at a time

    void startEditing(QInputEvent* event); // the current cell
    void startEditingAtRow(int row, int column, QInputEvent* event);
    void endEditing();     // commits
    void discardEditing(); // does not
    bool editingInProgress() const;
    lorimel::CellEdit* openEdit() const; // null when there is none
    void makeFirstResponder();
    int keyDownPositions() const; // how far a held key moves at once

  protected:
    bool event(QEvent* event) override;
    bool viewportEvent(QEvent* event) override;
    void changeEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void timerEvent(QTimerEvent* event) override;

  private:
    void setupRows();
    void setupHeader();
    void headerWasClicked(int column);
    void headerWasMoved(int fromIndex, int toIndex);
    void headerWasResized(int column, int width);
    void showSortIndicator();
    void showColumns();
    QList<VQTagLibTableColumn*> selectedColumns() const;
    void changeColumns(const std::function<void()>& change);
    friend class VQTagLibTableColumn;
    void columnWidthDidChange(const VQTagLibTableColumn& column);

    void scrollIntoView(QScrollBar* bar, int start, int end, int room);
    bool needScrollColumnToVisible(int column) const;
    bool columnsFitOnScreen(int column1, int column2) const;

    void selectionHasChanged();
    void adjustColumnOfLastSelectedCell(int fromIndex, int toIndex);
    void recordsHaveChanged(const lorimel::RecordsChange& change);
    void restoreSelection(const std::function<void()>& operation, unsigned flags);
    void followRecord(const VQTagLibRecordPtr& record, const VQTagLibTableCellIndexPath& before,
                      unsigned flags);
    void restoreSelectionOfColumns(const std::function<void()>& operation, unsigned flags);
    VQTagLibTableCellIndexPath findAnchor(unsigned flags);
    void clampSelectedRange();

    void paintCells(QPainter& painter, const QRect& area);
    void releaseCellViews();
    void releaseCellViewsOffScreen();
    void releaseRowView(std::vector<std::unique_ptr<VQTagLibTableCellView>>& rowView);
    void refreshCellViews();

    void startEditingWithKey(QKeyEvent* event);
    bool isOnButton(int row, int column, const QPoint& position) const;
    bool asksForButton(const VQTagLibTableCellView& cellView, int row, int column,
                       const QInputEvent* event) const;
    bool showIntroduction(int row, int column, const QInputEvent* event);
    lorimel::Cells cellsOfColumn(int row, int column) const;
    void pressButton(int row, int column);
    void showButtonMenu(int row, int column, const QList<lorimel::CellAction>& actions);
    QAction* makeItem(const lorimel::CellAction& action, int row, int column, QObject* parent);
    void open(std::unique_ptr<lorimel::CellEdit> edit, int row, int column, const QRect& anchor);
    void editHasEnded(VQEditEnd reason, bool isCommitted);
    void placeEdit();
    void moveToNextCell(bool forwards);
    void dragTo(const QPoint& position);

    struct Private;
    std::unique_ptr<Private> d;
};
