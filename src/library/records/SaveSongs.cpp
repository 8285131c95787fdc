/*
 * Saves songs at once on several threads and then renames those whose file name was edited.
 * saveSongs writes the songs, bringToDisk makes sure that the disks have taken them, and only then
 * does renameAll change names. The list from before the save keeps the same indexes as the result
 * all the way through, and shows what was really done to a song. Later steps may take back a
 * success, so they move songs from one counter to another.
 */
#include <fcntl.h>

#include <algorithm>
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

// Each disk is added once, by the device number of the song. A folder that is gone adds none and
// does not stop the save.
void addDisk(ChangedDisks& disks, const Song& song) {
    const std::uint64_t disk = song.stamp().device;
    if (!disks.contains(disk)) try {
            disks.add(FilePlace(song.place()), disk);
        } catch (const FileError&) { // the folder is gone
        }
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

// Takes the first reason that there is: the given one, the error of the song, or what isEditable
// writes into the text.
QString failureOf(const Song& song, QString why) {
    if (why.isEmpty()) why = song.error();
    if (why.isEmpty()) song.isEditable(&why);
    return QString::fromStdString(VQPath::GetFullFileNameFromPath(song.path())) + ": "_L1 + why;
}

// What was written counts as saved, also when the job was stopped before the songs got their names.
void renameAll(VQProcessInterface& job, SavedSongs& result, const QList<Song>& before,
               const std::vector<int>& indexes, const SaveTexts& texts) {
    job.setMessage(texts.renaming.toStdString(), Message_Main);
    // Noted beforehand, because renaming may change the name in the song, for instance to one with
    // a number.
    QStringList wanted;
    for (const int index : indexes) wanted.append(result.songs[index].text("filename"));
    std::vector<int> failed = renameSongs(job, result.songs, indexes);
    const auto isThere = [&](int index) { return VQFileSystem::PathExists(result.songs[index].path()); };
    std::set<std::string> folders;
    for (const int index : failed)
        if (isThere(index)) folders.insert(folderOf(result.songs[index])); // else no permission helps
    bool isAllowed = false;
    for (const std::string& folder : folders) {
        if (job.isStopRequested() || !mayRenameIn(job, folder, texts)) break;
        isAllowed = true;
    }
    // Only the failed ones are tried again, and the new answer replaces the old: whatever works
    // now is no longer a failure.
    if (isAllowed) failed = renameSongs(job, result.songs, failed);
    for (qsizetype i = 0; i < wanted.size(); ++i) {
        const Song& song = result.songs[indexes[i]];
        result.numbered += song.text("filename") != wanted[i];
        // The binary search needs the failed indexes in ascending order, which is how renameSongs
        // returns them. A song that is still edited without having failed was not reached before a
        // stop. If its file is also as it was before, nothing was saved, and it moves from saved
        // to notSaved; if its tags were written, it stays saved.
        const bool isLeft = song.isEdited() && !std::ranges::binary_search(failed, indexes[i]),
                   isNothingDone = isLeft && song.hasSameReadingAs(before[indexes[i]]);
        result.saved -= isNothingDone;
        result.notSaved += isNothingDone;
    }
    result.renameFailed = int(failed.size());
    result.saved -= result.renameFailed;
    for (const int index : failed) result.failures.append(failureOf(result.songs[index], {}));
}

} // namespace

SavedSongs saveSongs(VQProcessInterface& job, QList<Song> songs, const std::function<bool(Song&)>& save,
                     const SaveTexts& texts) {
    SavedSongs result;
    const QList<Song> before = songs;
    for (const Song& song : before) addDisk(result.disks, song);
    const int count = int(songs.size());
    // Taken once, before the threads start: this separates the list from the copy in before, and
    // the jobs then write through the plain pointer, each to its own song.
    Song* const all = songs.data();
    // Not bool, since a vector of bool packs several into one byte, and threads that write
    // neighbours would disturb each other.
    std::vector<char> isSaved(count);
    std::vector<QString> errors(count);
    std::vector<int> renamed;
    inOrder(
        job, count,
        [&](int index) {
            try {
                // Saves a copy and puts it back only after save has returned. If save throws, the
                // song keeps its edits and isSaved stays 0. If it returns false, the copy is still
                // put back, so that failureOf can find the error in it.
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
    result.songs = std::move(songs);
    // What is left was not reached: of 10 songs with 7 saved and 1 failed, 2 were not saved.
    result.notSaved = count - result.saved - result.failed;
    if (!renamed.empty() && !job.isStopRequested()) {
        // Else a power failure may leave the new name without the song.
        bringToDisk(result, before);
        // A song that bringToDisk has put back has its other edits again, and its file must not be
        // renamed without them.
        std::erase_if(renamed, [&](int index) { return result.songs[index].edited() != Fields{"filename"}; });
    }
    // Runs after a stop as well, because the counts must still be put right for songs that did not
    // get their names.
    if (!renamed.empty()) renameAll(job, result, before, renamed, texts);
    return result;
}

void bringToDisk(SavedSongs& saved, const QList<Song>& before) {
    const std::set<std::uint64_t> refused = saved.disks.sync();
    if (refused.empty()) return;
    SaveJournal::shared().bringSongsToDisk(); // or it gives up, until the disk is back
    for (qsizetype i = 0; i < before.size(); ++i) {
        Song& song = saved.songs[i];
        // The time of the file tells nothing: it stands still once the system has write-protected the disk.
        const bool isWritten = !song.hasSameReadingAs(before[i]) && song.path() == before[i].path();
        // Songs that were not written, or that already have another path, are left alone, as are
        // those on disks that took everything.
        if (!isWritten || !refused.contains(song.stamp().device)) continue;
        // The system may still remember what the disk does not have, and would write nothing the next time.
        posix_fadvise(VQFileHandle(song.place()).descriptor(), 0, 0, POSIX_FADV_DONTNEED);
        // The song gets its edits back, so it can be saved again, and it now counts as failed
        // instead of saved.
        song = before[i];
        --saved.saved;
        ++saved.failed;
        saved.failures.append(failureOf(song, u"The disk does not take the file."_s));
    }
}

// Narrows the folder with each song; without songs it stays empty.
std::string commonFolderOf(const QList<Song>& songs) {
    std::string common;
    for (const Song& song : songs)
        VQPathCommonFolder(common, folderOf(song), PathCommonFolderUnchecked | PathCommonFolderOfFolder);
    return common;
}

} // namespace lorimel
