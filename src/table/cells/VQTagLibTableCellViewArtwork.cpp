/*
 * Shows a song's artwork in a table cell and starts what can be done with it: looking at it,
 * replacing, exporting or dropping another. Painting asks the thumbnail cache each time and draws
 * what it gets, in layers from the background up to the mark of a drop. The other methods only
 * start work that the artwork commands or the popover carry out, and the cell keeps no state
 * beyond that of its base class.
 */
#include "cells/VQTagLibTableCellViewArtwork.h"

#include "appinfo/UsageEvents.h"
#include "appkit/MediaPasteboard.h"
#include "cells/VQTagLibTableArtworkCache.h"
#include "cells/VQTagLibTableCellViewArtworkPopoverController.h"
#include "commands/Artwork.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// Beside the picture the cell shows whether it is selected and edited, as any other.
void VQTagLibTableCellViewArtwork::paint(QPainter& painter, const QRect& rect, const CellState& state) {
    constexpr QMargins frame(12, 3, 12, 3);
    paintBackground(painter, rect, state);
    const auto [thumbnail, isLoading] =
        state.thumbnails.retrieveImage(objectValue(), painter.device()->devicePixelRatioF());
    if (isLoading) paintLoading(painter, rect, state);
    if (!thumbnail.isNull()) {
        // What is too large for the cell is cut off on all sides.
        const QSizeF size = thumbnail.deviceIndependentSize();
        // Width and height are limited separately, so the picture is cropped and not scaled. A
        // thumbnail of 200 × 200 in a cell of 124 × 26 has 100 × 20 to fill. The source counts in
        // pixels of the pixmap: at a ratio of 2 it is 200 × 40 out of 400 × 400, starting at 100,
        // 180.
        const QSizeF shown = size.boundedTo(rect.marginsRemoved(frame).size());
        QRectF target(QPointF(), shown), source(QPointF(), shown * thumbnail.devicePixelRatio());
        target.moveCenter(QRectF(rect).center());
        source.moveCenter(QRectF(thumbnail.rect()).center());
        painter.drawPixmap(target, thumbnail, source);
    }
    // Last, so that the veil lies over the picture.
    if (state.isDropTarget) paintDropTarget(painter, rect, state);
}

void VQTagLibTableCellViewArtwork::paintDropTarget(QPainter& painter, const QRect& rect,
                                                   const CellState& state) const {
    QColor veil = state.colors.selection;
    veil.setAlphaF(0.5F);
    painter.fillRect(rect, veil);
    painter.setPen(QPen(state.colors.selection, 2));
    // The pen is 2 wide and centred on its line, so one pixel inwards keeps all of it in the cell.
    painter.drawRect(rect.adjusted(1, 1, -1, -1));
}

void VQTagLibTableCellViewArtwork::paintLoading(QPainter& painter, const QRect& rect,
                                                const CellState& state) const {
    constexpr double size = 0.8;
    // The painter is the caller's, so its font is put back at the end.
    const QFont font = painter.font();
    QFont small = font;
    small.setPointSizeF(font.pointSizeF() * size);
    painter.setFont(small);
    painter.setPen(state.isSelected && !state.isCurrent ? state.colors.selectedReadOnlyText
                                                        : state.colors.readOnlyText);
    painter.drawText(rect, Qt::AlignCenter, u"Loading..."_s);
    painter.setFont(font);
}

// What is typed means nothing here: a file panel would come as a surprise.
std::unique_ptr<CellEdit> VQTagLibTableCellViewArtwork::edit(const Cells& cells,
                                                             const EditStart& start) const {
    if (!start.typed.isEmpty()) return nullptr;
    // Only a picture that exists gets a popover. Otherwise the choice of a new one starts at once,
    // and null says that no edit stays open.
    if (objectValue()->hasImage())
        return std::make_unique<VQTagLibTableCellViewArtworkPopoverController>(table(), objectValue(), cells);
    VQUsageEventRecord("ae_lr_cell_edit_image_replace");
    chooseArtwork(table(), objectValue(), cells);
    return nullptr;
}

// Several songs are meant for the table, wherever they are dropped.
bool VQTagLibTableCellViewArtwork::takesDrop(const QMimeData& data) const {
    // A single media path may come with the image; with two or more the cell declines.
    return VQTagLibPasteboardImageHas(&data) && VQTagLibPasteboardMediaPathGet(&data, 2).size() < 2;
}

void VQTagLibTableCellViewArtwork::drop(const QMimeData& data, const Cells& cells) const {
    VQUsageEventRecord("ae_lr_cell_edit_image_dragdrop");
    loadArtwork(table(), cells, VQTagLibPasteboardImageGet(&data));
}

QList<CellAction> VQTagLibTableCellViewArtwork::contextMenuSpecialItemsTop() const {
    const bool hasImage = objectValue()->hasImage();
    // Both actions hold the record itself and not the cell, which may show another one by the time
    // they run.
    const auto replace = [&table = table(), record = objectValue()](const Cells& cells) {
        VQUsageEventRecord("ae_lr_cell_edit_image_replace");
        chooseArtwork(table, record, cells);
        return nullptr;
    };
    const auto save = [&table = table(), record = objectValue()](const Cells&) {
        exportArtwork(table, record);
        return nullptr;
    };
    QList<CellAction> actions = {{.title = hasImage ? u"Replace Artwork..."_s : u"Add Artwork..."_s,
                                  .run = replace,
                                  .isEnabled = !readOnly()}};
    // Export depends only on there being a picture, so a read-only cell offers it too.
    if (hasImage) actions.append({.title = u"Export Artwork..."_s, .run = save});
    return actions;
}

} // namespace lorimel
