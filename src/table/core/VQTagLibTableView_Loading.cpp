/*
 * Runs the table's long jobs, which are opening paths, reloading, and reading audio properties,
 * behind a progress box that can stop them. Opening and reloading lock updates, give the
 * controller the callbacks built by jobBlocks, and unlock in their completions. Those completions
 * close the box first and then touch the table only through a guarded pointer, because it may be
 * gone by then. After that they show the needed columns, reload the view, see to the selection and
 * post a message.
 */
#include <QApplication>
#include <algorithm>

#include "appkit/FolderAccess.h"
#include "cells/VQTagLibTableCellView.h"
#include "core/Path.h"
#include "core/Settings.h"
#include "core/UsageEvents.h"
#include "msgbox/ProgressBox.h"
#include "platform/BackgroundJob.h"
#include "platform/MainQueue.h"
#include "table/core/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

namespace {

constexpr int mostRecords = 200'000;
// Masks out the bit of value 8 and keeps the others, so flags of 13 become 5.
constexpr int preprocessAtOpening = ~8;

QString filesText(const char* verb, int count, const char* end) {
    return QLatin1String(verb) + u' ' + QString::number(count) + (count == 1 ? " file"_L1 : " files"_L1) +
           QLatin1String(end);
}

// The text counts what is left and the bar what is done: index 3 of 10 gives "7 files" and 0.3. At
// index 10 the text still says "1 file", and a count of 0 is divided by 1 instead of 0.
void showProgress(const VQProgressBox& box, const char* verb, int index, int count, const char* end = "...") {
    VQProgressBoxSetText(box, filesText(verb, std::max(count - index, 1), end));
    VQProgressBoxSetProgress(box, std::min(double(index) / std::max(count, 1), 1.0));
}

void recordUsageOfOpening(const VQTagLibRecordArrayController::AddResult& result) {
    for (const QString& extension : result.supportedExtensions)
        VQUsageEventRecordWithSuffix("ae_lr_open", extension.toStdString());
    for (const QString& extension : result.unsupportedExtensions)
        VQUsageEventRecordWithSuffix("ae_lr_open_unsup", extension.toStdString());
    if (result.added == 1) VQUsageEventRecordWithSuffix("ae_lr_open", "size_1");
    // The first power of ten above the count names the event: 2 to 9 files give size_10, 10 files
    // give size_100, and 9999 give size_10000. From 10,000 files on the loop ends without one.
    for (int size = 10; result.added > 1 && size <= 10'000; size *= 10)
        if (result.added < size) {
            VQUsageEventRecordWithSuffix("ae_lr_open", "size_" + std::to_string(size));
            break;
        }

    // Collected first and recorded after the loop, so that a hundred bad files with one extension
    // make a single event. The two flags below do the same for the other errors.
    QSet<QString> invalidExtensions;
    bool wasRefused = false, couldNotOpen = false;
    for (const VQTagLibRecordPtr& record : result.records) {
        const VQTagLibRecord::LoadError error = record->loadError();
        if (error == VQTagLibRecord::InvalidTags) invalidExtensions.insert(record->textForKey(u"pathext"_s));
        wasRefused |= error == VQTagLibRecord::NoPermission;
        couldNotOpen |= error == VQTagLibRecord::CouldNotOpen;
    }
    for (const QString& extension : std::as_const(invalidExtensions))
        if (!extension.isEmpty()) VQUsageEventRecordWithSuffix("ae_lr_open_invtag", extension.toStdString());
    if (wasRefused) VQUsageEventRecord("ae_lr_open_err_perm");
    if (couldNotOpen) VQUsageEventRecord("ae_lr_open_err_could_not_open");
}

} // namespace

// Worked out when a job starts. Audio properties are read along with the files only while a column
// shows them; loadAudioPropertiesOfObjects can fetch them afterwards.
unsigned VQTagLibTableView::loadFlags() const {
    unsigned flags = 0;
    if (hasVisibleAudioPropertyColumns()) flags |= VQTagLibRecordArrayController::WithAudioProperties;
    if (VQTableSettingUnlockFilesAtOpening()) flags |= VQTagLibRecordArrayController::UnlockFiles;
    return flags;
}

void VQTagLibTableView::adjustColumnWidthsSoon() {
    if (VQTableSettingAdjustColumnWidthsAtOpening())
        MainQueue::after(this, u"autoSize"_s, 100, [this] { autoSizeAllColumnsNoMessage(); });
}

void VQTagLibTableView::selectFirstCellIfNone() {
    if (!d->tableView->hasSelection()) d->tableView->selectCellAtRow(0, 1, false);
}

// The progress box and the questions of a long job. Workers hold the window only through a guarded pointer
// that the main thread reads.
VQTagLibRecordArrayController::AddBlocks VQTagLibTableView::jobBlocks(
    const VQProgressBox& box, const QString& title, const char* verb,
    std::shared_ptr<std::atomic<bool>> accessRefused) {
    // Each block copies what it captures, because the job outlives this call. The verb is copied
    // as a bare pointer only, so callers must pass text that lasts, such as a literal.
    VQTagLibRecordArrayController::AddBlocks blocks;
    const QPointer<QWidget> page = pageWindow();
    const QPointer<VQTagLibTableView> self = this;
    blocks.stopTest = [box] { return VQProgressBoxStopPressed(box); };
    // A folder that is already open to us is answered without a question. Otherwise the box makes
    // room for the question and comes back whatever the answer is. A refusal is kept in the shared
    // flag, where the completion of loadFiles finds it.
    blocks.accessRequest = [box, page, accessRefused](const std::string& folder) {
        if (VQSandBoxAccessForPath(folder)) return true;
        VQProgressBoxHide(box);
        const bool granted =
            VQSandBoxRequestAccessAndWait(page, folder, {}, VQAccessRequestWait | VQAccessRequestAsk);
        if (!granted) *accessRefused = true;
        VQProgressBoxShow(box, page);
        return granted;
    };
    blocks.progress = [box](double fraction) { VQProgressBoxSetProgressNoETA(box, fraction); };
    blocks.progressText = [box](const QString& text) { VQProgressBoxSetDetailText(box, text); };
    blocks.message = [self, title](const QString& text) {
        if (!self) return;
        self->resetMessagePriority();
        self->postMessageWithTitle(title, text, text, 1);
    };
    blocks.openProgress = [self, box, verb](int index, int count) {
        showProgress(box, verb, index, count);
        if (!self) return;
        self->d->tableView->reuseQueuePrepare(1);
        // The zone goes away as soon as files are being opened. If nothing comes of it,
        // filesWereLoaded brings the zone back for a table that is still empty.
        self->dragDropViewHideAnimated(true);
    };
    return blocks;
}

void VQTagLibTableView::loadFiles(const std::vector<std::string>& paths) {
    const VQProgressBox box = VQProgressBoxCreate();
    VQProgressBoxSetIndeterminate(box, true);
    VQProgressBoxSetText(box, u"Searching for supported files..."_s);
    VQProgressBoxShow(box, pageWindow());

    // Both are taken before the job changes the counts. With 10 records of which 4 are arranged,
    // both are true, and filesWereLoaded will select the new records and may lift the filter.
    const bool hadRecords = d->recordController->unarrangedCount() > 0;
    const bool wasFiltered = d->recordController->unarrangedCount() != d->recordController->arrangedCount();
    const auto accessRefused = std::make_shared<std::atomic<bool>>(false);
    // Stays set until filesWereLoaded clears it, which it does before any of its returns.
    d->updatesLocked = true;
    const QPointer<VQTagLibTableView> self = this;
    d->recordController->addPaths(
        paths, mostRecords, VQTableSettingPreprocessFlags() & preprocessAtOpening,
        jobBlocks(box, u"Open"_s, "Opening", accessRefused),
        [=](const VQTagLibRecordArrayController::AddResult& result) {
            const bool stopped = VQProgressBoxStopPressed(box);
            VQProgressBoxClose(box);
            if (self) self->filesWereLoaded(result, stopped, *accessRefused, hadRecords, wasFiltered);
        },
        loadFlags());
}

void VQTagLibTableView::filesWereLoaded(const VQTagLibRecordArrayController::AddResult& result, bool stopped,
                                        bool accessRefused, bool hadRecords, bool wasFiltered) {
    d->updatesLocked = false;
    d->tableView->reuseQueuePrepare(0);
    // Without added or ignored files the rows, columns and caption stay as they are. A stopped job
    // only clears the status, while one that ran to its end reports the unsupported files, with
    // fresh statistics that carry nothing but the refused access.
    if (result.added == 0 && result.ignored == 0) {
        dragDropViewUpdateAppearanceAnimated(true);
        VQTagLibPreprocessStats stats;
        stats.accessRefused = accessRefused;
        if (stopped)
            clearStatusMessage();
        else
            showMessageAboutOpenedFilesNumber(0, 0, result.unsupported, stats, false);
        return;
    }

    dragDropViewHideAnimated(true);
    updateWindowCaption();
    showColumnsWithIdentifiers(result.columnsToShow);
    // Sorting comes before the reload and the selection, because selectObjects looks up the rows
    // where the records stand now.
    d->recordController->setSortDescriptors(d->tableView->sortDescriptors());
    d->tableView->reloadData();
    selectFirstCellIfNone();
    // In a table that was empty the first cell stays selected, rather than every row. Otherwise
    // the records of this opening are selected among the older ones.
    if (hadRecords) selectObjects(result.records);
    if (result.added > 0) {
        QApplication::alert(window());
        adjustColumnWidthsSoon();
    }
    showMessageAboutOpenedFilesNumber(result.added, result.ignored, result.unsupported, result.stats,
                                      stopped);
    notifyContentChanged();
    // Added records may be hidden by the filter. The state from before the opening is used, since
    // the counts have changed by now.
    if (result.added > 0 && wasFiltered && textFinderPanelIsVisible()) setTextFinderFilter(false);
    recordUsageOfOpening(result);
}

// The records exist already, so there is no box and no lock: they are added within this call, and
// the selection is put back around it.
void VQTagLibTableView::loadNewObjects(const Records& records) {
    performOperationAndRestoreSelection([&] { d->recordController->addObjects(records); });
    adjustColumnWidthsSoon();
    notifyContentChanged();
}

// ---- Reloading
// ------------------------------------------------------------------------------------------------

void VQTagLibTableView::reloadArrangedObjects() {
    // Only records that failed for want of permission matter here, hidden ones included. They are
    // brought down to one folder so that there is one question at most; an empty folder means
    // there is nothing to ask.
    Records refused = d->recordController->unarrangedObjects();
    refused.removeIf(
        [](const VQTagLibRecordPtr& record) { return record->loadError() != VQTagLibRecord::NoPermission; });
    const std::string folder = VQTagLibRecordsCommonFolder(refused);
    if (folder.empty() || VQSandBoxAccessForPath(folder)) {
        reloadArrangedObjectsStep2();
        return;
    }
    // The reload goes ahead whatever the panel passes back, as the other files can be read in any
    // case.
    VQSandBoxRequestAccessPanel(pageWindow(), folder, {}, [self = QPointer(this)](const std::string&) {
        if (self) self->reloadArrangedObjectsStep2();
    });
}

void VQTagLibTableView::reloadArrangedObjectsStep2() {
    const VQProgressBox box = VQProgressBoxCreate();
    VQProgressBoxSetIndeterminate(box, true);
    VQProgressBoxSetText(box, u"Reloading..."_s);
    VQProgressBoxShow(box, pageWindow());
    d->updatesLocked = true;
    const QPointer<VQTagLibTableView> self = this;
    d->recordController->reloadArrangedObjects(
        VQTableSettingPreprocessFlags() & preprocessAtOpening,
        jobBlocks(box, u"Reload"_s, "Reloading", std::make_shared<std::atomic<bool>>(false)),
        [=](int reloaded, const QStringList& columnsToShow, const VQTagLibPreprocessStats& stats) {
            VQProgressBoxClose(box);
            if (!self) return;
            self->d->updatesLocked = false;
            self->showColumnsWithIdentifiers(columnsToShow);
            self->d->tableView->reloadData();
            self->selectFirstCellIfNone();
            self->adjustColumnWidthsSoon();
            self->showMessageAboutReloadedFilesNumber(reloaded, stats);
            self->notifyContentChanged();
        },
        loadFlags());
}

// Both ends count, so 3 to 5 refreshes three rows. Only cell views that exist now are touched, and
// a row without a record keeps what it shows.
void VQTagLibTableView::reloadValueOfCellsVisibleFromRow(int fromRow, int toRow) {
    d->tableView->enumerateAvailableCellViews([&](VQTagLibTableCellView& cellView, int, int row, bool&) {
        if (row < fromRow || row > toRow) return;
        if (const VQTagLibRecordPtr record = d->recordController->objectAtIndexSafe(row)) {
            cellView.setObjectValue(record);
            cellView.refreshState();
        }
    });
}

// ---- Audio properties
// -----------------------------------------------------------------------------------------

bool VQTagLibTableView::needsLoadingAudioPropertiesOfObjects(const Records& records) const {
    // One record without properties is enough, and an empty list needs nothing.
    return std::any_of(records.begin(), records.end(),
                       [](const VQTagLibRecordPtr& record) { return !record->hasAudioProperties(); });
}

bool VQTagLibTableView::loadAudioPropertiesWithCompletionBlock(std::function<void()> completion) {
    return loadAudioPropertiesOfObjects(d->recordController->unarrangedObjects(), std::move(completion));
}

// The result tells whether a job was started. On false the completion is not called, so the caller
// must go on by itself; on true it runs later, and not at all if the user stops the job.
bool VQTagLibTableView::loadAudioPropertiesOfObjects(const Records& records,
                                                     std::function<void()> completion) {
    if (!needsLoadingAudioPropertiesOfObjects(records)) return false;
    const VQProgressBox box = VQProgressBoxCreate();
    VQProgressBoxSetIndeterminate(box, true);
    VQProgressBoxSetText(box, u"Loading audio properties..."_s);
    VQProgressBoxShow(box, pageWindow());
    BackgroundJob::run<bool>(
        this,
        [=](BackgroundJob& job) {
            const int count = int(records.size());
            // A stop takes effect between two files, and those already read keep their properties.
            // The loop goes over the whole list, even if a single record was what made the job
            // necessary.
            for (int index = 0; index < count && !VQProgressBoxStopPressed(box); ++index) {
                records[index]->loadAudioProperties();
                records[index]->unloadTag();
                // This file is done by now, hence index + 1: after the fourth of ten the text says
                // 6 files and the bar stands at 0.4.
                job.postProgress(
                    [=] { showProgress(box, "Loading audio properties of", index + 1, count, ""); });
            }
            return true;
        },
        [=](const auto&) {
            const bool stopped = VQProgressBoxStopPressed(box);
            VQProgressBoxClose(box);
            if (!stopped && completion) completion();
        });
    return true;
}
