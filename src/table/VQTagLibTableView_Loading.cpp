#include <QApplication>
#include <algorithm>

#include "appkit/FolderAccess.h"
#include "commands/Columns.h"
#include "core/Settings.h"
#include "core/UsageEvents.h"
#include "platform/MainQueue.h"
#include "records/RecordJobs.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

// ---- What the long jobs of a table share

VQProgressBox VQTagLibTableView::openProgressBox(const QString& text) {
    d->tableView->endEditing();
    const VQProgressBox box = VQProgressBoxCreate();
    VQProgressBoxSetIndeterminate(box, true);
    VQProgressBoxSetText(box, text);
    VQProgressBoxShow(box, pageWindow());
    return box;
}

void VQTableShowProgress(const VQProgressBox& box, const QString& verb, int done, int count,
                         const char* end) {
    const int left = std::max(count - done, 1);
    VQProgressBoxSetText(box, verb + u' ' + QString::number(left) + (left == 1 ? " file"_L1 : " files"_L1) +
                                  QLatin1String(end));
    VQProgressBoxSetProgress(box, std::min(double(done) / std::max(count, 1), 1.0));
}

bool VQTableAskForFolder(const VQProgressBox& box, const QPointer<QWidget>& page, const std::string& folder,
                         const QString& message, unsigned accessFlags) {
    VQProgressBoxHide(box);
    const bool isGranted = VQSandBoxRequestAccessAndWait(
        page, folder, message, VQAccessRequestWait | VQAccessRequestAsk | accessFlags);
    // A job goes on after a refusal, too, and the window must know.
    return MainQueue::callAndWait([&] {
               if (page) VQProgressBoxShow(box, page);
           }) &&
           isGranted;
}

void VQTagLibTableView::adjustColumnWidthsSoon() {
    if (!VQTableSettingAdjustColumnWidthsAtOpening()) return;
    MainQueue::cancel(this, u"autoSize"_s);
    MainQueue::after(this, u"autoSize"_s, 100, [this] {
        fitColumnsQuietly(*d->table, d->table->columns.shown(), lorimel::WidestValue);
    });
}

namespace {

constexpr int mostRecords = 200'000;

int preprocessFlags() {
    constexpr int notAtOpening = 8;
    return VQTableSettingPreprocessFlags() & ~notAtOpening;
}

unsigned loadFlags(const VQTagLibTableView& table) {
    unsigned flags = 0;
    if (table.hasVisibleAudioPropertyColumns()) flags |= VQTagLibRecordArrayController::WithAudioProperties;
    if (VQTableSettingUnlockFilesAtOpening()) flags |= VQTagLibRecordArrayController::UnlockFiles;
    return flags;
}

} // namespace

VQTagLibRecordArrayController::AddBlocks VQTagLibTableView::jobBlocks(const VQProgressBox& box,
                                                                      const QString& title,
                                                                      const QString& verb) {
    VQTagLibRecordArrayController::AddBlocks blocks;
    const QPointer<VQTagLibTableView> self = this; // for the main thread alone
    blocks.stopTest = [box] { return VQProgressBoxStopPressed(box); };
    blocks.accessRequest = [box, page = QPointer(pageWindow())](const std::string& folder) {
        return VQSandBoxAccessForPath(folder) || VQTableAskForFolder(box, page, folder, {}, 0);
    };
    blocks.progress = [box](double fraction) { VQProgressBoxSetProgressNoETA(box, fraction); };
    blocks.progressText = [box](const QString& text) { VQProgressBoxSetDetailText(box, text); };
    blocks.message = [self, title](const QString& text) {
        if (self) self->report({.title = title, .summary = text, .message = text, .priority = 1});
    };
    blocks.openProgress = [self, box, verb](int index, int count) {
        VQTableShowProgress(box, verb, index, count, "...");
        if (!self) return;
        self->dragDropViewHideAnimated(true);
    };
    return blocks;
}

// ---- Opening

void VQTagLibTableView::loadFiles(const std::vector<std::string>& paths) {
    const VQProgressBox box = openProgressBox(u"Searching for supported files..."_s);
    const bool hadRecords = d->recordController->unarrangedCount() > 0;
    const bool wasFiltered = d->recordController->unarrangedCount() != d->recordController->arrangedCount();
    const QPointer<VQTagLibTableView> self = this;
    d->recordController->addPaths(
        paths, mostRecords, preprocessFlags(), jobBlocks(box, u"Open"_s, u"Opening"_s),
        [=](const VQTagLibRecordArrayController::AddResult& result) {
            const bool stopped = VQProgressBoxStopPressed(box);
            VQProgressBoxClose(box);
            if (self) self->filesWereLoaded(result, stopped, hadRecords, wasFiltered);
        },
        loadFlags(*this));
}

