/*
 * These tests drive progress boxes through their handles, from the main thread and from workers,
 * and read the result off the sheet that the page shows. Calls from a worker take effect once the
 * main thread runs its events, so most checks follow onWorker, which does both in order. A handle
 * keeps its own state: stopping, hiding, closing and dropping it are different ends, and several
 * boxes can wait on one page. The later fixture puts a line edit into the page to see what becomes
 * of keys, input method text and drops while a box is up.
 */
#include "msgbox/ProgressBox.h"

#include <gtest/gtest.h>

#include <QDropEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QProgressBar>
#include <QToolButton>
#include <thread>

#include "TestWindow.h"
#include "msgbox/MessageBox.h"
#include "msgbox/ProgressBoxProcessInterface.h"
#include "support/Alerts.h"
#include "support/FakeClock.h"
#include "windows/Composition.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class ProgressBoxTest : public testing::Test {
  protected:
    // The main thread is blocked in join() while the work runs, so a box function that waited for
    // it would hang here. The events run afterwards bring the reported state to the screen.
    void onWorker(const std::function<void()>& work) {
        std::thread(work).join();
        runPendingEvents();
    }
    // The message is the first label with text and the detail the second. Both need a sheet on the
    // page.
    QString text() const { return window.texts()[0]; }
    QString detailText() const { return window.texts()[1]; }
    QProgressBar* bar() const { return window.sheet()->findChild<QProgressBar*>(); }

    // The fake clock is set up before the box and outlives it, so the box never measures real
    // time.
    FakeClock clock;
    TestWindow window;
    VQProgressBox box = VQProgressBoxCreate();
};

