#pragma once

#include <QMetaObject>
#include <QWidget>
#include <functional>

namespace lorimel {

// Texts of songs, files and servers go through one of these on their way into a widget: nobody reads a very
// long one to its end, but to measure it takes seconds, and Qt takes some for markup, which may name any
// file.
QString shownText(const QString& text); // for what shows plain text
QString plainToolTip(const QString& text);

// ---- The tree of views in a window

QWidget* VQNSViewTopSuperview(const QWidget* view); // null when it has no parent

// Visits the view itself, then what lies below it, each view before its own children, until `stop` is set.
void VQNSViewEnumerateSubviews(QWidget* view, const std::function<void(QWidget* view, bool& stop)>& visit);
// Begins with the view's parent.
void VQNSViewEnumerateSuperviews(QWidget* view, const std::function<void(QWidget* view, bool& stop)>& visit);

QWidget* VQNSViewFindSubview(QWidget* view, const std::function<bool(QWidget* view)>& accept); // or itself
QWidget* VQNSViewFindSuperview(QWidget* view, const std::function<bool(QWidget* view)>& accept);
template <typename Class>
Class* VQNSViewFindSuperviewOfClass(QWidget* view) {
    return qobject_cast<Class*>(VQNSViewFindSuperview(
        view, [](QWidget* candidate) { return qobject_cast<Class*>(candidate) != nullptr; }));
}
bool VQNSViewIsSubviewOf(const QWidget* view, const QWidget* container); // a view is not below itself

// Whether the user sees the centre of the view, or of a part of it such as a table cell: it is shown, not
// scrolled away, and nothing else lies over it.
bool VQNSViewIsVisible(QWidget* view);
bool VQNSViewIsVisible(QWidget* view, const QRect& part);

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
