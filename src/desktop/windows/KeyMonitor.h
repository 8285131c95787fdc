#pragma once

#include <QKeyEvent>
#include <QWidget>
#include <functional>

namespace lorimel {

// Sees each key press of a window once, before shortcuts and controls do.
class KeyMonitor {
  public:
    enum Answer { Pass, Swallow };
    using Handler = std::function<Answer(QKeyEvent*)>;
    using Token = quint64; // 0 is no monitor

    // The newest monitor is asked first. A monitor ends with its window, or by `remove`, which may be called
    // from inside a handler. A null window stands for every window.
    static Token install(QWidget* window, Handler handler);
    static void remove(Token token);
};

} // namespace lorimel
