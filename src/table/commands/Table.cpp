#include "commands/Table.h"

#include <QSet>
#include <algorithm>
#include <atomic>
#include <vector>

#include "commands/Reports.h"
#include "msgbox/RunJob.h"

using namespace Qt::StringLiterals;

namespace lorimel {

Table::Table() {
    // Before any view, so that it finds the selection where it belongs.
    connect(&records, &VQTagLibRecordArrayController::rowsWillChange, this, &Table::rememberSelected);
    connect(&records, &VQTagLibRecordArrayController::changed, this, &Table::followRows);
    connect(&columns, &ColumnSet::changed, this, &Table::followColumns);
}

// ---- The selection

void Table::select(const CellSelection& selection) {
    m_selectedRecords = {};
    m_isSelectionLost = false;
    goTo(selection);
}

void Table::goTo(const CellSelection& selection) {
    m_selection = selection;
    m_selection.setSize(records.arrangedCount(), columns.count());
    m_steps = {};
    m_haveRowsGone = false;
    rememberCurrent();
    Q_EMIT selectionChanged();
}

void Table::moveOn(const std::function<void()>& select) {
    std::vector<std::vector<Edit>> steps = std::move(m_steps);
    select();
    m_steps = std::move(steps);
}

void Table::rememberCurrent() {
    m_currentRecord = currentRecord();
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
    const int first = std::max(range.firstColumn, 1);
    return columns.displayed().mid(first, std::max(range.lastColumn - first + 1, 0));
}

// Those that a filter hides are still meant when another one shows them.
void Table::rememberSelected() {
    const CellRange range = m_selection.range();
    if (!m_selectedRecords.isEmpty() || !range.isValid() || range.isSingle()) return;
    m_selectedRecords = rows(range.firstRow, range.lastRow);
    m_selectedRange = range;
}

// When the current record has gone, the gap that it left is selected, and it comes back with a record that
// was only hidden.
void Table::followRows(const RecordsChange& change) {
    if (change.rows == RecordsChange::Stay) return;
    const int rowCount = records.arrangedCount();
    columns.setRowCount(rowCount);
    Cell current = {m_currentRecord ? int(rows().indexOf(m_currentRecord)) : -1,
                    std::max(m_selection.current().column, 1)};
    const int gap = std::max(m_selection.range().firstRow, 0);
    m_selection.setSize(rowCount, columns.count());
    const auto now = records.rowsOf(m_selectedRecords);
    if (change.rows == RecordsChange::Changed) {
        m_selection.deselect();
        if (now) {
            if (current.row < 0) current.row = std::clamp(gap, now->first, now->last);
            m_selection.moveTo(
                {m_selectedRange.firstColumn, now->first, m_selectedRange.lastColumn, now->last}, current);
        }
    }
    if (current.row < 0) current.row = gap;
    m_selection.select(current, CellSelection::Within);
    if (records.unarrangedCount() == 0) m_selection.clear();
    const int before = std::exchange(m_recordCount, records.unarrangedCount());
    m_haveRowsGone |= m_recordCount < before;
    if (m_recordCount < before || (now && m_recordCount == rowCount)) m_selectedRecords = {};
    m_isSelectionLost = !m_selectedRecords.isEmpty() && !now;
    if (!records.unarrangedObjects().contains(m_currentRecord)) rememberCurrent();
}

// The selection goes along with its columns. When others stand between them now, only the current cell stays.
void Table::followColumns(const Columns& before) {
    const CellRange range = m_selection.range();
    Cell current = m_selection.current();
    m_selection.setSize(records.arrangedCount(), columns.count());
    if (!range.isValid()) return;
    const auto placeNow = [&](int column) {
        const VQTagLibTableColumn* const was = before.value(column - 1);
        return was ? columns.placeOf(*was) : -1;
    };
    QList<int> places;
    for (int column = range.firstColumn; column <= range.lastColumn; ++column)
        if (const int place = placeNow(column); place > 0) places.append(place);
    std::ranges::sort(places);
    if (placeNow(current.column) > 0) current.column = placeNow(current.column);

    const bool wereAll = range.firstColumn == 1 && range.lastColumn == before.size() && before.size() > 1;
    if (wereAll) places = {1, columns.count() - 1};
    if (!places.isEmpty() && (wereAll || places.last() - places.first() < places.size())) {
        m_selection.moveTo({places.first(), range.firstRow, places.last(), range.lastRow}, current);
    } else {
        m_selection.clear();
        m_selection.select(current);
    }
    rememberCurrent();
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
            song.fields = song.after.differences(song.before);
        },
        [&](int index) {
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
    const auto ignored = std::make_shared<std::atomic<int>>();
    const auto changeIfPossible = [change, work, ignored](Song& song, int index, VQProcessInterface& job) {
        if (song.isEditable()) return change(song, index, job);
        Song changed = song; // it may have nothing to change
        if (work == Work::Quick) change(changed, index, job);
        *ignored += work != Work::Quick || !changed.differences(song).isEmpty();
    };
    run(title, cells.records, changeIfPossible, work,
        [this, title, ignored, done = std::move(done)](Changed changed) {
            changed.ignoredFiles = *ignored;
            if (changed.values > 0) Q_EMIT songsChanged();
            if (done) return done(changed);
            Q_EMIT report(aboutChangedTags(title, changed, false));
        });
}

void Table::revert(const Records& songs, const Fields& fields, WhenChanged done) {
    const auto step = std::make_shared<const std::vector<Edit>>(takeLastStep()); // it may be a large one
    const auto finish = [this, done = std::move(done)](const Changed& changed) {
        if (!m_steps.empty()) m_steps.pop_back(); // its own
        done(changed);
    };
    Records edited;
    for (const Edit& edit : *step) edited.append(edit.record);
    run(
        u"Revert"_s, step->empty() ? songs : edited,
        [fields, step](Song& song, int index, VQProcessInterface&) {
            if (step->empty()) return song.revert(fields);
            const Edit& edit = (*step)[index];
            if (song.isCopyOf(edit.after))
                song = edit.before;
            else
                song.revert(edit.fields, edit.before);
        },
        Work::Quick, finish);
}

void Table::remember(std::vector<Edit> step) {
    constexpr std::size_t mostEdits = 500'000; // some hundred megabytes
    m_steps.push_back(std::move(step));
    std::size_t edits = 0;
    const auto tooOld = std::find_if(m_steps.rbegin() + 1, m_steps.rend(), [&](const auto& earlier) {
        return (edits += earlier.size()) > mostEdits;
    });
    m_steps.erase(m_steps.begin(), tooOld.base());
}

// Without songs that have gone to another table.
std::vector<Table::Edit> Table::takeLastStep() {
    std::vector<Edit> edits;
    if (m_steps.empty()) return edits;
    const QSet<VQTagLibRecordPtr> present(records.unarrangedObjects().begin(),
                                          records.unarrangedObjects().end());
    while (edits.empty() && !m_steps.empty()) {
        edits = std::move(m_steps.back());
        m_steps.pop_back();
        std::erase_if(edits, [&](const Edit& edit) { return !present.contains(edit.record); });
    }
    return edits;
}

void Table::addEdit(const VQTagLibRecordPtr& record, const Song& before, bool isOfLastCommand) {
    const Fields fields = record->song().differences(before);
    if (fields.isEmpty()) return;
    if (!isOfLastCommand || m_steps.empty()) m_steps.emplace_back();
    m_steps.back().push_back({record, before, record->song(), fields});
}

void Table::run(const QString& title, const Records& changed, const Change& change, Work work,
                WhenChanged done) {
    std::vector<ChangedSong> songs;
    songs.reserve(changed.size());
    for (const VQTagLibRecordPtr& record : changed) songs.push_back({record->song(), record->song(), {}});

    using Songs = Outcome<std::vector<ChangedSong>>;
    const auto take = [this, title, taken = changed, done = std::move(done)](Songs outcome) {
        if (!outcome.value) {
            Q_EMIT report(aboutFailure(title, outcome.error));
            return;
        }
        Changed changed;
        changed.wasStopped = outcome.wasStopped;
        std::vector<Edit> step;
        for (qsizetype index = 0; ChangedSong & song : *outcome.value) {
            const VQTagLibRecordPtr& record = taken[index++];
            const Song before = record->song();
            const Fields fields = record->take(std::move(song));
            if (!fields.isEmpty()) step.push_back({record, before, record->song(), fields});
            changed.fileNames += fields.contains("filename");
            changed.values += fields.count();
            changed.pictures += fields.contains("image");
        }
        remember(std::move(step));
        m_haveRowsGone = false;
        records.announceNow();
        done(changed);
    };
    auto run = [songs = std::move(songs), change, work](VQProcessInterface& job) mutable {
        return changeSongs(std::move(songs), change, job, work);
    };
    const bool isLong = work != Work::Quick || changed.size() > mostSongsAtOnce;
    runJobOrNow(isLong, this, page(), title, std::move(run), take);
}

} // namespace lorimel
