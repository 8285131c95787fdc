/*
 * Keeps a row for each song, and each cover image once, in an SQLite file that is reached through
 * m_file alone. One list of columns yields the table, the statements and the order of the values,
 * so reading and writing stay in step. Opening brings the tables up to the present version, and a
 * damaged file is renamed. A song is found by its path, by its file or by a folded key of its
 * name, album or artist.
 */
#include "music/TrackDatabase.h"

#include <QCryptographicHash>

#include "files/FileOperations.h"
#include "files/Path.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Stored in the file as user_version. Tables are rebuilt only where that number is lower, so a
// change to the columns needs a higher one here.
constexpr int schemaVersion = 2;

struct Column {
    const char* name;
    const char* type;
    const char* key = nullptr; // the column for searching
};
constexpr const char *text = "TEXT", *number = "INTEGER";
// The names are also the keys of the property maps: a property without a column here is dropped on
// writing. Texts that can be searched have a second column for the key, which is written but not
// read back.
constexpr Column columns[] = {
    {"path", "BLOB UNIQUE"},
    {"cover", number},
    {"fileNumber", number}, // and its birth
    {"fileMade", number},
    {"name", text, "nameKey"},
    {"album", text, "albumKey"},
    {"artist", text, "artistKey"},
    {"albumArtist", text},
    {"comment", text},
    {"composer", text},
    {"genre", text},
    {"grouping", text},
    {"lyrics", text},
    {"category", text},
    {"objectDescription", text},
    {"longDescription", text},
    {"sortName", text},
    {"sortAlbum", text},
    {"sortArtist", text},
    {"sortAlbumArtist", text},
    {"sortComposer", text},
    {"work", text},
    {"movement", text},
    {"movementNumber", number},
    {"movementCount", number},
    {"bpm", number},
    {"discNumber", number},
    {"discCount", number},
    {"trackNumber", number},
    {"trackCount", number},
    {"year", number},
    {"compilation", number},
    {"mediaKind", number},
    {"rating", number},
    {"loved", number},
    {"disliked", number},
    {"playedCount", number},
};

// The name becomes part of the SQL itself, since a placeholder can stand for a value but not for a
// column.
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

// Makes the tables of this version and takes over what an earlier one has written; a new file has nothing.
void bringUpToDate(Sqlite& file) {
    // Indexes are gathered apart from the columns because they are made last: an index name exists
    // once per database, and dropping the old table sets its names free. The column "nameKey" gets
    // the index "nameKeys".
    std::string tracks, indexes;
    for (const Column& column : columns) {
        tracks += std::string(", ") + column.name + ' ' + column.type;
        if (!column.key) continue;
        tracks += std::string(", ") + column.key + " TEXT";
        indexes += std::string("CREATE INDEX ") + column.key + "s ON tracks(" + column.key + ");";
    }
    // In a new file the first statement makes an empty table with nothing but an id, so that
    // copying, dropping and renaming work there just as with an old table.
    file.runAll(
        "CREATE TABLE IF NOT EXISTS tracks(id);"
        "CREATE TABLE newTracks(id INTEGER PRIMARY KEY" +
        tracks + ")");
    // The columns that both tables have; "id" is always among them, so the list is not empty. The
    // lambda gives up its rows before the tables are dropped, as SQLite refuses that while a query
    // is unfinished.
    const std::string known = [&] {
        Sqlite::Rows names = file.rows(
            "SELECT group_concat(name) FROM pragma_table_info('tracks') "
            "WHERE name IN (SELECT name FROM pragma_table_info('newTracks'))");
        names.next();
        return names.bytes(0);
    }();
    // The first version gave a song whose path belongs to another one a path that no file can have.
    file.runAll("INSERT INTO newTracks(" + known + ") SELECT " + known +
                " FROM tracks;"
                "UPDATE newTracks SET path = NULL WHERE instr(path, x'00');"
                "DROP TABLE tracks;"
                "DROP TABLE IF EXISTS lists;"
                "DROP TABLE IF EXISTS formerPaths;"
                "ALTER TABLE newTracks RENAME TO tracks;"
                "CREATE TABLE IF NOT EXISTS "
                "covers(id INTEGER PRIMARY KEY, digest BLOB NOT NULL UNIQUE, image BLOB NOT NULL);" +
                indexes +
                "CREATE INDEX kinds ON tracks(mediaKind);"
                "CREATE INDEX usedCovers ON tracks(cover);"
                "CREATE INDEX files ON tracks(fileNumber);"
                "PRAGMA user_version = " +
                std::to_string(schemaVersion));
}

// The statements that read and write all values of a song.
struct Statements {
    std::string read = "SELECT id", write = "INSERT INTO tracks(id";

