#include "windows/HeldKeys.h"

#include <QApplication>
#include <QTimer>
#include <QWindow>
#include <utility>
#include <vector>

#include "windows/Composition.h"
#include "windows/SheetRegistry.h"
#include "windows/TypedKeys.h"

namespace lorimel {

class HeldKeys::Queue : public QObject {
  public:
    static Queue* of(QWidget* page) {
        for (QObject* child : page->children())
            if (auto* queue = dynamic_cast<Queue*>(child)) return queue;
        return new Queue(page);
    }
    ~Queue() override { stop(); }

    void hold(QWidget* box) {
        if (m_monitors.empty()) {
            monitor(m_page);
            qApp->installEventFilter(this);
            keepCompositionsInPlace(); // what comes twice is no key
        }
        if (box) monitor(box);
        ++m_holders;
    }
    void letGo() {
        if (--m_holders == 0) deliver();
    }
    bool hasKeys() const { return !m_keys.empty(); }
    void forget() { m_keys.clear(); }
    void waitForKeyboard() { m_isWaiting = true; }

  protected:
    // What a dead key or an input method writes comes as a text.
    bool eventFilter(QObject* receiver, QEvent* event) override {
        if (event->type() != QEvent::InputMethod) return false;
        const auto* const widget = qobject_cast<QWidget*>(receiver);
        if (!widget || widget->window() != m_page->window()) return false;
        const QString text = static_cast<QInputMethodEvent*>(event)->commitString();
        if (!text.isEmpty()) m_keys.push_back({.text = text});
        return true;
    }

  private:
    struct Key {
        int key = 0;
        Qt::KeyboardModifiers modifiers = {};
        QString text = {};
        bool isRepeated = false;
    };

    explicit Queue(QWidget* page) : QObject(page), m_page(page) {}

    void monitor(QWidget* window) {
        m_monitors.push_back(
            KeyMonitor::install(window, [this](const QKeyEvent* event) { return take(*event); }));
    }
    void stop() {
        for (const KeyMonitor::Token monitor : std::exchange(m_monitors, {})) KeyMonitor::remove(monitor);
        qApp->removeEventFilter(this);
    }

    KeyMonitor::Answer take(const QKeyEvent& event) {
        if (event.key() == Qt::Key_Escape) {
            forget();
            return KeyMonitor::Pass;
        }
        const bool isCommand = event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier);
        m_keys.push_back({isCommand ? latinKey(event) : event.key(), event.modifiers(), event.text(),
                          event.isAutoRepeat()});
        return KeyMonitor::Swallow;
    }

    // The desktop gives the window its keyboard back a moment after a box has gone. Until then keys are still
    // on their way to the box.
    void deliver() {
        constexpr int pauseMs = 10, mostPauses = 100;
        if (m_holders > 0) return;
        if ((m_isWaiting || hasKeys()) && !m_page->isActiveWindow() && m_pauses++ < mostPauses)
            return QTimer::singleShot(pauseMs, this, &Queue::deliver);
        m_pauses = 0;
        m_isWaiting = false;
        stop();
        if (SheetRegistry::sheetOf(m_page)) forget(); // they were not meant for its question
        // One of them may begin what others have to wait for again, or close the page.
        const QPointer<QWindow> window = m_page->window()->windowHandle();
        for (const Key& key : std::exchange(m_keys, {}))
            if (window) typeKey(*window, key.key, key.modifiers, key.text, key.isRepeated);
    }

    QWidget* const m_page;
    int m_holders = 0, m_pauses = 0;
    bool m_isWaiting = false;
    std::vector<KeyMonitor::Token> m_monitors; // of the page and the boxes
    std::vector<Key> m_keys;
};

HeldKeys::HeldKeys(QWidget* page, QWidget* box) {
    if (!page) return;
    m_queue = Queue::of(page);
    m_queue->hold(box);
}

HeldKeys::~HeldKeys() {
    if (m_queue) m_queue->letGo();
}

bool HeldKeys::hasKeys() const {
    return m_queue && m_queue->hasKeys();
}

void HeldKeys::waitForKeyboard() {
    if (m_queue) m_queue->waitForKeyboard();
}

void HeldKeys::forget() {
    if (m_queue) m_queue->forget();
}

} // namespace lorimel
