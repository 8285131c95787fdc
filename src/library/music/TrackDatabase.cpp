#include "music/TrackDatabase.h"

#include <sys/stat.h>

#include <QCryptographicHash>
#include <QScopeGuard>
#include <set>

#include "files/FileOperations.h"
#include "files/Path.h"
#include "files/Sqlite.h"
#include "platform/Clock.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int schemaVersion = 1;
constexpr qint64 storeAfterMs = 1'000;

struct Column {
    const char* name;
    const char* type;
    const char* key = nullptr; // the column for searching
};
constexpr const char *text = "TEXT", *number = "INTEGER";
constexpr Column columns[] = {
    {"name", text, "nameKey"}, {"album", text, "albumKey"}, {"artist", text, "artistKey"},
    {"albumArtist", text},     {"comment", text},           {"composer", text},
    {"genre", text},           {"grouping", text},          {"lyrics", text},
    {"category", text},        {"objectDescription", text}, {"longDescription", text},
    {"sortName", text},        {"sortAlbum", text},         {"sortArtist", text},
    {"sortAlbumArtist", text}, {"sortComposer", text},      {"work", text},
    {"movement", text},        {"movementNumber", number},  {"movementCount", number},
    {"bpm", number},           {"discNumber", number},      {"discCount", number},
    {"trackNumber", number},   {"trackCount", number},      {"year", number},
    {"compilation", number},   {"mediaKind", number},       {"rating", number},
    {"loved", number},         {"disliked", number},        {"playedCount", number},
    {"duration", number},      {"fileSize", number},        {"fileMade", number},
    {"fileNumber", number},    {"fileChanged", number},
};

const char* searchColumn(TrackDatabase::SearchIn field) {
    switch (field) {
        case TrackDatabase::SearchIn::Album:
            return "albumKey";
        case TrackDatabase::SearchIn::Artist:
            return "artistKey";
        case TrackDatabase::SearchIn::Name:
            break;
    }
    return "nameKey";
}

std::string schema() {
    std::string tracks =
                    "CREATE TABLE tracks(id INTEGER PRIMARY KEY AUTOINCREMENT, path BLOB NOT NULL UNIQUE, "
                    "cover INTEGER",
                indexes;
    for (const Column& column : columns) {
        tracks += std::string(", ") + column.name + ' ' + column.type;
        if (!column.key) continue;
        tracks += std::string(", ") + column.key + " TEXT";
        indexes += std::string("CREATE INDEX ") + column.key + "s ON tracks(" + column.key + ");";
    }
    return tracks + ");" + indexes +
           "CREATE INDEX kinds ON tracks(mediaKind);"
           "CREATE INDEX usedCovers ON tracks(cover);"
           "CREATE TABLE covers(id INTEGER PRIMARY KEY, digest BLOB NOT NULL UNIQUE, image BLOB NOT NULL);"
           "CREATE TABLE lists(path BLOB PRIMARY KEY, state BLOB NOT NULL);"
           "PRAGMA user_version = " +
           std::to_string(schemaVersion);
}

// What the first versions of the program did not have, which may still use the file.
constexpr char laterTables[] =
    "CREATE INDEX IF NOT EXISTS files ON tracks(fileNumber);"
    "CREATE TABLE IF NOT EXISTS formerPaths(path BLOB PRIMARY KEY, track INTEGER NOT NULL)";

std::string missingColumns(Sqlite& file) {
    std::set<std::string> known;
    Sqlite::Rows rows = file.rows("PRAGMA table_info(tracks)");
    while (rows.next()) known.insert(rows.bytes(1));
    std::string statements;
    for (const Column& column : columns)
        if (!known.contains(column.name))
            statements +=
                std::string("ALTER TABLE tracks ADD COLUMN ") + column.name + ' ' + column.type + ';';
    return statements;
}

// The statements that read and write all values of a song.
struct Statements {
    std::string read = "SELECT id", write = "INSERT INTO tracks(path";