    // A null id gets a fresh number from SQLite, a known one runs into the conflict and updates
    // its row, and RETURNING answers the id either way. Only a conflict of ids is handled: a path
    // that another row holds makes the statement fail, so change() has to free it first.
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
        read += " FROM tracks WHERE id = ?";
        write += ") VALUES(" + places + ") ON CONFLICT(id) DO UPDATE SET " + updates + " RETURNING id";
    }
};
// Never destroyed, so a thread that still runs while the program ends can go on using it.
const Statements& statements() {
    static const auto& all = *new Statements;
    return all;
}

// Paths are kept as bytes, since a file name need not be valid UTF-8.
QByteArray bytes(const std::string& text) {
    return QByteArray::fromStdString(text);
}

// " Intro " and "INTRO" both become "intro". Blank text becomes null, and as nothing equals NULL
// in SQL, a search for it finds no songs instead of all those without a name.
QVariant searchKey(const QString& text) {
    const QString key = text.trimmed().toCaseFolded();
    return key.isEmpty() ? QVariant() : key;
}

// A song whose path belongs to another one by now is known by its file alone.
std::string inLibrary(std::optional<MediaKind> kind) {
    // There is always a WHERE, so search() can append its own condition with AND.
    return " FROM tracks WHERE path NOT NULL" +
           (kind ? " AND mediaKind = " + std::to_string(*kind) : std::string());
}

// The id comes first in the row, which puts column 0 of the list at 1. Null values are left out. A
// row written by change() has at least its mediaKind, so an empty map tells that there is no such
// track.
QVariantMap readAll(Sqlite& file, Track track) {
    QVariantMap values;
    Sqlite::Rows row = file.rows(statements().read, {track});
    if (!row.next()) return values;
    for (int at = 0; at < int(std::size(columns)); ++at)
        if (const QVariant value = row.value(at + 1); !value.isNull())
            values.insert(QString::fromLatin1(columns[at].name), value);
    return values;
}

qint64 firstNumber(Sqlite::Rows rows) {
    return rows.next() ? rows.number(0) : 0;
}

} // namespace

// Both functions use members that are declared before m_file and therefore outlive it.
TrackDatabase::TrackDatabase(std::string path)
    : m_path(std::move(path)), m_file([this] { return open(); }, [this] { putAside(); }) {}

std::unique_ptr<Sqlite> TrackDatabase::open() {
    VQFileOperations::MakeDirectories(VQPath::GetFolderFromPath(m_path));
    auto file = std::make_unique<Sqlite>(m_path);
    // Remembered so that putAside() can tell whether the path still leads to this file.
    m_openedFile = FileStamp::of(m_path);
    const auto version = [&] {
        Sqlite::Rows rows = file->rows("PRAGMA user_version");
        return rows.next() ? rows.number(0) : 0;
    };
    if (version() > schemaVersion)
        throw SqliteError(0, "The file belongs to a newer version of the program.");
    // A new file has version 0 and comes this way, too. The version is asked again under the write
    // lock: whoever had to wait for another process finds it raised and must not rebuild. As
    // user_version belongs to the transaction, a failure half-way leaves the old number with the
    // old tables.
    if (version() < schemaVersion) {
        // Another process may be at it as well.
        file->runAll("BEGIN IMMEDIATE");
        if (version() < schemaVersion) bringUpToDate(*file);
        file->runAll("COMMIT");
    }
    return file;
}

void TrackDatabase::putAside() {
    // Another process may have done it already; then the file is a good one.
    if (FileStamp::of(m_path).id() != m_openedFile.id()) return;
    const std::string keptAs = m_path + ".damaged";
    // The journal goes first and keeps the name that fits its database. Left behind, SQLite would
    // take it for the journal of the new file at this path and roll it back into that one.
    rename((m_path + "-journal").c_str(), (keptAs + "-journal").c_str());
    if (rename(m_path.c_str(), keptAs.c_str()) == 0 && onDamage) onDamage(keptAs);
}

bool TrackDatabase::isUsable() {
    // A transaction alone begins in a write-protected file, too.
    return m_file.change([](Sqlite& file) {
        // No row matches, because change() never writes the id 0, yet the statement needs a file
        // that can be written.
        file.run("DELETE FROM tracks WHERE id = 0");
        return true;
    });
}

// Finds a song even if its path has gone to another one, as inLibrary() is not asked here.
Track TrackDatabase::trackOf(const FileStamp& file) {
    if (file.madeAt == 0) return 0; // numbers are given again
    return m_file.use([&](Sqlite& database) {
        return firstNumber(database.rows("SELECT id FROM tracks WHERE fileNumber = ? AND fileMade = ?",
                                         {qint64(file.number), qint64(file.madeAt)}));
    });
}

Track TrackDatabase::trackAt(const std::string& path) {
    return m_file.use([&](Sqlite& file) {
        return firstNumber(file.rows("SELECT id FROM tracks WHERE path = ?", {bytes(path)}));
    });
}

