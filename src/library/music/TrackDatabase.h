#pragma once

#include <QByteArray>
#include <QString>
#include <QVariantMap>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace lorimel {

class Sqlite;

constexpr quint32 fourLetters(const char (&code)[5]) {
    return quint32(code[0]) << 24 | quint32(code[1]) << 16 | quint32(code[2]) << 8 | quint32(code[3]);
}

enum MediaKind : quint32 { MediaKindMusic = fourLetters("kMdS"), MediaKindMusicVideo = fourLetters("kVdV") };

// What the library knows of songs and no playlist can hold, in an SQLite file. A song is named by the path of
// its file. May be used from any thread, and by several processes. What cannot be read is empty, what cannot
// be written answers false.
class TrackDatabase {
  public:
    explicit TrackDatabase(std::string path);
    ~TrackDatabase();

    const std::string& path() const { return m_path; }
    bool isUsable();

    // A damaged file is put aside and begun anew. Called once for each, on the thread that found it.
    std::function<void(const std::string& keptAs)> onDamage;

    // The values that are there, and "id"; nothing for an unknown song.
    QVariantMap properties(const std::string& path);
    // Of a song that is unknown until then, too. A null value removes one.
    bool change(const std::string& path, const QVariantMap& changes);

    // Songs whose file had this number when it was read, which others may have on other disks.
    struct KnownFile {
        std::string path;
        qint64 made = 0;
    };
    std::vector<KnownFile> filesOfNumber(quint64 number);
    // The song is called `path` from now on, and keeps its row; what stood there already joins it. With the
    // number of its file, other songs that had one of the two names lose it.
    bool renameSong(const std::string& formerPath, const std::string& path, quint64 number = 0);
    // Until its file is found under another name, the song has none.
    bool takeName(const std::string& path);
    std::string laterPath(const std::string& formerPath); // empty when the song was never renamed

    // Nothing when none was set; an empty picture when the song is to have none.
    std::optional<QByteArray> cover(const std::string& path);
    bool setCover(const std::string& path, const QByteArray& image);

    // All songs or those of one kind, in the order in which they came.
    int count(std::optional<MediaKind> kind);
    std::vector<std::string> paths(std::optional<MediaKind> kind);
    enum class SearchIn { Name, Album, Artist };
    // Those whose value is the text, in any letter case.
    std::vector<std::string> search(SearchIn field, const QString& text, std::optional<MediaKind> kind);
    // Those called like that whose files have one of these sizes in bytes and milliseconds.
    std::vector<std::string> search(SearchIn field, const QString& text, qint64 size, qint64 length);

    // Which state of a playlist file was read last.
    std::string listState(const std::string& listPath);
    bool setListState(const std::string& listPath, const std::string& state);

    // What is changed while one exists is stored together, about every second: each time takes as long as the
    // disk needs.
    class Batch {
      public:
        explicit Batch(TrackDatabase& database);
        ~Batch();
        bool store(); // now
        Batch(const Batch&) = delete;
        Batch& operator=(const Batch&) = delete;

      private:
        TrackDatabase& m_database;
    };

  private:
    template <typename Work>
    auto use(Work work);
    template <typename Work>
    bool write(Work work);
    void open();
    bool endTransaction(const char* how);
    void putAside();

    const std::string m_path;
    std::mutex m_mutex;
    std::unique_ptr<Sqlite> m_file;
    std::pair<quint64, quint64> m_openedFile; // device and number
    int m_batches = 0;
    qint64 m_transactionBegan = 0;
};

} // namespace lorimel
