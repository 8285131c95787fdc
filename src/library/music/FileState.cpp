/*
 * Reads the identity, size and change times of a file with statx, so that two readings can be
 * compared to tell whether it changed in between.
 */
#include "music/FileState.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/sysmacros.h>

#include <chrono>

#include "files/SystemPath.h"

namespace lorimel {

FileState FileState::of(const std::string& path) {
    struct statx status;
    // On failure all fields stay 0, which exists() reads as no file.
    if (statx(AT_FDCWD, SystemPath(path), 0, STATX_BASIC_STATS | STATX_BTIME, &status) != 0) return {};
    const auto nanoseconds = [](const statx_timestamp& time) {
        return time.tv_sec * 1'000'000'000 + time.tv_nsec;
    };
    return {makedev(status.stx_dev_major, status.stx_dev_minor), status.stx_ino, qint64(status.stx_size),
            nanoseconds(status.stx_ctime), status.stx_mask & STATX_BTIME ? nanoseconds(status.stx_btime) : 0};
}

bool FileState::isSettled() const {
    using namespace std::chrono;
    constexpr qint64 coarsestStep = 50'000'000; // ns, of the times that a file system notes
    // A change 30 ms ago is not settled yet, one 80 ms ago is.
    return changed <
           duration_cast<nanoseconds>(system_clock::now().time_since_epoch()).count() - coarsestStep;
}

} // namespace lorimel
