/*
 * Key monitors are installed, for one window or with null for all, and the tests count what they
 * see against what reaches the controls. Qt may deliver one press several times, to the window,
 * the focus widget and its parents, yet a monitor must get it once and first. The other tests let
 * a handler remove itself or swap dialogs in the middle of a press, where the rest of that press
 * must not leak to a control or to the next dialog.
 */
#include "windows/KeyMonitor.h"

#include <gtest/gtest.h>

#include <QDialog>
#include <QLineEdit>
#include <QPushButton>
#include <QShortcut>
#include <QTest>
#include <QWindow>

#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class KeyMonitorTest : public testing::Test {
  protected:
    KeyMonitorTest() {
        window.show();
        window.activateWindow();
        editor.setFocus();
        // A constructor cannot return early from an ASSERT, so this one only expects.
        EXPECT_TRUE(waitUntil([this] { return window.isActiveWindow(); }));
    }

    // Through the window, as the keyboard does it, and straight to the widget.
    void press(Qt::Key key) {
        // Each call makes two presses, one by way of the focus and one directly, so seen grows by
        // 2.
        QTest::keyClick(window.windowHandle(), key);
        QTest::keyClick(&editor, key);
    }

    QWidget window;
    QLineEdit editor{&window};
};

TEST_F(KeyMonitorTest, SeesEachPressOnceAndBeforeTheControls) {
    int seen = 0;
    const auto token = KeyMonitor::install(&window, [&](QKeyEvent* event) {
        ++seen;
        return event->key() == Qt::Key_A ? KeyMonitor::Swallow : KeyMonitor::Pass;
    });
    press(Qt::Key_A);
    press(Qt::Key_A);
    EXPECT_EQ(seen, 4);
    press(Qt::Key_B);
    // An ignored key travels on from the editor to the window, but is still counted once per
    // press: 4 for A, 2 for B and 2 for Up make 8.
    press(Qt::Key_Up); // the editor leaves it to its parents
    EXPECT_EQ(seen, 8);
    EXPECT_EQ(editor.text(), u"bb"_s);
    KeyMonitor::remove(token);
    press(Qt::Key_A);
    EXPECT_EQ(seen, 8);
}

TEST_F(KeyMonitorTest, ComesBeforeShortcutsAndMayRemoveItself) {
    QShortcut shortcut(QKeySequence(Qt::Key_F5), &window);
    int fired = 0, seen = 0;
    QObject::connect(&shortcut, &QShortcut::activated, [&] { ++fired; });
    // The token exists before the handler, which refers to it and reads it only when a key comes,
    // after install has returned.
    KeyMonitor::Token token = 0;
    token = KeyMonitor::install(&window, [&](QKeyEvent*) {
        ++seen;
        KeyMonitor::remove(token);
        return KeyMonitor::Swallow;
    });
    // The first press is swallowed although its handler has just removed itself; the second finds
    // no monitor and fires the shortcut.
    QTest::keyClick(window.windowHandle(), Qt::Key_F5);
    EXPECT_EQ(fired, 0);
    QTest::keyClick(window.windowHandle(), Qt::Key_F5);
    EXPECT_EQ(fired, 1);
    EXPECT_EQ(seen, 1);
}

TEST_F(KeyMonitorTest, APressThatEndsTheLastMonitorGoesNoFurther) {
    int seen = 0, clicks = 0;
    // The second round repeats this with a new monitor after the first has gone, so both
    // installing and removing start from an empty list.
    for (int dialogs = 1; dialogs <= 2; ++dialogs) {
        auto* dialog = new QDialog(&window);
        auto* button = new QPushButton(dialog);
        QObject::connect(button, &QPushButton::clicked, [&] { ++clicks; });
        dialog->open();
        runPendingEvents();
        KeyMonitor::Token token = 0;
        token = KeyMonitor::install(dialog, [&](QKeyEvent*) {
            ++seen;
            KeyMonitor::remove(token);
            return KeyMonitor::Swallow;
        });
        // Return would click the button, which a QDialog treats as its default, if the press went
        // on after its monitor was removed.
        QTest::keyClick(dialog->windowHandle(), Qt::Key_Return);
        EXPECT_EQ(seen, dialogs);
        dialog->hide();
    }
    EXPECT_EQ(clicks, 0);
}

// The rest of a press that closes a box goes to nobody when another box comes at once.
TEST_F(KeyMonitorTest, TheSameKeyInTheNextBoxIsANewPress) {
    QDialog question(&window), result(&window);
    int seen = 0;
    const auto token = KeyMonitor::install(nullptr, [&](QKeyEvent*) {
        ++seen;
        // The handler closes one dialog and opens the next while the press is still being
        // delivered. A count of 1 shows that its remainder does not reach the monitor again
        // through the new dialog.
        question.hide();
        result.open();
        return KeyMonitor::Swallow;
    });
    question.open();
    runPendingEvents();
    QTest::keyClick(question.windowHandle(), Qt::Key_Return);
    EXPECT_EQ(seen, 1);
    // Without the pause the second Return could carry the same time and pass for the rest of the
    // first.
    QTest::qWait(5); // a press is known by its time
    QTest::keyClick(result.windowHandle(), Qt::Key_Return);
    EXPECT_EQ(seen, 2);
    KeyMonitor::remove(token);
}
