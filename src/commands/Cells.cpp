/*
 * Edits the tag values of songs from the table. A single cell goes straight through its record,
 * while edits of several songs go through Table::change, which runs a function on each editable
 * song and afterwards calls back with the amount changed. That callback sends the report and, for
 * some edits, widens or shows columns. Values worked out for each song, such as path parts and
 * file names, share setEach.
 */
#include "commands/Cells.h"

#include <algorithm>
#include <numeric>
#include <random>

#include "commands/Columns.h"
#include "commands/Reports.h"
#include "loadtags/FileNames.h"
#include "loadtags/PathTags.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// The text stored is the one accept returns, not the one passed in. On a refusal nothing is
// stored; the reason goes out as a report that carries the record and the field, and the caller
// gets false.
bool setCell(Table& table, const VQTagLibRecordPtr& record, Field field, const QString& text) {
    const QString column = VQTagLibTableColumnTitle(field.name());
    QString refusal;
    const std::optional<QString> accepted = record->song().accept(field, text, &refusal);
    if (accepted)
        record->setValueForKey(*accepted, field.name());
    else
        Q_EMIT table.report(aboutRefusal(column, refusal, refusal, record, field.name()));
    return accepted.has_value();
}

void spreadCell(Table& table, const VQTagLibRecordPtr& record, const Cells& cells) {
    const Field field = cells.fields.first();
    const int count = int(cells.records.size());
    // The source song is captured by value before the change starts, so each target takes from the
    // same state even when the source's own record is among the cells.
    table.change(
        u"Edit"_s, cells,
        [field, value = record->song()](Song& song, int, VQProcessInterface&) { song.adopt(field, value); },
        Work::Quick,
        [&table, field, count](int) {
            // The count is that of the records handed in, not of the songs that changed: for 10
            // records of which 4 already held the value, the report is given 10.
            Q_EMIT table.report(aboutUpdatedCells(count));
            const VQTagLibTableColumnRow* column = VQTagLibTableColumnRowFind(field.name());
            if (column && column->is(VQTagLibTableColumnRow::SizesAfterCommit))
                fitColumns(table, {field.name()}, WidestValue);
        });
}

void revertCells(Table& table, int) {
    const Cells cells = table.cells();
    // With 4 records of which 1 is read-only, 2 fields and 1 read-only column, rows is 3, editable
    // is 3 * 2 = 6 and all is 4 * 3 = 12, so the report learns of 6 cells that could not be
    // reverted.
    const int rows = int(std::ranges::count_if(
        cells.records, [](const VQTagLibRecordPtr& record) { return !record->isReadOnly(); }));
    const int columns = int(cells.fields.size()), editable = rows * columns,
              all = int(cells.records.size()) * (columns + cells.readOnlyColumns);
    Fields fields;
    for (const Field field : cells.fields) fields.insert(field);
    table.change(
        u"Revert"_s, cells, [fields](Song& song, int, VQProcessInterface&) { song.revert(fields); },
        Work::Quick,
        [&table, editable, all](int reverted) {
            Q_EMIT table.report(aboutRevertedChanges(reverted, editable, all - editable));
        });
}

// ---- A value for each song

namespace {

// An empty one changes nothing.
void setEach(Table& table, const QString& title, const Cells& cells, Field field,
             const std::function<std::string(const Song&)>& valueOf) {
    // The value is worked out inside the change, from the very song that is about to take it, and
    // not beforehand from the record.
    table.change(
        title, cells,
        [field, valueOf](Song& song, int, VQProcessInterface&) {
            const std::string value = valueOf(song);
            if (!value.empty()) song.set(field, QString::fromStdString(value));
        },
        Work::Quick,
        [&table, title, field](int changed) {
            // Without a change no text has become longer, so the column keeps its width.
            if (changed > 0) fitColumns(table, {field.name()}, WidestValue);
            Q_EMIT table.report(aboutChangedTags(title, changed, false));
        });
}

} // namespace

// The part is the key under which the tag is looked up among those found in the path. A path
// without that part yields an empty text, which makes setEach leave the field alone.
void loadPathPart(Table& table, const Cells& cells, const QString& part) {
    setEach(table, u"Load Tags"_s, cells, cells.fields.first(), [key = part.toStdString()](const Song& song) {
        const auto tags = VQTagLibImportTagsFromPath(song.path());
        const auto found = tags.find(key);
        return found == tags.end() ? std::string() : found->second;
    });
}

// The composer asks for tags by name; the lambda turns each name into a field of the song. A name
// that belongs to no field gives an empty text instead of failing.
QString fileNameOf(const Song& song, unsigned flags) {
    const auto tag = [&](std::string_view name) {
        const auto field = Field::named(QString::fromUtf8(name));
        return field ? song.text(*field).toStdString() : std::string();
    };
    return QString::fromStdString(VQFileNameFromTags(tag, flags));
}

// A song for which no name can be composed keeps its file name, as setEach passes over empty
// values.
void composeFileNames(Table& table, const Cells& cells, unsigned flags) {
    setEach(table, u"Edit"_s, cells, "filename",
            [flags](const Song& song) { return fileNameOf(song, flags).toStdString(); });
}

// Songs that cannot take their number use it up.
void numberTracks(Table& table, const Cells& cells, const TrackNumbering& numbering) {
    // Each record has one number at its own position: start 5 with three records gives 5, 6, 7,
    // and shuffling only changes which record gets which of them.
    std::vector<int> numbers(cells.records.size());
    std::iota(numbers.begin(), numbers.end(), numbering.start);
    if (numbering.isShuffled)
        std::shuffle(numbers.begin(), numbers.end(), std::mt19937(std::random_device()()));
    const QString title = u"Assign Track Numbers"_s;
    table.change(
        title, cells,
        [numbers, total = numbering.total](Song& song, int index, VQProcessInterface&) {
            // The index is the position in cells.records, and it moves on past songs that are not
            // editable. If the second of three is read-only, the others get 5 and 7 from the
            // numbers 5, 6, 7.
            song.set("trackNumber", QString::number(numbers[index]));
            // A total of 0 or less means none was given, and the songs keep the one they have.
            if (total > 0) song.set("tracksTotal", QString::number(total));
        },
        Work::Quick,
        [&table, title, cells](int changed) {
            // This runs after the records have taken their new values, so isModified already
            // reflects the numbering. If the edited column is one of the two and the other one
            // holds edits too, that other column is shown beside it, so that the user sees both.
            const auto isEdited = [&](Field field) {
                return std::ranges::any_of(cells.records, [&](const VQTagLibRecordPtr& record) {
                    return record->isModified(field.name());
                });
            };
            const Field number("trackNumber"), total("tracksTotal"), shown = cells.fields.first();
            Q_EMIT table.report(aboutChangedTags(title, changed, false));
            if (shown == number && isEdited(total)) showColumnAfter(table, total.name(), number.name());
            if (shown == total && isEdited(number)) showColumnAfter(table, number.name(), total.name());
        });
}

} // namespace lorimel
