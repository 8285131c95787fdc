/*
 * Checks what commands need a window for: the menu of a cell, an open editor that takes commands
 * first, an edit spread over several cells, and reports and questions that are shown on screen.
 * The tests select cells, send keys or commands as a user would, and then read the cells, the last
 * report or the open alert. Where a question is open, it has to be answered or its window closed
 * before the table takes commands again.
 */
#include <gtest/gtest.h>

#include <QClipboard>

#include "appkit/Menus.h"
#include "commands/Reports.h"
#include "support/OtherProgram.h"
#include "support/TestTable.h"
#include "tags/VQTagFile.h"
#include "windows/Popover.h"
#include "windows/Responder.h"

using namespace lorimel;

// What only a view can do for the commands.

TEST(TableView, TheMenuOfACellHasCommandsForCellsAndThenItsOwn) {
    const TestTable test(3);
    const auto titles = [&](int column) {
        // The caller owns the menu. Separators are kept as "-", so comparing the lists also
        // compares the groups.
        const std::unique_ptr<QMenu> menu(test.table->cellContextMenuForColumn(column, 0));
        QStringList texts;
        for (const QAction* item : menu->actions())
            texts += item->isSeparator() ? u"-"_s : menuItemTitle(item);
        return texts;
    };
    const QStringList ofRow = titles(0), ofCell = titles(test.column("title"));
    EXPECT_EQ(ofRow.first(), u"Show in File Manager"_s);
    EXPECT_EQ(ofRow.last(), u"Web Search"_s);
    // Column 0 gives the menu of the row, and that of a cell has to begin with exactly the same
    // items.
    EXPECT_EQ(ofCell.first(ofRow.size()), ofRow);
    EXPECT_TRUE(ofCell.contains(u"Load Title From Path"_s)) << ofCell.join(u'|').toStdString();
}

// The menu's commands go to the text that is being edited, never past it to the cells.
TEST(TableView, LeavesTheCommandsToTheEditorOfACell) {
    const TestTable test(2);
    const int title = test.column("title");
    // The second row is selected as well, so that a command that went past the editor would empty
    // its title too.
    setupSelectionSafe(*test.table, 0, 1, title, title, 0, title);
    test.key(Qt::Key_Return);
    ASSERT_TRUE(test.editor());
    // Emptying the text keeps the editor open; the cells are not touched until the edit ends.
    Responder::send(u"deleteSelectedContent"_s, nullptr);
    ASSERT_TRUE(test.editor());
    EXPECT_EQ(test.editor()->text(), QString());
    EXPECT_EQ(test.text(1, "title"), u"Song 2"_s);

    EXPECT_EQ(test.reports.last(), told(aboutClearedText()));

    test.key(Qt::Key_Z, Qt::ControlModifier);
    ASSERT_TRUE(test.editor());
    EXPECT_EQ(test.editor()->text(), u"Song 1"_s);
    EXPECT_EQ(test.reports.last(), told(aboutRevertedText()));
    test.key(Qt::Key_Z, Qt::ControlModifier); // nothing is left to undo in it
    // The second undo closes the editor and reaches the table, where it takes back the unsaved
    // title.
    EXPECT_FALSE(test.editor());
    EXPECT_EQ(test.text(0, "title"), QString()); // as in the file
}

