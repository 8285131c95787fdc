#pragma once

#include <sys/socket.h>

#include <string>

namespace lorimel {

// Whether an address leads to this computer or into its network. That of a proxy does not: it decides itself
// who is reached.
bool isInside(const sockaddr& address);

// The same for the host of a URL.
bool isHostInside(const std::string& url);

} // namespace lorimel
