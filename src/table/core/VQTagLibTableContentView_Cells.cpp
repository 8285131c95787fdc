/*
 * Makes, paints, recycles and updates the views of single cells. Painting asks makeCellAtRow for
 * each cell, which fills d->rowViews, a map from row to one slot per column. After each paint,
 * rows that have left the screen are released and their views go back to their column's reuse
 * queue. Selection changes don't create views: they only update those already in the map, and a
 * new view gets its state from refreshState when it is made.
 */
#include <QHelpEvent>
#include <QToolTip>

#include "table/core/VQTagLibTableContentView_Private.h"

// Cell views live as long as their cells are on the screen. The one that is edited stays wherever it is.

VQTagLibTableCellView* VQTagLibTableContentView::cellAtRow(int row, int column) const {
    // A null result can mean that the row has no entry or that this slot hasn't been filled yet.
    const auto found = d->rowViews.find(row);
    if (found == d->rowViews.end() || column < 0 || column >= int(found->second.size())) return nullptr;
    return found->second[column].get();
}

VQTagLibTableCellView* VQTagLibTableContentView::makeCellAtRow(int row, int column) {
    if (VQTagLibTableCellView* existing = cellAtRow(row, column)) return existing;
    VQTagLibTableColumn* tableColumn = tableColumnAtIndexSafe(column);
    // Both checks come before d->rowViews[row], which would otherwise add an entry for a row that
    // doesn't exist.
    if (!tableColumn || !isRowIndexValid(row)) return nullptr;
    VQTagLibTableRowView& rowView = d->rowViews[row];
    // Slots of the other columns stay null until their own cells are asked for, so whoever walks a
    // row must test each one.
    rowView.resize(numberOfColumns());
    rowView[column] = tableColumn->cellViewForRow(row);
    VQTagLibTableCellView& cellView = *rowView[column];
    tableColumn->prepareCellView(cellView, row);
    cellView.refreshState();
    return &cellView;
}

void VQTagLibTableContentView::paintCell(QPainter& painter, const QRect& rect, int row, int column) {
    if (VQTagLibTableCellView* cellView = makeCellAtRow(row, column)) cellView->paint(painter, rect);
}

void VQTagLibTableContentView::paintEvent(QPaintEvent* event) {
    QTableView::paintEvent(event);
    // Runs after the base class has painted, when the scroll position and the cells on screen are
    // settled.
    releaseCellViewsOffScreen();
}

void VQTagLibTableContentView::releaseRowView(VQTagLibTableRowView& rowView) {
    for (auto& cellView : rowView) {
        if (!cellView) continue;
        // The column is read before cleanup and before the view is moved away. A view without a
        // column stays in its slot and is destroyed with the row.
        VQTagLibTableColumn* column = cellView->tableColumn();
        cellView->cleanup();
        if (column) column->reuseQueueAddCellView(std::move(cellView));
    }
}

void VQTagLibTableContentView::releaseCellViews() {
    // The map is emptied first, so anything that looks up a cell during the release finds none
    // instead of a half-released row.
    auto rowViews = std::exchange(d->rowViews, {});
    for (auto& [row, rowView] : rowViews) releaseRowView(rowView);
}

void VQTagLibTableContentView::releaseCellViewsOffScreen() {
    // rowAt gives -1 where there is no row. With 10 rows of 20 pixels in a viewport 400 high,
    // lastRow is -1, and each row from firstRow on counts as on screen.
    const int firstRow = rowAt(0), lastRow = rowAt(viewport()->height() - 1);
    const int editingRow = d->editingCellView ? d->editingCellView->row() : -1;
    for (auto it = d->rowViews.begin(); it != d->rowViews.end();) {
        const int row = it->first;
        const bool isOnScreen = row >= firstRow && (lastRow < 0 || row <= lastRow);
        if (isOnScreen || row == editingRow) {
            ++it;
            continue;
        }
        // Whoever reads a record's artwork may hold its file open.
        if (const VQTagLibRecordPtr record = d->records->objectAtIndexSafe(row)) record->unloadTag();
        releaseRowView(it->second);
        // erase returns the next entry, so only the branch that keeps a row advances the iterator.
        it = d->rowViews.erase(it);
    }
}

void VQTagLibTableContentView::reuseQueuePrepare(int count) {
    for (VQTagLibTableColumn* column : tableColumns()) column->reuseQueuePrepare(count);
}

// Each cell is looked up again just before its visit, so one released by an earlier visit is
// skipped. Rows added during the walk aren't visited. Setting stop ends the current row and keeps
// the remaining ones from starting.
void VQTagLibTableContentView::enumerateAvailableCellViews(
    const std::function<void(VQTagLibTableCellView&, int column, int row, bool& stop)>& visit) const {
    bool stop = false;
    QList<int> rows; // the visitor may make cells
    for (const auto& [row, rowView] : d->rowViews) rows.append(row);
    for (const int row : rows)
        for (int column = 0; column < numberOfColumns() && !stop; ++column)
            if (VQTagLibTableCellView* cellView = cellAtRow(row, column)) visit(*cellView, column, row, stop);
}

