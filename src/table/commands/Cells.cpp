/*
 * Carries out commands on the cells of the table, such as spreading, reverting, clearing,
 * composing file names and numbering. Several share one path: table.change gets the cells, a
 * function that alters a single song, and another that receives the resulting counts and reports
 * them. Both capture their values by copy, since they may run after the command has returned.
 * Renaming and replacing artwork change nothing themselves, but move the current cell to the right
 * column and ask for its editor.
 */
#include "commands/Cells.h"

#include <algorithm>
#include <numeric>
#include <random>

#include "appinfo/UsageEvents.h"
#include "commands/Columns.h"
#include "commands/RefusedCell.h"
#include "commands/Reports.h"
#include "loadtags/FileNames.h"
#include "loadtags/PathTags.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// One event for each field, with the field's name as suffix.
void countUse(const char* event, const Cells& cells) {
    for (const Field field : cells.fields) VQUsageEventRecordWithSuffix(event, field.name().toStdString());
}

bool setCell(Table& table, const VQTagLibRecordPtr& record, Field field, const QString& text) {
    const VQTagLibTableColumn& column = VQTagLibTableColumn::of(field);
    QString refusal;
    // Serves only as a check: the record gets the text as it was typed, not what accept returns. A
    // refused text leaves the record alone and is reported with the reason.
    const bool isAccepted = record->song().accept(field, text, &refusal).has_value();
    if (isAccepted)
        record->setValueForKey(text, field.name());
    else
        Q_EMIT table.report(aboutRefusal(column.title, refusal, refusal, record, column));
    return isAccepted;
}

namespace {

// A value that was read is taken even if nobody could type it, but a tag format only by files that can have
// it.
void takeValue(Song& song, Field field, const Song& from) {
    if (!song.isEditable(field)) return;
    if (field == Field("tagFormat"))
        song.set(field, from.text(field));
    else
        song.adopt(field, from);
}

} // namespace

// Only the first field is spread, so there has to be one.
void spreadCell(Table& table, const VQTagLibRecordPtr& record, const Cells& cells) {
    const Field field = cells.fields.first();
    // A copy, so that the value stays the same while songs change, even if the record is among
    // them.
    const Song value = record->song();
    table.change(
        u"Edit"_s, cells,
        [field, value](Song& song, int, VQProcessInterface&) { takeValue(song, field, value); }, Work::Quick,
        [&table, field, count = int(cells.records.size())](const Changed& changed) {
            // Counts the files that were not ignored rather than changed.values: of 5 songs with 1
            // ignored, 4 are reported as updated, even if some had the value before.
            const int ignored = changed.ignoredFiles;
            Q_EMIT table.report(aboutUpdatedCells({count - ignored, 0, ignored}));
            if (VQTagLibTableColumn::of(field).row.is(ColumnRow::SizesAfterCommit))
                fitChangedColumn(table, field);
        });
}

namespace {

// Cells, not songs: each song that is not read-only counts once for each field.
int countEditable(const Cells& cells) {
    const auto rows = std::ranges::count_if(
        cells.records, [](const VQTagLibRecordPtr& record) { return !record->isReadOnly(); });
    return int(rows * cells.fields.size());
}

// All the rest, including columns that can never be edited. With 4 songs, 1 of them read-only, 2
// fields and 1 read-only column, 4 * 3 = 12 cells less 3 * 2 = 6 editable ones leave 6.
int countReadOnly(const Cells& cells) {
    return int(cells.records.size() * (cells.fields.size() + cells.readOnlyColumns)) - countEditable(cells);
}

Fields fieldsOf(const Cells& cells) {
    Fields fields;
    for (const Field field : cells.fields) fields.insert(field);
    return fields;
}

} // namespace

void revertCells(Table& table) {
    const Cells cells = table.cells();
    // The two counts describe the whole selection before the revert, whereas reverted.values tells
    // how much was taken back.
    table.revert(
        cells.records, fieldsOf(cells),
        [&table, editable = countEditable(cells), readOnly = countReadOnly(cells)](const Changed& reverted) {
            Q_EMIT table.report(aboutRevertedChanges(reverted.values, editable, readOnly));
        });
}

