/*
 * Shows a content widget in a bubble whose arrow points at a rectangle in a view. Opening ties the
 * bubble to the view's window, places it and puts an event filter on the whole application,
 * through which it learns of clicks, moves and hides elsewhere. Each change of place or size goes
 * through one calculation, which picks the side, sets the arrow and cuts the mask for what is
 * painted. Closing ends in one step that takes the filter away, hides the bubble and reports it.
 */
#include "windows/Popover.h"

#include <QApplication>
#include <QCloseEvent>
#include <QKeyEvent>
#include <QPainter>
#include <QPainterPath>
#include <QScreen>
#include <QTimer>
#include <QVBoxLayout>
#include <QWindow>
#include <algorithm>

#include "windows/CornerOnScreen.h"
#include "windows/Transparency.h"
#include "windows/VisiblePart.h"
#include "windows/WindowFrame.h"

namespace lorimel {

namespace {

constexpr int arrowLength = 9;
constexpr int arrowHalfWidth = 9;
constexpr int cornerRadius = 7;
// The body begins arrowLength inside the widget on all four sides, so the content keeps 11 - 9 = 2
// pixels from its edge.
constexpr int margin = arrowLength + 2;
constexpr int exposureMs = 200; // a window that opens may go and come again

// Wayland puts only these kinds of windows where the program wants them. A tip gets no keys.
Qt::WindowFlags kindOfWindow(bool takesKeys, bool editsText) {
    if (WindowFrame::isPlacedByDesktop()) return editsText ? Qt::Popup : Qt::ToolTip;
    return takesKeys ? Qt::Tool : Qt::Tool | Qt::WindowDoesNotAcceptFocus;
}

bool isVertical(Popover::Edge edge) {
    return edge == Popover::Above || edge == Popover::Below;
}

} // namespace

Popover::Popover(QWidget* content)
    : QWidget(nullptr, Qt::Tool | Qt::FramelessWindowHint), m_content(content) {
    setAttribute(Qt::WA_TranslucentBackground);
    // A bubble left open must not keep the program running once its last real window is closed.
    setAttribute(Qt::WA_QuitOnClose, false);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(margin, margin, margin, margin);
    // The window follows the size hint of its content; a change there comes back through
    // resizeEvent, which places the bubble anew.
    layout->setSizeConstraint(QLayout::SetFixedSize);
    layout->addWidget(content);
}

bool Popover::show(QWidget* view, const QRect& rectangle, Edge edge, bool transient) {
    if (!view || visiblePart(view, rectangle).isEmpty()) return false;
    // An earlier showing is ended without asking m_mayClose, and its didClose comes before the new
    // one starts.
    if (m_shown) end();
    m_view = view;
    m_rectangle = rectangle;
    m_preferredEdge = edge;
    m_transient = transient;
    m_shown = true;
    m_hasTransparency = showsTransparency();

    // As a child of the window it stays above it and goes away with it. The keyboard stays where it is unless
    // the content has a use for it.
    const auto views = m_content->findChildren<QWidget*>() << m_content;
    const bool takesKeys =
        std::ranges::any_of(views, [](const QWidget* child) { return child->focusPolicy() != Qt::NoFocus; });
    const bool editsText = std::ranges::any_of(
        views, [](const QWidget* child) { return child->testAttribute(Qt::WA_InputMethodEnabled); });
    // setParent hides a widget and may replace its native window, so this has to come before the
    // placing and the showing.
    setParent(view->window(), kindOfWindow(takesKeys, editsText) | Qt::FramelessWindowHint);
    adjustSize();
    updatePosition();
    QWidget::show();
    if (takesKeys && !testAttribute(Qt::WA_ShowWithoutActivating)) activateWindow();
    qApp->installEventFilter(this);
    return true;
}

// Looks only along the axis of the arrow. With the anchor's left at 100, a width of 240 and a
// screen that starts at 0, Left has no room, since 100 - 240 is below 0.
Popover::Edge Popover::edgeWithRoom(const QRect& anchor, const QRect& screen, const QSize& size) const {
    const auto hasRoom = [&](Edge edge) {
        switch (edge) {
            case Left:
                return anchor.left() - size.width() >= screen.left();
            case Above:
                return anchor.top() - size.height() >= screen.top();
            case Right:
                return anchor.right() + size.width() <= screen.right();
            case Below:
                return anchor.bottom() + size.height() <= screen.bottom();
        }
        return false;
    };
    // Relies on the order of the enum, where opposite sides are two apart: Below is 3, and (3 + 2)
    // % 4 = 1 is Above. If neither side has room, the preferred one stays.
    const auto opposite = Edge((m_preferredEdge + 2) % 4);
    return hasRoom(m_preferredEdge) || !hasRoom(opposite) ? m_preferredEdge : opposite;
}

void Popover::updatePosition() {
    if (!m_view) return;
    // Brings the size hint up to date after a change in the content; the position is reckoned from
    // it.
    layout()->activate();
    const QRect visible = visiblePart(m_view, m_rectangle);
    const QRect anchor(m_view->mapToGlobal(visible.topLeft()), visible.size());
    const QRect screen = m_view->screen()->availableGeometry();
    const QSize size = sizeHint();
    m_edge = edgeWithRoom(anchor, screen, size);

    QPoint position;
    switch (m_edge) {
        case Left:
            position = {anchor.left() - size.width(), anchor.center().y() - size.height() / 2};
            break;
        case Above:
            position = {anchor.center().x() - size.width() / 2, anchor.top() - size.height()};
            break;
        case Right:
            // QRect::right() is the last column inside the anchor, hence the 1; the same goes for
            // bottom().
            position = {anchor.right() + 1, anchor.center().y() - size.height() / 2};
            break;
        case Below:
            position = {anchor.center().x() - size.width() / 2, anchor.bottom() + 1};
            break;
    }
    position = cornerOnScreen(position, size, screen);
    move(position);

    // The arrow is set after the corner is final: when the bubble was pushed aside, its tip still
    // aims at the middle of the anchor.
    const int target =
        isVertical(m_edge) ? anchor.center().x() - position.x() : anchor.center().y() - position.y();
    const int length = isVertical(m_edge) ? size.width() : size.height();
    // The arrow must not run into a round corner, so its middle stays 11 + 7 + 9 = 27 pixels from
    // either end. In a length of 200 a target of 10 becomes 27, and one of 190 becomes 173. Below
    // a length of 54 both limits cannot hold, and the outer max lets the first win.
    const int reach = margin + cornerRadius + arrowHalfWidth;
    m_arrowPosition = std::max(reach, std::min(target, length - reach));
    // What surrounds the bubble belongs to the window below.
    setMask(QRegion(outline(1).toFillPolygon().toPolygon()));
    update();
}

// The mask takes this shape one pixel larger than the painted one, or its hard edge would cut into
// the smooth border. It is built from rect(), so a new size needs a new mask.
QPainterPath Popover::outline(qreal grow) const {
    const QRectF body = QRectF(rect()).adjusted(arrowLength, arrowLength, -arrowLength, -arrowLength);
    QPainterPath bubble;
    bubble.addRoundedRect(body.adjusted(-grow, -grow, grow, grow), cornerRadius, cornerRadius);

    const qreal at = m_arrowPosition, half = arrowHalfWidth + grow;
    QPolygonF arrow;
    switch (m_edge) {
        case Below:
            // The arrow's base lies one pixel inside the body, so that the union has no seam
            // between them. For Below the bubble hangs under the anchor and the tip is at the top,
            // at y = 1 when grow is 0.
            arrow = {{at - half, body.top() + 1}, {at, 1 - grow}, {at + half, body.top() + 1}};
            break;
        case Above:
            arrow = {
                {at - half, body.bottom() - 1}, {at, height() - 1 + grow}, {at + half, body.bottom() - 1}};
            break;
        case Right:
            arrow = {{body.left() + 1, at - half}, {1 - grow, at}, {body.left() + 1, at + half}};
            break;
        case Left:
            arrow = {{body.right() - 1, at - half}, {width() - 1 + grow, at}, {body.right() - 1, at + half}};
            break;
    }
    QPainterPath tip;
    tip.addPolygon(arrow);
    tip.closeSubpath();
    return bubble.united(tip);
}

void Popover::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QColor background = palette().color(QPalette::Window);
    QColor border = palette().color(QPalette::WindowText);
    border.setAlphaF(0.3f);
    // Without transparency the pixels between the outline and the larger mask would show as they
    // are; they get the background tinted with the border's colour.
    if (!m_hasTransparency) {
        painter.fillRect(rect(), background);
        painter.fillRect(rect(), border);
    }
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(border, 1));
    painter.setBrush(background);
    painter.drawPath(outline());
}

