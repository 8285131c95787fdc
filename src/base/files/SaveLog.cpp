#include "files/SaveLog.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <algorithm>

#include "files/FileInfo.h"
#include "files/Path.h"
#include "platform/Clock.h"

namespace lorimel {

// Another process that finds it before it is locked takes it for one that was left, and removes it.
std::unique_ptr<SaveLog> SaveLog::create(const std::string& folder) {
    constexpr int mostAttempts = 10;
    std::unique_ptr<SaveLog> log(new SaveLog);
    for (int count = 0; count < mostAttempts; ++count) {
        log->m_name = std::to_string(Clock::now().toMSecsSinceEpoch()) + '-' + std::to_string(getpid()) +
                      '-' + std::to_string(count);
        log->m_path = VQPathJoin::JoinEntry(folder, log->m_name);
        log->m_file.Reset(
            open(log->m_path.c_str(), O_RDWR | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600));
        if (!log->m_file.isopen()) return nullptr;
        if (flock(log->m_file.descriptor(), LOCK_EX | LOCK_NB) != 0 || !VQFileSystem::PathExists(log->m_path))
            continue;
        if (!log->m_file.WriteAt(0, logHead)) break;
        fsync(VQFileHandle(folder).descriptor());
        log->m_size = log->m_end = std::int64_t(logHead.size());
        return log;
    }
    log->remove();
    return nullptr;
}

void SaveLog::remove() {
    unlink(m_path.c_str());
}

// The first of a group writes it when the group before is on the disk. The others wait without a lock, since
// hundreds of them go on at the same moment.
std::optional<std::int64_t> SaveLog::add(std::string entry) {
    std::unique_lock lock(m_mutex);
    const std::shared_ptr<Group> group = m_next;
    const std::int64_t place = std::int64_t(group->entries.size());
    group->entries += entry;
    m_size += std::int64_t(entry.size());
    lock.unlock();
    entry = {}; // a cover is large, and many wait here
    if (place == 0) {
        std::unique_lock turn(m_disk);
        lock.lock();
        m_next = std::make_shared<Group>();
        lock.unlock();
        group->start = m_end;
        const bool isOnDisk = write(m_end, group->entries);
        if (isOnDisk)
            m_end += std::int64_t(group->entries.size());
        else if (ftruncate(m_file.descriptor(), m_end) == 0)
            m_room = m_end;
        group->state = isOnDisk ? Group::OnDisk : Group::Failed;
        turn.unlock(); // the next group need not wait until all have woken up
        group->state.notify_all();
    }
    group->state.wait(Group::Waiting);
    return group->state == Group::OnDisk ? std::optional(group->start + place) : std::nullopt;
}

// The file may grow meanwhile, and shrink to this size when the disk is full.
SaveLogContent SaveLog::content() {
    const std::lock_guard turn(m_disk);
    return SaveLogContent(m_file, m_end);
}

// What lies in a part that was written before reaches the disk in a fraction of the time. An entry of zeros
// is none.
bool SaveLog::write(std::int64_t start, std::string_view entries) {
    constexpr std::int64_t least = 1 << 17, most = 1 << 22;
    const std::int64_t size = std::int64_t(entries.size()), end = start + size,
                       ahead = std::clamp(2 * end, least, most);
    if (end > m_room && size < ahead && m_file.WriteAt(end, std::string(std::size_t(ahead), '\0')))
        m_room = end + ahead;
    return m_file.WriteAt(start, entries) && fdatasync(m_file.descriptor()) == 0;
}

} // namespace lorimel
