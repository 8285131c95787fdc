#pragma once

#include <QList>
#include <QSet>
#include <QTableView>
#include <functional>
#include <limits>
#include <memory>

#include "records/VQTagLibRecordArrayController.h"
#include "records/VQTagLibTableCellIndexPath.h"
#include "table/columns/VQTagLibTableColumn.h"

class QInputEvent;
class QKeyEvent;
class VQTagLibTableModel;

// "No index" has two meanings: -1 stands for the last column, this one for the first.
constexpr int VQNotFound = std::numeric_limits<int>::max();

// The selected cells: a rectangle with its ends included, or none.
struct VQTagLibContentViewSelectedRange {
    int m_StartColumn = -1, m_StartRow = -1, m_EndColumn = -1, m_EndRow = -1;

    bool isValid() const {
        return m_StartColumn >= 0 && m_StartRow >= 0 && m_EndColumn >= 0 && m_EndRow >= 0;
    }
    bool isSingle() const { return m_StartRow == m_EndRow && m_StartColumn == m_EndColumn; }
    bool contains(int row, int column) const {
        return isValid() && column >= m_StartColumn && column <= m_EndColumn && row >= m_StartRow &&
               row <= m_EndRow;
    }
    bool operator==(const VQTagLibContentViewSelectedRange&) const = default;
};

// The table itself: one record a row, one field a column, a rectangle of selected cells and, apart from it,
// one current cell. Column 0 is the row number "num"; the others are "regular" columns. The list of the shown
// columns is kept here; the header follows it.
class VQTagLibTableContentView : public QTableView {
    Q_OBJECT

  public:
    explicit VQTagLibTableContentView(VQTagLibRecordArrayController* records, QWidget* parent = nullptr);
    ~VQTagLibTableContentView() override;
    void cleanup();

    // What the table view does for it.
    std::function<void(QObject*sender)> deleteBlock, selectAllBlock, deselectAllBlock;
    std::function<bool(QKeyEvent*)> keyHandlerBlock; // true: taken
    std::function<void()> mouseDownBlock, selectionChangedBlock;
    std::function<void(int column)> headerClickBlock;   // a double click at the right edge of a column
    std::function<void()> cornerClickBlock;             // a click on the header of the row numbers
    std::function<void(int column)> columnResizedBlock; // by the user
    std::function<void(int fromIndex, int toIndex)> columnMovedBlock; // by the user
    std::function<void(const QList<VQTagLibSortDescriptor>&)> sortDescriptorsChangedBlock;
    std::function<void(const QPoint& globalPosition, int row, int column, bool inHeader)> contextMenuBlock;

    // Columns in display order.
    const QList<VQTagLibTableColumn*>& tableColumns() const;
    int numberOfRows() const;
    int numberOfColumns() const;
    void addTableColumn(VQTagLibTableColumn* column);
    void removeTableColumn(VQTagLibTableColumn* column);
    void moveColumn(int fromIndex, int toIndex);
    int columnWithIdentifier(const QString& identifier) const; // -1 when it is not shown
    VQTagLibTableColumn* tableColumnAtIndexSafe(int column) const;
    QStringList columnIdentifiers() const;
    QStringList columnIdentifiersText() const;
    QStringList selectedColumnIdentifiers() const;
    QStringList selectedColumnIdentifiersBlankingReadOnly() const;
    QStringList selectedEditableTextColumnIdentifiers() const;
    QStringList columnIdentifiersSelectedText() const;
    QList<VQTagLibSortDescriptor> sortDescriptors() const;
    void reloadData(); // the rows or columns have changed

    // Indexes from outside are repaired, never reported as errors.
    bool isRowIndexValid(int row) const;
    bool isColumnIndexValid(int column) const;
    bool isColumnIndexRegularValid(int column) const;
    int adjustRowIndex(int row, int minimum = 0) const;
    int adjustColumnIndex(int column, int minimum = 0) const;
    int adjustColumnIndexRegular(int column) const { return adjustColumnIndex(column, 1); }
    int numberOfRowsInScreen() const;
    bool scrollRowToVisibleSafe(int row);
    bool scrollColumnToVisibleSafe(int column);
    bool scrollColumnToVisibleSafeFromIndex(int fromIndex, int toIndex);

    // Cell views exist for what is on screen only.
    VQTagLibTableCellView* cellAtRow(int row, int column) const;
    VQTagLibTableCellView* makeCellAtRow(int row, int column);
    void paintCell(QPainter& painter, const QRect& rect, int row, int column);
    void enumerateAvailableCellViews(
        const std::function<void(VQTagLibTableCellView&, int column, int row, bool& stop)>& visit) const;
    void reuseQueuePrepare(int count);
    QRect cellRect(int row, int column) const; // in the viewport
    bool isCellVisibleAtRow(int row, int column) const;

