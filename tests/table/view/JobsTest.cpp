/*
 * Exercises the table's longer jobs (opening, saving, cutting, adding an audio column) against
 * real files in a test folder. Each test starts a job through a command, a menu item, a drop or a
 * direct call, then lets events run until the job's effect shows: the window's sheet is gone, a
 * callback has run, or rows or columns have changed. Only then are table, files and reports
 * compared with what is expected. What is checked before such a wait must hold while the job is
 * still under way.
 */
#include <gtest/gtest.h>

#include <QMimeData>
#include <QWindow>

#include "appkit/Menus.h"
#include "commands/Columns.h"
#include "support/MenuItems.h"
#include "support/TestTable.h"
#include "tags/VQTagFile.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// A job counts as ended when the window has no sheet any more, so call this only after the job was
// started; with no sheet at all it succeeds at once.
bool waitForEnd(const TestTable& test) {
    return waitUntil([&] { return !SheetRegistry::sheetOf(test.window); });
}

// Opens the file anew by its path, so the title comes from the disk and not from the values that
// the record holds in memory.
std::string titleInFile(const VQTagLibRecordPtr& record) {
    return VQTagFile::createWithPath(record->path())->getTagValue(VQTagKey_Title);
}

} // namespace

TEST(TableJobs, OpenedFilesAreSelectedBelowTheOldOnes) {
    TestTable test(2);
    // The first path belongs to a record that is already in the table. It must add no row: 2 old
    // rows and 2 new songs make 4.
    std::vector<std::string> paths{test.record(0)->path()};
    for (const QString& name : {u"b.flac"_s, u"a.mp3"_s})
        paths.push_back(TestMedia::copyTo(test.folder.path(name)).toStdString());
    paths.push_back(test.folder.write(u"notes.txt"_s, "no song").toStdString());

    test.type(u"Edited"_s); // an edit that is open when the job begins
    openFiles(test.table->table(), paths);
    // Checked before any waiting: starting the job has to write the open edit into its cell at
    // once.
    EXPECT_EQ(test.text(0, "title"), u"Edited"_s);
    ASSERT_TRUE(waitForEnd(test));
    ASSERT_EQ(test.view()->numberOfRows(), 4);
    // b.flac was handed over first, yet a.mp3 stands in row 2, so the order of the new rows does
    // not follow the order of the paths.
    EXPECT_EQ(test.text(2, "filename"), u"a"_s);
    EXPECT_EQ(test.view()->getValidSelectedRange().firstRow, 2);
    EXPECT_EQ(test.view()->getValidSelectedRange().lastRow, 3);
    // Only notes.txt counts as ignored; the song that was already open appears in neither number.
    EXPECT_EQ(test.reports.last(), told(aboutOpenedFiles({.songs = QList<Song>(2), .ignored = 1}, false)));
}

TEST(TableJobs, WhatIsTypedWhileFilesOpenArrivesInTheCellThatWasCurrent) {
    const TestTable test(2);
    openFiles(test.table->table(), {TestMedia::copyTo(test.folder.path(u"new.mp3"_s)).toStdString()});
    // The key goes to the native window and not to a chosen widget, so it takes the way of real
    // typing while the job runs.
    QTest::keyClick(test.window->window()->windowHandle(), Qt::Key_X);
    ASSERT_TRUE(waitUntil([&] { return test.editor(); }));
    // The editor may appear only when the new row is there: 2 + 1 = 3.
    EXPECT_EQ(test.view()->numberOfRows(), 3);
    test.view()->endEditing();
    EXPECT_EQ(test.text(0, "title"), u"x"_s);
}

