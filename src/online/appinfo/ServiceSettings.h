#pragma once

#include <string>
#include <vector>

#include "jobs/ProcessInterface.h"

namespace lorimel {

// What the maker's server tells about the online services. It is asked once, when a lookup first wants to
// know; without its address, and when it does not answer, everything has its usual value. A job that is
// stopped meanwhile gets the usual values, too.

struct VQMusicBrainzHostEntry {
    std::string address; // such as "https://musicbrainz.org"
    int intervalMs;      // between two requests
    int maximumRequests; // before another host has its turn

    bool operator==(const VQMusicBrainzHostEntry&) const = default;
};

// Empty when the service is off. An address that the user has set is the only one.
std::vector<VQMusicBrainzHostEntry> VQBaseAppInfoNetworkMusicBrainzHosts(VQProcessInterface& process);
bool VQBaseAppInfoNetworkMusicBrainzGzip(VQProcessInterface& process);

// Empty when the server gave none: then the lookup takes a key of its own.
std::string VQBaseAppInfoNetworkAcoustIDKey(VQProcessInterface& process);
std::string VQBaseAppInfoNetworkAcoustIDKey2(VQProcessInterface& process);
int VQBaseAppInfoNetworkAcoustIDInterval(VQProcessInterface& process);
int VQBaseAppInfoNetworkAcoustIDInterval2(VQProcessInterface& process);

} // namespace lorimel
