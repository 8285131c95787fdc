/*
 * Drives in-place editing through real keys and clicks, and checks when the typed text reaches the
 * record, which cells receive it and where the selection goes next. Tests type into the current
 * cell, end the edit by Return, Tab, Escape or a click, and then read the values back through the
 * table. The last test leaves the widgets out and calls CellEdit directly to check its handling of
 * nested endings.
 */
#include <gtest/gtest.h>

#include <QClipboard>
#include <QScrollBar>

#include "support/TestTable.h"

using namespace lorimel;

TEST(CellEditing, ALetterBeginsTheNewTextAndEscapeBringsTheOldOneBack) {
    const TestTable test(3);
    // A modifier alone produces no text, so it must not open an editor.
    test.key(Qt::Key_Shift);
    EXPECT_FALSE(test.editor());
    test.type(QStringLiteral("a"));
    ASSERT_TRUE(test.editor());
    test.type(QStringLiteral("bc"));
    EXPECT_EQ(test.editor()->text(), QStringLiteral("abc"));
    test.key(Qt::Key_Escape);
    EXPECT_FALSE(test.editor());
    EXPECT_EQ(test.text(0, "title"), QStringLiteral("Song 1"));
}

TEST(CellEditing, AClickElsewhereCommits) {
    const TestTable test(3);
    test.type(QStringLiteral("New"));
    test.click(2, test.column("album"));
    EXPECT_EQ(test.text(0, "title"), QStringLiteral("New"));
    EXPECT_EQ(test.view()->lastSelectedRowIndex(), 2);
    EXPECT_FALSE(test.view()->editingInProgress());
}

TEST(CellEditing, AHiddenColumnAndAClickedHeaderCommit) {
    const TestTable test(3);
    test.type(QStringLiteral("Zoo"));
    QHeaderView* header = test.view()->horizontalHeader();
    // Twenty pixels into the section keeps the press clear of the edge, where a header starts
    // resizing instead of sorting.
    const int middle = header->sectionViewportPosition(test.column("title")) + 20;
    QTest::mouseClick(header->viewport(), Qt::LeftButton, {}, {middle, header->height() / 2});
    // The commit has to come before the sort: "Zoo" then follows "Song 2" and "Song 3" and lands
    // in row 2. Sorting by the old title would leave it in row 0.
    EXPECT_EQ(test.text(2, "title"), QStringLiteral("Zoo")); // sorted by what was typed

    test.view()->selectCellAtRow(0, test.column("artist"), false);
    test.type(QStringLiteral("Nina"));
    test.table->table().columns.hide(columnsNamed({QStringLiteral("artist")}));
    EXPECT_FALSE(test.view()->editingInProgress());
    EXPECT_EQ(test.text(0, "artist"), QStringLiteral("Nina"));
}

TEST(CellEditing, GoesOnWhenItsCellScrollsAwayOrIsSortedElsewhere) {
    const TestTable test(60);
    // Held by pointer because the row numbers stop identifying these songs once the order changes.
    const VQTagLibRecordPtr first = test.record(0), second = test.record(1);
    test.type(QStringLiteral("Ne"));
    test.view()->verticalScrollBar()->setValue(test.view()->verticalScrollBar()->maximum());
    // Rendering the view at once lets the check of the editor's place follow without a wait for
    // the event loop.
    test.view()->grab();
    ASSERT_TRUE(test.editor());
    EXPECT_FALSE(test.view()->viewport()->rect().intersects(test.editor()->geometry()));
    // A change to another song is announced while the editor is open, and must not end the edit.
    second->setValueForKey(QStringLiteral("Nina"), QStringLiteral("artist"));
    test.table->recordController()->announceNow();
    ASSERT_TRUE(test.editor());

    // The descending order moves the edited song away from row 0 while its title is still
    // uncommitted. The editor has to follow the record, not the row.
    test.table->recordController()->setSortDescriptors(
        {{.key = QStringLiteral("title"), .ascending = false}});
    test.view()->grab();
    ASSERT_TRUE(test.editor());
    const int row = test.table->recordController()->indexOfObject(first.get());
    EXPECT_TRUE(test.view()->cellRect(row, test.column("title")).contains(test.editor()->geometry()));
    test.type(QStringLiteral("w"));
    test.key(Qt::Key_Tab);
    // "Ne" typed before the scrolling and "w" typed after the sorting arrive together in the song
    // where the edit began.
    EXPECT_EQ(first->textForKey(QStringLiteral("title")), QStringLiteral("New"));
    EXPECT_EQ(second->textForKey(QStringLiteral("title")), QStringLiteral("Song 2"));
}

