/*
 * Tells whether a socket address, or the host of a URL once resolved, belongs to this computer or
 * its network. Addresses of both families become 16 bytes first, so that one table and one
 * comparison do for them. An address that the table or an interface of this computer claims is
 * then held against the proxies named in the environment. Both public functions may block, since
 * they can look up names.
 */
#include "net/LocalNetwork.h"

#include <curl/curl.h>
#include <ifaddrs.h>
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
    // The 96 bits are the 12 bytes in front of an IPv4 address. Only two of its bytes are given,
    // so bits may be 16 at most.
    return {{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF, a, b}, 96 + bits};
}
constexpr Network networks[] = {
    v4(0, 0, 8),      v4(10, 0, 8),       v4(100, 64, 10), // of providers
    v4(127, 0, 8),    v4(169, 254, 16),   v4(172, 16, 12),
    v4(192, 168, 16), {{}, 127}, // none, and this computer
    {{0xFC}, 7},      {{0xFE, 0x80}, 10},
};

bool isOfInternet(const sockaddr& address) {
    return address.sa_family == AF_INET || address.sa_family == AF_INET6;
}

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
    // For 172.16 with 12 bits, 108 make 13 whole bytes and 4 bits. 172.31 fits, as 31 ^ 16 is 15
    // and 15 >> 4 is 0; 172.32 gives 48 >> 4, which is 3, and does not.
    const int whole = network.bits / 8, rest = network.bits % 8;
    return std::equal(address.begin(), address.begin() + whole, network.start.begin()) &&
           (rest == 0 || (address[whole] ^ network.start[whole]) >> (8 - rest) == 0);
}

// Catches what no table can list, such as a public address on an interface of this computer. If
// the interfaces cannot be read, the answer is false.
bool isOfThisComputer(const Address& address) {
    ifaddrs* found = nullptr;
    if (getifaddrs(&found) != 0) return false;
    const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> own(found, freeifaddrs);
    for (const ifaddrs* each = found; each; each = each->ifa_next)
        if (each->ifa_addr && isOfInternet(*each->ifa_addr) && bytesOf(*each->ifa_addr) == address)
            return true;
    return false;
}

// Whether one of the addresses that the host of the URL has is such.
template <typename Test>
bool hasAddress(const char* url, Test test) {
    // Values of proxy variables come here too: they may lack a scheme, as in "proxy:3128", or have
    // one that libcurl cannot transfer with.
    constexpr unsigned anyKind = CURLU_NON_SUPPORT_SCHEME | CURLU_GUESS_SCHEME;
    const std::unique_ptr<CURLU, void (*)(CURLU*)> parts(curl_url(), curl_url_cleanup);
    curl_url_set(parts.get(), CURLUPART_URL, url, anyKind);
    const auto part = [&](CURLUPart which) {
        char* text = nullptr;
        curl_url_get(parts.get(), which, &text, 0);
        const std::string copy = text ? text : "";
        curl_free(text);
        return copy;
    };
    std::string host = part(CURLUPART_HOST);
    std::erase_if(host, [](char c) { return c == '[' || c == ']'; }); // around an address of IPv6
    addrinfo* found = nullptr;
    if (getaddrinfo(host.c_str(), part(CURLUPART_PORT).c_str(), nullptr, &found) != 0) return false;
    const std::unique_ptr<addrinfo, void (*)(addrinfo*)> addresses(found, freeaddrinfo);
    for (const addrinfo* each = found; each; each = each->ai_next)
        if (test(*each->ai_addr)) return true;
    return false;
}

// A proxy decides itself who is reached.
bool isProxy(const sockaddr& address) {
    constexpr const char* names[] = {"http_proxy", "https_proxy", "HTTPS_PROXY", "all_proxy", "ALL_PROXY"};
    const auto isSame = [&](const sockaddr& proxy) {
        const auto portOf = [](const sockaddr& of) {
            return ntohs(reinterpret_cast<const sockaddr_in&>(of).sin_port); // IPv6 has it there, too
        };
        // Stands in when the lookup yields port 0; libcurl takes the same port for a proxy that
        // names none.
        constexpr int usualPort = 1080;
        return bytesOf(proxy) == bytesOf(address) &&
               (portOf(proxy) ? portOf(proxy) : usualPort) == portOf(address);
    };
    return std::ranges::any_of(names, [&](const char* name) {
        const char* const value = std::getenv(name);
        return value && *value && hasAddress(value, isSame);
    });
}

} // namespace

bool isInside(const sockaddr& address) {
    if (!isOfInternet(address)) return false;
    const Address bytes = bytesOf(address);
    const auto holds = [&](const Network& network) { return isIn(bytes, network); };
    // The proxies come last because finding them may need a name server, and only an address found
    // inside has to be compared with them.
    return (std::ranges::any_of(networks, holds) || isOfThisComputer(bytes)) && !isProxy(address);
}

bool isHostInside(const std::string& url) {
    return hasAddress(url.c_str(), isInside);
}

} // namespace lorimel
