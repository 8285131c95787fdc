/*
 * These tests open message popovers over a line edit in a shown window, send them mouse and key
 * events, and check what is left on the screen. The fixture hands its own completion to every
 * popover, and closes gathers the flags in the order in which they end, so one vector tells how
 * often, in what order and why they closed. Keys go to a window handle and not to a widget,
 * because the tests are about which window gets a key and where it ends up.
 */
#include "msgbox/PopoverMessage.h"

#include <gmock/gmock.h>

#include <QDialog>
#include <QLineEdit>

#include "TestWindow.h"
#include "windows/KeyMonitor.h"
#include "windows/Responder.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

class PopoverMessageTest : public testing::Test {
  protected:
    PopoverMessageTest() {
        field.setGeometry(300, 200, 200, 30);
        field.show();
        field.setFocus();
        runPendingEvents();
    }

    void show(QWidget* view, const QString& title, const QString& message) {
        VQPopoverMessageShowWithOptions({.fromView = view, .title = title, .message = message}, note());
    }
    // One popover adds one entry, so a completion that ran twice or not at all would break the
    // ElementsAre checks.
    PopoverMessageCompletion note() {
        return [this](unsigned flags) { closes.push_back(flags); };
    }

    // The window comes first because the field is created inside its page. Members go in reverse
    // order, so the field leaves the page before the page is deleted and is not deleted a second
    // time as a child.
    TestWindow window;
    QLineEdit field{window.page};
    std::vector<unsigned> closes;
};

TEST_F(PopoverMessageTest, GoesAwayWithAClickOrAKeyThatIsNotLost) {
    show(&field, u"Paste"_s, u"<b>3</b> rows"_s);
    ASSERT_TRUE(shownPopover());
    // The title is the first label and the message the second, hence index 1.
    EXPECT_EQ(shownPopover()->findChildren<QLabel*>()[1]->text(), u"<b>3</b> rows"_s);
    // bottom() is the last row inside the popover, so it may touch the top row of the field but
    // cover nothing further down.
    EXPECT_LT(shownPopover()->geometry().bottom(), field.mapToGlobal(QPoint()).y() + 1);
    QTest::mouseClick(shownPopover(), Qt::LeftButton);
    EXPECT_FALSE(VQPopoverMessageIsShown());

    show(&field, {}, u"3 rows"_s);
    EXPECT_TRUE(VQPopoverMessageIsShown());
    // The key goes to the window below the popover: it closes the popover and still types its
    // letter.
    QTest::keyClick(window.page->window()->windowHandle(), Qt::Key_A);
    EXPECT_EQ(field.text(), u"a"_s);
    EXPECT_THAT(closes, ElementsAre(0, 0));
}

TEST_F(PopoverMessageTest, ALockedOneWaitsForItsButton) {
    VQPopoverMessageShowWithOptions(
        {.fromView = &field, .message = u"Hint"_s, .defaultButton = u"OK"_s, .popoverLocked = true}, note());
    // The second popover does not replace the first; both are open until the click below.
    VQPopoverMessageShowWithOptions({.fromView = &field, .message = u"Other"_s, .popoverLocked = true},
                                    note());
    QTest::mouseClick(window.page, Qt::LeftButton); // closes the one without a button
    EXPECT_THAT(closes, ElementsAre(0));
    ASSERT_TRUE(shownPopover());
    // Neither a click on the popover nor a letter closes a locked one with a button, though the
    // letter was sent to the popover's own window.
    QTest::mouseClick(shownPopover(), Qt::LeftButton);
    QTest::keyClick(shownPopover()->windowHandle(), Qt::Key_A);
    EXPECT_EQ(field.text(), u"a"_s); // one can work on beside it
    EXPECT_TRUE(VQPopoverMessageIsShown());
    // Return presses the default button, and only this way of closing reports
    // PopoverClosedByButton.
    QTest::keyClick(shownPopover()->windowHandle(), Qt::Key_Return);
    EXPECT_THAT(closes, ElementsAre(0, PopoverClosedByButton));
    EXPECT_FALSE(VQPopoverMessageIsShown());
}