QRect VQTagLibTableContentView::cellRect(int row, int column) const {
    return {columnViewportPosition(column), rowViewportPosition(row), columnWidth(column), rowHeight(row)};
}

// The centre decides: a cell cut off at the edge still counts as visible while its middle shows.
bool VQTagLibTableContentView::isCellVisibleAtRow(int row, int column) const {
    return isRowIndexValid(row) && isColumnIndexValid(column) && isVisible() &&
           viewport()->rect().contains(cellRect(row, column).center());
}

bool VQTagLibTableContentView::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QTableView::viewportEvent(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    // Off the cells, rowAt or columnAt gives -1 and no view is found. The empty text then hides a
    // tooltip that is still showing.
    const VQTagLibTableCellView* cellView = cellAtRow(rowAt(help->pos().y()), columnAt(help->pos().x()));
    QToolTip::showText(help->globalPos(), cellView ? cellView->toolTip(help->pos()) : QString(), viewport());
    return true;
}

// ---- What the cells show of the selection
// ----------------------------------------------------------------------

void VQTagLibTableContentView::selectionUpdateCell(VQTagLibTableCellView& cellView, int column) {
    if (cellView.identifier().isEmpty() || column < 0) return;
    const int row = cellView.row();
    // The current cell is marked before the range is looked at, because it can lie outside the
    // selection. It is matched by identifier, not by column index.
    cellView.setLastSelected(d->currentCell && d->currentCell->isEqualToRow(row, cellView.identifier()));
    VQTagLibContentViewSelectedRange range;
    getValidSelectedRange(range);
    // An invalid range contains no cell, so having no selection also ends in this branch.
    if (!range.contains(row, column)) {
        cellView.setSelectedEdges(0);
        cellView.setSelected(false);
        return;
    }
    cellView.setSelected(true);
    // For rows 2 to 4 and columns 1 to 3, cell (2, 1) gets the left and top edges and (3, 2) gets
    // none. A single selected cell gets all four.
    cellView.setSelectedEdges((column == range.m_StartColumn ? VQTagLibTableCellView::LeftEdge : 0) |
                              (column == range.m_EndColumn ? VQTagLibTableCellView::RightEdge : 0) |
                              (row == range.m_StartRow ? VQTagLibTableCellView::TopEdge : 0) |
                              (row == range.m_EndRow ? VQTagLibTableCellView::BottomEdge : 0));
}

void VQTagLibTableContentView::selectionUpdateCells_AllVisible() {
    enumerateAvailableCellViews([this](VQTagLibTableCellView& cellView, int column, int, bool&) {
        selectionUpdateCell(cellView, column);
    });
    if (selectionChangedBlock) selectionChangedBlock();
}

// Rows of the previous range are visited too, or their cells would keep their marks. Going from
// rows 3–5 to rows 5–6 touches rows 3 to 6 and leaves the others as they are.
void VQTagLibTableContentView::selectionUpdateCells(const VQTagLibContentViewSelectedRange& range,
                                                    const VQTagLibContentViewSelectedRange& previous) {
    const auto isInRowsOf = [](const VQTagLibContentViewSelectedRange& r, int row) {
        return r.isValid() && row >= r.m_StartRow && row <= r.m_EndRow;
    };
    for (const auto& [row, rowView] : d->rowViews) {
        if (!isInRowsOf(range, row) && !isInRowsOf(previous, row)) continue;
        for (int column = 0; column < int(rowView.size()); ++column)
            if (rowView[column]) selectionUpdateCell(*rowView[column], column);
    }
    if (selectionChangedBlock) selectionChangedBlock();
}

void VQTagLibTableContentView::refreshAllCellViews() {
    enumerateAvailableCellViews(
        [](VQTagLibTableCellView& cellView, int, int, bool&) { cellView.refreshState(); });
}

void VQTagLibTableContentView::refreshTextCellViews() {
    enumerateAvailableCellViews([](VQTagLibTableCellView& cellView, int, int, bool&) {
        if (cellView.tableColumn() && cellView.tableColumn()->isText()) cellView.refreshState();
    });
}

void VQTagLibTableContentView::updateCellViewsState() {
    enumerateAvailableCellViews([this](VQTagLibTableCellView& cellView, int column, int row, bool&) {
        const VQTagLibRecordPtr record = cellView.objectValue();
        // The view's own flag is asked as well as the record's, so a view still flagged as
        // modified is refreshed even when its record no longer is.
        if (isCellSelectedAtRow(row, column) || (record && record->isModified()) || cellView.modified())
            cellView.refreshState();
    });
}
