#pragma once

#include <QApplication>
#include <QPalette>

namespace lorimel {

// The colours of a light or a dark desktop, for as long as the object exists.
class Theme {
  public:
    explicit Theme(bool isDark) {
        QPalette palette(isDark ? QColor(0x2a, 0x2e, 0x32) : QColor(0xef, 0xf0, 0xf1));
        if (isDark) {
            palette.setColor(QPalette::Base, QColor(0x1b, 0x1e, 0x20));
            palette.setColor(QPalette::Highlight, QColor(0x3d, 0xae, 0xe9));
            for (const auto role : {QPalette::WindowText, QPalette::ButtonText, QPalette::Text})
                palette.setColor(QPalette::Disabled, role, QColor(0x6e, 0x71, 0x75));
        }
        QApplication::setPalette(palette);
    }
    ~Theme() { QApplication::setPalette({}); }
};

} // namespace lorimel