TEST(CellEditing, ReturnSpreadsTheValueAndTabDoesNot) {
    const TestTable test(5);
    const int artist = test.column("artist");
    // Selects rows 0 to 2 of the artist column, with the current cell in row 0. Rows 3 and 4 stay
    // outside and must remain empty.
    setupSelectionSafe(*test.table, 0, 2, artist, artist, 0, artist);
    test.type(QStringLiteral("Nina"));
    test.key(Qt::Key_Return);
    for (int row = 0; row < 5; ++row)
        EXPECT_EQ(test.text(row, "artist"), row < 3 ? QStringLiteral("Nina") : QString());
    EXPECT_TRUE(test.reports.contains(told(aboutUpdatedCells(3))));

    test.type(QStringLiteral("Ella"));
    // Tab writes to the current cell alone and moves one column to the right, so row 1 keeps the
    // value spread before.
    test.key(Qt::Key_Tab);
    EXPECT_EQ(test.text(0, "artist"), QStringLiteral("Ella"));
    EXPECT_EQ(test.text(1, "artist"), QStringLiteral("Nina"));
    EXPECT_EQ(test.view()->lastSelectedColumnIndex(), artist + 1);
}

TEST(CellEditing, ReturnInASingleCellGoesDown) {
    const TestTable test(3);
    test.key(Qt::Key_Return);
    ASSERT_TRUE(test.editor());
    // The old text opens fully selected, which is why the typing below replaces it instead of
    // adding to it.
    EXPECT_EQ(test.editor()->selectedText(), QStringLiteral("Song 1"));
    test.type(QStringLiteral("One"));
    test.key(Qt::Key_Return);
    EXPECT_EQ(test.text(0, "title"), QStringLiteral("One"));
    EXPECT_EQ(test.view()->lastSelectedRowIndex(), 1);
}

TEST(CellEditing, LookingIsNotEditing) {
    const TestTable test(2);
    const QString lines = QStringLiteral("First line\nSecond line");
    // The editor shows a single line, so writing its text back unasked would cut off the second
    // one. An edit that changed nothing must leave the record as it is.
    test.record(0)->setValueForKey(lines, QStringLiteral("title"));
    for (const Qt::Key key : {Qt::Key_Tab, Qt::Key_Return}) {
        test.view()->selectCellAtRow(0, test.column("title"), false);
        test.key(Qt::Key_Return);
        ASSERT_TRUE(test.editor());
        EXPECT_EQ(test.editor()->text(), QStringLiteral("First line"));
        test.key(key);
        EXPECT_EQ(test.text(0, "title"), lines);
    }
}

TEST(CellEditing, ReturnGivesAnUntouchedValueToTheOthersButNoEmptyOne) {
    const TestTable test(3);
    const QString lines = QStringLiteral("First line\nSecond line");
    test.record(1)->setValueForKey(lines, QStringLiteral("artist"));
    const int artist = test.column("artist");
    // Row 0 has no artist and is tried first, while rows 0 and 2 are still empty. With row 1
    // current, its two-line value then goes to both of them whole, although the editor shows one
    // line.
    for (const int current : {0, 1}) {
        setupSelectionSafe(*test.table, 0, 2, artist, artist, current, artist);
        // The first Return opens the editor, the second ends the edit.
        for (int times = 0; times < 2; ++times) test.key(Qt::Key_Return);
        for (const int row : {0, 2}) EXPECT_EQ(test.text(row, "artist"), current == 0 ? QString() : lines);
        EXPECT_EQ(test.text(1, "artist"), lines);
    }
}

TEST(CellEditing, PastedLinesBecomeOne) {
    const TestTable test(2);
    test.key(Qt::Key_Return);
    // The carriage return and line feed count as one break, so a single space stands between "One"
    // and "Two".
    QGuiApplication::clipboard()->setText(QStringLiteral("One\r\nTwo\nThree"));
    test.key(Qt::Key_V, Qt::ControlModifier);
    test.key(Qt::Key_Return);
    EXPECT_EQ(test.text(0, "title"), QStringLiteral("One Two Three"));
}

TEST(CellEditing, ARefusedValueIsToldAtTheCell) {
    const TestTable test(2);
    const int year = test.column("year");
    test.view()->selectCellAtRow(0, year, false);
    test.type(QStringLiteral("abc"));
    test.key(Qt::Key_Return);
    EXPECT_EQ(test.text(0, "year"), QString());
    // Return would go down to row 1 after a commit; a refused value keeps the selection where it
    // is.
    EXPECT_EQ(test.view()->lastSelectedRowIndex(), 0);
    // The message may arrive after the key has been handled, hence the wait.
    EXPECT_TRUE(waitUntil(
        [&] { return test.reports.contains(QStringLiteral("Edit: Number is required for Year.")); }));
}

// What comes with the value, such as a question, takes the focus, and that ends the edit once more.
TEST(CellEditing, EndsOnce) {
    // Stands in for an editor whose commit ends the same edit again from within. The count limits
    // the recursion: without a guard in end(), commit would run three times and the test would
    // fail instead of overflowing the stack.
    struct Edit final : CellEdit {
        using CellEdit::CellEdit;
        bool open(QWidget*, const QRect&) override { return true; }
        void place(const QRect&) override {}
        QWidget* keyboard() const override { return nullptr; }
        bool commit(VQEditEnd) override {
            if (++commits < 3) end(VQEditEnd::FocusLost);
            return true;
        }
        void close() override {}
        int commits = 0;
    };
    const TestTable test(1);
    Edit edit(test.table->table(), test.record(0), {});
    edit.end(VQEditEnd::Return);
    EXPECT_EQ(edit.commits, 1);
}
