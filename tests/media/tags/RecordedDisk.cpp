/*
 * Stands between the program and the system: functions with the names of system calls note what
 * happens to files and then pass the call on with syscall(). For each changed file the old content
 * and the list of changes are kept until a flush drops them. Before a step the function given to
 * record() runs, and it may call losePower(), which makes a random mixture of old and new blocks
 * from that list. Other switches imitate a full disk, a failing flush, other kinds of disks and a
 * disk with whole seconds.
 */
#include "RecordedDisk.h"

#include <dlfcn.h>
#include <fcntl.h>
#include <linux/btrfs.h>
#include <linux/fs.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <ctime>
#include <filesystem>
#include <map>
#include <mutex>
#include <vector>

#include "files/FilePlace.h"
#include "files/SystemFolders.h"

using namespace lorimel;

namespace {

// The smallest piece that arrives or is missing as a whole. Writes to a full disk are cut to it,
// too.
constexpr std::int64_t blockSize = 512;

struct Change {
    std::int64_t size;  // of the file afterwards
    std::int64_t place; // of the bytes
    // Empty if only the size was changed.
    std::string bytes;
};

// A file with changes that are not on the disk yet.
struct File {
    std::string before;
    std::vector<Change> changes = {};

    // As it was after so many of the changes.
    std::int64_t sizeAfter(std::size_t count) const {
        return count == 0 ? std::int64_t(before.size()) : changes[count - 1].size;
    }
    // Plays the changes one after the other into a single block. The target needs room for a whole
    // block, even at the end of the file.
    void copyBlock(std::int64_t start, std::size_t count, char* target) const {
        std::fill_n(target, blockSize, '\0');
        const auto copy = [&](const std::string& bytes, std::int64_t place) {
            // The part that both have in common: for the block at 512 and 100 bytes at 1000 this
            // is 1000 to 1024, so 24 bytes go to target + 488.
            const std::int64_t from = std::max(start, place),
                               to = std::min(start + blockSize, place + std::int64_t(bytes.size()));
            if (from < to) std::copy_n(bytes.begin() + (from - place), to - from, target + (from - start));
        };
        copy(before, 0);
        for (std::size_t i = 0; i < count; ++i) {
            copy(changes[i].bytes, changes[i].place);
            // What lies behind the new end becomes zero after each change, so that bytes cut off
            // do not come back when the file grows again. With a size of 600 the block at 512
            // keeps 88 bytes.
            const std::int64_t end = std::clamp(changes[i].size - start, std::int64_t(0), blockSize);
            std::fill(target + end, target + blockSize, '\0');
        }
    }
    // Size and blocks each draw their own moment, from 0 for the old content up to the last
    // change. The result can thus be a file that never existed.
    std::string left(std::mt19937& chance) const {
        const auto moment = [&] { return chance() % (changes.size() + 1); };
        // One block more than needed gives the last, incomplete block room: for 1000 bytes the
        // loop fills 0 to 1023, and the rest is cut off below.
        std::string bytes(std::size_t(sizeAfter(moment()) + blockSize), '\0');
        for (std::int64_t start = 0; start + blockSize <= std::int64_t(bytes.size()); start += blockSize)
            copyBlock(start, moment(), bytes.data() + start);
        bytes.resize(bytes.size() - blockSize);
        return bytes;
    }
};

using FileKey = std::pair<std::uint64_t, std::int64_t>;

std::mutex mutex;
// A file without an entry counts as wholly on the disk.
std::map<FileKey, File> files;
std::function<void()> atEachStep;
// While the function of a step runs, the calls of its thread go to the system without being noted
// and without further steps.
thread_local bool isInStep = false;
bool failsNextFlush = false;
int refusedWrites = 0;
bool isPartTaken = false;
bool isExchanged = false; // by the last change
RecordedDisk::Kind kind = RecordedDisk::Ext4;

std::int64_t clockStart = 0; // of a disk with whole seconds

std::int64_t fastSeconds(const auto& time, std::int64_t& nanoseconds) {
    constexpr std::int64_t second = 1'000'000'000, speed = 400;
    // The right side is complete before anything is stored, so nanoseconds may be the tv_nsec of
    // the same time, as in clock_gettime().
    nanoseconds = ((time.tv_sec - clockStart) * second + time.tv_nsec) * speed;
    return clockStart + std::exchange(nanoseconds, nanoseconds % second) / second;
}

void step() {
    // Has to be asked before the lock: a write from within the function would otherwise wait for
    // the turn that its own thread holds.
    if (!atEachStep || isInStep) return;
    static std::mutex turn; // the journal brings songs to the disk in a thread of its own
    const std::lock_guard lock(turn);
    isInStep = true;
    atEachStep();
    isInStep = false;
}

// The time of birth belongs to the key because a disk can give the number of a deleted file to a
// new one. An empty name means the open file itself.
FileKey keyOf(int folder, const char* name) {
    const FileStamp stamp(folder, name);
    return {stamp.number, stamp.madeAt};
}

std::string contentOf(int file) {
    std::string bytes(std::size_t(FileStamp(file, "").size), '\0');
    // Leaves the position in the file alone. If reading fails, the content is empty.
    bytes.resize(std::size_t(std::max(0L, syscall(SYS_pread64, file, bytes.data(), bytes.size(), 0L))));
    return bytes;
}

bool isInLogs(int folder) {
    static const std::string logs = VQAppSupportFolder("Saving");
    // The raw call, because dup() below would use up a failure that was ordered for the program.
    return FilePlace::pathOf(VQFileHandle(int(syscall(SYS_dup, folder)))) == logs;
}

// Does it and remembers it.
template <typename Call>
long change(int file, std::int64_t place, const void* bytes, std::size_t count, Call call) {
    isExchanged = false;
    const FileStamp stamp(file, "");
    if (!atEachStep || isInStep || !stamp.isOrdinary()) return call(count);
    // Before the mutex is taken, since the function may flush a file, and forget() locks the same
    // mutex.
    step();
    // A change of size has no bytes and is not refused.
    if (refusedWrites > 0 && bytes) {
        --refusedWrites;
        errno = ENOSPC;
        if (std::exchange(isPartTaken, true)) return -1;
        // The first refused write still brings half, rounded down to blocks: of 3000 bytes 1024
        // arrive. Below 1024 bytes nothing is left, and it fails like the later ones.
        count = count / 2 / blockSize * blockSize;
        if (count == 0) return -1;
    }
    const std::lock_guard lock(mutex);
    // Must come before the call, because the first change needs the content from before it.
    File& known = files.try_emplace(keyOf(file, ""), File{contentOf(file)}).first->second;
    const long done = call(count);
    const auto* from = static_cast<const char*>(bytes);
    // Notes just the bytes that the system accepted, and nothing if the call failed.
    if (done >= 0)
        known.changes.push_back({FileStamp(file, "").size, place, from ? std::string(from, done) : ""});
    return done;
}

} // namespace

