#include <malloc.h>

#include <algorithm>
#include <map>
#include <set>

#include "files/FileAccess.h"
#include "files/FileOperations.h"
#include "files/FileRename.h"
#include "files/Path.h"
#include "files/SaveJournal.h"
#include "jobs/Job.h"
#include "records/SongJobs.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

std::string folderOf(const Song& song) {
    return VQPath::GetFolderFromPath(song.path());
}

// Gives files their new names. A name that another of them still has is taken over after that one.
class Renaming {
  public:
    Renaming(QList<Song>& songs, const std::vector<int>& indexes) : m_songs(songs), m_indexes(indexes) {
        for (const int index : indexes) m_holders[m_songs[index].path()] = index;
    }

    // Answers for which songs it failed.
    std::vector<int> run() {
        for (const int index : m_indexes) renameAfterOthers(index);
        for (const auto& [index, name] : m_putAside) {
            m_songs[index].set("filename", name);
            rename(index);
        }
        return {m_failed.begin(), m_failed.end()};
    }

  private:
    // The song whose file has the name that this one wants.
    int holderOf(int index) const {
        const Song& song = m_songs[index];
        const auto found = m_holders.find(filePathWithName(song.path(), song.text("filename")));
        return found == m_holders.end() || found->second == index ? -1 : found->second;
    }

    void renameAfterOthers(int index) {
        std::vector<int> waiting = {index};
        std::set<int> isWaiting = {index};
        while (!waiting.empty()) {
            const int next = waiting.back(), holder = holderOf(next);
            if (holder >= 0 && isWaiting.insert(holder).second) {
                waiting.push_back(holder);
                continue;
            }
            // In a circle one has to make room: it gets a number for a moment.
            if (holder >= 0) m_putAside.emplace_back(next, m_songs[next].text("filename"));
            rename(next);
            waiting.pop_back();
        }
    }

    void rename(int index) {
        m_holders.erase(m_songs[index].path());
        if (m_songs[index].rename())
            m_failed.erase(index);
        else
            m_failed.insert(index);
    }

    QList<Song>& m_songs;
    const std::vector<int>& m_indexes;
    std::set<int> m_failed;
    std::map<std::string, int> m_holders; // by path: those that are still to get another name
    std::vector<std::pair<int, QString>> m_putAside;
};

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
    std::vector<int> failed = Renaming(result.songs, indexes).run();
    const auto isThere = [&](int index) { return VQFileSystem::PathExists(result.songs[index].path()); };
    std::set<std::string> folders;
    for (const int index : failed)
        if (isThere(index)) folders.insert(folderOf(result.songs[index])); // else no permission helps
    bool isAllowed = false;
    for (const std::string& folder : folders) {
        if (job.isStopRequested() || !mayRenameIn(job, folder, texts)) break;
        isAllowed = true;
    }
    if (isAllowed) failed = Renaming(result.songs, failed).run();
    result.saved -= int(failed.size());
    result.renameFailed = int(failed.size());
    for (const int index : failed) result.failures.append(failureOf(result.songs[index], {}));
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
