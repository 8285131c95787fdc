/*
 * Keeps the selection in step with rows and columns that change, and runs changes of songs.
 * Signals of the records and the columns lead to `followRows` and `followColumns`, which adjust
 * `m_selection` without emitting `selectionChanged`. Both `change` and `revert` go through `run`:
 * it copies the songs, lets `changeSongs` work on the copies, and gives the results back to the
 * records when the job has ended.
 */
#include "commands/Table.h"

#include <algorithm>
#include <vector>

#include "commands/Reports.h"
#include "msgbox/RunJob.h"
#include "selection/Places.h"

using namespace Qt::StringLiterals;

namespace lorimel {

Table::Table() {
    // Before any view, so that it finds the selection where it belongs.
    connect(&records, &VQTagLibRecordArrayController::changed, this, &Table::followRows);
    connect(&columns, &ColumnSet::changed, this, &Table::followColumns);
}

// ---- The selection

void Table::select(const CellSelection& selection) {
    m_selection = selection;
    m_selection.setSize(records.arrangedCount(), columns.count());
    Q_EMIT selectionChanged();
}

void Table::select(const CellRange& range, Cell current) {
    CellSelection selection = m_selection;
    selection.select(range, current);
    select(selection);
}

Cells Table::cells() const {
    const CellRange range = m_selection.range();
    if (!range.isValid()) return {};
    Cells cells{.records = rows(range.firstRow, range.lastRow)};
    for (const VQTagLibTableColumn* column : selectedColumns()) {
        if (column->field)
            cells.fields.append(*column->field);
        else
            ++cells.readOnlyColumns;
    }
    return cells;
}

Columns Table::selectedColumns() const {
    const CellRange range = m_selection.range();
    // The first position is always left out. A range of columns 0 to 3 gives `mid(1, 3)`, so
    // positions 1 to 3; column 0 alone gives a length of 0 and so no columns.
    const int first = std::max(range.firstColumn, 1);
    return columns.displayed().mid(first, std::max(range.lastColumn - first + 1, 0));
}

// When the current row is hidden, the one in its place is current; behind removed rows it is the next one.
void Table::followRows(const RecordsChange& change) {
    if (change.rows == RecordsChange::Stay) return;
    columns.setRowCount(records.arrangedCount());
    // Taken before `setSize`, because both still count in the rows of `change.before`.
    const CellRange range = m_selection.range();
    Cell current = m_selection.current();
    m_selection.setSize(records.arrangedCount(), columns.count());
    if (records.unarrangedCount() == 0) return m_selection.clear(); // new ones begin anew
    if (change.rows == RecordsChange::Added) return m_selection.select(current, CellSelection::Within);

    const VQTagLibRecordPtr record = change.before.value(current.row);
    // A record that is still shown takes the current cell along to its new row. One that is only
    // hidden leaves the row number as it was. If it was removed, the first selected row counts:
    // with rows 3 to 5 removed, row 3 now holds what stood in row 6.
    if (const auto row = rows().indexOf(record); row >= 0)
        current.row = int(row);
    else if (!records.unarrangedObjects().contains(record))
        current.row = range.firstRow;
    m_selection.deselect();
    if (const auto now = placesOf(change.before.mid(range.firstRow, range.rowCount()), rows()))
        m_selection.select({range.firstColumn, now->first, range.lastColumn, now->last}, current);
    else
        m_selection.select(current);
}

// New columns between the selected ones join them.
void Table::followColumns(const Columns& before) {
    const CellRange range = m_selection.range();
    Cell current = m_selection.current();
    m_selection.setSize(records.arrangedCount(), columns.count());
    const Columns& displayed = columns.displayed();
    if (const auto place = displayed.indexOf(before.value(current.column - 1)); place > 0)
        current.column = int(place);
    m_selection.deselect();
    if (const auto now = placesOf(before.mid(range.firstColumn - 1, range.columnCount()), displayed,
                                  [&](const auto* column) { return !before.contains(column); }))
        m_selection.select({now->first, range.firstRow, now->last, range.lastRow}, current);
    else
        m_selection.select(current);
}

namespace {

std::vector<ChangedSong> changeSongs(std::vector<ChangedSong> songs, const Change& change,
                                     VQProcessInterface& job, Work work) {
    const int count = int(songs.size());
    int done = 0;
    inOrder(
        job, count,
        [&](int index) {
            ChangedSong& song = songs[index];
            change(song.after, index, job);
            // Compared with the untouched copy, so setting a field to the value it already had
            // counts as no change.
            song.fields = song.after.differences(song.before);
        },
        [&](int index) {
            // This relies on the calls coming in the order of the indexes. If a stop comes after
            // index 4, `done` is 5 and `resize` cuts off the rest, so the result is always the
            // beginning of the list.
            done = index + 1;
            job.setProgress(double(done) / count);
        },
        work);
    songs.resize(done);
    return songs;
}

} // namespace

void Table::change(const QString& title, const Cells& cells, const Change& change, Work work,
                   WhenChanged done) {
    // Songs that cannot be edited are passed over here, not taken out of the list, so `index`
    // remains the position in `cells.records`.
    const auto changeIfPossible = [change](Song& song, int index, VQProcessInterface& job) {
        if (song.isEditable()) change(song, index, job);
    };
    const auto ignored = std::ranges::count_if(
        cells.records, [](const VQTagLibRecordPtr& record) { return !record->isEditable(); });
    run(title, cells.records, changeIfPossible, work,
        [this, title, ignored, done = std::move(done)](Changed changed) {
            changed.ignoredFiles = int(ignored);
            if (done) return done(changed);
            Q_EMIT report(aboutChangedTags(title, changed, false));
        });
}

// Has no test for editable songs, unlike `change`. `done` must be callable, since `run` calls it
// without a test.
void Table::revert(const Records& songs, const Fields& fields, WhenChanged done) {
    run(
        u"Revert"_s, songs, [fields](Song& song, int, VQProcessInterface&) { song.revert(fields); },
        Work::Quick, std::move(done));
}

void Table::run(const QString& title, const Records& changed, const Change& change, Work work,
                WhenChanged done) {
    std::vector<ChangedSong> songs;
    songs.reserve(changed.size());
    // One copy is changed and the other stays for comparison. The records themselves keep their
    // songs until `take` runs.
    for (const VQTagLibRecordPtr& record : changed) songs.push_back({record->song(), record->song(), {}});

    using Songs = Outcome<std::vector<ChangedSong>>;
    const auto take = [this, title, taken = changed, done = std::move(done)](Songs outcome) {
        // After a failure no record is touched and `done` is not called.
        if (!outcome.value) {
            Q_EMIT report(aboutFailure(title, outcome.error));
            return;
        }
        Changed changed;
        changed.wasStopped = outcome.wasStopped;
        // The songs that came back are the first ones of `taken`, in the same order, so one index
        // pairs them even after a stop. A file name also counts as a value: a record that returns
        // "filename" and one other field adds 1 to `fileNames` and 2 to `values`.
        for (qsizetype index = 0; ChangedSong & song : *outcome.value) {
            const Fields fields = taken[index++]->take(std::move(song));
            changed.fileNames += fields.contains("filename");
            changed.values += fields.count();
            changed.pictures += fields.contains("image");
        }
        records.announceNow();
        done(changed);
    };
    auto run = [songs = std::move(songs), change, work](VQProcessInterface& job) mutable {
        return changeSongs(std::move(songs), change, job, work);
    };
    // Quick work on 5,000 songs still runs at once, on 5,001 it doesn't.
    const bool isLong = work != Work::Quick || changed.size() > mostSongsAtOnce;
    runJobOrNow(isLong, this, page(), title, std::move(run), take);
}

} // namespace lorimel
