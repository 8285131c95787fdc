/*
 * Provides a one-line label that shortens itself, a label that acts as a link, and an editor of
 * several lines. The link chooses a pointer shape and the base class applies it only while
 * isActive(), so text, enabled state and shape each lead back to updatePointer(). A press on the
 * link is first measured against the delay and then waits a moment before `clicked` is sent.
 */
#include "appkit/TextFields.h"

#include <QKeyEvent>
#include <QMimeData>
#include <QMouseEvent>
#include <QPainter>
#include <QStyle>

#include "appkit/Views.h"
#include "platform/Clock.h"
#include "platform/MainQueue.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {
constexpr int clickPause = 200;
}

VQNSTextFieldTrackingArea::VQNSTextFieldTrackingArea(QWidget* parent) : QLabel(parent) {
    setTextFormat(Qt::PlainText);
}

void VQNSTextFieldTrackingArea::setStringValue(const QString& text) {
    // Runs at once in the widget's own thread and is queued from any other, where stringValue()
    // therefore still gives the old text for a while. The text is captured by value for that
    // reason.
    QMetaObject::invokeMethod(this, [this, text] {
        setText(shownText(text));
        // isActive() depends on whether there is text.
        updatePointer();
    });
}

void VQNSTextFieldTrackingArea::setPointer(std::optional<Qt::CursorShape> pointer) {
    m_pointer = pointer;
    updatePointer();
}

void VQNSTextFieldTrackingArea::updatePointer() {
    if (m_pointer && isActive())
        setCursor(*m_pointer);
    else
        unsetCursor();
}

QSize VQNSTextFieldTrackingArea::minimumSizeHint() const {
    // No width is demanded, so a layout may squeeze the label; paintEvent() then shortens the
    // text.
    return {0, QLabel::minimumSizeHint().height()};
}

void VQNSTextFieldTrackingArea::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    const QRect area = contentsRect();
    style()->drawItemText(&painter, area, int(alignment()) | Qt::TextSingleLine, palette(), isEnabled(),
                          fontMetrics().elidedText(text(), Qt::ElideRight, area.width()), foregroundRole());
}

void VQNSTextFieldTrackingArea::changeEvent(QEvent* event) {
    QLabel::changeEvent(event);
    if (event->type() == QEvent::EnabledChange) updatePointer();
}

VQNSTextFieldLink::VQNSTextFieldLink(QWidget* parent) : VQNSTextFieldTrackingArea(parent) {
    updateStyle();
}

void VQNSTextFieldLink::setHyperLinkEnabled(bool enabled) {
    m_isLink = enabled;
    updateStyle();
}

void VQNSTextFieldLink::updateStyle() {
    const bool looksLikeLink = m_isLink && isEnabled();
    QFont lineFont = font();
    lineFont.setUnderline(looksLikeLink);
    // This causes a change event too, but only EnabledChange leads back here, so there is no loop.
    setFont(lineFont);
    setForegroundRole(looksLikeLink ? QPalette::Link : QPalette::WindowText);
    // Set for a disabled link as well: the base class holds the shape back until the label is
    // active.
    setPointer(m_isLink ? std::optional(Qt::PointingHandCursor) : std::nullopt);
}

void VQNSTextFieldLink::changeEvent(QEvent* event) {
    VQNSTextFieldTrackingArea::changeEvent(event);
    if (event->type() == QEvent::EnabledChange) updateStyle();
}

void VQNSTextFieldLink::enterEvent(QEnterEvent* event) {
    QLabel::enterEvent(event);
    // Switches the link itself and not just its look, and so decides whether mousePressEvent()
    // takes a click.
    if (m_onMouseOverOnly && isActive()) setHyperLinkEnabled(true);
}

void VQNSTextFieldLink::leaveEvent(QEvent* event) {
    QLabel::leaveEvent(event);
    if (m_onMouseOverOnly && isActive()) setHyperLinkEnabled(false);
}

void VQNSTextFieldLink::mousePressEvent(QMouseEvent* event) {
    if (!m_isLink || event->button() != Qt::LeftButton) return QLabel::mousePressEvent(event);
    const qint64 now = Clock::monotonicMs();
    // With a delay of 1000, presses at 0, 800 and 1700 send one click: 800 and 900 are both too
    // short, as the dropped press at 800 counts too. One at 2700 is sent again.
    const bool isTooSoon = m_lastClick && now - *m_lastClick < m_clickDelay;
    m_lastClick = now;
    if (!isTooSoon) MainQueue::after(this, u"click"_s, clickPause, [this] { Q_EMIT clicked(); });
}

bool keepsRowsInPlace(QEvent& event) {
    if (event.type() != QEvent::ShortcutOverride) return false;
    const auto& key = static_cast<QKeyEvent&>(event);
    // Other modifiers beside Alt do not matter: Alt+Shift+Up counts, Alt+Left does not.
    if (!(key.modifiers() & Qt::AltModifier) || (key.key() != Qt::Key_Up && key.key() != Qt::Key_Down))
        return false;
    event.accept(); // it comes as a key, and no menu gets it
    return true;
}

MultilineField::MultilineField(const QString& text, QWidget* parent) : QPlainTextEdit(text, parent) {
    setTabChangesFocus(true);
}

// Qt 6.4 asks for the first of the formats, also on an empty clipboard, and crashes.
void MultilineField::insertFromMimeData(const QMimeData* source) {
    if (source && !source->formats().isEmpty()) QPlainTextEdit::insertFromMimeData(source);
}

// With Shift Qt would write a separator that players show as a box.
void MultilineField::keyPressEvent(QKeyEvent* event) {
    // Without its modifiers the key is a plain Return, which begins a new paragraph.
    if (event->matches(QKeySequence::InsertLineSeparator)) event->setModifiers({});
    QPlainTextEdit::keyPressEvent(event);
}

} // namespace lorimel