    Statements() {
        std::string places = "?", updates;
        const auto add = [&](const std::string& name) {
            write += ", " + name;
            places += ", ?";
            updates += (updates.empty() ? "" : ", ") + name + " = excluded." + name;
        };
        for (const Column& column : columns) {
            read += std::string(", ") + column.name;
            add(column.name);
            if (column.key) add(column.key);
        }
        read += " FROM tracks WHERE path = ?";
        write += ") VALUES(" + places + ") ON CONFLICT(path) DO UPDATE SET " + updates;
    }
};
const Statements& statements() {
    static const auto& all = *new Statements;
    return all;
}

QByteArray bytes(const std::string& text) {
    return QByteArray::fromStdString(text);
}

QVariant searchKey(const QString& text) {
    const QString key = text.trimmed().toCaseFolded();
    return key.isEmpty() ? QVariant() : key;
}

QVariantMap readAll(Sqlite& file, const std::string& path) {
    QVariantMap values;
    Sqlite::Rows row = file.rows(statements().read, {bytes(path)});
    if (!row.next()) return values;
    values.insert(u"id"_s, row.number(0));
    for (int at = 0; at < int(std::size(columns)); ++at)
        if (const QVariant value = row.value(at + 1); !value.isNull())
            values.insert(QString::fromLatin1(columns[at].name), value);
    return values;
}

void writeAll(Sqlite& file, const std::string& path, QVariantMap all) {
    QVariant& kind = all[u"mediaKind"_s];
    if (kind.isNull()) kind = qint64(MediaKindMusic);

    QVariantList values{bytes(path)};
    for (const Column& column : columns) {
        const QVariant value = all.value(QString::fromLatin1(column.name));
        values.append(value);
        if (column.key) values.append(searchKey(value.toString()));
    }
    file.run(statements().write, values);
}

// No file is called like that.
void takeNameOf(Sqlite& file, const QVariantMap& values, const std::string& path) {
    const QByteArray number = values[u"id"_s].toByteArray();
    file.run("UPDATE tracks SET path = ? WHERE path = ?", {bytes(path) + '\0' + number, bytes(path)});
}

std::string ofKind(std::optional<MediaKind> kind) {
    return kind ? " AND mediaKind = " + std::to_string(*kind) : std::string();
}

std::vector<std::string> allPaths(Sqlite::Rows rows) {
    std::vector<std::string> paths;
    while (rows.next())
        if (std::string path = rows.bytes(0); path.find('\0') == path.npos) paths.push_back(std::move(path));
    return paths;
}

qint64 coverId(Sqlite& file, const QByteArray& image) {
    if (image.isEmpty()) return 0;
    const QByteArray digest = QCryptographicHash::hash(image, QCryptographicHash::Sha256);
    file.run("INSERT OR IGNORE INTO covers(digest, image) VALUES(?, ?)", {digest, image});
    Sqlite::Rows rows = file.rows("SELECT id FROM covers WHERE digest = ?", {digest});
    return rows.next() ? rows.number(0) : 0;
}

std::pair<quint64, quint64> fileNumber(const std::string& path) {
    struct stat status;
    return stat(path.c_str(), &status) == 0 ? std::pair<quint64, quint64>(status.st_dev, status.st_ino)
                                            : std::pair<quint64, quint64>();
}

} // namespace

TrackDatabase::TrackDatabase(std::string path) : m_path(std::move(path)) {}
TrackDatabase::~TrackDatabase() = default;

template <typename Work>
auto TrackDatabase::use(Work work) {
    const std::lock_guard lock(m_mutex);
    const auto workOnFile = [&] {
        const auto undoHalf = qScopeGuard([this] { // what is whole was stored already
            if (!m_batches) endTransaction("ROLLBACK");
        });
        open();
        return work(*m_file);
    };
    return useSqlite(workOnFile, [this] { putAside(); });
}

template <typename Work>
bool TrackDatabase::write(Work work) {
    return use([&](Sqlite& file) {
        if (!file.isInTransaction()) {
            file.runAll("BEGIN IMMEDIATE");
            m_transactionBegan = Clock::monotonicMs();
        }
        work(file);
        if (!m_batches || Clock::monotonicMs() - m_transactionBegan >= storeAfterMs) file.runAll("COMMIT");
        return true;
    });
}

