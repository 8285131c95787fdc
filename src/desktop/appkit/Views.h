#pragma once

#include <QMetaObject>
#include <QWidget>
#include <functional>

namespace lorimel {

// Texts of songs, files and servers go through one of these on their way into a widget: nobody reads a very
// long one to its end, but to measure it takes seconds, and Qt takes some for markup, which may name any
// file.
QString shownText(const QString& text, qsizetype longest = 2'000); // for what shows plain text
QString plainToolTip(const QString& text);

QColor borderColor(const QWidget& view); // of the thin line between a bar and what it belongs to

// ---- The views around another one

// Begins with the view's parent, and ends when `stop` is set.
void VQNSViewEnumerateSuperviews(QWidget* view, const std::function<void(QWidget* view, bool& stop)>& visit);

QWidget* VQNSViewFindSuperview(QWidget* view, const std::function<bool(QWidget* view)>& accept);
template <typename Class>
Class* VQNSViewFindSuperviewOfClass(QWidget* view) {
    return qobject_cast<Class*>(VQNSViewFindSuperview(
        view, [](QWidget* candidate) { return qobject_cast<Class*>(candidate) != nullptr; }));
}

// Clicks the centre of what is to be seen of the view. A right click opens its context menu. True when both
// events were sent.
enum MouseEventType {
    MouseNone = 0,
    MouseLeftDown = 1,
    MouseLeftUp = 2,
    MouseRightDown = 3,
    MouseRightUp = 4
};
bool VQNSViewSendMouseEvent(QWidget* view, MouseEventType first, MouseEventType second);

} // namespace lorimel
