#include "music/MusicLibrary.h"

#include <fcntl.h>
#include <unistd.h>

#include <QFile>
#include <QStandardPaths>
#include <QStorageInfo>
#include <algorithm>
#include <filesystem>
#include <set>
#include <unordered_set>

#include "files/FileAccess.h"
#include "files/FileInfo.h"
#include "files/FileOperations.h"
#include "files/FilePlace.h"
#include "files/Path.h"
#include "files/SystemFolders.h"
#include "filetypes/FileTypes.h"
#include "jobs/Job.h"
#include "jobs/ProcessInterface.h"
#include "music/PlaylistFile.h"
#include "music/SameSong.h"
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

QString persistentId(const std::string& text) {
    constexpr std::size_t length = 16;
    return QString::fromStdString(VQMD5HexDigest(text).substr(0, length)).toUpper();
}

std::optional<MediaKind> kindOfTracks(const MusicPlaylist& playlist) {
    return playlist.specialKind == MusicPlaylist::AllMusic ? std::optional(MediaKindMusic) : std::nullopt;
}

// As their files call them now.
std::vector<PlaylistFile::Song> songsOfList(VQProcessInterface& process,
                                            const std::vector<std::string>& tracks) {
    std::vector<PlaylistFile::Song> songs(tracks.size());
    const auto read = [&](int at) {
        const std::optional<SongTags> tags = SongTags::read(tracks[at]);
        if (!tags) return;
        const auto text = [&](TagName name) { return QString::fromStdString(valueOf(tags->texts, name)); };
        songs[at] = {tracks[at], text("title"), text("artist"), tracks[at]};
    };
    inOrder(process, int(tracks.size()), read, [](int) {});
    std::erase_if(songs, [](const PlaylistFile::Song& song) { return song.path.empty(); });
    return songs;
}

// A link may lead to another song tomorrow.
std::string nameOf(const std::string& path) {
    const std::string name = VQPathStandardize(path);
    return VQPathIsSymlink(name) ? FilePlace::resolve(name) : name;
}

// When a whole folder is away, such as that of a disk which is not plugged in, nothing in it was renamed.
bool isGoneFromItsFolder(const std::string& path) {
    std::error_code error;
    return !VQFileSystem::PathExists(path) &&
           !std::filesystem::is_empty(VQPath::GetFolderFromPath(path), error) && !error;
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
    found.insert(found.begin(), {songs, music});
    return found;
}

QString MusicLibrary::possibleName(const QString& name) {
    constexpr int longest = 240; // bytes, which leaves room for the extension and a number
    QString possible = name.trimmed();
    for (QChar& character : possible)
        if (character == u'/' || character < u' ') character = u'-';
    if (possible.startsWith(u'.')) possible[0] = u'-'; // would be hidden
    while (possible.toUtf8().size() > longest) possible.chop(possible.back().isLowSurrogate() ? 2 : 1);
    return possible;
}

bool MusicLibrary::createPlaylist(const QString& name) {
    const std::string path = VQPathJoin::JoinEntry(m_folder.path(), name.toStdString() + ".m3u8");
    return !name.isEmpty() && name == possibleName(name) &&
           VQFileOperations::MakeDirectories(m_folder.path()) &&
           (PlaylistFile::create(path) || VQFileInfo::IsFile(path));
}

std::shared_ptr<PlaylistFile> MusicLibrary::fileOf(const MusicPlaylist& playlist) {
    const std::lock_guard lock(m_mutex);
    std::shared_ptr<PlaylistFile>& file = m_files[playlist.path];
    if (!file) file = std::make_shared<PlaylistFile>(playlist.path);
    return file;
}

std::string MusicLibrary::findTrack(const std::string& path, const SongTags* tags) {
    std::string name = nameOf(path);
    const FileState file = FileState::of(name);
    if (!file.exists()) return name;
    for (const auto& [known, made] : m_database.filesOfNumber(file.number)) {
        if (known == name) break;
        const FileState there = FileState::of(known);
        const bool isOnCopiedDisk = there.number == file.number && there.made == file.made;
        const bool wasRenamed = made != 0 && made == file.made && !isOnCopiedDisk;
        if (there.isSameFile(file) || wasRenamed) return known;
    }
    return isOtherSong(name, file, tags) ? std::string() : name;
}

std::string MusicLibrary::trackOf(const std::string& path, const SongTags* tags) {
    const std::string name = nameOf(path), known = findTrack(path, tags);
    if (known.empty()) m_database.takeName(name);
    if (known.empty() || known == name) return name;
    const FileState file = FileState::of(name);
    if (!FileState::of(known).isSameFile(file)) {
        m_database.renameSong(known, name, file.number);
        return name;
    }
    if (m_database.laterPath(name) != known) m_database.renameSong(name, known, file.number);
    return known;
}

