#pragma once

#include "appkit/Views.h"

namespace lorimel {

// The tree of views in a window.

QWidget* VQNSViewTopSuperview(const QWidget* view); // null when it has no parent

// Visits the view itself, then what lies below it, each view before its own children, until `stop` is set.
void VQNSViewEnumerateSubviews(QWidget* view, const std::function<void(QWidget* view, bool& stop)>& visit);

QWidget* VQNSViewFindSubview(QWidget* view, const std::function<bool(QWidget* view)>& accept); // or itself
bool VQNSViewIsSubviewOf(const QWidget* view, const QWidget* container); // a view is not below itself

// Whether the user sees the centre of the view, or of a part of it such as a table cell: it is shown, not
// scrolled away, and nothing else lies over it.
bool VQNSViewIsVisible(QWidget* view);
bool VQNSViewIsVisible(QWidget* view, const QRect& part);

} // namespace lorimel
