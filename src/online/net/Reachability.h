#pragma once

#include <string_view>

#include "jobs/ProcessInterface.h"

namespace lorimel {

// Whether the kernel knows a way to the internet. Asks nobody else and answers at once.
bool VQNetworkIsReachable();

// Whether the host of the URL has an address and there is a way to it. May take as long as a name server
// does; what cannot be told counts as yes, and so does a proxy.
bool VQNetworkIsReachable(VQProcessInterface& process, std::string_view url);

// Waits for the host as long as it takes, and a little longer when it has just appeared. False when the job
// was stopped.
bool waitUntilNetworkIsReachable(VQProcessInterface& process, std::string_view url);

} // namespace lorimel