// A file that was saved anew keeps its track, another song that has taken the name does not.
bool MusicLibrary::isOtherSong(const std::string& track, const FileState& file, const SongTags* tags) {
    const QVariantMap known = properties(track);
    const qint64 number = known.value(u"fileNumber"_s).toLongLong(),
                 made = known.value(u"fileMade"_s).toLongLong();
    if (number == 0 || (quint64(number) == file.number && (made == 0 || made == file.made))) return false;
    const auto read = tags ? std::nullopt : SongTags::read(track, SongTags::WithLength);
    if (!tags && !read) return false;
    const SongTraits song = SongTraits::of(track, tags ? *tags : *read),
                     before = SongTraits::remembered(track, known);
    return before.length != song.length && sameness(before, song) == Sameness::None;
}

// What the library has never seen may be a song that it misses.
std::string MusicLibrary::trackWithTags(const std::string& path, const SongTags& tags) {
    const std::string track = trackOf(path, &tags);
    if (!properties(track).isEmpty()) return track;
    const SongTraits song = SongTraits::of(path, tags);
    const QString title = QString::fromStdString(valueOf(tags.texts, "title"));
    for (const std::string& other : m_database.search(SearchIn::Name, title, song.size, song.length)) {
        if (!isGoneFromItsFolder(other) ||
            sameness(SongTraits::remembered(other, properties(other)), song) != Sameness::Sure)
            continue;
        m_database.renameSong(other, track);
        break;
    }
    return track;
}

std::vector<std::string> MusicLibrary::tracks(const MusicPlaylist& playlist) {
    std::vector<std::string> tracks = playlist.specialKind == MusicPlaylist::Own
                                          ? fileOf(playlist)->songs(m_folder.path())
                                          : m_database.paths(kindOfTracks(playlist));
    std::map<std::pair<quint64, quint64>, std::string> names;
    for (std::string& track : tracks)
        if (const FileState file = FileState::of(track); file.exists())
            track = names.try_emplace({file.device, file.number}, track).first->second;
    return tracks;
}

int MusicLibrary::count(const MusicPlaylist& playlist) {
    if (playlist.specialKind != MusicPlaylist::Own) return m_database.count(kindOfTracks(playlist));
    return fileOf(playlist)->count();
}

bool MusicLibrary::hasFiles(const MusicPlaylist& playlist) {
    if (playlist.specialKind == MusicPlaylist::Own) return fileOf(playlist)->hasFiles(m_folder.path());
    return std::ranges::any_of(m_database.paths(kindOfTracks(playlist)), VQFileInfo::IsFile);
}

bool MusicLibrary::isRefused(const std::string& file) {
    return VQPlaylistFormatOfPath(file) != VQPlaylistFormat_None ||
           VQFileTypeIsImage(VQFileExt::GetLowerExtension(file)) || VQFileSizeOfPath(file) == 0;
}

bool MusicLibrary::change(const std::string& track, const QVariantMap& changes) {
    QVariantMap all = changes;
    // By which it is found again under another name.
    if (!changes.contains(u"fileNumber"_s) && !properties(track).contains(u"fileNumber"_s))
        if (const FileState file = FileState::of(track); file.exists())
            all.insert({{u"fileNumber"_s, qint64(file.number)}, {u"fileMade"_s, file.made}});
    return m_database.change(track, all);
}

bool MusicLibrary::takeOver(const std::string& track, const SongTags& tags) {
    QVariantMap changes =
        VQTunesTrackApplyTags(properties(track), tags.texts, {.names = recordKeysToldBy(tags.texts)});
    changes.insert({{u"fileNumber"_s, qint64(tags.file.number)},
                    {u"fileMade"_s, tags.file.made},
                    {u"fileSize"_s, tags.file.size},
                    {u"fileChanged"_s, tags.file.changed},
                    {u"duration"_s, tags.length}});
    return change(track, changes);
}

QVariantMap MusicLibrary::currentProperties(const std::string& track) {
    const QVariantMap known = properties(track);
    const qint64 lastRead = known.value(u"fileChanged"_s).toLongLong();
    if (lastRead == 0 || lastRead == FileState::of(track).changed) return known;
    const auto tags = SongTags::read(track, SongTags::WithLength);
    return tags && takeOver(track, *tags) ? properties(track) : known;
}

void MusicLibrary::readTags(VQProcessInterface& process, const std::vector<std::string>& files,
                            const TagsTaken& take) {
    std::vector<std::optional<SongTags>> read(files.size());
    inOrder(
        process, int(files.size()),
        [&](int at) { read[at] = SongTags::read(files[at], SongTags::WithLength); },
        [&](int at) {
            take(at, read[at] ? &*read[at] : nullptr);
            read[at].reset();
        });
}

