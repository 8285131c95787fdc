#pragma once

#include <QByteArray>
#include <QString>
#include <QVariantMap>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "files/FileStamp.h"
#include "files/Sqlite.h"

namespace lorimel {

constexpr quint32 fourLetters(const char (&code)[5]) {
    return quint32(code[0]) << 24 | quint32(code[1]) << 16 | quint32(code[2]) << 8 | quint32(code[3]);
}

enum MediaKind : quint32 { MediaKindMusic = fourLetters("kMdS"), MediaKindMusicVideo = fourLetters("kVdV") };

// The number of a song's row; 0 is none.
using Track = qint64;

// What the library knows of songs and no playlist can hold, in an SQLite file with a row for each song. May
// be used from any thread, and by several processes. What cannot be read is empty, what cannot be written
// answers false or 0.
class TrackDatabase {
  public:
    explicit TrackDatabase(std::string path);

    const std::string& path() const { return m_path; }
    bool isUsable();

    // A damaged file is put aside and begun anew. Called once for each, on the thread that found it.
    std::function<void(const std::string& keptAs)> onDamage;

    Track trackOf(const FileStamp& file); // whatever it is called by now
    Track trackAt(const std::string& path);
    // The same song has another file now.
    void replaceFile(const FileStamp& old, const FileStamp& now);

    // The values that are there, "path" among them; nothing for an unknown track.
    QVariantMap properties(Track track);
    // Track 0 becomes a new one. Another track that had the same path has none any more.
    Track change(Track track, const std::function<void(QVariantMap& properties)>& change);

    // Answers the number that a track's property "cover" takes; 0 for a song that is to have none.
    qint64 keepCover(const QByteArray& image);
    std::optional<QByteArray> cover(Track track); // nothing when none was set
    void removeUnusedCovers();

    // All songs or those of one kind, in the order in which they came.
    int count(std::optional<MediaKind> kind);
    std::vector<std::string> paths(std::optional<MediaKind> kind);
    enum class SearchIn { Name, Album, Artist };
    // Those whose value is the text, in any letter case.
    std::vector<Track> search(SearchIn field, const QString& text);

    SharedSqlite::Batch batch() { return SharedSqlite::Batch(m_file); }

  private:
    std::unique_ptr<Sqlite> open();
    void putAside();

    const std::string m_path;
    FileStamp m_openedFile;
    SharedSqlite m_file;
};

} // namespace lorimel
