#pragma once

#include <QPointer>
#include <QWidget>

#include "windows/KeyMonitor.h"

namespace lorimel {

// Keys that are typed while their page cannot take them yet. They wait as long as somebody holds them, and
// then arrive there in their order. Escape does not wait: it ends what the others wait for, and they are
// forgotten.
class HeldKeys {
  public:
    // Those of the page's window, and of the box that has the keyboard meanwhile.
    explicit HeldKeys(QWidget* page, QWidget* box = nullptr);
    ~HeldKeys();
    HeldKeys(const HeldKeys&) = delete;
    HeldKeys& operator=(const HeldKeys&) = delete;

    bool hasKeys() const;
    void forget();
    void waitForKeyboard(); // also those that come until the page has it back

  private:
    class Queue; // of a page, however many hold its keys

    QPointer<Queue> m_queue;
};

} // namespace lorimel
