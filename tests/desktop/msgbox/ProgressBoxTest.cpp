#include "msgbox/ProgressBox.h"

#include <gtest/gtest.h>

#include <QLineEdit>
#include <QProgressBar>
#include <QToolButton>
#include <thread>

#include "TestWindow.h"
#include "msgbox/ProgressBoxProcessInterface.h"
#include "support/FakeClock.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class ProgressBoxTest : public testing::Test {
  protected:
    void onWorker(const std::function<void()>& work) {
        std::thread(work).join();
        runPendingEvents();
    }
    QString text() const { return window.texts()[0]; }
    QString detailText() const { return window.texts()[1]; }
    QProgressBar* bar() const { return window.sheet()->findChild<QProgressBar*>(); }

    FakeClock clock;
    TestWindow window;
    VQProgressBox box = VQProgressBoxCreate();
};

TEST_F(ProgressBoxTest, ShowsWhatAWorkerReportsWithTheRemainingTime) {
    VQProgressBoxShow(box, window.page);
    VQProgressBoxSetIndeterminate(box, true);
    onWorker([&] { VQProgressBoxSetText(box, u"Opening 3 files..."_s); });
    EXPECT_EQ(text(), u"Opening 3 files..."_s);
    EXPECT_EQ(bar()->maximum(), 0);

    onWorker([&] { VQProgressBoxSetProgress(box, 0); });
    clock.pass(12'500);
    onWorker([&] { VQProgressBoxSetProgress(box, 0.1); });
    EXPECT_EQ(detailText(), u"Estimating time remaining..."_s);
    clock.pass(12'500);
    onWorker([&] { VQProgressBoxSetProgress(box, 0.2); });
    EXPECT_EQ(detailText(), u"Time remaining: less than 2 minutes"_s);
    EXPECT_EQ(bar()->value() * 5, bar()->maximum());

    VQProgressBoxSetDetailText(box, u"song.mp3"_s);
    VQProgressBoxSetProgressNoETA(box, 1.5);
    EXPECT_EQ(detailText(), u"song.mp3"_s);
    EXPECT_EQ(bar()->value(), bar()->maximum());
}

TEST_F(ProgressBoxTest, AStoppedBoxStaysStoppedWhileItIsHidden) {
    VQProgressBoxShow(box, window.page);
    VQProgressBoxShowStopButton(box, false);
    VQProgressBoxSetProgressNoETA(box, 0.5);
    VQProgressBoxSetDetailText(box, u"song.mp3"_s);
    EXPECT_FALSE(VQProgressBoxStopPressed(box));
    window.press(Qt::Key_Escape);
    EXPECT_TRUE(VQProgressBoxStopPressed(box));
    EXPECT_EQ(text(), u"Stopping..."_s);

    onWorker([&] { VQProgressBoxHide(box); });
    EXPECT_FALSE(window.sheet());
    onWorker([&] { VQProgressBoxShow(box, window.page); });
    ASSERT_TRUE(window.sheet());
    EXPECT_TRUE(VQProgressBoxStopPressed(box));
    EXPECT_EQ(window.texts(), QStringList({u"Stopping..."_s, u"song.mp3"_s}));
    EXPECT_EQ(bar()->value() * 2, bar()->maximum());
}

TEST_F(ProgressBoxTest, TheButtonAndTheEndOfItsWindowStopTheJobButClosingDoesNot) {
    VQProgressBoxShow(box, window.page);
    window.sheet()->findChild<QToolButton*>()->click();
    EXPECT_TRUE(VQProgressBoxStopPressed(box));

    const VQProgressBox closed = VQProgressBoxCreate(), orphan = VQProgressBoxCreate();
    VQProgressBoxShow(closed, window.page);
    VQProgressBoxShow(orphan, window.page);
    VQProgressBoxClose(closed);
    window.page->close();
    runPendingEvents();
    EXPECT_FALSE(VQProgressBoxStopPressed(closed));
    EXPECT_TRUE(VQProgressBoxStopPressed(orphan));
}

TEST_F(ProgressBoxTest, AHandleOutlivesItsBox) {
    VQProgressBoxShow(box, window.page);
    std::thread worker([&] {
        VQProgressBoxSetText(box, u"late"_s);
        VQProgressBoxSetProgress(box, 0.5);
        VQProgressBoxClose(box);
    });
    VQProgressBoxClose(box);
    const VQProgressBox next = VQProgressBoxCreate();
    VQProgressBoxShow(next, window.page);
    worker.join();
    runPendingEvents();
    VQProgressBoxShow(box, window.page);
    VQProgressBoxSetText(nullptr, u"nobody"_s);
    EXPECT_EQ(window.texts(), QStringList({QString(), QString()})); // the next job's box, untouched
    VQProgressBoxClose(next);
    EXPECT_FALSE(window.sheet());

    VQProgressBox forgotten = VQProgressBoxCreate();
    VQProgressBoxShow(forgotten, window.page);
    forgotten.reset(); // nobody could close it any more
    runPendingEvents();
    EXPECT_FALSE(window.sheet());
}

TEST_F(ProgressBoxTest, AFastJobNeitherWaitsNorLosesItsLastState) {
    VQProgressBoxShow(box, window.page);
    onWorker([&] {
        for (int i = 0; i <= 100'000; ++i) {
            VQProgressBoxSetText(box, QString::number(i));
            VQProgressBoxSetProgressNoETA(box, i / 100'000.0);
        }
        VQProgressBoxSetDetailText(box, u"gone"_s);
        VQProgressBoxSetIndeterminate(box, true);
        VQProgressBoxSetProgressNoETA(box, 0.5);
    });
    EXPECT_EQ(window.texts(), QStringList({u"100000"_s, QString()}));
    EXPECT_EQ(bar()->value() * 2, bar()->maximum());
}

TEST_F(ProgressBoxTest, ShowsWhatAJobTellsItsInterface) {
    VQProgressBoxShow(box, window.page);
    VQProgressBoxProcessInterface process(box);
    process.setMessage("Exporting 2 files", Message_Main);
    process.setMessage("S\u00f3ng.mp3", Message_Detail);
    process.setMessage("nobody reads this", 3);
    EXPECT_EQ(window.texts(), QStringList({u"Exporting 2 files"_s, u"S\u00f3ng.mp3"_s}));
    process.setStatus(statusStepBegins);
    process.setStatus(statusWaiting);
    EXPECT_EQ(detailText(), u"Waiting..."_s);

    process.beginIndeterminate();
    EXPECT_EQ(detailText(), QString());
    process.setStatus(statusWaiting);
    EXPECT_EQ(detailText(), u"Waiting..."_s);
    process.endIndeterminate();
    VQProgressBoxProcessInterface(box, VQProgressBoxProcessInterface::WithoutEstimate).setProgress(0.5);
    EXPECT_EQ(detailText(), u"Waiting..."_s);

    EXPECT_FALSE(process.isStopRequested());
    window.press(Qt::Key_Escape);
    EXPECT_TRUE(process.isStopRequested());
    EXPECT_TRUE(VQProgressBoxProcessInterface(nullptr).isStopRequested());
}

// The desktop gives the box the keyboard a moment after it has been shown.
TEST_F(ProgressBoxTest, EscapeStopsTheJobBeforeTheBoxHasTheKeyboard) {
    VQProgressBoxShow(box, window.page);
    QTest::keyClick(window.page->window()->windowHandle(), Qt::Key_Escape);
    EXPECT_TRUE(VQProgressBoxStopPressed(box));
}

// Its box would take the keyboard and give it back, and letters get lost on the way.
TEST_F(ProgressBoxTest, AShortJobShowsNoBoxButBlocksThePage) {
    const auto takesClicks = [&] { return !window.page->testAttribute(Qt::WA_TransparentForMouseEvents); };
    VQProgressBoxShow(box, window.page);
    EXPECT_FALSE(window.sheet()->isVisible() || takesClicks());
    VQProgressBoxClose(box);
    EXPECT_TRUE(takesClicks());

    box = VQProgressBoxCreate();
    VQProgressBoxShow(box, window.page);
    EXPECT_TRUE(waitUntil([&] { return window.sheet()->isVisible(); }));
    VQProgressBoxClose(box);
    EXPECT_TRUE(takesClicks());
}

TEST_F(ProgressBoxTest, WhatIsTypedMeanwhileArrivesInThePage) {
    auto* const field = new QLineEdit;
    window.page->setCentralWidget(field);
    field->setFocus();
    const auto showNewBox = [&] {
        box = VQProgressBoxCreate();
        VQProgressBoxShow(box, window.page);
    };
    const auto arrives = [&](const QString& text) {
        return waitUntil([&] { return field->text() == text; }, 2'000);
    };
    showNewBox();
    window.press(Qt::Key_A);
    VQProgressBoxClose(box);
    QTest::keyClick(window.page->window()->windowHandle(), Qt::Key_B); // its turn comes
    EXPECT_TRUE(arrives(u"ab"_s)) << qPrintable(field->text());

    showNewBox();
    window.press(Qt::Key_C);
    window.press(Qt::Key_Escape); // whoever stops the job has seen the box
    window.press(Qt::Key_D);
    VQProgressBoxClose(box);
    EXPECT_TRUE(arrives(u"abd"_s)) << qPrintable(field->text());
}