void Popover::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    if (m_shown) updatePosition();
}

void Popover::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Escape)
        end();
    else
        QWidget::keyPressEvent(event);
}

void Popover::closeEvent(QCloseEvent* event) {
    // Qt would hide the window by itself after an accepted close; hiding is left to end(), so that
    // m_mayClose can refuse.
    event->ignore();
    closePopover();
}

bool Popover::closePopover() {
    if (!m_shown) return true;
    if (m_mayClose && !m_mayClose()) return false;
    end();
    return true;
}

void Popover::end() {
    if (!m_shown) return;
    // Cleared first, so that a call that comes back here while hiding returns at once. The signal
    // goes last, when a slot may already show the popover again.
    m_shown = false;
    qApp->removeEventFilter(this);
    hide();
    Q_EMIT didClose();
}

bool Popover::eventFilter(QObject* object, QEvent* event) {
    // Wayland takes it from the screen when the user turns to another program, and asks nobody.
    if (event->type() == QEvent::Expose && object == windowHandle() && windowType() == Qt::Popup)
        QTimer::singleShot(exposureMs, this, [this] {
            // Looks again after the delay and ends the popover only if its window is still gone
            // from the screen.
            if (const QWindow* window = windowHandle(); !window || !window->isExposed()) end();
        });
    const auto* widget = qobject_cast<QWidget*>(object);
    if (!widget) return false;
    const QWidget* window = m_view ? m_view->window() : nullptr;
    switch (event->type()) {
        case QEvent::MouseButtonPress:
            // A menu or dialog that the content opened is no click elsewhere.
            if (!m_transient || isAncestorOf(widget) || widget == this || widget->window() != window) break;
            closePopover();
            break;
        case QEvent::Hide:
        case QEvent::Destroy:
            // A deleted view leaves m_view null, and then the next Hide or Destroy of any widget
            // ends the popover.
            if (!m_view || widget == window || widget == m_view) end();
            break;
        case QEvent::Move:
        case QEvent::Resize:
            if (widget == window) updatePosition();
            break;
        default:
            break;
    }
    // Nothing is held back: the click that closes the bubble still does its work where it landed.
    return false;
}

} // namespace lorimel
