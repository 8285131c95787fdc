#include "songs/TagMemory.h"

#include <algorithm>
#include <condition_variable>
#include <mutex>

namespace lorimel {

namespace {

struct Room {
    std::mutex mutex;
    std::condition_variable grows;
    std::int64_t size = TagMemory::most;
};

Room& room() {
    static auto* const all = new Room;
    return *all;
}

} // namespace

TagMemory::TagMemory(std::int64_t bytes) : m_bytes(std::clamp<std::int64_t>(bytes, 0, most)) {
    std::unique_lock lock(room().mutex);
    room().grows.wait(lock, [this] { return room().size >= m_bytes; });
    room().size -= m_bytes;
}

TagMemory::~TagMemory() {
    const std::lock_guard lock(room().mutex);
    room().size += m_bytes;
    room().grows.notify_all();
}

} // namespace lorimel
