#pragma once

#include <QList>
#include <QObject>
#include <QStringList>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "records/SongJobs.h"
#include "records/VQTagLibRecord.h"

namespace lorimel {

// What has happened to the records of a table.
struct RecordsChange {
    enum Rows {
        Stay,    // only values are others
        Added,   // at the end
        Changed, // removed, sorted, filtered or moved
    };
    Rows rows = Stay;
    Records before = {};  // the rows as they were, when they have `Changed`
    Records records = {}; // whose values have changed, each once
    Fields fields = {};   // which ones, of any of them; facts are not among them
};

// Drops the cached thumbnail of a record; the cells register the real one.
class ArtworkCacheInterface {
  public:
    virtual ~ArtworkCacheInterface() = default;
    virtual void removeImageForRecord(const VQTagLibRecord& record) = 0;
    virtual void removeAllImages() = 0;
};

// By what the rows are sorted.
struct SortDescriptor {
    enum Comparison { Text, Number };
    QString key;
    Comparison comparison = Text;
    bool ascending = true;
    bool operator==(const SortDescriptor&) const = default;
};

// The records of one table. All of them are "unarranged"; the table's rows are the arranged ones, that is
// filtered and sorted when that was last asked for. New records stay at the end until the next sort.
// Main thread only; the long jobs take copies of what they work on.
//
// Whoever shows the records listens to `changed`, and whoever changes them tells nobody.
class VQTagLibRecordArrayController : public QObject {
    Q_OBJECT

  public:
    explicit VQTagLibRecordArrayController(QObject* parent = nullptr);
    ~VQTagLibRecordArrayController() override;
    void cleanup();
    static const QList<VQTagLibRecordArrayController*>& all(); // those of every window

    const Records& unarrangedObjects() const;
    const Records& arrangedObjects() const;
    int arrangedCount() const;
    int unarrangedCount() const;
    bool isEmpty() const; // no arranged record
    bool isModifiedUnarranged() const;
    bool isModifiedArranged() const;
    int hiddenModifiedCount() const; // by a filter
    void announceNow();              // the values that have changed, without waiting for the event loop

    bool isIndexValid(int index) const;
    VQTagLibRecordPtr objectAtIndexSafe(int index) const;
    // Among the arranged, -1 when it is not; in constant time.
    int indexOfObject(const VQTagLibRecord* record) const;

    void addObjects(const Records& records);
    void removeObjects(const Records& records);
    void clearAllContent();

    void setSortDescriptors(const QList<SortDescriptor>& descriptors);
    QList<SortDescriptor> sortDescriptors() const;
    void rearrangeObjects();
    void filterWithObjects(const Records& records); // some of the unarranged ones, in their order
    void clearFilter();
    // Moves a block of rows as far as there is room. False, and nothing moved, for rows that do not exist.
    bool moveArrangedObjectsToPositions(int offset, int fromIndex, int toIndex);

    void setArtworkCache(std::shared_ptr<ArtworkCacheInterface> cache);

    // Folders.
    struct FolderSummary {
        QString summary;
        std::string folder;
    };
    FolderSummary folderSummary() const; // for the title of the window; empty without records
    Records objectsWithoutRecords(const Records& records) const; // those whose files the table does not show

  Q_SIGNALS:
    // Of rows at once, of values once for all that change in one turn of the event loop.
    void changed(const RecordsChange& change);

  private:
    struct Private;
    friend class VQTagLibRecord;
    void recordHasChanged(VQTagLibRecord& record, const Fields& fields);
    void join(VQTagLibRecord& record);
    void leave(VQTagLibRecord& record);
    void countAsModified(VQTagLibRecord& record, bool isModified);
    RecordsChange takeWaitingChange();
    template <typename Change>
    void changeRows(RecordsChange::Rows rows, Change change);

    std::unique_ptr<Private> d;
};

} // namespace lorimel
