/*
 * Holds what the cells of a table have in common: their place, their record, their display state
 * and their background. A cell gets its column, row and record from prepare(), reads its state in
 * refreshState(), and goes back to its initial state in cleanup(). The flag m_initialValueRead
 * links these steps: until the first refresh is through, no change asks for a repaint. The table
 * is reached through the column, so without a column there is no table either.
 */
#include "cells/VQTagLibTableCellView.h"

#include "cells/CellColors.h"
#include "cells/VQTagLibTableCellViewArtwork.h"
#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "cells/VQTagLibTableCellViewText.h"
#include "table/VQTagLibTableContentView.h"

namespace {

constexpr int outlineWidth = 2;

} // namespace

std::unique_ptr<VQTagLibTableCellView> VQTagLibTableCellView::make(VQTagLibTableColumn::CellKind kind) {
    switch (kind) {
        case VQTagLibTableColumn::CellKind::Artwork:
            return std::make_unique<VQTagLibTableCellViewArtwork>();
        case VQTagLibTableColumn::CellKind::TagFormat:
            return std::make_unique<VQTagLibTableCellViewTextTagFormat>();
        default:
            return std::make_unique<VQTagLibTableCellViewText>();
    }
}

VQTagLibTableCellView::VQTagLibTableCellView() = default;

VQTagLibTableCellView::~VQTagLibTableCellView() = default;

VQTagLibTableContentView* VQTagLibTableCellView::tableView() const {
    return m_tableColumn ? m_tableColumn->tableView() : nullptr;
}

// The result is a reference, so the empty identifier of a cell without a column has to be a static
// string.
const QString& VQTagLibTableCellView::identifier() const {
    static const QString none;
    return m_tableColumn ? m_tableColumn->identifier() : none;
}

// Needs a column, since the table is used unchecked; refreshState() and rect() test for the table
// first.
int VQTagLibTableCellView::columnIndex() const {
    return int(tableView()->tableColumns().indexOf(m_tableColumn));
}

void VQTagLibTableCellView::prepare(VQTagLibTableColumn* column, int row, const VQTagLibRecordPtr& record) {
    m_tableColumn = column;
    m_row = row;
    setObjectValue(record);
}

// Setting the same record again changes nothing and lets a running edit go on. For another record
// the edit is ended before m_record changes, because committing writes to objectValue().
void VQTagLibTableCellView::setObjectValue(const VQTagLibRecordPtr& record) {
    if (record == m_record) return;
    if (isEditing()) stopEditing(); // the edit belongs to the record before
    m_record = record;
}

// The column is let go only after the edit, the popover and the record, since tableView() and
// identifier() depend on it.
void VQTagLibTableCellView::cleanup() {
    unregisterAsCurrentEditCell();
    popoverCleanup();
    setObjectValue(nullptr);
    m_tableColumn = nullptr;
    m_row = -1;
    // With m_initialValueRead off, requestRedraw() does nothing. A subclass may therefore still
    // change its display after this call, although there is no table any more.
    m_initialValueRead = m_readOnly = m_modified = m_selected = m_lastSelected = false;
    m_selectedEdges = 0;
}

// By the time of the call the cell may be destroyed or may serve another row. The QPointer is null
// in the first case, and comparing column and record finds the second. The column is only
// compared, not used.
std::function<void()> VQTagLibTableCellView::forThisRecord(std::function<void()> call) {
    return [cell = QPointer(this), column = m_tableColumn, record = m_record, call = std::move(call)] {
        if (cell && cell->m_tableColumn == column && cell->m_record == record) call();
    };
}

// ---- State

void VQTagLibTableCellView::setSelected(bool selected) {
    if (std::exchange(m_selected, selected) != selected) requestRedraw();
}

void VQTagLibTableCellView::setLastSelected(bool lastSelected) {
    if (std::exchange(m_lastSelected, lastSelected) != lastSelected) requestRedraw();
}

