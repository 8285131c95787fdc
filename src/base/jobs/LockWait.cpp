/*
 * Tries the lock between short waits instead of blocking, so that a stop is noticed. The lock
 * passed in must not own its mutex yet, or try_lock() throws.
 */
#include "jobs/LockWait.h"

#include "jobs/ProcessInterface.h"

namespace lorimel {

bool VQLockWaitWithStatus(VQProcessInterface& process, std::unique_lock<VQMutex>& lock, int sliceMs) {
    while (!process.isStopRequested()) {
        if (lock.try_lock()) return true;
        if (sliceMs < 0) return false;
        process.setStatus(statusWaiting);
        process.wait(std::uint32_t(sliceMs));
    }
    return false;
}

} // namespace lorimel
