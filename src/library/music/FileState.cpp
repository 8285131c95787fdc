#include "music/FileState.h"

#include <sys/stat.h>

#include <chrono>

#include "files/SystemPath.h"

namespace lorimel {

FileState FileState::of(const std::string& path) {
    struct stat status;
    if (stat(SystemPath(path), &status) != 0) return {};
    return {status.st_dev, status.st_ino, status.st_size,
            status.st_ctim.tv_sec * 1'000'000'000 + status.st_ctim.tv_nsec};
}

bool FileState::isSettled() const {
    using namespace std::chrono;
    constexpr qint64 coarsestStep = 50'000'000; // ns, of the times that a file system notes
    return changed <
           duration_cast<nanoseconds>(system_clock::now().time_since_epoch()).count() - coarsestStep;
}

std::string FileState::text() const {
    std::string text;
    for (const qint64 part : {qint64(device), qint64(number), size, changed})
        text += std::to_string(part) + ' ';
    return text;
}

} // namespace lorimel
