/*
 * Runs table commands by name on small tables and checks the cells, the selection and the reports
 * they leave. Commands work on the selection, so a test selects cells first and then runs the
 * command. The last test runs none: it compares which commands are possible in four different
 * states of a table.
 */
#include <gtest/gtest.h>

#include <QClipboard>

#include "support/TableAlone.h"

using namespace lorimel;

TEST(TableCommands, MovedRowsKeepTheSelection) {
    TableAlone test(5);
    test.select(1, 2, "title");
    // Rows 1 and 2 move as a block: Song 4 comes up from row 3 to row 1, and the order becomes 1,
    // 4, 2, 3, 5.
    test.run("moveRowDown");
    EXPECT_EQ(test.text(1, "title"), u"Song 4"_s);
    EXPECT_EQ(test.text(2, "title"), u"Song 2"_s);
    EXPECT_EQ(test.selection().range().firstRow, 2);
    EXPECT_EQ(test.selection().range().lastRow, 3);
    test.run("moveRowUp");
    // Two steps take the block from rows 2 and 3 to rows 0 and 1. With no row left above it, it
    // cannot move up again.
    test.run("moveRowUp");
    EXPECT_EQ(test.text(0, "title"), u"Song 2"_s);
    EXPECT_FALSE(test.isPossible("moveRowUp"));
}

TEST(TableCommands, UndoBringsBackTheValuesOfTheFiles) {
    TableAlone test(3);
    const auto undo = [&](int firstRow, int lastRow, const char* first, const char* last) {
        test.select(firstRow, lastRow, first, last);
        test.run("undo");
        return test.reports.last();
    };
    test.record(0)->setValueForKey(u"x"_s, u"artist"_s);
    test.record(0)->setValueForKey(QImage(8, 8, QImage::Format_RGB32), u"image"_s);
    // The files hold no titles, so undo empties those of rows 0 and 1, which makes three changes
    // with the artist. The image is outside the selected columns and stays modified until the next
    // call.
    EXPECT_EQ(undo(0, 1, "title", "artist"), told(aboutRevertedChanges(3, 3, 0)));
    EXPECT_EQ(test.text(0, "title") + test.text(1, "title") + test.text(0, "artist"), QString());
    EXPECT_EQ(test.text(2, "title"), u"Song 3"_s);
    EXPECT_TRUE(test.record(0)->isModified(u"image"_s));
    EXPECT_EQ(undo(0, 0, "image", "image"), told(aboutRevertedChanges(1, 1, 0)));
    EXPECT_FALSE(test.record(0)->hasImage() || test.record(0)->isModified());

    QFile::setPermissions(QString::fromStdString(test.record(1)->path()), QFile::ReadOwner);
    // Loaded again after the change of permissions, so that the record takes notice of it. Both
    // rows were reverted before, which leaves no change to count.
    loadWithPath(test.record(1), test.record(1)->path(), 0);
    EXPECT_EQ(undo(0, 1, "title", "artist"), told(aboutRevertedChanges(0, 2, 2)));
}

TEST(TableCommands, ClearingTellsWhichCellMustKeepItsValue) {
    TableAlone test(3);
    // A CellRange lists first column, first row, last column, last row. This one leaves column 0
    // off the screen.
    test.cellsOnScreen = [&] { return CellRange{1, 0, test.columns.count() - 1, 2}; };
    const auto clear = [&](const char* first, const char* last) {
        test.select(0, 1, first, last);
        test.run("deleteSelectedContent");
        return test.reports.last();
    };
    test.set(0, "image", QImage(8, 8, QImage::Format_RGB32));
    // Row 1 has no image, so only three cells had something to clear: one image and two titles.
    EXPECT_EQ(clear("image", "title"), told(aboutClearedCells(3, 0)));
    EXPECT_FALSE(test.record(0)->hasImage());
    EXPECT_EQ(test.texts("title").join(u'|'), u"||Song 3"_s);

    test.set(0, "comment", u"x"_s);
    QString bubble;
    QObject::connect(&test, &Table::report, [&](const Report& report) { bubble = report.shownText(); });
    EXPECT_EQ(clear("comment", "filename"), told(aboutClearedCells(1, 0)));
    // The comment can be cleared and the file names cannot, so the reason comes first and the
    // count after it. Where nothing at all is cleared, as in the last call, the reason stands
    // alone.
    EXPECT_EQ(bubble, u"File Name cannot be empty.\n\n1 selected cell has been cleared."_s);
    EXPECT_EQ(test.text(0, "comment") + test.text(0, "filename"), u"song0001"_s);
    EXPECT_EQ(clear("filename", "filename"), u"Edit: File Name cannot be empty."_s);
}

TEST(TableCommands, RenamingIsForAllSelectedSongs) {
    TableAlone test(4);
    for (const char* last : {"title", "filename"}) { // beside the column, and around it
        test.select(1, 2, "title", last);
        test.run("renameFiles");
        EXPECT_EQ(test.cells().records, test.records.arrangedObjects().mid(1, 2)) << last;
        EXPECT_EQ(test.selection().current(), (Cell{1, test.placeOf("filename")})) << last;
    }
}

TEST(TableCommands, ArePossibleWhereTheyMakeSense) {
    TableAlone empty(0), hidden(3), readOnly(3), editable(3);
    // Filtering with an empty list hides each row, though the songs stay in the table and can
    // still be saved.
    hidden.records.filterWithObjects({});
    readOnly.columns.show(columnsNamed({u"path"_s, u"size"_s}));
    readOnly.select(0, 0, "path");
    editable.select(0, 1, "image", "artist");
    // Earlier tests may have left other content, so paste is judged with a known text.
    QGuiApplication::clipboard()->setText(u"text"_s);

    const struct {
        const char* action;
        const char* possible; // in an empty table, with all rows hidden, on a read-only cell, on cells
    } commands[] = {
        {"load", "1111"},
        {"save", "0111"},
        {"saveForce", "0111"},
        {"reload", "0011"},
        {"cut", "0011"},
        {"copy", "0011"},
        {"copyFile", "0011"},
        {"paste", "0011"},
        {"selectAll", "0011"},
        {"selectAllCellsOfActiveColumn", "0011"},
        {"selectAllCellsOfSelectedRows", "0011"},
        {"undo", "0011"},
        {"deleteSelectedContent", "0011"},
        {"editCurrentCell", "0001"},
        {"removeSelectedRows", "0011"},
        {"removeSelectedRowsAndMoveToTrash", "0011"},
        {"stripTagsOfSelectedRows", "0011"},
        {"showFileInFinder", "0011"},
        {"moveRowUp", "0000"},
        {"moveRowDown", "0011"},
    };
    for (const auto& [action, possible] : commands) {
        std::string now;
        // The order of the tables gives the order of the digits: "0001" means possible only in the
        // editable one. Both selections begin in row 0, hence "0000" for moveRowUp.
        for (const TableAlone* test : {&empty, &hidden, &readOnly, &editable})
            now += test->isPossible(action) ? '1' : '0';
        EXPECT_EQ(now, possible) << action;
    }
}
