#include "files/WriteWholeFile.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <filesystem>

#include "files/FileReplace.h"

namespace lorimel {

namespace {

bool leadsThroughForeignLink(const std::filesystem::path& path, int linksBefore = 0) {
    constexpr int mostLinks = 40;
    std::filesystem::path whole;
    for (const std::filesystem::path& part : path) {
        whole /= part;
        struct stat status;
        if (lstat(whole.c_str(), &status) != 0 || !S_ISLNK(status.st_mode)) continue;
        if (status.st_uid != geteuid() && status.st_uid != 0) return true;
        std::error_code error;
        const std::filesystem::path target = std::filesystem::read_symlink(whole, error);
        if (linksBefore < mostLinks && leadsThroughForeignLink(whole.parent_path() / target, linksBefore + 1))
            return true;
    }
    return false;
}

} // namespace

bool writeWholeFile(const std::string& path, const std::function<bool(VQFileHandle& file)>& write) {
    if (leadsThroughForeignLink(path))
        throw FileError("A link that another user has made leads to the file.");
    const FilePlace place(FilePlace::resolve(path));
    const bool isNew = place.stamp() == FileStamp();
    VQFileHandle old;
    if (!isNew) old = place.open(O_RDWR);
    if (!isNew && !old.isopen()) throw FileError::ofSystem();
    constexpr unsigned readableAndWritable = 0666; // reduced by the creation mask
    FileReplacement replacement(place, isNew ? readableAndWritable : 0600);
    const FileStamp stamp = isNew ? FileStamp() : FileStamp(old);
    if (!write(replacement.file())) return false;
    isNew ? replacement.create() : replacement.replace(old, stamp);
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
