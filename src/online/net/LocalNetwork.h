#pragma once

#include <sys/socket.h>

#include <string>

namespace lorimel {

// Whether an address leads to this computer or into its network. Where a proxy makes the connections none
// does: it has an address there itself, and decides who is reached.
bool isInside(const sockaddr& address);

// The same for the host of a URL.
bool isHostInside(const std::string& url);

} // namespace lorimel
