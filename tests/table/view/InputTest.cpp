/*
 * Sends keys, input methods, drags and clicks to the table and checks what they begin: an edit, a
 * moved row, a sorted or resized column. Events are sent directly where they need something that
 * the test helpers do not set, such as a text that no key has or the mark of a held key. An edit
 * opens either in the cell or in a bubble for long texts, and the tests look for the editor that
 * belongs to the column.
 */
#include <gtest/gtest.h>

#include <QMimeData>
#include <QPlainTextEdit>
#include <QScrollBar>

#include "support/TestTable.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(TableInput, WhatIsTypedBeginsAnEditUnlessItIsNoText) {
    const TestTable test(2);
    struct Typed {
        Qt::Key key;
        QString text;
        QString edited; // null: no edit
        Qt::KeyboardModifiers modifiers = {};
    };
    // The text decides, not the key, so characters of an unknown key begin an edit too. F2, Return
    // and Space open the cell with the text it has, although the last two carry a text of their
    // own. With Alt a letter is no text.
    const Typed all[] = {
        {Qt::Key_A, u"a"_s, u"a"_s},
        {Qt::Key_7, u"7"_s, u"7"_s},
        {Qt::Key_Period, u"."_s, u"."_s},
        {Qt::Key_unknown, u"漢"_s, u"漢"_s},
        {Qt::Key_F2, {}, u"Song 1"_s},
        {Qt::Key_Return, u"\r"_s, u"Song 1"_s},
        {Qt::Key_Space, u" "_s, u"Song 1"_s},
        {Qt::Key_Shift, {}, {}},
        {Qt::Key_VolumeUp, {}, {}},
        {Qt::Key_Plus, u"+"_s, u"+"_s},
        {Qt::Key_Dollar, u"$"_s, u"$"_s},
        {Qt::Key_unknown, u"€"_s, u"€"_s},
        {Qt::Key_Q, u"q"_s, {}, Qt::AltModifier},
    };
    for (const Typed& typed : all) {
        // sendEvent() returns after the event has been handled and does not take it over, so it
        // can live on the stack.
        QKeyEvent event(QEvent::KeyPress, typed.key, typed.modifiers, typed.text);
        QCoreApplication::sendEvent(test.view(), &event);
        EXPECT_EQ(test.editor() ? test.editor()->text() : QString(), typed.edited) << typed.key;
        // Without this the next key would find an open editor instead of "Song 1" in the cell.
        test.view()->discardEditing();
    }
}

TEST(TableInput, DeadKeysAndInputMethodsBeginAnEdit) {
    const TestTable test(2);
    QInputMethodEvent accent;
    accent.setCommitString(u"é"_s);
    QCoreApplication::sendEvent(test.view(), &accent);
    ASSERT_TRUE(test.editor());
    EXPECT_EQ(test.editor()->text(), u"é"_s);
    test.view()->discardEditing();

    // Nothing is committed yet, but the editor has to open now, because the rest of the
    // composition goes to it. The chosen character then replaces the letters being composed.
    QInputMethodEvent composing(u"かん"_s, {});
    QCoreApplication::sendEvent(test.view(), &composing);
    ASSERT_TRUE(test.editor());
    QInputMethodEvent chosen;
    chosen.setCommitString(u"漢"_s);
    QCoreApplication::sendEvent(test.editor(), &chosen);
    EXPECT_EQ(test.editor()->text(), u"漢"_s);
}

TEST(TableInput, NoLetterIsLostWhileAnEditBegins) {
    const TestTable test(60);
    // The current cell is in the first of 60 rows, so it is out of view when the typing begins.
    test.view()->verticalScrollBar()->setValue(test.view()->verticalScrollBar()->maximum());
    test.type(u"ab"_s);
    ASSERT_TRUE(test.editor()) << "the cell comes into view";
    EXPECT_EQ(test.editor()->text(), u"ab"_s);
    EXPECT_TRUE(test.view()->isCellVisibleAtRow(0, test.column("title")));

    test.record(0)->setValueForKey(u"1\n2"_s, u"comment"_s);
    test.view()->selectCellAtRow(0, test.column("comment"), false);
    // The keys go to the view on purpose, although the bubble is open after the first. They have
    // to arrive in their order and before the old text.
    for (const Qt::Key key : {Qt::Key_A, Qt::Key_B, Qt::Key_C}) QTest::keyClick(test.view(), key);
    auto* const text = test.contentOfBubble<QPlainTextEdit>();
    ASSERT_TRUE(text);
    EXPECT_EQ(text->toPlainText(), u"abc1\n2"_s) << "its window may get the keyboard later";
}

TEST(TableInput, ATextWithAnEditorOfItsOwnGetsItsFirstLetter) {
    const TestTable test(1);
    // The column has to be shown before one of its cells can be selected.
    test.table->table().columns.show(columnsNamed({u"lyrics"_s}));
    test.view()->selectCellAtRow(0, test.column("lyrics"), false);
    test.type(u"ab"_s);
    auto* const lyrics = test.contentOfBubble<QPlainTextEdit>();
    ASSERT_TRUE(lyrics);
    EXPECT_EQ(lyrics->toPlainText(), u"ab"_s);
}

