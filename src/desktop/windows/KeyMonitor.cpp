#include "windows/KeyMonitor.h"

#include <QApplication>
#include <QPointer>
#include <QWindow>
#include <algorithm>
#include <memory>
#include <vector>

namespace lorimel {

namespace {

struct Monitor {
    KeyMonitor::Token token;
    QPointer<QWidget> window;
    bool hasWindow;
    KeyMonitor::Handler handler;
};

// One key press reaches the application several times: as a question for shortcuts, for the window, for the
// focused widget and then for its parents. The first is shown to the handlers, the others get its answer.
class Watcher : public QObject {
  public:
    static Watcher& shared() {
        static auto* const watcher = new Watcher;
        return *watcher;
    }

    KeyMonitor::Token install(QWidget* window, KeyMonitor::Handler handler) {
        m_monitors.push_back(
            std::make_shared<Monitor>(Monitor{++m_lastToken, window, window != nullptr, std::move(handler)}));
        return m_lastToken;
    }

    void remove(KeyMonitor::Token token) {
        const auto found = std::find_if(m_monitors.begin(), m_monitors.end(),
                                        [&](const auto& monitor) { return monitor->token == token; });
        if (found == m_monitors.end()) return;
        (*found)->handler = nullptr;
        m_monitors.erase(found);
    }

  private:
    // It stays for good: a press that ends the last monitor still has to be kept from the controls.
    Watcher() { qApp->installEventFilter(this); }

    struct Press {
        const QEvent* event = nullptr; // null while only the shortcuts have been asked
        const QObject* receiver = nullptr;
        int key = 0;
        Qt::KeyboardModifiers modifiers;
        quint64 time = 0; // the release may have gone to nobody, between two windows
        KeyMonitor::Answer answer = KeyMonitor::Pass;
    };

    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() == QEvent::KeyRelease) m_press.reset();
        if (event->type() != QEvent::KeyPress && event->type() != QEvent::ShortcutOverride) return false;
        auto* key = static_cast<QKeyEvent*>(event);
        const bool isQuestion = event->type() == QEvent::ShortcutOverride;

        if (!isKnown(receiver, *key, isQuestion)) {
            m_press = Press{.event = isQuestion ? nullptr : event,
                            .receiver = receiver,
                            .key = key->key(),
                            .modifiers = key->modifiers(),
                            .time = key->timestamp()};
            Press press = *m_press;
            press.answer = ask(windowOf(receiver), key);
            m_press = press; // a handler may have typed another key
            if (isQuestion && press.answer == KeyMonitor::Swallow)
                key->accept(); // the press comes, no shortcut fires
            return press.answer == KeyMonitor::Swallow;
        }
        if (!isQuestion && !m_press->event) {
            m_press->event = event;
            m_press->receiver = receiver;
        }
        if (m_press->answer == KeyMonitor::Swallow) key->accept();
        return m_press->answer == KeyMonitor::Swallow;
    }

    bool isKnown(const QObject* receiver, const QKeyEvent& key, bool isQuestion) const {
        if (!m_press || m_press->key != key.key() || m_press->modifiers != key.modifiers() ||
            m_press->time != key.timestamp())
            return false;
        if (!m_press->event) return !isQuestion || receiver != m_press->receiver;
        // No receiver sees one event twice: at the same address this is the next press.
        return !isQuestion && m_press->event == &key && receiver != m_press->receiver;
    }

    static QWidget* windowOf(QObject* receiver) {
        if (auto* widget = qobject_cast<QWidget*>(receiver)) return widget->window();
        const auto widgets = QApplication::topLevelWidgets();
        const auto found = std::find_if(widgets.begin(), widgets.end(), [&](const QWidget* widget) {
            return widget->windowHandle() && widget->windowHandle() == receiver;
        });
        return found == widgets.end() ? nullptr : *found;
    }

    KeyMonitor::Answer ask(const QWidget* window, QKeyEvent* event) {
        const auto monitors = m_monitors;
        for (auto it = monitors.rbegin(); it != monitors.rend(); ++it) {
            const auto& monitor = **it;
            if (!monitor.handler ||
                (monitor.hasWindow && (!monitor.window || monitor.window->window() != window)))
                continue;
            const auto handler = monitor.handler; // it may remove itself
            if (handler(event) == KeyMonitor::Swallow) return KeyMonitor::Swallow;
        }
        return KeyMonitor::Pass;
    }

    std::vector<std::shared_ptr<Monitor>> m_monitors;
    KeyMonitor::Token m_lastToken = 0;
    std::optional<Press> m_press;
};

} // namespace

KeyMonitor::Token KeyMonitor::install(QWidget* window, Handler handler) {
    return Watcher::shared().install(window, std::move(handler));
}

void KeyMonitor::remove(Token token) {
    Watcher::shared().remove(token);
}

} // namespace lorimel
