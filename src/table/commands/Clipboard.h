#pragma once

#include "commands/Table.h"

namespace lorimel {

void copyCells(Table& table, int tag);
void cutCells(Table& table, int tag);
void copyFiles(Table& table, int tag);
bool canPaste(const Table& table);
void pasteCells(Table& table, int tag);

} // namespace lorimel