TEST(TableInput, ShiftChangesNoCommandOfTheArrows) {
    const TestTable test(1);
    // Exactly one report is expected, and it is that of the command for the arrow with Control.
    QTest::keyClick(test.view(), Qt::Key_Left, Qt::ControlModifier | Qt::ShiftModifier);
    ASSERT_EQ(test.reports.size(), 1);
    EXPECT_TRUE(test.reports.first().startsWith(u"Auto Fit Column"_s)) << test.reports.first().toStdString();
}

TEST(TableInput, DroppedFilesStayWhereTheyAre) {
    const TestTable test(1);
    QMimeData files;
    files.setUrls({QUrl::fromLocalFile(test.folder.path(u"another.mp3"_s))});
    // Both actions are offered and moving is proposed. A program that hears "move" may delete its
    // files after the drop, so the table has to answer "copy", on entering and again on dropping.
    QDragEnterEvent enter({10, 10}, Qt::CopyAction | Qt::MoveAction, &files, Qt::LeftButton, {});
    enter.setDropAction(Qt::MoveAction); // as file managers propose it
    QCoreApplication::sendEvent(test.table, &enter);
    EXPECT_TRUE(enter.isAccepted());
    EXPECT_EQ(enter.dropAction(), Qt::CopyAction);
    QDropEvent drop({10, 10}, Qt::CopyAction | Qt::MoveAction, &files, Qt::LeftButton, {});
    drop.setDropAction(Qt::MoveAction);
    QCoreApplication::sendEvent(test.table, &drop);
    EXPECT_EQ(drop.dropAction(), Qt::CopyAction);
}

TEST(TableInput, AHeldKeyMovesRowsFasterAndFaster) {
    const TestTable test(40);
    const VQTagLibRecordPtr record = test.record(0);
    // The first event of each call is a fresh press and the others are repeats, so the speed
    // starts again with every call. The result is the new row of the song that was first.
    const auto rowAfter = [&](int repeats) {
        for (int i = 0; i < repeats; ++i) {
            QKeyEvent event(QEvent::KeyPress, Qt::Key_Down, Qt::AltModifier, {}, i > 0);
            QCoreApplication::sendEvent(test.view(), &event);
        }
        return test.table->recordController()->indexOfObject(record.get());
    };
    EXPECT_EQ(rowAfter(1), 1);
    // The single press before led to row 1. Six rows one by one lead to 7 and three steps of two
    // to 13.
    EXPECT_EQ(rowAfter(9), 1 + 6 + 3 * 2); // six steps of one row, then steps of two
    // The selection goes along with the moved row, otherwise the next step would move another
    // song.
    EXPECT_EQ(test.view()->lastSelectedRowIndex(), 13);
}

TEST(TableInput, ADraggedHeaderMovesAndSizesColumns) {
    const TestTable test(3);
    VQTagLibTableContentView* view = test.view();
    QHeaderView* header = view->horizontalHeader();
    const int title = test.column("title"), year = test.column("year");
    view->selectCellAtRow(1, title, false);
    header->moveSection(title, title + 2);
    EXPECT_EQ(test.column("title"), title + 2);
    // The selection follows the column, not the place where it was.
    EXPECT_EQ(view->lastSelectedColumnIndex(), title + 2);
    header->moveSection(title + 2, 0); // the row numbers stay first
    EXPECT_EQ(test.column("title"), title + 2);

    // The border of a selected column moves all of them, each as far as it can go.
    setupSelectionSafe(*test.table, 0, 0, year - 1, year, 0, year);
    // Only one border is moved, to 130. The year column is selected too and goes along, but stops
    // at 60.
    header->resizeSection(year - 1, 130);
    EXPECT_EQ(view->columnWidth(year - 1), 130);
    EXPECT_EQ(view->columnWidth(year), 60);
}

TEST(TableInput, AClickedHeaderSortsAndItsArrowStaysThere) {
    const TestTable test(3);
    QHeaderView* header = test.view()->horizontalHeader();
    const int title = test.column("title");
    const auto click = [&](int column) {
        // 20 pixels inside the column, since a press at its edge would take hold of the border
        // instead.
        const QPoint inside(header->sectionViewportPosition(column) + 20, header->height() / 2);
        QTest::mouseClick(header->viewport(), Qt::LeftButton, {}, inside);
    };
    click(title);
    // The second click turns the order round, so the last song comes first.
    click(title);
    EXPECT_EQ(test.text(0, "title"), u"Song 3"_s);
    click(0); // selects all, and sorts nothing
    EXPECT_TRUE(test.table->table().selection().isAll());
    // Qt moves the arrow to a clicked header by itself, so after a click that sorts nothing it has
    // to be back at the sorted column, with its direction.
    EXPECT_EQ(header->sortIndicatorSection(), title);
    EXPECT_EQ(header->sortIndicatorOrder(), Qt::DescendingOrder);
}
