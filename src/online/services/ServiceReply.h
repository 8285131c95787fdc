#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "files/DiskCache.h"
#include "jobs/ProcessInterface.h"
#include "net/OnlineServices.h"
#include "net/RequestRun.h"

namespace lorimel {

// What the services that know albums have in common.

// The text of the reply, which may say that nothing is known. Nothing when the service has failed; the job is
// told why.
std::optional<std::string> askService(VQProcessInterface& process, const OnlineService& service,
                                      VQTagLibNetworkRequest& request);

// The attempts behind it, for a service that has several hosts.
class ServiceRequest : public VQTagLibNetworkRequestInterfaceGeneric {
  public:
    ServiceRequest(VQTagLibNetworkRequest& request, std::string& reply, VQNetworkPacing& queue,
                   std::string_view replyEnd)
        : VQTagLibNetworkRequestInterfaceGeneric(request, reply, queue), m_replyEnd(replyEnd) {}

    bool perform(VQProcessInterface& process, int attempt, bool& retry) override;
    const std::string& failure() const { return m_failure; } // of the last one; empty without any
    bool isFinal() const { return m_isFinal; }

  private:
    std::string_view m_replyEnd;
    std::string m_failure;
    bool m_isFinal = false;
};
// When no other attempt follows.
void tellFailure(VQProcessInterface& process, const OnlineService& service, const std::string& failure);

// A parameter for the end of an address that keeps old copies on the way from being used.
std::string freshnessParameter();

// One key for each artist and album, whatever their names are made of.
std::string albumKey(std::string_view artist, std::string_view album, std::string_view what = {});

// The largest picture that is fetched; some covers are scans of 50 MB and more.
inline constexpr std::size_t mostPictureBytes = 32 << 20;

// The bytes of a picture, or none when something else lies there: a PDF, or the log-in page of a public
// network. Nothing when the host has failed.
std::optional<std::string> downloadPicture(VQProcessInterface& process, const OnlineService& service,
                                           VQNetworkPacing& queue, const std::string& url,
                                           const std::string& progressText, int timeoutMs = 30'000);

// The bytes of an album's picture, from the store or from where the service says it is; none when there is no
// picture.
std::string loadPicture(VQProcessInterface& process, const OnlineService& service, VQNetworkDiskCache& store,
                        const std::string& key, const std::string& url, const std::string& album);

} // namespace lorimel
