#pragma once

#include "commands/Table.h"

namespace lorimel {

// Fills cells from what is known of the songs elsewhere.

void loadTagsFromPaths(Table& table);
void loadTagsFromMusic(Table& table);
void loadTagsFromNetwork(Table& table);
void loadTagsFromChosenSources(Table& table);

} // namespace lorimel
