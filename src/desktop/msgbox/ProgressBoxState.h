#pragma once

#include <QPointer>
#include <atomic>
#include <mutex>
#include <vector>

#include "msgbox/ProgressBox.h"
#include "msgbox/ProgressWindow.h"

namespace lorimel {

// What is behind the handle of a progress box.
struct ProgressBoxState {
    std::atomic<bool> stopPressed = false;

    // Of the main thread.
    QPointer<ProgressWindow> window; // null when the box is closed
    std::function<void()> stopBlock;

    // What workers have sent and the main thread has not shown yet.
    enum class Element { Text, Detail, Progress, Mode };
    struct Update {
        Element element;
        std::function<void(ProgressWindow&)> apply;
    };
    std::mutex mutex;
    std::vector<Update> waiting;

    ~ProgressBoxState();
    void stop();
};

} // namespace lorimel
