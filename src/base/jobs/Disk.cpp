/*
 * Limits how many threads read from a slow disk at once and learns from each measured read whether
 * the disk is slow. Disk::of keeps one shared Disk per device number. A Reader takes a turn when
 * it is made, measures how long its thread stood still, and on destruction corrects the score and
 * gives the turn back. The main thread and a thread that is already reading get a Reader that does
 * nothing.
 */
#include "jobs/Disk.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <sys/sysmacros.h>

#include <QThread>
#include <algorithm>
#include <fstream>
#include <map>

#include "platform/MainQueue.h"

namespace lorimel {

namespace {

using std::chrono::microseconds;
using std::chrono::steady_clock;

// The score moves by one per read between 0 and 6 and means slow from 3 on. From 0 it takes three
// waits to become slow, from 6 four quick reads to stop being so.
constexpr int slow = 3, slowest = 6;
constexpr std::chrono::milliseconds shortestWait(
    4); // an arm takes longer to reach a song, and a chip does not

// A second Reader inside the first could wait for the turn its own thread holds, forever on a disk
// with one reader.
thread_local bool isReading = false, isReadingSlowly = false;

bool mayWait() {
    return !isReading && !MainQueue::isMain();
}

// What a program mounts without a disk comes from somewhere else, too.
bool isNetwork(const std::string& path, dev_t device) {
    struct statfs system;
    if (statfs(path.c_str(), &system) != 0) return false;
    constexpr std::uint32_t networks[] = {NFS_SUPER_MAGIC,  SMB_SUPER_MAGIC, SMB2_SUPER_MAGIC,
                                          CIFS_SUPER_MAGIC, AFS_SUPER_MAGIC, CEPH_SUPER_MAGIC,
                                          CODA_SUPER_MAGIC, V9FS_MAGIC};
    // Some of these numbers use the top bit, so the type is compared as 32 bits without a sign.
    const auto type = std::uint32_t(system.f_type);
    return std::ranges::find(networks, type) != std::end(networks) ||
           (type == FUSE_SUPER_MAGIC && major(device) == 0);
}

// A part of a disk has its facts one folder above.
bool isWithoutArm(dev_t device) {
    // For the partition 8:1 the first file is missing. "8:1" is a link to the partition's folder,
    // so ".." leads to that of the whole disk.
    const std::string disk =
        "/sys/dev/block/" + std::to_string(major(device)) + ':' + std::to_string(minor(device));
    for (const char* facts : {"/queue/rotational", "/../queue/rotational"})
        if (std::ifstream file(disk + facts); file) return file.get() == '0';
    // A disk without facts counts as one with an arm, the kind with the lowest limit.
    return false;
}

Disk::Kind kindOf(const std::string& path, dev_t device) {
    if (isNetwork(path, device)) return Disk::Network;
    return isWithoutArm(device) ? Disk::WithoutArm : Disk::WithArm;
}

std::shared_ptr<Disk> slowDiskOf(const std::string& path) {
    // mayWait comes first because Disk::of asks the file system and could hold up the main thread.
    // As a quick disk gives null here, a Reader made from a path does not measure it; one made
    // from a Disk does.
    std::shared_ptr<Disk> disk = mayWait() ? Disk::of(path) : nullptr;
    return disk && disk->isSlow() ? disk : nullptr;
}

// Of this thread, since the computer was started.
microseconds timeWithoutWork() {
    rusage usage;
    getrusage(RUSAGE_THREAD, &usage);
    const auto time = [](const timeval& value) {
        return std::chrono::seconds(value.tv_sec) + microseconds(value.tv_usec);
    };
    // Only the difference of two calls means something: 10 ms passed with 1 ms of computing are 9
    // ms of waiting.
    return std::chrono::duration_cast<microseconds>(steady_clock::now().time_since_epoch()) -
           time(usage.ru_utime) - time(usage.ru_stime);
}

} // namespace

Disk::Disk(Kind kind)
    : m_readersWhenSlow(kind == WithArm ? 1 : 32), m_slowness(kind == WithoutArm ? 0 : slow) {}

std::shared_ptr<Disk> Disk::of(const std::string& path) {
    struct Known {
        std::shared_ptr<Disk> disk;
        steady_clock::time_point asked;
    };
    // Neither object is ever destroyed, so threads still running at exit can use them.
    static auto* const mutex = new std::mutex;
    static auto* const disks = new std::map<dev_t, Known>;

    struct statx status = {};
    // The flag accepts what the system remembers, so a server need not be asked. On failure the
    // zeros remain, and such paths share the entry of device 0.
    statx(AT_FDCWD, path.c_str(), AT_STATX_DONT_SYNC, 0, &status);
    const dev_t device = makedev(status.stx_dev_major, status.stx_dev_minor);
    const auto now = steady_clock::now();
    std::unique_lock lock(*mutex);
    Known& known = (*disks)[device];
    // After a while another disk may have the number.
    const bool isOld = known.disk.use_count() == 1 && now - known.asked > std::chrono::minutes(1);
    known.asked = now;
    if (known.disk && !isOld) return known.disk;
    // `known` stays valid without the lock: a std::map does not move its entries, and none is
    // erased.
    lock.unlock(); // a disk that does not answer holds up no other
    const auto found = std::make_shared<Disk>(kindOf(path, device));
    lock.lock();
    // Another thread may have been quicker. Its disk is kept, so that both count their readers in
    // the same one.
    if (!known.disk || isOld) known.disk = found;
    return known.disk;
}

int Disk::readers() const {
    static const int processors = QThread::idealThreadCount();
    return isSlow() ? m_readersWhenSlow : processors;
}

bool Disk::isSlow() const {
    return m_slowness >= slow;
}

Disk::Reader::Reader(const std::string& path) : Reader(slowDiskOf(path)) {}

Disk::Reader::Reader(std::shared_ptr<Disk> disk) : m_disk(mayWait() ? std::move(disk) : nullptr) {
    if (!m_disk) return;
    isReading = true;
    // The turn is remembered because the score may change during the read, and the destructor must
    // give back just what was taken.
    isReadingSlowly = m_hasTurn = m_disk->isSlow();
    if (m_hasTurn) {
        std::unique_lock lock(m_disk->m_mutex);
        m_disk->m_hasRoom.wait(lock, [this] { return m_disk->m_reading < m_disk->readers(); });
        ++m_disk->m_reading;
    }
    // Taken after the wait for a turn, which would otherwise count as slowness of the disk.
    m_waitedBefore = timeWithoutWork();
}

Disk::Reader::~Reader() {
    if (!m_disk) return;
    isReading = isReadingSlowly = false;
    const bool hasWaited = timeWithoutWork() - m_waitedBefore >= shortestWait;
    // Changed before the waiting threads are woken, since they compare with readers(), which
    // depends on it. When the disk stops being slow, several may go on at once, hence notify_all.
    m_disk->m_slowness = std::clamp(m_disk->m_slowness + (hasWaited ? 1 : -1), 0, slowest);
    if (!m_hasTurn) return;
    const std::lock_guard lock(m_disk->m_mutex);
    --m_disk->m_reading;
    m_disk->m_hasRoom.notify_all();
}

bool Disk::Reader::isSlow() {
    return isReadingSlowly;
}

} // namespace lorimel
