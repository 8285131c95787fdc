/*
 * Carries a save in one table over to the other tables that show the same files. A map from old to
 * new paths is made once and shared by one queued task for each table. Each task takes the table's
 * records, reads the saved files again in the background and hands the changes to the records.
 */
#include "records/OtherTables.h"

#include <QPointer>
#include <unordered_map>

#include "core/Job.h"
#include "platform/MainQueue.h"

namespace lorimel {

namespace {

using Records = VQTagLibRecordArrayController::Records;
using Paths = std::unordered_map<std::string, std::string>; // those before the save, and now

struct OtherRow {
    VQTagLibRecordPtr record;
    ChangedSong song;
};

// The songs of the records that were saved elsewhere, as their files are now.
std::vector<OtherRow> readSaved(const Records& records, const QList<Song>& songs, const Paths& paths) {
    std::vector<OtherRow> rows;
    // Grows in step with `rows`, so one index serves both. The pointers lead into the map, which
    // nobody changes while they are in use.
    std::vector<const std::string*> newPaths;
    for (qsizetype index = 0; index < songs.size(); ++index) {
        // Looked up by the path before the save, since this table does not know of a renaming yet.
        const auto saved = paths.find(songs[index].path());
        if (saved == paths.end()) continue;
        Song asRead = songs[index];
        asRead.revert(Fields::all()); // so that the edits count as later ones
        // Before and after start out equal; only `after` is read again below, and the difference
        // gives the changed fields.
        rows.push_back({records[index], {asRead, asRead, {}}});
        newPaths.push_back(&saved->second);
    }
    VQProcessInterfaceStd job;
    inOrder(
        job, int(rows.size()),
        [&](int index) {
            ChangedSong& song = rows[index].song;
            // Each call touches only the row of its index. Sound is read again only for a song
            // that had it before.
            song.after.readAgain(*newPaths[index], song.before.hasSound() ? unsigned(Song::WithSound) : 0);
            song.fields = song.after.differences(song.before);
        },
        [](int) {});
    return rows;
}

void showSaved(VQTagLibRecordArrayController& table, const std::shared_ptr<const Paths>& paths) {
    const Records records = table.unarrangedObjects();
    runBehind(
        &table, [records, songs = songsOf(records), paths] { return readSaved(records, songs, *paths); },
        [](Outcome<std::vector<OtherRow>> outcome) {
            // Without a result the records stay as they are.
            if (!outcome.value) return;
            for (OtherRow& row : *outcome.value) row.record->take(std::move(row.song));
        });
}

} // namespace

void showSavedInOtherTables(const VQTagLibRecordArrayController& saver, const QList<Song>& before,
                            const QList<Song>& after) {
    const auto paths = std::make_shared<Paths>();
    // Both lists have to be in the same order, `after` at least as long. A song that kept its name
    // maps to its own path.
    for (qsizetype i = 0; i < before.size(); ++i) (*paths)[before[i].path()] = after[i].path();
    for (VQTagLibRecordArrayController* table : VQTagLibRecordArrayController::all()) {
        if (table == &saver || table->unarrangedCount() == 0) continue;
        // One after another: large tables would together hold up the windows.
        MainQueue::post([table = QPointer(table), paths] {
            // The table may have been destroyed before its turn came.
            if (table) showSaved(*table, paths);
        });
    }
}

} // namespace lorimel
