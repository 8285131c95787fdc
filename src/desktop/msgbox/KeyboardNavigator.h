#pragma once

#include <QPointer>
#include <QPushButton>
#include <functional>
#include <vector>

#include "windows/KeyMonitor.h"

namespace lorimel {

// Lets the keyboard move among the buttons and check boxes of an alert or a popover and press them. Tab and
// the arrows carry the default button along, Return presses it, Space presses the control that has the focus.
class VQKeyboardNavigator {
  public:
    // Tab visits the controls in the order in which they were added, or by their position.
    enum Flags : unsigned { KeepAddingOrder = 0, SortByPosition = 1 };

    explicit VQKeyboardNavigator(QWidget* window, unsigned flags = KeepAddingOrder);
    ~VQKeyboardNavigator();
    VQKeyboardNavigator(const VQKeyboardNavigator&) = delete;
    VQKeyboardNavigator& operator=(const VQKeyboardNavigator&) = delete;

    void addButtons(const QList<QPushButton*>& buttons);
    void addCheckboxes(const QList<QAbstractButton*>& checkboxes);

    // From now on the keys of the window are handled, until `uninstall` or the end of the navigator.
    void run();
    void uninstall();

  private:
    struct Holder {
        QPointer<QAbstractButton> view;
        QPushButton* button; // null for a check box

        bool isDefault() const { return view && button && button->isDefault(); }
    };

    KeyMonitor::Answer handleKey(const QKeyEvent& event);
    bool select(const QKeyEvent& event);
    bool selectInDirection(int key);
    bool selectByLetter(const QKeyEvent& event);
    bool focusCurrent();
    void add(QAbstractButton* view, QPushButton* button);

    QPointer<QWidget> m_window;
    unsigned m_flags;
    std::vector<Holder> m_holders; // in the order of Tab
    size_t m_current = 0;
    KeyMonitor::Token m_monitor = 0;
};

} // namespace lorimel
