/*
 * Copies, cuts and pastes cells, and copies songs as files.
 */
#pragma once

#include "commands/Table.h"

namespace lorimel {

void copyCells(Table& table);
void cutCells(Table& table);
void copyFiles(Table& table);
bool canPaste(const Table& table);
void pasteCells(Table& table);

} // namespace lorimel
