/*
 * Saves a list of records as one job and counts how it went. A first pass tries the records in
 * turn and sorts the failures by hasRenameError(). Where renaming failed and access can be asked
 * for, a second pass tries those records again and moves each success from one counter to the
 * other. The completion gets the three totals.
 */
#include "core/FileInfo.h"
#include "core/Path.h"
#include "records/RecordJobs.h"

using Controller = VQTagLibRecordArrayController;

namespace {

struct Outcome {
    int saved = 0, failed = 0, renameFailed = 0;
};

bool saveRecord(VQTagLibRecord& record, const Controller::SaveBlocks& blocks) {
    const bool isSaved = blocks.saveRoutine && blocks.saveRoutine(record);
    return isSaved;
}

// The user is asked for the folder that all files share, so that one answer serves for most of them.
bool grantAccess(const VQTagLibRecord& record, const std::string& commonFolder,
                 const Controller::SaveBlocks& blocks) {
    const std::string folder = VQPath::GetFolderFromPath(record.path());
    // Without a common folder, the question is about the record's own folder.
    if (!blocks.grantAccess(commonFolder.empty() ? folder : commonFolder)) return false;
    if (VQFileInfo::IsLocked(folder)) VQFileSetLocked(folder, false);
    return true;
}

void retryRenaming(const Controller::Records& records, const Controller::SaveBlocks& blocks,
                   Outcome& outcome) {
    const std::string commonFolder = VQTagLibRecordsCommonFolder(records);
    for (const VQTagLibRecordPtr& record : records) {
        if (blocks.stopTest && blocks.stopTest()) return;
        if (!record->hasRenameError()) continue;
        bool isSaved = saveRecord(*record, blocks);
        if (!isSaved) {
            // A refusal ends the whole pass; the records left over stay counted as failed renames.
            if (!grantAccess(*record, commonFolder, blocks)) return;
            isSaved = saveRecord(*record, blocks);
        }
        if (!isSaved) continue;
        // With 7 saved and 3 failed renames, one successful retry gives 8 and 2.
        outcome.renameFailed = std::max(0, outcome.renameFailed - 1);
        ++outcome.saved;
    }
}

Outcome saveAll(const Controller::Records& records, const Controller::SaveBlocks& blocks,
                const VQRecordsPost& post) {
    Outcome outcome;
    const int count = int(records.size());
    for (int index = 0; index < count; ++index) {
        if (blocks.stopTest && blocks.stopTest()) break;
        VQTagLibRecord& record = *records[index];
        // The flag is looked at only after the attempt, since VQTagLibRecord::save() sets it anew.
        if (saveRecord(record, blocks))
            ++outcome.saved;
        else
            ++(record.hasRenameError() ? outcome.renameFailed : outcome.failed);
        // The index counts from zero: three records give (0, 3), (1, 3) and (2, 3). The values are
        // copied, so the closure does not depend on this turn of the loop.
        if (blocks.progress) post([show = blocks.progress, index, count] { show(index, count); });
    }
    if (blocks.grantAccess && outcome.renameFailed > 0) retryRenaming(records, blocks, outcome);
    return outcome;
}

} // namespace

void VQTagLibRecordArrayController::save(const Records& records, const SaveBlocks& blocks,
                                         std::function<void(int, int, int)> completion, bool inBackground) {
    VQRecordsRunJob<Outcome>(
        this, !inBackground,
        [records, blocks](const VQRecordsPost& post) { return saveAll(records, blocks, post); },
        [completion](const Outcome& outcome) {
            if (completion) completion(outcome.saved, outcome.failed, outcome.renameFailed);
        });
}
