/*
 * Holds the records of a table and turns their changes into `changed` signals. Changes of rows go
 * through `changeRows`, which signals at once; changes of values arrive in `recordHasChanged`,
 * gather in `d->waiting` and go out together later, or with the next change of rows if that comes
 * first. `d->all` has every record, while `d->filtered` has the shown ones as long as
 * `d->isFiltered` is set. Each record points back to its list and carries its own mark for the
 * count of modified ones, so `join` and `leave` must accompany every change of membership.
 */
#include "records/VQTagLibRecordArrayController.h"

#include <QPointer>
#include <QSet>
#include <algorithm>

#include "jobs/Job.h"
#include "platform/MainQueue.h"
#include "records/RecordSort.h"
#include "records/VQTagLibRecordArrayController_Private.h"

namespace lorimel {

// What the records tell

void VQTagLibRecordArrayController::join(VQTagLibRecord& record) {
    // The mark of being counted lies in the record, so the former list has to give up its count
    // before this one takes over. Otherwise that list would stay modified for good.
    if (record.m_list) record.m_list->countAsModified(record, false);
    record.m_list = this;
    if (d->artworkCache) d->artworkCache->removeImageForRecord(record);
    countAsModified(record, record.isModified());
}

// It may be in another list already.
void VQTagLibRecordArrayController::leave(VQTagLibRecord& record) {
    if (d->artworkCache) d->artworkCache->removeImageForRecord(record);
    if (record.m_list != this) return;
    countAsModified(record, false);
    record.m_list = nullptr;
}

void VQTagLibRecordArrayController::countAsModified(VQTagLibRecord& record, bool isModified) {
    // The count moves only when the mark flips: a second edit of a modified record adds nothing,
    // and undoing both takes away one.
    if (std::exchange(record.m_isCountedAsModified, isModified) != isModified)
        d->modifiedCount += isModified ? 1 : -1;
}

// Comes for every change of every record.
void VQTagLibRecordArrayController::recordHasChanged(VQTagLibRecord& record, const Fields& fields) {
    countAsModified(record, record.isModified());
    if (d->artworkCache && fields.contains("image")) d->artworkCache->removeImageForRecord(record);

    // Only the first change of a batch posts a notice, so this test has to come before the record
    // is appended below. The list may be gone when the notice runs, hence the QPointer.
    if (d->waiting.records.isEmpty())
        MainQueue::post([self = QPointer(this)] {
            if (self) self->announceNow();
        });
    d->waiting.fields |= fields;
    // `m_announcer` shows without a search that the record is already waiting here. Five edits of
    // one record give one entry.
    if (std::exchange(record.m_announcer, this) != this) d->waiting.records.append(record.shared_from_this());
}

RecordsChange VQTagLibRecordArrayController::takeWaitingChange() {
    const RecordsChange change = std::exchange(d->waiting, {});
    // Without clearing the marks, later changes of these records would never be listed again. A
    // mark set by another list is left to that list.
    for (const VQTagLibRecordPtr& record : change.records)
        if (record->m_announcer == this) record->m_announcer = nullptr;
    return change;
}

void VQTagLibRecordArrayController::announceNow() {
    // A change of rows may have taken the waiting values along, and then the posted notice finds
    // nothing to send. The batch is emptied before the signal goes out, so edits made by a
    // receiver start a new one.
    if (!d->waiting.records.isEmpty()) Q_EMIT changed(takeWaitingChange());
}

// Controller

namespace {

QList<VQTagLibRecordArrayController*>& allLists() {
    // Never deleted, so lists that are destroyed late in the program's end can still remove
    // themselves.
    static auto* const lists = new QList<VQTagLibRecordArrayController*>;
    return *lists;
}

} // namespace

VQTagLibRecordArrayController::VQTagLibRecordArrayController(QObject* parent)
    : QObject(parent), d(std::make_unique<Private>()) {
    allLists().append(this);
}

const QList<VQTagLibRecordArrayController*>& VQTagLibRecordArrayController::all() {
    return allLists();
}

VQTagLibRecordArrayController::~VQTagLibRecordArrayController() {
    allLists().removeOne(this);
    // Clearing the content would emit `changed` from a half-destroyed object. It is still needed:
    // records are shared and may outlive the list, and their pointers to it must be reset.
    blockSignals(true);
    cleanup();
}

void VQTagLibRecordArrayController::cleanup() {
    constexpr int fewRecords = 5'000;
    const bool hadMany = unarrangedCount() > fewRecords;
    MainQueue::cancelAll(this);
    clearAllContent();
    d->artworkCache.reset();
    if (hadMany) giveMemoryBack();
}

void VQTagLibRecordArrayController::setArtworkCache(std::shared_ptr<ArtworkCacheInterface> cache) {
    d->artworkCache = std::move(cache);
}

// Contents

const Records& VQTagLibRecordArrayController::unarrangedObjects() const {
    return d->all;
}
const Records& VQTagLibRecordArrayController::arrangedObjects() const {
    return d->arranged();
}
int VQTagLibRecordArrayController::arrangedCount() const {
    return int(d->arranged().size());
}
int VQTagLibRecordArrayController::unarrangedCount() const {
    return int(d->all.size());
}
bool VQTagLibRecordArrayController::isEmpty() const {
    return d->arranged().isEmpty();
}
bool VQTagLibRecordArrayController::isModifiedUnarranged() const {
    return d->modifiedCount > 0;
}
bool VQTagLibRecordArrayController::isModifiedArranged() const {
    if (d->modifiedCount == 0 || !d->isFiltered) return d->modifiedCount > 0;
    return std::ranges::any_of(d->filtered, &VQTagLibRecord::m_isCountedAsModified);
}
int VQTagLibRecordArrayController::hiddenModifiedCount() const {
    if (d->modifiedCount == 0 || !d->isFiltered) return 0;
    // With 5 modified records, 3 of them among the filtered, 2 are hidden.
    return d->modifiedCount - int(std::ranges::count_if(d->filtered, &VQTagLibRecord::m_isCountedAsModified));
}

bool VQTagLibRecordArrayController::isIndexValid(int index) const {
    return index >= 0 && index < arrangedCount();
}

VQTagLibRecordPtr VQTagLibRecordArrayController::objectAtIndexSafe(int index) const {
    return isIndexValid(index) ? d->arranged()[index] : nullptr;
}

int VQTagLibRecordArrayController::indexOfObject(const VQTagLibRecord* record) const {
    if (!d->rowsAreValid) {
        const Records& records = d->arranged();
        d->rows.clear();
        d->rows.reserve(records.size());
        // Built on the first question after a change of rows. Going backwards lets the lowest row
        // win if a record stands in several.
        for (int row = int(records.size()) - 1; row >= 0; --row) d->rows[records[row].get()] = row;
        d->rowsAreValid = true;
    }
    return d->rows.value(record, -1);
}

// Changes of the rows

namespace {

QSet<const VQTagLibRecord*> setOf(const Records& records) {
    QSet<const VQTagLibRecord*> set;
    set.reserve(records.size());
    for (const VQTagLibRecordPtr& record : records) set.insert(record.get());
    return set;
}

} // namespace

template <typename Change>
void VQTagLibRecordArrayController::changeRows(RecordsChange::Rows rows, Change change) {
    // The old rows are kept only for `Changed`; added records leave the earlier rows where they
    // were.
    const Records before = rows == RecordsChange::Changed ? d->arranged() : Records();
    change();
    // Has to happen before the signal, whose receivers may ask for the row of a record.
    d->rowsAreValid = false;
    RecordsChange announced = takeWaitingChange();
    announced.rows = rows;
    announced.before = before;
    Q_EMIT changed(announced);
}

// New records are seen even while a filter hides others.
void VQTagLibRecordArrayController::addObjects(const Records& records) {
    if (records.isEmpty()) return;
    changeRows(RecordsChange::Added, [&] {
        for (const VQTagLibRecordPtr& record : records) join(*record);
        d->all.append(records);
        d->folderSummary.reset();
        if (d->isFiltered) d->filtered.append(records);
    });
}

void VQTagLibRecordArrayController::removeObjects(const Records& records) {
    if (records.isEmpty()) return;
    const QSet<const VQTagLibRecord*> removed = setOf(records);
    changeRows(RecordsChange::Changed, [&] {
        for (Records* list : {&d->all, &d->filtered})
            list->removeIf([&](const VQTagLibRecordPtr& record) { return removed.contains(record.get()); });
        d->folderSummary.reset();
        for (const VQTagLibRecordPtr& record : records) leave(*record);
    });
}

void VQTagLibRecordArrayController::clearAllContent() {
    if (d->artworkCache) d->artworkCache->removeAllImages();
    // This copy keeps the records alive until `leave` has reset their pointers to the list.
    const Records records = d->all;
    if (records.isEmpty()) return;
    changeRows(RecordsChange::Changed, [&] {
        d->all.clear();
        d->folderSummary.reset();
        d->isFiltered = false;
        d->filtered.clear();
        for (const VQTagLibRecordPtr& record : records) leave(*record);
    });
}

// Sorting and filtering

void VQTagLibRecordArrayController::setSortDescriptors(const QList<SortDescriptor>& descriptors) {
    d->sortDescriptors = descriptors;
    rearrangeObjects();
}

QList<SortDescriptor> VQTagLibRecordArrayController::sortDescriptors() const {
    return d->sortDescriptors;
}

void VQTagLibRecordArrayController::rearrangeObjects() {
    changeRows(RecordsChange::Changed, [&] {
        sortRecords(d->all, d->sortDescriptors);
        if (!d->isFiltered) return;
        // The filter is put into the new order by walking the sorted records: if C and B are shown
        // and sorting gives A B C, the filter becomes B C. The set's bare pointers stay valid
        // because `d->all` still owns the records.
        const QSet<const VQTagLibRecord*> shown = setOf(std::exchange(d->filtered, {}));
        for (const VQTagLibRecordPtr& record : std::as_const(d->all))
            if (shown.contains(record.get())) d->filtered.append(record);
    });
}

void VQTagLibRecordArrayController::filterWithObjects(const Records& records) {
    changeRows(RecordsChange::Changed, [&] {
        // An empty filter is still a filter and shows no rows. The records aren't joined here, so
        // they must already belong to the list, and moving rows relies on their order.
        d->isFiltered = true;
        d->filtered = records;
    });
}

void VQTagLibRecordArrayController::clearFilter() {
    if (!d->isFiltered) return;
    changeRows(RecordsChange::Changed, [&] {
        d->isFiltered = false;
        d->filtered.clear();
    });
}

bool VQTagLibRecordArrayController::moveArrangedObjectsToPositions(int offset, int fromIndex, int toIndex) {
    if (!isIndexValid(fromIndex) || !isIndexValid(toIndex)) return false;
    const auto [low, high] = std::minmax(fromIndex, toIndex);
    // What has no room to move stays behind the others.
    const int first = offset < 0 ? std::max(low, -offset) : low;
    // With 10 rows, moving rows 5 to 8 down by 3 gives `last` = 6: rows 5 and 6 go to 8 and 9, and
    // the former 7 and 8 end up before them.
    const int last = offset > 0 ? std::min(high, arrangedCount() - 1 - offset) : high;
    if (offset == 0 || first > last) return true;

    changeRows(RecordsChange::Changed, [&] {
        Records rows = d->arranged();
        const auto begin = rows.begin();
        if (offset < 0)
            std::rotate(begin + first + offset, begin + first, begin + last + 1);
        else
            std::rotate(begin + first, begin + last + 1, begin + last + 1 + offset);
        if (d->isFiltered) {
            // The hidden records keep their places among them.
            auto before = d->filtered.cbegin(), now = rows.cbegin();
            // The places of the shown records in `d->all` are refilled in the new order: with A B
            // C D and B D shown, moving D before B gives A D C B. `before` walks the old filter,
            // which may be replaced only after the loop.
            for (VQTagLibRecordPtr& record : d->all) {
                if (before == d->filtered.cend()) break;
                if (record != *before) continue;
                record = *now++;
                ++before;
            }
            d->filtered = rows;
        } else {
            d->all = rows;
        }
    });
    return true;
}

} // namespace lorimel