// The program calls these instead of those of the system.
extern "C" {

ssize_t write(int file, const void* bytes, size_t count) {
    // Asked before the call, which moves the position.
    const off_t place = lseek(file, 0, SEEK_CUR);
    return change(file, place, bytes, count,
                  [=](std::size_t part) { return syscall(SYS_write, file, bytes, part); });
}

ssize_t pwrite(int file, const void* bytes, size_t count, off_t place) {
    return change(file, place, bytes, count,
                  [=](std::size_t part) { return syscall(SYS_pwrite64, file, bytes, part, place); });
}

int ftruncate(int file, off_t size) noexcept {
    return int(change(file, 0, nullptr, 0, [=](std::size_t) { return syscall(SYS_ftruncate, file, size); }));
}

// Nothing is really flushed. The noted changes are dropped, so a later losePower() can no longer
// take them away.
int fdatasync(int file) {
    step();
    RecordedDisk::forget(file);
    return 0;
}

int syncfs(int) noexcept {
    step();
    const std::lock_guard lock(mutex);
    files.clear();
    return 0;
}

// An exchange that is taken back lasts microseconds, in which nobody comes a second time.
int renameat2(int from, const char* name, int to, const char* newName, unsigned flags) noexcept {
    const bool isExchange = flags == RENAME_EXCHANGE;
    // Only an exchange that directly follows another goes without a step. A change() in between
    // sets isExchanged back.
    if (!std::exchange(isExchanged, isExchange) || !isExchange) step();
    errno = EINVAL;
    // Relies on the order of the kinds: Stick and Share refuse. EINVAL is what Linux reports for a
    // flag that the file system does not support.
    if (isExchange && kind >= RecordedDisk::Stick) return -1;
    return int(syscall(SYS_renameat2, from, name, to, newName, flags));
}

// With such a folder only songs are opened, and the log.
int openat(int folder, const char* name, int flags, ...) {
    va_list arguments;
    va_start(arguments, flags);
    const mode_t mode = va_arg(arguments, mode_t);
    va_end(arguments);
    // O_TMPFILE consists of several bits, one of them shared with O_DIRECTORY, so all have to be
    // compared.
    const bool isNameless = (flags & O_TMPFILE) == O_TMPFILE,
               isChange = (flags & O_ACCMODE) == O_RDWR && !(flags & O_CREAT);
    errno = EOPNOTSUPP;
    if (!isInStep && folder != AT_FDCWD && !isInLogs(folder) &&
        ((isNameless && kind >= RecordedDisk::Stick) || (isChange && kind == RecordedDisk::Share)))
        return -1;
    return int(syscall(SYS_openat, folder, name, flags, mode));
}

int fcntl(int file, int command, ...) {
    va_list arguments;
    va_start(arguments, command);
    void* const argument = va_arg(arguments, void*);
    va_end(arguments);
    // Others could open the file just before a lease is taken. Giving it back is no such moment.
    if (command == F_SETLEASE && reinterpret_cast<std::intptr_t>(argument) != F_UNLCK) step();
    return int(syscall(SYS_fcntl, file, command, argument));
}

int ioctl(int file, unsigned long request, ...) noexcept {
    va_list arguments;
    va_start(arguments, request);
    void* const argument = va_arg(arguments, void*);
    va_end(arguments);
    if (kind == RecordedDisk::Btrfs && request == BTRFS_IOC_GET_FEATURES) return 0;
    if (kind != RecordedDisk::Btrfs || request != FICLONE)
        return int(syscall(SYS_ioctl, file, request, argument));
    // Copies instead of sharing blocks, so that it works on any disk. The raw call leaves no entry
    // among the changes.
    const std::string bytes = contentOf(int(reinterpret_cast<std::intptr_t>(argument)));
    return syscall(SYS_pwrite64, file, bytes.data(), bytes.size(), 0L) == long(bytes.size()) ? 0 : -1;
}

int statx(int folder, const char* path, int flags, unsigned mask, struct statx* status) noexcept {
    const int result = int(syscall(SYS_statx, folder, path, flags, mask, status));
    if (clockStart == 0 || result != 0) return result;
    std::int64_t fraction = 0;
    // The time of birth stays as it is, so the times of writing and change are the ones that run
    // fast.
    for (statx_timestamp* time : {&status->stx_mtime, &status->stx_ctime})
        time->tv_sec = fastSeconds(*time, fraction), time->tv_nsec = 0;
    return result;
}

int clock_gettime(clockid_t clock, timespec* time) noexcept {
    const int result = int(syscall(SYS_clock_gettime, clock, time));
    // Has the same speed as the times of the files, so that both can still be compared.
    if (clock == CLOCK_REALTIME_COARSE && clockStart > 0) time->tv_sec = fastSeconds(*time, time->tv_nsec);
    return result;
}

int dup(int file) noexcept {
    const std::lock_guard lock(mutex);
    // An ordered failure counts for one call; the next one works again.
    if (!std::exchange(failsNextFlush, false)) return int(syscall(SYS_dup, file));
    errno = ENOSPC;
    return -1;
}
}

