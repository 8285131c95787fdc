/*
 * Keeps the user's music library: playlists are files in a music folder, while the properties of
 * the tracks lie in a database. Questions about a playlist go to one of the two by its
 * specialKind: the built-in lists are answered by the database, the user's own by a file object
 * that is kept for each path. Tracks are tied to songs by the identity of the file first and by
 * path and names second, and that link is renewed when a save replaces the file. One shared
 * instance serves the callers and can be swapped.
 */
#include "music/MusicLibrary.h"

#include <fcntl.h>
#include <unistd.h>

#include <QFile>
#include <QStandardPaths>
#include <QStorageInfo>
#include <algorithm>

#include "files/FileAccess.h"
#include "files/FileInfo.h"
#include "files/FileOperations.h"
#include "files/Path.h"
#include "files/SystemFolders.h"
#include "filetypes/FileTypes.h"
#include "music/PlaylistFile.h"
#include "music/TrackProperties.h"
#include "platform/NotificationCentre.h"
#include "text/Codecs.h"
#include "worklist/Playlist.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

std::unique_ptr<MusicLibrary>& sharedLibrary() {
    // Never destroyed: threads may still use it.
    static auto* const library = new std::unique_ptr<MusicLibrary>;
    return *library;
}

std::unique_ptr<MusicLibrary> libraryOfUser() {
    const QString music = QStandardPaths::writableLocation(QStandardPaths::MusicLocation);
    return std::make_unique<MusicLibrary>(QFile::encodeName(music).toStdString(),
                                          VQPathJoin::JoinEntry(VQAppSupportFolder(), "music.sqlite"));
}

// Keeps the first 16 of the digest's 32 hex digits. An ID made from a path lasts as long as the
// path: a renamed playlist gets a new one.
QString persistentId(const std::string& text) {
    constexpr std::size_t length = 16;
    return QString::fromStdString(VQMD5HexDigest(text).substr(0, length)).toUpper();
}

std::optional<MediaKind> kindOfTracks(const MusicPlaylist& playlist) {
    return playlist.specialKind == MusicPlaylist::AllMusic ? std::optional(MediaKindMusic) : std::nullopt;
}

bool hasNamesOf(const QVariantMap& track, const Song& song) {
    const auto is = [&](const QString& property, Field field) {
        return track[property].toString() == song.text(field);
    };
    return is(u"name"_s, "title") && is(u"artist"_s, "artist") && is(u"album"_s, "album");
}

// A path is kept as bytes because a file name on Linux need not be valid text. A missing property
// gives an empty path.
std::string pathOf(const QVariantMap& track) {
    return track[u"path"_s].toByteArray().toStdString();
}

} // namespace

MusicLibrary::MusicLibrary(std::string musicFolder, std::string databasePath)
    : m_folder(std::move(musicFolder)), m_database(std::move(databasePath)) {
    m_database.onDamage = [](const std::string& keptAs) {
        NotificationCentre::post(QString::fromLatin1(kMusicLibraryDamaged), nullptr,
                                 {{u"path"_s, QFile::decodeName(keptAs.c_str())}});
    };
}

MusicLibrary::~MusicLibrary() = default;

MusicLibrary& MusicLibrary::shared() {
    static std::once_flag once;
    std::call_once(once, [] {
        if (!sharedLibrary()) sharedLibrary() = libraryOfUser();
    });
    return *sharedLibrary();
}

// Destroys the previous library, so no reference from shared() may be in use any more. Null brings
// back the user's own library.
void MusicLibrary::replaceShared(std::unique_ptr<MusicLibrary> library) {
    sharedLibrary() = library ? std::move(library) : libraryOfUser();
}

bool MusicLibrary::isUsable() {
    const bool isThere = VQFileSystem::PathExists(m_folder.path()); // else the first playlist makes it
    return (!isThere || VQFileSystem::TestFolderWritable(m_folder.path())) && m_database.isUsable();
}

