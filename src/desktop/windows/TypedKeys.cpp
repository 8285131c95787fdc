/*
 * Sends made-up key strokes through Qt and uses them to give shortcuts to layouts without Latin
 * letters. A monitor callback translates a pressed key by its place on the keyboard; where that
 * changes the key of a command, it swallows the original and types the translated one.
 */
#include "windows/TypedKeys.h"

#include <QApplication>
#include <QMenu>
#include <QPointer>
#include <string_view>

#include "windows/KeyMonitor.h"

// Exported for the tests of Qt, which type with it.
Q_GUI_EXPORT void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key,
                                    Qt::KeyboardModifiers modifiers, const QString& text, bool isRepeated,
                                    ushort count);

namespace lorimel {

void typeKey(QWindow& window, int key, Qt::KeyboardModifiers modifiers, const QString& text,
             bool isRepeated) {
    const QPointer<QWindow> guard = &window; // the key may close it
    for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease})
        if (guard) qt_handleKeyEvent(guard, type, key, modifiers, text, isRepeated, 1);
}

int latinKey(const QKeyEvent& event) {
    // The rows of a keyboard, and the number that X and Wayland give to their first key.
    static constexpr struct {
        quint32 first;
        std::string_view keys;
    } rows[] = {{24, "QWERTYUIOP[]"}, {38, "ASDFGHJKL;'`"}, {51, "\\ZXCVBNM,./"}};
    constexpr int lastLatin = Qt::Key_ydiaeresis;
    // Latin-1 keys and the special ones from Escape upwards stay as they are, so only letters of
    // other scripts are looked up by place.
    if (event.key() <= lastLatin || event.key() >= Qt::Key_Escape) return event.key();
    // The subtraction is unsigned: a code below the row wraps to a huge number and fails the same
    // test as one beyond it. Code 38 gives place 14 in the first row of 12 keys, then place 0 in
    // the second, "A".
    for (const auto& row : rows)
        if (const quint32 place = event.nativeScanCode() - row.first; place < row.keys.size())
            return row.keys[place];
    return event.key();
}

void letAllLayoutsHaveShortcuts() {
    KeyMonitor::install(nullptr, [](const QKeyEvent* event) {
        const int key = latinKey(*event);
        const bool isCommand =
            event->modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier) ||
            qobject_cast<QMenu*>(QApplication::activePopupWidget());
        QWindow* const window = QGuiApplication::focusWindow();
        if (key == event->key() || !isCommand || !window) return KeyMonitor::Pass;
        typeKey(*window, key, event->modifiers(), QChar(key).toLower(), event->isAutoRepeat());
        return KeyMonitor::Swallow;
    });
}

} // namespace lorimel
