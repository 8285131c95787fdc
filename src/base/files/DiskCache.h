#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

#include "files/Sqlite.h"

namespace lorimel {

// A short name that is the same for keys which only differ in their case and punctuation.
std::string VQCacheKeyToFileName(std::string_view key);

// Bytes under text keys, in a database below the user's caches. Any thread and process may use it at any
// time.
class VQNetworkDiskCache {
  public:
    enum Entry { None = 0, Fresh = 1, Stale = 2 };
    static constexpr std::int64_t usualSize = 64 << 20; // about 200,000 songs, or 300 covers

    // With a maximum age of 0 seconds nothing becomes stale. At the maximum size what was written first makes
    // room.
    VQNetworkDiskCache(std::string_view name, std::uint32_t maximumAge, std::int64_t maximumSize = usualSize);

    bool write(std::string_view key, std::string_view bytes);
    // The bytes come with fresh and stale entries; the time is when they were written, in seconds.
    Entry read(std::string_view key, std::string& bytes, std::int64_t* time = nullptr) const;

    SharedSqlite::Batch batch() { return SharedSqlite::Batch(m_file); }

    // Removes every entry.
    void removeFolder();

    // Caches used to lie among the user's data. A thread removes them if they still do.
    static void removeFormerOnes();

  private:
    std::unique_ptr<Sqlite> open() const;
    void removeAll() const;

    std::string m_name;
    std::uint32_t m_maximumAge;
    std::int64_t m_maximumSize;
    mutable SharedSqlite m_file;
};

} // namespace lorimel
