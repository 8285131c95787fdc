/*
 * Opens the menus of table cells by simulated keys, clicks and context menu actions, and checks
 * which songs the chosen value reaches. A test builds a TestTable, selects cells of one column,
 * opens the menu and picks an item by its title. The helpers run pending events after selecting
 * and choosing, so that a result can be read right after them. Some tests remove the song between
 * opening and choosing; the last ones cover the editable list of titles and values taken from file
 * paths.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QMenu>
#include <QPlainTextEdit>
#include <QPushButton>

#include "appkit/Menus.h"
#include "cells/AccessoryMenuTitles.h"
#include "support/MenuItems.h"
#include "support/TestTable.h"
#include "windows/SheetRegistry.h"

using namespace lorimel;

namespace {

// The condition stores the active popup while it checks it, so the answer is null when no QMenu
// was active at the last check. A test that expects no menu spends the whole waiting time here.
QMenu* openMenu() {
    QMenu* menu = nullptr;
    waitUntil([&] { return (menu = qobject_cast<QMenu*>(QApplication::activePopupWidget())); }, 500);
    return menu;
}

// Without a second argument the menu is looked up anew at each call. A failed ASSERT leaves only
// this function, not the test that called it.
void choose(const QString& title, QMenu* menu = openMenu()) {
    ASSERT_TRUE(menu);
    QAction* item = itemWithTitle(title, menu);
    ASSERT_TRUE(item) << title.toStdString();
    // Triggering may delete the menu; the guarded pointer is null then, and close() is not called
    // on a dead object.
    const QPointer<QMenu> guard = menu;
    item->trigger();
    if (guard) guard->close();
    runPendingEvents();
}

// The cast is unchecked: the cell selected last must be a text cell.
const VQTagLibTableCellViewText& currentCell(const TestTable& test) {
    return static_cast<VQTagLibTableCellViewText&>(
        test.view()->cells().at(test.view()->lastSelectedRowIndex(), test.view()->lastSelectedColumnIndex()));
}

QPoint button(const TestTable& test, int row, int column) {
    return VQTagLibTableCellView::buttonRect(test.view()->cellRect(row, column)).center();
}

// The column is shown before its index is asked for, and scrolled into view so that a click on the
// cell hits the viewport.
void selectColumn(const TestTable& test, const char* identifier, int fromRow, int toRow) {
    test.table->table().columns.show(columnsNamed({QString::fromLatin1(identifier)}));
    const int column = test.column(identifier);
    setupSelectionSafe(*test.table, fromRow, toRow, column, column, fromRow, column);
    test.view()->scrollColumnToVisibleSafe(column);
    runPendingEvents();
}

} // namespace

// Rows 0 to 2 of four are selected and row 0 is the current one. The place of a button in row 1
// opens nothing, while the button of row 0 serves all three rows and row 3 stays empty.
TEST(AccessoryMenu, TheChosenValueGoesToAllSelectedCells) {
    const TestTable test(4);
    selectColumn(test, "genre", 0, 2);
    const int genre = test.column("genre");
    QTest::mouseClick(test.view()->viewport(), Qt::LeftButton, Qt::ControlModifier, button(test, 1, genre));
    EXPECT_FALSE(openMenu()) << "only the current cell has a button";
    // A click with Control can change a selection, so it is set up again.
    selectColumn(test, "genre", 0, 2);
    QTest::mouseClick(test.view()->viewport(), Qt::LeftButton, {}, button(test, 0, genre));
    ASSERT_TRUE(openMenu());
    EXPECT_EQ(openMenu()->actions().first()->text(), u"Compose Genre..."_s);
    choose(u"Jazz"_s);
    for (int row = 0; row < 4; ++row) EXPECT_EQ(test.text(row, "genre"), row < 3 ? u"Jazz"_s : QString());
    EXPECT_FALSE(test.view()->editingInProgress());
}

// The menu is made for row 0 but never shown. Its song is then removed, which moves the second
// song to row 0; the action must not start an edit there.
TEST(AccessoryMenu, EditsNoOtherSongWhenItsRowHasGone) {
    const TestTable test(2);
    const int comment = test.column("comment");
    test.view()->selectCellAtRow(0, comment, false);
    const std::unique_ptr<QMenu> menu(test.table->cellContextMenuForColumn(comment, 0));
    QAction* const edit = itemWithTitle(u"Edit Comment..."_s, menu.get());
    ASSERT_TRUE(edit);
    test.table->recordController()->removeObjects({test.record(0)});
    test.view()->grab(); // the other song stands there now
    edit->trigger();
    EXPECT_FALSE(test.view()->editingInProgress());
}

// Return is pressed in each column with the given modifiers. An editor in the cell is told by
// editor(), a bubble by an edit in progress without such an editor, and a menu by neither of them.
TEST(AccessoryMenu, WhichEventOpensIt) {
    const TestTable test(1);
    enum Opens { Editor, Menu, Bubble };
    struct Case {
        const char* column;
        Qt::KeyboardModifiers modifiers;
        Opens opens;
    };
    const Case cases[] = {
        {"genre", {}, Editor},
        {"genre", Qt::ShiftModifier, Menu},
        {"genre", Qt::AltModifier, Menu},
        {"tunesAdvisory", {}, Editor},
        {"comment", {}, Editor},
        {"comment", Qt::ShiftModifier, Bubble},
        {"lyrics", {}, Bubble},
        {"filename", Qt::ShiftModifier, Bubble},
    };
    for (const Case& row : cases) {
        selectColumn(test, row.column, 0, 0);
        test.key(Qt::Key_Return, row.modifiers);
        // Waited for only where a menu is due, since waiting in vain takes the full time; the
        // other cases rest on the two checks after the next one.
        QMenu* menu = row.opens == Menu ? openMenu() : nullptr;
        EXPECT_EQ(menu != nullptr, row.opens == Menu) << row.column;
        EXPECT_EQ(test.editor() != nullptr, row.opens == Editor) << row.column;
        EXPECT_EQ(test.view()->editingInProgress(), row.opens != Menu) << row.column;
        if (menu) menu->close();
        // Ends what this case opened, so that the next one starts with no edit in progress.
        test.view()->discardEditing();
        runPendingEvents();
    }
}

// The menu must list exactly the formats that the record names, in the same order. After the last
// one is chosen, a newly opened menu has to show it as checked.
TEST(AccessoryMenu, TagFormatsAreThoseOfTheFile) {
    const TestTable test(1);
    selectColumn(test, "tagFormat", 0, 0);
    const QStringList formats = test.record(0)->valueForKey(u"tagFormatList"_s).toStringList();
    ASSERT_GT(formats.size(), 1);
    test.key(Qt::Key_Return); // there is no other way to edit it
    QMenu* menu = openMenu();
    ASSERT_TRUE(menu);
    QStringList titles;
    for (const QAction* item : menu->actions()) titles.append(menuItemTitle(item));
    EXPECT_EQ(titles, formats);
    choose(formats.last(), menu);
    EXPECT_EQ(test.text(0, "tagFormat"), formats.last());

    test.key(Qt::Key_Return);
    ASSERT_TRUE(menu = openMenu());
    EXPECT_TRUE(itemWithTitle(formats.last(), menu)->isChecked());
    menu->close();
}

// The rows may change while a menu is open: what is chosen belongs to the song that the menu was opened for.
TEST(AccessoryMenu, AChoiceNeverReachesAnotherSong) {
    const TestTable test(2);
    selectColumn(test, "genre", 0, 0);
    test.key(Qt::Key_Return, Qt::ShiftModifier);
    QMenu* menu = openMenu();
    ASSERT_TRUE(menu);
    test.table->recordController()->removeObjects({test.record(0)});
    // Drawing the view brings it up to date with the removal while the menu is still open. Row 0
    // is the second song from here on.
    test.view()->grab();
    choose(u"Jazz"_s, menu);
    EXPECT_EQ(test.text(0, "genre"), QString());
}

TEST(AccessoryMenu, TheUserEditsTheList) {
    const TestTable test(1);
    selectColumn(test, "grouping", 0, 0);
    // Works on the cell that is selected at the time. A null text leaves the editor as it is,
    // which the reset needs, and button labels are compared without their shortcut marks.
    const auto editList = [&](const char* button, const QString& text) {
        test.key(Qt::Key_Return, Qt::ShiftModifier);
        choose(u"Edit Grouping List..."_s);
        QDialog* sheet = SheetRegistry::sheetOf(test.window);
        ASSERT_TRUE(sheet);
        auto* editor = sheet->findChild<QPlainTextEdit*>();
        if (!text.isNull()) editor->setPlainText(text);
        for (auto* candidate : sheet->findChildren<QPushButton*>())
            if (candidate->text().remove(u'&') == QLatin1String(button))
                QTest::mouseClick(candidate, Qt::LeftButton);
        runPendingEvents();
    };
    // Moves the selection to the column it is asked about, so "grouping" has to be selected again
    // before the next call of editList.
    const auto titles = [&](const char* identifier) {
        selectColumn(test, identifier, 0, 0);
        return currentCell(test).accessoryButtonMenuTitles();
    };
    const QStringList defaults = titles("grouping");
    // Of the five lines three remain: "  Rock " loses its spaces, the empty line is dropped, and
    // "rock" repeats "Rock" in another case.
    editList("Save", u"  Rock \nPop\n\nrock\nDrum & Bass"_s);
    const QStringList edited{u"Rock"_s, u"Pop"_s, u"Drum & Bass"_s};
    EXPECT_TRUE(waitUntil([&] { return titles("grouping") == edited; }));
    EXPECT_EQ(titles("work"), titles("grouping")); // they share one list
    EXPECT_EQ(titles("genre"), defaults);

    selectColumn(test, "grouping", 0, 0);
    editList("Cancel", u"Nothing"_s);
    EXPECT_EQ(titles("grouping").size(), 3);
    // Resetting only refills the editor. The sheet stays open, so the defaults can be read from
    // it, one per line with a line break at the end, and the test has to end it itself.
    editList("Reset List", {});
    EXPECT_EQ(titles("grouping").size(), 3); // not before it is saved
    QDialog* sheet = SheetRegistry::sheetOf(test.window);
    ASSERT_TRUE(sheet);
    EXPECT_EQ(sheet->findChild<QPlainTextEdit*>()->toPlainText(), defaults.join(u'\n') + u'\n');
    SheetRegistry::end(sheet, 0);
}

// The 600 numbers all differ, so none is dropped as a repetition: "0" to "511" are kept.
TEST(AccessoryMenu, ListsAreBounded) {
    QStringList many;
    for (int i = 0; i < 600; ++i) many.append(QString::number(i));
    EXPECT_EQ(cleanAccessoryMenuTitles(many), many.first(512));
}

// The item names the part for row 0, "song0001", yet row 1 receives "song0002" from its own path.
// Row 2 is not selected and stays empty.
TEST(AccessoryMenu, EachSelectedSongTakesThePartOfItsOwnPath) {
    const TestTable test(3);
    selectColumn(test, "artist", 0, 1);
    QMenu menu;
    test.view()->addActionsOfCell(&menu, test.column("artist"), 0);
    ASSERT_TRUE(itemWithTitle(u"Load Artist From Path"_s, &menu));
    choose(u"File: song0001"_s, &menu);
    EXPECT_EQ(test.text(0, "artist"), u"song0001"_s);
    EXPECT_EQ(test.text(1, "artist"), u"song0002"_s);
    EXPECT_EQ(test.text(2, "artist"), QString());

    for (const int row : {0, 1}) {
        // Gives "04 - Song.mp3" and "05 - Song.mp3"; the track numbers are expected without the
        // leading zero.
        const QString path = test.folder.path(u"0%1 - Song.mp3"_s.arg(row + 4));
        loadWithPath(test.record(row), TestMedia::copyTo(path).toStdString(), 0);
    }
    selectColumn(test, "trackNumber", 0, 1);
    test.runContextMenuItem(0, "trackNumber", u"Load Track # From Path"_s);
    EXPECT_EQ(test.text(0, "trackNumber"), u"4"_s);
    EXPECT_EQ(test.text(1, "trackNumber"), u"5"_s);
}
