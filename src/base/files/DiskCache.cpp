/*
 * Keeps bytes with the time of their writing in one SQLite table per cache, in a folder below the
 * user's caches. Both write and read turn the key into a short name first, so similar keys share
 * an entry. The database has a fixed largest number of pages; when it is full, write removes the
 * oldest rows and tries again. Age is judged only when reading, and stale entries stay in place.
 */
#include "files/DiskCache.h"

#include <QVariant>
#include <algorithm>
#include <thread>

#include "files/FileInfo.h"
#include "files/FileOperations.h"
#include "files/Path.h"
#include "files/SystemFolders.h"
#include "platform/Clock.h"
#include "text/Characters.h"
#include "text/Codecs.h"

namespace lorimel {

namespace {

constexpr int pageSize = 4096;
constexpr std::size_t longestCacheName = 63;

bool isUnsafeInFileName(char byte) {
    constexpr std::string_view unsafe = R"(!@#$%^&*()-+=\/?><;"'[]{}|~`:)";
    return VQIsSpaceOrControl(byte) || unsafe.find(byte) != unsafe.npos;
}

QString entryName(std::string_view key) {
    return QString::fromStdString(VQCacheKeyToFileName(key));
}

// The page size must come first, since it cannot change once the file is in WAL mode. The limit is
// counted in pages: 64 MB / 4096 = 16384.
std::unique_ptr<Sqlite> openEntries(const std::string& folder, std::int64_t maximumSize) {
    auto file = std::make_unique<Sqlite>(VQPathJoin::JoinEntry(folder, "entries.sqlite"));
    file->runAll("PRAGMA page_size = " + std::to_string(pageSize) +
                 "; PRAGMA journal_mode = WAL; PRAGMA synchronous = OFF; PRAGMA max_page_count = " +
                 std::to_string(maximumSize / pageSize) +
                 "; CREATE TABLE IF NOT EXISTS entries(key TEXT NOT NULL UNIQUE, time INTEGER NOT NULL, "
                 "bytes BLOB NOT NULL)");
    return file;
}

// CREATE TABLE IF NOT EXISTS leaves a table with other columns as it is, so the columns have to be
// compared.
bool hasOurColumns(Sqlite& file) {
    Sqlite::Rows columns = file.rows("SELECT group_concat(name) FROM pragma_table_info('entries')");
    return columns.next() && columns.bytes(0) == "key,time,bytes";
}

// A part of them at once, so that this happens seldom. False when there were none.
bool removeOldest(Sqlite& file) {
    // A replaced entry gets a new highest rowid, so low rowids are the oldest writes. With rowids
    // 1 to 320 the bound is 1 + 319 / 32 = 10, and ten rows go. A single row is still removed; in
    // an empty table the bound is NULL and nothing matches.
    file.run(
        "DELETE FROM entries WHERE rowid <= (SELECT min(rowid) FROM entries) + "
        "((SELECT max(rowid) FROM entries) - (SELECT min(rowid) FROM entries)) / 32");
    Sqlite::Rows removed = file.rows("SELECT changes()");
    return removed.next() && removed.number(0) > 0;
}

} // namespace

std::string VQCacheKeyToFileName(std::string_view key) {
    if (key.empty()) return {};
    // "AC/DC Live" and "ac-dc live" both become "ac_dc_live".
    std::string name = asLowerCase(key);
    std::replace_if(name.begin(), name.end(), isUnsafeInFileName, '_');
    // "." and ".." would name the cache's own folders.
    const bool nothingKept = std::all_of(key.begin(), key.end(), isUnsafeInFileName);
    // Keys of punctuation alone, such as "?!" and "--", would all turn into underscores and share
    // an entry, so the digest is taken of the key itself.
    if (nothingKept || name == "." || name == "..") return VQMD5HexDigest(key);
    // The digest of the cleaned name, not of the key, so that long keys also match regardless of
    // case and punctuation.
    return name.size() > longestCacheName ? VQMD5HexDigest(name) : name;
}

VQNetworkDiskCache::VQNetworkDiskCache(std::string_view name, std::uint32_t maximumAge,
                                       std::int64_t maximumSize)
    : m_name(name),
      m_maximumAge(maximumAge),
      m_maximumSize(maximumSize),
      m_file([this] { return open(); }, [this] { removeAll(); }) {}

std::unique_ptr<Sqlite> VQNetworkDiskCache::open() const {
    const std::string folder = VQPathJoin::JoinEntry(appCacheFolder(), m_name);
    VQFileOperations::MakeDirectories(folder);
    auto file = openEntries(folder, m_maximumSize);
    if (hasOurColumns(*file)) return file;
    // Closes the database before its folder is removed and made anew.
    file.reset();
    removeAll();
    VQFileOperations::MakeDirectories(folder);
    return openEntries(folder, m_maximumSize);
}

bool VQNetworkDiskCache::write(std::string_view key, std::string_view bytes) {
    // One entry may take a quarter of the cache at most, 16 MB of the usual 64, so it cannot push
    // out nearly everything else.
    if (key.empty() || std::int64_t(bytes.size()) > m_maximumSize / 4) return false;
    const QVariantList values{entryName(key), Clock::now().toSecsSinceEpoch(),
                              QByteArray(bytes.data(), qsizetype(bytes.size()))};
    return m_file.change([&](Sqlite& file) {
        while (true) {
            try {
                file.run("INSERT OR REPLACE INTO entries(key, time, bytes) VALUES(?, ?, ?)", values);
                return true;
            } catch (const SqliteError& error) {
                // Each further round has removed at least one row, so the loop ends. Errors other
                // than a full database, or a full one with nothing left to remove, are thrown on.
                if (!error.isFull() || !removeOldest(file)) throw;
            }
        }
    });
}

VQNetworkDiskCache::Entry VQNetworkDiskCache::read(std::string_view key, std::string& bytes,
                                                   std::int64_t* time) const {
    std::int64_t writtenAt = 0;
    // When nothing is found, the caller's bytes and time stay untouched.
    const bool isFound = !key.empty() && m_file.use([&](Sqlite& file) {
        Sqlite::Rows entry = file.rows("SELECT time, bytes FROM entries WHERE key = ?", {entryName(key)});
        if (!entry.next()) return false;
        writtenAt = entry.number(0);
        bytes = entry.bytes(1);
        return true;
    });
    if (!isFound) return None;
    if (time) *time = writtenAt;
    const std::int64_t age = Clock::now().toSecsSinceEpoch() - writtenAt;
    // With a maximum age of 3600 an entry is fresh at 3599 seconds and stale at 3600.
    return m_maximumAge > 0 && age >= m_maximumAge ? Stale : Fresh;
}

void VQNetworkDiskCache::removeFolder() {
    m_file.takeAway();
}

void VQNetworkDiskCache::removeAll() const {
    // Takes the whole folder, because in WAL mode SQLite keeps further files beside the database.
    VQFileOperations::RemoveRecursive(VQPathJoin::JoinEntry(appCacheFolder(), m_name));
}

void VQNetworkDiskCache::removeFormerOnes() {
    // The thread gets its own copy, as it outlives this call.
    const std::string folder = VQPathJoin::JoinEntry(VQAppSupportFolder(), "Caches");
    if (!VQFileSystem::FolderExists(folder)) return;
    // Nobody waits for it: what the program's end leaves goes the next time.
    std::thread([folder] { VQFileOperations::RemoveRecursive(folder); }).detach();
}

} // namespace lorimel
