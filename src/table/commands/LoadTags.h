#pragma once

#include "commands/Table.h"

namespace lorimel {

// Fills cells from what is known of the songs elsewhere.

void loadTagsFromPaths(Table& table, int tag);
void loadTagsFromMusic(Table& table, int tag);
void loadTagsFromNetwork(Table& table, int tag);
void loadTagsFromChosenSources(Table& table, int tag);

} // namespace lorimel
