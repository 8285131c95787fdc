/*
 * Drives whole windows through `TestApp`: songs are copied and opened, records edited, questions
 * answered by the text of their button, and the surviving controllers counted. Closing and
 * quitting share one pattern. A request returns false while a question stands, and the answer then
 * decides which windows go and whether the quit is still in progress. Saving, loading and some
 * updates finish later, so those results are awaited with `waitUntil` or `runPendingEvents`, while
 * effects that must be immediate are checked straight after the click.
 */
#include <fcntl.h>
#include <gmock/gmock.h>

#include <QMenuBar>
#include <QTest>

#include "TestApp.h"
#include "agreed/Records.h"
#include "app/VQTagLibTableWindowStatusbar.h"
#include "app/VQTagLibTableWindowStatusbarField.h"
#include "app/WindowCommands.h"
#include "cells/VQTagLibTableCellViewText.h"
#include "commands/Reports.h"
#include "files/SoleUse.h"
#include "view/CellPool.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// The text carries more than a number: "3" for three rows, "0 of 1" while a filter hides the only
// one, and "1*" while a record has edits.
QString rowCount(const Controller* controller) {
    return controller->window()->statusbar()->rightField()->stringValue();
}

// Several actions can bear the same text, so only one that also has an icon counts. The result is
// null if there is none, and callers here use it unchecked.
const QAction* buttonOf(const Controller* controller, const QString& label) {
    const auto items = controller->window()->findChildren<QAction*>();
    const auto found = std::ranges::find_if(
        items, [&](const QAction* item) { return item->text() == label && !item->icon().isNull(); });
    return found == items.end() ? nullptr : *found;
}

} // namespace

TEST(Windows, FilesOpenInAnEmptyWindowElseInANewOne) {
    const TestApp app;
    const std::string a = app.song(u"a.mp3"_s), b = app.song(u"b.flac"_s), c = app.song(u"c.m4a"_s);
    // The path of `a` is passed twice but yields one row, so four paths give a count of 3.
    Controller* first = TestApp::open({a, b, c, a});
    ASSERT_EQ(Controller::controllers().size(), 1);
    EXPECT_EQ(rowCount(first), u"3"_s);

    // The first window already has rows, so these files must not be added to it.
    Controller* second = TestApp::open({app.song(u"d.mp3"_s)});
    EXPECT_NE(second, first);
    EXPECT_EQ(rowCount(second), u"1"_s);

    // An empty window is taken although another one is in front, but not while it asks something.
    Controller* empty = Controller::createController(Controller::StayBehind);
    // Allocated on the heap because closing deletes it. While it is attached as a sheet, the empty
    // window is passed over for new files, and ending the sheet makes the window eligible again
    // without any events having to run.
    auto* dialog = new QDialog;
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    SheetRegistry::attach(empty->window(), dialog);
    EXPECT_NE(Controller::controllerForLoadingNewFiles(), empty);
    SheetRegistry::end(dialog, 0);
    EXPECT_EQ(Controller::controllerForLoadingNewFiles(), empty);

    // A window whose rows are all filtered out is not empty.
    second->tableView()->recordController()->filterWithObjects({});
    // Emptiness is judged by the records held, not by the rows shown. Otherwise new files would be
    // loaded into a window that merely looks empty.
    EXPECT_FALSE(second->isEmpty());
    EXPECT_EQ(rowCount(second), u"0 of 1"_s);
}

