/*
 * Checks which cells are selected and which one is current after clicks, drags, keys, sorting,
 * filtering and removal. Input goes to the view's viewport as mouse or context menu events or
 * through the helpers of TestTable, and the result is read back as a CellRange or as the last
 * selected row and column. Column 0 is special throughout: a click there selects whole rows, and
 * ranges begin at column 1. Many tests work in steps that build on the selection left by the step
 * before, so their order matters.
 */
#include <gtest/gtest.h>

#include "support/TestTable.h"

using namespace lorimel;

using Range = CellRange;

namespace {

Range selected(const TestTable& test) {
    return test.view()->getValidSelectedRange();
}

// Sends a move with the left button held, as within a drag. It has to come between a press and a
// release on the same viewport.
void moveMouse(const TestTable& test, const QPoint& place) {
    QWidget* viewport = test.view()->viewport();
    QMouseEvent move(QEvent::MouseMove, place, viewport->mapToGlobal(place), Qt::NoButton, Qt::LeftButton,
                     {});
    QCoreApplication::sendEvent(viewport, &move);
}

} // namespace

// Prints rows before columns, whereas the braces of a Range are filled as first column, first row,
// last column, last row.
void PrintTo(const CellRange& range, std::ostream* out) {
    *out << "rows " << range.firstRow << ".." << range.lastRow << ", columns " << range.firstColumn << ".."
         << range.lastColumn;
}

TEST(TableSelection, ClicksSelectAndShiftExtendsTowardsTheClick) {
    const TestTable test(10);
    const int title = test.column("title"), album = test.column("album");
    test.click(2, title);
    EXPECT_EQ(selected(test), (Range{title, 2, title, 2}));
    test.click(5, album, Qt::ShiftModifier);
    EXPECT_EQ(selected(test), (Range{title, 2, album, 5}));
    // The block is measured from the first click and not from the last corner, so rows 2..5 shrink
    // to 2..3.
    test.click(3, album, Qt::ShiftModifier);
    EXPECT_EQ(selected(test), (Range{title, 2, album, 3}));

    test.click(2, title, Qt::ControlModifier); // inside: only the current cell moves
    EXPECT_EQ(selected(test), (Range{title, 2, album, 3}));
    EXPECT_EQ(test.view()->lastSelectedRowIndex(), 2);
    // Outside the block, the same modifier drops it and selects the clicked cell alone.
    test.click(8, title, Qt::ControlModifier);
    EXPECT_EQ(selected(test), (Range{title, 8, title, 8}));

    const int last = test.view()->numberOfColumns() - 1;
    test.click(4, 0);
    test.click(6, 0, Qt::ShiftModifier);
    // Rows picked through column 0 reach from column 1 to the last one; column 0 itself is not
    // part of the range.
    EXPECT_EQ(selected(test), (Range{1, 4, last, 6}));
}

TEST(TableSelection, AClickOnTheCurrentCellKeepsTheOthers) {
    const TestTable test(4);
    const int title = test.column("title");
    for (const bool isDouble : {false, true}) {
        test.click(1, title);
        test.run("selectAll");
        // The second click hits the cell that is already current, so everything stays selected. A
        // double click must keep it too and open the editor besides.
        test.click(1, title);
        if (isDouble) QTest::mouseDClick(test.view()->viewport(), Qt::LeftButton, {}, test.centre(1, title));
        EXPECT_TRUE(test.table->table().selection().isAll());
        EXPECT_EQ(test.view()->editingInProgress(), isDouble);
    }
}

