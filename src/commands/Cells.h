#pragma once

#include "commands/Table.h"

namespace lorimel {

void revertCells(Table& table, int tag); // to the values of the files

} // namespace lorimel
