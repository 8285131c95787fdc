#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// Bytes under text keys, each in a file of its own below the caches of the program. Several threads may read
// and write at once; an entry that is just being written is none.
class VQNetworkDiskCache {
  public:
    enum Entry { None = 0, Fresh = 1, Stale = 2 };

    // With a maximum age of 0 seconds nothing becomes stale.
    VQNetworkDiskCache(std::string_view name, std::uint32_t maximumAge);

    bool write(std::string_view key, std::string_view bytes);
    // The bytes come with fresh and stale entries; the time is when they were written, in seconds.
    Entry read(std::string_view key, std::string& bytes, std::int64_t* time = nullptr) const;

    // Removes every entry.
    void removeFolder();

  private:
    std::string m_folder;
    std::uint32_t m_maximumAge;
};
