#include <algorithm>

#include "core/FileInfo.h"
#include "core/Thread.h"
#include "records/FileSearch.h"
#include "records/ImportEngine.h"
#include "records/RecordJobs.h"
#include "records/RecordSort.h"
#include "records/VQTagLibRecordArrayController_Private.h"

using namespace Qt::StringLiterals;

using Controller = VQTagLibRecordArrayController;
using Records = Controller::Records;
using Paths = std::vector<std::string>;

namespace {

// As a file manager lists them: "2" before "10".
void sortPaths(Paths& paths) {
    QCollator collator = VQRecordCollator();
    collator.setNumericMode(true);
    std::vector<std::pair<QCollatorSortKey, std::string>> rows;
    rows.reserve(paths.size());
    for (std::string& path : paths) {
        QCollatorSortKey key = collator.sortKey(QString::fromStdString(path));
        rows.emplace_back(std::move(key), std::move(path));
    }
    std::stable_sort(rows.begin(), rows.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    std::transform(rows.begin(), rows.end(), paths.begin(), [](auto& row) { return std::move(row.second); });
}

int removeLoaded(Paths& paths, const Records& loaded) {
    QSet<std::string_view> known;
    Paths knownPaths;
    knownPaths.reserve(loaded.size());
    for (const VQTagLibRecordPtr& record : loaded) known.insert(knownPaths.emplace_back(record->path()));
    return int(std::erase_if(paths, [&](const std::string& path) { return known.contains(path); }));
}

unsigned loadFlags(unsigned jobFlags) {
    return jobFlags & Controller::WithAudioProperties ? unsigned(VQTagLibRecord::LoadAudioProperties) : 0;
}

void unlockFile(const std::string& path, unsigned jobFlags) {
    if ((jobFlags & Controller::UnlockFiles) && VQFileInfo::IsLockedInPath(path))
        VQFileInfo::UnlockWithParents(path);
}

bool isStopped(const Controller::AddBlocks& blocks) {
    return blocks.stopTest && blocks.stopTest();
}

void showProgress(const Controller::AddBlocks& blocks, const VQRecordsPost& post, int index, int count) {
    if (blocks.openProgress) post([show = blocks.openProgress, index, count] { show(index, count); });
}

Controller::AddResult loadFiles(const Paths& items, const Records& loaded, int limit, int preprocessFlags,
                                const Controller::AddBlocks& blocks, unsigned flags,
                                const VQRecordsPost& post) {
    VQTagLibFoundFiles found = VQTagLibFindFiles(items, blocks);
    Paths& paths = found.supported;
    Controller::AddResult result;
    result.unsupported = found.unsupported;
    result.supportedExtensions = found.supportedExtensions;
    result.unsupportedExtensions = found.unsupportedExtensions;
    result.ignored = removeLoaded(paths, loaded);
    if (!found.isOnePlaylist) sortPaths(paths);
    if (limit > 0)
        paths.resize(std::min<size_t>(paths.size(), std::max<qsizetype>(0, limit - loaded.size())));

    const int count = int(paths.size()), step = std::clamp(count / 3, 1, 3);
    std::vector<VQTagLibRecordPtr> records(count);
    VQTagLibRecordPreprocessor preprocessor(preprocessFlags, blocks);
    VQRecordsWorkInOrder(
        count,
        [&](int index) {
            unlockFile(paths[index], flags);
            records[index] = VQTagLibRecord::make(paths[index], loadFlags(flags));
        },
        [&](int index) {
            if (isStopped(blocks)) return false;
            if (preprocessFlags) preprocessor.loadTagsIntoRecord(*records[index]);
            result.records.append(records[index]);
            if (index % step == 0) showProgress(blocks, post, index, count);
            return true;
        });
    result.added = int(result.records.size());
    result.columnsToShow = preprocessor.changedKeys();
    result.stats = preprocessor.stats();
    result.stats.accessRefused = found.accessRefused;
    return result;
}

struct Reloaded {
    int count = 0;
    QStringList columnsToShow;
    VQTagLibPreprocessStats stats;
};

Reloaded reload(const Records& records, int preprocessFlags, const Controller::AddBlocks& blocks,
                unsigned flags, const VQRecordsPost& post) {
    const int count = int(records.size()), step = std::clamp(count / 10, 1, 10);
    Reloaded result;
    VQTagLibRecordPreprocessor preprocessor(preprocessFlags, blocks);
    VQRecordsWorkInOrder(
        count,
        [&](int index) {
            const std::string path = records[index]->path();
            unlockFile(path, flags);
            records[index]->loadWithPath(path, loadFlags(flags));
        },
        [&](int index) {
            if (isStopped(blocks)) return false;
            if (preprocessFlags) preprocessor.loadTagsIntoRecord(*records[index]);
            if (index % step == 0) showProgress(blocks, post, index + 1, count);
            ++result.count;
            return true;
        });
    result.columnsToShow = preprocessor.changedKeys();
    result.stats = preprocessor.stats();
    return result;
}

int importTags(const Records& records, const QStringList& identifiers, unsigned flags,
               const Controller::AddBlocks& blocks, const VQRecordsPost& post) {
    VQUserActivity activity = VQProcessUserActivityBegin();
    VQTagLibRecordProgressAdapter process(blocks);
    std::any cache;
    int changes = 0;
    if ((flags & VQTagLibImport_Music) && blocks.progressText)
        blocks.progressText(u"Initializing Music cache, please wait..."_s);
    for (int index = 0; index < records.size() && !isStopped(blocks); ++index) {
        showProgress(blocks, post, index, int(records.size()));
        changes +=
            int(VQTagLibImportEngine::current->importTags(process, *records[index], identifiers, flags, cache)
                    .size());
    }
    VQProcessUserActivityEnd(&activity);
    return changes;
}

} // namespace

void VQTagLibRecordArrayController::addPaths(const Paths& items, int limit, int preprocessFlags,
                                             const AddBlocks& blocks,
                                             std::function<void(const AddResult&)> completion,
                                             unsigned flags) {
    VQRecordsRunJob<AddResult>(
        this, flags & RunAtOnce,
        [=, loaded = d->all](const VQRecordsPost& post) {
            return loadFiles(items, loaded, limit, preprocessFlags, blocks, flags, post);
        },
        [this, completion](const AddResult& result) {
            addObjects(result.records);
            if (completion) completion(result);
        });
}

void VQTagLibRecordArrayController::reloadArrangedObjects(
    int preprocessFlags, const AddBlocks& blocks,
    std::function<void(int, const QStringList&, const VQTagLibPreprocessStats&)> completion, unsigned flags) {
    VQRecordsRunJob<Reloaded>(
        this, flags & RunAtOnce,
        [=, records = d->arranged()](const VQRecordsPost& post) {
            return reload(records, preprocessFlags, blocks, flags, post);
        },
        [completion](const Reloaded& result) {
            if (completion) completion(result.count, result.columnsToShow, result.stats);
        });
}

void VQTagLibRecordArrayController::importTagsWithIdentifiers(const QStringList& identifiers, int fromIndex,
                                                              int toIndex, unsigned flags,
                                                              const AddBlocks& blocks,
                                                              std::function<void(int)> completion) {
    VQTagLibImportEngine* engine = VQTagLibImportEngine::current;
    if (!engine || !engine->testIdentifiers(identifiers, flags)) return;
    const int first = std::max(0, fromIndex);
    VQRecordsRunJob<int>(
        this, false,
        [=, records = d->arranged().mid(first, std::max(0, toIndex - first + 1))](const VQRecordsPost& post) {
            return importTags(records, identifiers, flags, blocks, post);
        },
        [completion](int changes) {
            if (completion) completion(changes);
        });
}
