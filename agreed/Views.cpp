/*
 * Walks the tree of Qt widgets downwards by recursion and upwards by parents, and tells whether a
 * view can be seen. The search is an enumeration that stops at the first match. Visibility joins
 * two checks of one point: that it is not clipped away, and which widget the window finds there.
 */
#include "agreed/Views.h"

#include "windows/VisiblePart.h"

namespace lorimel {

namespace {

// False means stopped, and each level passes it up at once, so no sibling is visited afterwards.
// The children are walked in place: `visit` must not add or remove children of a view whose turn
// is not over.
bool visitSubviews(QWidget* view, const std::function<void(QWidget*, bool&)>& visit) {
    bool stop = false;
    visit(view, stop);
    if (stop) return false;
    for (QObject* child : view->children()) {
        auto* subview = qobject_cast<QWidget*>(child);
        // A dialog can be the child of a widget and still be a window of its own; its content is
        // not entered.
        if (subview && !subview->isWindow() && !visitSubviews(subview, visit)) return false;
    }
    return true;
}

} // namespace

QWidget* VQNSViewTopSuperview(const QWidget* view) {
    QWidget* top = nullptr;
    for (QWidget* parent = view ? view->parentWidget() : nullptr; parent; parent = parent->parentWidget())
        top = parent;
    return top;
}

void VQNSViewEnumerateSubviews(QWidget* view, const std::function<void(QWidget*, bool&)>& visit) {
    if (view) visitSubviews(view, visit);
}

QWidget* VQNSViewFindSubview(QWidget* view, const std::function<bool(QWidget*)>& accept) {
    QWidget* found = nullptr;
    VQNSViewEnumerateSubviews(view, [&](QWidget* candidate, bool& stop) {
        stop = accept(candidate);
        if (stop) found = candidate;
    });
    return found;
}

bool VQNSViewIsSubviewOf(const QWidget* view, const QWidget* container) {
    return view && container && view != container && container->isAncestorOf(view);
}

bool VQNSViewIsVisible(QWidget* view) {
    return view && VQNSViewIsVisible(view, view->rect());
}

bool VQNSViewIsVisible(QWidget* view, const QRect& part) {
    if (!view || view->window()->isMinimized()) return false;
    const QPoint centre = part.center();
    if (!visiblePart(view, part).contains(centre)) return false;
    const QWidget* hit = view->window()->childAt(view->mapTo(view->window(), centre));
    // Without a hit the window itself lies at the point. A hit inside the view is part of it. An
    // ancestor is hit when childAt passes over the view, as it does for widgets transparent to the
    // mouse. What remains, such as a sibling in front, covers the view.
    return !hit || hit == view || VQNSViewIsSubviewOf(hit, view) || VQNSViewIsSubviewOf(view, hit);
}

} // namespace lorimel
