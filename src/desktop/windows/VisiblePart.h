#pragma once

#include <QWidget>

namespace lorimel {

// What the views around it leave of a part of the view, in the view's coordinates; empty when the view is
// hidden or the part is scrolled away. Qt's own `visibleRegion` leaves out what lies under children.
inline QRect visiblePart(const QWidget* view, QRect part) {
    if (!view->isVisible()) return {};
    QPoint origin;
    for (const QWidget* around = view;; around = around->parentWidget()) {
        part &= around->rect().translated(-origin);
        if (around->isWindow()) return part;
        origin += around->pos();
    }
}

} // namespace lorimel
