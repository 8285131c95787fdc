#pragma once

#include <QCache>
#include <cstdint>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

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
        : m_disk(name, maximumAge), m_entries(qsizetype(capacity)) {}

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
        m_entries.insert(key, new Entry{source, isStale});
    }

    SharedSqlite::Batch batch() { return m_disk.batch(); }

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
        bool isStale; // until it is saved anew
    };

    // Nothing when the disk has to be asked.
    std::optional<std::optional<Result>> find(const std::string& key, bool takesStale) {
        const std::lock_guard lock(m_mutex);
        const Entry* const entry = m_entries.object(key);
        if (!entry) return std::nullopt;
        return entry->isStale && !takesStale ? std::optional<Result>() : std::optional(entry->result);
    }

    std::mutex m_mutex; // of what lies in memory; nobody holds it while the disk works
    VQNetworkDiskCache m_disk;
    QCache<std::string, Entry> m_entries;
};

} // namespace lorimel
