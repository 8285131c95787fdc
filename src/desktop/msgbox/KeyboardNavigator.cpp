/*
 * Turns the keys of a window into focus moves and clicks among a list of controls. `run` orders
 * the list, starts at the default button and installs a monitor that hands keys to handleKey. That
 * lets pass what belongs to shortcuts or to a focused editor, then tries letters, Return, Space,
 * Tab and arrows. Moves end in focusCurrent, which takes the default button along. m_current is an
 * index into m_holders, so it must be set anew whenever the list shrinks.
 */
#include "msgbox/KeyboardNavigator.h"

#include <QAbstractScrollArea>
#include <QAbstractSlider>
#include <QComboBox>
#include <QKeyEvent>
#include <algorithm>
#include <cstdlib>

#include "windows/TypedKeys.h"

namespace lorimel {

namespace {

// Controls whose places differ by less are level.
constexpr int levelStep = 5;

bool isArrow(int key) {
    return key == Qt::Key_Left || key == Qt::Key_Right || key == Qt::Key_Up || key == Qt::Key_Down;
}

// What the user edits or moves in needs all keys but Return.
bool keepsKey(const QWidget* focus, int key) {
    if (!focus || key == Qt::Key_Return || key == Qt::Key_Enter) return false;
    const bool editsText = focus->testAttribute(Qt::WA_InputMethodEnabled);
    // A list, combo box or slider gives up Tab but keeps its arrows; a text field keeps both.
    if (key == Qt::Key_Tab || key == Qt::Key_Backtab) return editsText;
    return editsText || qobject_cast<const QAbstractScrollArea*>(focus) ||
           qobject_cast<const QComboBox*>(focus) || qobject_cast<const QAbstractSlider*>(focus);
}

// Window coordinates make controls with different parents comparable, and the bottom edge puts a
// check box level with a taller button beside it.
QPoint placeOf(const QWidget& view) {
    return view.mapTo(view.window(), view.rect().bottomLeft());
}

bool liesInDirection(int key, const QPoint& from, const QPoint& to) {
    switch (key) {
        case Qt::Key_Left:
            return to.x() < from.x();
        case Qt::Key_Right:
            return to.x() > from.x();
        case Qt::Key_Up:
            return to.y() < from.y();
        default:
            return to.y() > from.y();
    }
}

// Counts whole steps: 4 pixels give 0, 5 give 1 and 12 give 2.
int distance(int a, int b) {
    return std::abs(a - b) / levelStep;
}

} // namespace

VQKeyboardNavigator::VQKeyboardNavigator(QWidget* window, unsigned flags)
    : m_window(window), m_flags(flags) {}

// The monitor's callback holds `this`, so it must not outlive the navigator.
VQKeyboardNavigator::~VQKeyboardNavigator() {
    uninstall();
}

void VQKeyboardNavigator::addButtons(const QList<QPushButton*>& buttons) {
    for (QPushButton* button : buttons) add(button, button);
}

void VQKeyboardNavigator::addCheckboxes(const QList<QAbstractButton*>& checkboxes) {
    for (QAbstractButton* checkbox : checkboxes) add(checkbox, nullptr);
}

void VQKeyboardNavigator::add(QAbstractButton* view, QPushButton* button) {
    // Else a dialog gives its default back to another button when a check box takes the focus.
    if (button) button->setAutoDefault(false);
    m_holders.push_back({view, button});
}

void VQKeyboardNavigator::run() {
    // A second call while the monitor is installed does nothing.
    if (!m_window || m_monitor) return;
    // Positions are real only after layout, so the window should be on screen by now, as in
    // alertDidShow. Here exact pixels count, without the tolerance the arrows have.
    if (m_flags & SortByPosition) {
        std::stable_sort(m_holders.begin(), m_holders.end(), [](const Holder& a, const Holder& b) {
            const QPoint placeA = placeOf(*a.view), placeB = placeOf(*b.view);
            return std::pair(placeA.y(), placeA.x()) < std::pair(placeB.y(), placeB.x());
        });
    }
    const auto standard = std::find_if(m_holders.begin(), m_holders.end(),
                                       [](const Holder& holder) { return holder.isDefault(); });
    m_current = standard == m_holders.end() ? 0 : size_t(standard - m_holders.begin());
    m_monitor = KeyMonitor::install(m_window, [this](QKeyEvent* event) { return handleKey(*event); });
}

void VQKeyboardNavigator::uninstall() {
    KeyMonitor::remove(m_monitor);
    m_monitor = 0;
    // Controls must be added again before another `run`.
    m_holders.clear();
}

KeyMonitor::Answer VQKeyboardNavigator::handleKey(const QKeyEvent& event) {
    // Shift is not among them, since Shift+Tab moves backwards.
    if (event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
        return KeyMonitor::Pass;
    const QWidget* focus = m_window ? m_window->focusWidget() : nullptr;
    if (keepsKey(focus, event.key())) return KeyMonitor::Pass;

    // Controls may be destroyed while the navigator runs. This has to come before selectByLetter
    // and the moves, which use each view unchecked.
    if (std::erase_if(m_holders, [](const Holder& holder) { return !holder.view; }) > 0) m_current = 0;
    if (m_holders.empty()) return KeyMonitor::Pass;
    if (selectByLetter(event)) return KeyMonitor::Swallow;
    const auto focused = std::find_if(m_holders.begin(), m_holders.end(),
                                      [&](const Holder& holder) { return holder.view == focus; });
    // A click or Qt itself may have moved the focus, so the next step starts from where it is now.
    // With the focus elsewhere, the last position stays.
    if (focused != m_holders.end()) m_current = size_t(focused - m_holders.begin());

    switch (event.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter: {
            const auto holders = m_holders; // a click may end the navigator
            // isDefault checks the guarded view first, so a button that an earlier click destroyed
            // is skipped.
            for (const Holder& holder : holders)
                if (holder.isDefault()) holder.button->click();
            // Swallowed even without a default button; passed on, it would reach the dialog, which
            // handles Return itself.
            return KeyMonitor::Swallow;
        }
        case Qt::Key_Space: // a focused button or check box takes it itself
            if (focused != m_holders.end() || !m_holders[m_current].isDefault()) return KeyMonitor::Pass;
            m_holders[m_current].button->click();
            return KeyMonitor::Swallow;
        default:
            // Where nothing lies, a focused button would take an arrow for Tab.
            return select(event) || (isArrow(event.key()) && focused != m_holders.end()) ? KeyMonitor::Swallow
                                                                                         : KeyMonitor::Pass;
    }
}

// Moves on until a control takes the focus; disabled ones are passed over.
bool VQKeyboardNavigator::select(const QKeyEvent& event) {
    const size_t count = m_holders.size();
    const bool backwards = event.key() == Qt::Key_Backtab || event.modifiers() & Qt::ShiftModifier;
    // One attempt for each control at most, so the loop ends when all are disabled. Going back
    // adds count - 1 because the index is unsigned: from 0 of 3 controls it leads to (0 + 2) % 3 =
    // 2. An arrow that meets a disabled control searches on from there.
    for (size_t attempt = 0; attempt < count; ++attempt) {
        if (event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab)
            m_current = (m_current + (backwards ? count - 1 : 1)) % count;
        else if (!isArrow(event.key()) || !selectInDirection(event.key()))
            return false;
        if (focusCurrent()) return true;
    }
    return false;
}

// A letter presses nothing, since it may have been meant for what lies below.
bool VQKeyboardNavigator::selectByLetter(const QKeyEvent& event) {
    // QKeySequence::mnemonic yields Alt with the letter, Alt+S for "&Save", so the bare key gets
    // Alt added to compare equal.
    const QKeySequence letter(Qt::ALT | Qt::Key(latinKey(event)));
    const auto found = std::ranges::find_if(m_holders, [&](const Holder& holder) {
        return QKeySequence::mnemonic(holder.view->text()) == letter;
    });
    if (found == m_holders.end()) return false;
    m_current = size_t(found - m_holders.begin());
    // If the control is disabled the answer is false, and handleKey goes on with the key.
    return focusCurrent();
}

// The nearest control on both axes; the first of several, but downwards the leftmost.
bool VQKeyboardNavigator::selectInDirection(int key) {
    constexpr int far = 65535;
    int bestX = far, bestAcross = far, bestDown = far;
    const QPoint from = placeOf(*m_holders[m_current].view);
    std::optional<size_t> best;
    for (size_t i = 0; i < m_holders.size(); ++i) {
        const QPoint to = placeOf(*m_holders[i].view);
        if (i == m_current || !liesInDirection(key, from, to)) continue;
        const int across = distance(from.x(), to.x()), down = distance(from.y(), to.y());
        // A candidate must be no farther than the best on either axis; one that is nearer across
        // but farther down loses to the one found earlier.
        if (across > bestAcross || down > bestDown) continue;
        // Down from x = 100, controls at 60 and 140 are both 8 steps across; at equal height the
        // one at 60 wins, whatever their order in the list.
        if (across == bestAcross && down == bestDown && (key != Qt::Key_Down || to.x() > bestX)) continue;
        best = i;
        bestX = to.x();
        bestAcross = across;
        bestDown = down;
    }
    if (best) m_current = *best;
    return best.has_value();
}

bool VQKeyboardNavigator::focusCurrent() {
    const Holder& current = m_holders[m_current];
    // Focus and default stay as they were, and `select` tries the next one.
    if (!current.view->isEnabled()) return false;
    current.view->setFocus(Qt::TabFocusReason);
    m_window->setAttribute(Qt::WA_KeyboardFocusChange); // so that one sees where the keyboard is
    // On a check box the default stays with the button that had it, so Return still presses that
    // one.
    if (!current.button) return true;
    // Return clicks every holder that is default, so no other may remain so.
    for (const Holder& holder : m_holders)
        if (holder.button && holder.view != current.view) holder.button->setDefault(false);
    current.button->setDefault(true);
    return true;
}

} // namespace lorimel
