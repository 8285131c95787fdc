#include "core/FileRename.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>

#include "core/FileReplace.h"
#include "core/Path.h"
#include "core/SystemPath.h"
#include "core/TextLines.h"

namespace {

constexpr int longestName = 240; // bytes, with a zero byte; leaves room for a number and an extension
constexpr int mostNumbers = 1024;

// Cuts whole characters off the end until the name fits.
std::string limitName(QString name) {
    std::string bytes = name.toStdString();
    while (bytes.size() >= longestName) {
        name.truncate(std::min<qsizetype>(longestName, name.size()) - longestName / 20);
        if (!name.isEmpty() && name.back().isHighSurrogate()) name.chop(1);
        bytes = name.toStdString();
    }
    return bytes;
}

// Two names of one file, as on file systems that take no notice of letter case. A second link to it is a file
// of its own.
bool isSameEntry(const char* from, const char* to) {
    struct stat a, b;
    return lstat(from, &a) == 0 && lstat(to, &b) == 0 && a.st_dev == b.st_dev && a.st_ino == b.st_ino &&
           a.st_nlink == 1;
}

VQFileRenameResult taken(const char* from, const char* to) {
    if (!isSameEntry(from, to)) return VQFileRenameResult::Taken;
    return std::rename(from, to) == 0 ? VQFileRenameResult::Done : VQFileRenameResult::Failed;
}

lorimel::FileError whyNotRenamed() {
    switch (errno) {
        case ENAMETOOLONG:
            return lorimel::FileError("The name is too long for the disk.");
        case EINVAL:
        case EILSEQ:
            return lorimel::FileError("The disk does not take the name.");
        default:
            return lorimel::FileError::ofSystem();
    }
}

} // namespace

VQFileRenameResult VQFileRenameSafely(const std::string& from, const std::string& to) {
    const VQSystemPath source(from), target(to);
    if (renameat2(AT_FDCWD, source, AT_FDCWD, target, RENAME_NOREPLACE) == 0) return VQFileRenameResult::Done;
    if (errno == EEXIST) return taken(source, target);
    if (errno != EINVAL && errno != ENOSYS) return VQFileRenameResult::Failed;

    // The file system knows no such promise, but a second link never replaces anything either.
    if (link(source, target) != 0) {
        if (errno == EEXIST) return taken(source, target);
        if (errno == EPERM || errno == EOPNOTSUPP || errno == ENOSYS) errno = EINVAL; // it knows no links
        return VQFileRenameResult::Failed;
    }
    if (unlink(source) == 0) return VQFileRenameResult::Done;
    unlink(target);
    return VQFileRenameResult::Failed;
}

std::string VQFilePathWithName(const std::string& path, const QString& name) {
    return path.substr(0, path.rfind('/') + 1) + limitName(VQTextTrimLineBreaks(name)) +
           VQFileExt::GetLowerExtension(path);
}

std::string VQFileRenameWithName(const std::string& path, const QString& name) {
    using lorimel::FileError;
    if (VQTextTrimLineBreaks(name).isEmpty()) throw FileError("A file needs a name.");
    const std::string wanted = VQFilePathWithName(path, name);
    const std::size_t end = wanted.size() - VQFileExt::GetLowerExtension(path).size();
    for (int number = 1; number <= mostNumbers; ++number) {
        std::string target = wanted;
        if (number > 1) target.insert(end, ' ' + std::to_string(number));
        switch (VQFileRenameSafely(path, target)) {
            case VQFileRenameResult::Done:
                return target;
            case VQFileRenameResult::Failed:
                throw whyNotRenamed();
            case VQFileRenameResult::Taken:
                break;
        }
    }
    throw FileError("Other files have this name.");
}

std::string VQFileNameReplaceUnsafe(std::string_view text) {
    std::string safe(text);
    constexpr std::string_view unsafe = "\\/:|";
    std::ranges::replace_if(
        safe, [&](char c) { return unsafe.find(c) != unsafe.npos; }, ' ');
    return safe;
}
