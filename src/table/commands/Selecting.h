#pragma once

#include <limits>

#include "commands/Table.h"

namespace lorimel {

inline constexpr int lastCell = std::numeric_limits<int>::max(); // a selection moves it into the table
inline constexpr CellRange allCells{1, 0, lastCell, lastCell};

bool hasSelection(const Table& table);
bool hasEditableCells(const Table& table); // in the selection

void selectAll(Table& table);
void deselectAll(Table& table); // all but the current cell
void selectColumns(Table& table);
void selectRows(Table& table);

// The selected columns among these, and the selected rows; instead of a single cell perhaps all.
Columns selectedAmong(const Table& table, const Columns& columns, int& firstRow, int& lastRow, bool takesAll);

} // namespace lorimel
