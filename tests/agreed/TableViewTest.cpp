/*
 * Drives a filled test table through functions that take row numbers, column numbers and column
 * identifiers, and reads the outcome back from the selection, the cells or the reports. The steps
 * of a test build on each other, since each one starts from the selection and columns the step
 * before has left. Moving or inserting a step therefore changes what the later checks mean.
 */
#include "agreed/TableView.h"

#include <gtest/gtest.h>

#include "support/TestTable.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(TableViewByIndexes, SelectsAndTellsWhatIsSelected) {
    const TestTable test(6);
    VQTagLibTableView& view = *test.table;
    const int artist = test.column("artist"), columns = test.view()->numberOfColumns();
    selectRowsFromIndex(view, 1, 3);
    EXPECT_EQ(selectedCellRowIndexes(view), QList<int>({1, 2, 3}));
    // Selecting rows leaves out column 0. With N columns the selection runs from 1 to N - 1, which
    // makes N - 1 identifiers.
    EXPECT_EQ(selectedStartColumn(view), 1);
    EXPECT_EQ(selectedEndColumn(view), columns - 1);
    EXPECT_EQ(selectedColumnIdentifiersBlankingReadOnly(view).size(), columns - 1);

    selectAllColumnCellsFromIndex(view, artist, artist + 1);
    EXPECT_EQ(selectedStartRow(view), 0);
    EXPECT_EQ(selectedEndRow(view), 5);
    // Each row is covered, but only in two columns, so this does not count as everything.
    EXPECT_FALSE(isAllSelected(view));
    // One cell is left, and its column is still the one the selection was started from.
    deselectAllWithLeavingCurrentCell(view);
    EXPECT_EQ(selectedEndRow(view), selectedStartRow(view));
    EXPECT_EQ(lastSelectedColumnIdentifier(view), u"artist"_s);
    EXPECT_EQ(lastSelectedColumnIndexSafe(view), artist);

    const VQTagLibRecordPtr current = lastSelectedObject(view);
    // The selection grows by two rows, from one record to three, while the current record stays
    // the same.
    shiftSelectionByRows(view, 2, 0, true, false);
    EXPECT_EQ(selectedObjects(view).size(), 3);
    EXPECT_EQ(lastSelectedObject(view), current);
    // The operation changes the rows and then fails. The exception must not get out, which would
    // fail the test, and the selection has to be restored all the same.
    performOperationAndRestoreSelection(view, [&] {
        view.recordController()->removeObjects({test.record(5)});
        throw std::runtime_error("on purpose");
    });
    EXPECT_EQ(selectedObjects(view).size(), 3);
}

TEST(TableViewByIndexes, KnowsColumnsByTheirNames) {
    const TestTable test(2);
    VQTagLibTableView& view = *test.table;
    EXPECT_FALSE(identifiersOfVisibleColumns(view).contains(u"composer"_s));
    showColumnsWithIdentifiers(view, {u"composer"_s, u"duration"_s});
    EXPECT_TRUE(identifiersOfVisibleColumns(view).contains(u"duration"_s));
    // A visible column need not be editable: duration was just shown, yet it is missing here.
    EXPECT_FALSE(identifiersOfVisibleEditableColumns(view).contains(u"duration"_s));
    EXPECT_TRUE(identifiersOfVisibleEditableSearchableColumns(view).contains(u"composer"_s));
    EXPECT_TRUE(identifiersOfVisibleSearchableColumns(view).contains(u"composer"_s));
    EXPECT_EQ(titlesOfColumnsSeparatedByComma({u"title"_s, u"artist"_s}), u"Title and Artist"_s);
    // The call fills both numbers in. Starting from -1 shows that the zeros below really come from
    // it.
    int first = -1, last = -1;
    EXPECT_EQ(selectionIdentifiersAmong(view, {u"title"_s, u"artist"_s}, first, last, false),
              QStringList(u"title"_s));
    EXPECT_EQ(std::pair(first, last), std::pair(0, 0));
}

TEST(TableViewByIndexes, TellsAndChangesAsItsCommandsDo) {
    TestTable test(3);
    VQTagLibTableView& view = *test.table;
    postMessageWithTitle(view, u"Title"_s, u"Short"_s, u"Message"_s);
    // The report is made of the title and the message; the short text does not appear in it.
    EXPECT_EQ(test.reports.last(), u"Title: Message"_s);
    setupSelectionSafe(*test.table, 0, 2, 1, 1, 0, 1);
    // Numbering starts with 4 in row 0, so row 2 gets 4 + 2 = 6.
    commitToSelection(view, u"trackNumber"_s, u"generateTrackNumbers"_s,
                      QVariantMap{{u"StartTrackNumber"_s, 4}});
    EXPECT_EQ(test.text(2, "trackNumber"), u"6"_s);

    constexpr int showReplace = 12;
    performTextFinderAction(view, showReplace);
    EXPECT_EQ(test.reports.last(), told(aboutFindBar(true)));
    setupSelectionSafe(*test.table, 0, 2, test.column("title"), test.column("title"), 0,
                       test.column("title"));
    // The callback answers with the last selected row, 2, and the report has to name that same
    // number.
    performWithSelectionPrompt(view, u"Count"_s, 0,
                               [](const Columns&, int, int last, const auto& done) { done(last); });
    EXPECT_EQ(test.reports.last(), told(aboutChangedTags(u"Count"_s, 2, false)));
}
