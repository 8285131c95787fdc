#pragma once

#include <cstdint>
#include <string>

#include "net/Pacing.h"

namespace lorimel {

// Who is asked for what. The address is a setting, "Services/<name>": scheme, host, port and perhaps a
// folder, "http" only when it says so. An empty one turns the service off, and nobody may ask it then.
struct OnlineService {
    const char* name;
    const char* usualAddress;
    std::uint32_t intervalMs; // between two requests
    const char* shownName = name;
    const char* replyEnd = ""; // what a whole reply ends with
};

inline constexpr OnlineService musicBrainz{"MusicBrainz", "https://musicbrainz.org", 1'000, "MusicBrainz",
                                           "</metadata>"};
inline constexpr OnlineService coverArtArchive{"CoverArtArchive", "https://coverartarchive.org", 0,
                                               "Cover Art Archive", "}"};
inline constexpr OnlineService acoustID{"AcoustID", "https://api.acoustid.org", 400, "AcoustID", "}"};
inline constexpr OnlineService lastFm{"LastFm", "https://ws.audioscrobbler.com", 300, "Last.fm", "</lfm>"};
inline constexpr OnlineService discogs{"Discogs", "https://api.discogs.com", 1'000, "Discogs", "}"};

// Without a "/" at its end; empty when the service is off.
std::string addressOf(const OnlineService& service);
VQNetworkPacing& queueOf(const OnlineService& service);

// How the program introduces itself: name, version and whom to ask about it. "Services/UserAgent" replaces
// it.
std::string userAgent();

// The keys that a service was given: "Services/<name>Keys", with blanks between them.
class VQNetworkKeyPool {
  public:
    explicit VQNetworkKeyPool(const OnlineService& service) : m_name(service.name) {}

    // Each installation picks one and stays with it for three days. Empty when there is none.
    std::string key() const;

  private:
    std::string m_name;
};

} // namespace lorimel
