#include "cells/VQTagLibTableCellViewArtwork.h"

#include "cells/VQTagLibTableArtworkCache.h"

void VQTagLibTableCellViewArtwork::updateContent() {
    m_thumbnail = static_cast<VQTagLibTableColumnArtwork*>(tableColumn())->thumbnails->retrieveImage(*this);
}

void VQTagLibTableCellViewArtwork::cleanup() {
    VQTagLibTableCellView::cleanup();
    m_thumbnail = {};
}

void VQTagLibTableCellViewArtwork::paint(QPainter& painter, const QRect& rect) {
    paintBackground(painter, rect);
    if (m_thumbnail.isNull()) return;
    // What is too large for the cell is cut off on all sides.
    const QSizeF size = m_thumbnail.deviceIndependentSize();
    const QSizeF shown = size.boundedTo(rect.size() - QSize(4, 4));
    QRectF target(QPointF(), shown), source(QPointF(), shown * m_thumbnail.devicePixelRatio());
    target.moveCenter(QRectF(rect).center());
    source.moveCenter(QRectF(m_thumbnail.rect()).center());
    painter.drawPixmap(target, m_thumbnail, source);
}
