/*
 * Makes, paints, updates and releases the cell views of the table. Views are kept by row and made
 * on demand, mostly while painting; at the end of each paint, rows that have left the screen give
 * their views back to the reuse queues of their columns. Changes of values or selection are passed
 * to the views that exist at that moment, while a view made later reads its values when it is
 * made. Code that merely asks for a view uses cellAtRow and has to expect null.
 */
#include <QHelpEvent>
#include <QToolTip>

#include "table/VQTagLibTableContentView_Private.h"

using Range = VQTagLibContentViewSelectedRange;

// Cell views live as long as their cells are on the screen. The one that is edited stays wherever it is.

VQTagLibTableCellView* VQTagLibTableContentView::cellAtRow(int row, int column) const {
    const auto found = d->rowViews.find(row);
    // The row may hold fewer places than there are columns now, as it gets its size in
    // makeCellAtRow. A place within it may also be empty, so null is a normal answer.
    if (found == d->rowViews.end() || column < 0 || column >= int(found->second.size())) return nullptr;
    return found->second[column].get();
}

VQTagLibTableCellView* VQTagLibTableContentView::makeCellAtRow(int row, int column) {
    // Checked before the row is looked up, because that lookup would add an entry for a row that
    // does not exist.
    if (!isRowIndexValid(row) || !isColumnIndexValid(column)) return nullptr;
    VQTagLibTableRowView& rowView = d->rowViews[row];
    // Fits a row that was made under another number of columns to the present one; new places
    // start out empty.
    rowView.resize(numberOfColumns());
    if (!rowView[column]) {
        VQTagLibTableColumn* tableColumn = tableColumns()[column];
        // The view is in its place before it is prepared and refreshed, so cellAtRow already finds
        // it during both calls.
        rowView[column] = tableColumn->cellViewForRow(row);
        tableColumn->prepareCellView(*rowView[column], row);
        rowView[column]->refreshState();
    }
    return rowView[column].get();
}

// The cells cover their places, so that what the base class would draw for each cell can be left out.
void VQTagLibTableContentView::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    for (const QRect& area : event->region()) paintCells(painter, area);
    // Where the cells end in the viewport: with columns 900 wide in all and scrolled by 200, they
    // reach to x = 700.
    const QRect cells(0, 0, horizontalHeader()->length() - horizontalHeader()->offset(),
                      verticalHeader()->length() - verticalHeader()->offset());
    // The base class does not paint here, so the area beside and below the cells has to be filled
    // as well.
    for (const QRect& beside : event->region() - cells) painter.fillRect(beside, palette().base());
    // Comes after the painting, when the rows now on screen have their views.
    releaseCellViewsOffScreen();
}

void VQTagLibTableContentView::paintCells(QPainter& painter, const QRect& area) {
    const int firstRow = rowAt(area.top()), lastRow = rowAt(area.bottom());
    // No row at the top of the area means that it lies wholly below the last one.
    if (firstRow < 0) return;
    const auto isTouched = [&](int column) {
        const int left = columnViewportPosition(column);
        // The right edge of a QRect belongs to it, but left plus width is already the next column.
        // A column at 100 with width 50 ends at 149, so an area that starts at 150 does not touch
        // it.
        return left <= area.right() && left + columnWidth(column) > area.left();
    };
    for (int column = 0; column < numberOfColumns(); ++column) {
        if (!isTouched(column)) continue;
        // An area that reaches below the last row has no row at its bottom: of 20 rows, one that
        // starts in row 17 then paints 17 to 19. Both indexes must stay in range, since the made
        // view is used without a check for null.
        for (int row = firstRow; row <= (lastRow < 0 ? numberOfRows() - 1 : lastRow); ++row)
            makeCellAtRow(row, column)->paint(painter, cellRect(row, column));
    }
}

// Hands each view over to its column, which owns it from then on, and leaves empty places behind.
// The columns must therefore still exist when their views are released.
void VQTagLibTableContentView::releaseRowView(VQTagLibTableRowView& rowView) {
    for (auto& cellView : rowView) {
        if (!cellView) continue;
        VQTagLibTableColumn* column = cellView->tableColumn();
        cellView->cleanup();
        column->reuseQueueAddCellView(std::move(cellView));
    }
}

void VQTagLibTableContentView::releaseCellViews() {
    // The map is emptied first, so that cellAtRow finds none of these views during the cleanup and
    // a cell made meanwhile cannot disturb the loop. The row being edited is not spared here.
    auto rowViews = std::exchange(d->rowViews, {});
    for (auto& [row, rowView] : rowViews) releaseRowView(rowView);
}

