#pragma once

#include <sys/types.h>

#include <cstdint>
#include <functional>
#include <random>
#include <string>
#include <vector>

namespace lorimel {

// What this program changes in its files and when that reaches the disk, to play what a power failure leaves.
class RecordedDisk {
  public:
    struct Event {
        enum Kind { Write, Resize, Sync, SyncAll };
        Kind kind;
        ino_t file = 0;
        std::int64_t place = 0; // or the new size
        std::string bytes = {};
    };

    // Of whatever happens in the function, in any thread.
    explicit RecordedDisk(const std::function<void()>& work);
    const std::vector<Event>& events() const { return m_events; }

    // The file as it may lie on the disk when the power fails after so many events. Of what was not confirmed
    // until then, each block can be missing.
    std::string fileAfter(std::size_t count, ino_t file, std::string before, std::mt19937& chance) const {
        return fileAfter(count, file, std::move(before), &chance);
    }
    // The same when only the program is killed: then nothing is missing.
    std::string fileAfterKill(std::size_t count, ino_t file, std::string before) const {
        return fileAfter(count, file, std::move(before), nullptr);
    }

    // The next one reports that the last bytes have not arrived.
    static void failNextFlush();

  private:
    std::string fileAfter(std::size_t count, ino_t file, std::string before, std::mt19937* chance) const;

    std::vector<Event> m_events;
};

} // namespace lorimel
