#pragma once

#include <string>
#include <utility>

#include "files/ObjectCache.h"
#include "net/RequestRun.h"

namespace lorimel {

// The results of one service.
template <typename Result>
using VQTagLibNetworkObjectCacheT = ObjectCache<Result>;

// Binds the result of one lookup to its place in a store.
template <typename Result>
class VQTagLibNetworkCacheInterfaceObjectT : public VQTagLibNetworkCacheInterface {
  public:
    VQTagLibNetworkCacheInterfaceObjectT(Result& target, VQTagLibNetworkObjectCacheT<Result>& store,
                                         std::string key)
        : m_target(target), m_store(store), m_key(std::move(key)) {}
    bool load(int flags) override { return m_store.load(m_target, m_key, flags == NetworkRequest_Cache); }
    bool save() override { return m_store.save(m_target, m_key); }

  private:
    Result& m_target;
    VQTagLibNetworkObjectCacheT<Result>& m_store;
    std::string m_key;
};

} // namespace lorimel
