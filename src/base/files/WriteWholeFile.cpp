#include "files/WriteWholeFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>

#include "files/FileReplace.h"

namespace lorimel {

namespace {

VQFileHandle openPart(int folder, const std::string& name) {
    return VQFileHandle(openat(folder, name.c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
}

std::string targetOf(const VQFileHandle& link) {
    std::array<char, PATH_MAX> target;
    const ssize_t length = readlinkat(link.descriptor(), "", target.data(), target.size());
    if (length <= 0) throw FileError::ofSystem();
    return {target.data(), std::size_t(length)};
}

// Goes from folder to folder and looks at each link that it is about to follow: nobody can exchange anything
// between a look at a path and its use.
FilePlace placeWithoutForeignLinks(std::string path) {
    constexpr int mostLinks = 40;
    VQFileHandle folder = openPart(AT_FDCWD, ".");
    for (int links = 0;;) {
        if (path.starts_with('/')) folder = openPart(AT_FDCWD, "/");
        path.erase(0, path.find_first_not_of('/'));
        const std::size_t end = std::min(path.find('/'), path.size());
        const std::string name = path.substr(0, end);
        const bool isLast = path.find_first_not_of('/', end) == path.npos;
        VQFileHandle part = openPart(folder.descriptor(), name);
        struct stat status = {};
        const bool isThere = part.isopen() && fstat(part.descriptor(), &status) == 0;
        if (!isThere && (!isLast || errno != ENOENT)) throw FileError::ofSystem();
        if (S_ISLNK(status.st_mode)) {
            if (status.st_uid != geteuid() && status.st_uid != 0)
                throw FileError("A link that another user has made leads to the file.");
            errno = ELOOP;
            if (++links > mostLinks) throw FileError::ofSystem();
            path.replace(0, end, targetOf(part));
        } else if (isLast) {
            return {std::move(folder), name};
        } else {
            folder = std::move(part);
            path.erase(0, end);
            path.erase(0, path.find_first_not_of('/'));
        }
    }
}

} // namespace

bool writeWholeFile(const std::string& path, const std::function<bool(VQFileHandle& file)>& write) {
    const FilePlace place = placeWithoutForeignLinks(path);
    const FileStamp old = place.stamp();
    const bool isNew = old == FileStamp();
    if (!isNew && !place.open(O_RDWR).isopen()) throw FileError::ofSystem();
    constexpr unsigned readableAndWritable = 0666; // reduced by the creation mask
    FileReplacement replacement(place, isNew ? readableAndWritable : 0600);
    if (!write(replacement.file())) return false;
    isNew ? replacement.create() : replacement.replace(old, FileReplacement::DoNotCount);
    return true;
}

bool writeWholeFile(const std::string& path, std::string_view bytes) {
    return writeWholeFile(path, [bytes](VQFileHandle& file) {
        errno = EIO;
        if (file.Write(bytes.data(), bytes.size()) != bytes.size()) throw FileError::ofSystem();
        return true;
    });
}

bool writeFileAtOnce(const std::string& path, const std::function<bool(VQFileHandle& file)>& write) try {
    return writeWholeFile(path, write);
} catch (const FileError&) {
    return false;
}

bool writeFileAtOnce(const std::string& path, std::string_view bytes, const std::function<bool()>& isWanted) {
    return writeFileAtOnce(path, [&](VQFileHandle& file) {
        return file.Write(bytes.data(), bytes.size()) == bytes.size() && (!isWanted || isWanted());
    });
}

} // namespace lorimel
