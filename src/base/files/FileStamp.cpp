/*
 * Takes the state of a file from one statx call and compares its times with the clock.
 * Constructors and of() differ in what they hand to read(), which leaves all fields zero on
 * failure, so mode 0 means no file.
 */
#include "files/FileStamp.h"

#include <fcntl.h>
#include <sys/sysmacros.h>

#include <ctime>

#include "files/FilePlace.h"
#include "files/SystemPath.h"

namespace lorimel {

namespace {

template <typename Time>
std::int64_t nanoseconds(const Time& time) {
    return time.tv_sec * std::int64_t(1'000'000'000) + time.tv_nsec;
}

constexpr std::int64_t second = 1'000'000'000, longestTick = second / 50;

std::int64_t now() {
    timespec time; // of the clock that files get their times from
    clock_gettime(CLOCK_REALTIME_COARSE, &time);
    return nanoseconds(time);
}

} // namespace

FileStamp::FileStamp(const VQFileHandle& file) : FileStamp(file.descriptor(), "") {
    if (!exists()) throw FileError::ofSystem();
}

FileStamp::FileStamp(int folder, const char* name) {
    // With an empty name the descriptor itself is looked at.
    read(folder, name, AT_SYMLINK_NOFOLLOW | (*name ? 0 : AT_EMPTY_PATH));
}

FileStamp FileStamp::of(std::string_view path) {
    FileStamp stamp;
    stamp.read(AT_FDCWD, SystemPath(path), 0);
    return stamp;
}

void FileStamp::read(int folder, const char* name, int flags) {
    struct statx status;
    // The errno of a failed call stays for the caller: placeForOld asks for it.
    if (statx(folder, name, flags, STATX_BASIC_STATS | STATX_BTIME, &status) != 0) return;
    device = makedev(status.stx_dev_major, status.stx_dev_minor);
    number = status.stx_ino;
    if (status.stx_mask & STATX_BTIME) madeAt = nanoseconds(status.stx_btime);
    size = std::int64_t(status.stx_size);
    writtenAt = nanoseconds(status.stx_mtime);
    changedAt = nanoseconds(status.stx_ctime);
    mode = status.stx_mode;
}

// Some disks keep whole seconds, or only every other one. A clock that is not ours may be ahead.
bool FileStamp::isOfThisMoment() const {
    // A change at exactly 10 s gives a step of 2 s: at 11.5 s, ahead is -1.5 s, still this moment.
    // Finer times need ahead from 0 to below 20 ms.
    const std::int64_t step = changedAt % second == 0 ? 2 * second : 1, ahead = changedAt - now();
    return ahead > -step && ahead < longestTick;
}

std::int64_t FileStamp::beforeAllToCome() {
    // The margin keeps this below the time of a file made within the same tick.
    return now() - longestTick;
}

} // namespace lorimel
