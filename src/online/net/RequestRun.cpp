#include "net/RequestRun.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

namespace lorimel {

namespace {

// Shows how much of a download of known size has come.
class DownloadMessage {
  public:
    DownloadMessage(VQProcessInterface& process, const std::string& text)
        : m_process(process), m_text(text) {}

    void operator()(double received, double expected) {
        if (received < 1 || expected < 1 || received >= expected) return;
        const double percent = 100 * received / expected;
        if (std::abs(percent - m_shown) < 0.3) return;
        m_shown = percent;
        m_process.messageFormat(Message_Main, "%s: %.1f%%", m_text.c_str(), percent);
    }

  private:
    VQProcessInterface& m_process;
    const std::string& m_text;
    double m_shown = -1;
};

} // namespace

VQNetworkPacing& VQTagLibNetworkRequestInterfaceGeneric::answeringHost() const {
    VQNetworkPacing& host = VQNetworkPacing::ofHost(m_request.effectiveURL);
    return &host == &VQNetworkPacing::ofHost(m_request.url) ? *pacing() : host;
}

bool VQTagLibNetworkRequestInterfaceGeneric::isSilent(std::int64_t patienceMs) const {
    const VQNetworkPacing& host = answeringHost();
    if (&host == pacing()) return m_request.silentMs > patienceMs;
    // One silent host leaves time for the others behind the same service.
    constexpr std::int64_t shortestMs = VQNetworkPacing::shortestPatienceMs;
    const std::int64_t shareMs = std::clamp(patienceMs - shortestMs, shortestMs, host.patienceMs());
    return host.isLeftAlone() || m_request.silentMs > shareMs;
}

void VQTagLibNetworkRequestInterfaceGeneric::markOutcome(bool isDone) {
    VQNetworkPacing& host = answeringHost();
    const bool isWhole = isDone || m_request.responseCode >= 400;
    host.markAnswer(isWhole ? m_request.responseCode : 0, m_request.retryAfter);
    // A redirect to another host is an answer, and who is busy there is waited for here.
    constexpr long redirect = 302;
    if (&host != pacing())
        pacing()->markAnswer(std::max(redirect, m_request.responseCode),
                             host.isLeftAlone() ? 0 : m_request.retryAfter);
    // All that a service leads to may be silent, and to be led there takes time, too.
    constexpr std::int64_t wayMs = 2'000;
    const std::int64_t silentMs = std::max(m_request.silentMs, host.isLeftAlone() ? wayMs : 0);
    for (VQNetworkPacing* each : std::set{pacing(), &host})
        isDone ? each->endSilence() : each->markSilence(silentMs);
}

bool VQTagLibNetworkRequestInterfaceGeneric::perform(VQProcessInterface& process, int, bool&) {
    const std::int64_t patienceMs = pacing()->patienceMs();
    m_output.clear();
    m_request.cancelTest = [&] { return process.isStopRequested() || isSilent(patienceMs); };
    m_request.headerSink = [&](std::string_view line) {
        if (isRedirect(line)) pacing()->waitBeforeRedirect(process);
    };
    if (!progressText().empty()) m_request.progressHook = DownloadMessage(process, progressText());
    const bool isDone = VQTagLibNetworkHTTPPerform(m_request);
    m_request.cancelTest = nullptr;
    m_request.headerSink = nullptr;
    m_request.progressHook = nullptr;
    if (isDone) m_output.swap(m_request.body);
    if (!isDone && isSilent(patienceMs)) {
        m_request.errorText = "no answer";
        m_request.responseCode = 0;
        answeringHost().leaveAlone();
    }
    markOutcome(isDone);
    return isDone;
}

bool VQTagLibNetworkCacheInterfaceFile::load(int flags) {
    const VQNetworkDiskCache::Entry found = m_store.read(m_key, m_target);
    if (found == VQNetworkDiskCache::Fresh) return true;
    if (found == VQNetworkDiskCache::Stale && flags == NetworkRequest_Cache) return true;
    m_target.clear();
    return false;
}

NetworkRequestResult VQTagLibNetworkRequestRun(VQProcessInterface& process,
                                               VQTagLibNetworkCacheInterface& binding,
                                               VQTagLibNetworkRequestInterface& request, int flags) {
    if (flags == 0) flags = NetworkRequest_Cache | NetworkRequest_Network;
    const bool usesCache = flags & NetworkRequest_Cache;
    if (usesCache && binding.load(flags)) return NetworkRequest_FromCache;
    if (!(flags & NetworkRequest_Network)) return NetworkRequest_Failed;

    std::optional<VQNetworkPacing::Turn> turn;
    if (request.pacing()) {
        turn.emplace(*request.pacing(), process);
        if (!*turn) return NetworkRequest_Failed;
        // Who had the turn before may have asked for the same.
        if (usesCache && binding.load(flags)) return NetworkRequest_FromCache;
    }
    if (!VQTagLibNetworkRequestTry(process, request)) return NetworkRequest_Failed;
    binding.save();
    return NetworkRequest_FromNetwork;
}

bool VQTagLibNetworkRequestTry(VQProcessInterface& process, VQTagLibNetworkRequestInterface& request) {
    VQNetworkPacing* const pacing = request.pacing();
    const int attempts = std::clamp(request.attempts(), 1, 5);
    for (int attempt = 0; attempt < attempts; ++attempt) {
        if (process.isStopRequested()) return false;
        if (!request.progressText().empty()) process.setMessage(request.progressText(), Message_Main);
        std::optional<VQNetworkPacing::Turn> turn;
        if (pacing) {
            turn.emplace(*pacing, process);
            if (!*turn || !pacing->wait(process)) return false;
        }
        bool retry = false;
        const bool isDone = request.perform(process, attempt, retry);
        if (pacing) pacing->markRequest();
        turn.reset();
        if (isDone) return !process.isStopRequested();
        const std::string name = pacing ? pacing->name() : "an answer";
        if (!retry || attempt + 1 == attempts || !VQNetworkRetryWait(process, name, attempt)) return false;
    }
    return false;
}

} // namespace lorimel
