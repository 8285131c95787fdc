/*
 * Brings the rows of other tables up to date after one table has saved the same files. The tables
 * are cut into parts, and showSaved handles one part at a time: it copies the songs, lets
 * readSaved read the files in the background, hands the results to the records and calls itself
 * for the rest. All parts share one map from old to new paths, which is complete before the first
 * part starts and does not change afterwards.
 */
#include "records/OtherTables.h"

#include <unordered_map>

#include "jobs/FileWork.h"
#include "jobs/Job.h"

namespace lorimel {

namespace {
using Paths = std::unordered_map<std::string, std::string>; // those before the save, and now

struct OtherRow {
    VQTagLibRecordPtr record;
    ChangedSong song;
};

// Some rows of a table: copies of all its songs would take the main thread too long.
struct Part {
    static constexpr qsizetype size = 20'000;
    Records records; // of the whole table
    qsizetype first;
};

// The songs of the records that were saved elsewhere, as their files are now.
std::vector<OtherRow> readSaved(const Part& part, const QList<Song>& songs, const Paths& paths) {
    std::vector<OtherRow> rows;
    std::vector<const std::string*> newPaths;
    for (qsizetype index = 0; index < songs.size(); ++index) {
        const auto saved = paths.find(songs[index].path());
        if (saved == paths.end()) continue;
        Song asRead = songs[index];
        asRead.revert(Fields::all()); // so that the edits count as later ones
        // Before and after start out alike and without changed fields, so a row whose file is not
        // read tells of no change.
        rows.push_back({part.records[part.first + index], {asRead, asRead, {}}});
        newPaths.push_back(&saved->second);
    }
    VQProcessInterfaceStd job;
    FileWork work(job);
    // Jobs are added only once all rows exist, since they refer to elements that a growing vector
    // would move.
    for (std::size_t index = 0; index < rows.size(); ++index)
        work.add(*newPaths[index], [&song = rows[index].song, &path = *newPaths[index]] {
            song.after.readAgain(path, song.before.hasSound() ? unsigned(Song::WithSound) : 0);
            song.fields = song.after.differences(song.before);
        });
    work.finish();
    return rows;
}

void showSaved(QList<Part> parts, const std::shared_ptr<const Paths>& paths) {
    if (parts.isEmpty()) return;
    const Part part = parts.takeLast();
    QList<Song> songs;
    const qsizetype end = std::min(part.first + Part::size, part.records.size());
    for (qsizetype index = part.first; index < end; ++index) songs.append(part.records[index]->song());
    runBehind(
        nullptr, [part, songs, paths] { return readSaved(part, songs, *paths); },
        [parts, paths](Outcome<std::vector<OtherRow>> outcome) {
            // If the reading failed there are no rows to show, but the next part still follows.
            for (OtherRow& row : outcome.value.value_or(std::vector<OtherRow>()))
                row.record->take(std::move(row.song));
            showSaved(parts, paths);
        });
}

} // namespace

void showSavedInOtherTables(const VQTagLibRecordArrayController& saver, const QList<Song>& before,
                            const QList<Song>& after) {
    QList<Part> parts;
    // A table of 45,000 rows gives parts that begin at 0, 20,000 and 40,000, the last with 5,000
    // rows. The saving table itself is skipped.
    for (const VQTagLibRecordArrayController* table : VQTagLibRecordArrayController::all())
        for (qsizetype first = 0; table != &saver && first < table->unarrangedCount(); first += Part::size)
            parts.append({table->unarrangedObjects(), first});
    if (parts.isEmpty()) return;
    const auto paths = std::make_shared<Paths>();
    // Both lists must have the same songs at the same places.
    for (qsizetype i = 0; i < before.size(); ++i) (*paths)[before[i].path()] = after[i].path();
    showSaved(parts, paths);
}

} // namespace lorimel
