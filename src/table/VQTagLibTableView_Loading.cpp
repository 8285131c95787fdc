/*
 * Brings songs into the table, reads them again and fetches missing audio properties. Opening and
 * reloading take the same path: cell editing ends, songs are taken from the records, a job reads
 * the files, and a completion block updates the records, shows the columns that were filled and
 * reports. Both read sound only if a visible column needs it; the audio property functions fetch
 * it later for records without it.
 */
#include <QApplication>
#include <algorithm>

#include "appkit/FolderAccess.h"
#include "commands/Columns.h"
#include "commands/Sound.h"
#include "core/Settings.h"
#include "core/UsageEvents.h"
#include "msgbox/RunJob.h"
#include "platform/MainQueue.h"
#include "records/SongJobs.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

void VQTagLibTableView::adjustColumnWidthsSoon() {
    if (!VQTableSettingAdjustColumnWidthsAtOpening()) return;
    // A later call replaces the one still waiting, so several loads within 100 ms end in a single
    // fit.
    MainQueue::cancel(this, u"autoSize"_s);
    MainQueue::after(this, u"autoSize"_s, 100, [this] {
        fitColumnsQuietly(*d->table, d->table->columns.shown(), lorimel::WidestValue);
    });
}

namespace {

constexpr int mostRecords = 200'000;

lorimel::ReadOptions readOptions(const VQTagLibTableView& table) {
    constexpr int notAtOpening = lorimel::Preparation::Online;
    // The Online bit is cleared whatever the settings say, so neither opening nor reloading asks
    // for that preparation; the other bits pass through. Sound depends on the columns visible when
    // the job is set up, not on those the job itself causes to be shown.
    return {.withSound = table.hasVisibleAudioPropertyColumns(),
            .unlock = VQTableSettingUnlockFilesAtOpening(),
            .preparation = {.flags = VQTableSettingPreprocessFlags() & ~notAtOpening}};
}

} // namespace

// ---- Opening

void VQTagLibTableView::loadFiles(const std::vector<std::string>& paths) {
    d->tableView->endEditing();
    // Fewer arranged than unarranged records means that a filter hides some. It is noted now
    // because the completion block needs the state from before the new records were added.
    const bool wasFiltered = d->recordController->unarrangedCount() != d->recordController->arrangedCount();
    // The captures are evaluated here, before the job starts, so the job works on its own copies
    // of the paths, present songs and options and need not ask the controller or the view.
    runJob(
        this, pageWindow(), u"Searching for supported files..."_s,
        [paths, present = songsOf(d->recordController->unarrangedObjects()), options = readOptions(*this)](
            VQProcessInterface& job) { return openSongs(job, paths, present, mostRecords, options); },
        [this, wasFiltered](const Outcome<OpenedSongs>& outcome) { filesWereLoaded(outcome, wasFiltered); });
}

