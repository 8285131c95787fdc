#include "windows/HeldKeys.h"

#include <QApplication>
#include <QTimer>
#include <QWindow>
#include <utility>
#include <vector>

#include "windows/SheetRegistry.h"

// Qt's own, by which its tests type: the key takes the way of any other, past shortcuts.
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key,
                                    Qt::KeyboardModifiers modifiers, const QString& text, bool isRepeated,
                                    ushort count);

namespace lorimel {

class HeldKeys::Queue : public QObject {
  public:
    static Queue* of(QWidget* page) {
        for (QObject* child : page->children())
            if (auto* queue = dynamic_cast<Queue*>(child)) return queue;
        return new Queue(page);
    }
    ~Queue() override { KeyMonitor::remove(m_monitor); }

    void hold() {
        ++m_holders;
        if (m_monitor) return;
        m_monitor = monitor(m_page);
        qApp->installEventFilter(this);
    }
    void letGo() {
        if (--m_holders == 0) deliver();
    }
    bool hasKeys() const { return !m_keys.empty(); }
    void forget() { m_keys.clear(); }

    KeyMonitor::Token monitor(QWidget* window) {
        return KeyMonitor::install(window, [queue = QPointer(this)](const QKeyEvent* event) {
            return queue ? queue->take(*event) : KeyMonitor::Pass;
        });
    }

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

    KeyMonitor::Answer take(const QKeyEvent& event) {
        if (event.key() == Qt::Key_Escape) {
            forget();
            return KeyMonitor::Pass;
        }
        m_keys.push_back({event.key(), event.modifiers(), event.text(), event.isAutoRepeat()});
        return KeyMonitor::Swallow;
    }

    // The desktop gives the window its keyboard back a moment after a box has gone.
    void deliver() {
        constexpr int pauseMs = 10, mostPauses = 30;
        if (m_holders > 0) return;
        if (!m_keys.empty() && !m_page->isActiveWindow() && m_pauses++ < mostPauses)
            return QTimer::singleShot(pauseMs, this, &Queue::deliver);
        m_pauses = 0;
        KeyMonitor::remove(std::exchange(m_monitor, 0));
        qApp->removeEventFilter(this);
        if (SheetRegistry::sheetOf(m_page)) forget(); // they were not meant for its question
        // One of them may begin what others have to wait for again, or close the page.
        const QPointer<QWindow> window = m_page->window()->windowHandle();
        for (const Key& key : std::exchange(m_keys, {}))
            for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
                if (window)
                    qt_handleKeyEvent(window, type, key.key, key.modifiers, key.text, key.isRepeated, 1);
    }

    QWidget* const m_page;
    int m_holders = 0, m_pauses = 0;
    KeyMonitor::Token m_monitor = 0; // of the page
    std::vector<Key> m_keys;
};

HeldKeys::HeldKeys(QWidget* page, QWidget* box) {
    if (!page) return;
    m_queue = Queue::of(page);
    m_queue->hold();
    if (box) m_monitor = m_queue->monitor(box);
}

HeldKeys::~HeldKeys() {
    KeyMonitor::remove(m_monitor);
    if (m_queue) m_queue->letGo();
}

bool HeldKeys::hasKeys() const {
    return m_queue && m_queue->hasKeys();
}

void HeldKeys::forget() {
    if (m_queue) m_queue->forget();
}

} // namespace lorimel