TEST(TableView, SpreadsAnEditOverTheSelectedCellsThatCanTakeIt) {
    const TestTable test(4);
    // The third file can only be read, and loading it again makes its record know that. It stands
    // for a selected cell that cannot take the edit, so its column stays empty below and it is the
    // one refused in the report.
    QFile::setPermissions(QString::fromStdString(test.record(2)->path()), QFile::ReadOwner);
    loadWithPath(test.record(2), test.record(2)->path(), 0);
    const auto selectColumn = [&](const char* identifier) {
        const int column = test.column(identifier);
        setupSelectionSafe(*test.table, 0, 3, column, column, 0, column);
    };
    const auto column = [&](const char* identifier) {
        QStringList texts;
        for (int row = 0; row < 4; ++row) texts += test.text(row, identifier);
        return texts.join(u'|');
    };

    selectColumn("artist");
    test.type(u"X"_s);
    test.key(Qt::Key_Return);
    EXPECT_EQ(column("artist"), u"X|X||X"_s);
    EXPECT_EQ(test.reports.last(), told(aboutUpdatedCells({3, 0, 1})));

    test.type(u"Y"_s);
    // Tab ends the edit for the current cell alone, while Return gives the text to the selected
    // rows.
    test.key(Qt::Key_Tab);
    EXPECT_EQ(column("artist"), u"Y|X||X"_s);

    // What the others get is what became of the text.
    test.table->table().columns.show(columnsNamed({u"trackNumber"_s}));
    selectColumn("trackNumber");
    test.type(u"007"_s);
    test.key(Qt::Key_Enter);
    EXPECT_EQ(column("trackNumber"), u"7|7||7"_s);

    selectColumn("artist");
    test.key(Qt::Key_F2);
    // Where F2 opens no editor, the command does it, since the rest needs one.
    if (!test.editor()) test.run("editCurrentCell");
    test.editor()->clear();
    test.key(Qt::Key_Return);
    // Emptying is spread like any other text: four empty cells, three separators.
    EXPECT_EQ(column("artist"), u"|||"_s);
}

TEST(TableView, TellsWhyAPasteIsRefusedAtTheCurrentCell) {
    const TestTable test(3);
    QGuiApplication::clipboard()->setText(u"1999\nabc\ndef"_s);
    // The current cell is the last row, which gets "def". The bubble has to explain that one,
    // while the report counts one line taken and two refused.
    setupSelectionSafe(*test.table, 0, 2, test.column("year"), test.column("year"), 2, test.column("year"));
    test.run("paste");
    // Joined, the two years also show that the second row stayed empty.
    EXPECT_EQ(test.text(0, "year") + test.text(1, "year"), u"1999"_s);
    EXPECT_EQ(test.reports.last(), told(aboutPaste(1, 0, 0, 2)));
    const auto bubbles = test.window->window()->findChildren<Popover*>();
    ASSERT_EQ(bubbles.size(), 1);
    QStringList texts;
    for (const auto* label : bubbles.first()->findChildren<QLabel*>()) texts += label->text();
    // The reason for the current cell comes first, then the summary of the whole paste.
    EXPECT_TRUE(texts.contains(u"Number is required for Year.\n\n"_s + aboutPaste(1, 0, 0, 2).message))
        << texts.join(u'|').toStdString();
}

TEST(TableView, ShowsABoxUntilTheUserWantsNoMore) {
    const TestTable test(1);
    const Report about = aboutChangedTags(u"Change Case"_s, 1, true);
    // Where a report is shown can change with each showing, so it is asked for right after.
    const auto report = [&] {
        test.table->table().report(about);
        return about.whereNow();
    };
    {
        // As long as this lives, the user is busy elsewhere: the report is meant to be a box, but
        // the box appears only after the block ends.
        const OtherProgram letter;
        EXPECT_EQ(report(), Report::Box);
        EXPECT_FALSE(Alerts::alert()) << "the next blank would answer it";
    }
    EXPECT_EQ(Alerts::alertText(), about.title + u'\n' + about.message);
    Alerts::answer(u"OK"_s, true);
    EXPECT_EQ(report(), Report::Bubble);
    EXPECT_FALSE(Alerts::alert());
}

TEST(TableView, ThatIsClosedDuringAQuestionDoesNothing) {
    const TestTable test(2);
    const std::string path = test.record(0)->path();
    // The title has to be in the file, because at the end it is read from there to show that the
    // file was neither moved nor changed.
    ASSERT_TRUE(saveRecord(test.record(0)));
    test.run("removeSelectedRowsAndMoveToTrash");
    test.window->close();
    // test.table becomes null once the window is gone, and the open question has to go with it.
    EXPECT_TRUE(waitUntil([&] { return !test.table && !Alerts::alert(); }));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Song 1");
}

TEST(TableView, RunsNoCommandDuringAQuestion) {
    const TestTable test(3);
    test.run("removeSelectedRows");
    ASSERT_TRUE(Alerts::alert());
    // Goes through the list of commands itself, so a new command is checked without being added
    // here.
    for (const Command& command : commands()) EXPECT_FALSE(test.isPossible(command.name)) << command.name;
    Alerts::answer(u"Cancel"_s);
    EXPECT_TRUE(test.isPossible("copy"));
}
