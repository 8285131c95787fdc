#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "files/DiskCache.h"
#include "net/RequestRun.h"

namespace lorimel {

// The results of one service: the latest in memory, all on the disk. Made when it is first used, shared by
// the whole program and never destroyed:
//
//   Store& albums() {
//       static auto* const store = new Store("folder name");
//       return *store;
//   }
//   const LibraryCache cache([] { albums().clear(); });
//
// A `Result` that is made without arguments is empty. It can be copied, and has
//
//   std::string serialize() const;                               // empty when that is impossible
//   static std::optional<Result> deserialize(std::string_view);
template <typename Result>
class VQTagLibNetworkObjectCacheT {
  public:
    static constexpr std::uint32_t threeDays = 259'200;

    explicit VQTagLibNetworkObjectCacheT(std::string_view name, std::uint32_t maximumAge = threeDays,
                                         std::size_t capacity = 128)
        : m_disk(name, maximumAge), m_capacity(capacity) {}

    // The target is empty when nothing is found.
    bool load(Result& target, const std::string& key, int flags = 0) {
        target = {};
        if (key.empty()) return false;
        const std::lock_guard lock(m_mutex);
        const auto found = m_entries.find(key);
        Entry* entry = found != m_entries.end() ? &found->second : readFile(key);
        if (!entry || (entry->isStale && flags != NetworkRequest_Cache)) return false;
        entry->use = ++m_uses;
        target = entry->result;
        return true;
    }

    // True when the result is on the disk. In memory it is in any case.
    bool save(const Result& source, const std::string& key) {
        if (key.empty()) return false;
        const std::lock_guard lock(m_mutex);
        m_entries.insert_or_assign(key, Entry{source, ++m_uses, false});
        trim();
        const std::string document = source.serialize();
        return !document.empty() && m_disk.write(key, document);
    }

    void clear() {
        const std::lock_guard lock(m_mutex);
        m_entries.clear();
        m_disk.removeFolder();
    }

  private:
    struct Entry {
        Result result;
        std::uint64_t use;
        bool isStale; // until it is saved anew
    };

    Entry* readFile(const std::string& key) {
        std::string document;
        const VQNetworkDiskCache::Entry found = m_disk.read(key, document);
        if (found == VQNetworkDiskCache::None) return nullptr;
        std::optional<Result> result = Result::deserialize(document);
        if (!result) return nullptr;
        Entry entry{std::move(*result), ++m_uses, found == VQNetworkDiskCache::Stale};
        m_entries.insert_or_assign(key, std::move(entry));
        trim();
        return &m_entries.at(key);
    }

    // Leaves the half that was used last.
    void trim() {
        if (m_entries.size() <= m_capacity) return;
        std::vector<std::uint64_t> uses;
        for (const auto& [key, entry] : m_entries) uses.push_back(entry.use);
        const auto oldestKept = uses.begin() + (uses.size() - uses.size() / 2);
        std::nth_element(uses.begin(), oldestKept, uses.end());
        std::erase_if(m_entries, [&](const auto& each) { return each.second.use < *oldestKept; });
    }

    std::mutex m_mutex; // held while a file is read or written, too
    VQNetworkDiskCache m_disk;
    std::unordered_map<std::string, Entry> m_entries;
    std::size_t m_capacity;
    std::uint64_t m_uses = 0;
};

// Binds the result of one lookup to its place in a store.
template <typename Result>
class VQTagLibNetworkCacheInterfaceObjectT : public VQTagLibNetworkCacheInterface {
  public:
    VQTagLibNetworkCacheInterfaceObjectT(Result& target, VQTagLibNetworkObjectCacheT<Result>& store,
                                         std::string key)
        : m_target(target), m_store(store), m_key(std::move(key)) {}
    bool load(int flags) override { return m_store.load(m_target, m_key, flags); }
    bool save() override { return m_store.save(m_target, m_key); }

  private:
    Result& m_target;
    VQTagLibNetworkObjectCacheT<Result>& m_store;
    std::string m_key;
};

} // namespace lorimel
