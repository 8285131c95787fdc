/*
 * Covers how an edit in a cell or its popover begins, ends and reaches the songs, and what
 * popovers and tips tell the user. The first tests put a cell of their own into the comment
 * column, whose button opens a one-line popover; the later ones use the ordinary cells. Popovers
 * are top-level widgets and are found by searching the application. Most tests run pending events
 * after moving the selection, so that the view has caught up before the next key.
 */
#include <gtest/gtest.h>

#include <QLabel>
#include <QPlainTextEdit>
#include <QPushButton>

#include "cells/VQTagLibTableCellViewPopoverController.h"
#include "support/TestTable.h"

using namespace lorimel;

namespace {

// Answers the first popover that is shown, so a test should close one before it looks for the
// next.
Popover* shownPopover() {
    for (QWidget* widget : QApplication::topLevelWidgets())
        if (auto* popover = qobject_cast<Popover*>(widget); popover && popover->isShown()) return popover;
    return nullptr;
}

// Edits a value in a popover, as the editors of long texts do.
class TestPopover : public VQTagLibTableCellViewPopoverController {
  public:
    using VQTagLibTableCellViewPopoverController::VQTagLibTableCellViewPopoverController;
    // The line starts with the title of the popover, which gives the tests a known text to commit
    // without typing. The pointer is kept for commit().
    QWidget* makeView() override { return m_line = new QLineEdit(popoverTitle()); }
    // However the edit ended, the text is committed as if Return had been pressed.
    bool commit(VQEditEnd) override { return commitText(m_line->text(), VQEditEnd::Return); }

  private:
    QLineEdit* m_line = nullptr;
};

// A text cell that has a button, which starts an edit with the popover above for the cells it is
// given.
class TestCell : public VQTagLibTableCellViewText {
  public:
    bool hasButton() const override { return true; }
    std::unique_ptr<CellEdit> editByButton(const Cells& cells) const override {
        return std::make_unique<TestPopover>(table(), objectValue(), cells);
    }
};

} // namespace

class CellPopover : public testing::Test {
  protected:
    CellPopover() {
        // Only the comment column gets the test cell; the other columns keep the cells that the
        // table makes by default.
        test.view()->cells().make = [](const VQTagLibTableColumn& column) {
            return column.identifier() == u"comment"_s ? std::make_unique<TestCell>()
                                                       : VQTagLibTableCellView::make(column);
        };
        const int comment = test.column("comment");
        test.view()->scrollColumnToVisibleSafe(comment);
        // Rows 0 and 1 are selected, with row 0 as the current cell; row 2 is there to show that
        // nothing spills over.
        setupSelectionSafe(*test.table, 0, 1, comment, comment, 0, comment);
        runPendingEvents();
    }
    const TestTable test{3};
};

// The title is made from the song in row 0, with the spaces around the artist removed, and is
// written to both selected rows. A click outside the popover commits it, and a single report
// covers both cells.
TEST_F(CellPopover, ItsResultGoesToTheSelectionOnce) {
    test.record(0)->setValueForKey(u" Nina "_s, u"artist"_s);
    test.key(Qt::Key_Return, Qt::ShiftModifier);
    ASSERT_TRUE(shownPopover());
    EXPECT_TRUE(test.view()->editingInProgress());
    test.key(Qt::Key_Return, Qt::ShiftModifier); // does not open a second one

    QTest::mouseClick(test.window, Qt::LeftButton, {}, QPoint(1, 1));
    EXPECT_FALSE(shownPopover());
    EXPECT_FALSE(test.view()->editingInProgress());
    for (int row = 0; row < 3; ++row)
        EXPECT_EQ(test.text(row, "comment"), row < 2 ? u"Comment: Nina - Song 1"_s : QString());
    EXPECT_EQ(test.reports.count(told(aboutUpdatedCells(2))), 1);
}

TEST_F(CellPopover, TheButtonOpensAndClosesIt) {
    const QRect cell = test.view()->cellRect(0, test.column("comment"));
    // The same click is sent twice: the second must close the popover and not open it again.
    for (const bool opens : {true, false}) {
        QTest::mouseClick(test.view()->viewport(), Qt::LeftButton, {},
                          VQTagLibTableCellView::buttonRect(cell).center());
        EXPECT_EQ(shownPopover() != nullptr, opens);
    }
}

TEST_F(CellPopover, GoesWithItsRow) {
    test.key(Qt::Key_Return, Qt::ShiftModifier);
    ASSERT_TRUE(shownPopover());
    // Keeps the record alive after its removal, so the last check can show that closing the
    // popover wrote nothing into it.
    const VQTagLibRecordPtr record = test.record(0);
    test.table->recordController()->removeObjects({record});
    runPendingEvents();
    EXPECT_FALSE(shownPopover());
    EXPECT_EQ(record->textForKey(u"comment"_s), QString());
}

TEST(CellView, TipsForTheFirstEditStandInNobodysWay) {
    const TestTable test(2);
    QTest::qWait(600); // a window that has just opened is left in peace
    VQSettingSet("VQCPreferencesIntroToolTips", "TextCellStartEditing", "");
    test.key(Qt::Key_F2);
    ASSERT_TRUE(test.editor());
    ASSERT_TRUE(shownPopover());
    EXPECT_FALSE(shownPopover()->findChild<QPushButton*>());
    EXPECT_TRUE(test.editor()->hasFocus());
    // Typing reaches the editor, which kept the focus, and makes the tip go away.
    test.type(u"New"_s);
    EXPECT_FALSE(shownPopover());
    test.key(Qt::Key_Return);
    EXPECT_EQ(test.text(0, "title"), u"New"_s);

    VQSettingSet("VQCPreferencesIntroToolTips", "LastIntroToolTipTimeStamp", "");
    WindowFrame::activate(test.window);
    test.view()->selectCellAtRow(0, test.column("filename"), false);
    runPendingEvents();
    test.key(Qt::Key_Return);
    EXPECT_FALSE(shownPopover()) << "the editor covers the button";
    test.key(Qt::Key_Escape);
    ASSERT_TRUE(shownPopover());
    EXPECT_EQ(shownPopover()->findChild<QLabel*>()->text(), u"File Name"_s);
}