// Whoever changes records tells nobody.
TEST(Windows, ShowAChangedValueEverywhere) {
    const TestApp app;
    Controller* window = TestApp::open({app.song(u"a.mp3"_s)});
    VQTagLibTableContentView* view = window->tableView()->tableView();
    window->tableView()->table().columns.show(columnsNamed({u"imageTitle"_s}), 1);
    // Column 1 is where `imageTitle` was just inserted. The Edit button follows the selected cell,
    // and this one cannot be edited as long as the song has no image.
    view->selectCellAtRow(0, 1, false);
    const QAction* edit = buttonOf(window, u"Edit"_s);
    ASSERT_TRUE(waitUntil([&] { return !edit->isEnabled(); })) << "there is no artwork to name";

    const auto record = window->tableView()->recordController()->objectAtIndexSafe(0);
    // The image has to be there for its title to be editable, so this one change must also enable
    // the button for a cell that is already selected.
    record->setValueForKey(QImage(8, 8, QImage::Format_RGB32), u"image"_s);
    record->setValueForKey(u"Front"_s, u"imageTitle"_s);
    // The setters only change the record. Cell text, modified mark and status bar are looked at
    // after the pending events have run, and the button may take longer still, hence the wait for
    // it below.
    runPendingEvents();
    EXPECT_EQ(static_cast<VQTagLibTableCellViewText*>(view->cells().find(0, 1))->text(), u"Front"_s);
    EXPECT_TRUE(window->window()->isWindowModified());
    EXPECT_EQ(rowCount(window), u"1*"_s);
    EXPECT_TRUE(waitUntil([&] { return edit->isEnabled(); }));
    window->tableView()->recordController()->filterWithObjects({});
    EXPECT_TRUE(window->window()->isWindowModified()) << "the filter hides it, but it is there";
    window->tableView()->recordController()->clearFilter();

    // Takes back both values at once. The modified mark and the "*" must vanish again, so they
    // reflect the present state and not the fact that something was once changed.
    revertAllValues(record);
    runPendingEvents();
    EXPECT_FALSE(window->window()->isWindowModified());
    EXPECT_EQ(rowCount(window), u"1"_s);
}

TEST(Windows, ShowWhatAnotherOneHasSaved) {
    const TestApp app;
    const std::string path = app.song(u"a.mp3"_s);
    Controller* const saver = TestApp::open({path});
    const Controller* const other = Controller::createController();
    // Loads the same path straight into the second window's table, so that each window has its own
    // record of one file.
    openFiles(other->tableView()->table(), {path});
    const auto& records = *other->tableView()->recordController();
    // Loading ends some time after the call. Both conditions are needed: the row has to be there,
    // and no sheet may be left open when the edit and the save begin.
    ASSERT_TRUE(waitUntil([&] { return records.arrangedCount() == 1 && !SheetRegistry::anyOpen(); }));
    TestApp::edit(saver, 0, u"New"_s);
    TestApp::run(saver, u"save"_s);
    EXPECT_TRUE(waitUntil([&] { return records.objectAtIndexSafe(0)->textForKey(u"title"_s) == u"New"_s; }));
    // The value taken over from the other window's save is what the file now holds, so it must not
    // count as an edit here.
    EXPECT_FALSE(other->isModified());
}

TEST(Closing, AsksWhetherToSave) {
    const TestApp app;
    const std::string path = app.song(u"a.mp3"_s);
    Controller* window = TestApp::open({path});
    TestApp::edit(window, 0, u"New"_s);

    // False means that the program may not end yet, not that the quit was refused. The quit stays
    // in progress until the question is answered, and Cancel ends it.
    EXPECT_FALSE(VQTagLibTableAppQuitRequest());
    EXPECT_TRUE(VQTagLibTableAppQuitInProgress());
    EXPECT_EQ(TestApp::alertText(),
              u"Close Window\nDo you want to save the changes?\nYour changes will be lost "
              "if you don't save them."_s);
    TestApp::answer(u"Cancel"_s);
    EXPECT_FALSE(VQTagLibTableAppQuitInProgress());
    ASSERT_EQ(Controller::controllers().size(), 1);

    window->tableView()->recordController()->filterWithObjects(
        {}); // hides the edit, which counts all the same
    // With every row hidden, the window must still ask. Closing it silently would lose the edit
    // that the filter conceals.
    window->closeWindowWithPrompt();
    TestApp::answer(u"Save"_s);
    // The window closes only after the save has finished, so its disappearance is awaited. Reading
    // the file anew afterwards proves that the edit reached the disk.
    EXPECT_TRUE(waitUntil([] { return Controller::controllers().isEmpty(); }));
    EXPECT_EQ(makeRecord(path)->textForKey(u"title"_s), u"New"_s);
}

