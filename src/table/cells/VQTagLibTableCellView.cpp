/*
 * Picks the kind of cell that suits a column and holds what the kinds have in common. make()
 * creates the cell, show() then binds it to a table, column, record and row, and refresh() derives
 * from these the two flags that editing and painting go by. A pooled cell goes through show()
 * again for another field; nothing that needs the record may be asked of it before the first
 * show() or after release(). The background is painted here in layers, and a kind with content of
 * its own, such as artwork, draws over it.
 */
#include "cells/VQTagLibTableCellView.h"

#include "cells/VQTagLibTableCellViewArtwork.h"
#include "cells/VQTagLibTableCellViewTextFile.h"
#include "cells/VQTagLibTableCellViewTextGenre.h"
#include "cells/VQTagLibTableCellViewTextMultiline.h"
#include "cells/VQTagLibTableCellViewTextTrackNumber.h"
#include "commands/Reports.h"

namespace lorimel {

namespace {

constexpr int outlineWidth = 2;
constexpr int buttonSize = 14, buttonMargin = 6;

} // namespace

std::unique_ptr<VQTagLibTableCellView> VQTagLibTableCellView::make(const VQTagLibTableColumn& column) {
    using Kind = ColumnRow::Kind;
    // A kind without a case here becomes a plain text cell.
    switch (column.row.kind) {
        case Kind::RowNumber:
            return std::make_unique<RowNumberCell>();
        case Kind::Artwork:
            return std::make_unique<VQTagLibTableCellViewArtwork>();
        case Kind::Genre:
            return std::make_unique<VQTagLibTableCellViewTextGenre>();
        case Kind::TrackNumber:
            return std::make_unique<VQTagLibTableCellViewTextTrackNumber>();
        case Kind::Multiline:
            return std::make_unique<VQTagLibTableCellViewTextMultiline>();
        case Kind::File:
            return std::make_unique<VQTagLibTableCellViewTextFile>();
        case Kind::TagFormat:
            return std::make_unique<VQTagLibTableCellViewTextTagFormat>();
        default:
            return std::make_unique<VQTagLibTableCellViewText>();
    }
}

void VQTagLibTableCellView::show(Table& table, const VQTagLibTableColumn& column,
                                 const VQTagLibRecordPtr& record, int row) {
    m_table = &table;
    m_column = &column;
    m_record = record;
    m_row = row;
    // This comes last: it is virtual and reads the column and the record that were set just above.
    refresh();
}

void VQTagLibTableCellView::refresh() {
    m_readOnly = !column().isEditable() || !m_record->isEditable(identifier());
    // A read-only cell never counts as modified, so it never gets that colour.
    m_modified = !m_readOnly && m_record->isModified(identifier());
}

std::unique_ptr<CellEdit> VQTagLibTableCellView::edit(const Cells&, const EditStart&) const {
    return nullptr;
}

// right() is the last pixel inside the cell, hence the + 1. In a cell at 0, 0 of 100 × 20 the
// button starts at 99 - 6 - 14 + 1 = 80 and 3 from the top, which leaves 6 pixels free at its
// right.
QRect VQTagLibTableCellView::buttonRect(const QRect& cell) {
    return {cell.right() - buttonMargin - buttonSize + 1, cell.top() + (cell.height() - buttonSize) / 2,
            buttonSize, buttonSize};
}

// ---- Why not

void VQTagLibTableCellView::showCannotEditMessage(const QString& verb, const QString& message) const {
    if (column().row.kind != ColumnRow::Kind::RowNumber) showRefusal(cannot(verb, column()), message);
}

void VQTagLibTableCellView::showRefusal(const QString& title, const QString& message) const {
    Q_EMIT table().report(aboutRefusedCell(title, m_record, column(), message));
}

// ---- Painting

void VQTagLibTableCellView::paintBackground(QPainter& painter, const QRect& rect,
                                            const CellState& state) const {
    const CellColors& colors = state.colors;
    const int left = rect.left(), top = rect.top(), width = rect.width(), height = rect.height();
    // The first that applies wins: a modified cell that is selected shows only the selection.
    painter.fillRect(rect, state.isCurrent    ? colors.currentCell
                           : state.isSelected ? colors.selection
                           : m_modified       ? colors.modified
                           : m_row % 2        ? colors.oddRow
                                              : colors.evenRow);
    painter.fillRect(rect.right(), top, 1, height, colors.grid);
    painter.fillRect(left, rect.bottom(), width, 1, colors.grid);
    // The outline comes after the grid, as both use the last pixels of the cell. The edges are
    // bits: 9 is Left and Bottom, and gives two strips.
    if (!state.edges) return;
    if (state.edges & CellState::Left) painter.fillRect(left, top, outlineWidth, height, colors.outline);
    if (state.edges & CellState::Right)
        painter.fillRect(rect.right() - outlineWidth + 1, top, outlineWidth, height, colors.outline);
    if (state.edges & CellState::Top) painter.fillRect(left, top, width, outlineWidth, colors.outline);
    if (state.edges & CellState::Bottom)
        painter.fillRect(left, rect.bottom() - outlineWidth + 1, width, outlineWidth, colors.outline);
}

void VQTagLibTableCellView::paint(QPainter& painter, const QRect& rect, const CellState& state) {
    paintBackground(painter, rect, state);
}

} // namespace lorimel
