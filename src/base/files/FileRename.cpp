#include "files/FileRename.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <mutex>
#include <set>
#include <utility>

#include "files/FileInfo.h"
#include "files/FilePlace.h"
#include "files/Path.h"
#include "files/SystemPath.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

constexpr int longestName = 240; // bytes, with a zero byte; leaves room for a number and an extension
constexpr int mostNumbers = 1024;

// Which disks know which kinds of rename not.
class DisksWithoutFlags {
  public:
    bool contains(int folder, const char* name, unsigned flags) {
        if (m_isEmpty) return false;
        const dev_t device = deviceOf(folder, name);
        const std::lock_guard lock(m_mutex);
        return m_known.contains({device, flags});
    }
    void add(int folder, const char* name, unsigned flags) {
        const dev_t device = deviceOf(folder, name);
        const std::lock_guard lock(m_mutex);
        m_known.emplace(device, flags);
        m_isEmpty = false;
    }

  private:
    static dev_t deviceOf(int folder, const char* name) {
        struct stat status = {};
        fstatat(folder, name, &status, AT_SYMLINK_NOFOLLOW);
        return status.st_dev;
    }

    std::mutex m_mutex; // never held while a disk is asked
    std::set<std::pair<dev_t, unsigned>> m_known;
    std::atomic<bool> m_isEmpty = true;
};

DisksWithoutFlags& disksWithoutFlags() {
    static auto* const disks = new DisksWithoutFlags;
    return *disks;
}

FileError whyNotRenamed() {
    switch (errno) {
        case ENAMETOOLONG:
            return FileError("The name is too long for the disk.");
        case EINVAL:
        case EILSEQ:
            return FileError("The disk does not take the name.");
        default:
            return FileError::ofSystem();
    }
}

} // namespace

bool isUnknownToFileSystem(int error) {
    return error == EINVAL || error == ENOSYS || error == EOPNOTSUPP;
}

bool renameWithFlags(int from, const char* name, int to, const char* newName, unsigned flags) {
    if (!disksWithoutFlags().contains(from, name, flags))
        return renameat2(from, name, to, newName, flags) == 0;
    errno = EINVAL;
    return false;
}

void rememberWithoutFlags(int folder, const char* name, unsigned flags) {
    disksWithoutFlags().add(folder, name, flags);
}

bool moveToFreeName(int from, const char* name, int to, const char* newName) {
    if (renameWithFlags(from, name, to, newName, RENAME_NOREPLACE)) return true;
    if (!isUnknownToFileSystem(errno)) return false;
    const auto takeBack = [&] {
        const int error = errno;
        unlinkat(to, newName, 0);
        errno = error;
        return false;
    };
    // The file system knows no such promise, but a second link never replaces anything either.
    // On a network disk the request may have come twice: then the old name is gone already.
    if (linkat(from, name, to, newName, 0) == 0) {
        rememberWithoutFlags(to, newName, RENAME_NOREPLACE);
        return unlinkat(from, name, 0) == 0 || errno == ENOENT || takeBack();
    }
    if (errno != EPERM && !isUnknownToFileSystem(errno)) return false;
    // Without links an empty file keeps the name free.
    const VQFileHandle empty(openat(to, newName, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    return empty.isopen() && (renameat(from, name, to, newName) == 0 || takeBack());
}

bool isSameEntry(int from, const char* name, int to, const char* newName) {
    struct stat a, b;
    return fstatat(from, name, &a, AT_SYMLINK_NOFOLLOW) == 0 &&
           fstatat(to, newName, &b, AT_SYMLINK_NOFOLLOW) == 0 && a.st_dev == b.st_dev &&
           a.st_ino == b.st_ino && a.st_nlink == 1;
}

// Cuts whole characters off the end until the name fits.
QString possibleFileName(const QString& text) {
    QString name = textInOneLine(trimLineBreaks(text));
    while (name.toUtf8().size() >= longestName) {
        name.truncate(std::min<qsizetype>(longestName, name.size()) - longestName / 20);
        if (!name.isEmpty() && name.back().isHighSurrogate()) name.chop(1);
    }
    return name;
}

std::string filePathWithName(const std::string& path, const QString& name) {
    return path.substr(0, path.rfind('/') + 1) + possibleFileName(name).toStdString() +
           VQFileExt::GetLowerExtension(path);
}

std::string renameFileWithName(const std::string& path, const QString& name) {
    if (trimLineBreaks(name).isEmpty()) throw FileError("A file needs a name.");
    const std::string wanted = filePathWithName(path, name);
    const std::size_t end = wanted.size() - VQFileExt::GetLowerExtension(path).size();
    const FilePlace place(path);
    const int folder = place.folder();
    const char* const present = place.name().c_str();
    for (int number = 1; number <= mostNumbers; ++number) {
        std::string target = wanted;
        if (number > 1) target.insert(end, ' ' + std::to_string(number));
        const SystemPath free(std::string_view(target).substr(target.rfind('/') + 1));
        if (moveToFreeName(folder, present, folder, free)) return target;
        if (errno != EEXIST) throw whyNotRenamed();
        // One of two names that differ only in letter case may become the other.
        if (!isSameEntry(folder, present, folder, free)) continue;
        if (renameat(folder, present, folder, free) == 0) return target;
        throw whyNotRenamed();
    }
    throw FileError("Other files have this name.");
}

std::string VQFileNameReplaceUnsafe(std::string_view text) {
    std::string safe(text);
    constexpr std::string_view unsafe = "\\/:|";
    std::ranges::replace_if(
        safe, [&](char c) { return unsafe.find(c) != unsafe.npos; }, ' ');
    const std::size_t start = std::min(safe.find_first_not_of(" ."), safe.size());
    return safe.find('.') < start ? safe.substr(start) : safe;
}

} // namespace lorimel
