#include "RecordedDisk.h"

#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <mutex>

using namespace lorimel;

namespace {

using Event = RecordedDisk::Event;

std::mutex mutex;
std::vector<Event>* recording = nullptr;
bool failsNextFlush = false;

void record(Event::Kind kind, int file, std::int64_t place = 0, std::string bytes = {}) {
    const std::lock_guard lock(mutex);
    struct stat status;
    if (recording && fstat(file, &status) == 0)
        recording->push_back({kind, status.st_ino, place, std::move(bytes)});
}

} // namespace

// The program calls these instead of those of the system.
extern "C" {

ssize_t pwrite(int file, const void* bytes, size_t count, off_t place) {
    const ssize_t done = syscall(SYS_pwrite64, file, bytes, count, place);
    if (done > 0) record(Event::Write, file, place, {static_cast<const char*>(bytes), size_t(done)});
    return done;
}

int ftruncate(int file, off_t size) noexcept {
    const long result = syscall(SYS_ftruncate, file, size);
    if (result == 0) record(Event::Resize, file, size);
    return int(result);
}

int fdatasync(int file) {
    record(Event::Sync, file);
    return 0;
}

int syncfs(int file) noexcept {
    record(Event::SyncAll, file);
    return 0;
}

int dup(int file) noexcept {
    const std::lock_guard lock(mutex);
    if (!std::exchange(failsNextFlush, false)) return int(syscall(SYS_dup, file));
    errno = ENOSPC;
    return -1;
}
}

namespace lorimel {

RecordedDisk::RecordedDisk(const std::function<void()>& work) {
    const auto set = [](std::vector<Event>* events) {
        const std::lock_guard lock(mutex);
        recording = events;
    };
    set(&m_events);
    work();
    set(nullptr);
}

void RecordedDisk::failNextFlush() {
    const std::lock_guard lock(mutex);
    failsNextFlush = true;
}

std::string RecordedDisk::fileAfter(std::size_t count, ino_t file, std::string before,
                                    std::mt19937* chance) const {
    constexpr std::int64_t blockSize = 512;
    std::size_t confirmed = 0;
    for (std::size_t i = 0; i < count; ++i)
        if (m_events[i].kind == Event::SyncAll ||
            (m_events[i].kind == Event::Sync && m_events[i].file == file))
            confirmed = i;
    std::string content = std::move(before);
    for (std::size_t i = 0; i < count; ++i) {
        const Event& event = m_events[i];
        const auto arrives = [&] { return i < confirmed || !chance || (*chance)() % 2 == 0; };
        if (event.file != file) continue;
        if (event.kind == Event::Resize && arrives()) content.resize(std::size_t(event.place));
        if (event.kind != Event::Write) continue;
        const std::int64_t end = event.place + std::int64_t(event.bytes.size());
        for (std::int64_t start = event.place; start < end;) {
            const std::int64_t next = std::min(end, (start / blockSize + 1) * blockSize);
            if (arrives()) {
                content.resize(std::max(content.size(), std::size_t(next)));
                std::copy_n(event.bytes.begin() + (start - event.place), next - start,
                            content.begin() + start);
            }
            start = next;
        }
    }
    return content;
}

} // namespace lorimel
