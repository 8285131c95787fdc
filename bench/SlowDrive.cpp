/*
 * Defines functions with the names of system calls, so that the program's file accesses come here
 * first, wait as a slow drive would, and then reach the real function. The wrappers turn a
 * descriptor or path into a place and pass it to SlowDrive::request, which sleeps if it lies in
 * the folder. statx and statfs do not wait but alter the answer. All of them share one global
 * pointer, set while a SlowDrive exists, so there can be one at a time.
 */
#include "SlowDrive.h"

#include <dirent.h>
#include <dlfcn.h>
#include <fcntl.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <unistd.h>

#include <array>
#include <atomic>
#include <chrono>
#include <climits>
#include <mutex>
#include <thread>

namespace lorimel {

namespace {

// The folder is compared with the start of a place, so it has to be absolute and written as the
// program writes its paths. The mutex guards `fileUnderArm`.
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
    // readlink writes no terminating zero, so the length sets the end. A failure gives -1 and so
    // an empty text.
    return {path.data(), std::size_t(std::max<ssize_t>(length, 0))};
}

// Of a path, or of what is open.
std::string placeOf(int descriptor, const char* path) {
    if (path && *path == '/') return path;
    return descriptor >= 0 ? target("/proc/self/fd/" + std::to_string(descriptor)) : std::string();
}

void request(int descriptor, const char* path) {
    // Without a drive this skips the lookup in /proc, so other measurements are hardly disturbed.
    if (drive) SlowDrive::request(placeOf(descriptor, path));
}

bool isOnDrive(int descriptor, const char* path) {
    const Drive* const asked = drive;
    return asked && placeOf(descriptor, path).starts_with(asked->folder);
}

} // namespace

SlowDrive::SlowDrive(const std::string& folder, Kind kind) {
    drive = new Drive{folder, kind, {}, {}};
}

SlowDrive::~SlowDrive() {
    // The pointer is cleared before the drive is deleted, so later calls find none. Calls already
    // waiting still use it and must have ended by now.
    delete drive.exchange(nullptr);
}

void SlowDrive::request(const std::string& path) {
    using namespace std::chrono_literals;
    Drive* const asked = drive;
    if (!asked || !path.starts_with(asked->folder)) return;
    // No lock here: ten threads asking together are all served after 5 ms. With an arm, ten
    // different files take about 60 ms.
    if (asked->kind == Network) return std::this_thread::sleep_for(5ms);
    // Held during the sleep, which is what makes requests queue.
    const std::lock_guard lock(asked->arm);
    // Staying with a file is cheap, changing is not: a, a, b, a cost 6 + 0.3 + 6 + 6 = 18.3 ms.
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

// The two arguments after the parameters say where the request goes: a path, a descriptor, or a
// name within a directory. Calls with two names are charged for the first alone. RTLD_NEXT finds
// the definition after this one; an ordinary lookup would come back here and recurse.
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

// It is a disk of its own, and says what it is.
extern "C" int slow_statx(int folder, const char* path, int flags, unsigned mask,
                          struct statx* status) __asm__("statx");
// The shifted device number makes files on the drive look as if they were on another device than
// the rest. Only a successful answer is altered, as a failed one holds nothing to change.
extern "C" int slow_statx(int folder, const char* path, int flags, unsigned mask, struct statx* status) {
    static const auto real =
        reinterpret_cast<int (*)(int, const char*, int, unsigned, struct statx*)>(dlsym(RTLD_NEXT, "statx"));
    const int result = real(folder, path, flags, mask, status);
    if (result == 0 && lorimel::isOnDrive(folder, path)) status->stx_dev_minor += 1'000;
    return result;
}
extern "C" int slow_statfs(const char* path, struct statfs* system) __asm__("statfs");
extern "C" int slow_statfs(const char* path, struct statfs* system) {
    static const auto real =
        reinterpret_cast<int (*)(const char*, struct statfs*)>(dlsym(RTLD_NEXT, "statfs"));
    const int result = real(path, system);
    // Only a network drive changes its type; one with an arm keeps that of the real file system.
    // No descriptor is given, so only absolute paths are recognised.
    if (result == 0 && lorimel::isOnDrive(-1, path) &&
        lorimel::drive.load()->kind == lorimel::SlowDrive::Network)
        system->f_type = NFS_SUPER_MAGIC;
    return result;
}