TEST(TableSelection, AContextMenuIsForTheClickedRowOrForAllSelectedOnes) {
    const TestTable test(10);
    test.view()->contextMenuBlock = nullptr; // it would open
    const auto clickRight = [&](int row, int column) {
        const QPoint place = test.centre(row, column);
        QContextMenuEvent event(QContextMenuEvent::Mouse, place, test.view()->viewport()->mapToGlobal(place));
        QCoreApplication::sendEvent(test.view()->viewport(), &event);
        return selected(test);
    };
    const int title = test.column("title"), last = test.view()->numberOfColumns() - 1;
    test.click(2, title);
    // Row 5 lies outside the selection, so the menu is for that row alone, and column 0 makes it
    // the whole row.
    EXPECT_EQ(clickRight(5, 0), (Range{1, 5, last, 5}));
    // Extends to rows 5..7. The next two right clicks fall inside this block and leave it as it
    // is, whether in column 0 or in a cell.
    test.click(7, 0, Qt::ShiftModifier);
    EXPECT_EQ(clickRight(6, 0), (Range{1, 5, last, 7}));
    EXPECT_EQ(clickRight(5, title), (Range{1, 5, last, 7}));
    EXPECT_EQ(clickRight(8, title), (Range{title, 8, title, 8}));
}

TEST(TableSelection, ADragGrowsFromItsBeginningAndBelowTheWindow) {
    const TestTable test(60);
    const int column = test.column("artist");
    QWidget* viewport = test.view()->viewport();
    QTest::mousePress(viewport, Qt::LeftButton, {}, test.centre(3, column));
    // The drag began in row 3. Going to row 8 gives 3..8 and turning back to row 1 gives 1..3, so
    // the beginning stays in the range on both sides.
    for (const int row : {8, 1}) {
        moveMouse(test, test.centre(row, column));
        EXPECT_EQ(selected(test), (Range{column, std::min(row, 3), column, std::max(row, 3)}));
    }
    // A single move to a place 200 pixels below the viewport must be enough: the table goes on
    // scrolling and selecting by itself until it reaches row 59, the last of 60.
    const QPoint below(test.centre(3, column).x(), viewport->height() + 200);
    moveMouse(test, below);
    EXPECT_TRUE(waitUntil([&] { return selected(test) == Range{column, 3, column, 59}; }));
    QTest::mouseRelease(viewport, Qt::LeftButton, {}, below);
    // Letting go out there must not change what the drag has selected.
    EXPECT_EQ(selected(test), (Range{column, 3, column, 59}));
}

TEST(TableSelection, ADragBeginsWhereTheButtonWentDownWhateverWasSelected) {
    const TestTable test(10);
    const int title = test.column("title"), last = test.view()->numberOfColumns() - 1;
    // Each drag starts from the same state: rows 2..6 of the title column selected, row 4 current.
    // Without a modifier, the block begins anew where the button went down, even inside the old
    // one; with Shift it keeps its beginning, so 2..6 becomes 2..8. A drag that never leaves the
    // current cell changes nothing. One that begins in column 0 selects whole rows, even if it
    // ends in another column.
    const struct {
        Cell from, to;
        Qt::KeyboardModifiers modifiers;
        Range expected;
    } drags[] = {
        {{4, title}, {5, title}, {}, {title, 4, title, 5}}, // from the current cell
        {{4, title}, {4, title}, {}, {title, 2, title, 6}},
        {{3, title}, {5, title}, {}, {title, 3, title, 5}},
        {{7, title}, {8, title}, Qt::ShiftModifier, {title, 2, title, 8}},
        {{4, 0}, {5, 0}, {}, {1, 4, last, 5}},
        {{4, 0}, {5, title}, {}, {1, 4, last, 5}},
    };
    for (const auto& [from, to, modifiers, expected] : drags) {
        setupSelectionSafe(*test.table, 2, 6, title, title, 4, title);
        QWidget* viewport = test.view()->viewport();
        QTest::mousePress(viewport, Qt::LeftButton, modifiers, test.centre(from.row, from.column));
        // The small offset makes this a real movement even when both cells are the same, as in the
        // second drag.
        moveMouse(test, test.centre(to.row, to.column) + QPoint(2, 2));
        QTest::mouseRelease(viewport, Qt::LeftButton, modifiers, test.centre(to.row, to.column));
        EXPECT_EQ(selected(test), expected) << from.row << ", " << from.column << " to " << to.row;
    }
}

