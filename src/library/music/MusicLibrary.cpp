#include "music/MusicLibrary.h"

#include <QFile>
#include <QStandardPaths>
#include <QStorageInfo>
#include <algorithm>
#include <unordered_set>

#include "files/FileAccess.h"
#include "files/FileInfo.h"
#include "files/FileOperations.h"
#include "files/Path.h"
#include "files/SystemFolders.h"
#include "filetypes/FileTypes.h"
#include "jobs/Job.h"
#include "jobs/ProcessInterface.h"
#include "music/PlaylistFile.h"
#include "music/SongTags.h"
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

// A rating that is only in the library stays.
TrackApplyOptions whatFileTells(const SongTags& tags) {
    const std::vector<std::string>& all = VQTagLibTunesTrackPropertyRecord::propertyNames();
    TrackApplyOptions options{.names = std::set<std::string_view>(all.begin(), all.end())};
    if (!tags.texts.contains("rating")) options.names->erase("rating");
    return options;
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

// The tracks of a list whose files are gone. A song of the same kind and names is one of them under its new
// name.
class FormerTracks {
  public:
    FormerTracks(MusicLibrary& library, const std::vector<std::string>& listed) : m_library(library) {
        for (const std::string& track : listed)
            if (!VQFileSystem::PathExists(track)) m_byNames.emplace(namesOf(track), track);
        m_byNames.erase(QString());
    }

    // Empty when there is none.
    std::string take(const std::string& track) {
        const auto found = m_byNames.find(namesOf(track));
        return found == m_byNames.end() ? std::string() : m_byNames.extract(found).mapped();
    }

  private:
    QString namesOf(const std::string& track) const {
        const QVariantMap values = m_library.properties(track);
        if (values.value(u"name"_s).toString().isEmpty()) return {};
        QString names = QString::fromStdString(VQFileExt::GetLowerExtension(track));
        for (const QString& key : {u"name"_s, u"artist"_s, u"album"_s})
            names += u'\n' + values.value(key).toString();
        return names;
    }

    MusicLibrary& m_library;
    std::multimap<QString, std::string> m_byNames;
};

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
    for (const std::string& folder : {m_folder.path(), VQAppSupportFolder()}) {
        const QStorageInfo disk(QFile::decodeName(folder.c_str()));
        if (!disk.isValid()) continue;
        if (disk.isReadOnly()) return u"The disk is write-protected."_s;
        if (disk.bytesAvailable() < enough) return u"The disk is full."_s;
        if (VQFileSystem::FolderExists(folder) && !VQFileSystem::TestFolderWritable(folder))
            return u"You are not permitted to change the folder “"_s + QFile::decodeName(folder.c_str()) +
                   u"”."_s;
    }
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

std::vector<std::string> MusicLibrary::tracks(const MusicPlaylist& playlist) {
    if (playlist.specialKind != MusicPlaylist::Own) return m_database.paths(kindOfTracks(playlist));
    return fileOf(playlist)->songs(m_folder.path());
}

int MusicLibrary::count(const MusicPlaylist& playlist) {
    if (playlist.specialKind != MusicPlaylist::Own) return m_database.count(kindOfTracks(playlist));
    return fileOf(playlist)->count();
}

bool MusicLibrary::hasFiles(const MusicPlaylist& playlist) {
    if (playlist.specialKind == MusicPlaylist::Own) return fileOf(playlist)->hasFiles(m_folder.path());
    return std::ranges::any_of(tracks(playlist), VQFileInfo::IsFile);
}

bool MusicLibrary::isRefused(const std::string& file) {
    return VQPlaylistFormatOfPath(file) != VQPlaylistFormat_None ||
           VQFileTypeIsImage(VQFileExt::GetLowerExtension(file)) || VQFileSizeOfPath(file) == 0;
}

bool MusicLibrary::takeOver(const std::string& track, const SongTags& tags) {
    return change(track, VQTunesTrackApplyTags(properties(track), tags.texts, whatFileTells(tags)));
}

bool MusicLibrary::refresh(VQProcessInterface& process, const std::vector<std::string>& tracks,
                           const std::function<void(int, bool isRead)>& take) {
    auto together = batch();
    bool isKept = true;
    std::vector<std::optional<SongTags>> read(tracks.size());
    inOrder(
        process, int(tracks.size()), [&](int at) { read[at] = SongTags::read(tracks[at]); },
        [&](int at) {
            const bool isTaken = read[at] && takeOver(tracks[at], *read[at]);
            if (read[at] && !isTaken) isKept = false;
            take(at, isTaken);
            read[at].reset();
        });
    return together.store() && isKept;
}

std::optional<std::vector<std::string>> MusicLibrary::add(VQProcessInterface& process,
                                                          const std::vector<std::string>& files,
                                                          const MusicPlaylist& playlist,
                                                          const std::function<void(int)>& begin) {
    if (!playlist.isPlain()) return std::nullopt;
    std::vector<std::string> tracks, added;
    for (const std::string& file : files) {
        const std::string track = VQPathStandardize(file);
        const bool isTaken = fitsIntoPlaylist(track, VQPlaylistFormat_M3U) && !isRefused(track);
        tracks.push_back(isTaken ? track : std::string());
    }
    const std::vector<std::string> listed = this->tracks(playlist);
    std::vector<PlaylistFile::Song> songs = songsOfList(process, listed);
    FormerTracks gone(*this, listed);
    const bool isKept = refresh(process, tracks, [&](int at, bool isRead) {
        if (begin) begin(at);
        if (!isRead) return;
        const QVariantMap values = properties(tracks[at]);
        songs.push_back({tracks[at], values.value(u"name"_s).toString(), values.value(u"artist"_s).toString(),
                         gone.take(tracks[at])});
        added.push_back(files[at]);
    });
    const bool isAdded = isKept && (songs.empty() || fileOf(playlist)->write(songs, m_folder.path()));
    return isAdded ? std::optional(added) : std::nullopt;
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
    const std::optional<SongTags> tags = SongTags::read(track, true);
    return tags ? Picture::ofFile(tags->cover) : Picture();
}

} // namespace lorimel
