/*
 * Owns the one open cell edit and remembers which record and column it belongs to. An edit may be
 * ended through end or announce its end by itself; either way hasEnded gives it up, notes the time
 * and passes the news on. Record and column stay set after that, so isOf asks for an open edit
 * first.
 */
#include "view/EditSession.h"

#include <QCoreApplication>

#include "platform/Clock.h"

namespace lorimel {

bool EditSession::isOf(const VQTagLibRecordPtr& record, const QString& column) const {
    return m_edit && m_record == record && m_column == column;
}

void EditSession::open(std::unique_ptr<CellEdit> edit, const VQTagLibRecordPtr& record, const QString& column,
                       QWidget* view, const QRect& cell) {
    // Connected before the move, which leaves the parameter empty.
    connect(edit.get(), &CellEdit::ended, this, &EditSession::hasEnded);
    m_edit = std::move(edit);
    m_record = record;
    m_column = column;
    if (!m_edit->open(view, cell)) m_edit.reset();
}

void EditSession::end(VQEditEnd reason) {
    if (m_edit) m_edit->end(reason);
}

void EditSession::hasEnded(VQEditEnd reason, bool isCommitted) {
    // m_edit is empty before ended is emitted, so a listener finds no open edit and may start
    // another.
    m_edit.release()->deleteLater(); // it is the one that calls
    m_endTime = Clock::monotonicMs();
    Q_EMIT ended(reason, isCommitted);
}

bool EditSession::hasJustEnded() const {
    constexpr int sameClick = 100;
    // False until a first edit has ended. After an end at 5000 ms, 5099 still counts and 5100 does
    // not.
    return m_endTime && Clock::monotonicMs() - *m_endTime < sameClick;
}

void EditSession::timerEvent(QTimerEvent*) {
    // A QBasicTimer repeats until it is stopped, and the window is to be activated once.
    m_composing.stop();
    if (m_edit) m_edit->keyboard()->activateWindow();
}

bool EditSession::takes(QEvent& event) {
    if (!m_edit || m_edit->coversCell()) return false;
    const std::unique_ptr<QEvent> copy(event.clone()); // who watches the keys has seen the event itself
    QCoreApplication::sendEvent(m_edit->keyboard(), copy.get());
    event.setAccepted(copy->isAccepted());
    if (event.type() == QEvent::InputMethod) {
        constexpr int pauseMs = 500; // longer than between two letters
        m_composing.stop();
        // Text still being composed leaves the timer stopped. The window gets the keyboard only
        // 500 ms after an event without such text, since the change of window would interrupt the
        // input method.
        if (static_cast<QInputMethodEvent&>(event).preeditString().isEmpty())
            m_composing.start(pauseMs, this);
    }
    return true;
}

} // namespace lorimel
