#pragma once

#include <algorithm>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "files/DiskCache.h"

namespace lorimel {

// Results that took long to get: the latest in memory, all on the disk. Made when it is first used, shared by
// the whole program and never destroyed:
//
//   Cache& albums() {
//       static auto* const cache = new Cache("folder name");
//       return *cache;
//   }
//   const LibraryCache cache([] { albums().clear(); });
//
// A `Result` that is made without arguments is empty. It can be copied, and has
//
//   std::string serialize() const;                               // empty when that is impossible
//   static std::optional<Result> deserialize(std::string_view);
template <typename Result>
class ObjectCache {
  public:
    static constexpr std::uint32_t threeDays = 259'200;

    explicit ObjectCache(std::string_view name, std::uint32_t maximumAge = threeDays,
                         std::size_t capacity = 128)
        : m_disk(name, maximumAge), m_capacity(capacity) {}

    // The target is empty when nothing is found.
    bool load(Result& target, const std::string& key, bool takesStale = false) {
        target = {};
        if (key.empty()) return false;
        if (const auto known = find(key, takesStale)) {
            if (*known) target = **known;
            return known->has_value();
        }
        std::string document;
        const VQNetworkDiskCache::Entry found = m_disk.read(key, document);
        std::optional<Result> result;
        if (found != VQNetworkDiskCache::None) result = Result::deserialize(document);
        if (!result) return false;
        const bool isStale = found == VQNetworkDiskCache::Stale;
        remember(*result, key, isStale);
        if (isStale && !takesStale) return false;
        target = std::move(*result);
        return true;
    }

    // True when the result is on the disk. In memory it is in any case.
    bool save(const Result& source, const std::string& key) {
        if (key.empty()) return false;
        remember(source, key);
        const std::string document = source.serialize();
        return !document.empty() && m_disk.write(key, document);
    }

    // Until the program ends.
    void remember(const Result& source, const std::string& key, bool isStale = false) {
        const std::lock_guard lock(m_mutex);
        m_entries.insert_or_assign(key, Entry{source, ++m_uses, isStale});
        trim();
    }

    void clear() {
        {
            const std::lock_guard lock(m_mutex);
            m_entries.clear();
        }
        m_disk.removeFolder();
    }

  private:
    struct Entry {
        Result result;
        std::uint64_t use;
        bool isStale; // until it is saved anew
    };

    // Nothing when the disk has to be asked.
    std::optional<std::optional<Result>> find(const std::string& key, bool takesStale) {
        const std::lock_guard lock(m_mutex);
        const auto found = m_entries.find(key);
        if (found == m_entries.end()) return std::nullopt;
        Entry& entry = found->second;
        if (entry.isStale && !takesStale) return std::optional<Result>();
        entry.use = ++m_uses;
        return std::optional(entry.result);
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

    std::mutex m_mutex; // of what lies in memory; nobody holds it while the disk works
    VQNetworkDiskCache m_disk;
    std::unordered_map<std::string, Entry> m_entries;
    std::size_t m_capacity;
    std::uint64_t m_uses = 0;
};

} // namespace lorimel
