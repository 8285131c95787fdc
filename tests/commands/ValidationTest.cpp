/*
 * Checks which commands are offered in which state of the table, and where they go while a cell is
 * edited. The first test asks the responder about a list of commands for four prepared tables,
 * then again while a question is open. The second sends commands without naming a table and
 * watches the editor, the cells and the last report.
 */
#include <gtest/gtest.h>

#include <QClipboard>

#include "support/TestTable.h"
#include "windows/Responder.h"

namespace {

// The command is tied to a temporary action and validated, which asks for its state without
// running it.
bool isPossible(const TestTable& test, const char* action) {
    QAction item;
    Responder::setAction(&item, QLatin1String(action), test.table);
    return Responder::validate(&item);
}

} // namespace

TEST(TableCommands, ArePossibleWhereTheyMakeSense) {
    const TestTable empty(0), hidden(3), readOnly(3), editable(3);
    // A filter with no objects hides the three rows but keeps their records, so saving stays
    // possible while commands on cells do not.
    hidden.table->performOperationAndRestoreSelection(
        [&] { hidden.table->recordController()->filterWithObjects({}); });
    readOnly.table->showColumnsWithIdentifiers({u"path"_s, u"size"_s});
    readOnly.view()->selectCellAtRow(0, readOnly.column("path"), false);
    editable.view()->setupSelectionSafe(0, 1, 1, 3, 0, 1);
    // Pasting needs something on the clipboard to be possible.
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
    // One digit is added per table, in the order of the columns above. Moving up is "0000" because
    // both selections start at row 0.
    for (const auto& [action, possible] : commands) {
        std::string now;
        for (const TestTable* test : {&empty, &hidden, &readOnly, &editable})
            now += isPossible(*test, action) ? '1' : '0';
        EXPECT_EQ(now, possible) << action;
    }

    // Removing rows asks first. Until that is answered even "load", possible in all four states,
    // must be refused.
    editable.run("removeSelectedRows");
    ASSERT_TRUE(Alerts::alert());
    for (const auto& [action, possible] : commands)
        EXPECT_FALSE(isPossible(editable, action)) << action << " during a question";
    Alerts::answer(u"Cancel"_s);
}

// The menu's commands go to the text that is being edited, never past it to the cells.
TEST(TableCommands, BelongToTheEditorWhileACellIsEdited) {
    const TestTable test(2);
    const int title = test.column("title");
    test.view()->setupSelectionSafe(0, 1, title, title, 0, title);
    test.key(Qt::Key_Return);
    ASSERT_TRUE(test.editor());
    // No table is given, so the command has to find its own target, the open editor.
    Responder::send(u"deleteSelectedContent"_s, nullptr);
    ASSERT_TRUE(test.editor());
    EXPECT_EQ(test.editor()->text(), QString());
    // Row 1 is selected too and would be empty if the command had reached the cells.
    EXPECT_EQ(test.text(1, "title"), u"Song 2"_s);

    EXPECT_EQ(test.reports.last(), u"Clear: The contents of text field was cleared."_s);

    test.key(Qt::Key_Z, Qt::ControlModifier);
    ASSERT_TRUE(test.editor());
    EXPECT_EQ(test.editor()->text(), u"Song 1"_s);
    EXPECT_EQ(test.reports.last(), u"Revert: The contents of text field was reverted."_s);
    test.key(Qt::Key_Z, Qt::ControlModifier); // nothing is left to undo in it
    // The second undo goes past the editor, closes it and reverts the selected cells.
    EXPECT_FALSE(test.editor());
    EXPECT_EQ(test.text(0, "title"), QString()); // as in the file
}
