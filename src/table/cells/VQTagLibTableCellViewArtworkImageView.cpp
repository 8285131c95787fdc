/*
 * Draws a picture in a rounded frame, or a text as long as there is no picture, and tells of a
 * double click with the left button. The size is fixed from the start, so the widget keeps it when
 * setImage() brings the picture later.
 */
#include "cells/VQTagLibTableCellViewArtworkImageView.h"

#include <QMouseEvent>
#include <QPainter>
#include <QPainterPath>

using namespace Qt::StringLiterals;

namespace lorimel {

VQTagLibTableCellViewArtworkImageView::VQTagLibTableCellViewArtworkImageView(const QSize& size)
    : m_size(size), m_text(u"Loading..."_s) {
    constexpr QSize smallest(120, 120);
    // Each side is at least 120: a picture of 200 × 50 gets a widget of 200 × 120.
    setFixedSize(size.expandedTo(smallest));
}

void VQTagLibTableCellViewArtworkImageView::setImage(const QImage& image) {
    m_image = image;
    m_text = image.isNull() ? u"The picture cannot be shown."_s : QString();
    update();
}

void VQTagLibTableCellViewArtworkImageView::paintEvent(QPaintEvent*) {
    constexpr double cornerRadius = 4;
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    QRect area(QPoint(), m_image.isNull() ? size() : m_size);
    area.moveCenter(rect().center());
    QPainterPath frame;
    // Half a pixel inwards, a line of width 1 fills whole pixels and is not blurred over two.
    frame.addRoundedRect(QRectF(area).adjusted(0.5, 0.5, -0.5, -0.5), cornerRadius, cornerRadius);
    painter.save();
    painter.setClipPath(frame);
    if (m_image.isNull()) painter.fillRect(rect(), palette().color(QPalette::Base));
    painter.drawImage(area, m_image);
    // The clip has to go before the line is drawn, or it would cut off the line's outer half.
    painter.restore();
    painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, m_text);

    QColor line = palette().color(QPalette::WindowText);
    line.setAlphaF(0.2F);
    painter.setPen(line);
    painter.drawPath(frame);
}

void VQTagLibTableCellViewArtworkImageView::mouseDoubleClickEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton) Q_EMIT doubleClicked();
}

} // namespace lorimel
