#include "net/Reachability.h"

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>

namespace lorimel {

namespace {

bool hasProxy() {
    constexpr const char* names[] = {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY"};
    return std::ranges::any_of(names, [](const char* name) {
        const char* value = std::getenv(name);
        return value && *value;
    });
}

// Nothing is sent: for a datagram socket the kernel only looks for a route.
bool hasRoute(const sockaddr* address, socklen_t length) {
    const int socket = ::socket(address->sa_family, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (socket < 0) return errno != EAFNOSUPPORT;
    const bool isThere = connect(socket, address, length) == 0 ||
                         (errno != ENETUNREACH && errno != EHOSTUNREACH && errno != EADDRNOTAVAIL);
    close(socket);
    return isThere;
}

} // namespace

bool VQNetworkIsReachable() {
    // Addresses that are kept free for examples: the way to them is the way to everywhere.
    sockaddr_in v4 = {};
    v4.sin_family = AF_INET;
    v4.sin_port = htons(80);
    inet_pton(AF_INET, "192.0.2.1", &v4.sin_addr);
    sockaddr_in6 v6 = {};
    v6.sin6_family = AF_INET6;
    v6.sin6_port = htons(80);
    inet_pton(AF_INET6, "2001:db8::1", &v6.sin6_addr);
    return hasProxy() || hasRoute(reinterpret_cast<const sockaddr*>(&v4), sizeof v4) ||
           hasRoute(reinterpret_cast<const sockaddr*>(&v6), sizeof v6);
}

} // namespace lorimel
