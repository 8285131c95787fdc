/*
 * Writes or strips the tags of records. The public functions differ in how one song is written and
 * how the result is worded; all of them end in saveObjectsEx, which runs a job on the songs, puts
 * the results back into the records, reports and calls the completion.
 */
#include "commands/Reports.h"
#include "msgbox/RunJob.h"
#include "records/SongJobs.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;
using lorimel::Song;

void VQTagLibTableView::saveObjects(const Records& records, bool notify, SaveCompletion completion) {
    // A song without edits counts as a success and is not written.
    saveObjectsEx(records, notify, std::move(completion),
                  [](Song& song) { return !song.isEdited() || song.save(); }, lorimel::aboutSavedObjects,
                  u"Preparing for saving..."_s, {});
}

void VQTagLibTableView::saveObjectsModified(const Records& records, bool notify, SaveCompletion completion) {
    // Comes before the filter, so that a value still in a cell editor can mark its record as
    // modified and is not left out.
    d->tableView->endEditing();
    Records modified = records;
    modified.removeIf([](const VQTagLibRecordPtr& record) { return !record->isModified(); });
    saveObjects(modified, notify, std::move(completion));
}

void VQTagLibTableView::saveObjectsForce(const Records& records, bool notify, SaveCompletion completion) {
    // Writes songs without edits as well, unlike saveObjects.
    saveObjectsEx(records, notify, std::move(completion),
                  [](Song& song) { return song.save(0, Song::Write::AllShown); }, lorimel::aboutSavedObjects,
                  u"Preparing for saving..."_s, {});
}

void VQTagLibTableView::saveObjectsWithStrippingTags(const Records& records, bool notify,
                                                     SaveCompletion completion) {
    // The second lambda drops the count of failed renames, and captures nothing so that it
    // converts to the plain function pointer saveObjectsEx takes.
    saveObjectsEx(
        records, notify, std::move(completion), [](Song& song) { return song.strip(); },
        [](int saved, int failed, int) { return lorimel::aboutStrippedObjects(saved, failed); },
        u"Preparing for Stripping Tags..."_s, {u"Stripping Tags in"_s, u"Stripping Tags"_s});
}

void VQTagLibTableView::saveObjectsEx(const Records& records, bool notify, SaveCompletion completion,
                                      std::function<bool(Song&)> save,
                                      lorimel::Report (*about)(int, int, int), const QString& title,
                                      const lorimel::SaveTexts& texts) {
    d->tableView->endEditing();
    const QList<Song> songs = lorimel::songsOf(records);
    lorimel::runJob(
        this, pageWindow(), title,
        [=](VQProcessInterface& job) { return saveSongs(job, songs, save, texts); },
        [=, this](const lorimel::Outcome<lorimel::SavedSongs>& outcome) {
            const int count = int(records.size());
            // If the job gave no value, the songs go back as they were and every record counts as
            // failed: 5 records give 5 failures.
            const lorimel::SavedSongs result =
                outcome.value.value_or(lorimel::SavedSongs{songs, 0, count, 0});
            lorimel::takeSongs(records, songs, result.songs);
            // A failed rename or a stopped job also denies success, and without success the report
            // appears even if `notify` is false.
            const bool success = result.failed == 0 && result.renameFailed == 0 && !outcome.wasStopped;
            if (notify || !success) {
                report(about(result.saved, result.failed, result.renameFailed));
                adjustColumnWidthsSoon();
            }
            // Last, so that the completion finds the records already holding the results.
            if (completion) completion(success);
        });
}
