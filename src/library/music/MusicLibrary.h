#pragma once

#include <QString>
#include <QVariantMap>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <vector>

#include "music/PlaylistFile.h"
#include "music/PlaylistFolder.h"
#include "music/TrackDatabase.h"
#include "pictures/Picture.h"

namespace lorimel {

class VQProcessInterface;

struct SongTags;

// A playlist as it was found. When it is gone meanwhile, it has no songs any more.
struct MusicPlaylist {
    enum Kind : quint32 {
        Own = fourLetters("kNon"),      // a file in the music folder
        AllSongs = fourLetters("kSpL"), // the two that are always there
        AllMusic = fourLetters("kSpZ"),
    };
    Kind specialKind = Own;
    QString name;
    QString persistentID;
    bool smart = false; // takes no songs: it is not of the M3U kind, or lies deeper in the music folder
    QString folderName; // empty directly in the music folder
    std::string path;   // of its file

    bool isPlain() const { return specialKind == Own && !smart; }
};

// Posted when a damaged database was put aside; "path" tells where it is now.
inline constexpr char kMusicLibraryDamaged[] = "MusicLibraryDamaged";

// The music library of the desktop: the playlists in the user's music folder, which all players share, and
// beside them a database for what no playlist can hold. A track is named by the absolute, clean path of its
// file, see `trackOf`. Nothing here ever writes into a song.
//
// May be used from any thread. What is gone answers nothing; what cannot be done answers false.
class MusicLibrary {
  public:
    MusicLibrary(std::string musicFolder, std::string databasePath);
    ~MusicLibrary();

    static MusicLibrary& shared();
    static void replaceShared(std::unique_ptr<MusicLibrary> library); // for tests; null: the user's own again

    const std::string& folder() const { return m_folder.path(); }

    // Whether its files can be read and written.
    bool isUsable();
    QString obstacle() const; // why nothing can be kept, where that shows: "The disk is full."

    // Those that are always there first, then the others by name.
    std::vector<MusicPlaylist> playlists();
    // Makes it unless there is one. The name must be possible.
    bool createPlaylist(const QString& name);
    // The name as a file can have it.
    static QString possibleName(const QString& name);

    // The track whose file this is, by whatever links it is reached, and whatever it was called before.
    std::string trackOf(const std::string& path, const SongTags* tags = nullptr);
    // By its former name, if that is what the library knows; empty when it knows another song by this name.
    // Tags that were read already save a look at the file.
    std::string findTrack(const std::string& path, const SongTags* tags = nullptr);

    // A file that has several names stands there by one of them.
    std::vector<std::string> tracks(const MusicPlaylist& playlist);
    int count(const MusicPlaylist& playlist);
    bool hasFiles(const MusicPlaylist& playlist); // of some track

    // Reads the tags of the files and puts them at the end of a plain playlist. Answers those that were
    // taken; of a stopped job those it had got to. `begin` learns the place of each file in its turn.
    // Nothing when the library could not keep them; a FileError tells why the list cannot be written.
    std::optional<std::vector<std::string>> add(VQProcessInterface& process,
                                                const std::vector<std::string>& files,
                                                const MusicPlaylist& playlist,
                                                const std::function<void(int)>& begin = {});
    // Playlists, pictures and empty files are not taken.
    static bool isRefused(const std::string& file);

    // Takes over the tags of the files, and makes the tracks that there were none of. `take` learns of each
    // in its turn whether that could be done. False when the library could not keep what was read.
    bool refresh(VQProcessInterface& process, const std::vector<std::string>& tracks,
                 const std::function<void(int at, bool isRead)>& take);

    // Makes tracks of the songs in playlists that others have written. False when it was stopped.
    bool update(VQProcessInterface& process);

    using SearchIn = TrackDatabase::SearchIn;
    std::vector<std::string> search(const MusicPlaylist& playlist, const QString& text, SearchIn field);

    // All values of a track in one snapshot, under the names of the track properties, and its number as "id".
    QVariantMap properties(const std::string& track) { return m_database.properties(track); }
    // With what its file tells since it was written anew.
    QVariantMap currentProperties(const std::string& track);
    bool change(const std::string& track, const QVariantMap& changes);

    // The cover that was set, else that of the file. An empty picture file leaves the track without any.
    Picture cover(const std::string& track);
    bool setCover(const std::string& track, const QByteArray& image) {
        return m_database.setCover(track, image);
    }

    // See TrackDatabase::Batch.
    TrackDatabase::Batch batch() { return TrackDatabase::Batch(m_database); }

  private:
    std::shared_ptr<PlaylistFile> fileOf(const MusicPlaylist& playlist);
    using TagsTaken = std::function<void(int at, const SongTags* tags)>;
    void readTags(VQProcessInterface& process, const std::vector<std::string>& files, const TagsTaken& take);
    bool isOtherSong(const std::string& track, const FileState& file, const SongTags* tags);
    std::string trackWithTags(const std::string& path, const SongTags& tags);
    bool takeOver(const std::string& track, const SongTags& tags);
    std::vector<PlaylistFile::Song> linesFor(VQProcessInterface& process,
                                             const std::vector<std::string>& listed,
                                             const std::vector<std::pair<std::string, std::string>>& songs);

    PlaylistFolder m_folder;
    TrackDatabase m_database;
    std::mutex m_mutex;
    std::map<std::string, std::shared_ptr<PlaylistFile>> m_files;
};

} // namespace lorimel