// ---- Clearing

namespace {

void clear(Song& song, const Fields& fields) {
    // The picture is no text and has its own way to be removed.
    if (fields.contains("image")) song.setPicture({});
    Fields filled;
    // Collected first and set afterwards, so the song is not altered while it is being visited.
    // Fields that are empty already are not set again.
    song.visitTexts([&](Field field, const QString&) { filled.insert(field); });
    for (const Field field : filled& fields) song.set(field, {});
}

bool canBeEmpty(const Song& song, const std::optional<Field>& field, QString& why) {
    // The reason stays empty here; only accept fills it in.
    if (!field || song.isReadOnly()) return false;
    // A picture can be removed without asking accept, which is for texts.
    return field == Field("image") || song.accept(*field, {}, &why);
}

// Of those on the screen.
RefusedCell findRefusal(const Table& table) {
    RefusedCell refused(table);
    const CellRange range = table.selection().range();
    // The overlap of the selection and the visible rows: rows 0 to 900 selected with 40 to 70 on
    // the screen leave 40 to 70. This also limits how many songs are checked.
    const int first = std::max(range.firstRow, refused.onScreen().firstRow),
              last = std::min(range.lastRow, refused.onScreen().lastRow);
    const Columns columns = table.selectedColumns();
    for (int row = std::max(first, 0); row <= last; ++row) {
        const Song song = table.records.objectAtIndexSafe(row)->song();
        for (const VQTagLibTableColumn* column : columns) {
            QString why;
            // A cell that is empty already refuses nothing. A column without a field is not
            // regarded as empty, so it counts as refused.
            const bool isEmpty = column->field && !song.has(*column->field);
            if (!isEmpty && !canBeEmpty(song, column->field, why)) refused.take(row, *column, why);
        }
    }
    return refused;
}

} // namespace

void clearCells(Table& table) {
    const Cells cells = table.cells();
    countUse("ae_lr_cell_clear", cells);
    table.change(
        u"Clear"_s, cells,
        [fields = fieldsOf(cells)](Song& song, int, VQProcessInterface&) { clear(song, fields); },
        Work::Quick,
        [&table, refused = findRefusal(table), readOnly = countReadOnly(cells)](const Changed& cleared) {
            // The refusal was looked for before the change, when the cells still had their values.
            // It is the whole message only if nothing was cleared; otherwise it is combined with
            // the counts.
            const bool isRefused = refused.isFound() && cleared.values == 0;
            Q_EMIT table.report(isRefused
                                    ? refused.toldAs(u"clear"_s)
                                    : refused.toldBy(aboutClearedCells(cleared, readOnly), cleared.values));
        });
}

namespace {

void editField(Table& table, Field field, bool byButton) {
    const Cell current = table.selection().current();
    const VQTagLibTableColumn* const before = table.columns.at(current.column);
    // Without a current cell there is no song to edit and no column to put the other one beside.
    if (current.row < 0 || !before) return;
    const VQTagLibTableColumn& edited = VQTagLibTableColumn::of(field);
    showColumnAfter(table, edited, *before);
    // Asked for only now, since showing the column may have given it a new place.
    const int column = table.columns.placeOf(edited);
    CellRange range = table.selection().range();
    // With rows 2 to 5 selected in column 1 and the edited field in column 3, rows 2 to 5 of
    // column 3 are selected. A range that already contains the column stays as it is.
    if (!range.containsColumn(column)) range.firstColumn = range.lastColumn = column; // of the same songs
    table.select(range, {current.row, column});
    Q_EMIT table.cellsToSee({column, current.row, column, current.row});
    // Comes last, because the signal names no cell: the selection made above says which one is
    // meant.
    Q_EMIT table.editWanted(byButton);
}

} // namespace

void renameFiles(Table& table) {
    editField(table, "filename", true);
}
void replaceArtwork(Table& table) {
    editField(table, "image", false);
}

// ---- A value for each song

