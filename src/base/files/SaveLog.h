#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

#include "files/FileHandle.h"
#include "files/SaveLogEntry.h"

namespace lorimel {

// The log that this process writes, locked as long as it lives. Any thread may add to it.
class SaveLog {
  public:
    // None when the folder does not take it.
    static std::unique_ptr<SaveLog> create(const std::string& folder);

    const std::string& name() const { return m_name; }
    std::int64_t size() const { return m_size; }
    void remove();

    // The place of the entry, as soon as it is on the disk. All that come while the disk is busy are written
    // together. None when there is no room; then the log is as it was.
    std::optional<std::int64_t> add(std::string entry);
    SaveLogContent content();

  private:
    struct Group {
        enum State { Waiting, OnDisk, Failed };
        std::string entries;
        std::int64_t start = 0; // in the log
        std::atomic<State> state = Waiting;
    };
    SaveLog() = default;
    bool write(std::int64_t start, std::string_view entries);

    std::string m_path, m_name;
    VQFileHandle m_file;
    std::atomic<std::int64_t> m_size = 0;

    std::mutex m_mutex;
    std::shared_ptr<Group> m_next = std::make_shared<Group>();

    std::mutex m_disk; // whoever has it writes a group
    std::int64_t m_end = 0, m_room = 0;
};

} // namespace lorimel
