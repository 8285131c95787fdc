#include "windows/Composition.h"

#include <QApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <utility>

namespace lorimel {

namespace {

// Sees what input methods show and write, in any widget.
class Composition : public QObject {
  public:
    static Composition& shared() {
        static auto* const composition = new Composition;
        return *composition;
    }

    void finish() {
        QInputMethod& method = *QGuiApplication::inputMethod();
        method.commit();                        // IBus
        method.reset();                         // Fcitx
        if (!m_shown.isEmpty()) write(m_shown); // neither of them
        if (!m_written.isEmpty()) m_finished = std::exchange(m_written, {});
    }

  private:
    static void write(const QString& text) {
        QInputMethodEvent event;
        event.setCommitString(text);
        if (QObject* const typedInto = QGuiApplication::focusObject())
            QCoreApplication::sendEvent(typedInto, &event);
    }

    bool eventFilter(QObject* object, QEvent* event) override {
        const bool isClick = event->type() == QEvent::MouseButtonPress && object->isWidgetType();
        if (event->type() == QEvent::FocusAboutToChange || (isClick && !m_shown.isEmpty())) finish();
        return event->type() == QEvent::InputMethod &&
               object == QGuiApplication::focusObject() && // else it is only passed on
               isRepeated(*static_cast<QInputMethodEvent*>(event));
    }

    // IBus writes once more what it was made to finish, to whoever has the keyboard by then.
    bool isRepeated(const QInputMethodEvent& event) {
        const QString& shown = event.preeditString();
        const QString& written = event.commitString();
        m_written = written == m_shown ? written : QString();
        m_shown = shown;
        if (shown.isEmpty() && written.isEmpty()) return false; // it comes before the text
        return std::exchange(m_finished, {}) == written && !written.isEmpty();
    }

    QString m_shown;    // and not written yet
    QString m_written;  // just now, as it was shown
    QString m_finished; // before it was done
};

} // namespace

// Before all others that look at what is typed.
void keepCompositionsInPlace() {
    qApp->installEventFilter(&Composition::shared());
}

void finishComposing() {
    Composition::shared().finish();
}

} // namespace lorimel