TEST_F(ProgressBoxTest, ShowsWhatAWorkerReportsWithTheRemainingTime) {
    VQProgressBoxShow(box, window.page);
    VQProgressBoxSetIndeterminate(box, true);
    onWorker([&] { VQProgressBoxSetText(box, u"Opening 3 files..."_s); });
    EXPECT_EQ(text(), u"Opening 3 files..."_s);
    // A QProgressBar whose range is 0 to 0 shows itself as busy.
    EXPECT_EQ(bar()->maximum(), 0);

    // The report of 0 starts the measurement. A tenth in 12.5 seconds is a first guess only; the
    // second tenth confirms it, and the remaining 0.8 at 125 seconds for the whole makes 100
    // seconds, which reads as less than 2 minutes.
    onWorker([&] { VQProgressBoxSetProgress(box, 0); });
    clock.pass(12'500);
    onWorker([&] { VQProgressBoxSetProgress(box, 0.1); });
    EXPECT_EQ(detailText(), u"Estimating time remaining..."_s);
    clock.pass(12'500);
    onWorker([&] { VQProgressBoxSetProgress(box, 0.2); });
    EXPECT_EQ(detailText(), u"Time remaining: less than 2 minutes"_s);
    // A fifth of the range, compared in whole numbers to avoid rounding.
    EXPECT_EQ(bar()->value() * 5, bar()->maximum());

    // Progress without an estimate leaves the caller's detail text alone, and 1.5 is cut down to a
    // full bar.
    VQProgressBoxSetDetailText(box, u"song.mp3"_s);
    VQProgressBoxSetProgressNoETA(box, 1.5);
    EXPECT_EQ(detailText(), u"song.mp3"_s);
    EXPECT_EQ(bar()->value(), bar()->maximum());
}

TEST_F(ProgressBoxTest, AStoppedBoxStaysStoppedWhileItIsHidden) {
    VQProgressBoxShow(box, window.page);
    VQProgressBoxSetProgressNoETA(box, 0.5);
    VQProgressBoxSetDetailText(box, u"song.mp3"_s);
    EXPECT_FALSE(VQProgressBoxStopPressed(box));
    window.press(Qt::Key_Escape);
    EXPECT_TRUE(VQProgressBoxStopPressed(box));
    EXPECT_EQ(text(), u"Stopping..."_s);

    // Hiding takes the sheet away but not the state: the stop, both texts and the half-full bar
    // are there again when the box is shown once more.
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
    // This box ends before its window does, so the close that stops the orphan must not mark it as
    // stopped.
    VQProgressBoxClose(closed);
    window.page->close();
    runPendingEvents();
    EXPECT_FALSE(VQProgressBoxStopPressed(closed));
    EXPECT_TRUE(VQProgressBoxStopPressed(orphan));
}

TEST_F(ProgressBoxTest, AHandleOutlivesItsBox) {
    VQProgressBoxShow(box, window.page);
    // The worker and the main thread use and close the same box at once. Whichever close comes
    // first, the calls after it must find nothing to change, above all not the box of the next
    // job.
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
    // Showing a closed box does nothing, and neither does a call with a null handle.
    VQProgressBoxShow(box, window.page);
    VQProgressBoxSetText(nullptr, u"nobody"_s);
    EXPECT_EQ(window.texts(), QStringList({QString(), QString()})); // the next job's box, untouched
    VQProgressBoxClose(next);
    EXPECT_FALSE(window.sheet());

    VQProgressBox forgotten = VQProgressBoxCreate();
    VQProgressBoxShow(forgotten, window.page);
    // Once the last handle is gone the box disappears by itself, as soon as events run.
    forgotten.reset(); // nobody could close it any more
    runPendingEvents();
    EXPECT_FALSE(window.sheet());
}

TEST_F(ProgressBoxTest, AFastJobNeitherWaitsNorLosesItsLastState) {
    VQProgressBoxShow(box, window.page);
    // The main thread handles no events during these hundred thousand updates, so the worker must
    // get through without waiting for it, and afterwards only the final state counts.
    onWorker([&] {
        for (int i = 0; i <= 100'000; ++i) {
            VQProgressBoxSetText(box, QString::number(i));
            VQProgressBoxSetProgressNoETA(box, i / 100'000.0);
        }
        VQProgressBoxSetDetailText(box, u"gone"_s);
        // Going indeterminate drops the detail text, and the progress that follows makes the bar a
        // measured one again.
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
    // A message of a kind other than the main or the detail one is ignored and overwrites neither.
    process.setMessage("nobody reads this", 3);
    EXPECT_EQ(window.texts(), QStringList({u"Exporting 2 files"_s, u"S\u00f3ng.mp3"_s}));
    process.setStatus(statusStepBegins);
    process.setStatus(statusWaiting);
    EXPECT_EQ(detailText(), u"Waiting..."_s);

    // Beginning an indeterminate stretch empties the detail, but a status set during it shows, and
    // stays after its end.
    process.beginIndeterminate();
    EXPECT_EQ(detailText(), QString());
    process.setStatus(statusWaiting);
    EXPECT_EQ(detailText(), u"Waiting..."_s);
    process.endIndeterminate();
    // Another interface on the same box, told to make no estimate, moves the bar without replacing
    // the detail.
    VQProgressBoxProcessInterface(box, VQProgressBoxProcessInterface::WithoutEstimate).setProgress(0.5);
    EXPECT_EQ(detailText(), u"Waiting..."_s);

    EXPECT_FALSE(process.isStopRequested());
    window.press(Qt::Key_Escape);
    EXPECT_TRUE(process.isStopRequested());
    // Without a box the answer is to stop, so a job that polls this ends instead of running on
    // unseen.
    EXPECT_TRUE(VQProgressBoxProcessInterface(nullptr).isStopRequested());
}

// The page keeps the keyboard, except where the desktop gives it to every new window.
class KeysOfAPageBelowAProgressBox : public ProgressBoxTest {
  protected:
    KeysOfAPageBelowAProgressBox() {
        // The page owns the field from here on, which is why it is created with new and not held
        // by value.
        window.page->setCentralWidget(field);
        field->setFocus();
    }
    void showNewBox() {
        box = VQProgressBoxCreate();
        VQProgressBoxShow(box, window.page);
    }
    // Keys go to the page's window, as if the box had not taken the keyboard; window.press sends
    // them to the box instead.
    void type(Qt::Key key) const { QTest::keyClick(window.page->window()->windowHandle(), key); }
    bool arrives(const QString& text) const {
        // Held keys may reach the field some time after the box has closed, so this waits for
        // them.
        return waitUntil([&] { return field->text() == text; }, 2'000);
    }

    QLineEdit* const field = new QLineEdit;
};

TEST_F(KeysOfAPageBelowAProgressBox, ArriveThereWhenTheBoxHasGone) {
    // One letter comes through the page's window, one through the box and one as input method
    // text. All three are held back, and the C typed after closing must queue behind them.
    showNewBox();
    type(Qt::Key_A);
    window.press(Qt::Key_B);
    QInputMethodEvent accented;
    accented.setCommitString(u"é"_s);
    QCoreApplication::sendEvent(field, &accented);
    EXPECT_EQ(field->text(), QString());
    VQProgressBoxClose(box);
    type(Qt::Key_C); // its turn comes
    EXPECT_TRUE(arrives(u"abéc"_s)) << qPrintable(field->text());
}

TEST_F(KeysOfAPageBelowAProgressBox, WhatAnInputMethodWritesTwiceIsNoKey) {
    keepCompositionsInPlace();
    WindowFrame::activate(window.page);
    ASSERT_TRUE(waitUntil([&] { return QGuiApplication::focusObject() == field; }));
    QInputMethodEvent composing(u"글"_s, {}), written;
    // The composed syllable is put into the field before the box appears. The input method then
    // commits the same syllable again, and that must not be kept as typing, or the field would end
    // up with it twice.
    QCoreApplication::sendEvent(field, &composing);
    finishComposing();
    EXPECT_EQ(field->text(), u"글"_s);
    showNewBox();
    written.setCommitString(u"글"_s);
    QCoreApplication::sendEvent(field, &written);
    type(Qt::Key_A);
    VQProgressBoxClose(box);
    EXPECT_TRUE(arrives(u"글a"_s)) << qPrintable(field->text());
}

TEST_F(KeysOfAPageBelowAProgressBox, EscapeStopsTheJobAndForgetsThem) {
    showNewBox();
    type(Qt::Key_A);
    // Escape throws away the A held so far. The B comes after the stop, so it is kept and arrives
    // alone.
    type(Qt::Key_Escape);
    EXPECT_TRUE(VQProgressBoxStopPressed(box));
    type(Qt::Key_B); // whoever stops the job has seen the box
    VQProgressBoxClose(box);
    EXPECT_TRUE(arrives(u"b"_s)) << qPrintable(field->text());
}

TEST_F(KeysOfAPageBelowAProgressBox, NothingIsDroppedThere) {
    const auto drop = [&] {
        QMimeData text;
        text.setText(u"x"_s);
        QWindow* const frame = window.page->window()->windowHandle();
        const QPoint place = field->mapTo(window.page->window(), field->rect().center());
        // Qt passes a drop on to the widget that accepted the drag before it, so the enter event
        // has to come first. Both events only point to the mime data, which therefore lives until
        // the end of the lambda.
        QDragEnterEvent enter(place, Qt::CopyAction, &text, Qt::LeftButton, {});
        QCoreApplication::sendEvent(frame, &enter);
        QDropEvent dropped(place, Qt::CopyAction, &text, Qt::LeftButton, {});
        QCoreApplication::sendEvent(frame, &dropped);
    };
    runPendingEvents();
    showNewBox();
    drop();
    EXPECT_EQ(field->text(), QString());
    VQProgressBoxClose(box);
    // The same drop works once the box is gone, which shows that the events themselves were right.
    drop();
    EXPECT_EQ(field->text(), u"x"_s);
}

TEST_F(ProgressBoxTest, TheMouseDoesNothingInThePageBelow) {
    auto* const button = new QPushButton(u"Save"_s);
    window.page->setCentralWidget(button);
    // The button needs its final place in the window before a click can be aimed at it.
    runPendingEvents();
    int clicks = 0;
    QObject::connect(button, &QPushButton::clicked, [&] { ++clicks; });
    const auto click = [&] {
        QWidget* const frame = window.page->window();
        QTest::mouseClick(frame->windowHandle(), Qt::LeftButton, {},
                          button->mapTo(frame, button->rect().center()));
    };
    VQProgressBoxShow(box, window.page);
    click();
    EXPECT_EQ(clicks, 0);
    VQProgressBoxClose(box);
    click();
    EXPECT_EQ(clicks, 1);
}

TEST_F(ProgressBoxTest, AQuestionForTheWholeProgramIsAnsweredMeanwhile) {
    VQProgressBoxShow(box, window.page);
    VQMessageBoxOK(nullptr, u"Quit"_s, {});
    // The alert may be deleted when it is answered, so it is watched through a QPointer and tested
    // before use.
    const QPointer<Alert> alert = Alerts::alert();
    ASSERT_TRUE(alert);
    const QPushButton* button = alert->defaultButton();
    // The click goes through the alert's window, where a block on input would catch it, and not
    // straight to the button.
    QTest::mouseClick(alert->windowHandle(), Qt::LeftButton, {},
                      button->mapTo(alert.data(), button->rect().center()));
    EXPECT_FALSE(alert && alert->isVisible());
}
