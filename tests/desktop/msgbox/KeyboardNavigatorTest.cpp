/*
 * Checks where Tab and the arrows lead among the buttons and check boxes given to a navigator, and
 * which button Return then presses. The fixture sets five controls at fixed places and gives the
 * navigator four; the text field shares the window without being one of them. Keys are sent to the
 * window, so they reach the focused control by way of the navigator. Two tests repeat this with a
 * real alert, whose dialog also manages a default button.
 */
#include "msgbox/KeyboardNavigator.h"

#include <gtest/gtest.h>

#include <QCheckBox>
#include <QLineEdit>
#include <QTest>
#include <QWindow>

#include "TestWindow.h"
#include "msgbox/MessageBox.h"
#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// Three buttons in a row with a check box above the first and a text field beside it.
class KeyboardNavigatorTest : public testing::Test {
  protected:
    KeyboardNavigatorTest() {
        place(&check, 0, 0);
        place(&field, 200, 0);
        place(&left, 0, 100);
        place(&middle, 100, 103); // level with the others but for a little
        place(&right, 200, 100);
        middle.setDefault(true);
        for (QPushButton* button : {&left, &middle, &right})
            QObject::connect(button, &QPushButton::clicked, [this, button] { clicked = button->text(); });
        window.show();
        window.activateWindow();
        // A widget has the focus only while its window is active, so the navigator is started
        // after this wait.
        EXPECT_TRUE(waitUntil([this] { return window.isActiveWindow(); }));
        navigator.addButtons({&left, &middle, &right});
        navigator.addCheckboxes({&check});
        navigator.run();
    }

    void place(QWidget* view, int x, int y) {
        view->setParent(&window);
        view->setGeometry(x, y, 80, 30);
    }
    void press(Qt::Key key) { QTest::keyClick(window.windowHandle(), key); }
    // Gives null if no button or two buttons are the default, so a comparison with one button also
    // notices a second that was left behind.
    const QWidget* defaultButton() const {
        const QPushButton* found = nullptr;
        for (const QPushButton* button : {&left, &middle, &right})
            if (button->isDefault()) found = found ? nullptr : button;
        return found;
    }

    // The order of members matters. They are destroyed from the last to the first: the navigator
    // while its controls exist, then the controls, which leave their parent before the window
    // could delete them.
    QWidget window;
    QPushButton left{u"left"_s}, middle{u"middle"_s}, right{u"right"_s};
    QCheckBox check{u"check"_s};
    QLineEdit field;
    QString clicked;
    VQKeyboardNavigator navigator{&window};
};

TEST_F(KeyboardNavigatorTest, TabCarriesTheDefaultButtonAlongAndWraps) {
    // No control has the focus now, so Tab starts from the default button, the middle one, and
    // reaches the right one.
    window.setFocus();
    press(Qt::Key_Tab);
    EXPECT_EQ(defaultButton(), &right);
    press(Qt::Key_Tab); // a check box leaves the default button alone
    EXPECT_TRUE(check.hasFocus());
    EXPECT_EQ(defaultButton(), &right);
    press(Qt::Key_Space);
    EXPECT_TRUE(check.isChecked());
    // The check box comes after the buttons, and from there the round begins again at the left
    // button.
    press(Qt::Key_Tab);
    EXPECT_EQ(defaultButton(), &left);
    press(Qt::Key_Backtab);
    EXPECT_TRUE(check.hasFocus());
    // On a check box Return goes to the default button, which is still the left one.
    press(Qt::Key_Return);
    EXPECT_EQ(clicked, u"left"_s);
}

TEST_F(KeyboardNavigatorTest, ArrowsMoveByPlaceAndPassOverDisabledControls) {
    middle.setFocus();
    press(Qt::Key_Left);
    EXPECT_EQ(defaultButton(), &left);
    middle.setEnabled(false);
    press(Qt::Key_Right);
    EXPECT_EQ(defaultButton(), &right);
    // Unlike Tab, an arrow does not wrap: at the end of the row nothing changes.
    press(Qt::Key_Right);
    EXPECT_EQ(defaultButton(), &right);
    // The field lies straight above the right button, but the navigator was not given it and goes
    // to the check box.
    press(Qt::Key_Up);
    EXPECT_TRUE(check.hasFocus());
    press(Qt::Key_Down);
    EXPECT_EQ(defaultButton(), &left);
    press(Qt::Key_Space);
    EXPECT_EQ(clicked, u"left"_s);
}

TEST_F(KeyboardNavigatorTest, ATextFieldKeepsItsKeysButNotReturn) {
    field.setFocus();
    press(Qt::Key_A);
    press(Qt::Key_Space);
    press(Qt::Key_Left);
    // After "a" and a space, Left puts the cursor between them, so the letter makes "ab ". Had the
    // navigator taken Space or Left, the text would differ.
    press(Qt::Key_B);
    EXPECT_EQ(field.text(), u"ab "_s);
    EXPECT_EQ(defaultButton(), &middle);
    press(Qt::Key_Return);
    EXPECT_EQ(clicked, u"middle"_s);
}

// A dialog has a default button of its own, which comes back when a button loses the focus.
TEST(KeyboardNavigator, ACheckBoxLeavesTheChosenButtonOfAnAlert) {
    const TestWindow window;
    int chosen = 0;
    VQMessageBoxYesNo(window.page, u"Change Case"_s, u"All cells?"_s, VQMessageBoxFlagSuppressionButton,
                      nullptr, [&](int answer, bool) { chosen = answer; });
    ASSERT_TRUE(waitUntil([&] { return window.sheet()->isActiveWindow(); }));
    // Right moves from Yes to No and Up to the check box. Space then belongs to the box, and
    // Return must still press No.
    window.press(Qt::Key_Right);
    window.press(Qt::Key_Up);
    EXPECT_TRUE(window.sheet()->testAttribute(Qt::WA_KeyboardFocusChange)); // one sees where the keyboard is
    window.press(Qt::Key_Space);
    window.press(Qt::Key_Return);
    EXPECT_TRUE(waitUntil([&] { return chosen != 0; }));
    EXPECT_EQ(chosen, VQMessageBoxAnswerNo);
}

TEST(KeyboardNavigator, ALetterChoosesAButtonAndReturnPressesIt) {
    const TestWindow window;
    int chosen = 0;
    VQMessageBoxYesNo(window.page, u"Change Case"_s, u"All cells?"_s, 0, nullptr,
                      [&](int answer, bool) { chosen = answer; });
    ASSERT_TRUE(waitUntil([&] { return window.sheet()->isActiveWindow(); }));
    window.press(Qt::Key_N);
    // The letter alone just selects the button; 0 is none of the answers and means that nothing
    // was pressed.
    EXPECT_EQ(chosen, 0);
    window.press(Qt::Key_Return);
    EXPECT_TRUE(waitUntil([&] { return chosen != 0; }));
    EXPECT_EQ(chosen, VQMessageBoxAnswerNo);
}

TEST_F(KeyboardNavigatorTest, AClickMayEndTheNavigatorAndItsButtons) {
    auto* closing = new QPushButton(u"close"_s, &window);
    auto own = std::make_unique<VQKeyboardNavigator>(&window);
    closing->setDefault(true);
    // The navigator is destroyed in the middle of its own key press and must not touch its members
    // afterwards.
    QObject::connect(closing, &QPushButton::clicked, [&] { own.reset(); });
    own->addButtons({closing, &left});
    own->run();
    press(Qt::Key_Return);
    EXPECT_FALSE(own);
    // The same Return has pressed none of the fixture's buttons as well.
    EXPECT_TRUE(clicked.isEmpty());
}