TEST(Closing, AFailedSaveKeepsTheWindowAndCallsOffTheQuit) {
    const TestApp app;
    const std::string path = app.song(u"a.mp3"_s);
    Controller* window = TestApp::open({path});
    TestApp::edit(window, 0, u"New"_s);
    // Takes away the right to write, so that the save chosen in the next question fails.
    QFile::setPermissions(QString::fromStdString(path), QFile::ReadOwner);

    EXPECT_FALSE(VQTagLibTableAppQuitRequest());
    TestApp::answer(u"Save"_s);
    // The expected words come from the same function that reports saves, here with one failure, so
    // the test does not depend on the wording.
    EXPECT_TRUE(
        waitUntil([] { return TestApp::alertText().contains(aboutSavedObjects({.failed = 1}).summary); }));
    TestApp::answer(u"OK"_s);
    ASSERT_EQ(Controller::controllers().size(), 1);
    // After a failed save the record is the only place where the new title exists, so both it and
    // its window must survive.
    EXPECT_EQ(window->tableView()->recordController()->objectAtIndexSafe(0)->textForKey(u"title"_s),
              u"New"_s);
    EXPECT_FALSE(VQTagLibTableAppQuitInProgress());
}

TEST(Closing, LooksAgainAtWhatWasTypedMeanwhile) {
    const TestApp app;
    const std::string path = app.song(u"a.mp3"_s);
    // A guarded pointer, because the window may be deleted during the waits. It turns null then,
    // which is checked before `isModified` is called.
    const QPointer<Controller> window = TestApp::open({path});
    TestApp::edit(window, 0, u"New"_s);
    window->closeWindowWithPrompt();
    {
        // Holds the save back until the end of this block. The title becomes "Newer" after Save
        // was chosen but before the save can finish, so the window still has an edit afterwards
        // and must ask a second time instead of closing.
        const SaveLock inUse(FileStamp(AT_FDCWD, path.c_str())); // the save waits for it
        TestApp::answer(u"Save"_s);
        TestApp::edit(window, 0, u"Newer"_s);
    }
    ASSERT_TRUE(waitUntil([] { return TestApp::alertText().startsWith("Close Window"_L1); }));
    TestApp::answer(u"Cancel"_s);
    ASSERT_TRUE(window && window->isModified());
    TestApp::run(window, u"save"_s);
    // Everything has to be saved and all sheets gone, so that the quit below starts with no edits
    // at all.
    ASSERT_TRUE(waitUntil([&] { return !window->isModified() && !SheetRegistry::anyOpen(); }));

    TestApp::open({app.song(u"b.mp3"_s)});
    EXPECT_FALSE(VQTagLibTableAppQuitRequest());
    // The standing question was asked when nothing was modified. "Yes" therefore does not cover
    // this edit: the windows are looked at again and a second question names the one that has
    // changed.
    TestApp::edit(window, 0, u"Newest"_s);
    TestApp::answer(u"Yes"_s);
    EXPECT_TRUE(TestApp::alertText().contains("You have 1 window with modified data"_L1));
    TestApp::answer(u"Review Changes"_s);
    EXPECT_EQ(Controller::controllers().size(), 2);
}

TEST(Closing, AWindowWithoutEditsAsksUntilItIsToldNotTo) {
    const TestApp app;
    TestApp::open({app.song(u"a.mp3"_s)})->closeWindowWithPrompt();
    EXPECT_EQ(TestApp::alertText(), u"Close Window\nDo you want to close the window?"_s);
    // The choice not to be asked again holds even together with "No". The window stays this time,
    // but the next attempt returns true and closes it without a question.
    TestApp::alert()->suppressionButton()->setChecked(true);
    TestApp::answer(u"No"_s);
    ASSERT_EQ(Controller::controllers().size(), 1);
    EXPECT_TRUE(Controller::topController()->closeWindowWithPrompt());
    EXPECT_TRUE(Controller::controllers().isEmpty());
}

// Else the user might be typing again by then.
TEST(Closing, TheAnswerIsActedOnAtOnce) {
    const TestApp app;
    TestApp::open({app.song(u"a.mp3"_s)})->closeWindowWithPrompt();
    // Clicks the button itself and checks the result before any events run. An implementation that
    // put the closing into the event queue would fail here.
    TestApp::alert()->defaultButton()->click();
    EXPECT_TRUE(Controller::controllers().isEmpty());
    runPendingEvents();

    TestApp::open({app.song(u"b.mp3"_s)});
    TestApp::open({app.song(u"c.mp3"_s)});
    EXPECT_FALSE(VQTagLibTableAppQuitRequest());
    // Guarded, since the alert may already be gone after the click. Deleting a null pointer does
    // nothing.
    const QPointer<Alert> question = TestApp::alert();
    question->defaultButton()->click();
    EXPECT_TRUE(Controller::controllers().isEmpty());
    delete question; // as in `answer`
}

