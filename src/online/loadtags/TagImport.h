#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "loadtags/ImportSources.h"
#include "loadtags/LookupServices.h"
#include "songs/Song.h"

namespace lorimel {

// Each picture is looked for once, however many threads ask for it.
class SharedPictures {
  public:
    template <typename Find>
    Picture get(const std::string& key, Find find) {
        const std::shared_ptr<Entry> entry = entryOf(key);
        const std::lock_guard lock(entry->mutex);
        if (!entry->picture) entry->picture = find();
        return *entry->picture;
    }

  private:
    struct Entry {
        std::mutex mutex;
        std::optional<Picture> picture;
    };
    std::shared_ptr<Entry> entryOf(const std::string& key);

    std::mutex m_mutex;
    std::map<std::string, std::shared_ptr<Entry>> m_entries;
};

// What went wrong on the way, each thing once. For several threads.
class ImportFailures {
  public:
    void add(std::string_view text);
    std::vector<std::string> all() const;

  private:
    mutable std::mutex m_mutex;
    std::vector<std::string> m_texts;
};

// What all songs share for which tags are loaded together.
struct TagImport {
    explicit TagImport(unsigned importFlags, LookupServices services = onlineServices());

    const unsigned importFlags;
    const LookupServices services;
    SharedPictures folderPictures, albumCovers;
    ImportFailures failures;
};

// Loads those of the fields that the sources can fill; answers how many have another value now. May run for
// several songs at the same time.
int VQTagLibImportEx(VQProcessInterface& process, TagImport& run, Song& song, const Fields& fields);

} // namespace lorimel
