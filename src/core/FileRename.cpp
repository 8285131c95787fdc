#include "core/FileRename.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>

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

} // namespace

VQFileRenameResult VQFileRenameSafely(const std::string& from, const std::string& to) {
    const VQSystemPath source(from), target(to);
    if (renameat2(AT_FDCWD, source, AT_FDCWD, target, RENAME_NOREPLACE) == 0) return VQFileRenameResult::Done;
    if (errno == EEXIST) return taken(source, target);
    if (errno != EINVAL && errno != ENOSYS) return VQFileRenameResult::Failed;

    // The file system knows no such promise, but a second link never replaces anything either.
    if (link(source, target) != 0)
        return errno == EEXIST ? taken(source, target) : VQFileRenameResult::Failed;
    if (unlink(source) == 0) return VQFileRenameResult::Done;
    unlink(target);
    return VQFileRenameResult::Failed;
}

std::string VQFilePathWithName(const std::string& path, const QString& name) {
    return path.substr(0, path.rfind('/') + 1) + limitName(VQTextTrimLineBreaks(name)) +
           VQFileExt::GetLowerExtension(path);
}

std::optional<std::string> VQFileRenameWithName(const std::string& path, const QString& name) {
    if (VQTextTrimLineBreaks(name).isEmpty()) return std::nullopt;
    const std::string wanted = VQFilePathWithName(path, name);
    const std::size_t end = wanted.size() - VQFileExt::GetLowerExtension(path).size();
    for (int number = 1; number <= mostNumbers; ++number) {
        std::string target = wanted;
        if (number > 1) target.insert(end, ' ' + std::to_string(number));
        switch (VQFileRenameSafely(path, target)) {
            case VQFileRenameResult::Done:
                return target;
            case VQFileRenameResult::Failed:
                return std::nullopt;
            case VQFileRenameResult::Taken:
                break;
        }
    }
    return std::nullopt;
}

std::string VQFileNameReplaceUnsafe(std::string_view text) {
    std::string safe(text);
    constexpr std::string_view unsafe = "\\/:|";
    std::ranges::replace_if(
        safe, [&](char c) { return unsafe.find(c) != unsafe.npos; }, ' ');
    return safe;
}
