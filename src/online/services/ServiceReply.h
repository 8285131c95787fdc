#pragma once

#include <string>
#include <string_view>

#include "files/DiskCache.h"
#include "jobs/ProcessInterface.h"
#include "net/HttpRequest.h"
#include "net/OnlineServices.h"

namespace lorimel {

// What the services that know albums have in common.

// Answers the text of the reply; empty when the service failed, or knew nothing. The request then tells how.
std::string askService(VQProcessInterface& process, const OnlineService& service,
                       VQTagLibNetworkRequest& request);

// For requests that are made in another way. Whether there is no use in asking now:
bool isLeftAlone(VQProcessInterface& process, const OnlineService& service);
// Nobody is asked until something new begins; what is kept of earlier answers stays within reach.
void leaveServicesAlone();
// After each request. False when the service has failed; to know nothing is an answer, too.
bool noteOutcome(VQProcessInterface& process, const OnlineService& service,
                 const VQTagLibNetworkRequest& request, std::string_view reply = {});
// A reply came, but nobody can read it.
void noteNonsense(const OnlineService& service, const std::string& reason);
// When no request will follow: tells the job what is wrong, unless the service only knew nothing.
void tellFailure(VQProcessInterface& process, const OnlineService& service);

// A parameter for the end of an address that keeps old copies on the way from being used.
std::string freshnessParameter();

// One key for each artist and album, whatever their names are made of.
std::string albumKey(std::string_view artist, std::string_view album, std::string_view what = {});

// The largest picture that is fetched; some covers are scans of 50 MB and more.
inline constexpr std::size_t mostPictureBytes = 32 << 20;

// Not a PDF, nor the log-in page of a public network.
bool isPicture(const std::string& bytes);

// The bytes of an album's picture, from the store or from where the service says it is; none when there is no
// picture.
std::string loadPicture(VQProcessInterface& process, const OnlineService& service, VQNetworkDiskCache& store,
                        const std::string& key, const std::string& url, const std::string& album);

} // namespace lorimel