void TrackDatabase::open() {
    if (m_file) return;
    VQFileOperations::MakeDirectories(VQPath::GetFolderFromPath(m_path));
    auto file = std::make_unique<Sqlite>(m_path);
    m_openedFile = fileNumber(m_path);
    const auto version = [&] {
        Sqlite::Rows rows = file->rows("PRAGMA user_version");
        return rows.next() ? rows.number(0) : 0;
    };
    if (version() > schemaVersion)
        throw SqliteError(0, "The file belongs to a newer version of the program.");
    if (version() == 0 || !missingColumns(*file).empty()) {
        // Another process may be at it as well.
        file->runAll("BEGIN IMMEDIATE");
        if (version() == 0) file->runAll(schema());
        file->runAll(missingColumns(*file) + laterTables);
        file->runAll("COMMIT");
    }
    m_file = std::move(file);
}

bool TrackDatabase::endTransaction(const char* how) {
    try {
        if (m_file && m_file->isInTransaction()) m_file->runAll(how);
        return true;
    } catch (const SqliteError&) {
        m_file.reset(); // which takes back what was not stored
        return false;
    }
}

void TrackDatabase::putAside() {
    m_file.reset();
    // Another process may have done it already; then the file is a good one.
    if (fileNumber(m_path) != m_openedFile) return;
    const std::string keptAs = m_path + ".damaged";
    rename((m_path + "-journal").c_str(), (keptAs + "-journal").c_str());
    if (rename(m_path.c_str(), keptAs.c_str()) == 0 && onDamage) onDamage(keptAs);
}

bool TrackDatabase::isUsable() {
    // A transaction alone begins in a write-protected file, too.
    return write([](Sqlite& file) { file.run("DELETE FROM lists WHERE path = ''"); });
}

QVariantMap TrackDatabase::properties(const std::string& path) {
    return use([&](Sqlite& file) { return readAll(file, path); });
}

bool TrackDatabase::change(const std::string& path, const QVariantMap& changes) {
    return write([&](Sqlite& file) {
        QVariantMap all = readAll(file, path);
        if (all.isEmpty()) file.run("DELETE FROM formerPaths WHERE path = ?", {bytes(path)});
        all.insert(changes);
        writeAll(file, path, all);
    });
}

std::vector<TrackDatabase::KnownFile> TrackDatabase::filesOfNumber(quint64 number) {
    return use([&](Sqlite& file) {
        std::vector<KnownFile> found;
        Sqlite::Rows rows =
            file.rows("SELECT path, fileMade FROM tracks WHERE fileNumber = ? ORDER BY id", {qint64(number)});
        while (rows.next()) found.push_back({rows.bytes(0), rows.number(1)});
        return found;
    });
}

bool TrackDatabase::renameSong(const std::string& formerPath, const std::string& path, quint64 number) {
    return write([&](Sqlite& file) {
        const auto valuesAt = [&](const std::string& place) {
            const QVariantMap values = readAll(file, place);
            if (number == 0 || values.value(u"fileNumber"_s, number).toULongLong() == number) return values;
            takeNameOf(file, values, place);
            return QVariantMap();
        };
        const QByteArray from = bytes(formerPath), to = bytes(path);
        if (QVariantMap values = valuesAt(formerPath), there = valuesAt(path); !values.isEmpty()) {
            values.insert(there);
            file.run(
                "UPDATE tracks SET cover = coalesce((SELECT cover FROM tracks WHERE path = ?), cover) "
                "WHERE path = ?",
                {to, from});
            file.run("DELETE FROM tracks WHERE path = ?", {to});
            file.run("UPDATE tracks SET path = ? WHERE path = ?", {to, from});
            writeAll(file, path, values);
        }
        file.run("INSERT OR REPLACE INTO formerPaths(path, track) SELECT ?, id FROM tracks WHERE path = ?",
                 {from, to});
        file.run("DELETE FROM formerPaths WHERE path = ?", {to});
    });
}

bool TrackDatabase::takeName(const std::string& path) {
    return write([&](Sqlite& file) { takeNameOf(file, readAll(file, path), path); });
}