TEST(Closing, AllWindowsAreAskedAboutAtOnce) {
    const TestApp app;
    Controller* a = TestApp::open({app.song(u"a.mp3"_s)});
    Controller* b = TestApp::open({app.song(u"b.mp3"_s)});
    Controller::createController();

    // Close All begins with the windows that hold nothing.
    EXPECT_FALSE(VQTagLibTableAppCloseAll());
    // The empty third window went at once without being asked about, so the question below speaks
    // of 2 windows, not 3.
    EXPECT_EQ(Controller::controllers().size(), 2);
    EXPECT_EQ(TestApp::alertText(), u"Close All\nDo you want to close all 2 windows?"_s);
    TestApp::answer(u"No"_s);

    TestApp::edit(a, 0, u"New"_s);
    EXPECT_FALSE(VQTagLibTableAppQuitRequest());
    EXPECT_EQ(TestApp::alertText(),
              u"Quit Lorimel\nYou have 1 window with modified data. Do you want to review your "
              "changes before quitting?\n\nYour changes will be lost if you don't save them."_s);
    // `b` was opened after `a`, so `a` can only be on top because the question about its edit
    // brought it there.
    EXPECT_EQ(Controller::topController(), a) << "what needs care comes to the front";
    TestApp::answer(u"Review Changes"_s);
    EXPECT_EQ(Controller::controllers().size(), 2);
    // Choosing to review ends the quit but closes nothing, so a later quit has to be requested
    // anew and counts the edits afresh.
    EXPECT_FALSE(VQTagLibTableAppQuitInProgress());

    TestApp::edit(b, 0, u"New"_s);
    EXPECT_FALSE(VQTagLibTableAppQuitRequest());
    EXPECT_TRUE(TestApp::alertText().contains(u"You have 2 windows"_s));
    TestApp::answer(u"Discard Changes and Quit"_s);
    EXPECT_TRUE(Controller::controllers().isEmpty());
    // Once the windows are discarded nothing stands in the way any more, and the quit remains in
    // progress instead of being called off.
    EXPECT_TRUE(VQTagLibTableAppQuitInProgress());
}

TEST(Closing, WhatIsStillBeingTypedIsAnEdit) {
    const TestApp app;
    // Without this confirmation a window that has no edits closes unasked, so a question below can
    // only come from the typed letter.
    VQTableSettingShowConfirmationBeforeClosingTheWindow(false);
    Controller* window = TestApp::open({app.song(u"a.mp3"_s)});
    VQTagLibTableContentView* view = window->tableView()->tableView();
    view->selectCellAtRow(0, view->columnWithIdentifier(u"title"_s), false);
    // The key starts typing in the title cell and nothing confirms it. The letter may not yet be
    // in the record when closing is requested, but must be taken into account.
    QTest::keyClick(view, Qt::Key_N);
    EXPECT_FALSE(window->closeWindowWithPrompt());
    TestApp::answer(u"Cancel"_s);
}

TEST(Closing, EscapeDiscardsNothing) {
    const TestApp app;
    for (const QString& name : {u"a.mp3"_s, u"b.mp3"_s})
        TestApp::edit(TestApp::open({app.song(name)}), 0, u"New"_s);
    EXPECT_FALSE(VQTagLibTableAppQuitRequest());
    const QPointer<Alert> question = TestApp::alert();
    // Escape must act like a refusal. With two edited windows the same alert also offers to
    // discard everything, which a stray key must not trigger.
    QTest::keyClick(question, Qt::Key_Escape);
    EXPECT_TRUE(waitUntil([&] { return !question->isVisible(); }));
    delete question;
    EXPECT_EQ(Controller::controllers().size(), 2);
    EXPECT_FALSE(VQTagLibTableAppQuitInProgress());
}

TEST(Closing, AWindowWithEditsNeverClosesAlongWithTheOthers) {
    const TestApp app;
    VQTableSettingShowConfirmationBeforeClosingTheWindow(false);
    Controller* edited = TestApp::open({app.song(u"a.mp3"_s)});
    TestApp::open({app.song(u"b.mp3"_s)});
    TestApp::edit(edited, 0, u"New"_s);
    EXPECT_FALSE(VQTagLibTableAppCloseAll());
    // `b` has no edits and closes without a question, as the confirmation is off. The edited
    // window stays behind with its own question, which is answered below.
    ASSERT_EQ(Controller::controllers(), Controller::Controllers{edited});
    TestApp::answer(u"Cancel"_s);
}