TEST(TableJobs, DroppedFilesOpenUnlessTheWindowIsBusy) {
    const TestTable test(1);
    const QString path = TestMedia::copyTo(test.folder.path(u"dropped.mp3"_s));
    QMimeData files;
    files.setUrls({QUrl::fromLocalFile(path)});
    const auto isTaken = [&] {
        QDragEnterEvent enter(QPoint(5, 5), Qt::CopyAction, &files, Qt::LeftButton, {});
        // The event starts out refused, so it comes back accepted only if the table accepts it.
        enter.ignore();
        QCoreApplication::sendEvent(test.table, &enter);
        return enter.isAccepted();
    };
    ASSERT_TRUE(isTaken());
    QDropEvent drop(QPointF(5, 5), Qt::CopyAction, &files, Qt::LeftButton, {});
    QCoreApplication::sendEvent(test.table, &drop);
    ASSERT_TRUE(waitUntil([&] { return test.view()->numberOfRows() == 2; }));
    EXPECT_EQ(test.text(1, "filename"), u"dropped"_s);

    QDialog question;
    // An attached sheet is what makes the window busy. Once it is rejected, the same files are
    // taken again.
    SheetRegistry::attach(test.window, &question, {});
    EXPECT_FALSE(isTaken());
    question.reject();
    EXPECT_TRUE(isTaken());
    files.setUrls({QUrl::fromLocalFile(test.folder.write(u"notes.txt"_s, "no song"))});
    EXPECT_FALSE(isTaken());
}

TEST(TableJobs, AnOpenEditIsSavedToo) {
    TestTable test(3);
    // Saves whatever the new records still have to save, so that the second save has just the
    // typed title to write and reports 1.
    test.run("save");
    ASSERT_TRUE(waitForEnd(test));
    test.reports.clear();

    test.type(u"Typed"_s);
    test.run("save");
    ASSERT_TRUE(waitForEnd(test));
    EXPECT_EQ(titleInFile(test.record(0)), "Typed");
    EXPECT_EQ(test.reports.last(), told(aboutSavedObjects({.saved = 1})));
}

TEST(TableJobs, WhatCannotBeSavedIsReportedEvenWhenNobodyAsked) {
    TestTable test(2);
    // With its file gone, the second record cannot be saved. The first must be saved all the same,
    // and the second stays modified so that its edits are not lost.
    QFile::remove(QFile::decodeName(test.record(1)->path().c_str()));
    std::optional<bool> success;
    saveEdits(test.table->table(), test.table->recordController()->arrangedObjects(), Tell::Failures,
              [&](bool saved) { success = saved; });
    ASSERT_TRUE(waitUntil([&] { return success.has_value(); }));
    EXPECT_EQ(success, false);
    EXPECT_EQ(titleInFile(test.record(0)), "Song 1");
    EXPECT_EQ(test.reports.last(),
              told(aboutSavedObjects(
                  {.saved = 1, .failed = 1, .failures = {u"song0002.mp3: The file is gone."_s}})));
    EXPECT_TRUE(test.record(1)->isModified());
}

TEST(TableJobs, AStoppedCutClearsNothing) {
    const TestTable test(12);
    // Rows 0 to 11 from the image to the title column are selected, with the title in row 0 as the
    // current cell.
    setupSelectionSafe(*test.table, 0, 11, test.column("image"), test.column("title"), 0,
                       test.column("title"));
    test.run("cut");
    // The sheet has to be there as soon as the command returns; otherwise there would be nothing
    // to stop.
    ASSERT_TRUE(SheetRegistry::sheetOf(test.window));
    SheetRegistry::sheetOf(test.window)->reject(); // the stop button's key
    ASSERT_TRUE(waitForEnd(test));
    EXPECT_EQ(test.text(0, "title") + test.text(11, "title"), u"Song 1Song 12"_s);
}

// The menu that asked for the column is gone when the properties have been read.
TEST(TableJobs, AnAudioColumnWaitsForItsValues) {
    const TestTable test(3);
    {
        QMenu menu;
        fillColumnMenu(&menu, test.table->table(), test.column("genre"), false);
        // The menu is destroyed at the end of this block, before the values have arrived, so the
        // job must not depend on it.
        itemWithTitle(u"Sample Rate, Hz"_s, &menu)->trigger();
    }
    EXPECT_EQ(test.column("frequency"), -1);
    ASSERT_TRUE(waitUntil([&] { return test.column("frequency") > 0; }));
    // The new column belongs directly behind the one whose menu was used, here genre.
    EXPECT_EQ(test.column("frequency"), test.column("genre") + 1);
    EXPECT_EQ(test.text(2, "frequency"), u"44100"_s);
}