QString MusicLibrary::obstacle() const {
    constexpr qint64 enough = 1 << 20;
    const std::string& database = m_database.path();
    // For each folder the disk is checked before the permissions, and the first obstacle found is
    // the one told. A folder that does not exist is passed over, since it can still be made.
    for (const std::string& folder : {m_folder.path(), VQPath::GetFolderFromPath(database)}) {
        const QStorageInfo disk(QFile::decodeName(folder.c_str()));
        if (!disk.isValid()) continue;
        if (disk.isReadOnly()) return u"The disk is write-protected."_s;
        if (disk.bytesAvailable() < enough) return u"The disk is full."_s;
        if (VQFileSystem::FolderExists(folder) && !VQFileSystem::TestFolderWritable(folder))
            return u"You are not permitted to change the folder “"_s + QFile::decodeName(folder.c_str()) +
                   u"”."_s;
    }
    if (VQFileSystem::PathExists(database) && faccessat(AT_FDCWD, database.c_str(), W_OK, AT_EACCESS) != 0)
        return u"You are not permitted to change the file “"_s + QFile::decodeName(database.c_str()) +
               u"”."_s;
    return {};
}

std::vector<MusicPlaylist> MusicLibrary::playlists() {
    std::vector<MusicPlaylist> found;
    for (const std::string& path : m_folder.playlists()) {
        const std::string folder = VQPath::GetFolderFromPath(path);
        const bool isAtTop = folder == m_folder.path();
        const bool isM3U = VQFileExt::GetLowerExtension(path).starts_with(".m3u");
        found.push_back({.name = QString::fromStdString(VQPath::GetFileNameFromPath(path)),
                         .persistentID = persistentId(path),
                         .smart = !isM3U || !isAtTop,
                         .folderName = isAtTop
                                           ? QString()
                                           : QString::fromStdString(VQPath::GetFullFileNameFromPath(folder)),
                         .path = path});
    }
    std::ranges::stable_sort(found, [](const MusicPlaylist& a, const MusicPlaylist& b) {
        return a.name.compare(b.name, Qt::CaseInsensitive) < 0;
    });
    MusicPlaylist songs, music;
    songs.specialKind = MusicPlaylist::AllSongs;
    songs.name = u"Library"_s;
    songs.persistentID = persistentId("kSpL");
    music.specialKind = MusicPlaylist::AllMusic;
    music.name = u"Music"_s;
    music.persistentID = persistentId("kSpZ");
    // Inserted after the sorting, so that the two built-in lists stay in front whatever the others
    // are called.
    found.insert(found.begin(), {songs, music});
    return found;
}

QString MusicLibrary::possibleName(const QString& name) {
    // The limit counts UTF-8 bytes: 100 characters of three bytes each are cut to 80. A character
    // that takes two QChars is removed as a pair, since half of one is no valid text.
    constexpr int longest = 240; // bytes, which leaves room for the extension and a number
    QString possible = name.trimmed();
    for (QChar& character : possible)
        if (character == u'/' || character < u' ') character = u'-';
    if (possible.startsWith(u'.')) possible[0] = u'-'; // would be hidden
    while (possible.toUtf8().size() > longest) possible.chop(possible.back().isLowSurrogate() ? 2 : 1);
    return possible;
}

bool MusicLibrary::createPlaylist(const QString& name) {
    // A name that possibleName would change is refused, so callers pass it through there first. A
    // playlist file that exists already counts as success.
    const std::string path = VQPathJoin::JoinEntry(m_folder.path(), name.toStdString() + ".m3u8");
    return !name.isEmpty() && name == possibleName(name) &&
           VQFileOperations::MakeDirectories(m_folder.path()) &&
           (PlaylistFile::create(path) || VQFileInfo::IsFile(path));
}

std::shared_ptr<PlaylistFile> MusicLibrary::fileOf(const MusicPlaylist& playlist) {
    // The lock covers the map only; the returned object is used after it is released.
    const std::lock_guard lock(m_mutex);
    std::shared_ptr<PlaylistFile>& file = m_files[playlist.path];
    if (!file) file = std::make_shared<PlaylistFile>(playlist.path);
    return file;
}

