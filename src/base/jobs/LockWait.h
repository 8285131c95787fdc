#pragma once

#include <mutex>

#include "jobs/Mutex.h"

namespace lorimel {

class VQProcessInterface;

// Waits for the turn of a job at what others use too, and shows that it waits. The job looks every `sliceMs`
// whether it must stop; then the answer is false, and the lock is not held. Below 0 it tries once.
//
//   std::unique_lock lock(mutex, std::defer_lock);
//   if (!VQLockWaitWithStatus(process, lock)) return;
bool VQLockWaitWithStatus(VQProcessInterface& process, std::unique_lock<VQMutex>& lock, int sliceMs = 500);

} // namespace lorimel
