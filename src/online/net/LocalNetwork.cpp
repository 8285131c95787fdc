#include "net/LocalNetwork.h"

#include <curl/curl.h>
#include <netdb.h>
#include <netinet/in.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <memory>

namespace lorimel {

namespace {

using Address = std::array<std::uint8_t, 16>; // of IPv6; those of IPv4 stand behind ::ffff:

struct Network {
    Address start;
    int bits;
};
constexpr Network v4(std::uint8_t a, std::uint8_t b, int bits) {
    return {{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF, a, b}, 96 + bits};
}
constexpr Network networks[] = {
    v4(0, 0, 8),      v4(10, 0, 8),       v4(100, 64, 10), // of providers
    v4(127, 0, 8),    v4(169, 254, 16),   v4(172, 16, 12),
    v4(192, 168, 16), {{}, 127}, // none, and this computer
    {{0xFC}, 7},      {{0xFE, 0x80}, 10},
};

Address bytesOf(const sockaddr& address) {
    Address bytes = {};
    if (address.sa_family == AF_INET6) {
        std::memcpy(bytes.data(), &reinterpret_cast<const sockaddr_in6&>(address).sin6_addr, bytes.size());
    } else {
        bytes[10] = bytes[11] = 0xFF;
        std::memcpy(&bytes[12], &reinterpret_cast<const sockaddr_in&>(address).sin_addr, 4);
    }
    return bytes;
}

bool isIn(const Address& address, const Network& network) {
    const int whole = network.bits / 8, rest = network.bits % 8;
    return std::equal(address.begin(), address.begin() + whole, network.start.begin()) &&
           (rest == 0 || (address[whole] ^ network.start[whole]) >> (8 - rest) == 0);
}

bool usesProxy() {
    constexpr const char* names[] = {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY"};
    return std::ranges::any_of(names, [](const char* name) {
        const char* value = std::getenv(name);
        return value && *value;
    });
}

} // namespace

bool isInside(const sockaddr& address) {
    if (address.sa_family != AF_INET && address.sa_family != AF_INET6) return false;
    return !usesProxy() && std::ranges::any_of(networks, [bytes = bytesOf(address)](const Network& network) {
        return isIn(bytes, network);
    });
}

bool isHostInside(const std::string& url) {
    const std::unique_ptr<CURLU, void (*)(CURLU*)> parts(curl_url(), curl_url_cleanup);
    char* name = nullptr;
    curl_url_set(parts.get(), CURLUPART_URL, url.c_str(), 0);
    curl_url_get(parts.get(), CURLUPART_HOST, &name, 0);
    std::string host = name ? name : "";
    curl_free(name);
    std::erase_if(host, [](char c) { return c == '[' || c == ']'; }); // around an address of IPv6
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), nullptr, nullptr, &found) != 0) return false;
    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> addresses(found, freeaddrinfo);
    for (const addrinfo* each = found; each; each = each->ai_next)
        if (isInside(*each->ai_addr)) return true;
    return false;
}

} // namespace lorimel
