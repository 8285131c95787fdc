#include "cells/VQTagLibTableCellViewArtwork.h"

#include "cells/VQTagLibTableArtworkCache.h"

void VQTagLibTableCellViewArtwork::paint(QPainter& painter, const QRect& rect,
                                         const lorimel::CellState& state) {
    paintBackground(painter, rect, state);
    const QPixmap thumbnail =
        state.thumbnails.retrieveImage(objectValue(), painter.device()->devicePixelRatioF());
    if (thumbnail.isNull()) return;
    // What is too large for the cell is cut off on all sides.
    const QSizeF size = thumbnail.deviceIndependentSize();
    const QSizeF shown = size.boundedTo(rect.size() - QSize(4, 4));
    QRectF target(QPointF(), shown), source(QPointF(), shown * thumbnail.devicePixelRatio());
    target.moveCenter(QRectF(rect).center());
    source.moveCenter(QRectF(thumbnail.rect()).center());
    painter.drawPixmap(target, thumbnail, source);
}