void VQTagLibTableCellView::setSelectedEdges(int edges) {
    if (std::exchange(m_selectedEdges, edges) != edges) requestRedraw();
}

// A read-only column decides for all its records. Otherwise the record is asked for this one
// field, and a cell without a record counts as editable.
void VQTagLibTableCellView::updateReadOnlyStatus() {
    m_readOnly = m_tableColumn->readOnly || (m_record && !m_record->isEditable(identifier()));
}

// The read-only state comes first, because both the modified mark and updateContent() may depend
// on it. A read-only field is not shown as modified.
void VQTagLibTableCellView::refreshState() {
    VQTagLibTableContentView* view = tableView();
    if (!view) return;
    updateReadOnlyStatus();
    m_modified = !m_readOnly && m_record && m_record->isModified(identifier());
    updateContent();
    view->selectionUpdateCell(*this, columnIndex());
    // The flag is set last, so the first pass asks for no repaint and later ones do.
    if (m_initialValueRead) requestRedraw();
    m_initialValueRead = true;
}

QRect VQTagLibTableCellView::rect() const {
    const VQTagLibTableContentView* view = tableView();
    return view ? view->cellRect(m_row, columnIndex()) : QRect();
}

// A cell is made when it is painted, and needs no second time for its first values.
void VQTagLibTableCellView::requestRedraw() {
    if (m_initialValueRead) tableView()->viewport()->update(rect());
}

// ---- Painting

QColor VQTagLibTableCellView::backgroundColor() const {
    // The order is the precedence: the current cell hides the selection colour, and both hide the
    // modified mark. Only a cell with none of these shows the alternating row colours.
    const VQTagLibCellColors& colors = VQTagLibCellColors::of(tableView());
    if (m_lastSelected) return colors.currentCell;
    if (m_selected) return colors.selection;
    if (m_modified) return colors.modified;
    return m_row % 2 ? colors.oddRow : colors.evenRow;
}

void VQTagLibTableCellView::paintBackground(QPainter& painter, const QRect& rect) const {
    const int left = rect.left(), top = rect.top(), width = rect.width(), height = rect.height();
    const VQTagLibCellColors& colors = VQTagLibCellColors::of(tableView());
    painter.fillRect(rect, backgroundColor());
    // QRect::right() is the last column inside the cell. For a cell at 100 with a width of 50 the
    // grid line is at 149, and a right outline covers 148 and 149. The outline is painted after
    // the grid so that it lies on top.
    painter.fillRect(rect.right(), top, 1, height, colors.grid);
    painter.fillRect(left, rect.bottom(), width, 1, colors.grid);
    if (!m_selectedEdges) return;
    if (m_selectedEdges & LeftEdge) painter.fillRect(left, top, outlineWidth, height, colors.outline);
    if (m_selectedEdges & RightEdge)
        painter.fillRect(rect.right() - outlineWidth + 1, top, outlineWidth, height, colors.outline);
    if (m_selectedEdges & TopEdge) painter.fillRect(left, top, width, outlineWidth, colors.outline);
    if (m_selectedEdges & BottomEdge)
        painter.fillRect(left, rect.bottom() - outlineWidth + 1, width, outlineWidth, colors.outline);
}

void VQTagLibTableCellView::paint(QPainter& painter, const QRect& rect) {
    paintBackground(painter, rect);
}

// ---- What the subclasses add

QList<QAction*> VQTagLibTableCellView::contextMenuSpecialItemsTop(QObject*) {
    return {};
}

QList<QAction*> VQTagLibTableCellView::contextMenuSpecialItemsBottom(QObject*) {
    return {};
}

// False means that the click was not taken; a cell without elements of its own has nothing to take
// it for.
bool VQTagLibTableCellView::mousePress(const QPoint&, Qt::KeyboardModifiers) {
    return false;
}

QString VQTagLibTableCellView::toolTip(const QPoint&) const {
    return {};
}
