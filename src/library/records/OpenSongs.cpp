/*
 * Turns paths and URLs into songs that are read and prepared, and reads songs again that a table
 * already has. openSongs searches and reads at the same time: findFiles reports each added path
 * through a callback, FoundSongs starts to read it, and the sorted and shortened list decides
 * later which readings are kept. Opening and reloading both go through SongReading, whose jobs
 * fill PreparedSong slots. Its calls come in the order add, finish, take, and a slot must keep its
 * address from the first to the last.
 */
#include <QCollator>
#include <algorithm>
#include <limits>
#include <unordered_map>
#include <unordered_set>

#include "audio/AudioProperties.h"
#include "files/FileAccess.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/Url.h"
#include "jobs/FileWork.h"
#include "jobs/Job.h"
#include "loadtags/TagImport.h"
#include "matching/TextCleanup.h"
#include "records/RecordSort.h"
#include "records/SongJobs.h"
#include "tags/VQTagLibPropertyFile.h"
#include "worklist/CueSheet.h"
#include "worklist/PathList.h"
#include "worklist/SourceFiles.h"
#include "worklist/WorkList.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

using Paths = std::vector<std::string>;

// ---- Which files

struct FoundFiles {
    Paths supported;
    // Counts remote entries too, whatever their extension.
    int unsupported = 0;
    QStringList missing;
    QSet<QString> supportedExtensions, unsupportedExtensions;
    bool isOnePlaylist = false; // its order counts
    bool accessRefused = false;
};

using PathFound = std::function<void(std::string_view path)>;

void showProgress(VQCList& list, VQProcessInterface& job, const PathFound& isFound) {
    // The callback stays with the list after this function has returned, so it holds its own copy
    // of isFound. The job is only referred to and has to outlive the work of the list.
    list.SetCallback([&job, isFound](const WorkListEvent& event) {
        if (event.code == WorkListEvent::ItemAdded) isFound(event.text);
        if (event.code == WorkListEvent::Progress) job.statusFormat("P:%.4f", event.number);
        if (event.code == WorkListEvent::Status && event.text != "default")
            job.setMessage(event.text, Message_Detail);
        return true;
    });
}

// An empty folder leaves nothing to ask for and counts as a refusal.
bool askFor(VQProcessInterface& job, const std::string& folder) {
    return !folder.empty() && job.ask({.folder = folder});
}

} // namespace

// A right for one folder says nothing about those below it.
bool canReadAll(VQProcessInterface& job, const Paths& paths, const QString& text) {
    for (const std::string& path : paths) {
        if (VQFileSystem::PathExists(path) && VQPathListCheckAccess(job, {path})) continue;
        std::string asked;
        // One grant may uncover the next folder in the way, so this goes on until none is left.
        // When the same folder comes back right after it was granted, the grant did not help, and
        // the loop gives up instead of asking forever. A path with no folder in the way passes,
        // even if it does not exist.
        for (std::string folder; !(folder = VQFileSystem::FolderInTheWay(path)).empty(); asked = folder)
            if (folder == asked || job.isStopRequested() || !job.ask({.text = text, .folder = folder}))
                return false;
    }
    return true;
}

