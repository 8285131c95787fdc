#include "files/PrivateFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <map>
#include <random>
#include <utility>

#include "files/Directory.h"
#include "files/SaveLogEntry.h"
#include "platform/Clock.h"

namespace lorimel {

namespace {

constexpr char prefix[] = ".lorimel-", filePrefix[] = "lorimel-new";

// Locks do not reach other computers, which may be at work on the same network disk.
std::string prefixOfThisComputer() {
    return prefix + nameOfRunningSystem().substr(0, 8) + '-';
}

// Nobody may write in there who could not replace the files around it anyway. Memory sticks give everything
// one owner and the same permissions.
bool isKeptApart(const VQFileHandle& opened, int around) {
    struct stat made, above;
    if (fstat(opened.descriptor(), &made) != 0 || fstat(around, &above) != 0) return false;
    constexpr mode_t byGroup = 020, byAll = 002;
    const mode_t already = above.st_mode & S_ISVTX ? 0 : above.st_mode;
    return (made.st_uid == geteuid() || already & byAll) &&
           (made.st_mode & (byGroup | byAll) & ~already) == 0;
}

// Closed when somebody else is at work in there, or has just removed it.
VQFileHandle openLocked(int around, const std::string& name) {
    VQFileHandle opened(openat(around, name.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC));
    if (opened.isopen() && ((flock(opened.descriptor(), LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) ||
                            !FileStamp(around, name.c_str()).isOfSameFile(FileStamp(opened))))
        opened.Close();
    return opened;
}

void removeFiles(const VQFileHandle& folder) {
    for (VQDirectoryEnumeratorAll entries(FilePlace::linkTo(folder)); entries.IsOpen(); entries.Next())
        if (entries.EntryName().starts_with(filePrefix))
            unlinkat(folder.descriptor(), entries.EntryName().data(), 0);
}

} // namespace

std::shared_ptr<PrivateFolder> PrivateFolder::beside(const FilePlace& place) {
    static auto* const mutex = new std::mutex; // never held while a disk is asked
    static auto* const all =
        new std::map<std::pair<std::uint64_t, std::uint64_t>, std::weak_ptr<PrivateFolder>>;
    const FileStamp around(place.folder(), "");
    const std::lock_guard lock(*mutex);
    std::erase_if(*all, [](const auto& known) { return known.second.expired(); });
    std::weak_ptr<PrivateFolder>& known = (*all)[{around.device, around.number}];
    std::shared_ptr<PrivateFolder> folder = known.lock();
    if (!folder) known = folder = std::make_shared<PrivateFolder>(place);
    return folder;
}

PrivateFolder::~PrivateFolder() {
    if (m_folder.isopen()) unlinkat(m_place.folder(), m_name.c_str(), AT_REMOVEDIR);
}

void PrivateFolder::make() {
    constexpr int mostPrograms = 16; // at work there
    const std::lock_guard lock(m_mutex);
    if (m_folder.isopen()) return;
    const int around = m_place.folder();
    for (int number = 1; number <= mostPrograms; ++number) {
        m_name = prefixOfThisComputer() + std::to_string(number);
        const bool isNew = mkdirat(around, m_name.c_str(), 0700) == 0;
        if (!isNew && errno != EEXIST) throw FileError::ofSystem();
        VQFileHandle opened = openLocked(around, m_name);
        if (!opened.isopen()) continue;
        if (isKeptApart(opened, around)) {
            if (!isNew) removeFiles(opened);
            m_folder = std::move(opened);
            return;
        }
        if (isNew) unlinkat(around, m_name.c_str(), AT_REMOVEDIR);
    }
    throw FileError("The folder cannot keep the file apart.");
}

std::string PrivateFolder::newName() {
    make();
    static std::atomic<std::uint64_t> next = std::uint64_t(std::random_device()()) << 32;
    return filePrefix + std::to_string(++next); // never that of another program
}

bool PrivateFolder::isNameOf(std::string_view name) {
    return name.starts_with(prefix);
}

void PrivateFolder::removeLeftover(const std::string& path) try {
    constexpr std::int64_t longestSave = 24 * 3600; // seconds, of another computer
    const FilePlace place(FilePlace::resolve(path));
    const VQFileHandle opened = openLocked(place.folder(), place.name());
    if (!opened.isopen() || !isKeptApart(opened, place.folder())) return;
    const std::int64_t age = Clock::now().toSecsSinceEpoch() - FileStamp(opened).writtenAt / 1'000'000'000;
    if (!place.name().starts_with(prefixOfThisComputer()) && age < longestSave) return;
    removeFiles(opened);
    unlinkat(place.folder(), place.name().c_str(), AT_REMOVEDIR);
} catch (const FileError&) { // the folder around it is gone
}

} // namespace lorimel
