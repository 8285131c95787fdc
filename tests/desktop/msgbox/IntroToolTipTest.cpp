/*
 * Checks when an introductory tip may appear: once for an identifier unless a period is given, one
 * at a time, at a distance to other tips, and over an enabled anchor in a calm, active window.
 * Time is a clock moved by hand. show() tells at once whether the rules let the tip through, and
 * answer() presses its button and moves the clock on.
 */
#include "msgbox/IntroToolTip.h"

#include <gmock/gmock.h>

#include <QAbstractButton>

#include "TestWindow.h"
#include "platform/NotificationCentre.h"
#include "support/FakeClock.h"
#include "support/PrivateSettings.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class IntroToolTipTest : public testing::Test {
  protected:
    IntroToolTipTest() {
        anchor.setGeometry(300, 200, 100, 30);
        anchor.show();
        VQMessagePopoverIntroToolTipInit();
        // A closing window starts the calm time anew. It lasts 500 ms, which the last test meets
        // exactly with 499 and 1.
        NotificationCentre::post(WindowFrame::willCloseNotification, nullptr); // on this test's clock
        clock.pass(500);
        activate();
    }
    // The configuration outlives the test, and its functions refer to local variables of the
    // tests.
    ~IntroToolTipTest() override { setIntroToolTipConfiguration({}); }

    void activate() {
        WindowFrame::activate(window.page);
        EXPECT_TRUE(waitUntil([this] { return window.page->isActiveWindow(); }));
    }
    bool show(const char* identifier, const IntroToolTipRules& rules = {}) {
        return VQIntroToolTipShow(&anchor, QString::fromLatin1(identifier), {.message = u"Try this"_s}, rules,
                                  [this](unsigned) { ++actions; });
    }
    // Answers the tip and lets the time pass.
    void answer(int seconds = 0) {
        shownPopover()->findChild<QAbstractButton*>()->click();
        clock.pass(seconds * 1000);
        activate();
    }

    PrivateSettings settings;
    FakeClock clock;
    TestWindow window;
    QPushButton anchor{u"Help"_s, window.page};
    int actions = 0;
};

TEST_F(IntroToolTipTest, ComesOnceAndWaitsForItsButton) {
    ASSERT_TRUE(show("help"));
    EXPECT_EQ(VQIntroToolTipWasShown(u"help"_s), Clock::now().toSecsSinceEpoch());
    EXPECT_GT(shownPopover()->geometry().top(), anchor.mapToGlobal(QPoint()).y());
    EXPECT_FALSE(shownPopover()->closePopover());
    EXPECT_FALSE(show("header")); // one at a time
    answer();
    EXPECT_EQ(actions, 1);

    // The record has to come from the stored settings, not from memory.
    settings.reopen();
    EXPECT_FALSE(show("help"));
    EXPECT_TRUE(show("header"));
    answer();
}

TEST_F(IntroToolTipTest, KeepsItsDistanceToOtherTipsAndItsPeriod) {
    ASSERT_TRUE(show("first"));
    // With 29 seconds gone a delay of 30 still refuses; the next second allows it.
    answer(29);
    EXPECT_FALSE(show("second", {.delayShows = 30}));
    clock.pass(1000);
    ASSERT_TRUE(show("second", {.periodSeconds = 60, .delayShows = 30}));
    answer();

    // Equal to the time of the last showing, as the clock stood still. After 59 seconds the period
    // of 60 is not over, after one more it is.
    qint64 linkOpened = Clock::now().toSecsSinceEpoch();
    setIntroToolTipConfiguration({[] { return true; }, [&] { return linkOpened; }});
    clock.pass(59'000);
    EXPECT_FALSE(show("second", {.periodSeconds = 60}));
    clock.pass(1'000);
    EXPECT_TRUE(show("second", {.periodSeconds = 60}));
    answer();
}

TEST_F(IntroToolTipTest, WaitsForACalmWindowAndTheConfiguration) {
    bool isLoaded = false;
    setIntroToolTipConfiguration({[&] { return isLoaded; }, {}});
    EXPECT_FALSE(show("tip", {.afterConfiguration = true}));
    isLoaded = true;

    anchor.setEnabled(false);
    EXPECT_FALSE(show("tip"));
    anchor.setEnabled(true);

    auto* dialog = new QDialog;
    SheetRegistry::attach(window.page, dialog);
    clock.pass(1000);
    activate();
    EXPECT_FALSE(show("tip"));
    SheetRegistry::end(dialog, 0);
    activate();
    clock.pass(499);
    EXPECT_FALSE(show("tip"));
    // Refused attempts leave no record, or the tip would be used up unseen.
    EXPECT_EQ(VQIntroToolTipWasShown(u"tip"_s), 0);
    clock.pass(1);
    EXPECT_TRUE(show("tip", {.afterConfiguration = true}));
    answer();
}
