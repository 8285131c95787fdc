#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>

#include "platform/window/Responder.h"
#include "support/TestTable.h"

TEST(TableCommands, AnEmptyTableOnlyOpens) {
    const TestTable test(0);
    for (const char* action :
         {"save", "copy", "paste", "selectAll", "undo", "reload", "removeSelectedRows", "moveRowUp"})
        EXPECT_FALSE(test.table->validateSelector(QString::fromLatin1(action))) << action;
    EXPECT_TRUE(test.table->validateSelector(QStringLiteral("load")));
}

TEST(TableCommands, CopyAndPasteKeepTheGridAndAllLines) {
    const TestTable test(4);
    const int title = test.column("title"), artist = test.column("artist");
    const QString lines = QStringLiteral("One\nTwo");
    test.record(0)->setValueForKey(lines, QStringLiteral("artist"));
    test.record(1)->setValueForKey(QStringLiteral("Bea"), QStringLiteral("artist"));
    test.view()->setupSelectionSafe(0, 1, title, artist, 0, title);
    test.table->copy(nullptr);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), QStringLiteral("Song 1\tOne\nSong 2\tBea"));
    test.view()->selectCellAtRow(2, title, false);
    test.table->paste(nullptr);
    EXPECT_EQ(test.text(2, "artist"), lines);
    EXPECT_EQ(test.text(3, "title"), QStringLiteral("Song 2"));

    QGuiApplication::clipboard()->setText(QStringLiteral("1\n2"));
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
    EXPECT_TRUE(test.reports.contains(QStringLiteral("Clear Cells: 2 selected cells have been cleared.")));
    test.record(1)->setValueForKey(QStringLiteral("x"), QStringLiteral("artist"));
    test.table->undo(nullptr);
    EXPECT_EQ(test.reports.last(), QStringLiteral("Revert: 1 change in selected cell has been reverted."));
    EXPECT_FALSE(test.record(1)->isModified(QStringLiteral("artist")));
}

TEST(TableCommands, MovedRowsKeepTheSelection) {
    const TestTable test(5);
    const int title = test.column("title");
    test.view()->setupSelectionSafe(1, 2, title, title, 1, title);
    test.table->moveRowDown(nullptr);
    EXPECT_EQ(test.text(1, "title"), QStringLiteral("Song 4"));
    EXPECT_EQ(test.text(2, "title"), QStringLiteral("Song 2"));
    EXPECT_EQ(test.view()->selectedStartRow(), 2);
    EXPECT_EQ(test.view()->selectedEndRow(), 3);
    test.table->moveRowUp(nullptr);
    test.table->moveRowUp(nullptr);
    EXPECT_EQ(test.text(0, "title"), QStringLiteral("Song 2"));
    EXPECT_FALSE(test.table->moveRowUpAccessible());
}

// The menu's commands go to the text that is being edited, never past it to the cells.
TEST(TableCommands, BelongToTheEditorWhileACellIsEdited) {
    const TestTable test(2);
    const int title = test.column("title");
    test.view()->setupSelectionSafe(0, 1, title, title, 0, title);
    test.key(Qt::Key_Return);
    ASSERT_TRUE(test.editor());
    Responder::send(QStringLiteral("deleteSelectedContent"), nullptr);
    ASSERT_TRUE(test.editor());
    EXPECT_EQ(test.editor()->text(), QString());
    EXPECT_EQ(test.text(1, "title"), QStringLiteral("Song 2"));

    Responder::send(QStringLiteral("undo"), nullptr);
    ASSERT_TRUE(test.editor());
    EXPECT_EQ(test.editor()->text(), QStringLiteral("Song 1"));
    Responder::send(QStringLiteral("undo"), nullptr); // nothing is left to undo in it
    EXPECT_FALSE(test.editor());
    EXPECT_EQ(test.text(0, "title"), QString()); // as in the file
}
