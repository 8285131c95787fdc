/*
 * Opens, locks, inspects, copies and replaces files through the system's own calls. Files to be
 * overwritten are opened without being emptied, since their content may go only once the lock is
 * held. Copying checks source and target first, then moves block after block while it reports
 * progress and watches for a stop. Most failures come back as false, an empty optional or a closed
 * handle.
 */
#include "agreed/Files.h"

#include <fcntl.h>
#include <linux/magic.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statfs.h>
#include <unistd.h>

#include <cerrno>
#include <cstdio>

#include "files/FileAccess.h"
#include "files/FileBytes.h"
#include "files/FileInfo.h"
#include "files/FileStamp.h"
#include "files/SystemFolders.h"
#include "files/SystemPath.h"
#include "jobs/ProcessInterface.h"
#include "text/Characters.h"

namespace lorimel {

// ---- Open files

namespace {

VQFileHandle openToWrite(std::string_view path) {
    // There is no O_TRUNC here, because no lock is held yet. O_CLOEXEC keeps the descriptor from
    // programs that this process starts.
    return VQFileHandle(open(SystemPath(path), O_RDWR | O_CREAT | O_CLOEXEC | O_NONBLOCK, 0666));
}

std::optional<struct stat> statusOf(const VQFileHandle& file) {
    struct stat status;
    if (fstat(file.descriptor(), &status) != 0) return std::nullopt;
    return status;
}

} // namespace

VQFileHandle VQFileOpenLocked(std::string_view path, unsigned timeoutMs, FileContent content) {
    if (content == FileContent::Empty) return VQLockedFileWriter(path, timeoutMs);
    VQFileHandle file = openToWrite(path);
    // The result is ignored on purpose: the file is returned with or without the lock. A shared
    // lock goes together with other shared ones, but not with the exclusive lock of a
    // `VQFileWriter`.
    VQFileLockWait(file.descriptor(), LOCK_SH | LOCK_NB, timeoutMs);
    return file;
}

VQFileWriter::VQFileWriter(std::string_view path) : VQFileHandle(openToWrite(path)) {
    // The lock must come before the truncation, or the content would vanish under whoever holds
    // the file.
    if (!VQFileLockWait(descriptor(), LOCK_EX | LOCK_NB, 0) || ftruncate(descriptor(), 0) != 0) Close();
}

std::optional<std::int64_t> modificationTimeOf(const VQFileHandle& file) {
    const auto status = statusOf(file);
    if (!status) return std::nullopt;
    return status->st_mtime;
}

std::optional<std::int64_t> accessTimeOf(const VQFileHandle& file) {
    const auto status = statusOf(file);
    if (!status) return std::nullopt;
    return status->st_atime;
}

bool setModificationTime(const VQFileHandle& file, std::int64_t seconds) {
    // The first entry is the access time, which stays as it is; the second is the modification
    // time.
    const timespec times[] = {{0, UTIME_OMIT}, {seconds, 0}};
    return futimens(file.descriptor(), times) == 0;
}

// ---- Paths

std::int64_t VQPathGetModificationTime(std::string_view path) {
    constexpr std::int64_t second = 1'000'000'000;
    // The stamp counts nanoseconds, so the division drops the fraction of the second.
    return FileStamp::of(path).writtenAt / second;
}

bool VQRemoveDirectory(std::string_view path) {
    // rmdir removes a folder only when it is empty.
    return rmdir(SystemPath(path)) == 0;
}

bool VQFileRename(std::string_view from, std::string_view to) {
    // An existing file at the target is replaced. The system refuses to rename across file
    // systems.
    return std::rename(SystemPath(from), SystemPath(to)) == 0;
}

bool VQPathIsOnReadOnlyVolume(std::string_view path) {
    constexpr auto udfMagic = 0x15013346; // of DVDs; missing among the system's constants
    struct stat own, root;
    struct statfs volume;
    if (!VQFileSystem::IsOnVolumeKind(path, VQVolumeKindReadOnly)) return false;
    // A path on the same device as "/" does not count, even if the system itself runs from a
    // read-only volume.
    if (stat(SystemPath(path), &own) != 0 || stat("/", &root) != 0 || own.st_dev == root.st_dev) return false;
    if (statfs(SystemPath(path), &volume) != 0) return false;
    return volume.f_type == ISOFS_SUPER_MAGIC || volume.f_type == udfMagic ||
           VQFileSystem::IsOnVolumeKind(path, VQVolumeKindEjectable);
}

// Walks both texts once and returns to the last "*" on a mismatch, letting it cover one character
// more. For "a*bc" and "abbc" the star first covers nothing, "b" fits and "c" fails; then it
// covers the first "b", and the rest fits. Earlier stars need no second try, as the last one can
// take up whatever they could.
bool VQWildcardMatch(std::string_view pattern, std::string_view name) {
    size_t patternAt = 0, nameAt = 0;
    size_t star = pattern.npos, starCovers = 0; // the last "*", and up to where it reaches in the name
    while (nameAt < name.size()) {
        const char wanted = patternAt < pattern.size() ? pattern[patternAt] : '\0';
        // The test of the size keeps the '\0' that stands for the end of the pattern from matching
        // a zero byte in the name.
        if (patternAt < pattern.size() && (wanted == name[nameAt] || wanted == '?')) {
            ++patternAt;
            ++nameAt;
        } else if (wanted == '*') {
            // The star begins by covering nothing; the position after it is tried against the same
            // character.
            star = patternAt++;
            starCovers = nameAt;
        } else if (star != pattern.npos) {
            patternAt = star + 1;
            nameAt = ++starCovers;
        } else {
            return false;
        }
    }
    // The name is used up, so what is left of the pattern may consist of stars only: "a*" matches
    // "a", "a?" does not.
    return pattern.find_first_not_of('*', patternAt) == pattern.npos;
}

bool VQWildcardMatchNoCase(std::string_view pattern, std::string_view name) {
    return VQWildcardMatch(asLowerCase(pattern), asLowerCase(name));
}

// ---- Whole files

std::string VQTempFileCreate() {
    const std::string folder = VQSystemFolders::TemporaryDirectory();
    return folder.empty() ? folder : VQTempFileCreateInFolder(folder);
}

std::string VQMD5HexDigestOfFile(std::string_view path, std::uint32_t chunkSize) {
    VQProcessInterfaceStd nobody;
    return VQMD5HexDigestOfFile(nobody, path, chunkSize);
}

bool VQFileWriteData(std::string_view path, std::string_view bytes) {
    VQFileWriter file(path);
    // A short write counts as failure, but the old content is already gone by then.
    return file.isopen() && file.Write(bytes.data(), bytes.size()) == bytes.size();
}

namespace {

constexpr unsigned lockTimeoutMs = 3000;

// False for a folder, and when the target is the source itself: opening it would empty both.
bool canCopy(const VQFileHandle& source, std::string_view target) {
    struct stat from, to;
    if (fstat(source.descriptor(), &from) != 0 || S_ISDIR(from.st_mode)) return false;
    // Device and inode together identify a file, so links to the source are recognized too. A
    // target that does not exist cannot be the source.
    return stat(SystemPath(target), &to) != 0 || from.st_dev != to.st_dev || from.st_ino != to.st_ino;
}

VQLockedFileWriter openTarget(std::string_view path) {
    VQLockedFileWriter target(path, lockTimeoutMs);
    // A write-protected file gives way to a new one, but not a file that somebody is writing.
    if (!target.isopen() && access(SystemPath(path), W_OK) != 0 && VQFileOperations::RemoveFile(path))
        target.Open(path, lockTimeoutMs);
    return target;
}

// The system's own answer: -1 is an error, 0 the end of the file.
ssize_t readBlock(const VQFileHandle& file, char* block, size_t size) {
    ssize_t count;
    // A signal can interrupt the call before any byte has arrived; that is no error, so the read
    // is repeated.
    do count = read(file.descriptor(), block, size);
    while (count < 0 && errno == EINTR);
    return count;
}

} // namespace

bool VQFileOperations::CopyFile(std::string_view from, std::string_view to) {
    VQProcessInterfaceStd process;
    return CopyFile(process, from, to);
}

bool VQFileOperations::CopyFile(VQProcessInterface& process, std::string_view from, std::string_view to) {
    const VQFileHandle source(from);
    // Must happen before the target is opened, since opening it empties it.
    if (!canCopy(source, to)) return false;
    VQLockedFileWriter target = openTarget(to);
    if (!target.isopen()) return false;

    const double size = double(source.Size());
    double copied = 0;
    char block[0x8000];
    while (!process.isStopRequested()) {
        const ssize_t count = readBlock(source, block, sizeof block);
        if (count < 0) return false;
        if (count == 0) {
            // Set after the last write, because each write changes the modification time. The copy
            // counts as successful even if the time cannot be set.
            if (const auto time = modificationTimeOf(source)) setModificationTime(target, *time);
            return true;
        }
        if (target.Write(block, size_t(count)) < size_t(count)) return false;
        copied += double(count);
        // Of 98304 bytes, the first block of 32768 makes a third. The limit covers a source that
        // grows during the copy and also avoids a division by a size of 0.
        process.setProgress(copied < size ? copied / size : 1);
    }
    // Reached only by a stop; what has been copied so far stays in the target.
    return false;
}

} // namespace lorimel
