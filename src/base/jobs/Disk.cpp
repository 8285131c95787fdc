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
constexpr std::chrono::milliseconds shortestWait(1);
constexpr int songsOfTrial = 8;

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
    const auto type = std::uint32_t(system.f_type);
    return std::ranges::find(networks, type) != std::end(networks) ||
           (type == FUSE_SUPER_MAGIC && major(device) == 0);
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
    if (isNetwork(path, device)) return Disk::Network;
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
    : m_processors(QThread::idealThreadCount()),
      m_slowness(kind == Network   ? slowest
                 : kind == Unknown ? slow
                                   : 0),
      m_hasArm(kind == Unknown ? Untested : No),
      m_most(most()) {}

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
    std::unique_lock lock(*mutex);
    Known& known = (*disks)[device];
    // After a while another disk may have the number.
    const bool isOld = known.disk.use_count() == 1 && now - known.asked > std::chrono::minutes(1);
    known.asked = now;
    if (known.disk && !isOld) return known.disk;
    lock.unlock(); // a disk that does not answer holds up no other
    const auto found = std::make_shared<Disk>(kindOf(path, device));
    lock.lock();
    if (!known.disk || isOld) known.disk = found;
    return known.disk;
}

bool Disk::isOnNetwork(const std::string& path) {
    struct stat status = {};
    return stat(path.c_str(), &status) == 0 && isNetwork(path, status.st_dev);
}

bool Disk::isSlow() const {
    return m_slowness >= slow;
}

int Disk::most() const {
    if (!isSlow()) return m_processors;
    if (m_hasArm == Untested) return m_trials[0].songs[0] < songsOfTrial ? 1 : 2;
    return m_hasArm == Yes ? 1 : readersOfNetwork;
}

void Disk::learn(const Reader& reader, microseconds waited, long requests) {
    if (m_hasArm == Yes && --m_songsToTrial == 0) {
        m_hasArm = Untested;
        m_trials = {};
        m_signs = {};
    }
    const bool hasWaited = requests > 0 && waited >= shortestWait;
    m_slowness = std::clamp(m_slowness.load() + (hasWaited ? 1 : -1), 0, slowest);
    if (!hasWaited || m_hasArm != Untested || reader.m_together == 0 || !reader.m_isSlow) return;
    Trial& trial = m_trials[std::size_t(reader.m_together - 1)];
    const bool isFirst = trial.songs == std::array<int, 2>(); // for which the disk may have been woken
    const bool isFolder = requests == 1; // to open one takes an arm longer than to read on in a song
    if (isFolder && trial.requests == 0) return;
    ++trial.songs[std::size_t(reader.m_place)];
    if (isFirst || isFolder) return;
    trial.waited += waited;
    trial.requests += requests;
    if (std::ranges::min(m_trials[1].songs) >= songsOfTrial / 2) compare();
}

void Disk::compare() {
    const auto timeOfRequest = [](const Trial& trial) {
        return double(trial.waited.count()) / double(trial.requests);
    };
    constexpr double muchLonger = 1.4; // they would wait twice as long if one stood in the other's way
    constexpr int enoughSigns = 2;
    const bool hasArm = timeOfRequest(m_trials[1]) > muchLonger * timeOfRequest(m_trials[0]);
    if (++m_signs[hasArm] == enoughSigns) {
        m_hasArm = hasArm ? Yes : No;
        m_songsToTrial = m_songsBetweenTrials;
        m_songsBetweenTrials *= 4;
    }
    m_trials[1] = {};
}

Disk::Reader::Reader(Disk& disk) : m_disk(mayWait() ? &disk : nullptr) {
    begin();
}

Disk::Reader::Reader(const std::string& path)
    : m_found(mayWait() ? Disk::of(path) : nullptr),
      m_disk(m_found && m_found->isSlow() ? m_found.get() : nullptr) {
    begin();
}

void Disk::Reader::begin() {
    if (!m_disk) return;
    isReading = true;
    isReadingSlowly = m_isSlow = m_disk->isSlow();
    if (m_isSlow) takeTurn();
    m_before = threadWork(m_isSlow);
    m_begin = steady_clock::now();
}

void Disk::Reader::takeTurn() {
    std::unique_lock lock(m_disk->m_mutex);
    m_disk->m_hasRoom.wait(lock, [this] { return m_disk->m_reading < m_disk->m_most; });
    const int most = m_disk->m_most;
    if (++m_disk->m_reading == most && most <= int(m_disk->m_places.size())) m_together = most;
    if (const auto place = std::ranges::find(m_disk->m_places, false); place != m_disk->m_places.end()) {
        *place = true;
        m_place = int(place - m_disk->m_places.begin());
    }
}

Disk::Reader::~Reader() {
    if (!m_disk) return;
    const auto passed = std::chrono::duration_cast<microseconds>(steady_clock::now() - m_begin);
    const ThreadWork now = threadWork(m_isSlow);
    // Two of the reads were those of the counters, and a file is also opened.
    const long requests = m_isSlow ? now.reads - m_before.reads - 1 : now.waits - m_before.waits;
    isReading = isReadingSlowly = false;
    const bool hasWaited = requests > 0 && passed - (now.busy - m_before.busy) >= shortestWait;
    if (!m_isSlow && !hasWaited && m_disk->m_slowness == 0) return; // as nearly always
    const std::lock_guard lock(m_disk->m_mutex);
    const int mostBefore = m_disk->m_most;
    m_disk->learn(*this, passed - (now.busy - m_before.busy), requests);
    m_disk->m_reading -= m_isSlow;
    if (m_place >= 0) m_disk->m_places[std::size_t(m_place)] = false;
    m_disk->m_most = m_disk->most();
    if (m_disk->m_most > mostBefore)
        m_disk->m_hasRoom.notify_all();
    else
        m_disk->m_hasRoom.notify_one();
}

bool Disk::Reader::isSlow() {
    return isReadingSlowly;
}

} // namespace lorimel