    // Changing the selection.
    void selectCellAtRow(int row, int column, bool fullRow, bool extendSelection, bool scrollRow,
                         bool scrollColumn);
    void selectCellAtRow(int row, int column, bool extendSelection);
    void selectFullRow(int row, int column, bool extendSelection);
    void selectCellAndPreserveSelectionAtRow(int row, int column);
    void selectCellAtIndexPath(const VQTagLibTableCellIndexPath& address);
    void setupSelectionSafe(int startRow, int endRow, int startColumn, int endColumn, int activeRow,
                            int activeColumn);
    void selectRowsFromIndex(int fromIndex, int toIndex);
    void syncSelectionWithLastSelectedCellAndUpdate();
    void shiftSelectionByRows(int rows, int columns, bool extendSelection, bool moveLastSelectedCell = true);
    void selectAllCells(QObject* sender);
    void selectAllColumnCellsFromIndex(int fromIndex, int toIndex);
    void selectAllRowCellsFromIndex(int fromIndex, int toIndex);
    void deselectAll(QObject* sender);
    void deselectAllWithLeavingCurrentCell(QObject* sender);
    void deleteSelectedContent(QObject* sender);

    // Asking for it. Without a range the current cell is the selection.
    bool getValidSelectedRange(VQTagLibContentViewSelectedRange& range) const;
    const VQTagLibContentViewSelectedRange& selectedRange() const;
    bool hasSelection() const;
    bool isSingleSelection() const;
    bool isAllSelected() const;
    bool isCellSelectedAtRow(int row, int column) const;
    bool isCellSelectedAtRow(int row, const QString& identifier) const;
    int selectedStartRow() const;
    int selectedEndRow() const;
    int selectedStartColumn() const;
    int selectedEndColumn() const;
    void enumerateSelectedCells(const std::function<bool(int row, int column)>& visit) const;
    QList<int> selectedCellRowIndexes() const;
    QList<int> selectedCellRowIndexesForIdentifier(const QString& identifier) const;
    QList<int> selectedRangeRowIndexes() const;
    int numberOfSelectedRowsWithIdentifier(const QString& identifier) const;
    QStringList selectionIdentifiersWithStartRow(int& startRow, int& endRow, bool allIfSingleSelection) const;
    int currentRowShiftedTo(int delta) const;
    int currentColumnShiftedTo(int delta) const;
    int lastSelectedRowIndex() const;
    int lastSelectedColumnIndex() const;
    int lastSelectedRowIndexSafe() const;
    int lastSelectedColumnIndexSafe() const;
    QString lastSelectedColumnIdentifier() const;
    VQTagLibTableColumn* lastSelectedColumn() const;
    VQTagLibTableCellView* lastSelectedCell() const;
    VQTagLibTableCellView* selectedEditableCellWithColumn(int column, int row) const;

    // The current cell.
    std::optional<VQTagLibTableCellIndexPath> lastSelectedCellIndexPath() const;
    bool setLastSelectedCellIndexPathRow(int row, int column);
    bool setLastSelectedCellIndexPathRow(int row, const QString& identifier);
    void clearLastSelectedCellIndexPath();

    // Showing it.
    void selectionUpdateCell(VQTagLibTableCellView& cellView, int column);
    void selectionUpdateCells_AllVisible();
    void refreshAllCellViews();
    void refreshTextCellViews();
    void updateCellViewsState();

    // Runs a change of rows, columns or values so that afterwards the current cell is the same field of the
    // same record, wherever it now stands.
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

    // Editing.
    void startEditing(QInputEvent* event);
    void startEditingAtRow(int row, int column, QInputEvent* event);
    void endEditing();     // commits
    void discardEditing(); // does not
    bool editingInProgress() const;
    VQTagLibTableCellView* editingCellView() const;
    void setEditingCellView(VQTagLibTableCellView* cellView);
    void makeFirstResponder();
    void makeFirstResponderIfNeeded();
    int keyDownPositions() const; // how far a held key moves at once

  protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    bool viewportEvent(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void timerEvent(QTimerEvent* event) override;

  private:
    friend class VQTagLibTableColumn;
    void columnWidthDidChange(const VQTagLibTableColumn& column);

    void setupHeader();
    void headerWasClicked(int column);
    void showSortIndicator();
    void changeColumns(const std::function<void(VQTagLibTableModel&)>& change);

    bool needScrollColumnToVisible(int column) const;
    bool columnsFitOnScreen(int column1, int column2) const;

    bool storeCurrentCell(int row, int column);
    int currentRowOr(int row) const;
    void deselectAllNoUpdate();
    void selectionUpdateCells(const VQTagLibContentViewSelectedRange& range,
                              const VQTagLibContentViewSelectedRange& previous);
    void adjustColumnOfLastSelectedCell(int fromIndex, int toIndex);
    void restoreSelection(const std::function<void()>& operation, unsigned flags);
    void restoreSelectionOfColumns(const std::function<void()>& operation, unsigned flags);

    void releaseCellViews();
    void releaseCellViewsOffScreen();
    void releaseRowView(std::vector<std::unique_ptr<VQTagLibTableCellView>>& rowView);

    void keyDownHandleRegularKeys(QKeyEvent* event);
    void moveToNextCell(bool forwards);
    void dragTo(const QPoint& position);
    int rowAtPointIgnoreBounds(int y) const;
    int columnAtPointIgnoreBounds(int x) const;

    struct Private;
    std::unique_ptr<Private> d;
};
