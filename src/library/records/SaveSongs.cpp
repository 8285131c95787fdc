#include <malloc.h>

#include <set>

#include "files/FileAccess.h"
#include "files/FileOperations.h"
#include "files/Path.h"
#include "files/SaveJournal.h"
#include "jobs/Job.h"
#include "records/RenameSongs.h"
#include "records/SongJobs.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

std::string folderOf(const Song& song) {
    return VQPath::GetFolderFromPath(song.path());
}

// A real write test, after a lock was taken off; then the user is asked.
bool mayRenameIn(VQProcessInterface& job, const std::string& folder, const SaveTexts& texts) {
    if (VQFileSystem::TestFolderWritable(folder)) return true;
    if (VQFileInfo::IsLocked(folder)) {
        VQFileSetLocked(folder, false);
        if (VQFileSystem::TestFolderWritable(folder)) return true;
    }
    if (!job.ask({.text = u"Press 'Grant Access' button to complete renaming."_s,
                  .folder = folder,
                  .toWrite = true}))
        return false;
    job.setMessage(texts.renaming.toStdString(), Message_Main);
    job.beginIndeterminate();
    return true;
}

QString failureOf(const Song& song, QString why) {
    if (why.isEmpty()) why = song.error();
    if (why.isEmpty()) song.isEditable(&why);
    return QString::fromStdString(VQPath::GetFullFileNameFromPath(song.path())) + ": "_L1 + why;
}

void renameAll(VQProcessInterface& job, SavedSongs& result, const std::vector<int>& indexes,
               const SaveTexts& texts) {
    job.setMessage(texts.renaming.toStdString(), Message_Main);
    QStringList wanted;
    for (const int index : indexes) wanted.append(result.songs[index].text("filename"));
    Renamed renamed = renameSongs(job, result.songs, indexes);
    const auto isThere = [&](int index) { return VQFileSystem::PathExists(result.songs[index].path()); };
    std::set<std::string> folders;
    for (const int index : renamed.failed)
        if (isThere(index)) folders.insert(folderOf(result.songs[index])); // else no permission helps
    bool isAllowed = false;
    for (const std::string& folder : folders) {
        if (job.isStopRequested() || !mayRenameIn(job, folder, texts)) break;
        isAllowed = true;
    }
    int notReached = renamed.notReached;
    if (isAllowed) {
        renamed = renameSongs(job, result.songs, renamed.failed);
        notReached += renamed.notReached;
    }
    result.renameFailed = int(renamed.failed.size());
    result.notSaved += notReached;
    result.saved -= notReached + result.renameFailed;
    for (qsizetype i = 0; i < wanted.size(); ++i)
        result.numbered += result.songs[indexes[i]].text("filename") != wanted[i];
    for (const int index : renamed.failed) result.failures.append(failureOf(result.songs[index], {}));
}

} // namespace

SavedSongs saveSongs(VQProcessInterface& job, QList<Song> songs, const std::function<bool(Song&)>& save,
                     const SaveTexts& texts) {
    SavedSongs result;
    const int count = int(songs.size());
    Song* const all = songs.data();
    std::vector<char> isSaved(count);
    std::vector<QString> errors(count);
    std::vector<int> renamed;
    inOrder(
        job, count,
        [&](int index) {
            try {
                Song song = all[index];
                isSaved[index] = save(song);
                all[index] = std::move(song);
            } catch (...) { // the song keeps its edits
                errors[index] = currentExceptionText();
            }
        },
        [&](int index) {
            ++(isSaved[index] ? result.saved : result.failed);
            result.repaired += isSaved[index] && all[index].wasRepaired();
            if (!isSaved[index]) result.failures.append(failureOf(all[index], errors[index]));
            if (isSaved[index] && all[index].edited().contains("filename")) renamed.push_back(index);
            tellProgress(job, texts.saving, index, count);
        },
        Work::Saves);
    // Each of the hundreds of threads would keep what its last cover took.
    constexpr int manySongs = 100;
    if (count >= manySongs) malloc_trim(0);
    result.songs = std::move(songs);
    result.notSaved = count - result.saved - result.failed;
    if (renamed.empty()) return result;
    SaveJournal::shared().bringSongsToDisk(); // else a power failure may leave the new name without the song
    renameAll(job, result, renamed, texts);
    return result;
}

std::string commonFolderOf(const QList<Song>& songs) {
    std::string common;
    for (const Song& song : songs)
        VQPathCommonFolder(common, folderOf(song), PathCommonFolderUnchecked | PathCommonFolderOfFolder);
    return common;
}

} // namespace lorimel