namespace {

// An empty one changes nothing.
void setEach(Table& table, const QString& title, const Cells& cells, Field field,
             const std::function<std::string(const Song&)>& valueOf) {
    // The value is worked out within the change, song by song, from what the song has at that
    // moment.
    table.change(
        title, cells,
        [field, valueOf](Song& song, int, VQProcessInterface&) {
            const std::string value = valueOf(song);
            if (!value.empty()) song.set(field, QString::fromStdString(value));
        },
        Work::Quick,
        [&table, title, field](const Changed& changed) {
            // If no value changed, the column keeps its width.
            if (changed.values > 0) fitChangedColumn(table, field);
            Q_EMIT table.report(aboutChangedTags(title, changed, false));
        });
}

} // namespace

void loadPathPart(Table& table, const Cells& cells, const QString& part) {
    setEach(table, u"Load Tags"_s, cells, cells.fields.first(), [key = part.toStdString()](const Song& song) {
        // The whole path is taken apart for each song, though only one part is used. If that part
        // is missing, the empty string makes setEach leave the song alone.
        const auto tags = VQTagLibImportTagsFromPath(song.path());
        const auto found = tags.find(key);
        return found == tags.end() ? std::string() : found->second;
    });
}

QString fileNameOf(const Song& song, unsigned flags) {
    // VQFileNameFromTags asks for the tags by name through this function, and each is looked up in
    // the song.
    const auto valueOf = [&](std::string_view name) {
        return song.text(*Field::named(QString::fromUtf8(name))).toStdString();
    };
    return QString::fromStdString(VQFileNameFromTags(valueOf, flags));
}

void composeFileNames(Table& table, const Cells& cells, unsigned flags) {
    setEach(table, u"Edit"_s, cells, "filename",
            [flags](const Song& song) { return fileNameOf(song, flags).toStdString(); });
}

// Songs that cannot take their number use it up.
void numberTracks(Table& table, const Cells& cells, const TrackNumbering& numbering) {
    // One number for each record, fixed before any song is changed. Starting at 5, three songs get
    // 5, 6 and 7; if the second cannot take its number, the third still gets 7.
    std::vector<int> numbers(cells.records.size());
    std::iota(numbers.begin(), numbers.end(), numbering.start);
    // Shuffling only deals out the same numbers in another order, so none is missing or given
    // twice.
    if (numbering.isShuffled)
        std::shuffle(numbers.begin(), numbers.end(), std::mt19937(std::random_device()()));
    const QString title = u"Assign Track Numbers"_s;
    table.change(
        title, cells,
        [numbers, total = numbering.total](Song& song, int index, VQProcessInterface&) {
            song.set("trackNumber", QString::number(numbers[index]));
            // A total of 0 or less leaves the field as it is.
            if (total > 0) song.set("tracksTotal", QString::number(total));
        },
        Work::Quick,
        [&table, title, cells](const Changed& changed) {
            Q_EMIT table.report(aboutChangedTags(title, changed, false));
            const Field number("trackNumber"), total("tracksTotal"), shown = cells.fields.first();
            // The command may be given in either of the two columns, and the one that was not
            // clicked may be hidden.
            const Field other = shown == number ? total : number;
            // Looks at the songs after the change. The other column is brought up if at least one
            // of them has an edit in it, which may also stem from an earlier command.
            const bool isEdited = std::ranges::any_of(cells.records, [&](const VQTagLibRecordPtr& record) {
                return record->song().edited().contains(other);
            });
            if (isEdited)
                showColumnAfter(table, VQTagLibTableColumn::of(other), VQTagLibTableColumn::of(shown));
        });
}

// ---- Editing

bool canEditCell(const Table& table) {
    const Cell current = table.selection().current();
    const VQTagLibRecordPtr record = table.records.objectAtIndexSafe(current.row);
    const VQTagLibTableColumn* const column = table.columns.at(current.column);
    // The order matters: row and column may lie outside the table, and a column may have no field,
    // so each is checked before it is used.
    return record && column && column->field && record->song().isEditable(*column->field);
}

void editCell(Table& table) {
    // Opens the editor at the current cell, and false says that no button asked for it.
    Q_EMIT table.editWanted(false);
}

} // namespace lorimel
