/*
 * Helpers for widgets: they shorten texts for display, search the parents of a view and imitate
 * mouse clicks. The tool tip builds on shownText(), the search for one parent on the walk through
 * them all. Imitated events are handled before the sending call returns, and a handler may delete
 * the receiver, so it is checked again before each further event.
 */
#include "appkit/Views.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QMouseEvent>
#include <QPointer>
#include <QTextBoundaryFinder>

#include "windows/VisiblePart.h"

namespace lorimel {

namespace {

struct MouseEvent {
    QEvent::Type type;
    Qt::MouseButton button;
};

// Indexed by MouseEventType, so the order must match that enum.
constexpr MouseEvent mouseEvents[] = {
    {QEvent::None, Qt::NoButton},
    {QEvent::MouseButtonPress, Qt::LeftButton},
    {QEvent::MouseButtonRelease, Qt::LeftButton},
    {QEvent::MouseButtonPress, Qt::RightButton},
    {QEvent::MouseButtonRelease, Qt::RightButton},
};

} // namespace

QString shownText(const QString& text, qsizetype longest) {
    if (text.size() <= longest) return text;
    const QString beginning = text.left(longest);
    QTextBoundaryFinder characters(QTextBoundaryFinder::Grapheme, beginning);
    characters.toEnd();
    // The last character is dropped even if whole, since the cut may have split it. With `longest`
    // 5, "abcdef" gives "abcd…", which with the ellipsis is no longer than 5.
    return beginning.left(characters.toPreviousBoundary()) + u'…';
}

QColor borderColor(const QWidget& view) {
    QColor color = view.palette().color(QPalette::WindowText);
    color.setAlphaF(0.15F);
    return color;
}

QString plainToolTip(const QString& text) {
    if (text.isEmpty()) return {};
    // Shortened before it is escaped, so no entity is cut in half. The style keeps line breaks and
    // still wraps.
    return QLatin1String("<p style=\"white-space:pre-wrap\">") + shownText(text).toHtmlEscaped() +
           QLatin1String("</p>");
}

void VQNSViewEnumerateSuperviews(QWidget* view, const std::function<void(QWidget*, bool&)>& visit) {
    bool stop = false;
    // The parent is read again after `visit`, which must therefore not delete it. A null view has
    // nothing to visit.
    for (QWidget* parent = view ? view->parentWidget() : nullptr; parent && !stop;
         parent = parent->parentWidget())
        visit(parent, stop);
}

QWidget* VQNSViewFindSuperview(QWidget* view, const std::function<bool(QWidget*)>& accept) {
    QWidget* found = nullptr;
    VQNSViewEnumerateSuperviews(view, [&](QWidget* candidate, bool& stop) {
        stop = accept(candidate);
        if (stop) found = candidate;
    });
    return found;
}

bool VQNSViewSendMouseEvent(QWidget* view, MouseEventType first, MouseEventType second) {
    if (!view) return false;
    const QRect shown = visiblePart(view, view->rect());
    if (shown.isEmpty()) return false;
    QWidget* child = view->childAt(shown.center());
    const QPointer<QWidget> receiver = child ? child : view;
    // Taken once, so both events hit the same point of the screen even if the first moves the
    // view.
    const QPoint global = view->mapToGlobal(shown.center());

    bool hasRightPress = false;
    for (const MouseEventType type : {first, second}) {
        const MouseEvent& event = mouseEvents[type];
        // MouseNone in second place also gives false, though the first event has then been sent.
        if (event.type == QEvent::None || !receiver) return false;
        const bool isPress = event.type == QEvent::MouseButtonPress;
        hasRightPress |= isPress && event.button == Qt::RightButton;
        QMouseEvent click(event.type, receiver->mapFromGlobal(QPointF(global)), QPointF(global), event.button,
                          isPress ? event.button : Qt::NoButton, Qt::NoModifier);
        QApplication::sendEvent(receiver, &click);
    }
    // Events sent by hand bring no context menu with them, so it is asked for here, after both.
    if (hasRightPress && receiver) {
        QContextMenuEvent menu(QContextMenuEvent::Mouse, receiver->mapFromGlobal(global), global);
        QApplication::sendEvent(receiver, &menu);
    }
    return true;
}

} // namespace lorimel
