/*
 * Paints the visible cells and tells which cells are on the screen and in what state. A paint
 * event goes area by area through paintCells, which takes each cell from the pool and hands it a
 * state made afresh from selection, edit and drop target. Since cells get their state at painting,
 * a change of selection needs a repaint to show.
 */
#include <QHelpEvent>
#include <QToolTip>

#include "appkit/Views.h"
#include "text/Phrases.h"
#include "view/VQTagLibTableContentView_Private.h"

using namespace Qt::StringLiterals;

namespace lorimel {

CellPool& VQTagLibTableContentView::cells() const {
    return d->cells;
}

CellDrop& VQTagLibTableContentView::cellDrop() const {
    return d->drop;
}

// Those whose centre can be seen.
CellRange VQTagLibTableContentView::cellsOnScreen() const {
    CellRange range;
    // The range stays as it was created, without any cell, while the view is hidden.
    if (!isVisible()) return range;
    const auto take = [](int& first, int& last, int place, int centre, int length) {
        // Places come in rising order: the first whose centre is inside sets both ends, later ones
        // move only the last.
        if (centre < 0 || centre >= length) return;
        if (first < 0) first = place;
        last = place;
    };
    const int height = viewport()->height(), width = viewport()->width();
    // rowAt gives -1 when there are no rows; the loop then starts at 0 and ends at once. It also
    // stops at the first row below the view.
    for (int row = std::max(rowAt(0), 0); row < numberOfRows() && rowViewportPosition(row) < height; ++row)
        take(range.firstRow, range.lastRow, row, cellRect(row, 0).center().y(), height);
    // Starts at 1, since the row numbers are not part of the range.
    for (int column = 1; column < numberOfColumns(); ++column)
        take(range.firstColumn, range.lastColumn, column, cellRect(0, column).center().x(), width);
    return range;
}

void VQTagLibTableContentView::refreshCells() {
    d->cells.refresh();
    viewport()->update();
}

// ---- Painting

// The cells cover their places, so that what the base class would draw for each cell can be left out.
void VQTagLibTableContentView::paintEvent(QPaintEvent* event) {
    QPainter painter(viewport());
    for (const QRect& area : event->region()) paintCells(painter, area);
    // The part covered by cells: 30 rows of 20 pixels, scrolled by 100, reach down to 500. The
    // rest must be filled here, because an opaque viewport is not erased beforehand.
    const QRect cells(0, 0, horizontalHeader()->length() - horizontalHeader()->offset(),
                      verticalHeader()->length() - verticalHeader()->offset());
    for (const QRect& beside : event->region() - cells) painter.fillRect(beside, palette().base());
    // The second number is -1 when the rows end above the lower edge.
    d->cells.keepRows(rowAt(0), rowAt(viewport()->height() - 1));
    // Shown only when files are hidden from view; a table that is really empty stays blank.
    if (const int hidden = d->records->unarrangedCount(); hidden > 0 && numberOfRows() == 0)
        painter.drawText(
            viewport()->rect(), Qt::AlignCenter,
            u"Nothing was found.\nPress “Done” to see the %1 again."_s.arg(countPhrase(hidden, u"file"_s)));
}

void VQTagLibTableContentView::paintCells(QPainter& painter, const QRect& area) {
    const int firstRow = rowAt(area.top()), lastRow = rowAt(area.bottom());
    // The area begins below the last row, where paintEvent fills the background.
    if (firstRow < 0) return;
    const auto isTouched = [&](int column) {
        const int left = columnViewportPosition(column);
        return left <= area.right() && left + columnWidth(column) > area.left();
    };
    for (int column = 0; column < numberOfColumns(); ++column) {
        if (!isTouched(column)) continue;
        // A last row of -1 means that the area reaches beyond the rows, so all the remaining ones
        // are painted.
        for (int row = firstRow; row <= (lastRow < 0 ? numberOfRows() - 1 : lastRow); ++row)
            d->cells.at(row, column).paint(painter, cellRect(row, column), stateOfCell(row, column));
    }
}

CellState VQTagLibTableContentView::stateOfCell(int row, int column) const {
    CellState state{.colors = CellColors::of(this), .thumbnails = *d->thumbnails};
    state.isCurrent = d->table.selection().current() == Cell{row, column};
    // isOf is false without an open edit, so edit() is not null in the second half. An editor that
    // leaves its cell uncovered does not count here.
    state.isEdited =
        d->editing.session.isOf(d->records->objectAtIndexSafe(row), tableColumns()[column]->identifier()) &&
        d->editing.session.edit()->coversCell();
    state.isDropTarget = d->drop.target() == Cell{row, column};
    const CellRange range = getValidSelectedRange();
    state.isSelected = range.contains({row, column});
    if (!state.isSelected) return state;
    // Only cells at the border of the range get edges, so that one frame surrounds it. A single
    // selected cell has all four.
    if (column == range.firstColumn) state.edges |= CellState::Left;
    if (column == range.lastColumn) state.edges |= CellState::Right;
    if (row == range.firstRow) state.edges |= CellState::Top;
    if (row == range.lastRow) state.edges |= CellState::Bottom;
    return state;
}

QRect VQTagLibTableContentView::cellRect(int row, int column) const {
    return rectOfCell(*this, {row, column});
}

bool VQTagLibTableContentView::isCellVisibleAtRow(int row, int column) const {
    // The validity checks come first, because the rectangle is worked out from the row and column.
    return isRowIndexValid(row) && isColumnIndexValid(column) && isVisible() &&
           viewport()->rect().contains(cellRect(row, column).center());
}

bool VQTagLibTableContentView::viewportEvent(QEvent* event) {
    if (event->type() != QEvent::ToolTip) return QTableView::viewportEvent(event);
    const auto* help = static_cast<QHelpEvent*>(event);
    const auto [row, column] = cellAt(*this, help->pos());
    QString tip;
    // The button in a cell goes before the cell's own tip.
    if (d->editing.isOnButton({row, column}, help->pos()))
        tip = QLatin1String(tableColumns()[column]->accessory->tooltip);
    else if (const VQTagLibTableCellView* cellView = d->cells.find(row, column))
        tip = plainToolTip(cellView->tip());
    // An empty text hides a tip that is still shown. With the rectangle given, Qt hides the tip
    // once the mouse leaves the cell.
    QToolTip::showText(help->globalPos(), tip, viewport(), cellRect(row, column));
    return true;
}

} // namespace lorimel
