/*
 * Opens, saves and reloads hundreds of songs while the tests stop, scroll and close, to show that
 * no edit is lost on the way. A job shows its progress in a sheet on the window, so the helpers
 * take an open sheet as the sign that it is running. A test starts a job, waits for its progress,
 * disturbs it, waits for the end and then looks at the records or at the files.
 */
#include <fcntl.h>
#include <gtest/gtest.h>

#include <QScrollBar>
#include <list>

#include "TestApp.h"
#include "commands/TableSettings.h"
#include "files/SoleUse.h"
#include "jobs/Job.h"
#include "msgbox/ProgressBox.h"
#include "platform/Library.h"
#include "tags/VQTagFile.h"

using namespace lorimel;

// TEST_SONGS=20000 shows what a few hundred songs may hide.
class LongJobs : public testing::Test {
  protected:
    // The files are written before the window is made. Closing must not ask, or the question would
    // be taken for a job.
    LongJobs() {
        VQTableSettingShowConfirmationBeforeClosingTheWindow(false);
        for (int i = 0; i < count; ++i) paths.push_back(app.song(u"song%1.mp3"_s.arg(i)));
        controller = Controller::createController();
    }

    VQTagLibTableView& table() const { return *controller->tableView(); }
    const VQTagLibRecordArrayController& records() const { return *table().recordController(); }
    bool isBusy() const { return SheetRegistry::sheetOf(controller->window()); }
    QString progressText() const {
        const auto* label =
            isBusy() ? SheetRegistry::sheetOf(controller->window())->findChild<QLabel*>() : nullptr;
        return label ? label->text() : QString();
    }
    // Also ends when no sheet is left, since a quick job may be over before its text is seen. A
    // caller that needs the running job has to check isBusy() afterwards.
    bool waitForProgress(const QString& verb) const {
        return waitUntil([&] { return progressText().startsWith(verb) || !isBusy(); }, 60'000);
    }
    // An alert ends the wait too and makes the result false. It is left open so that the caller
    // can report its text.
    bool waitForEnd() const {
        return waitUntil([&] { return !isBusy() || TestApp::alert(); }, 600'000) && !TestApp::alert();
    }

    const int count = qEnvironmentVariable("TEST_SONGS", u"300"_s).toInt();
    TestApp app;
    std::vector<std::string> paths;
    // Turns null when the window is deleted, which the tests wait for.
    QPointer<Controller> controller;
};

TEST_F(LongJobs, StoppingScrollingAndClosingLoseNoEdit) {
    openFiles(table().table(), paths);
    ASSERT_TRUE(waitForProgress(u"Opening"_s));
    if (isBusy()) SheetRegistry::sheetOf(controller->window())->reject(); // the stop button's key
    ASSERT_TRUE(waitForEnd()) << TestApp::alertText().toStdString();
    // Opens the same paths after the stop. The count below must match exactly, so songs from the
    // first attempt may be neither missing nor doubled.
    openFiles(table().table(), paths);
    ASSERT_TRUE(waitForEnd()) << TestApp::alertText().toStdString();
    ASSERT_EQ(records().arrangedCount(), count);

    for (const VQTagLibRecordPtr& record : records().arrangedObjects())
        record->setValueForKey("New "_L1 + record->textForKey(u"filename"_s), u"title"_s);
    // The first round is stopped midway, the second runs to its end and has to save what the first
    // left over.
    for (const bool stops : {true, false}) {
        TestApp::run(controller, u"save"_s);
        ASSERT_TRUE(waitForProgress(u"Saving"_s));
        QScrollBar* bar = table().tableView()->verticalScrollBar();
        for (int step = 0; isBusy(); ++step) {
            // Jumps about instead of scrolling evenly: with a maximum of 1000 the values are 0,
            // 912, 823 and so on. The added 1 also prevents a division by zero when nothing can be
            // scrolled.
            bar->setValue(step * 7919 % (bar->maximum() + 1));
            // The window has to refuse while the job runs, and still exist after each attempt.
            EXPECT_FALSE(controller->window()->close());
            ASSERT_TRUE(controller);
            if (stops && step == 3) SheetRegistry::sheetOf(controller->window())->reject();
            // The job's progress and its end arrive through the event loop, so without this the
            // loop would not finish.
            QCoreApplication::processEvents();
        }
        ASSERT_TRUE(waitForEnd()) << TestApp::alertText().toStdString();
    }
    EXPECT_FALSE(controller->isModified());
    EXPECT_TRUE(controller->window()->close());
    EXPECT_TRUE(waitUntil([&] { return !controller; }));
    // Reads the titles from the files and not from the table. The filename column has no
    // extension, so song12.mp3 holds "New song12".
    for (int i = 0; i < count; ++i)
        ASSERT_EQ(VQTagFile::createWithPath(paths[i])->getTagValue(VQTagKey_Title),
                  "New song" + std::to_string(i));
}

TEST_F(LongJobs, AStoppedSaveKeepsTheEditsThatAReloadWouldDrop) {
    openFiles(table().table(), paths);
    ASSERT_TRUE(waitForEnd());
    for (const VQTagLibRecordPtr& record : records().arrangedObjects())
        record->setValueForKey(u"New"_s, u"title"_s);
    // Comes before the locks, since one is made for each song and they may need many open files.
    VQRaiseOpenFileLimit();
    std::list<SaveLock> inUse; // so that not all are saved before the stop
    for (const std::string& path : paths) inUse.emplace_back(FileStamp(AT_FDCWD, path.c_str()));
    TestApp::run(controller, u"reload"_s);
    TestApp::answer(u"Save"_s);
    ASSERT_TRUE(isBusy());
    // The order matters: the stop comes while the locks still hold files back, and only then are
    // they released so that the job can end.
    SheetRegistry::sheetOf(controller->window())->reject();
    inUse.clear();
    ASSERT_TRUE(waitForEnd()) << TestApp::alertText().toStdString();
    // The reload that was to follow must not happen after an incomplete save, as it would replace
    // the edits by what the files hold.
    EXPECT_TRUE(controller->isModified());
    for (const VQTagLibRecordPtr& record : records().arrangedObjects())
        ASSERT_EQ(record->textForKey(u"title"_s), u"New"_s);
}

TEST_F(LongJobs, JobsOutliveTheirWindow) {
    openFiles(table().table(), paths);
    ASSERT_TRUE(waitForProgress(u"Opening"_s));
    controller->close(); // as the end of the program does
    EXPECT_TRUE(waitUntil([&] { return !controller; }));
    // Lets the workers finish and then delivers what they left in the event queue, at a time when
    // their window is gone.
    waitForWorkers();
    runPendingEvents();
}
