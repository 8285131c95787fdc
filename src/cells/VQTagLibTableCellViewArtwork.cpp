/*
 * Paints the artwork cell and offers the actions on its picture. paint() asks the thumbnails in
 * the cell state for a strip and shows a loading text while there is none yet. edit() opens a
 * popover for an existing picture, or goes straight to choosing one. The context menu offers the
 * same choice, and the export as well.
 */
#include "cells/VQTagLibTableCellViewArtwork.h"

#include "cells/VQTagLibTableArtworkCache.h"
#include "cells/VQTagLibTableCellViewArtworkPopoverController.h"
#include "commands/Artwork.h"
#include "core/UsageEvents.h"

using namespace Qt::StringLiterals;

void VQTagLibTableCellViewArtwork::paint(QPainter& painter, const QRect& rect,
                                         const lorimel::CellState& state) {
    paintBackground(painter, rect, state);
    const auto [thumbnail, isLoading] =
        state.thumbnails.retrieveImage(objectValue(), painter.device()->devicePixelRatioF());
    if (isLoading) paintLoading(painter, rect, state);
    if (thumbnail.isNull()) return;
    // What is too large for the cell is cut off on all sides.
    const QSizeF size = thumbnail.deviceIndependentSize();
    // The 4 pixels leave a margin of at least 2 on each side. The target is in painter units and
    // the source in pixels of the pixmap: in a cell of 100x24, a strip of 240x40 pixels at ratio 2
    // is shown at 96x20, taken from the 192x40 pixels in its middle.
    const QSizeF shown = size.boundedTo(rect.size() - QSize(4, 4));
    QRectF target(QPointF(), shown), source(QPointF(), shown * thumbnail.devicePixelRatio());
    target.moveCenter(QRectF(rect).center());
    source.moveCenter(QRectF(thumbnail.rect()).center());
    painter.drawPixmap(target, thumbnail, source);
}

void VQTagLibTableCellViewArtwork::paintLoading(QPainter& painter, const QRect& rect,
                                                const lorimel::CellState& state) const {
    constexpr double size = 0.8;
    const QFont font = painter.font();
    QFont small = font;
    small.setPointSizeF(font.pointSizeF() * size);
    painter.setFont(small);
    // The current cell has a background of its own, so it keeps the normal text colour even when
    // selected.
    painter.setPen(state.isSelected && !state.isCurrent ? state.colors.selectedReadOnlyText
                                                        : state.colors.readOnlyText);
    painter.drawText(rect, Qt::AlignCenter, u"Loading..."_s);
    // Put back so that whatever this painter draws next is not in the small font.
    painter.setFont(font);
}

// A typed letter means nothing here.
std::unique_ptr<lorimel::CellEdit> VQTagLibTableCellViewArtwork::edit(const lorimel::Cells& cells,
                                                                      const lorimel::EditStart& start) const {
    if (!start.typed.isEmpty()) return nullptr;
    // Only the popover is an edit that stays open. Choosing a first picture leaves nothing open in
    // the cell, hence the null result.
    if (objectValue()->hasImage())
        return std::make_unique<VQTagLibTableCellViewArtworkPopoverController>(table(), objectValue(), cells);
    VQUsageEventRecord("ae_lr_cell_edit_image_replace");
    chooseArtwork(table(), objectValue(), cells);
    return nullptr;
}

QList<lorimel::CellAction> VQTagLibTableCellViewArtwork::contextMenuSpecialItemsTop() const {
    const bool hasImage = objectValue()->hasImage();
    // The actions keep the record itself, not the cell, so they apply to the song for which the
    // menu was made.
    const auto replace = [&table = table(), record = objectValue()](const lorimel::Cells& cells) {
        VQUsageEventRecord("ae_lr_cell_edit_image_replace");
        chooseArtwork(table, record, cells);
        return nullptr;
    };
    const auto save = [&table = table(), record = objectValue()](const lorimel::Cells&) {
        exportArtwork(table, record);
        return nullptr;
    };
    QList<lorimel::CellAction> actions = {{.title = hasImage ? u"Replace Artwork..."_s : u"Add Artwork..."_s,
                                           .run = replace,
                                           .isEnabled = !readOnly()}};
    // Exporting does not change the song, so it does not depend on readOnly().
    if (hasImage) actions.append({.title = u"Export Artwork..."_s, .run = save});
    return actions;
}
