#include "net/RequestRun.h"

#include <algorithm>
#include <cmath>
#include <optional>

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

bool VQTagLibNetworkRequestInterfaceGeneric::perform(VQProcessInterface& process, int, bool&) {
    const std::int64_t patienceMs = pacing()->patienceMs();
    const auto isSilent = [&] { return m_request.silentMs > patienceMs; };
    m_output.clear();
    m_request.cancelTest = [&] { return process.isStopRequested() || isSilent(); };
    m_request.headerSink = [&](std::string_view line) {
        if (isRedirect(line)) pacing()->waitBeforeRedirect(process);
    };
    if (!progressText().empty()) m_request.progressHook = DownloadMessage(process, progressText());
    const bool isDone = VQTagLibNetworkHTTPPerform(m_request);
    m_request.cancelTest = nullptr;
    m_request.headerSink = nullptr;
    m_request.progressHook = nullptr;
    if (isDone) m_output.swap(m_request.body);
    if (!isDone && isSilent()) m_request.errorText = "no answer";
    const bool isWhole = isDone || m_request.responseCode >= 400;
    pacing()->markSilence(m_request.silentMs);
    pacing()->markAnswer(isWhole ? m_request.responseCode : 0, m_request.retryAfter);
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