std::string TrackDatabase::laterPath(const std::string& formerPath) {
    return use([&](Sqlite& file) {
        Sqlite::Rows row = file.rows(
            "SELECT tracks.path FROM formerPaths JOIN tracks ON tracks.id = track WHERE formerPaths.path = ?",
            {bytes(formerPath)});
        return row.next() ? row.bytes(0) : std::string();
    });
}

std::optional<QByteArray> TrackDatabase::cover(const std::string& path) {
    return use([&](Sqlite& file) -> std::optional<QByteArray> {
        Sqlite::Rows row = file.rows(
            "SELECT tracks.cover, image FROM tracks LEFT JOIN covers "
            "ON covers.id = tracks.cover WHERE path = ?",
            {bytes(path)});
        if (!row.next() || row.value(0).isNull()) return std::nullopt;
        return row.value(1).toByteArray();
    });
}

bool TrackDatabase::setCover(const std::string& path, const QByteArray& image) {
    return write([&](Sqlite& file) {
        qint64 old = 0;
        {
            Sqlite::Rows row = file.rows("SELECT cover FROM tracks WHERE path = ?", {bytes(path)});
            if (row.next()) old = row.number(0);
        }
        const qint64 id = coverId(file, image);
        file.run("UPDATE tracks SET cover = ? WHERE path = ?", {id, bytes(path)});
        if (old != id)
            file.run("DELETE FROM covers WHERE id = ? AND NOT EXISTS (SELECT 1 FROM tracks WHERE cover = ?)",
                     {old, old});
    });
}

int TrackDatabase::count(std::optional<MediaKind> kind) {
    return use([&](Sqlite& file) {
        Sqlite::Rows row = file.rows("SELECT count(*) FROM tracks WHERE 1" + ofKind(kind));
        return row.next() ? int(row.number(0)) : 0;
    });
}

std::vector<std::string> TrackDatabase::paths(std::optional<MediaKind> kind) {
    return use([&](Sqlite& file) {
        return allPaths(file.rows("SELECT path FROM tracks WHERE 1" + ofKind(kind) + " ORDER BY id"));
    });
}

std::vector<std::string> TrackDatabase::search(SearchIn field, const QString& text,
                                               std::optional<MediaKind> kind) {
    const std::string key = searchColumn(field);
    const QVariant wanted = searchKey(text);
    if (wanted.isNull()) return {};
    return use([&](Sqlite& file) {
        return allPaths(file.rows(
            "SELECT path FROM tracks WHERE " + key + " = ?" + ofKind(kind) + " ORDER BY id", {wanted}));
    });
}

std::vector<std::string> TrackDatabase::search(SearchIn field, const QString& text, qint64 size,
                                               qint64 length) {
    const std::string key = searchColumn(field);
    return use([&](Sqlite& file) {
        return allPaths(file.rows(
            "SELECT path FROM tracks WHERE " + key + " = ? AND (fileSize = ? OR duration = ?) ORDER BY id",
            {searchKey(text), size, length}));
    });
}

std::string TrackDatabase::listState(const std::string& listPath) {
    return use([&](Sqlite& file) {
        Sqlite::Rows row = file.rows("SELECT state FROM lists WHERE path = ?", {bytes(listPath)});
        return row.next() ? row.bytes(0) : std::string();
    });
}

bool TrackDatabase::setListState(const std::string& listPath, const std::string& state) {
    return write([&](Sqlite& file) {
        file.run("INSERT OR REPLACE INTO lists(path, state) VALUES(?, ?)", {bytes(listPath), bytes(state)});
    });
}

TrackDatabase::Batch::Batch(TrackDatabase& database) : m_database(database) {
    const std::lock_guard lock(m_database.m_mutex);
    ++m_database.m_batches;
}

bool TrackDatabase::Batch::store() {
    const std::lock_guard lock(m_database.m_mutex);
    return m_database.endTransaction("COMMIT");
}

TrackDatabase::Batch::~Batch() {
    const std::lock_guard lock(m_database.m_mutex);
    if (--m_database.m_batches == 0) m_database.endTransaction("COMMIT");
}

} // namespace lorimel