TEST(TableSelection, KeysWalkTheCells) {
    const TestTable test(3);
    VQTagLibTableContentView* view = test.view();
    const int last = view->numberOfColumns() - 1;
    struct Step {
        Qt::Key key;
        Qt::KeyboardModifiers modifiers;
        int row, column;
    };
    // Each step starts where the one before ended, so the order counts. Tab runs on from the end
    // of row 0 to column 1 of row 1, but stays put in the very last cell. Left stops at column 1,
    // since column 0 never becomes current.
    const Step steps[] = {
        {Qt::Key_End, {}, 0, last},
        {Qt::Key_Tab, {}, 1, 1},
        {Qt::Key_Backtab, Qt::ShiftModifier, 0, last},
        {Qt::Key_Home, {}, 0, 1},
        {Qt::Key_Left, {}, 0, 1},
        {Qt::Key_Down, {}, 1, 1},
        {Qt::Key_PageDown, {}, 2, 1},
        {Qt::Key_End, {}, 2, last},
        {Qt::Key_Tab, {}, 2, last},
        {Qt::Key_Home, Qt::ControlModifier, 0, 1},
        {Qt::Key_End, Qt::ControlModifier, 2, last},
    };
    for (const Step& step : steps) {
        test.key(step.key, step.modifiers);
        EXPECT_EQ(view->lastSelectedRowIndex(), step.row) << step.key;
        EXPECT_EQ(view->lastSelectedColumnIndex(), step.column) << step.key;
    }
    test.key(Qt::Key_Up, Qt::ShiftModifier);
    // The steps ended in row 2 of the last column, so Shift+Up selects rows 1..2 there.
    EXPECT_EQ(selected(test), (Range{last, 1, last, 2}));
}

TEST(TableSelection, IndexesFromOutsideAreRepaired) {
    const TestTable test(50);
    const VQTagLibTableContentView* view = test.view();
    const int columns = view->numberOfColumns();
    EXPECT_EQ(view->adjustRowIndex(-1), 0);
    EXPECT_EQ(view->adjustRowIndex(70), 49);
    // A column of -1 means the last one here, while a row of -1 becomes the first. Column 0 is
    // moved to 1, the first that can hold the current cell.
    EXPECT_EQ(view->adjustColumnIndexRegular(-1), columns - 1);
    EXPECT_EQ(view->adjustColumnIndexRegular(0), 1);
    EXPECT_EQ(view->adjustColumnIndexRegular(columns + 2), columns - 1);
}

// The current cell is a field of a record, not a place.
TEST(TableSelection, FollowsItsRecordThroughSortingColumnsAndFilters) {
    const TestTable test(12);
    VQTagLibTableContentView* view = test.view();
    VQTagLibRecordArrayController* records = test.table->recordController();
    const int album = test.column("album");
    view->selectCellAtRow(4, album, false);
    const VQTagLibRecordPtr record = test.record(4);
    // Compares the record and the column's identifier, because both indexes may change while the
    // cell stays the same field.
    const auto isAtRecord = [&] {
        return test.record(view->lastSelectedRowIndex()) == record &&
               lastSelectedColumn(*test.table)->identifier() == QStringLiteral("album");
    };

    // The first click on the header sorts upwards, the second downwards.
    for (int times = 0; times < 2; ++times) {
        Q_EMIT view->horizontalHeader()->sectionClicked(test.column("title"));
        EXPECT_TRUE(isAtRecord());
    }
    // Numbers within titles are compared by value: letter by letter, Song 9 would come before Song
    // 12 when sorting downwards.
    EXPECT_EQ(test.text(0, "title"), QStringLiteral("Song 12"));

    // The title has to be current first, because the command hides the column of the current cell.
    view->selectCellAtRow(view->lastSelectedRowIndex(), test.column("title"), false);
    test.run("hideColumn");
    EXPECT_EQ(test.column("title"), -1);
    // The row is looked up through the record, since sorting has moved it away from row 4.
    view->selectCellAtRow(records->indexOfObject(record.get()), test.column("album"), false);

    records->filterWithObjects({test.record(0), record});
    EXPECT_EQ(view->numberOfRows(), 2);
    EXPECT_TRUE(isAtRecord());
    records->clearFilter();
    EXPECT_EQ(view->numberOfRows(), 12);
    EXPECT_TRUE(isAtRecord());
}

