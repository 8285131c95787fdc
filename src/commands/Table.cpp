/*
 * Links the commands to the view through functions that may be unset, in which case the getters
 * return empty values. Its core is change: it copies the songs, edits the copies directly or in a
 * job, and only then lets the records take the results.
 */
#include "commands/Table.h"

#include <QMainWindow>
#include <vector>

#include "commands/Reports.h"
#include "msgbox/RunJob.h"

namespace lorimel {

Table::Table(QWidget* view) : QObject(view) {}

Cells Table::cells() const {
    return selectedCells ? selectedCells() : Cells();
}

CellSelection Table::selection() const {
    return shownSelection ? shownSelection() : CellSelection();
}

void Table::select(const CellSelection& selection) {
    if (showSelection) showSelection(selection);
}

QStringList Table::selectedColumns() const {
    const CellRange range = selection().range();
    if (!range.isValid() || !shownColumns) return {};
    // Both ends belong to the range: columns 2 to 4 are mid(2, 3).
    return shownColumns().mid(range.firstColumn, range.lastColumn - range.firstColumn + 1);
}

QWidget* Table::page() const {
    auto* const view = qobject_cast<QWidget*>(parent());
    for (QWidget* widget = view; widget; widget = widget->parentWidget())
        if (qobject_cast<QMainWindow*>(widget)) return widget;
    return view ? view->window() : nullptr;
}

namespace {

// Quick work on up to this many records runs directly; one more and it becomes a job.
constexpr int mostAtOnce = 5'000;

struct ChangedSong {
    Song before, after;
};

std::vector<ChangedSong> changeSongs(std::vector<ChangedSong> songs, const Change& change,
                                     VQProcessInterface& job, Work work) {
    const int count = int(songs.size());
    int done = 0;
    inOrder(
        job, count,
        [&](int index) {
            if (Song& song = songs[index].after; song.isEditable()) change(song, index, job);
        },
        [&](int index) {
            // Needs the indexes in order, so that done marks a beginning without gaps.
            done = index + 1;
            job.setProgress(double(done) / count);
        },
        work);
    // After a stop at 3 of 10 only the first 3 remain, and the records of the others stay
    // untouched.
    songs.resize(done);
    return songs;
}

} // namespace

void Table::change(const QString& title, const Cells& cells, const Change& change, Work work,
                   std::function<void(int)> done) {
    std::vector<ChangedSong> songs;
    songs.reserve(cells.records.size());
    for (const VQTagLibRecordPtr& record : cells.records) songs.push_back({record->song(), record->song()});

    using Songs = Outcome<std::vector<ChangedSong>>;
    const auto take = [this, title, taken = cells.records, done = std::move(done)](const Songs& outcome) {
        // On an error no record takes anything, not even from songs already changed.
        if (!outcome.value) {
            Q_EMIT report(
                {.title = title, .summary = outcome.error, .message = outcome.error, .where = Report::Box});
            return;
        }
        int changed = 0;
        // Songs and records are paired by position, which holds for a shortened result too.
        for (qsizetype index = 0; const auto& [before, after] : *outcome.value)
            changed += taken[index++]->take(before, after);
        records.announceNow();
        if (done)
            done(changed);
        else
            Q_EMIT report(aboutChangedTags(title, changed, false));
    };
    // Moves its songs out, so it can run only once.
    auto run = [songs = std::move(songs), change, work](VQProcessInterface& job) mutable {
        return changeSongs(std::move(songs), change, job, work);
    };
    if (work != Work::Quick || cells.records.size() > mostAtOnce) {
        runJob(this, page(), title, std::move(run), take);
        return;
    }
    Songs outcome;
    // Errors end up in the outcome just as those of a job do, so take handles both.
    try {
        VQProcessInterfaceStd job;
        outcome.value = run(job);
    } catch (...) {
        outcome.error = currentExceptionText();
    }
    take(outcome);
}

} // namespace lorimel
