#pragma once

#include <QByteArray>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "loadtags/ImportSources.h"
#include "loadtags/LookupServices.h"

namespace lorimel {

// What is computed once for each key, however many threads ask for it.
class SharedPictures {
  public:
    template <typename Compute>
    QByteArray get(const std::string& key, Compute compute) {
        const std::shared_ptr<Entry> entry = entryOf(key);
        const std::lock_guard lock(entry->mutex);
        if (!entry->picture) entry->picture = compute();
        return *entry->picture;
    }

  private:
    struct Entry {
        std::mutex mutex;
        std::optional<QByteArray> picture;
    };
    std::shared_ptr<Entry> entryOf(const std::string& key);

    std::mutex m_mutex;
    std::map<std::string, std::shared_ptr<Entry>> m_entries;
};

// Loads tags for the songs of one run, for several at a time. The songs of an album share its cover.
class TagImport {
  public:
    TagImport(LookupServices services, unsigned importFlags)
        : m_services(std::move(services)), m_importFlags(importFlags) {}

    struct Song {
        std::string path;
        VQTagDictionary tags;
        bool hasPicture = false;
    };
    struct Found {
        VQTagDictionary tags; // whatever differs from the song's own
        QByteArray picture;   // a file; empty without a new one
    };
    // For those of the identifiers that the sources can fill.
    Found load(VQProcessInterface& process, const Song& song, const std::vector<std::string>& identifiers);

  private:
    class Step;

    const LookupServices m_services;
    const unsigned m_importFlags;
    SharedPictures m_folderPictures, m_albumCovers;
};

} // namespace lorimel
