/*
 * Spreads one commit over the records whose cells are selected in a column: a copied value,
 * composed file names, track numbers or tags taken from paths. commitToSelection picks one of the
 * last three by name, and the target records come from selectedRecordsOfColumn. File names and
 * path tags share setValuesOfSelection, which computes the texts first and stores them in a second
 * step, while track numbers are set in a plain loop. The operations end by reporting a count.
 */
#include <algorithm>
#include <numeric>
#include <random>

#include "cells/VQTagLibTableCellView.h"
#include "commands/Reports.h"
#include "loadtags/FileNames.h"
#include "loadtags/PathTags.h"
#include "records/RecordJobs.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

// Rows without a record are left out, so the list can be shorter than the selection, and an index
// into it is not a table row.
VQTagLibTableView::Records VQTagLibTableView::selectedRecordsOfColumn(const QString& identifier) const {
    Records records;
    const QList<int> rows = d->tableView->selectedCellRowIndexesForIdentifier(identifier);
    for (const int row : rows)
        if (const VQTagLibRecordPtr record = d->recordController->objectAtIndexSafe(row))
            records.append(record);
    return records;
}

// The value is read back from the record, in the form that its setter gave it.
void VQTagLibTableView::copyCommitedAtEditingValueToSelection_Regular(VQTagLibTableCellView& cellView) {
    const VQTagLibRecordPtr edited = d->recordController->objectAtIndexSafe(cellView.row());
    if (!edited) return;
    const QString identifier = cellView.identifier();
    const QVariant value = edited->valueForKey(identifier);
    // Only cells selected in the edited cell's own column count. The edited record is skipped
    // below because it already holds the value, and records that are not editable keep theirs.
    const Records records = selectedRecordsOfColumn(identifier);
    for (const VQTagLibRecordPtr& record : records)
        if (record != edited && record->isEditable()) record->setValueForKey(value, identifier);
    report(lorimel::aboutUpdatedCells(int(records.size())));
}

// The type of object depends on commitType: unsigned flags, a map of numbering options, or the
// name of a path part. A commitType that matches none of the three does nothing.
void VQTagLibTableView::commitToSelection(VQTagLibTableCellView& cellView, const QString& commitType,
                                          const QVariant& object) {
    const QString identifier = cellView.identifier();
    if (commitType == "composeFileName"_L1) composeFileNames(object.toUInt());
    if (commitType == "generateTrackNumbers"_L1) generateTrackNumbers(identifier, object.toMap());
    if (commitType == "loadTagsFromPaths"_L1) loadTagsFromPathPart(identifier, object.toString());
}

void VQTagLibTableView::reportCommitToSelection(const QString& title, const QString& identifier,
                                                int changed) {
    // An empty identifier means that no single column is to be resized, as with track numbers,
    // which can change two columns.
    if (changed > 0 && !identifier.isEmpty()) autoSizeColumnWithIdentifier(identifier, 0);
    report(lorimel::aboutChangedTags(title, changed, false));
}

// Sets the value that each record gives; an empty one changes nothing. They are found on all processors.
int VQTagLibTableView::setValuesOfSelection(
    const QString& identifier, const std::function<std::string(const VQTagLibRecord&)>& valueOf) {
    const Records records = selectedRecordsOfColumn(identifier);
    std::vector<std::string> values(records.size());
    int changed = 0;
    VQRecordsWorkInOrder(
        int(records.size()),
        [&](int row) {
            // Each call writes only its own, already allocated element, so parallel calls share no
            // slot. A read-only record leaves its text empty, and the second step then passes over
            // it.
            if (!records[row]->isReadOnly()) values[row] = valueOf(*records[row]);
        },
        [&](int row) {
            if (!values[row].empty())
                changed += records[row]->setValueAndCheck(QString::fromStdString(values[row]), identifier);
            return true;
        });
    return changed;
}

void VQTagLibTableView::composeFileNames(unsigned flags) {
    const QString identifier = u"filename"_s;
    const int changed = setValuesOfSelection(identifier, [&](const VQTagLibRecord& record) {
        const auto tag = [&](std::string_view name) {
            return record.textForKey(QString::fromUtf8(name)).toStdString();
        };
        return VQFileNameFromTags(tag, flags);
    });
    reportCommitToSelection(u"Edit"_s, identifier, changed);
}

void VQTagLibTableView::generateTrackNumbers(const QString& identifier, const QVariantMap& numbering) {
    const QString trackNumber = u"trackNumber"_s, tracksTotal = u"tracksTotal"_s;
    const Records records = selectedRecordsOfColumn(identifier);
    std::vector<qint64> numbers(records.size());
    // Numbers follow the order of the selected records: a start of 5 with three records gives 5,
    // 6, 7, and if the second is read-only, the others still get 5 and 7. Shuffling reorders the
    // same numbers, so none repeats.
    std::iota(numbers.begin(), numbers.end(), numbering.value(u"StartTrackNumber"_s).toInt());
    if (numbering.value(u"Randomize"_s).toBool())
        std::shuffle(numbers.begin(), numbers.end(), std::mt19937(std::random_device()()));
    const int total = numbering.value(u"TracksTotal"_s).toInt();

    int changed = 0;
    bool hasNumbers = false, hasTotals = false;
    for (qsizetype i = 0; i < records.size(); ++i) {
        if (records[i]->isReadOnly()) continue; // it uses up its number
        changed += records[i]->setValueAndCheck(QString::number(numbers[i]), trackNumber);
        // A missing or zero total leaves the totals as they are.
        if (total > 0) changed += records[i]->setValueAndCheck(QString::number(total), tracksTotal);
        hasNumbers = hasNumbers || records[i]->isModified(trackNumber);
        hasTotals = hasTotals || records[i]->isModified(tracksTotal);
    }
    reportCommitToSelection(u"Assign Track Numbers"_s, {}, changed);
    // When the numbering was started from one of the two columns, the other is shown if it now
    // holds modified values.
    if (hasTotals && identifier == trackNumber) showColumnWithIdentifier(tracksTotal, trackNumber);
    if (hasNumbers && identifier == tracksTotal) showColumnWithIdentifier(trackNumber, tracksTotal);
}

void VQTagLibTableView::loadTagsFromPathPart(const QString& identifier, const QString& part) {
    if (identifier.isEmpty() || part.isEmpty()) return;
    const int changed =
        setValuesOfSelection(identifier, [key = part.toStdString()](const VQTagLibRecord& record) {
            // A path without the requested part yields an empty string, which leaves that record's
            // tag unchanged.
            const auto tags = VQTagLibImportTagsFromPath(record.path());
            const auto found = tags.find(key);
            return found == tags.end() ? std::string() : found->second;
        });
    reportCommitToSelection(u"Load Tags"_s, identifier, changed);
}
