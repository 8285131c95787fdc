#include "appkit/FolderAccess.h"
#include "commands/Reports.h"
#include "core/FileAccess.h"
#include "core/FileInfo.h"
#include "platform/MainQueue.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

struct VQTagLibTableView::SaveTexts {
    QString preparing = u"Preparing for saving..."_s;
    QString saving = u"Saving"_s; // "3 files"
    QString renaming = u"Renaming files"_s;
};

namespace {

// For the worker. A real write test, after a lock was taken off; then the user is asked.
bool grantAccess(const VQProgressBox& box, const QPointer<QWidget>& page, const std::string& folder,
                 const QString& renamingText) {
    if (VQFileSystem::TestFolderWritable(folder)) return true;
    if (VQFileInfo::IsLocked(folder)) {
        VQFileSetLocked(folder, false);
        if (VQFileSystem::TestFolderWritable(folder)) return true;
    }
    if (!VQTableAskForFolder(box, page, folder, u"Press 'Grant Access' button to complete renaming."_s,
                             VQAccessRequestWritable))
        return false;
    VQProgressBoxSetText(box, renamingText);
    VQProgressBoxSetIndeterminate(box, true);
    MainQueue::post([box] { VQProgressBoxShowStopButton(box, false); });
    return true;
}

} // namespace

void VQTagLibTableView::saveObjects(const Records& records, bool notify, SaveCompletion completion) {
    saveObjectsEx(records, notify, std::move(completion),
                  [](VQTagLibRecord& record) { return record.saveModified(); }, lorimel::aboutSavedObjects,
                  {});
}

void VQTagLibTableView::saveObjectsModified(const Records& records, bool notify, SaveCompletion completion) {
    d->tableView->endEditing();
    Records modified = records;
    modified.removeIf([](const VQTagLibRecordPtr& record) { return !record->isModified(); });
    saveObjects(modified, notify, std::move(completion));
}

void VQTagLibTableView::saveObjectsForce(const Records& records, bool notify, SaveCompletion completion) {
    saveObjectsEx(records, notify, std::move(completion),
                  [](VQTagLibRecord& record) { return record.save(); }, lorimel::aboutSavedObjects, {});
}

void VQTagLibTableView::saveObjectsWithStrippingTags(const Records& records, bool notify,
                                                     SaveCompletion completion) {
    saveObjectsEx(
        records, notify, std::move(completion), [](VQTagLibRecord& record) { return record.stripTags(); },
        [](int saved, int failed, int) { return lorimel::aboutStrippedObjects(saved, failed); },
        {u"Preparing for Stripping Tags..."_s, u"Stripping Tags in"_s, u"Stripping Tags"_s});
}

void VQTagLibTableView::saveObjectsEx(const Records& records, bool notify, SaveCompletion completion,
                                      std::function<bool(VQTagLibRecord&)> saveRoutine,
                                      lorimel::Report (*about)(int, int, int), const SaveTexts& texts) {
    const VQProgressBox box = openProgressBox(texts.preparing);
    VQTagLibRecordArrayController::SaveBlocks blocks;
    blocks.stopTest = [box] { return VQProgressBoxStopPressed(box); };
    blocks.progress = [box, saving = texts.saving](int index, int count) {
        VQTableShowProgress(box, saving, index, count);
    };
    blocks.grantAccess = [box, page = QPointer(pageWindow()), renaming = texts.renaming](
                             const std::string& folder) { return grantAccess(box, page, folder, renaming); };
    blocks.saveRoutine = std::move(saveRoutine);

    const QPointer<VQTagLibTableView> self = this;
    d->recordController->save(records, blocks, [=](int saved, int failed, int renameFailed) {
        const bool success = failed == 0 && renameFailed == 0 && !VQProgressBoxStopPressed(box);
        VQProgressBoxClose(box);
        if (self && (notify || !success)) {
            self->report(about(saved, failed, renameFailed));
            self->adjustColumnWidthsSoon();
        }
        if (completion) completion(success);
    });
}
