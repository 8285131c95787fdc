/*
 * Gives a file new contents by way of a second, finished file. writeFileAtOnce lets a callback
 * fill a temporary file, then renames it to a path that does not exist yet or hands it to
 * replaceFile. That one prefers a rename, which needs a target with a single name whose owner and
 * mode the new file could take over. Otherwise, or when the rename fails, replaceBytes copies the
 * contents into the target itself and keeps a copy of the old bytes to go back to.
 */
#include "tags/FileReplace.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <vector>

#include "core/FileHandle.h"
#include "core/FileInfo.h"
#include "core/FileOperations.h"
#include "core/Path.h"
#include "core/SystemFolders.h"

namespace {

// What the file system keeps beside the bytes, access lists among it.
void copyAttributes(int from, int to) {
    // Without a buffer the call tells the length needed; -1 for an error becomes an empty list.
    std::vector<char> names(std::max<ssize_t>(0, flistxattr(from, nullptr, 0)));
    const ssize_t length = flistxattr(from, names.data(), names.size());
    // The names lie one after another, each ended by a zero byte, hence the step of length plus
    // one.
    for (const char* name = names.data(); length > 0 && name < names.data() + length;
         name += std::char_traits<char>::length(name) + 1) {
        std::vector<char> value(std::max<ssize_t>(0, fgetxattr(from, name, nullptr, 0)));
        const ssize_t size = fgetxattr(from, name, value.data(), value.size());
        // A refused attribute is passed over and does not stop the replacement.
        if (size >= 0) fsetxattr(to, name, value.data(), size, 0);
    }
}

// The mode comes last, since a change of owner can clear the set-user-ID bits and a copied access
// list can alter the permissions.
bool takeOverOwner(const VQFileHandle& target, const VQFileHandle& newFile) {
    struct stat status, newStatus;
    if (fstat(target.descriptor(), &status) != 0 || fstat(newFile.descriptor(), &newStatus) != 0)
        return false;
    // An ordinary user may not give files away, so fchown is left out when nothing differs.
    if ((status.st_uid != newStatus.st_uid || status.st_gid != newStatus.st_gid) &&
        fchown(newFile.descriptor(), status.st_uid, status.st_gid) != 0)
        return false;
    copyAttributes(target.descriptor(), newFile.descriptor());
    return fchmod(newFile.descriptor(), status.st_mode & 07777) == 0;
}

// A rename would part a target from its other hard links, which would go on showing the old bytes.
bool hasOneName(const VQFileHandle& file) {
    struct stat status;
    return fstat(file.descriptor(), &status) == 0 && status.st_nlink == 1;
}

// Not a folder, a device or a pipe.
bool isWritableFile(const std::string& path) {
    // O_NONBLOCK keeps the open from waiting at a pipe that nobody reads. Nothing is truncated
    // here.
    const VQFileHandle file(open(path.c_str(), O_WRONLY | O_NONBLOCK | O_CLOEXEC));
    struct stat status;
    return file.isopen() && fstat(file.descriptor(), &status) == 0 && S_ISREG(status.st_mode);
}

// The target exists at every moment where the file system knows hard links.
bool replaceByName(const std::string& target, const std::string& newFile, const std::string& keepOldAs) {
    // The link gives the old file a second name, so the rename over the target takes only the
    // first one away. It fails when `keepOldAs` exists.
    if (keepOldAs.empty() || link(target.c_str(), keepOldAs.c_str()) == 0) {
        if (rename(newFile.c_str(), target.c_str()) == 0) return true;
        if (!keepOldAs.empty()) unlink(keepOldAs.c_str());
        return false;
    }
    // Without hard links the old file has to move away first. Here rename would overwrite a file
    // of that name, hence the check before it.
    if (VQFileSystem::PathExists(keepOldAs) || rename(target.c_str(), keepOldAs.c_str()) != 0) return false;
    if (rename(newFile.c_str(), target.c_str()) == 0) return true;
    rename(keepOldAs.c_str(), target.c_str());
    return false;
}

// Overwrites from the start and cuts off a longer tail at the end. 600 KiB go over in blocks of
// 256, 256 and 88 KiB.
bool copyBytes(VQFileHandle& from, VQFileHandle& to) {
    const off_t length = from.Size();
    // Asks for the room first, so that a full disk is known before a byte is changed.
    if (off_t(to.Size()) < length && posix_fallocate(to.descriptor(), 0, length) != 0) return false;
    from.Seek(0);
    to.Seek(0);
    std::vector<char> block(256 * 1024);
    for (off_t rest = length; rest > 0;) {
        const std::size_t count = std::min<off_t>(block.size(), rest);
        if (from.Read(block.data(), count) != count || to.Write(block.data(), count) != count) return false;
        rest -= count;
    }
    return ftruncate(to.descriptor(), length) == 0;
}

// For files that have several names or belong to somebody else, and for folders that take no new file.
bool replaceBytes(const std::string& target, const std::string& newFile, const std::string& keepOldAs) {
    VQFileHandle targetFile(open(target.c_str(), O_RDWR | O_CLOEXEC)), source(newFile);
    if (!targetFile.isopen() || !source.isopen() || VQFileSystem::PathExists(keepOldAs)) return false;

    std::string oldPath = keepOldAs;
    VQFileHandle old;
    // O_EXCL never opens an existing file. Where none can be made, the old bytes go to a temporary
    // file for the time of the copy.
    if (!oldPath.empty()) old.Reset(open(oldPath.c_str(), O_RDWR | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    const bool isKept = old.isopen();
    if (!isKept) {
        oldPath = VQTempFileCreate();
        old.Reset(open(oldPath.c_str(), O_RDWR | O_CLOEXEC));
    }
    // Up to here the target is only read, so giving up needs no repair.
    if (!old.isopen() || !copyBytes(targetFile, old)) {
        unlink(oldPath.c_str());
        return false;
    }
    const bool isReplaced = copyBytes(source, targetFile);
    // After a success the copy stays only if the caller named it. After a failure it goes once its
    // bytes are back in the target, and stays if even that fails, being the only whole copy.
    const bool isOldNeeded = isReplaced ? isKept : !copyBytes(old, targetFile);
    if (isOldNeeded)
        takeOverOwner(targetFile, old);
    else
        unlink(oldPath.c_str());
    return isReplaced;
}

} // namespace

bool replaceFile(const std::string& target, const std::string& newFile, const std::string& keepOldAs) {
    {
        const VQFileHandle targetFile(target), source(newFile);
        if (!targetFile.isopen() || !source.isopen()) return false;
        if (hasOneName(targetFile) && takeOverOwner(targetFile, source) &&
            replaceByName(target, newFile, keepOldAs))
            return true;
    }
    return replaceBytes(target, newFile, keepOldAs);
}

bool writeFileAtOnce(const std::string& path, const std::function<bool(VQFileHandle& file)>& write) {
    std::error_code isNew;
    // Resolving the links makes the new file replace what a link points to, not the link. An
    // error, as for a path that does not exist, counts as a new file.
    const std::string behindLinks = std::filesystem::canonical(path, isNew).string();
    const std::string& target = isNew ? path : behindLinks;
    if (!isNew && !isWritableFile(target)) return false;
    std::string newFile = VQTempFileCreateInFolder(VQPath::GetFolderFromPath(target));
    if (newFile.empty() && !isNew) newFile = VQTempFileCreate(); // the folder takes no new files
    if (newFile.empty()) return false;
    const VQScopedFileRemove remover(newFile);
    {
        VQFileWriter file(newFile);
        // Some network folders tell only at the close whether everything has arrived.
        if (!file.isopen() || !write(file) || close(dup(file.descriptor())) != 0) return false;
    }
    return VQFileSystem::PathExists(target) ? replaceFile(target, newFile) : VQFileRename(newFile, target);
}

bool writeFileAtOnce(const std::string& path, std::string_view bytes, const std::function<bool()>& isWanted) {
    return writeFileAtOnce(path, [&](VQFileHandle& file) {
        // A short write or a refusal gives false, and the target is not touched.
        return file.Write(bytes.data(), bytes.size()) == bytes.size() && (!isWanted || isWanted());
    });
}
