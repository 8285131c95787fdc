#pragma once

namespace lorimel {

// Whether the kernel knows a way to the internet; a proxy counts as one. Asks nobody else and answers at
// once.
bool VQNetworkIsReachable();

} // namespace lorimel