namespace {

QString nameOf(const std::string& path) {
    return QString::fromStdString(VQPath::GetFullFileNameFromPath(path));
}

// The order of the cases counts. Remote items come first, so their result does not matter, and an
// unreadable playlist is reported as missing before the case for playlists would pass over it.
void addItem(const VQCListItem& item, FoundFiles& found) {
    const auto extension = [&] {
        return QString::fromStdString(VQFileExt::GetLowerExtension(item.path)).mid(1);
    };
    if (item.hasFlag(VQCListItem_Remote)) {
        ++found.unsupported;
    } else if (item.result == WorkListResult_EntryMissing ||
               item.result == WorkListResult_PlaylistUnreadable ||
               item.result == WorkListResult_ShortcutUnreadable) {
        found.missing.append(nameOf(item.path));
    } else if (item.hasFlag(VQCListItem_Playlist) || item.isDone() || VQPathIsCueSheet(item.path)) {
        return; // what it stands for is in the list as well, or cannot be had
    } else if (VQTagFileIsSupportedExtension(item.path)) {
        found.supported.push_back(item.path);
        found.supportedExtensions.insert(extension());
    } else {
        ++found.unsupported;
        // Other files are only counted, so the set names media formats alone.
        if (VQCTaskFormatIsMedia(item.path)) found.unsupportedExtensions.insert(extension());
    }
}

// Nothing when the search was stopped.
FoundFiles findFiles(VQProcessInterface& job, const Paths& items, const PathFound& isFound) {
    FoundFiles found;
    Paths paths = items;
    const unsigned classes = VQPathListNormalizeURLs(job, paths);
    // The classes are those of all paths together, so the exact comparison leaves out a playlist
    // that is not a plain file, and the size leaves out one that comes with other items.
    found.isOnePlaylist = paths.size() == 1 && classes == (PathClass_File | PathClass_Playlist);

    VQCList list;
    list.SetSourceOptions({.loadShortcutFiles = true});
    list.SetStopCallback([&job] { return job.isStopRequested(); });
    showProgress(list, job, isFound);
    // A refusal does not end the search: what can be read is still found, and the refusal is
    // passed on in the result.
    found.accessRefused = !canReadAll(job, paths);

    // Kept for the check at the end, because the list takes over the paths themselves.
    const Paths opened = paths;
    list.AddItems(std::move(paths), WorkListAdd_SkipURLs);
    // The first pass runs in any case, as it stands left of the &&. When it answers true, the user
    // is asked for the folder that the list names, and a second pass follows. Access counts as
    // refused if the user declines or if the second pass answers true again.
    if (list.ProcessItems() && !found.accessRefused)
        found.accessRefused = !askFor(job, list.GetFolder()) || list.ProcessItems();
    if (job.isStopRequested()) return {};

    // Holds views and no copies, so the list and its items must outlive the loop below.
    QSet<std::string_view> usedSheets;
    list.EnumerateItemsNotProcessed([&](const VQCListItem& item) {
        addItem(item, found);
        usedSheets.insert(item.cueSheet);
        return true;
    });
    // What was opened directly may leave no trace among the items: a cue sheet that no item
    // belongs to, or a file that does not exist. Both are reported as missing.
    for (const std::string& path : opened) {
        const bool isUnusedSheet = VQPathIsCueSheet(path) && !usedSheets.contains(path);
        if (isURLOfFile(path) && (isUnusedSheet || !VQFileSystem::PathExists(path)))
            found.missing.append(nameOf(path));
    }
    return found;
}

void sortPaths(Paths& paths) {
    // Each path gets its sort key once, rather than at every comparison. Paths with equal keys,
    // such as two that differ only in letter case, stay in the order in which they were found.
    const QCollator collator = recordCollator();
    std::vector<std::pair<QCollatorSortKey, std::string>> rows;
    rows.reserve(paths.size());
    for (std::string& path : paths) {
        // The key has to be made first, as the next line moves the path away.
        QCollatorSortKey key = collator.sortKey(QString::fromStdString(path));
        rows.emplace_back(std::move(key), std::move(path));
    }
    std::stable_sort(rows.begin(), rows.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    std::transform(rows.begin(), rows.end(), paths.begin(), [](auto& row) { return std::move(row.second); });
}

using PathSet = std::unordered_set<std::string>;

PathSet pathsOf(const QList<Song>& songs) {
    PathSet paths;
    paths.reserve(songs.size());
    for (const Song& song : songs) paths.insert(song.path());
    return paths;
}

// Answers how many were removed, which openSongs reports as ignored.
int removePresent(Paths& paths, const PathSet& known) {
    return int(std::erase_if(paths, [&](const std::string& path) { return known.contains(path); }));
}

// ---- What is done with them

void unlockFile(const std::string& path, const ReadOptions& options) {
    if (options.unlock && VQFileInfo::IsLockedInPath(path)) VQFileInfo::UnlockWithParents(path);
}

Song openSong(VQProcessInterface& job, const std::string& path, const ReadOptions& options) {
    // The lock comes off first, so that the song is read in the state that its file has
    // afterwards.
    unlockFile(path, options);
    Song song = Song::read(path);
    if (options.withSound) song.readSound(job);
    return song;
}

// Prepares songs on any thread, and counts what that has changed.
class Preparer {
  public:
    Preparer(VQProcessInterface& job, int flags) : m_job(job), m_flags(flags) {}

    Fields prepare(Song& song) {
        if (!m_flags || !song.isEditable()) return {};
        // Both steps are compared with this copy at once, so a field that is filled from the path
        // and then trimmed counts as one change.
        const Song before = song;
        if (m_flags & ReadOptions::FillFromPath) VQTagLibImportEx(m_job, m_pathTags, song, Fields::all());
        if (m_flags & ReadOptions::RemoveExtraSpaces) removeExtraSpaces(song);
        return song.differences(before);
    }

    // Adds to plain counters without a lock. So it is called from take, after the jobs are
    // finished, and not from the jobs that call prepare.
    void count(const Song& song, const Fields& changed) {
        if (!m_flags) return;
        filled |= changed;
        stats.notEditable += !song.isEditable();
        stats.artworkLoaded += changed.contains("image");
        // The image is counted apart from the other fields. If image, title and artist have
        // changed, count() is 3, artworkLoaded grows by 1 and tagsUpdated by 3 - 1 = 2.
        stats.tagsUpdated += changed.count() - changed.contains("image");
    }

    VQTagLibPreprocessStats stats;
    Fields filled;

  private:
    static void removeExtraSpaces(Song& song) {
        // The texts are collected first, since set would change the song while visitTexts is still
        // walking through it. The file name is left out, because a change to it would be an edit
        // that renames the file.
        std::vector<std::pair<Field, QString>> texts;
        song.visitTexts([&](Field field, const QString& text) {
            if (field != Field("filename")) texts.emplace_back(field, withoutExtraSpaces(text, field));
        });
        for (const auto& [field, text] : texts) song.set(field, text);
    }

    VQProcessInterface& m_job;
    const int m_flags;
    TagImport m_pathTags{ImportPaths | ImportMissingOnly};
};

struct PreparedSong {
    std::optional<Song> song = {};     // as it was, and once it is read as it is
    const std::string* path = nullptr; // when there was none before
    Fields changed = {};               // by the preparation
    // Stays false for a song that no job got to. A reloaded song then still has its old state in
    // the slot, so a filled slot alone does not prove a reading.
    bool isRead = false;
};

// Reads songs and prepares them.
class SongReading {
  public:
    using Read = std::function<Song(const PreparedSong&)>;
    SongReading(VQProcessInterface& job, const ReadOptions& options, Read read)
        : m_job(job), m_preparer(job, options.preparation), m_read(std::move(read)), m_work(job) {}

    // It lives until the end.
    void add(const std::string& path, PreparedSong& song) {
        // The job refers to the slot, so the slot must not move. FoundSongs keeps its slots in an
        // unordered_map, where rehashing leaves elements in place, and readEach reserves its
        // vector beforehand.
        m_work.add(path, [this, &song] {
            // Goes to a local song first: in a reload m_read copies the old song out of this same
            // slot, and if it throws, the slot keeps what it had.
            Song read = m_read(song);
            song.changed = m_preparer.prepare(read);
            song.song = std::move(read);
            song.isRead = true;
        });
    }

    void finish(const QString& verb, qsizetype count) {
        m_work.finish([&](int done) { tellProgress(m_job, verb, done, int(count), "..."); });
    }

    // A song that was not read is still appended, so a reload gives back as many songs as it got,
    // in the same order. Only those that were read are counted.
    void take(PreparedSong& song, ReadSongs& result) {
        result.songs.append(*std::move(song.song));
        if (!song.isRead) return;
        ++result.count;
        m_preparer.count(result.songs.constLast(), song.changed);
        result.stats = m_preparer.stats;
        result.filled = m_preparer.filled;
    }

  private:
    VQProcessInterface& m_job;
    Preparer m_preparer;
    const Read m_read;
    const SharedSqlite::Batch m_sounds = audioPropertiesBatch();
    FileWork m_work; // ends before the others go
};

// Reads songs while others are still searched for, as many as there is room for.
class FoundSongs {
  public:
    FoundSongs(VQProcessInterface& job, const PathSet& known, qsizetype room, const ReadOptions& options)
        : m_known(known), m_room(room), m_reading(job, options, [&job, options](const PreparedSong& song) {
              return openSong(job, *song.path, options);
          }) {}

    void add(std::string_view path) {
        // Without room nothing more is read ahead. The search goes on, and take reads later
        // whatever else is needed.
        if (m_room == 0 || !VQTagFileIsSupportedExtension(path)) return;
        std::string added(path);
        if (m_known.contains(added)) return;
        if (const auto [song, isNew] = m_songs.try_emplace(std::move(added)); isNew) read(*song);
        // A repeated path uses up room too, though it is read once: with room for 3, the paths a,
        // b, a start two readings and leave 0.
        --m_room;
    }

    // Those that were reached before the job was stopped, in the order of the paths.
    ReadSongs take(const Paths& paths) {
        std::vector<PreparedSong*> songs;
        songs.reserve(paths.size());
        // Sorting may bring forward paths that were not read ahead. With room for 2 and c, b, a
        // found in this order, c and b are read during the search. The sorted list is cut to a, b,
        // so a is read now and c is dropped.
        for (const std::string& path : paths) {
            const auto [song, isNew] = m_songs.try_emplace(path);
            songs.push_back(&song->second);
            if (isNew) read(*song);
        }
        // The loop below looks at the results, so the jobs must be over by then. The second call
        // waits for those that the loop adds again.
        m_reading.finish(u"Opening"_s, qsizetype(paths.size()));
        // Those that were read before the user opened their folder.
        for (std::size_t index = 0; index < paths.size(); ++index)
            if (songs[index]->isRead && songs[index]->song->readError() == Song::ReadError::NoPermission)
                m_reading.add(paths[index], *songs[index]);
        m_reading.finish(u"Opening"_s, qsizetype(paths.size()));
        ReadSongs result;
        result.songs.reserve(qsizetype(paths.size()));
        for (PreparedSong* song : songs)
            if (song->isRead) m_reading.take(*song, result);
        return result;
    }

  private:
    void read(std::pair<const std::string, PreparedSong>& found) {
        // Points to the key in the map, which stays where it is as long as the entry exists.
        found.second.path = &found.first;
        m_reading.add(found.first, found.second);
    }

    const PathSet& m_known;
    // What is left for reading ahead; take does not look at it.
    qsizetype m_room;
    std::unordered_map<std::string, PreparedSong> m_songs;
    SongReading m_reading; // ends before the others go
};

// Reads each song and prepares it.
ReadSongs readEach(VQProcessInterface& job, const QList<Song>& songs, const QString& verb,
                   const ReadOptions& options, const std::function<void(Song&)>& read) {
    // Reserved in full, because the jobs refer to the elements while more are added. It is
    // declared before the reading, so it is also destroyed after it.
    std::vector<PreparedSong> all;
    all.reserve(std::size_t(songs.size()));
    SongReading reading(job, options, [&read](const PreparedSong& before) {
        // Works on a copy, so the slot shows the old song until the new one is complete.
        Song song = *before.song;
        read(song);
        return song;
    });
    for (const Song& song : songs) reading.add(song.path(), all.emplace_back(PreparedSong{song}));
    reading.finish(verb, songs.size());
    ReadSongs result;
    result.songs.reserve(songs.size());
    for (PreparedSong& song : all) reading.take(song, result);
    return result;
}

Paths pathsOfRefused(const QList<Song>& songs) {
    Paths paths;
    for (const Song& song : songs)
        if (song.readError() == Song::ReadError::NoPermission) paths.push_back(song.path());
    return paths;
}

} // namespace

OpenedSongs openSongs(VQProcessInterface& job, const Paths& items, const QList<Song>& present, int most,
                      const ReadOptions& options) {
    const PathSet known = pathsOf(present);
    // A limit of 0 or less means none. With a limit of 100 and 98 songs present there is room for
    // 2; with 120 present it is 0 and not negative.
    const qsizetype room =
        most > 0 ? std::max<qsizetype>(0, most - present.size()) : std::numeric_limits<qsizetype>::max();
    FoundSongs songs(job, known, room, options);
    FoundFiles found = findFiles(job, items, [&](std::string_view path) { songs.add(path); });
    Paths& paths = found.supported;
    OpenedSongs opened;
    opened.unsupported = found.unsupported;
    opened.missing = found.missing;
    opened.supportedExtensions = found.supportedExtensions;
    opened.unsupportedExtensions = found.unsupportedExtensions;
    // Known songs go before the cut, so that they take no room from new ones. Sorting comes before
    // it as well, so the first songs in the final order are those that stay.
    opened.ignored = removePresent(paths, known);
    if (!found.isOnePlaylist && !options.keepsOrder) sortPaths(paths);
    if (qsizetype(paths.size()) > room) {
        opened.beyondMost = int(qsizetype(paths.size()) - room);
        paths.resize(std::size_t(room));
    }

    const ReadSongs read = songs.take(paths);
    opened.songs = read.songs;
    // Counts songs within the limit that were not read, for example after a stop. Those beyond the
    // limit are in beyondMost.
    opened.notOpened = int(paths.size()) - read.count;
    opened.filled = read.filled;
    opened.stats = read.stats;
    // Has to follow the line above, which replaces the whole stats.
    opened.stats.accessRefused = found.accessRefused;
    return opened;
}

ReadSongs reloadSongs(VQProcessInterface& job, QList<Song> songs, const ReadOptions& options) {
    // The answer is not needed: every song is read again anyway, and one that is still refused
    // shows that in its own error.
    canReadAll(job, pathsOfRefused(songs));
    return readEach(job, std::move(songs), u"Reloading"_s, options, [&](Song& song) {
        unlockFile(song.path(), options);
        // Asked before the file is read again, so that the answer is about the old song: one that
        // had its audio properties gets them anew, even without the option.
        const bool hadSound = song.hasSound();
        song.readAgain(song.path());
        if (hadSound || options.withSound) song.readSound(job);
    });
}

ReadSongs readSounds(VQProcessInterface& job, QList<Song> songs) {
    return readEach(job, std::move(songs), u"Loading audio properties of"_s, {}, [&](Song& song) {
        // Songs that have them already pass through unchanged, but count as read.
        if (!song.hasSound()) song.readSound(job);
    });
}

QString withoutExtraSpaces(const QString& text, Field field) {
    const bool hasLines = Fields{"comment", "podcastDescription", "lyrics"}.contains(field);
    return QString::fromStdString(VQTextTrim(text.toStdString(), hasLines));
}

} // namespace lorimel
