/*
 * Runs table commands on a small table of test records and checks rows, selection, reports and
 * context menus. The first two tests select cells, send a command and read the table back. The
 * last one builds a menu bar step by step and compares the cell menu derived from it.
 */
#include <gtest/gtest.h>

#include <QMenuBar>

#include "appkit/Menus.h"
#include "support/TestTable.h"
#include "windows/Responder.h"

TEST(TableCommands, MovedRowsKeepTheSelection) {
    const TestTable test(5);
    const int title = test.column("title");
    // Rows 1 and 2 hold Song 2 and Song 3. Moving them down lifts Song 4 to row 1, and the
    // selection follows to rows 2 and 3.
    test.view()->setupSelectionSafe(1, 2, title, title, 1, title);
    test.run("moveRowDown");
    EXPECT_EQ(test.text(1, "title"), u"Song 4"_s);
    EXPECT_EQ(test.text(2, "title"), u"Song 2"_s);
    EXPECT_EQ(test.view()->selectedStartRow(), 2);
    EXPECT_EQ(test.view()->selectedEndRow(), 3);
    test.run("moveRowUp");
    test.run("moveRowUp");
    EXPECT_EQ(test.text(0, "title"), u"Song 2"_s);
    // After two moves up the selection starts at row 0 and has nowhere to go.
    EXPECT_FALSE(test.isPossible("moveRowUp"));
}

TEST(TableCommands, UndoBringsBackTheValuesOfTheFiles) {
    const TestTable test(3);
    const int image = test.column("image"), title = test.column("title"), artist = test.column("artist");
    const auto undo = [&](int firstRow, int lastRow, int firstColumn, int lastColumn) {
        test.view()->setupSelectionSafe(firstRow, lastRow, firstColumn, lastColumn, firstRow, firstColumn);
        Responder::send(QStringLiteral("undo"), nullptr, test.table);
        return test.reports.last();
    };
    test.record(0)->setValueForKey(u"x"_s, u"artist"_s);
    test.record(0)->setValueForKey(QImage(8, 8, QImage::Format_RGB32), u"image"_s);
    // The three changes are the titles of both rows and the artist of row 0; the artist of row 1
    // was not changed.
    EXPECT_EQ(undo(0, 1, title, artist), u"Revert: 3 changes in selected cells have been reverted."_s);
    EXPECT_EQ(test.text(0, "title") + test.text(1, "title") + test.text(0, "artist"), QString());
    EXPECT_EQ(test.text(2, "title"), u"Song 3"_s);
    // The image lies outside the selected columns, so its change must survive the first undo.
    EXPECT_TRUE(test.record(0)->isModified(u"image"_s));
    EXPECT_EQ(undo(0, 0, image, image), u"Revert: 1 change in selected cell has been reverted."_s);
    EXPECT_FALSE(test.record(0)->hasImage() || test.record(0)->isModified());

    QFile::setPermissions(QString::fromStdString(test.record(1)->path()), QFile::ReadOwner);
    // The record is loaded again after the permissions changed, so that it learns that its file is
    // read only. Its title and artist are the two ignored cells.
    test.record(1)->loadWithPath(test.record(1)->path(), 0);
    EXPECT_EQ(undo(0, 1, title, artist),
              u"Revert: All selected cells have their original contents already.\n"
              "2 read only cells were ignored."_s);
}

TEST(TableCommands, OfTheMenuBarAreInTheMenuOfACell) {
    const TestTable test(3);
    const auto titles = [&](int column, int row) {
        // The caller owns the returned menu, which may be null; that gives an empty list.
        const std::unique_ptr<QMenu> menu(test.table->cellContextMenuForColumn(column, row));
        QStringList texts;
        if (menu)
            for (const QAction* item : menu->actions())
                texts += item->isSeparator() ? u"-"_s : VQNSMenuItemTitle(item);
        return texts;
    };
    EXPECT_EQ(titles(2, 0), QStringList()) << "there is no menu bar";

    const std::unique_ptr<QMenu> owner(VQNSMenuNew(u"Edit"_s));
    QMenu* menu = owner.get();
    test.window->menuBar()->addMenu(menu);
    // The cell's menu has its own order, with "Up" before "Copy It", and leaves out "Save".
    for (const auto& [title, action] : {std::pair(u"Copy It"_s, u"copy"_s),
                                        std::pair(u"Up"_s, u"moveRowUp"_s), std::pair(u"Save"_s, u"save"_s)})
        VQNSMenuAddItem(menu, VQNSMenuItemCreate(title, nullptr, action));
    EXPECT_EQ(titles(0, 0), QStringList({u"Up"_s, u"-"_s, u"Copy It"_s, u"-"_s}));

    QAction* group = VQNSMenuItemCreate(u"Search"_s, nullptr, {}, {}, 19);
    VQNSMenuItemSetSubmenu(group, VQNSMenuCreate({u"Here"_s}));
    VQNSMenuAddItem(menu, group);
    const QStringList ofTable = titles(0, 0), ofCell = titles(test.column("title"), 0);
    EXPECT_EQ(ofTable, QStringList({u"Up"_s, u"-"_s, u"Copy It"_s, u"-"_s, u"Search"_s}));
    // A cell of a tag column gets the same entries first, followed by some of its own.
    EXPECT_EQ(ofCell.first(ofTable.size()), ofTable);
    EXPECT_TRUE(ofCell.contains(u"Load Title From Path"_s)) << ofCell.join(u'|').toStdString();
}