bool MusicLibrary::refresh(VQProcessInterface& process, const std::vector<std::string>& tracks,
                           const std::function<void(int, bool isRead)>& take) {
    auto together = batch();
    bool isKept = true;
    readTags(process, tracks, [&](int at, const SongTags* tags) {
        const bool isTaken = tags && takeOver(trackWithTags(tracks[at], *tags), *tags);
        isKept &= isTaken || !tags;
        take(at, isTaken);
    });
    return together.store() && isKept;
}

std::optional<std::vector<std::string>> MusicLibrary::add(VQProcessInterface& process,
                                                          const std::vector<std::string>& files,
                                                          const MusicPlaylist& playlist,
                                                          const std::function<void(int)>& begin) {
    if (!playlist.isPlain()) return std::nullopt;
    std::vector<std::string> paths, added;
    for (const std::string& file : files) {
        const std::string path = VQPathStandardize(file);
        const bool isTaken = fitsIntoPlaylist(path, VQPlaylistFormat_M3U) && !isRefused(path);
        paths.push_back(isTaken ? path : std::string());
    }
    const std::vector<std::string> listed = fileOf(playlist)->songs(m_folder.path());
    auto together = batch();
    bool isKept = true;
    std::vector<std::pair<std::string, std::string>> songs; // tracks and the paths they are added by
    readTags(process, paths, [&](int at, const SongTags* tags) {
        if (begin) begin(at);
        if (!tags) return;
        const std::string track = trackWithTags(paths[at], *tags);
        isKept &= takeOver(track, *tags);
        songs.emplace_back(track, paths[at]);
        added.push_back(files[at]);
    });
    if (!together.store() || !isKept) return std::nullopt;
    const bool isAdded = fileOf(playlist)->write(linesFor(process, listed, songs), m_folder.path());
    return isAdded ? std::optional(added) : std::nullopt;
}

// What was renamed keeps its line in the list. A song with several names gets one.
std::vector<PlaylistFile::Song> MusicLibrary::linesFor(
    VQProcessInterface& process, const std::vector<std::string>& listed,
    const std::vector<std::pair<std::string, std::string>>& songs) {
    std::vector<PlaylistFile::Song> lines = songsOfList(process, listed);
    std::set<std::pair<quint64, quint64>> files;
    const auto isFirst = [&](const std::string& path) {
        const FileState file = FileState::of(path);
        return file.exists() && files.emplace(file.device, file.number).second;
    };
    for (const std::string& path : listed) isFirst(path);
    const auto add = [&](const std::string& track, const std::string& path, const std::string& listedAs) {
        if (!isFirst(path)) return;
        const QVariantMap values = properties(track);
        lines.push_back(
            {path, values.value(u"name"_s).toString(), values.value(u"artist"_s).toString(), listedAs});
    };
    for (const std::string& former : listed) {
        const bool isGone = !VQFileSystem::PathExists(former);
        if (const std::string track = isGone ? m_database.laterPath(former) : ""; !track.empty())
            add(track, track, former);
    }
    for (const auto& [track, path] : songs) add(track, path, {});
    return lines;
}

bool MusicLibrary::update(VQProcessInterface& process) {
    for (const MusicPlaylist& playlist : playlists()) {
        if (playlist.specialKind != MusicPlaylist::Own) continue;
        const std::string state = FileState::of(playlist.path).text();
        if (m_database.listState(playlist.path) == state) continue;
        std::vector<std::string> unknown = tracks(playlist);
        const std::vector<std::string> all = m_database.paths(std::nullopt);
        const std::unordered_set<std::string> known(all.begin(), all.end());
        std::erase_if(unknown, [&](const std::string& track) { return known.contains(track); });
        const bool isKept = refresh(process, unknown, [&](int at, bool) {
            const double fraction = (at + 1.) / double(unknown.size());
            process.messageFormat(Message_Detail, "Initializing Music cache, traversing '%s'... (%.0f%%)",
                                  qPrintable(playlist.name), 100 * fraction);
            process.setProgress(fraction);
        });
        if (process.isStopRequested() || !isKept) return false;
        m_database.setListState(playlist.path, state);
    }
    return true;
}

std::vector<std::string> MusicLibrary::search(const MusicPlaylist& playlist, const QString& text,
                                              SearchIn field) {
    std::vector<std::string> found = m_database.search(field, text, kindOfTracks(playlist));
    if (playlist.specialKind != MusicPlaylist::Own || found.empty()) return found;
    const std::vector<std::string> listed = tracks(playlist);
    const std::unordered_set<std::string> inList(listed.begin(), listed.end());
    std::erase_if(found, [&](const std::string& track) { return !inList.contains(track); });
    return found;
}

Picture MusicLibrary::cover(const std::string& track) {
    if (const std::optional<QByteArray> own = m_database.cover(track)) return Picture::ofFile(*own);
    const std::optional<SongTags> tags = SongTags::read(track, SongTags::WithCover);
    return tags ? Picture::ofFile(tags->cover) : Picture();
}

} // namespace lorimel
