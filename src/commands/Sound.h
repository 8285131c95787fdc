#pragma once

#include "commands/Table.h"

namespace lorimel {

// Goes on when the sound of the songs has been read, which their audio columns show; not when that is
// stopped.
void withSound(Table& table, const VQTagLibRecordArrayController::Records& records,
               const std::function<void()>& next);

} // namespace lorimel
