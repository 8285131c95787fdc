/*
 * Replaces or creates a file by filling a second one and putting it in place when it is complete.
 * placeOf first follows the links to the final folder and name, and the stamp taken there lets
 * later steps notice a change. The two writeFileAtOnce functions go the same way and turn a
 * FileError into false; other exceptions pass through.
 */
#include "files/WriteWholeFile.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <climits>

#include "files/FileRename.h"
#include "files/FileReplace.h"

namespace lorimel {

namespace {

// Links to folders are followed, and so is one in the place of the file, if the user has made it himself.
FilePlace placeOf(std::string path) {
    constexpr int mostLinks = 40;
    for (int links = 0; links < mostLinks; ++links) {
        // Without a slash rfind gives npos, and adding 1 makes it 0: the folder is then ".", the
        // current one.
        const std::size_t nameStart = path.rfind('/') + 1;
        const std::string folder = FilePlace::resolve(path.substr(0, nameStart) + '.') + '/';
        FilePlace place(folder + path.substr(nameStart));
        const VQFileHandle link(
            openat(place.folder(), place.name().c_str(), O_PATH | O_NOFOLLOW | O_CLOEXEC));
        struct stat status;
        if (fstat(link.descriptor(), &status) != 0 || !S_ISLNK(status.st_mode) || status.st_uid != geteuid())
            return place;
        std::array<char, PATH_MAX> target;
        // Owner and target are read through the same descriptor, so they belong to one link even
        // if the name is given to another meanwhile.
        const ssize_t length = readlinkat(link.descriptor(), "", target.data(), target.size());
        path.assign(target.data(), std::size_t(std::max<ssize_t>(length, 0)));
        // A relative target counts from the link's folder: "../b" in /d becomes /d/../b.
        if (!path.starts_with('/')) path.insert(0, folder);
    }
    errno = ELOOP;
    throw FileError::ofSystem();
}

} // namespace

bool writeWholeFile(const std::string& path, const std::function<bool(VQFileHandle& file)>& write) {
    const FilePlace place = placeOf(path);
    const FileStamp old = place.stamp();
    const bool isForeignLink = S_ISLNK(old.mode), isNew = old == FileStamp() || isForeignLink;
    // Replacing a file takes rights in its folder alone, so a write-protected file would be
    // overwritten. Opening it for writing finds that out.
    if (!isNew && !place.open(O_RDWR).isopen() && !isUnknownToFileSystem(errno)) throw FileError::ofSystem();
    constexpr unsigned readableAndWritable = 0666; // reduced by the creation mask
    FileReplacement replacement(place, isNew ? FileReplacement::NewFile : FileReplacement::OfOldFile,
                                isNew ? readableAndWritable : 0600);
    if (!write(replacement.file())) return false;
    if (isForeignLink) {
        if (!replacement.file().Flush()) throw FileError::ofSystem(); // else nothing might be left
        // Something else may have taken the link's place during the writing; a different stamp
        // keeps it from being removed.
        if (place.stamp() == old) unlinkat(place.folder(), place.name().c_str(), 0);
    }
    isNew ? replacement.create() : replacement.replace(old, FileReplacement::DoNotCount);
    return true;
}

bool writeWholeFile(const std::string& path, std::string_view bytes) {
    return writeWholeFile(path, [bytes](VQFileHandle& file) {
        // A short write need not set errno, and an older error would be reported in its place.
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
        // The order matters: isWanted is asked after the bytes are written and before the file
        // takes its place, so a false still leaves the old one.
        return file.Write(bytes.data(), bytes.size()) == bytes.size() && (!isWanted || isWanted());
    });
}

} // namespace lorimel
