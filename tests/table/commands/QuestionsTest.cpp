/*
 * Checks the questions that commands ask before they remove, move, strip or reload songs, and what
 * becomes of rows and files after each answer. A test selects cells, runs a command, compares the
 * alert and answers it. The fixture's answer() then waits until the work behind the answer is
 * done, so rows, files and reports can be checked right away. The last test covers the prompt that
 * offers to widen a selection of one cell.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <QTest>

#include "commands/SelectionPrompt.h"
#include "commands/TableSettings.h"
#include "support/TableAlone.h"
#include "tags/VQTagFile.h"

using namespace lorimel;

namespace {

// Opens the file anew, so it shows what was really saved and not the edits that a record still
// holds.
std::string titleInFile(const std::string& path) {
    return VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title);
}

class TableQuestions : public testing::Test {
  protected:
    void saveAll() const {
        for (const auto& record : test.records.arrangedObjects()) ASSERT_TRUE(saveRecord(record));
    }
    // Rows count from 0 and both ends belong to the selection: selectRows(0, 1) takes two rows.
    void selectRows(int first, int last) { test.select(first, last, "image", "tagFormat"); }
    QStringList titles() const { return test.texts("title"); }
    // Hides Alerts::answer() on purpose: without the wait, the checks after an answer could run
    // before its work is done.
    static void answer(const QString& button, bool neverAgain = false) {
        Alerts::answer(button, neverAgain);
        finishWork();
    }
    static void finishWork() {
        constexpr int jobsInARow = 2; // saving, and what waited for it
        // Workers come first in each round, then the events they have posted. Those events may
        // start the next job, which the second round waits for. A command with a longer chain of
        // jobs needs a higher number.
        for (int job = 0; job < jobsInARow; ++job) {
            waitForWorkers();
            runPendingEvents();
        }
    }

    // The four titles start as edits that are not in the files yet. Tests that want no question
    // about saving therefore call saveAll() first.
    TableAlone test{4};
};

} // namespace

TEST_F(TableQuestions, RowsWithEditsAreSavedBeforeTheyLeave) {
    VQTableSettingShowConfirmationBeforeRemovingRows(false); // edits are never lost without a question
    // The paths are taken now, because record(0) is another song as soon as the first row has
    // left.
    const std::string first = test.record(0)->path(), second = test.record(1)->path();
    selectRows(0, 0);
    test.run("removeSelectedRows");
    EXPECT_EQ(Alerts::alertText(),
              u"Remove Rows\nDo you want to save the changes?\n"
              "Your changes will be lost if you don't save them."_s);
    answer(u"Cancel"_s);
    EXPECT_EQ(test.records.arrangedCount(), 4);

    test.run("removeSelectedRows");
    answer(u"Save"_s);
    EXPECT_EQ(titles(), QStringList({u"Song 2"_s, u"Song 3"_s, u"Song 4"_s}));
    EXPECT_EQ(titleInFile(first), "Song 1");
    EXPECT_EQ(test.reports.last(), told(aboutRemovedRows(1)));

    selectRows(0, 0);
    test.run("removeSelectedRows");
    answer(u"Don't Save"_s);
    EXPECT_EQ(titles(), QStringList({u"Song 3"_s, u"Song 4"_s}));
    // The title was never written, so the file still has none although its row is gone.
    EXPECT_EQ(titleInFile(second), "");

    // One of them cannot be saved: both stay.
    QFile::setPermissions(QString::fromStdString(test.record(1)->path()), QFile::ReadOwner);
    // Row 0 is Song 3, which can be written, and row 1 is Song 4, which is now read-only. That
    // gives one saved and one failed, and Song 3 stays as well although its own saving went fine.
    selectRows(0, 1);
    test.run("removeSelectedRows");
    answer(u"Save"_s);
    EXPECT_EQ(test.reports.last(),
              told(aboutSavedObjects(
                  {.saved = 1,
                   .failed = 1,
                   .failures = {u"song0004.mp3: You are not permitted to change the file."_s}})));
    EXPECT_EQ(titles(), QStringList({u"Song 3"_s, u"Song 4"_s}));
}

TEST_F(TableQuestions, RemovingRowsAsksNoMoreWhenTheUserSaysSo) {
    saveAll();
    selectRows(0, 1);
    test.run("removeSelectedRows");
    EXPECT_EQ(Alerts::alertText(),
              u"Remove Rows\nDo you want to remove selected rows?\n"
              "This will not delete the files associated with rows."_s);
    // The answer is No, but asking is switched off. This time the rows stay, and the next run
    // removes them without a question.
    answer(u"No"_s, true);
    EXPECT_EQ(test.records.arrangedCount(), 4);
    test.run("removeSelectedRows");
    EXPECT_EQ(titles(), QStringList({u"Song 3"_s, u"Song 4"_s}));
    EXPECT_TRUE(QFile::exists(test.folder.path(u"song0001.mp3"_s)));
}

TEST_F(TableQuestions, AFileThatCannotBeMovedToTheBinKeepsItsRow) {
    const auto locked = test.add(u"locked/x.mp3"_s);
    // Moves row 4 up by two, so the order becomes Song 1, Song 2, locked, Song 3, Song 4. The song
    // that fails then comes first among the selected rows 2 to 4, and the others must still be
    // handled after it.
    test.records.moveArrangedObjectsToPositions(-2, 4, 4);
    // Taking a file out of a folder needs write permission for the folder, not for the file.
    QFile::setPermissions(test.folder.path(u"locked"_s), QFile::ReadOwner | QFile::ExeOwner);
    QFile::remove(test.folder.path(u"song0003.mp3"_s)); // gone already: its row leaves, too
    selectRows(2, 4);
    test.run("removeSelectedRowsAndMoveToTrash");
    EXPECT_EQ(
        Alerts::alertText(),
        u"Are you sure you want to move files to the Bin?\n3 selected files will be moved to the Bin."_s);
    answer(u"Yes"_s);
    // The missing Song 3 counts as moved, together with Song 4. Only the locked song counts as
    // failed.
    EXPECT_EQ(test.reports.last(), told(aboutFilesMovedToTheBin(2, 1)));
    EXPECT_EQ(titles(), QStringList({u"Song 1"_s, u"Song 2"_s, QString()}));
    EXPECT_EQ(test.record(2), locked);
    EXPECT_TRUE(QFile::exists(test.folder.path(u"locked/x.mp3"_s)));
    EXPECT_FALSE(QFile::exists(test.folder.path(u"song0004.mp3"_s)));
    EXPECT_EQ(test.selection().range().firstRow, 2);
    // Gives write permission back, without which the file inside could not be deleted along with
    // the test's folder.
    QFile::setPermissions(test.folder.path(u"locked"_s),
                          QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
}

TEST_F(TableQuestions, StrippingTagsNamesTheFileAndTakesNoForReturn) {
    // The name is full of traps: %1 and %2 would be replaced by a later QString::arg(), & can mark
    // a shortcut and <b> can be taken for markup. All of it has to reach the alert unchanged.
    const auto song = test.add(u"100%1 & <b>%2.mp3"_s);
    song->setValueForKey(u"Title"_s, u"title"_s);
    ASSERT_TRUE(saveRecord(song));
    selectRows(4, 4);
    test.run("stripTagsOfSelectedRows");
    EXPECT_EQ(Alerts::alertText(),
              u"Are you sure you want to strip all tags from the selected file?\n"
              "All tags will be entirely removed from the file '100%1 & <b>%2.mp3'.\n\n"
              "This operation cannot be reverted."_s);
    // Return presses the default button, which must be the harmless one. The key goes past
    // answer(), so the wait has to be called here.
    QTest::keyClick(Alerts::alert(), Qt::Key_Return);
    finishWork();
    EXPECT_EQ(titleInFile(song->path()), "Title");

    test.run("stripTagsOfSelectedRows");
    answer(u"Yes"_s);
    EXPECT_EQ(titleInFile(song->path()), "");
    EXPECT_EQ(test.reports.last(), told(aboutStrippedObjects({.saved = 1})));
}

// The answer is about the songs that were selected when it was asked for.
TEST_F(TableQuestions, AnswersFollowTheirSongsThroughASort) {
    saveAll();
    // Asks about row 0, then moves that song to row 1 and selects row 2 before saying Yes. A
    // command that looked up the selection only after the answer would hit the wrong song. The
    // path is taken before the move, so the caller can check the right file.
    const auto ask = [&](const char* command) {
        selectRows(0, 0);
        const std::string path = test.record(0)->path();
        test.run(command);
        test.records.moveArrangedObjectsToPositions(1, 0, 0);
        selectRows(2, 2);
        answer(u"Yes"_s);
        return path;
    };
    EXPECT_EQ(titleInFile(ask("stripTagsOfSelectedRows")), "");
    EXPECT_EQ(titles(), QStringList({u"Song 2"_s, QString(), u"Song 3"_s, u"Song 4"_s}));
    ask("removeSelectedRows");
    EXPECT_EQ(titles(), QStringList({QString(), u"Song 3"_s, u"Song 4"_s}));
    // By now the stripped Song 1 is in row 0, so its file goes to the Bin. Song 2 lost only its
    // row, and its file stays.
    ask("removeSelectedRowsAndMoveToTrash");
    EXPECT_EQ(titles(), QStringList({u"Song 3"_s, u"Song 4"_s}));
    EXPECT_FALSE(QFile::exists(test.folder.path(u"song0001.mp3"_s)));
    EXPECT_TRUE(QFile::exists(test.folder.path(u"song0002.mp3"_s)));
}

TEST_F(TableQuestions, ReloadOffersToSave) {
    selectRows(0, 0);
    test.run("reload");
    answer(u"Cancel"_s);
    EXPECT_EQ(titles().first(), u"Song 1"_s);
    test.run("reload");
    answer(u"Save"_s);
    EXPECT_EQ(titles().first(), u"Song 1"_s);
    EXPECT_FALSE(test.record(0)->isModified());
    EXPECT_EQ(test.reports.last(), told(aboutReloadedFiles(4, {})));

    // The file holds "Song 1" since the save above, so reloading without saving must bring that
    // title back.
    test.record(0)->setValueForKey(u"x"_s, u"title"_s);
    test.run("reload");
    answer(u"Don't Save"_s);
    EXPECT_EQ(titles().first(), u"Song 1"_s);
    test.run("reload"); // nothing to save, no question
    EXPECT_FALSE(Alerts::alert());
    finishWork();

    // Files that could not get their names keep them as edits.
    const QByteArray folder = test.folder.path().toUtf8();
    test.set(0, "filename", u"New name"_s);
    // Renaming a file needs write permission for its folder, so the new name cannot be given while
    // this holds.
    chmod(folder, 0555);
    test.run("reload");
    answer(u"Save"_s);
    // answer() has waited for the work, so the folder stays locked for the whole attempt. It is
    // opened again for the clean-up.
    chmod(folder, 0755);
    EXPECT_EQ(test.text(0, "filename"), u"New name"_s);
}

TEST_F(TableQuestions, ACommandForOneCellOffersToTakeAll) {
    VQTableSettingShowConfirmationAfterTagsUpdate(false);
    QStringList rows, columns;
    // rows is emptied before each run, so an empty list afterwards means that the action was not
    // called. columns keeps its old value in that case and says nothing.
    const auto run = [&](unsigned flags) {
        rows.clear();
        runWithSelectionPrompt(test, u"Change Case"_s, flags, [&](const Columns& taken, int first, int last) {
            columns = identifiersOf(taken);
            rows = {QString::number(first), QString::number(last)};
        });
    };
    test.select(1, 1, "title");
    run(0);
    EXPECT_TRUE(
        Alerts::alertText().startsWith("Change Case\nThis action could be applied to several selected "
                                       "cells. Cells can be selected by mouse"_L1));
    answer(u"Yes"_s);
    EXPECT_EQ(rows, QStringList({u"0"_s, u"3"_s}));
    // Taking all cells means all that the command can work on: pictures are left out although the
    // whole table is selected.
    EXPECT_TRUE(columns.contains(u"artist"_s) && !columns.contains(u"image"_s));
    EXPECT_TRUE(test.selection().isAll());

    test.select(2, 2, "title");
    run(0);
    answer(u"No"_s);
    EXPECT_EQ(rows + columns, QStringList({u"2"_s, u"2"_s, u"title"_s}));

    run(RowMode | NoColumns);
    EXPECT_TRUE(Alerts::alertText().contains("several selected rows"_L1));
    answer(u"Cancel"_s, true);
    EXPECT_TRUE(rows.isEmpty());
    // Cell 2 is still selected, since Cancel changed nothing. Without a question the command takes
    // just that cell, as it does after No.
    run(0); // "do not show again" holds, whatever the answer was
    EXPECT_EQ(rows, QStringList({u"2"_s, u"2"_s}));

    // Text commands cannot use a picture, so no column is left: the action is not called, and the
    // report tells of 0 changes.
    test.select(1, 1, "image");
    run(0);
    EXPECT_TRUE(rows.isEmpty());
    EXPECT_EQ(test.reports.last(), told(aboutChangedTags(u"Change Case"_s, 0, false)));
}
