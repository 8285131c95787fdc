/*
 * Tests a Popover against a real window on the screen, with clicks sent through QTest and a spy
 * that counts didClose. The fixture shows the window before each test, because show refuses an
 * anchor that cannot be seen.
 */
#include "windows/Popover.h"

#include <gtest/gtest.h>

#include <QLabel>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTest>

#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class PopoverTest : public testing::Test {
  protected:
    PopoverTest() {
        window.resize(600, 400);
        view.setGeometry(100, 100, 200, 50);
        window.move(100, 100);
        window.show();
        runPendingEvents();
    }

    QWidget window;
    QWidget view{&window};
    // Has no parent here, so a test that never opens it deletes it by hand. It comes before the
    // spy, which connects to it on construction.
    Popover* popover = new Popover(new QLabel(u"Three files were saved"_s));
    QSignalSpy closes{popover, &Popover::didClose};
};

TEST_F(PopoverTest, StandsOnTheAskedSideAndClosesOnce) {
    ASSERT_TRUE(popover->show(&view, view.rect(), Popover::Below, true));
    EXPECT_GT(popover->geometry().top(), view.mapToGlobal(view.rect().bottomLeft()).y());
    EXPECT_TRUE(popover->isShown());
    // The point lies outside the view, which ends at x 299 and y 149.
    QTest::mouseClick(&window, Qt::LeftButton, {}, {500, 300});
    EXPECT_FALSE(popover->isShown());
    popover->closePopover();
    EXPECT_EQ(closes.count(), 1);
}

TEST_F(PopoverTest, ALockedOneStaysUntilItsWindowGoes) {
    // A refusal holds against clicks and closePopover, but not against the window being hidden.
    popover->setMayClose([] { return false; });
    ASSERT_TRUE(popover->show(&view, view.rect(), Popover::Above, true));
    QTest::mouseClick(&window, Qt::LeftButton, {}, {500, 300});
    EXPECT_FALSE(popover->closePopover());
    EXPECT_TRUE(popover->isVisible());
    window.hide();
    EXPECT_FALSE(popover->isShown());
    EXPECT_EQ(closes.count(), 1);
}

TEST_F(PopoverTest, GrowsWithItsContent) {
    ASSERT_TRUE(popover->show(&view, view.rect(), Popover::Below, true));
    const int width = popover->width();
    static_cast<QLabel*>(popover->content())->setText(u"Three hundred and twenty-one files were saved"_s);
    runPendingEvents();
    EXPECT_GT(popover->width(), width);
    // The mask has to grow as well, or the new part would be cut off.
    EXPECT_GT(popover->mask().boundingRect().width(), width);
    popover->closePopover();
}

TEST_F(PopoverTest, AnUnseenAnchorOpensNothing) {
    // The view is only 50 high, so a rectangle at y 500 lies wholly outside it.
    EXPECT_FALSE(popover->show(&view, QRect(0, 500, 10, 10), Popover::Below, true));
    view.hide();
    EXPECT_FALSE(popover->show(&view, view.rect(), Popover::Below, true));
    EXPECT_FALSE(popover->isShown());
    EXPECT_EQ(closes.count(), 0);
    delete popover;
}

TEST_F(PopoverTest, OpensAtACellThatIsBeingEdited) {
    QLineEdit editor(&view);
    editor.setGeometry(view.rect());
    editor.show();
    EXPECT_TRUE(popover->show(&view, QRect(10, 10, 50, 20), Popover::Below, true));
}
