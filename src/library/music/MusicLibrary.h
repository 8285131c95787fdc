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
#include "songs/Song.h"

namespace lorimel {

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
// beside them a database for what no playlist can hold. Nothing here ever writes into a song.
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

    std::vector<std::string> files(const MusicPlaylist& playlist);
    int count(const MusicPlaylist& playlist);
    bool hasFiles(const MusicPlaylist& playlist); // that exist

    // Puts the songs at the end of a plain playlist. One that is in it keeps its line, also when it has
    // another name now. A FileError tells why the list cannot be written.
    bool add(const QList<Song>& songs, const MusicPlaylist& playlist);
    // Playlists, pictures, empty files and damaged songs are not taken.
    static bool takes(const Song& song);

    // A song is known by the number and the birth of its file, else by its path, if the title, the artist and
    // the album are still the same. 0 when the library does not know it.
    Track trackOf(const std::string& file);
    using SearchIn = TrackDatabase::SearchIn;
    std::vector<Track> search(SearchIn field, const QString& text) { return m_database.search(field, text); }
    // Under the names of the track properties.
    QVariantMap properties(Track track) { return m_database.properties(track); }
    Picture cover(Track track); // the one that was kept, else that of the file

    // Makes the song's tags those of the file's track, and adds the other properties. A rating that only the
    // library knows stays.
    bool takeOver(const std::string& file, const Song& song, const QVariantMap& others = {});
    // Songs that were saved may have new files. They stay the tracks that they were.
    void follow(const QList<Song>& before, const QList<Song>& saved);
    qint64 keepCover(const QByteArray& image) { return m_database.keepCover(image); } // property "cover"
    void removeUnusedCovers() { m_database.removeUnusedCovers(); }

    SharedSqlite::Batch batch() { return m_database.batch(); }

  private:
    std::shared_ptr<PlaylistFile> fileOf(const MusicPlaylist& playlist);
    Track find(const std::string& file, const std::function<Song()>& read);

    PlaylistFolder m_folder;
    TrackDatabase m_database;
    std::mutex m_mutex;
    std::map<std::string, std::shared_ptr<PlaylistFile>> m_files;
};

} // namespace lorimel
