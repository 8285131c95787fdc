#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>

#include "files/FileHandle.h"
#include "files/FilePlace.h"

namespace lorimel {

// The disks that changed files lie on.
class ChangedDisks {
  public:
    // Best before the change: only then does it learn of everything that fails.
    void add(const FilePlace& place, std::uint64_t device);
    bool contains(std::uint64_t device) const { return m_files.contains(device); }
    // Ends when everything that was written before is on them. Answers which of them have not taken it.
    std::set<std::uint64_t> sync() const;

  private:
    std::map<std::uint64_t, std::shared_ptr<VQFileHandle>> m_files; // one on each disk
};

} // namespace lorimel
