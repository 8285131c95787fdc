/*
 * Sends a question to one of several servers and tries again, there or elsewhere, when that fails.
 * VQMusicBrainzRequest takes its turn, brings the server list up to date and hands over to ask,
 * which lets the rotation choose a host, builds the address and, by the kind of failure, gives up,
 * blocks the host, moves on or waits. The rotation outlives the request, so counts and blocks
 * carry over to the next question. It has no lock of its own: whatever touches it must run while
 * the turn is held.
 */
#include "services/MusicBrainzCall.h"

#include <algorithm>
#include <vector>

#include "appinfo/ServiceSettings.h"
#include "files/Url.h"
#include "net/OnlineServices.h"
#include "platform/Clock.h"
#include "services/ServiceReply.h"
#include "text/Characters.h"

namespace lorimel {

namespace {

struct Host : VQMusicBrainzHostEntry {
    int requests = 0; // in a row
    std::int64_t blockedUntilMs = 0;

    VQURLParts parts() const { return VQURLPartsFromText(address); }
    bool isSame(const Host& other) const {
        return parts().port == other.parts().port && equalsIgnoringCase(parts().host, other.parts().host);
    }
};

// Stays with a server until that has had its share of requests or fails.
class Rotation {
  public:
    void use(const std::vector<VQMusicBrainzHostEntry>& entries) {
        const auto isSame = [](const Host& host, const VQMusicBrainzHostEntry& entry) {
            return host == entry;
        };
        // An unchanged list keeps the counts, the blocks and the current host. After a change all
        // of them start afresh at the first entry.
        if (std::ranges::equal(m_hosts, entries, isSame)) return;
        m_hosts.clear();
        for (const VQMusicBrainzHostEntry& entry : entries) m_hosts.push_back({entry});
        m_current = 0;
    }

    std::size_t count() const { return m_hosts.size(); }

    // When all are blocked the next one is asked all the same.
    Host& choose() {
        // With maximumRequests 3 a host is returned three times; the fourth call finds 3 >= 3, and
        // moveOn sets its count to 0 and goes to the next. Blocks are heeded only for the first
        // count() probes, or the loop would spin while all hosts are blocked. The list must not be
        // empty.
        for (std::size_t probe = 0;; ++probe) {
            Host& host = m_hosts[m_current];
            const bool isBlocked = probe < count() && Clock::monotonicMs() < host.blockedUntilMs;
            if (isBlocked || host.requests >= host.maximumRequests) {
                moveOn();
                continue;
            }
            host.blockedUntilMs = 0;
            ++host.requests;
            return host;
        }
    }

    void block() {
        constexpr std::int64_t blockMs = 120'000;
        const Host& current = m_hosts[m_current];
        // Entries with the same name and port are blocked together, or the rotation would soon
        // come back to the server that just failed.
        for (Host& host : m_hosts)
            if (host.isSame(current)) host.blockedUntilMs = Clock::monotonicMs() + blockMs;
        moveOn();
    }

    // Whether another machine comes next. The same name on another port is likely to be as busy.
    bool moveOn() {
        Host& left = m_hosts[m_current];
        left.requests = 0;
        // A single entry follows itself: the index stays 0 and the answer is false, so that ask
        // waits before the next try.
        m_current = (m_current + 1) % count();
        const Host& next = m_hosts[m_current];
        return left.parts().port == next.parts().port && !left.isSame(next);
    }

  private:
    std::vector<Host> m_hosts;
    std::size_t m_current = 0;
};

std::optional<std::string> ask(VQProcessInterface& process, const MusicBrainzQuestion& question,
                               Rotation& rotation) {
    constexpr int mostPasses = 5, timeoutMs = 120'000;
    const bool compresses = VQBaseAppInfoNetworkMusicBrainzGzip(process);
    std::size_t unreachable = 0;
    std::string failure;
    // Two unreachable hosts out of two end the loop after two passes. An empty list never enters
    // it and so never gets to choose().
    for (int pass = 0; pass < mostPasses && unreachable < rotation.count(); ++pass) {
        const Host& host = rotation.choose();
        VQNetworkPacing& queue =
            VQNetworkPacing::ofHost(host.address, std::uint32_t(host.intervalMs), musicBrainz.shownName);
        VQTagLibNetworkRequest request{.url = VQMusicBrainzQueryURL(host.address, question),
                                       .timeoutMs = timeoutMs,
                                       .userAgent = userAgent(),
                                       .acceptCompressed = compresses,
                                       .refuseGzip = !compresses};
        std::string reply;
        ServiceRequest attempt(request, reply, queue, musicBrainz.replyEnd);
        if (VQTagLibNetworkRequestTry(process, attempt)) return reply;
        failure = attempt.failure();
        if (attempt.isFinal() || process.isStopRequested()) break;

        if (request.responseCode == 0 || queue.isLeftAlone()) {
            rotation.block();
            ++unreachable;
            continue;
        }
        const bool isBusy = request.responseCode == 429 || request.responseCode >= 500;
        // Another machine is asked at once. Otherwise the wait below comes first, though the
        // rotation may already stand at the next entry.
        if (isBusy && rotation.moveOn()) continue;
        if (pass + 1 == mostPasses || !VQNetworkRetryWait(process, musicBrainz.shownName, pass)) break;
    }
    tellFailure(process, musicBrainz, failure);
    return std::nullopt;
}

} // namespace

std::string VQMusicBrainzQueryURL(std::string_view address, const MusicBrainzQuestion& question) {
    std::string url(address);
    url.append("/ws/2/").append(question.entity);
    if (!question.id.empty()) url.append("/").append(VQCurlEscapeString(question.id));
    char separator = '?';
    const auto add = [&](std::string_view name, std::string_view value) {
        // The first parameter gets '?', later ones '&', as in
        // "?inc=labels+media&limit=100&offset=0". Values go in as they are, so free text has to be
        // escaped by the caller.
        url.append(1, std::exchange(separator, '&')).append(name).append("=").append(value);
    };
    if (!question.includes.empty()) add("inc", VQStrReplaceChar(question.includes, ' ', '+'));
    if (question.limit > 0) add("limit", std::to_string(question.limit));
    if (question.offset >= 0) add("offset", std::to_string(question.offset));
    if (!question.query.empty()) add("query", VQCurlEscapeString(question.query));
    return url;
}

std::optional<std::string> VQMusicBrainzRequest(VQProcessInterface& process,
                                                const MusicBrainzQuestion& question) {
    static auto* const queue = new VQNetworkPacing;
    static auto* const rotation = new Rotation;
    // Held until ask returns, waits between tries included.
    const VQNetworkPacing::Turn turn(*queue, process);
    if (!turn) return std::nullopt;
    rotation->use(VQBaseAppInfoNetworkMusicBrainzHosts(process));
    return ask(process, question, *rotation);
}

} // namespace lorimel
