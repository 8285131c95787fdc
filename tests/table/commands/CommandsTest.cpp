#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>

#include "platform/window/Responder.h"
#include "support/TestTable.h"

TEST(TableCommands, CopyAndPasteKeepTheGridAndAllLines) {
    const TestTable test(4);
    const int title = test.column("title"), artist = test.column("artist");
    const QString lines = u"One\nTwo"_s;
    test.record(0)->setValueForKey(lines, u"artist"_s);
    test.record(1)->setValueForKey(u"Bea"_s, u"artist"_s);
    test.view()->setupSelectionSafe(0, 1, title, artist, 0, title);
    test.table->copy(nullptr);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), u"Song 1\tOne\nSong 2\tBea"_s);
    test.view()->selectCellAtRow(2, title, false);
    test.table->paste(nullptr);
    EXPECT_EQ(test.text(2, "artist"), lines);
    EXPECT_EQ(test.text(3, "title"), u"Song 2"_s);

    QGuiApplication::clipboard()->setText(u"1\n2"_s);
    test.view()->setupSelectionSafe(0, 3, artist, artist, 0, artist);
    test.table->paste(nullptr);
    for (int row = 0; row < 4; ++row) EXPECT_EQ(test.text(row, "artist"), QString::number(row % 2 + 1));
}

TEST(TableCommands, CutAndUndoOfTheSelection) {
    const TestTable test(2);
    const int title = test.column("title"), artist = test.column("artist");
    test.view()->setupSelectionSafe(0, 1, title, artist, 0, title);
    test.table->cut(nullptr);
    EXPECT_EQ(test.text(0, "title"), QString());
    EXPECT_TRUE(test.reports.contains(u"Clear Cells: 2 selected cells have been cleared."_s));
    test.record(1)->setValueForKey(u"x"_s, u"artist"_s);
    test.table->undo(nullptr);
    EXPECT_EQ(test.reports.last(), u"Revert: 1 change in selected cell has been reverted."_s);
    EXPECT_FALSE(test.record(1)->isModified(u"artist"_s));
}

TEST(TableCommands, MovedRowsKeepTheSelection) {
    const TestTable test(5);
    const int title = test.column("title");
    test.view()->setupSelectionSafe(1, 2, title, title, 1, title);
    test.table->moveRowDown(nullptr);
    EXPECT_EQ(test.text(1, "title"), u"Song 4"_s);
    EXPECT_EQ(test.text(2, "title"), u"Song 2"_s);
    EXPECT_EQ(test.view()->selectedStartRow(), 2);
    EXPECT_EQ(test.view()->selectedEndRow(), 3);
    test.table->moveRowUp(nullptr);
    test.table->moveRowUp(nullptr);
    EXPECT_EQ(test.text(0, "title"), u"Song 2"_s);
    EXPECT_FALSE(test.table->moveRowUpAccessible());
}