std::vector<std::string> MusicLibrary::files(const MusicPlaylist& playlist) {
    if (playlist.specialKind != MusicPlaylist::Own) return m_database.paths(kindOfTracks(playlist));
    return fileOf(playlist)->songs(m_folder.path());
}

int MusicLibrary::count(const MusicPlaylist& playlist) {
    if (playlist.specialKind != MusicPlaylist::Own) return m_database.count(kindOfTracks(playlist));
    return fileOf(playlist)->count();
}

bool MusicLibrary::hasFiles(const MusicPlaylist& playlist) {
    if (playlist.specialKind == MusicPlaylist::Own) return fileOf(playlist)->hasFiles(m_folder.path());
    // any_of stops at the first file that exists, so the disk is seldom asked about the whole
    // list.
    return std::ranges::any_of(m_database.paths(kindOfTracks(playlist)), VQFileInfo::IsFile);
}

bool MusicLibrary::takes(const Song& song) {
    const std::string path = song.path();
    return song.readError() == Song::ReadError::None && fitsIntoPlaylist(path, VQPlaylistFormat_M3U) &&
           !VQPlaylistFormatOfPath(path) && !VQFileTypeIsImage(VQFileExt::GetLowerExtension(path)) &&
           VQFileSizeOfPath(path) > 0;
}

bool MusicLibrary::add(const QList<Song>& songs, const MusicPlaylist& playlist) {
    const auto lastPathOf = [this](const std::string& file) { return pathOf(properties(trackOf(file))); };
    return playlist.isPlain() && fileOf(playlist)->write(songs, m_folder.path(), lastPathOf);
}

Track MusicLibrary::trackOf(const std::string& file) {
    return find(file, [&] { return Song::read(file); });
}

// The stamp can find a file under a new name. The path alone is weaker, as another song may lie
// there by now, so its track counts only while title, artist and album agree. read is called only
// when the path has a track, which spares opening the file otherwise.
Track MusicLibrary::find(const std::string& file, const std::function<Song()>& read) {
    if (const Track track = m_database.trackOf(FileStamp::of(file))) return track;
    const Track track = m_database.trackAt(VQPathStandardize(file));
    return track && hasNamesOf(properties(track), read()) ? track : 0;
}

bool MusicLibrary::takeOver(const std::string& file, const Song& song, const QVariantMap& others) {
    const FileStamp state = FileStamp::of(file);
    const auto change = [&](QVariantMap& properties) {
        QVariantMap changes = VQTunesTrackApplyTags(properties, textsOf(song));
        // A song without a rating must not wipe out the one in the library.
        if (!song.has("rating")) changes.remove(u"rating"_s);
        properties.insert(changes);
        properties.insert({{u"path"_s, QByteArray::fromStdString(VQPathStandardize(file))},
                           {u"fileNumber"_s, qint64(state.number)},
                           {u"fileMade"_s, qint64(state.madeAt)}});
        // Inserted last, so the caller's values win over those from the tags and the file.
        properties.insert(others);
    };
    return m_database.change(find(file, [&] { return song; }), change) != 0;
}

// Both lists must go in step: entry i of each is the same song, before and after saving.
void MusicLibrary::follow(const QList<Song>& before, const QList<Song>& saved) {
    if (!VQFileSystem::PathExists(m_database.path())) return;
    const SharedSqlite::Batch together = batch();
    for (qsizetype i = 0; i < before.size(); ++i) {
        const FileStamp &old = before[i].stamp(), &now = saved[i].stamp();
        // Saving through a new file that takes the old name changes the file's identity, so the
        // database is given both stamps. Without a creation time in the old stamp nothing is
        // replaced.
        if (old.madeAt != 0 && now.exists() && !now.isOfSameFile(old)) m_database.replaceFile(old, now);
    }
}

Picture MusicLibrary::cover(Track track) {
    if (const std::optional<QByteArray> own = m_database.cover(track)) return Picture::ofFile(*own);
    const std::string file = pathOf(properties(track));
    // The file's picture is used only if the file still leads back to this track, as another song
    // may lie at the path by now.
    return trackOf(file) == track ? Song::read(file).picture() : Picture();
}

} // namespace lorimel
