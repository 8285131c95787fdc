#pragma once

#include "commands/Table.h"

namespace lorimel {

bool showsSound(const Table& table); // in one of its columns

// Goes on when the sound of the songs has been read, which those columns show.
void withSound(Table& table, const Records& records, const std::function<void()>& next);

} // namespace lorimel