TEST(TableSelection, SurvivesWhateverAChangeDoes) {
    const TestTable test(8);
    VQTagLibTableContentView* view = test.view();
    VQTagLibRecordArrayController* records = test.table->recordController();
    const int album = test.column("album");

    // The record goes: its row remains, or the last one.
    view->selectCellAtRow(3, album, false);
    // Fetched before the removal, because afterwards the same index names another record.
    const VQTagLibRecordPtr next = test.record(4);
    records->removeObjects({test.record(3)});
    EXPECT_EQ(selected(test), (Range{album, 3, album, 3}));
    EXPECT_EQ(test.record(3), next);

    records->clearAllContent();
    EXPECT_FALSE(view->hasSelection());
    records->addObjects({next});
    // Nothing was left to return to after the table had been emptied, so the selection begins at
    // row 0, column 1.
    EXPECT_EQ(selected(test), (Range{1, 0, 1, 0}));
}

// All 6 rows are selected, so after filtering all that remain are, here rows 0..1, and the two
// columns are kept.
TEST(TableSelection, AllRowsStayAllRows) {
    const TestTable test(6);
    const int artist = test.column("artist");
    setupSelectionSafe(*test.table, 0, 5, artist, artist + 1, 0, artist);
    test.table->recordController()->filterWithObjects({test.record(1), test.record(3)});
    EXPECT_EQ(selected(test), (Range{artist, 0, artist + 1, 1}));
}

// Both rows of the first filter are selected, yet none of their records is in the second. The
// selection must not spread to its 3 rows as a selection of everything would; it falls back to a
// single cell in row 0, and clearing the filter keeps it at that.
TEST(TableSelection, FoundRowsAreNoOthersInTheNextFilter) {
    const TestTable test(6);
    VQTagLibRecordArrayController* records = test.table->recordController();
    const int title = test.column("title");
    const Records few = {test.record(1), test.record(2)},
                  others = {test.record(0), test.record(3), test.record(5)};
    records->filterWithObjects(few);
    setupSelectionSafe(*test.table, 0, 1, title, title, 0, title);
    records->filterWithObjects(others);
    EXPECT_EQ(selected(test), (Range{title, 0, title, 0}));
    records->clearFilter();
    EXPECT_EQ(selected(test), (Range{title, 0, title, 0}));
}

TEST(TableSelection, CellsDrawTheOutlineOfTheirBlock) {
    const TestTable test(6);
    VQTagLibTableContentView* view = test.view();
    view->grab();
    setupSelectionSafe(*test.table, 1, 3, 2, 4, 1, 2);
    // The edges are bits: 10 for the upper left corner of the block, 5 for the lower right one, 0
    // inside. A block of one cell has all of them, 10 + 5 = 15.
    EXPECT_EQ(view->stateOfCell(1, 2).edges, 10);
    EXPECT_EQ(view->stateOfCell(3, 4).edges, 5);
    EXPECT_EQ(view->stateOfCell(2, 3).edges, 0);
    EXPECT_TRUE(view->stateOfCell(1, 2).isCurrent);
    view->selectCellAtRow(5, 5, false);
    EXPECT_FALSE(view->stateOfCell(2, 3).isSelected);
    EXPECT_EQ(view->stateOfCell(5, 5).edges, 15);
}
