/*
 * Shows a message bubble and a progress box in a test window and reads back the visible texts and
 * the calls to their blocks.
 */
#include "agreed/Messages.h"

#include <gtest/gtest.h>

#include <QToolButton>

#include "desktop/msgbox/TestWindow.h"
#include "support/FakeClock.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Messages, StandInABubble) {
    const TestWindow window;
    // A count instead of a flag also catches a block that is called twice.
    unsigned closes = 0;
    VQPopoverMessageShow(window.page, u"Paste"_s, u"3 rows"_s, [&](unsigned) { ++closes; });
    ASSERT_TRUE(shownPopover());
    shownPopover()->closePopover();
    EXPECT_EQ(closes, 1U);
}

TEST(Messages, AProgressBoxTellsItsStopAndNoTime) {
    FakeClock clock;
    const TestWindow window;
    const VQProgressBox box = VQProgressBoxCreate(), other = VQProgressBoxCreate();
    int stops = 0;
    VQProgressBoxSetStopBlock(box, [&] { ++stops; });
    VQProgressBoxDisableETA(box, true);
    // Without its button the box can still be stopped with Escape, which calls the stop block
    // once.
    VQProgressBoxShowStopButton(box, false);
    VQProgressBoxShow(box, window.page);
    EXPECT_FALSE(window.sheet()->findChild<QToolButton*>()->isVisible());
    VQProgressBoxSetDetailText(box, u"song.mp3"_s);
    VQProgressBoxSetProgress(box, 0.5);
    EXPECT_EQ(window.texts()[1], u"song.mp3"_s);
    window.press(Qt::Key_Escape);
    EXPECT_EQ(stops, 1);
    EXPECT_EQ(window.texts()[0], QString()); // in place of "Stopping..."

    // The second box was never shown; its stop state can be set and read all the same.
    VQProgressBoxSetStopPressed(other);
    EXPECT_TRUE(VQProgressBoxStopPressed(other));
}