namespace {

void recordUsageOfOpening(const OpenedSongs& opened) {
    const qsizetype count = opened.songs.size();
    for (const QString& extension : opened.supportedExtensions)
        VQUsageEventRecordWithSuffix("ae_lr_open", extension.toStdString());
    for (const QString& extension : opened.unsupportedExtensions)
        VQUsageEventRecordWithSuffix("ae_lr_open_unsup", extension.toStdString());
    // The next power of ten above the count: 7 gives 10, 10 gives 100 and 250 gives 1000, while a
    // single file is recorded as 1. From 10'000 files on the size would be 100'000 or more and is
    // not recorded.
    int size = 10;
    while (size <= count) size *= 10;
    if (count == 1) size = 1;
    if (count > 0 && size <= 10'000)
        VQUsageEventRecordWithSuffix("ae_lr_open", "size_" + std::to_string(size));

    QSet<QString> invalidExtensions;
    bool wasRefused = false, couldNotOpen = false;
    for (const Song& song : opened.songs) {
        if (song.readError() == Song::ReadError::InvalidTags)
            invalidExtensions.insert(song.textOf(u"pathext"_s));
        wasRefused |= song.readError() == Song::ReadError::NoPermission;
        couldNotOpen |= song.readError() == Song::ReadError::CouldNotOpen;
    }
    // Songs with no extension text leave an empty entry, which would be recorded as an event with
    // an empty suffix.
    invalidExtensions.remove({});
    for (const QString& extension : std::as_const(invalidExtensions))
        VQUsageEventRecordWithSuffix("ae_lr_open_invtag", extension.toStdString());
    if (wasRefused) VQUsageEventRecord("ae_lr_open_err_perm");
    if (couldNotOpen) VQUsageEventRecord("ae_lr_open_err_could_not_open");
}

} // namespace

void VQTagLibTableView::filesWereLoaded(const Outcome<OpenedSongs>& outcome, bool wasFiltered) {
    // Without a value the job failed, and the table stays as it was.
    if (!outcome.value) return report(aboutFailure(u"Open"_s, outcome.error));
    const OpenedSongs& opened = *outcome.value;
    const int count = int(opened.songs.size());
    // Nothing to add and nothing ignored: the drop zone comes back if the table is empty. A job
    // the user stopped gets no report of zero files, only the signal that the report is over.
    if (count == 0 && opened.ignored == 0) {
        dragDropViewUpdateAppearanceAnimated(true);
        if (outcome.wasStopped)
            Q_EMIT d->table->reportIsOver();
        else
            report(aboutOpenedFiles(0, 0, opened.unsupported, opened.stats, false));
        return;
    }

    dragDropViewHideAnimated(true);
    // Asked before the records are added. Only when they join others are they selected, to set
    // them apart; in a table that was empty the selection is left alone.
    const bool hadRecords = d->recordController->unarrangedCount() > 0;
    const Records records = recordsOf(opened.songs);
    d->recordController->addObjects(records);
    showColumnsWithIdentifiers(opened.filled.names());
    // Has to come before selectObjects, which looks up the row of each record and skips those not
    // yet arranged.
    d->recordController->rearrangeObjects();
    if (hadRecords) selectObjects(records);
    if (count > 0) {
        QApplication::alert(window());
        adjustColumnWidthsSoon();
    }
    report(aboutOpenedFiles(count, opened.ignored, opened.unsupported, opened.stats, outcome.wasStopped));
    // A filter from before the load could hide the new files, so it is switched off, but only if
    // files were added and the find bar is visible.
    if (count > 0 && wasFiltered && textFinderPanelIsVisible()) setTextFinderFilter(false);
    recordUsageOfOpening(opened);
}

void VQTagLibTableView::loadNewObjects(const Records& records) {
    d->recordController->addObjects(records);
    d->tableView->makeFirstResponder();
    adjustColumnWidthsSoon();
}

// ---- Reloading

void VQTagLibTableView::reloadArrangedObjects() {
    // Looks at all records, also those a filter hides, and keeps the ones whose loading was
    // refused for lack of permission. Access is then requested once for their common folder. With
    // no such folder, or with access already there, reloading starts at once.
    Records refused = d->recordController->unarrangedObjects();
    refused.removeIf(
        [](const VQTagLibRecordPtr& record) { return record->loadError() != VQTagLibRecord::NoPermission; });
    const std::string folder = commonFolderOf(songsOf(refused));
    if (folder.empty() || VQSandBoxAccessForPath(folder)) return reloadArrangedObjectsStep2();
    // The answer is not looked at: reloading goes ahead either way. The QPointer covers a table
    // deleted while the panel is open.
    VQSandBoxRequestAccessPanel(pageWindow(), folder, {}, [self = QPointer(this)](const std::string&) {
        if (self) self->reloadArrangedObjectsStep2();
    });
}

void VQTagLibTableView::reloadArrangedObjectsStep2() {
    d->tableView->endEditing();
    // Only arranged records are read again; those hidden by a filter keep their songs. Both lists
    // are kept for the completion block, where takeSongs needs the songs as they were sent beside
    // the new ones.
    const Records records = d->recordController->arrangedObjects();
    const QList<Song> songs = songsOf(records);
    runJob(
        this, pageWindow(), u"Reloading..."_s,
        [songs, options = readOptions(*this)](VQProcessInterface& job) {
            return reloadSongs(job, songs, options);
        },
        [=, this](const Outcome<ReadSongs>& outcome) {
            if (!outcome.value) return report(aboutFailure(u"Reload"_s, outcome.error));
            takeSongs(records, songs, outcome.value->songs);
            showColumnsWithIdentifiers(outcome.value->filled.names());
            adjustColumnWidthsSoon();
            report(aboutReloadedFiles(outcome.value->count, outcome.value->stats));
        });
}

// ---- Audio properties

bool VQTagLibTableView::needsLoadingAudioPropertiesOfObjects(const Records& records) const {
    // A single record without them is enough; an empty list needs nothing, so the loading
    // functions below answer false for it.
    return std::any_of(records.begin(), records.end(),
                       [](const VQTagLibRecordPtr& record) { return !record->hasAudioProperties(); });
}

bool VQTagLibTableView::loadAudioPropertiesWithCompletionBlock(std::function<void()> completion) {
    // Takes in records hidden by a filter, unlike reloading.
    return loadAudioPropertiesOfObjects(d->recordController->unarrangedObjects(), std::move(completion));
}

bool VQTagLibTableView::loadAudioPropertiesOfObjects(const Records& records,
                                                     std::function<void()> completion) {
    if (!needsLoadingAudioPropertiesOfObjects(records)) return false;
    d->tableView->endEditing();
    withSound(*d->table, records, completion);
    return true;
}