namespace {

void recordUsageOfOpening(const VQTagLibRecordArrayController::AddResult& result) {
    for (const QString& extension : result.supportedExtensions)
        VQUsageEventRecordWithSuffix("ae_lr_open", extension.toStdString());
    for (const QString& extension : result.unsupportedExtensions)
        VQUsageEventRecordWithSuffix("ae_lr_open_unsup", extension.toStdString());
    int size = 10;
    while (size <= result.added) size *= 10;
    if (result.added == 1) size = 1;
    if (result.added > 0 && size <= 10'000)
        VQUsageEventRecordWithSuffix("ae_lr_open", "size_" + std::to_string(size));

    QSet<QString> invalidExtensions;
    bool wasRefused = false, couldNotOpen = false;
    for (const VQTagLibRecordPtr& record : result.records) {
        const VQTagLibRecord::LoadError error = record->loadError();
        if (error == VQTagLibRecord::InvalidTags) invalidExtensions.insert(record->textForKey(u"pathext"_s));
        wasRefused |= error == VQTagLibRecord::NoPermission;
        couldNotOpen |= error == VQTagLibRecord::CouldNotOpen;
    }
    invalidExtensions.remove({});
    for (const QString& extension : std::as_const(invalidExtensions))
        VQUsageEventRecordWithSuffix("ae_lr_open_invtag", extension.toStdString());
    if (wasRefused) VQUsageEventRecord("ae_lr_open_err_perm");
    if (couldNotOpen) VQUsageEventRecord("ae_lr_open_err_could_not_open");
}

} // namespace

void VQTagLibTableView::filesWereLoaded(const VQTagLibRecordArrayController::AddResult& result, bool stopped,
                                        bool hadRecords, bool wasFiltered) {
    if (result.added == 0 && result.ignored == 0) {
        dragDropViewUpdateAppearanceAnimated(true);
        if (stopped)
            Q_EMIT d->table->reportIsOver();
        else
            report(lorimel::aboutOpenedFiles(0, 0, result.unsupported, result.stats, false));
        return;
    }

    dragDropViewHideAnimated(true);
    showColumnsWithIdentifiers(result.columnsToShow);
    d->recordController->rearrangeObjects();
    if (hadRecords) selectObjects(result.records);
    if (result.added > 0) {
        QApplication::alert(window());
        adjustColumnWidthsSoon();
    }
    report(
        lorimel::aboutOpenedFiles(result.added, result.ignored, result.unsupported, result.stats, stopped));
    if (result.added > 0 && wasFiltered && textFinderPanelIsVisible()) setTextFinderFilter(false);
    recordUsageOfOpening(result);
}

void VQTagLibTableView::loadNewObjects(const Records& records) {
    d->recordController->addObjects(records);
    d->tableView->makeFirstResponder();
    adjustColumnWidthsSoon();
}

// ---- Reloading

void VQTagLibTableView::reloadArrangedObjects() {
    Records refused = d->recordController->unarrangedObjects();
    refused.removeIf(
        [](const VQTagLibRecordPtr& record) { return record->loadError() != VQTagLibRecord::NoPermission; });
    const std::string folder = VQTagLibRecordsCommonFolder(refused);
    if (folder.empty() || VQSandBoxAccessForPath(folder)) return reloadArrangedObjectsStep2();
    VQSandBoxRequestAccessPanel(pageWindow(), folder, {}, [self = QPointer(this)](const std::string&) {
        if (self) self->reloadArrangedObjectsStep2();
    });
}

void VQTagLibTableView::reloadArrangedObjectsStep2() {
    const VQProgressBox box = openProgressBox(u"Reloading..."_s);
    const QPointer<VQTagLibTableView> self = this;
    d->recordController->reloadArrangedObjects(
        preprocessFlags(), jobBlocks(box, u"Reload"_s, u"Reloading"_s),
        [=](int reloaded, const QStringList& columnsToShow, const VQTagLibPreprocessStats& stats) {
            VQProgressBoxClose(box);
            if (!self) return;
            self->showColumnsWithIdentifiers(columnsToShow);
            self->adjustColumnWidthsSoon();
            self->report(lorimel::aboutReloadedFiles(reloaded, stats));
        },
        loadFlags(*this));
}

// ---- Audio properties

bool VQTagLibTableView::needsLoadingAudioPropertiesOfObjects(const Records& records) const {
    return std::any_of(records.begin(), records.end(),
                       [](const VQTagLibRecordPtr& record) { return !record->hasAudioProperties(); });
}

bool VQTagLibTableView::loadAudioPropertiesWithCompletionBlock(std::function<void()> completion) {
    return loadAudioPropertiesOfObjects(d->recordController->unarrangedObjects(), std::move(completion));
}

bool VQTagLibTableView::loadAudioPropertiesOfObjects(const Records& records,
                                                     std::function<void()> completion) {
    if (!needsLoadingAudioPropertiesOfObjects(records)) return false;
    const VQProgressBox box = openProgressBox(u"Loading audio properties..."_s);
    const int count = int(records.size());
    VQRecordsRunJob<bool>(
        this, false,
        [=](const VQRecordsPost& post) {
            VQRecordsWorkInOrder(
                count,
                [&](int index) {
                    if (!records[index]->hasAudioProperties()) records[index]->loadAudioProperties();
                },
                [&](int index) {
                    post([=] {
                        VQTableShowProgress(box, u"Loading audio properties of"_s, index + 1, count);
                    });
                    return !VQProgressBoxStopPressed(box);
                });
            return !VQProgressBoxStopPressed(box);
        },
        [=](const bool& isComplete) {
            VQProgressBoxClose(box);
            if (isComplete && completion) completion();
        });
    return true;
}
