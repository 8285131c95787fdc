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
        {{90, 90}, CellSelection::Alone, {7, 9, 7, 9}},
    };
    for (const auto& [cell, mode, expected] : steps) {
        selection.select(cell, mode);
        EXPECT_EQ(selection.range(), expected) << cell.row << ", " << cell.column;
    }
}

// As after a command that selects a whole column.
TEST(CellSelection, ARangeGrowsFromItsCurrentCellFirst) {
    const struct {
        Cell current, clicked;
        CellRange expected;
    } cases[] = {
        {{2, 3}, {7, 3}, {3, 2, 3, 7}},
        {{7, 3}, {2, 4}, {3, 2, 4, 7}},
        {{0, 3}, {5, 3}, {3, 0, 3, 5}},
        {{4, 3}, {4, 5}, {3, 0, 5, 9}}, // sideways
    };
    for (const auto& [current, clicked, expected] : cases) {
        CellSelection selection = table(10, 8);
        selection.select({3, 0, 3, 9}, current);
        selection.select(clicked, CellSelection::Extend);
        EXPECT_EQ(selection.range(), expected) << current.row << " to " << clicked.row;
    }
}

TEST(CellSelection, GrowsFromWhereItBeganWhereverItsCellsHaveGone) {
    CellSelection selection = table(10, 8);
    selection.select({4, 2});
    selection.select({6, 2}, CellSelection::Extend);
    selection.select({1, 2}, CellSelection::Extend);
    EXPECT_EQ(selection.range(), (CellRange{2, 1, 2, 4})) << "on the other side";
    selection.moveTo({2, 3, 2, 6}, {3, 2});
    selection.select({5, 2}, CellSelection::Extend);
    EXPECT_EQ(selection.range(), (CellRange{2, 5, 2, 6}));
}

TEST(CellSelection, FitsIntoATableThatShrinks) {
    CellSelection selection = table(10, 8);
    selection.select({3, 4, 6, 8}, {8, 3});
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
    EXPECT_EQ(selection.current(), (Cell{2, 1}));
    EXPECT_FALSE(selection.isAll());
    selection.selectAll();
    EXPECT_TRUE(selection.isAll());
    selection.deselect();
    EXPECT_EQ(selection.range(), (CellRange{1, 2, 1, 2}));
}
