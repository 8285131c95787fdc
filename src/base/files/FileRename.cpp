#include "files/FileRename.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>

#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/SystemPath.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

constexpr int longestName = 240; // bytes, with a zero byte; leaves room for a number and an extension
constexpr int mostNumbers = 1024;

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

bool moveToFreeName(int from, const char* name, int to, const char* newName) {
    if (renameat2(from, name, to, newName, RENAME_NOREPLACE) == 0) return true;
    if (!isUnknownToFileSystem(errno)) return false;
    // A disk that has not answered may have done it all the same. Then the new name is the only one that is
    // left, and nobody takes it back.
    const auto isRefused = [] {
        return errno == EACCES || errno == EPERM || errno == EROFS || errno == EBUSY || errno == EEXIST;
    };
    const auto takeBack = [&] {
        const int error = errno;
        if (isRefused()) unlinkat(to, newName, 0);
        errno = error;
        return false;
    };
    // The file system knows no such promise, but a second link never replaces anything either.
    if (linkat(from, name, to, newName, 0) == 0)
        return unlinkat(from, name, 0) == 0 || !isRefused() || takeBack();
    if (errno != EPERM && !isUnknownToFileSystem(errno)) return false;
    // Without links an empty file keeps the name free.
    const VQFileHandle empty(openat(to, newName, O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600));
    return empty.isopen() && (renameat(from, name, to, newName) == 0 || takeBack());
}

FilePlace placeForOld(const FilePlace& place) {
    const std::string name = place.name() + ".bak";
    for (int number = 1;; ++number) {
        FilePlace old(place, number == 1 ? name : name + std::to_string(number));
        // On a network disk a deleted file keeps its name as long as others have it open, and cannot be
        // looked at.
        const bool isFree = !old.stamp().exists() && errno != EINVAL;
        if (isFree || number == mostNumbers) return old;
    }
}

QString comparableName(std::string_view name) {
    return QString::fromUtf8(name).normalized(QString::NormalizationForm_KC).toCaseFolded();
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
    std::string present = place.name();
    const auto moveTo = [&](const std::string& name) {
        return moveToFreeName(folder, present.c_str(), folder, SystemPath(name));
    };
    errno = EEXIST;
    for (int number = 1; number <= mostNumbers && errno == EEXIST; ++number) {
        std::string target = wanted;
        if (number > 1) target.insert(end, ' ' + std::to_string(number));
        const std::string free = target.substr(target.rfind('/') + 1);
        if (free == present) return target;
        // Where letter case does not matter the file itself is in the way of its new name. It steps aside
        // before anybody looks at that: a network disk would remember the look, and refuse the name.
        if (comparableName(free) == comparableName(present)) {
            const std::string aside = placeForOld(place).name();
            if (!moveTo(aside)) break;
            present = aside;
        }
        if (moveTo(free)) return target;
    }
    const FileError error = errno == EEXIST ? FileError("Other files have this name.") : whyNotRenamed();
    if (present != place.name()) moveTo(place.name());
    throw error;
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
