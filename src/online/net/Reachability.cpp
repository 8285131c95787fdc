#include "net/Reachability.h"

#include <arpa/inet.h>
#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <future>
#include <string>
#include <thread>

#include "files/Url.h"
#include "net/Pacing.h"

namespace lorimel {

namespace {

constexpr int longestResolvingMs = 10'000, stopTestMs = 100, periodMs = 3'000;

bool hasProxy() {
    constexpr const char* names[] = {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY"};
    return std::any_of(std::begin(names), std::end(names), [](const char* name) {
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

bool hasRouteToHost(const std::string& host) {
    addrinfo hints = {}, *found = nullptr;
    hints.ai_socktype = SOCK_DGRAM;
    if (getaddrinfo(host.c_str(), "80", &hints, &found) != 0) return false;
    bool isThere = false;
    for (const addrinfo* each = found; each && !isThere; each = each->ai_next)
        isThere = hasRoute(each->ai_addr, each->ai_addrlen);
    freeaddrinfo(found);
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

bool VQNetworkIsReachable(VQProcessInterface& process, std::string_view url) {
    if (hasProxy()) return true;
    // A name server that keeps silent holds up a thread that nobody waits for.
    std::packaged_task<bool()> task([host = VQURLPartsFromText(url).host] { return hasRouteToHost(host); });
    std::future<bool> answer = task.get_future();
    std::thread(std::move(task)).detach();
    for (int waited = 0; waited < longestResolvingMs && !process.isStopRequested(); waited += stopTestMs)
        if (answer.wait_for(std::chrono::milliseconds(stopTestMs)) == std::future_status::ready)
            return answer.get();
    return true;
}

bool waitUntilNetworkIsReachable(VQProcessInterface& process, std::string_view url) {
    bool hasWaited = false;
    while (!VQNetworkIsReachable(process, url)) {
        hasWaited = true;
        if (process.wait(periodMs) == VQWaitResult::Stopped) return false;
    }
    return !process.isStopRequested() && (!hasWaited || process.wait(periodMs) == VQWaitResult::Done);
}

} // namespace lorimel