namespace lorimel {

void RecordedDisk::record(std::function<void()> function) {
    files.clear();
    atEachStep = std::move(function);
}

void RecordedDisk::losePower(const std::string& songs, const std::string& logs, std::mt19937& chance) {
    isInStep = true;
    close_range(3, ~0U, 0); // what is open could not be opened again
    for (const std::string& folder : {songs, logs})
        for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
            const auto found = files.find(keyOf(AT_FDCWD, entry.path().c_str()));
            if (!entry.is_regular_file()) continue;
            const int file = open(entry.path().c_str(), O_RDWR);
            std::string bytes = found == files.end() ? contentOf(file) : found->second.left(chance);
            // Cut first, so that nothing remains behind the end if the mixture is shorter.
            syscall(SYS_ftruncate, file, bytes.size());
            syscall(SYS_pwrite64, file, bytes.data(), bytes.size(), 0L);
            close(file);
            if (found != files.end()) files.erase(found); // it may have a second name
        }
    // Skips destructors and exit handlers, which could still write or tidy up after the power is
    // gone.
    _exit(0);
}

void RecordedDisk::fillUp(int writes) {
    // With 3, one write arrives in part and two fail entirely. Zero ends the shortage.
    refusedWrites = writes;
    isPartTaken = false;
}

void RecordedDisk::forget(int file) {
    const std::lock_guard lock(mutex);
    files.erase(keyOf(file, ""));
}

void RecordedDisk::behaveLike(Kind wanted) {
    kind = wanted;
}

void RecordedDisk::keepWholeSeconds(bool keep) {
    // A second back, so that a file written just before still lies after the start.
    clockStart = keep ? std::time(nullptr) - 1 : 0;
}

void RecordedDisk::failNextFlush() {
    const std::lock_guard lock(mutex);
    failsNextFlush = true;
}

} // namespace lorimel
