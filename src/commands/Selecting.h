#pragma once

#include "commands/Table.h"

namespace lorimel {

bool hasSelection(const Table& table);

void selectAll(Table& table, int tag);
void deselectAll(Table& table); // all but the current cell
void selectColumns(Table& table, int tag);
void selectRows(Table& table, int tag);

} // namespace lorimel
