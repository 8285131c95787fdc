/*
 * Moves selected rows between windows through the menu that VQTagLibMoveToWindowMenuFill builds,
 * then compares the file names on both sides. A test opens its windows with TestApp, selects rows,
 * triggers a menu item and waits until no sheet is open, because a move may have to read files
 * first. The cases cover edits that travel along, files the target already holds, a target closed
 * during the wait, and the columns of a newly made window.
 */
#include <gmock/gmock.h>

#include "TestApp.h"
#include "agreed/TableSelection.h"
#include "app/MainMenu.h"
#include "appkit/Menus.h"
#include "commands/Sound.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Chooses the item in the menu of the source.
void move(Controller* source, const QString& title) {
    QMenu menu;
    VQTagLibMoveToWindowMenuFill(&menu, *source);
    const auto items = menu.actions();
    const auto item = std::ranges::find_if(
        items, [&](const QAction* candidate) { return menuItemTitle(candidate) == title; });
    // An assertion here leaves only this helper, so the test goes on and its own checks fail next.
    ASSERT_NE(item, items.end()) << title.toStdString();
    (*item)->trigger();
    // A move that has to read files runs under a sheet, and the rows have changed sides only once
    // it is gone.
    waitUntil([] { return !SheetRegistry::anyOpen(); });
    runPendingEvents();
}

QStringList files(const Controller* controller) {
    QStringList names;
    for (const auto& record : controller->tableView()->recordController()->unarrangedObjects())
        names += QFileInfo(QString::fromStdString(record->path())).fileName();
    return names;
}

// Both bounds are included: 0 and 1 select two rows.
void selectRows(const Controller* controller, int first, int last) {
    setupSelectionSafe(*controller->tableView(), first, last, 1, 1, first, 1);
}

} // namespace

TEST(MoveRows, ToANewWindowOrTab) {
    const TestApp app;
    Controller* source = TestApp::open({app.song(u"1.mp3"_s), app.song(u"2.mp3"_s), app.song(u"3.mp3"_s)});
    TestApp::edit(source, 0, u"New"_s);
    selectRows(source, 0, 1);
    move(source, u"New Window"_s);
    ASSERT_EQ(Controller::controllers().size(), 2);
    Controller* target = Controller::controllers()[1];
    EXPECT_EQ(files(source), QStringList(u"3.mp3"_s));
    EXPECT_EQ(files(target), QStringList({u"1.mp3"_s, u"2.mp3"_s}));
    EXPECT_TRUE(target->isModified()) << "the edits go along";
    EXPECT_FALSE(source->isModified());
    EXPECT_EQ(Controller::topController(), target);

    // With its last row a window goes away.
    selectRows(source, 0, 0);
    // The source is gone afterwards, so its pointer is only compared and not followed. The earlier
    // target moves up to index 0, which leaves the new tab at index 1.
    move(source, u"New Tab"_s);
    EXPECT_FALSE(Controller::controllers().contains(source));
    EXPECT_EQ(files(Controller::controllers()[1]), QStringList(u"3.mp3"_s));
}

// All three rows are asked to move. The target has a and b already: a leaves the source since it
// is unedited there, b stays because its edit would be lost, and c is added without doubling the
// others.
TEST(MoveRows, WhatTheOtherWindowHoldsStaysOnlyWithEditsOfItsOwn) {
    const TestApp app;
    const std::string a = app.song(u"a.mp3"_s), b = app.song(u"b.mp3"_s), c = app.song(u"c.mp3"_s);
    Controller* target = TestApp::open({a, b});
    Controller* source = TestApp::open({a, b, c});
    TestApp::edit(source, 1, u"New"_s);
    selectRows(source, 0, 2);
    move(source, target->title());
    EXPECT_EQ(files(source), QStringList(u"b.mp3"_s));
    EXPECT_TRUE(source->isModified());
    EXPECT_EQ(files(target), QStringList({u"a.mp3"_s, u"b.mp3"_s, u"c.mp3"_s}));
}

// The other window shows how long songs are, which takes a look into every file.
TEST(MoveRows, AWindowThatIsClosedDuringTheWaitTakesNothing) {
    const TestApp app;
    Controller* source = TestApp::open({app.song(u"a.mp3"_s), app.song(u"b.mp3"_s), app.song(u"c.mp3"_s)});
    Controller* target = TestApp::open({app.song(u"d.mp3"_s)});
    target->tableView()->table().columns.show(columnsNamed({u"duration"_s}));
    // Starts a move and returns with the sheet still open, so that a test can act during the wait;
    // endMove lets it finish.
    const auto beginMove = [&](int row) {
        selectRows(source, row, row);
        QMenu menu;
        VQTagLibMoveToWindowMenuFill(&menu, *source);
        menu.actions().constLast()->trigger();
        ASSERT_TRUE(SheetRegistry::sheetOf(source->window())) << "it moves without a wait";
    };
    const auto endMove = [] { waitUntil([] { return !SheetRegistry::anyOpen(); }); };

    beginMove(0);
    // The selection changes while a.mp3 is on its way. The move must keep to the row chosen at its
    // start.
    selectRows(source, 1, 2);
    QMenu meanwhile;
    VQTagLibMoveToWindowMenuFill(&meanwhile, *source);
    EXPECT_FALSE(meanwhile.actions().constFirst()->isEnabled());
    endMove();
    EXPECT_EQ(files(source), QStringList({u"b.mp3"_s, u"c.mp3"_s})) << "what was selected then moves";
    EXPECT_EQ(files(target), QStringList({u"d.mp3"_s, u"a.mp3"_s}));

    // Row 0 is b.mp3 by now. Its target closes during the wait, so it must still be in the source.
    beginMove(0);
    target->close();
    endMove();
    runPendingEvents();
    EXPECT_EQ(files(source), QStringList({u"b.mp3"_s, u"c.mp3"_s}));
    EXPECT_EQ(Controller::controllers(), Controller::Controllers{source});
}

TEST(MoveRows, ANewWindowShowsWhatTheNewColumnsAreAbout) {
    const TestApp app;
    Controller* source = TestApp::open({app.song(u"a.mp3"_s), app.song(u"b.mp3"_s)});
    // A second, empty window shows the duration column. The window made by the move has to show it
    // as well, and the moved record must already have the audio properties for it.
    Controller::createController()->tableView()->table().columns.show(columnsNamed({u"duration"_s}));
    selectRows(source, 0, 0);
    move(source, u"New Window"_s);
    const VQTagLibTableView& target = *Controller::controllers().constLast()->tableView();
    ASSERT_TRUE(showsSound(target.table()));
    EXPECT_TRUE(target.recordController()->objectAtIndexSafe(0)->hasAudioProperties());
}
