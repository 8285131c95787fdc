#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "files/FileHandle.h"
#include "files/FilePlace.h"

namespace lorimel {

// The disks that changed files lie on.
class ChangedDisks {
  public:
    void add(const FilePlace& place, std::uint64_t device);
    // Ends when everything that was written before is on them. False when one of them does not take it.
    bool sync() const;

  private:
    std::map<std::uint64_t, std::shared_ptr<VQFileHandle>> m_files; // one on each disk
};

} // namespace lorimel
