#pragma once

#include <string>
#include <utility>

#include "files/DiskCache.h"
#include "jobs/ProcessInterface.h"
#include "net/HttpRequest.h"
#include "net/Pacing.h"

namespace lorimel {

// A lookup: how it is made once, how often it may be tried, and which queue it stands in. Lives in the frame
// of its caller.
class VQTagLibNetworkRequestInterface {
  public:
    VQTagLibNetworkRequestInterface() = default;
    virtual ~VQTagLibNetworkRequestInterface() = default;
    VQTagLibNetworkRequestInterface(const VQTagLibNetworkRequestInterface&) = delete;
    VQTagLibNetworkRequestInterface& operator=(const VQTagLibNetworkRequestInterface&) = delete;

    // Makes the request and keeps what came back. Attempts count from 0; `retry` asks for another one.
    virtual bool perform(VQProcessInterface& process, int attempt, bool& retry) = 0;

    void setAttempts(int attempts) { m_attempts = attempts; } // 1 to 5
    void setPacing(VQNetworkPacing* pacing) { m_pacing = pacing; }
    void setProgressText(std::string text) { m_progressText = std::move(text); }
    int attempts() const { return m_attempts; }
    VQNetworkPacing* pacing() const { return m_pacing; }
    const std::string& progressText() const { return m_progressText; }

  private:
    int m_attempts = 1;
    VQNetworkPacing* m_pacing = nullptr;
    std::string m_progressText;
};

// Makes one prepared request and hands out the body of the reply. Never asks for another attempt: the
// request repeats itself where that helps, and its reply tells the caller what went wrong.
class VQTagLibNetworkRequestInterfaceGeneric : public VQTagLibNetworkRequestInterface {
  public:
    VQTagLibNetworkRequestInterfaceGeneric(VQTagLibNetworkRequest& request, std::string& output,
                                           VQNetworkPacing& queue)
        : m_request(request), m_output(output) {
        setPacing(&queue);
    }
    bool perform(VQProcessInterface& process, int attempt, bool& retry) override;

  protected:
    // Who has to answer: the host in whose queue the request stands, or another one to which that has led.
    VQNetworkPacing& answeringHost() const;

    VQTagLibNetworkRequest& m_request;
    std::string& m_output;

  private:
    bool isSilent(std::int64_t patienceMs) const; // for longer than it may
    void markOutcome(bool isDone);
};

// 0 means both. With the cache alone old results count, too.
enum NetworkRequestFlags : int { NetworkRequest_Cache = 1, NetworkRequest_Network = 2 };

// Where the result of one lookup is kept.
class VQTagLibNetworkCacheInterface {
  public:
    virtual ~VQTagLibNetworkCacheInterface() = default;
    virtual bool load(int flags) = 0;
    virtual bool save() = 0;
};

// Keeps the bytes of a reply as they are.
class VQTagLibNetworkCacheInterfaceFile : public VQTagLibNetworkCacheInterface {
  public:
    VQTagLibNetworkCacheInterfaceFile(std::string& target, VQNetworkDiskCache& store, std::string key)
        : m_target(target), m_store(store), m_key(std::move(key)) {}
    bool load(int flags) override;
    bool save() override { return m_store.write(m_key, m_target); }

  private:
    std::string& m_target;
    VQNetworkDiskCache& m_store;
    std::string m_key;
};

enum NetworkRequestResult : int {
    NetworkRequest_Failed = 0,
    NetworkRequest_FromCache = 1,
    NetworkRequest_FromNetwork = 2,
};

// Answers from the cache, or makes the lookup and keeps its result. Who asks for the same at the same time
// waits for the first one's result.
NetworkRequestResult VQTagLibNetworkRequestRun(VQProcessInterface& process,
                                               VQTagLibNetworkCacheInterface& binding,
                                               VQTagLibNetworkRequestInterface& request, int flags = 0);

// Makes the lookup, with its attempts and pauses. False after a stop, too.
bool VQTagLibNetworkRequestTry(VQProcessInterface& process, VQTagLibNetworkRequestInterface& request);

} // namespace lorimel