TEST(Closing, AQuestionOnTheScreenCallsOffTheQuit) {
    const TestApp app;
    TestApp::open({app.song(u"a.mp3"_s)})->closeWindowWithPrompt();
    Controller::createController();
    // The first window is still waiting for an answer, so the quit is given up at once instead of
    // staying in progress. Even the empty window remains open.
    EXPECT_FALSE(VQTagLibTableAppQuitRequest());
    EXPECT_FALSE(VQTagLibTableAppQuitInProgress());
    EXPECT_EQ(Controller::controllers().size(), 2);
    TestApp::answer(u"No"_s);
}

TEST(Closing, AWindowThatIsSavingMeanwhileStays) {
    const TestApp app;
    Controller* a = TestApp::open({app.song(u"a.mp3"_s)});
    Controller* b = TestApp::open({app.song(u"b.mp3"_s)});
    for (Controller* window : {a, b}) TestApp::edit(window, 0, u"New"_s);
    EXPECT_FALSE(VQTagLibTableAppQuitRequest());
    const QPointer<Alert> question = TestApp::alert();
    // Starts saving `b` while the quit question is still up, so when the answer comes its sheet is
    // open and its edits are on their way to the file.
    saveEdits(b->tableView()->table(), b->tableView()->table().rows());
    ASSERT_TRUE(SheetRegistry::sheetOf(b->window()));
    question->alternateButton()->click(); // "Discard Changes and Quit"
    delete question;
    // Discarding closes `a`, but `b` may not be torn away from its running save. As a window
    // remains, the quit is called off, and the save then runs to its end.
    ASSERT_EQ(Controller::controllers(), Controller::Controllers{b});
    EXPECT_FALSE(VQTagLibTableAppQuitInProgress());
    EXPECT_TRUE(waitUntil([&] { return !b->isModified(); }));
}

TEST(Closing, AFrameAsksOnceForAllItsTabs) {
    const TestApp app;
    const Controller* tab = TestApp::open({app.song(u"a.mp3"_s)});
    VQTagLibTableAppNewTab();
    TestApp::open({app.song(u"b.mp3"_s)});
    // Created after the tabs as a window outside their frame, to show that closing the frame
    // leaves it alone.
    Controller* other = Controller::createController();

    // Closes the frame around both tabs, not a single one. It refuses at first and asks one
    // question for the two, and "Yes" then closes both.
    EXPECT_FALSE(tab->window()->window()->close());
    EXPECT_EQ(TestApp::alertText(), u"Close Window\nDo you want to close all 2 tabs?"_s);
    TestApp::answer(u"Yes"_s);
    EXPECT_EQ(Controller::controllers(), Controller::Controllers{other});
}

TEST(Windows, OptionsHoldForNewWindowsToo) {
    const TestApp app;
    Controller* first = Controller::createController();
    EXPECT_TRUE(first->statusBarVisible());
    TestApp::run(first, u"toggleStatusBar"_s);
    // The option was switched in the first window only, yet a window created afterwards starts
    // without a status bar.
    EXPECT_FALSE(Controller::createController()->statusBarVisible());

    Controller::toggleStayInFront();
    const Controller* second = Controller::createController();
    EXPECT_TRUE(second->window()->window()->windowFlags() & Qt::WindowStaysOnTopHint);
    // The second switch has to reach a window that already exists, and it also leaves the option
    // as it was before the test.
    Controller::toggleStayInFront();
    EXPECT_FALSE(second->window()->window()->windowFlags() & Qt::WindowStaysOnTopHint);
}

// Both concern all windows, also those that ask.
TEST(Windows, SomeCommandsWaitUntilNobodyIsAsking) {
    const TestApp app;
    Controller* asking = TestApp::open({app.song(u"a.mp3"_s)});
    const Controller* other = Controller::createController();
    for (const QString& name : {u"stayInFront"_s, u"clearCaches"_s}) {
        const WindowCommand& command = *findWindowCommand(name);
        EXPECT_TRUE(isPossible(*other, command));
        // The question belongs to one window, but the command is tested on the other. Answering
        // "No" at the end of each round clears it, so the next command is possible again at first.
        asking->closeWindowWithPrompt();
        EXPECT_FALSE(isPossible(*other, command)) << name.toStdString();
        TestApp::answer(u"No"_s);
    }
}
