/*
 * Checks how clicks change a rectangle of cells and how it is fitted into the table. A range is
 * {left, top, right, bottom}, while a cell is {row, column}. Column 0 holds the row numbers: a
 * click there selects the row from column 1 on.
 */
#include "selection/CellSelection.h"

#include <gtest/gtest.h>

using namespace lorimel;

namespace {

CellSelection table(int rows, int columns) {
    CellSelection selection;
    selection.setSize(rows, columns);
    return selection;
}

} // namespace

TEST(CellSelection, GrowsAndShrinksFromTheCurrentCell) {
    // The steps build on each other. Within moves the current cell and keeps the range if the cell
    // lies inside it. Extending upwards moves the upper edge only: rows 4 to 6 become 3 to 6.
    CellSelection selection = table(10, 8);
    const struct {
        Cell cell;
        CellSelection::Mode mode;
        CellRange expected;
    } steps[] = {
        {{2, 2}, CellSelection::Alone, {2, 2, 2, 2}},   {{5, 4}, CellSelection::Extend, {2, 2, 4, 5}},
        {{3, 4}, CellSelection::Extend, {2, 2, 4, 3}},  {{2, 3}, CellSelection::Within, {2, 2, 4, 3}},
        {{2, 3}, CellSelection::Alone, {2, 2, 4, 3}}, // the current cell: a double click edits them all
        {{3, 3}, CellSelection::Alone, {3, 3, 3, 3}},   {{8, 2}, CellSelection::Within, {2, 8, 2, 8}},
        {{4, 0}, CellSelection::Alone, {1, 4, 7, 4}},   {{6, 0}, CellSelection::Extend, {1, 4, 7, 6}},
        {{3, 0}, CellSelection::Extend, {1, 3, 7, 6}},  {{5, 0}, CellSelection::Extend, {1, 5, 7, 6}},
        {{90, 90}, CellSelection::Alone, {7, 9, 7, 9}},
    };
    for (const auto& [cell, mode, expected] : steps) {
        selection.select(cell, mode);
        EXPECT_EQ(selection.range(), expected) << cell.row << ", " << cell.column;
    }
}

TEST(CellSelection, FitsIntoATableThatShrinks) {
    CellSelection selection = table(10, 8);
    selection.select({3, 4, 6, 8}, {8, 3});
    // Rows now end at 5 and columns at 4, which cuts the range and moves the current cell from row
    // 8 to 5. With three rows the range lies outside as a whole, so only the current cell is left.
    selection.setSize(6, 5);
    EXPECT_EQ(selection.range(), (CellRange{3, 4, 4, 5}));
    EXPECT_EQ(selection.current(), (Cell{5, 3}));
    selection.setSize(3, 5);
    EXPECT_EQ(selection.range(), (CellRange{3, 2, 3, 2})) << "the current cell remains";
    selection.setSize(0, 5);
    selection.select({0, 1});
    EXPECT_TRUE(selection.isEmpty());
}

TEST(CellSelection, TakesWhatIsGivenIntoTheTable) {
    CellSelection selection = table(4, 5);
    selection.select({-3, -1, 90, 2}, {9, 0});
    EXPECT_EQ(selection.range(), (CellRange{1, 0, 4, 2}));
    // The given {9, 0} goes to the nearest cell that exists in both directions.
    EXPECT_EQ(selection.current(), (Cell{2, 1}));
    EXPECT_FALSE(selection.isAll());
    selection.select({0, 0, 90, 90}, selection.current());
    EXPECT_TRUE(selection.isAll());
    selection.deselect();
    EXPECT_EQ(selection.range(), (CellRange{1, 2, 1, 2}));
}
