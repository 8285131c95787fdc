#pragma once

#include <QImage>
#include <QString>
#include <QStringList>
#include <QVariant>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class VQTagLibRecord;

using VQTagLibRecordPtr = std::shared_ptr<VQTagLibRecord>;

// Who holds the record of a table; called on the thread of the change.
class VQTagLibRecordOwner {
  public:
    virtual ~VQTagLibRecordOwner() = default;
    virtual void valuesChanged() = 0;
    virtual void isModifiedChanged(VQTagLibRecord& record) = 0;
    virtual void imageChanged(VQTagLibRecord& record) = 0; // thumbnails of it are outdated
};

// One media file of a table: its tag values as text under fixed key names, the facts of the file, its audio
// properties, its artwork, and the values as they were loaded.
//
// The main thread reads and edits a record while workers load or save it: the values are guarded by a short
// lock of their own, the use of the file by another that is held for the whole load or save.
class VQTagLibRecord : public std::enable_shared_from_this<VQTagLibRecord> {
  public:
    enum LoadFlags : unsigned { LoadAudioProperties = 1 };
    enum LoadError : unsigned {
        NoError = 0,
        InvalidTags = 1,
        FileMissing = 2,
        NoPermission = 3,
        CouldNotOpen = 4
    };

    static VQTagLibRecordPtr make(const std::string& path, unsigned flags = 0);
    ~VQTagLibRecord();

    // The 87 keys whose values are tracked and saved, in their fixed order; and those edited as several
    // lines.
    static const QStringList& tagKeys();
    static const QStringList& editableTextKeys();

    // Values by key: text for the tag keys and file facts, a QImage for "image", numbers for the sort values.
    // An unknown or empty key gives nothing and takes nothing. What a key does not accept leaves the old
    // value.
    QVariant valueForKey(const QString& key) const;
    QString textForKey(const QString& key) const; // empty for what is no text
    // All tag texts that are not empty, each with the place of its key in `tagKeys`: for those who would
    // otherwise ask for most of the keys. The visitor must not call the record.
    void visitTexts(const std::function<void(int key, const QString& text)>& visit) const;
    void setValueForKey(const QVariant& value, const QString& key);
    bool setValueAndCheck(const QVariant& value, const QString& key); // true: the stored value is another now

    // Loading.
    void loadWithPath(const std::string& path, unsigned flags);
    void loadAudioProperties();
    void unloadTag(); // forgets the picture that was read from the file; never waits
    std::string path() const;
    LoadError loadError() const;
    bool hasLoadError() const { return loadError() != NoError; }
    bool hasAudioProperties() const;

    // Writes every value; `saveModified` those that were edited, and is true when there are none. Then the
    // record is loaded anew. False: see hasWriteError and hasRenameError.
    bool save();
    bool save(unsigned tagFormatFlags);
    bool saveModified();
    unsigned saveFlags() const;
    bool hasWriteError() const;
    bool hasRenameError() const;

    // Drops all edits, removes every tag of the file and loads it anew. Holds the same locks as a save.
    bool stripTags();

    // Changes since loading; `isModified()` costs nothing.
    bool isModified() const;
    bool isModified(const QString& key) const;
    QStringList modifiedKeys() const;
    void revertAllValues();
    void revertValueForKey(const QString& key);

    // For many texts of many records, quicker than one by one. Both answer how many have changed.
    using TagKeySet = std::vector<bool>; // by place in `tagKeys`
    static TagKeySet tagKeySet(const QStringList& keys);
    int clearTexts(const TagKeySet& keys);
    int revertTexts(const TagKeySet& keys);

    // May it be edited, and if not, why? "{{TITLE}}" in a message stands for the column's title.
    bool isReadOnly() const;
    bool isEditable(QString* message = nullptr) const;
    bool isEditable(const QString& key, QString* message = nullptr) const;

    // Accepts a value for a key and gives it its normal form, or tells in `error` why not.
    bool validateValue(QVariant& value, const QString& key, QString* error = nullptr) const;

    // Artwork. The picture of the file is read when it is asked for.
    bool hasImage() const;
    QImage image() const;

    void setOwner(const std::shared_ptr<VQTagLibRecordOwner>& owner);
    bool isOwnedBy(const VQTagLibRecordOwner* owner) const;

  private:
    class Edit;
    struct Private;

    VQTagLibRecord();
    bool save(unsigned tagFormatFlags, bool onlyEdited);
    void load(const std::string& path, unsigned flags);
    void reload(const std::string& path); // all that had been read before
    void setImage(const QImage& image);

    std::unique_ptr<Private> d;
};
