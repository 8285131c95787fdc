#include "SlowDrive.h"

#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <chrono>
#include <climits>
#include <mutex>
#include <thread>

namespace lorimel {

namespace {

struct Drive {
    std::string folder;
    SlowDrive::Kind kind;
    std::mutex arm;
    std::string fileUnderArm;
};

std::atomic<Drive*> drive = nullptr;

std::string target(const std::string& link) {
    std::array<char, PATH_MAX> path;
    const ssize_t length = readlink(link.c_str(), path.data(), path.size());
    return {path.data(), std::size_t(std::max<ssize_t>(length, 0))};
}

// For a path, or what is open.
void request(int descriptor, const char* path) {
    if (!drive) return;
    if (path && *path == '/') return SlowDrive::request(path);
    if (descriptor >= 0) SlowDrive::request(target("/proc/self/fd/" + std::to_string(descriptor)));
}

} // namespace

SlowDrive::SlowDrive(const std::string& folder, Kind kind) {
    drive = new Drive{folder, kind, {}, {}};
}

SlowDrive::~SlowDrive() {
    delete drive.exchange(nullptr);
}

void SlowDrive::request(const std::string& path) {
    using namespace std::chrono_literals;
    Drive* const asked = drive;
    if (!asked || !path.starts_with(asked->folder)) return;
    if (asked->kind == Network) return std::this_thread::sleep_for(5ms);
    const std::lock_guard lock(asked->arm);
    std::this_thread::sleep_for(asked->fileUnderArm == path ? 300us : 6ms);
    asked->fileUnderArm = path;
}

} // namespace lorimel

// The program calls these in place of those of the system, and these pass the call on.
#define SLOW(Result, name, parameters, folder, path, ...)                                         \
    extern "C" Result slow_##name parameters __asm__(#name);                                      \
    extern "C" Result slow_##name parameters {                                                    \
        static const auto real = reinterpret_cast<Result(*) parameters>(dlsym(RTLD_NEXT, #name)); \
        lorimel::request(folder, path);                                                           \
        return real(__VA_ARGS__);                                                                 \
    }

SLOW(int, open, (const char* path, int flags, mode_t mode), -1, path, path, flags, mode)
SLOW(int, openat, (int folder, const char* path, int flags, mode_t mode), folder, path, folder, path, flags,
     mode)
SLOW(DIR*, opendir, (const char* path), -1, path, path)
SLOW(ssize_t, pread, (int file, void* bytes, size_t count, off_t offset), file, nullptr, file, bytes, count,
     offset)
SLOW(ssize_t, pwrite, (int file, const void* bytes, size_t count, off_t offset), file, nullptr, file, bytes,
     count, offset)
SLOW(ssize_t, write, (int file, const void* bytes, size_t count), file, nullptr, file, bytes, count)
SLOW(int, fdatasync, (int file), file, nullptr, file)
SLOW(int, renameat2, (int from, const char* name, int to, const char* newName, unsigned flags), from, name,
     from, name, to, newName, flags)
SLOW(int, linkat, (int from, const char* name, int to, const char* newName, int flags), from, name, from,
     name, to, newName, flags)
SLOW(int, unlinkat, (int folder, const char* name, int flags), folder, name, folder, name, flags)