void TrackDatabase::replaceFile(const FileStamp& old, const FileStamp& now) {
    m_file.change([&](Sqlite& database) {
        database.run("UPDATE tracks SET fileNumber = ?, fileMade = ? WHERE fileNumber = ? AND fileMade = ?",
                     {qint64(now.number), qint64(now.madeAt), qint64(old.number), qint64(old.madeAt)});
        return true;
    });
}

QVariantMap TrackDatabase::properties(Track track) {
    return m_file.use([&](Sqlite& file) { return readAll(file, track); });
}

// Reads the whole row, lets the caller alter it and writes all of it back. A property that the
// caller removes is therefore cleared in the file.
Track TrackDatabase::change(Track track, const std::function<void(QVariantMap& properties)>& change) {
    return m_file.change([&](Sqlite& file) {
        QVariantMap all = readAll(file, track);
        change(all);
        // Without a kind, count() and paths() would miss the song when asked for music.
        QVariant& kind = all[u"mediaKind"_s];
        if (kind.isNull()) kind = qint64(MediaKindMusic);
        // The order has to be that of Statements: the id, then each column, directly followed by
        // its key if it has one. Track 0 goes in as null and so gets a new number.
        QVariantList values{track ? QVariant(track) : QVariant()};
        for (const Column& column : columns) {
            const QVariant value = all.value(QString::fromLatin1(column.name));
            values.append(value);
            if (column.key) values.append(searchKey(value.toString()));
        }
        // Paths are unique, so the former owner has to lose this one before the row is written.
        // For a new track, 0 differs from every id that SQLite gives out; a null path equals none
        // and takes nothing away.
        file.run("UPDATE tracks SET path = NULL WHERE path = ? AND id != ?", {all[u"path"_s], track});
        return firstNumber(file.rows(statements().write, values));
    });
}

qint64 TrackDatabase::keepCover(const QByteArray& image) {
    if (image.isEmpty()) return 0;
    const QByteArray digest = QCryptographicHash::hash(image, QCryptographicHash::Blake2b_256);
    const auto known = [&](Sqlite& file) {
        return firstNumber(file.rows("SELECT id FROM covers WHERE digest = ?", {digest}));
    };
    // A known image is answered without a write. Otherwise another process may add it between the
    // two steps: the insertion is then ignored, and asking again gives the number in both cases.
    if (const qint64 cover = m_file.use(known)) return cover;
    return m_file.change([&](Sqlite& file) {
        file.run("INSERT OR IGNORE INTO covers(digest, image) VALUES(?, ?)", {digest, image});
        return known(file);
    });
}

std::optional<QByteArray> TrackDatabase::cover(Track track) {
    return m_file.use([&](Sqlite& file) -> std::optional<QByteArray> {
        // A cover of null was never set and gives nothing, whereas 0 says that the song has none
        // and gives an empty image. The LEFT JOIN keeps the row in the second case, although no
        // image has that number.
        Sqlite::Rows row = file.rows(
            "SELECT cover, image FROM tracks LEFT JOIN covers ON covers.id = cover WHERE tracks.id = ?",
            {track});
        if (!row.next() || row.value(0).isNull()) return std::nullopt;
        return row.value(1).toByteArray();
    });
}

// A number from keepCover() has to reach a track before this runs, or its image is deleted.
void TrackDatabase::removeUnusedCovers() {
    m_file.change([](Sqlite& file) {
        // The nulls must be left out: NOT IN is never true for a list that contains one, and no
        // cover would be removed.
        file.run("DELETE FROM covers WHERE id NOT IN (SELECT cover FROM tracks WHERE cover NOT NULL)");
        return true;
    });
}

int TrackDatabase::count(std::optional<MediaKind> kind) {
    return m_file.use(
        [&](Sqlite& file) { return int(firstNumber(file.rows("SELECT count(*)" + inLibrary(kind)))); });
}

std::vector<std::string> TrackDatabase::paths(std::optional<MediaKind> kind) {
    return m_file.use([&](Sqlite& file) {
        std::vector<std::string> paths;
        Sqlite::Rows rows = file.rows("SELECT path" + inLibrary(kind) + " ORDER BY id");
        while (rows.next()) paths.push_back(rows.bytes(0));
        return paths;
    });
}

std::vector<Track> TrackDatabase::search(SearchIn field, const QString& text) {
    return m_file.use([&](Sqlite& file) {
        std::vector<Track> tracks;
        Sqlite::Rows rows =
            file.rows("SELECT id" + inLibrary({}) + " AND " + searchColumn(field) + " = ? ORDER BY id",
                      {searchKey(text)});
        while (rows.next()) tracks.push_back(rows.number(0));
        return tracks;
    });
}

} // namespace lorimel