TEST_F(PopoverMessageTest, EscapeClosesALockedOneWhereverTheKeyboardIs) {
    for (const bool isInWindow : {false, true}) {
        VQPopoverMessageShowWithOptions(
            {.fromView = &field, .message = u"Hint"_s, .defaultButton = u"OK"_s, .popoverLocked = true},
            note());
        ASSERT_TRUE(shownPopover());
        // The first round sends Escape to the popover's own window, the second to the window of
        // the field.
        QWidget* window = isInWindow ? field.window() : shownPopover();
        QTest::keyClick(window->windowHandle(), Qt::Key_Escape);
        EXPECT_FALSE(VQPopoverMessageIsShown());
    }
    EXPECT_THAT(closes, ElementsAre(0, 0));
}

TEST_F(PopoverMessageTest, EscapeClosesNothingElse) {
    int escapes = 0;
    // The monitor only counts and passes everything on. A count of 0 after the first Escape means
    // that the popover used it up before any monitor saw it; the second finds no popover and is
    // counted.
    const auto monitor = KeyMonitor::install(nullptr, [&](const QKeyEvent* event) {
        escapes += event->key() == Qt::Key_Escape;
        return KeyMonitor::Pass;
    });
    const auto escape = [&] { QTest::keyClick(window.page->window()->windowHandle(), Qt::Key_Escape); };
    show(&field, {}, u"3 rows"_s);
    escape();
    EXPECT_FALSE(VQPopoverMessageIsShown());
    EXPECT_EQ(escapes, 0);
    escape();
    EXPECT_EQ(escapes, 1);
    // The handler refers to a local variable, so it must be gone before the test returns.
    KeyMonitor::remove(monitor);
}

TEST_F(PopoverMessageTest, TypingOnWithAButtonInTheWayLosesNoLetter) {
    const auto typeOver = [&](Qt::Key key) {
        VQPopoverMessageShowWithOptions({.fromView = &field, .message = u"Hint"_s, .defaultButton = u"OK"_s},
                                        note());
        QTest::keyClick(shownPopover()->windowHandle(), key);
        EXPECT_FALSE(VQPopoverMessageIsShown());
    };
    typeOver(Qt::Key_A);
    typeOver(Qt::Key_Escape);
    EXPECT_EQ(field.text(), u"a"_s);
    EXPECT_THAT(closes, ElementsAre(0, 0));
}

TEST_F(PopoverMessageTest, CommandsAreForTheWindowBelow) {
    VQPopoverMessageShowWithOptions(
        {.fromView = &field, .message = u"Hint"_s, .defaultButton = u"OK"_s, .popoverLocked = true}, note());
    field.setText(u"text"_s);
    // The command starts at the popover's focus widget, yet it has to select the text of the field
    // below.
    QWidget* keyboard = shownPopover()->focusWidget();
    ASSERT_TRUE(keyboard);
    EXPECT_TRUE(Responder::send(u"selectAll"_s, nullptr, keyboard));
    EXPECT_EQ(field.selectedText(), u"text"_s);

    QDialog question;
    SheetRegistry::attach(window.page, &question);
    EXPECT_FALSE(VQPopoverMessageIsShown()) << "it would cover the question";
}

TEST_F(PopoverMessageTest, WhatCannotBeSeenShowsNothing) {
    show(nullptr, {}, u"3 rows"_s);
    // The page is 500 high, so a rectangle at y 900 lies outside it and gives the popover nothing
    // to point at.
    VQPopoverMessageShowWithOptions({.fromView = &field, .fromViewRect = QRect(0, 900, 5, 5)}, note());
    field.hide();
    show(&field, {}, u"3 rows"_s);
    EXPECT_FALSE(VQPopoverMessageIsShown());
    // A popover that never showed does not run its completion either.
    EXPECT_TRUE(closes.empty());
}

TEST_F(PopoverMessageTest, ADeletedWindowTakesItAlong) {
    // This widget has no parent and is a window of its own, so it can be deleted without touching
    // the fixture's page.
    auto* other = new QWidget;
    other->show();
    show(other, {}, u"3 rows"_s);
    EXPECT_TRUE(VQPopoverMessageIsShown());
    delete other;
    EXPECT_FALSE(VQPopoverMessageIsShown());
}
