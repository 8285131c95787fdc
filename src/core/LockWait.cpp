/*
 * Tries for a lock every sliceMs until it is got or a stop is requested; a negative slice allows
 * one try.
 */
#include "core/LockWait.h"

#include "core/ProcessInterface.h"

bool VQLockWaitWithStatus(VQProcessInterface& process, std::unique_lock<VQMutex>& lock, int sliceMs) {
    while (!process.isStopRequested()) {
        if (lock.try_lock()) return true;
        if (sliceMs < 0) return false;
        process.setStatus(kVQStatusWaiting);
        process.wait(std::uint32_t(sliceMs));
    }
    return false;
}
