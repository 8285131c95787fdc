#include "jobs/Disk.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <sys/sysmacros.h>
#include <unistd.h>

#include <QThread>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>

#include "platform/MainQueue.h"

namespace lorimel {

namespace {

using std::chrono::microseconds;
using std::chrono::steady_clock;

constexpr int readersOfNetwork = 32;
constexpr int slow = 3, slowest = 6;
constexpr int enoughSongs = 7;

thread_local bool isReading = false, isReadingSlowly = false;

bool mayWait() {
    return !isReading && !MainQueue::isMain();
}

bool isNetwork(const struct statfs& system) {
    constexpr std::uint32_t networks[] = {NFS_SUPER_MAGIC,  SMB_SUPER_MAGIC, SMB2_SUPER_MAGIC,
                                          CIFS_SUPER_MAGIC, AFS_SUPER_MAGIC, CEPH_SUPER_MAGIC,
                                          CODA_SUPER_MAGIC, V9FS_MAGIC};
    return std::ranges::find(networks, std::uint32_t(system.f_type)) != std::end(networks);
}

// A part of a disk has its facts one folder above.
bool isWithoutArm(dev_t device) {
    const std::string disk =
        "/sys/dev/block/" + std::to_string(major(device)) + ':' + std::to_string(minor(device));
    for (const char* facts : {"/queue/rotational", "/../queue/rotational"})
        if (std::ifstream file(disk + facts); file) return file.get() == '0';
    return false;
}

Disk::Kind kindOf(const std::string& path, dev_t device) {
    struct statfs system;
    if (statfs(path.c_str(), &system) == 0 && isNetwork(system)) return Disk::Network;
    return isWithoutArm(device) ? Disk::WithoutArm : Disk::Unknown;
}

// With one call, since the system counts them.
std::string readOnce(const char* path) {
    std::string text(512, '\0');
    const int file = open(path, O_RDONLY | O_CLOEXEC);
    const ssize_t size = file < 0 ? 0 : read(file, text.data(), text.size());
    if (file >= 0) close(file);
    text.resize(std::size_t(std::max<ssize_t>(size, 0)));
    return text;
}

// Where other programs need the processors as well, a thread also waits for one of them. To tell that apart
// is worth its time on slow disks only.
ThreadWork threadWork(bool isExact) {
    const auto time = [](const timeval& value) {
        return std::chrono::seconds(value.tv_sec) + microseconds(value.tv_usec);
    };
    rusage usage;
    getrusage(RUSAGE_THREAD, &usage);
    ThreadWork work = {time(usage.ru_utime) + time(usage.ru_stime), usage.ru_nvcsw, 0};
    if (!isExact) return work;
    long long worked = 0, queued = 0; // in nanoseconds
    if (std::sscanf(readOnce("/proc/thread-self/schedstat").c_str(), "%lld %lld", &worked, &queued) == 2)
        work.busy = microseconds((worked + queued) / 1'000);
    const std::string counters = readOnce("/proc/thread-self/io");
    constexpr std::string_view name = "syscr: ";
    if (const std::size_t reads = counters.find(name); reads != counters.npos)
        work.reads = std::atol(counters.c_str() + reads + name.size());
    return work;
}

} // namespace

Disk::Disk(Kind kind)
    : m_slowness(kind == Network   ? slowest
                 : kind == Unknown ? slow
                                   : 0),
      m_hasArm(kind == Unknown ? Untested : No) {}

std::shared_ptr<Disk> Disk::of(const std::string& path) {
    struct Known {
        std::shared_ptr<Disk> disk;
        steady_clock::time_point asked;
    };
    static auto* const mutex = new std::mutex;
    static auto* const disks = new std::map<dev_t, Known>;

    struct statx status = {};
    statx(AT_FDCWD, path.c_str(), AT_STATX_DONT_SYNC, 0, &status);
    const dev_t device = makedev(status.stx_dev_major, status.stx_dev_minor);
    const auto now = steady_clock::now();
    const std::lock_guard lock(*mutex);
    Known& known = (*disks)[device];
    // After a while another disk may have the number.
    const bool isOld = known.disk.use_count() == 1 && now - known.asked > std::chrono::minutes(1);
    if (!known.disk || isOld) known.disk = std::make_shared<Disk>(kindOf(path, device));
    known.asked = now;
    return known.disk;
}

int Disk::readers() {
    const std::lock_guard lock(m_mutex);
    return most();
}

bool Disk::isSlow() const {
    return m_slowness >= slow;
}

int Disk::most() const {
    if (!isSlow()) return QThread::idealThreadCount();
    if (m_hasArm == Untested) return m_trials[0].songs < enoughSongs ? 1 : 2;
    return m_hasArm == Yes ? 1 : readersOfNetwork;
}

void Disk::changeReading(int difference) {
    const auto now = steady_clock::now();
    if (m_reading == 2 && most() == 2)
        m_trials[1].time += std::chrono::duration_cast<microseconds>(now - m_changed);
    m_changed = now;
    m_reading += difference;
}

void Disk::learn(std::size_t together, const Read& read) {
    const bool hasWaited = read.requests > 0 && read.waited >= std::chrono::milliseconds(1);
    m_slowness = std::clamp(m_slowness + (hasWaited ? 1 : -1), 0, slowest);
    if (!hasWaited || m_hasArm != Untested || together < 1 || together > m_trials.size()) return;
    Trial& trial = m_trials[together - 1];
    trial.requests += read.requests;
    if (together == 1) trial.time += read.passed;
    if (++trial.songs == 1) trial = {.songs = 1}; // the disk may have slept
    if (m_trials[1].songs >= enoughSongs) compare();
}

void Disk::compare() {
    const auto speed = [](const Trial& trial) { return double(trial.requests) / double(trial.time.count()); };
    constexpr double muchFaster = 1.4; // two would get twice as much if they were not in each other's way
    constexpr int enoughSigns = 2;
    const bool hasArm = speed(m_trials[1]) < muchFaster * speed(m_trials[0]);
    if (++m_signs[hasArm] == enoughSigns) m_hasArm = hasArm ? Yes : No;
    m_trials[1] = {};
}

Disk::Reader::Reader(Disk& disk) : m_disk(mayWait() ? &disk : nullptr) {
    begin();
}

Disk::Reader::Reader(const std::string& path)
    : m_found(mayWait() ? Disk::of(path) : nullptr), m_disk(m_found.get()) {
    begin();
}

void Disk::Reader::begin() {
    if (!m_disk) return;
    std::unique_lock lock(m_disk->m_mutex);
    m_disk->m_hasRoom.wait(lock, [this] { return m_disk->m_reading < m_disk->most(); });
    m_disk->changeReading(1);
    if (m_disk->m_reading == m_disk->most()) m_together = std::size_t(m_disk->m_reading);
    isReading = true;
    isReadingSlowly = m_isSlow = m_disk->isSlow();
    lock.unlock();
    m_before = threadWork(m_isSlow);
    m_begin = steady_clock::now();
}

Disk::Reader::~Reader() {
    if (!m_disk) return;
    const auto passed = std::chrono::duration_cast<microseconds>(steady_clock::now() - m_begin);
    const ThreadWork now = threadWork(m_isSlow);
    // Two of the reads were those of the counters, and a file is also opened.
    const Read read = {.passed = passed,
                       .waited = passed - (now.busy - m_before.busy),
                       .requests = m_isSlow ? now.reads - m_before.reads - 1 : now.waits - m_before.waits};
    isReading = isReadingSlowly = false;
    const std::lock_guard lock(m_disk->m_mutex);
    const int mostBefore = m_disk->most();
    m_disk->changeReading(-1);
    m_disk->learn(m_isSlow ? m_together : 0, read);
    if (m_disk->most() > mostBefore)
        m_disk->m_hasRoom.notify_all();
    else
        m_disk->m_hasRoom.notify_one();
}

bool Disk::Reader::isSlow() {
    return isReadingSlowly;
}

} // namespace lorimel
