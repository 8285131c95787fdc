/*
 * Keeps a line of text with a priority, a tooltip and the words for a bubble, and lets them expire
 * by timers on the main queue. A click emits a signal, and whoever handles it can open the bubble
 * at the place of the click. Opening the bubble stops the timers, and closing it can start them
 * again.
 */
#include "app/VQTagLibTableWindowStatusbarField.h"

#include <QMouseEvent>

#include "msgbox/PopoverMessage.h"
#include "platform/MainQueue.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {
constexpr int priorityMs = 1500;
constexpr int textMs = 20'000, textMsPerPriority = 500;
constexpr int anchorWidth = 10;
} // namespace

VQTagLibTableWindowStatusbarField::VQTagLibTableWindowStatusbarField(QWidget* parent)
    : VQNSTextFieldTrackingArea(parent) {
    setPointer(Qt::PointingHandCursor);
}

void VQTagLibTableWindowStatusbarField::setTooltipDefault(const QString& tooltip) {
    m_tooltipDefault = tooltip;
    // A tooltip that is already there stays; clearText puts the default in its place later.
    if (toolTip().isEmpty()) setToolTip(tooltip);
}

void VQTagLibTableWindowStatusbarField::clearText() {
    popoverTitle.clear();
    popoverMessage.clear();
    updatePriority = 0;
    updateTimestamp = 0;
    setStringValue({});
    setToolTip(m_tooltipDefault);
}

void VQTagLibTableWindowStatusbarField::clearTextDelayed() {
    MainQueue::cancelAll(this);
    MainQueue::after(this, u"priority"_s, priorityMs, [this] { updatePriority = 0; });
    // The delay is worked out now, before the first timer sets the priority to 0: priority 2 gives
    // 20000 + 2 * 500 = 21000 ms.
    MainQueue::after(this, u"text"_s, textMs + updatePriority * textMsPerPriority, [this] { clearText(); });
}

bool VQTagLibTableWindowStatusbarField::showPopoverAndAutoClearText(bool clearsAfterwards,
                                                                    bool atMousePosition) {
    if (!isVisible() || popoverMessage.isEmpty()) return false;
    const int middle =
        atMousePosition ? m_mouseDownX : std::min(fontMetrics().horizontalAdvance(text()), width()) / 2;
    PopoverMessageOptions options;
    options.fromView = this;
    options.fromViewRect = QRect(middle - anchorWidth / 2, 0, anchorWidth, height());
    options.title = popoverTitle.isEmpty() ? popoverTitleDefault : popoverTitle;
    options.message = popoverMessage;
    VQPopoverMessageShowWithOptions(options, [this, clearsAfterwards](unsigned) {
        if (clearsAfterwards) clearTextDelayed();
    });
    if (!VQPopoverMessageIsShown()) return false;
    // Only once the bubble is up, so that a failed attempt leaves the pending clearing in place.
    MainQueue::cancelAll(this);
    return true;
}

void VQTagLibTableWindowStatusbarField::mousePressEvent(QMouseEvent* event) {
    if (text().isEmpty()) return;
    // Stored before the signal, since a handler may open the bubble at this position.
    m_mouseDownX = event->position().toPoint().x();
    Q_EMIT clicked();
}

} // namespace lorimel
