#pragma once

#include <QSharedDataPointer>
#include <QString>
#include <QVariant>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "pictures/Picture.h"
#include "songs/Fields.h"

namespace lorimel {

class VQProcessInterface;
class VQTagFile;
struct FileStamp;

// A song is a value: what was read of a file, and the edits that the file does not have yet. A copy costs
// next to nothing and is independent, as with a QString: whoever works in the background has one.
class Song {
  public:
    enum ReadFlags : unsigned { WithSound = 1 };
    enum class ReadError { None, InvalidTags, FileMissing, NoPermission, CouldNotOpen };

    Song();
    ~Song();
    Song(const Song&);
    Song(Song&&) noexcept;
    Song& operator=(const Song&);
    Song& operator=(Song&&) noexcept;

    // Never fails: a song that could not be read says so and cannot be edited.
    static Song read(const std::string& path, unsigned flags = 0);
    // Drops the edits. What cannot be read any more keeps the texts it had.
    void readAgain(const std::string& path, unsigned flags = 0);
    void readSound();
    void readSound(VQProcessInterface& job); // what was interrupted knows too little, and stays as it was

    // Nothing has changed since one was copied from the other.
    bool isCopyOf(const Song& other) const { return d == other.d; }

    std::string path() const;
    std::string pathToBe() const; // when its edits are saved
    // Where its file was found, without links. One that somebody has put into the path since leads nowhere.
    std::string place() const;
    const FileStamp& stamp() const; // its state when it was read
    // Both show the same reading of the file. One that was saved has been read again.
    bool hasSameReadingAs(const Song& other) const;
    ReadError readError() const;
    bool hasSound() const;
    bool isReadOnly() const;
    // May it be edited, and if not, why? "{{TITLE}}" stands for the title of the field's column.
    bool isEditable(QString* why = nullptr) const;
    bool isEditable(Field field, QString* why = nullptr) const;

    // The edit, else what was read.
    QString text(Field field) const;
    // Whether there is anything to see: a text of blanks is none.
    bool has(Field field) const;
    // All texts that are not empty, for those who would otherwise ask for most of the fields.
    void visitTexts(const std::function<void(Field field, const QString& text)>& visit) const;
    // What nobody can edit: "size", "duration", and by what a table sorts. Invalid for any other name.
    QVariant fact(const QString& name) const;
    QString textOf(const QString& name) const; // of a field or a fact, as a column shows it

    // The form in which a text is stored, or nothing and the reason why it is refused.
    std::optional<QString> accept(Field field, const QString& text, QString* why = nullptr) const;
    bool set(Field field, const QString& text); // true: another value now; what is refused changes nothing

    bool hasPicture() const;
    QSize pictureSize() const;
    Picture picture() const; // may read the file: for jobs
    bool setPicture(const Picture& picture);

    // Never for a song that is read-only: it can show other values, but nobody could save them.
    bool isEdited() const;
    Fields edited() const;
    void revert(Fields fields);

    // The fields that show another value there. Of the pictures of two readings it says so to be sure.
    Fields differences(const Song& other) const;
    // Takes the value of the field as it is there, even one that nobody could type.
    void adopt(Field field, const Song& other);

    // Opens the file, writes the edits into what stands there now, and reads it again. On failure the edits
    // stay, and `error` tells why. Without flags the tags keep their formats, unless one was chosen. A new
    // file name stays an edit until `rename`.
    enum class Write { Edits, AllShown };
    bool save(unsigned formatFlags = 0, Write what = Write::Edits);
    // Gives the file the name that was edited. When another file has it, with a number: "Song 2.mp3".
    bool rename();
    // Removes every tag of the file, and the edits with them.
    bool strip();
    QString error() const; // of the last save
    bool hasWriteError() const;
    bool wasRepaired() const; // by the last save, which has left the old file beside it
    bool hasRenameError() const;

  private:
    struct File;
    struct Data;

    template <typename Change>
    void changeArtwork(Change change);
    void store(Field field, const QString& text);
    const QString& ownText(Field field) const;
    QString textAsRead(Field field) const;
    QString formatCalled(const QString& text) const;
    std::unique_ptr<VQTagFile> write(unsigned formatFlags, Write what);
    void readWritten(const VQTagFile& tags);
    void show(const std::shared_ptr<File>& file);

    QSharedDataPointer<Data> d;
};

} // namespace lorimel