void VQTagLibTableContentView::releaseCellViewsOffScreen() {
    const int firstRow = rowAt(0), lastRow = rowAt(viewport()->height() - 1);
    const int editingRow = d->editingCellView ? d->editingCellView->row() : -1;
    for (auto it = d->rowViews.begin(); it != d->rowViews.end();) {
        const int row = it->first;
        // No last row means that the rows end above the bottom of the viewport. Only rows count:
        // views in columns scrolled out sideways stay while their row is shown.
        const bool isOnScreen = row >= firstRow && (lastRow < 0 || row <= lastRow);
        // The whole row of the edited cell stays, as rows are released as one. With rows 10 to 30
        // on screen and an edit in row 3, row 3 is kept and row 4 goes.
        if (isOnScreen || row == editingRow) {
            ++it;
        } else {
            releaseRowView(it->second);
            // Erasing yields the next entry, which is why the loop itself does not advance.
            it = d->rowViews.erase(it);
        }
    }
}

void VQTagLibTableContentView::reuseQueuePrepare(int count) {
    for (VQTagLibTableColumn* column : tableColumns()) column->reuseQueuePrepare(count);
}

void VQTagLibTableContentView::enumerateAvailableCellViews(
    const std::function<void(VQTagLibTableCellView&, int column, int row)>& visit) const {
    QList<int> rows; // the visitor may make cells
    for (const auto& [row, rowView] : d->rowViews) rows.append(row);
    // Each view is looked up anew, so one that an earlier visit has released is passed over.
    for (const int row : rows)
        for (int column = 0; column < numberOfColumns(); ++column)
            if (VQTagLibTableCellView* cellView = cellAtRow(row, column)) visit(*cellView, column, row);
}

QRect VQTagLibTableContentView::cellRect(int row, int column) const {
    return {columnViewportPosition(column), rowViewportPosition(row), columnWidth(column), rowHeight(row)};
}

bool VQTagLibTableContentView::isCellVisibleAtRow(int row, int column) const {
    // The middle of the cell decides: one that is 100 wide counts with 40 of it cut off at the
    // left, but not with 60.
    return isRowIndexValid(row) && isColumnIndexValid(column) && isVisible() &&
           viewport()->rect().contains(cellRect(row, column).center());
}

bool VQTagLibTableContentView::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QTableView::viewportEvent(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    // Asks for an existing view and makes none. An empty text hides a tip that is still showing.
    const VQTagLibTableCellView* cellView = cellAtRow(rowAt(help->pos().y()), columnAt(help->pos().x()));
    QToolTip::showText(help->globalPos(), cellView ? cellView->toolTip(help->pos()) : QString(), viewport());
    return true;
}

// ---- What the cells show of their values

void VQTagLibTableContentView::refreshAllCellViews() {
    // Views made later need no such call, since makeCellAtRow refreshes them.
    enumerateAvailableCellViews([](VQTagLibTableCellView& cellView, int, int) { cellView.refreshState(); });
}

// ---- What they show of the selection

void VQTagLibTableContentView::selectionUpdateCell(VQTagLibTableCellView& cellView, int column) {
    if (column < 0) return;
    const int row = cellView.row();
    // The current cell is known by row and column identifier, not by column index, and is marked
    // apart from the range.
    cellView.setLastSelected(d->currentCell && d->currentCell->isEqualToRow(row, cellView.identifier()));
    const Range range = getValidSelectedRange();
    const bool isSelected = range.contains(row, column);
    cellView.setSelected(isSelected);
    // Each cell draws just its share of the outline. With rows 5 to 6 and columns 2 to 4 selected,
    // row 5 in column 2 gets left and top, row 6 in column 3 only bottom; a single cell gets all
    // four.
    int edges = 0;
    if (isSelected && column == range.m_StartColumn) edges |= VQTagLibTableCellView::LeftEdge;
    if (isSelected && column == range.m_EndColumn) edges |= VQTagLibTableCellView::RightEdge;
    if (isSelected && row == range.m_StartRow) edges |= VQTagLibTableCellView::TopEdge;
    if (isSelected && row == range.m_EndRow) edges |= VQTagLibTableCellView::BottomEdge;
    cellView.setSelectedEdges(edges);
}

void VQTagLibTableContentView::selectionUpdateCells_AllVisible() {
    enumerateAvailableCellViews(
        [this](VQTagLibTableCellView& cellView, int column, int) { selectionUpdateCell(cellView, column); });
    // Reported once after all cells, and even if no cell view exists.
    if (selectionChangedBlock) selectionChangedBlock();
}

void VQTagLibTableContentView::selectionUpdateCells(const Range& range, const Range& previous) {
    enumerateAvailableCellViews([&](VQTagLibTableCellView& cellView, int column, int row) {
        // Rows of the previous range are included so that they lose their marks: going from rows 2
        // to 4 to rows 4 to 6 updates 2 to 6. An invalid range contains no row and adds nothing.
        if (range.containsRow(row) || previous.containsRow(row)) selectionUpdateCell(cellView, column);
    });
    if (selectionChangedBlock) selectionChangedBlock();
}
