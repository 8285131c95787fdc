#pragma once

#include <QRect>
#include <algorithm>

namespace lorimel {

// Where a window of this size, with its frame, is to stand so that all of it is on the screen, as near to the
// corner as that can be. Of one that is too large its title bar is there.
inline QPoint cornerOnScreen(const QPoint& corner, const QSize& size, const QRect& screen) {
    return {std::max(std::min(corner.x(), screen.right() + 1 - size.width()), screen.left()),
            std::max(std::min(corner.y(), screen.bottom() + 1 - size.height()), screen.top())};
}

} // namespace lorimel
