/*
 * Feeds a status bar with reports from a table and reads back the texts of its two fields. The
 * right field counts rows, while the left shows the last report, subject to priority and age. A
 * fake clock moves the time, so the limits are checked to the millisecond without waiting. Further
 * tests cover failures reported while the bar is hidden and the bubble that holds a text in place.
 */
#include "app/VQTagLibTableWindowStatusbar.h"

#include <gtest/gtest.h>

#include <QTest>

#include "app/VQTagLibTableWindowStatusbarField.h"
#include "commands/Reports.h"
#include "msgbox/PopoverMessage.h"
#include "support/Alerts.h"
#include "support/EventLoop.h"
#include "support/FakeClock.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class StatusbarTest : public testing::Test {
  protected:
    StatusbarTest() {
        // The positions checked later hold for this width.
        bar.resize(400, bar.height());
        bar.show();
        runPendingEvents();
    }

    // Sends a report as the table would. With an empty short message the status is the title
    // alone, without a colon.
    void post(const QString& title, int priority, const QString& shortMessage = u"done"_s) {
        Q_EMIT table.report({.title = title,
                             .summary = shortMessage,
                             .message = u"All of it."_s,
                             .priority = priority,
                             .isAnswer = false});
    }
    QString status() const { return bar.leftField()->stringValue(); }

    FakeClock clock;
    Table table;
    // Declared after the table it refers to, so it is destroyed first.
    VQTagLibTableWindowStatusbar bar{table, nullptr};
};

TEST_F(StatusbarTest, TellsHowManyRowsThereAre) {
    // One number is enough if all rows are arranged. The star stands for modified cells, and the
    // brackets appear only if some of the changed files are hidden.
    const struct {
        int all, arranged;
        bool hasModified;
        int hiddenModified;
        QString text, message;
    } cases[] = {
        {1, 1, false, 0, u"1"_s, u"The table contains 1 row."_s},
        {3, 1, false, 0, u"1 of 3"_s, u"The table contains 3 rows.\n1 row was filtered."_s},
        {3, 2, true, 0, u"2 of 3*"_s,
         u"The table contains 3 rows.\n2 rows were filtered.\n* The table has modified cells."_s},
        {9, 2, true, 5, u"2 of 9* (5* hidden)"_s,
         u"The table contains 9 rows.\n2 rows were filtered.\n* The table has modified cells.\n"
         "5 changed files are hidden by the filter."_s},
        {3, 0, false, 0, u"0 of 3"_s,
         u"The table contains 3 rows.\nNo rows were found that match the text to find."_s},
    };
    for (const auto& [all, arranged, hasModified, hiddenModified, text, message] : cases) {
        bar.updateRowCountText(all, arranged, hasModified, hiddenModified);
        EXPECT_EQ(bar.rightField()->stringValue(), text);
        EXPECT_EQ(bar.rightField()->popoverMessage, message);
    }
    EXPECT_EQ(bar.rightField()->geometry().left(), 301);
    EXPECT_EQ(bar.leftField()->width(), 289);

    // The longest text still has room.
    bar.updateRowCountText(100'000, 99'999, true);
    // The fields get their new widths from pending events, so measuring earlier would see the old
    // ones.
    runPendingEvents();
    EXPECT_GE(bar.rightField()->width(),
              bar.fontMetrics().horizontalAdvance(bar.rightField()->stringValue()));
}

TEST_F(StatusbarTest, AMessageReplacesThoseOfLowerPriorityAtOnce) {
    post(u"Open"_s, 3);
    EXPECT_EQ(status(), u"Open: done"_s);
    // A report of the same priority is refused after 200 ms and taken after 201.
    clock.pass(200);
    post(u"Copy"_s, 3);
    EXPECT_EQ(status(), u"Open: done"_s) << "too soon";
    clock.pass(1);
    post(u"Copy"_s, 3, {});
    EXPECT_EQ(status(), u"Copy"_s);
    // Priority 4 beats 3 without any time passing.
    post(u"Save"_s, 4);
    EXPECT_EQ(status(), u"Save: done"_s);

    // The priority of a report lapses after 1,500 ms: at 1,499 the lower one is still refused, a
    // millisecond later it is taken.
    clock.pass(1499);
    post(u"Sort"_s, 1);
    EXPECT_EQ(status(), u"Save: done"_s) << "the priority has not lapsed";
    clock.pass(1);
    post(u"Sort"_s, 1);
    EXPECT_EQ(status(), u"Sort: done"_s);

    // Once the report is declared old, one of equal priority replaces it at once, with no time
    // passed.
    Q_EMIT table.reportIsOld();
    post(u"Undo"_s, 1);
    EXPECT_EQ(status(), u"Undo: done"_s);
}

TEST_F(StatusbarTest, WhatHasFailedIsToldWithoutAStatusBarToo) {
    bar.hide();
    Q_EMIT table.report(aboutStrippedObjects({.saved = 1, .notSaved = 1}));
    EXPECT_FALSE(Alerts::alert()) << "no failure";
    // Only a report with failures brings up an alert when the bar cannot show it. The one before
    // had merely left something unsaved.
    Q_EMIT table.report(aboutStrippedObjects({.failed = 1, .failures = {u"a.mp3: locked"_s}}));
    ASSERT_TRUE(waitUntil([] { return Alerts::alert(); }));
    EXPECT_TRUE(Alerts::alertText().contains("a.mp3: locked"_L1));
    Alerts::answer(u"OK"_s);
}

TEST_F(StatusbarTest, TheTextClearsItselfButNotUnderItsBubble) {
    post(u"Open"_s, 3);
    // A text lasts 21,500 ms. After that the tooltip falls back to its general description.
    clock.pass(21'499);
    EXPECT_EQ(status(), u"Open: done"_s);
    clock.pass(1);
    EXPECT_EQ(status(), QString());
    EXPECT_EQ(bar.leftField()->toolTip(), u"Status of last operation."_s);

    post(u"Open"_s, 3);
    EXPECT_FALSE(VQPopoverMessageIsShown());
    QTest::mouseClick(bar.leftField(), Qt::LeftButton);
    ASSERT_TRUE(VQPopoverMessageIsShown());
    // Far more than the usual time passes, but the text stays as long as its bubble is open.
    clock.pass(60'000);
    EXPECT_EQ(status(), u"Open: done"_s);
    QTest::keyClick(&bar, Qt::Key_Shift);
    runPendingEvents();
    ASSERT_FALSE(VQPopoverMessageIsShown());
    // Closing the bubble starts the full 21,500 ms again, rather than clearing the text that is
    // long overdue.
    clock.pass(21'499);
    EXPECT_EQ(status(), u"Open: done"_s);
    clock.pass(1);
    EXPECT_EQ(status(), QString());

    post(u"Open"_s, 3);
    bar.updateRowCountText(0, 0, false); // the table has been emptied
    EXPECT_EQ(status(), QString());
    // With no status left, a click has nothing to show and opens no bubble.
    QTest::mouseClick(bar.leftField(), Qt::LeftButton);
    EXPECT_FALSE(VQPopoverMessageIsShown());
}
