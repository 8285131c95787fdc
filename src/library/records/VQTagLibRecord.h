#pragma once

#include <QImage>
#include <QList>
#include <QString>
#include <QStringList>
#include <QVariant>
#include <functional>
#include <memory>
#include <string>

#include "songs/Song.h"

namespace lorimel {

class VQTagLibRecord;
class VQTagLibRecordArrayController;

using VQTagLibRecordPtr = std::shared_ptr<VQTagLibRecord>;
using Records = QList<VQTagLibRecordPtr>;

// What a job has made of the copy of a song, and the fields that have other values since.
struct ChangedSong {
    Song before, after;
    Fields fields = after.differences(before);
};

// The place of a song in a table, for the main thread alone. Jobs work on copies of the song and bring them
// back with `take`. Every change is announced by the list of records that it is in.
class VQTagLibRecord : public std::enable_shared_from_this<VQTagLibRecord> {
  public:
    enum LoadError : unsigned {
        NoError = 0,
        InvalidTags = 1,
        FileMissing = 2,
        NoPermission = 3,
        CouldNotOpen = 4
    };

    explicit VQTagLibRecord(Song song);

    const Song& song() const { return m_song; }
    // Brings back what a job has made. Edits made here since then stay on top. Answers which values are
    // others now.
    Fields take(ChangedSong song);

    // Values by key: text for the tag keys and file facts, a QImage for "image" (which also takes a
    // Picture), numbers for the sort values.
    // An unknown or empty key gives nothing and takes nothing. What a key does not accept leaves the old
    // value.
    QVariant valueForKey(const QString& key) const;
    QString textForKey(const QString& key) const; // empty for what is no text
    void setValueForKey(const QVariant& value, const QString& key);
    bool setValueAndCheck(const QVariant& value, const QString& key); // true: the stored value is another now

    std::string path() const;
    LoadError loadError() const;
    bool hasLoadError() const { return loadError() != NoError; }
    bool hasAudioProperties() const;

    bool hasWriteError() const;
    bool hasRenameError() const;

    // Changes since loading.
    bool isModified() const;
    bool isModified(const QString& key) const;

    // May it be edited, and if not, why? "{{TITLE}}" in a message stands for the column's title.
    bool isReadOnly() const;
    bool isEditable(QString* message = nullptr) const;
    bool isEditable(const QString& key, QString* message = nullptr) const;

    // Artwork. The picture of the file is read when it is asked for.
    bool hasImage() const;
    QImage image() const;

  private:
    friend class VQTagLibRecordArrayController;
    template <typename Change>
    auto change(Change change);

    Song m_song;
    VQTagLibRecordArrayController* m_list = nullptr;
    bool m_isCountedAsModified = false;                         // there
    const VQTagLibRecordArrayController* m_announcer = nullptr; // whose next notice names this record
};

// Copies for a job, and the way back: it made `after` of `before`.
QList<Song> songsOf(const Records& records);
void takeSongs(const Records& records, const QList<Song>& before, const QList<Song>& after);
Records recordsOf(const QList<Song>& songs); // new ones

} // namespace lorimel
