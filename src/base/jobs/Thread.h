#pragma once

#include <cstddef>
#include <functional>

namespace lorimel {

// What is left of the calling thread's stack.
std::size_t VQThreadStackRemaining();

// Runs the function on a thread with that much stack (0: the usual) and waits for it. False when it did not
// run to its end.
bool VQThreadLiteRunProcT(std::size_t stackSize, const std::function<void()>& function);

} // namespace lorimel