// A locked cell answers Return with a popover of exactly two labels, the title and the reason. The
// bit rate is refused as a read-only column, the artwork title because the song has no artwork.
TEST(CellView, TellsWhyItCannotBeEdited) {
    const TestTable test(1);
    test.table->table().columns.show(columnsNamed({u"bitrate"_s, u"imageTitle"_s}));
    struct Case {
        const char* column;
        QString title, reason;
    };
    const Case cases[] = {
        {"bitrate", u"Cannot edit Bit Rate, kbps."_s, u"Column 'Bit Rate, kbps' is read only."_s},
        {"imageTitle", u"Cannot edit Artwork Title."_s, u"Please set the Artwork to edit Artwork Title."_s},
    };
    for (const Case& row : cases) {
        test.view()->selectCellAtRow(0, test.column(row.column), false);
        runPendingEvents();
        test.key(Qt::Key_Return);
        EXPECT_FALSE(test.view()->editingInProgress());
        ASSERT_TRUE(shownPopover());
        QStringList texts;
        for (const QLabel* label : shownPopover()->findChildren<QLabel*>()) texts.append(label->text());
        EXPECT_EQ(texts, (QStringList{row.title, row.reason}));
        // Closed here, or the next round could find this popover instead of its own.
        shownPopover()->closePopover();
        runPendingEvents();
    }
}

TEST(CellView, ATipShowsWhatHasNoRoomAndWhatIsWrong) {
    const TestTable test(3);
    // Long enough to be cut off; the ampersand must come through in the tip unchanged.
    const QString title = QString(100, u'x') + " & more"_L1;
    test.record(0)->setValueForKey(title, u"title"_s);
    // The record is loaded again after its file is gone, so that it knows of the error its tip
    // reports.
    QFile::remove(QString::fromStdString(test.record(1)->path()));
    loadWithPath(test.record(1), test.record(1)->path(), 0);
    runPendingEvents();
    // Drawing makes the view set up its visible cells, which the lookup below relies on.
    test.view()->grab();
    const auto tip = [&](int row) { return test.view()->cells().find(row, test.column("title"))->tip(); };
    EXPECT_EQ(tip(0), title);
    EXPECT_EQ(tip(1), u"The media file does not exist"_s);
    EXPECT_EQ(tip(2), QString());
}

// An edit is written when the program moves on, and ends when the file refuses edits meanwhile.
TEST(CellView, NoEditIsLostOrLeftOpen) {
    const TestTable test(3);
    test.type(u"New"_s);
    // Moving to another cell is enough to write the text; no Return is pressed.
    test.view()->selectCellAtRow(2, test.column("album"), false);
    EXPECT_EQ(test.text(0, "title"), u"New"_s);
    EXPECT_FALSE(test.editor());

    test.type(u"X"_s);
    // With its file gone the song cannot be saved while its album is being edited. The editor is
    // still there afterwards, and Escape must be able to close it.
    QFile::remove(QString::fromStdString(test.record(2)->path()));
    EXPECT_FALSE(saveRecord(test.record(2)));
    test.table->recordController()->announceNow();
    ASSERT_TRUE(test.editor());
    test.key(Qt::Key_Escape);
    EXPECT_FALSE(test.editor());
    EXPECT_FALSE(test.view()->editingInProgress());
}

// The text has 40,000 letters and a second line, so a limit on length or a field of one line would
// damage it. Three ways to end the edit follow: a click elsewhere and endEditing() keep the text,
// Escape drops it.
TEST(CellView, LongTextsWithSeveralLinesAreKeptWhole) {
    const TestTable test(1);
    const QString lyrics = QString(40'000, u'a') + u"\nlast line"_s;
    test.record(0)->setValueForKey(lyrics, u"lyrics"_s);
    test.table->table().columns.show(columnsNamed({u"lyrics"_s}));
    test.view()->selectCellAtRow(0, test.column("lyrics"), false);
    runPendingEvents();
    test.key(Qt::Key_Return);
    auto* text = test.contentOfBubble<QPlainTextEdit>();
    ASSERT_TRUE(text);
    // Moves to the end first, since the cursor starts before the first letter, as the prefix typed
    // further down shows.
    QTest::keyClick(text, Qt::Key_End, Qt::ControlModifier);
    QTest::keyClicks(text, u"!"_s);
    QTest::mouseClick(test.view(), Qt::LeftButton, {}, {5, 5});
    runPendingEvents();
    EXPECT_FALSE(test.contentOfBubble<QPlainTextEdit>());
    EXPECT_EQ(test.text(0, "lyrics"), lyrics + u'!');

    const auto type = [&](const QString& typed) {
        test.view()->selectCellAtRow(0, test.column("lyrics"), false);
        runPendingEvents();
        test.key(Qt::Key_Return);
        QTest::keyClicks(test.contentOfBubble<QPlainTextEdit>(), typed);
    };
    type(u"a command follows "_s);
    test.view()->endEditing();
    EXPECT_EQ(test.text(0, "lyrics"), "a command follows "_L1 + lyrics + u'!');
    type(u"Escape "_s);
    QTest::keyClick(test.contentOfBubble<QPlainTextEdit>(), Qt::Key_Escape);
    EXPECT_FALSE(test.text(0, "lyrics").startsWith("Escape"_L1));
}
