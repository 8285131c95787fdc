#include <QCollator>
#include <algorithm>
#include <limits>
#include <mutex>
#include <unordered_map>
#include <unordered_set>

#include "files/FileAccess.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/Url.h"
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
    int unsupported = 0;
    QStringList missing;
    QSet<QString> supportedExtensions, unsupportedExtensions;
    bool isOnePlaylist = false; // its order counts
    bool accessRefused = false;
};

using PathFound = std::function<void(std::string_view path)>;

void showProgress(VQCList& list, VQProcessInterface& job, const PathFound& isFound) {
    list.SetCallback([&job, isFound](const WorkListEvent& event) {
        if (event.code == WorkListEvent::ItemAdded) isFound(event.text);
        if (event.code == WorkListEvent::Progress) job.statusFormat("P:%.4f", event.number);
        if (event.code == WorkListEvent::Status && event.text != "default")
            job.setMessage(event.text, Message_Detail);
        return true;
    });
}

bool askFor(VQProcessInterface& job, const std::string& folder) {
    return !folder.empty() && job.ask({.folder = folder});
}

} // namespace

// A right for one folder says nothing about those below it.
bool canReadAll(VQProcessInterface& job, const Paths& paths, const QString& text) {
    for (const std::string& path : paths) {
        if (VQFileSystem::PathExists(path) && VQPathListCheckAccess(job, {path})) continue;
        std::string asked;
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
        if (VQCTaskFormatIsMedia(item.path)) found.unsupportedExtensions.insert(extension());
    }
}

// Nothing when the search was stopped.
FoundFiles findFiles(VQProcessInterface& job, const Paths& items, const PathFound& isFound) {
    FoundFiles found;
    Paths paths = items;
    const unsigned classes = VQPathListNormalizeURLs(job, paths);
    found.isOnePlaylist = paths.size() == 1 && classes == (PathClass_File | PathClass_Playlist);

    VQCList list;
    list.SetSourceOptions({.loadShortcutFiles = true});
    list.SetStopCallback([&job] { return job.isStopRequested(); });
    showProgress(list, job, isFound);
    found.accessRefused = !canReadAll(job, paths);

    const Paths opened = paths;
    list.AddItems(std::move(paths), WorkListAdd_SkipURLs);
    if (list.ProcessItems() && !found.accessRefused)
        found.accessRefused = !askFor(job, list.GetFolder()) || list.ProcessItems();
    if (job.isStopRequested()) return {};

    QSet<std::string_view> usedSheets;
    list.EnumerateItemsNotProcessed([&](const VQCListItem& item) {
        addItem(item, found);
        usedSheets.insert(item.cueSheet);
        return true;
    });
    for (const std::string& path : opened) {
        const bool isUnusedSheet = VQPathIsCueSheet(path) && !usedSheets.contains(path);
        if (isURLOfFile(path) && (isUnusedSheet || !VQFileSystem::PathExists(path)))
            found.missing.append(nameOf(path));
    }
    return found;
}

// As a file manager lists them: "2" before "10".
void sortPaths(Paths& paths) {
    QCollator collator = recordCollator();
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

using PathSet = std::unordered_set<std::string>;

PathSet pathsOf(const QList<Song>& songs) {
    PathSet paths;
    paths.reserve(songs.size());
    for (const Song& song : songs) paths.insert(song.path());
    return paths;
}

int removePresent(Paths& paths, const PathSet& known) {
    return int(std::erase_if(paths, [&](const std::string& path) { return known.contains(path); }));
}

// ---- What is done with them

void unlockFile(const std::string& path, const ReadOptions& options) {
    if (options.unlock && VQFileInfo::IsLockedInPath(path)) VQFileInfo::UnlockWithParents(path);
}

Song openSong(VQProcessInterface& job, const std::string& path, const ReadOptions& options) {
    unlockFile(path, options);
    Song song = Song::read(path);
    if (options.withSound) song.readSound(job);
    return song;
}

// Reads songs while others are still searched for, as many as there is room for.
class EarlySongs {
  public:
    EarlySongs(VQProcessInterface& job, const PathSet& known, qsizetype room, const ReadOptions& options)
        : m_known(known), m_room(room), m_reading(job, [this, &job, options](const std::string& path) {
              Song song = openSong(job, path, options);
              if (job.isStopRequested() || song.readError() != Song::ReadError::None)
                  return; // later, perhaps
              const std::lock_guard lock(m_mutex);
              m_songs.emplace(path, std::move(song));
          }) {}

    void add(std::string_view path) {
        if (m_room == 0 || !VQTagFileIsSupportedExtension(path)) return;
        std::string added(path);
        if (m_known.contains(added)) return;
        m_reading.add(std::move(added));
        --m_room;
    }
    void end() { m_reading.end(); }

    // After the end, for each path once.
    std::optional<Song> take(const std::string& path) {
        const auto song = m_songs.find(path);
        if (song == m_songs.end()) return {};
        return std::move(song->second);
    }

  private:
    const PathSet& m_known;
    qsizetype m_room;
    std::mutex m_mutex;
    std::unordered_map<std::string, Song> m_songs;
    WorkAhead m_reading; // ends before the others go
};

// Prepares songs on any thread, and counts what that has changed.
class Preparer {
  public:
    Preparer(VQProcessInterface& job, int flags) : m_job(job), m_flags(flags) {}

    Fields prepare(Song& song) {
        if (!m_flags || !song.isEditable()) return {};
        const Song before = song;
        if (m_flags & ReadOptions::FillFromPath) VQTagLibImportEx(m_job, m_pathTags, song, Fields::all());
        if (m_flags & ReadOptions::RemoveExtraSpaces) removeExtraSpaces(song);
        return song.differences(before);
    }

    void count(const Song& song, const Fields& changed) {
        if (!m_flags) return;
        filled |= changed;
        stats.notEditable += !song.isEditable();
        stats.artworkLoaded += changed.contains("image");
        stats.tagsUpdated += changed.count() - changed.contains("image");
    }

    VQTagLibPreprocessStats stats;
    Fields filled;

  private:
    static void removeExtraSpaces(Song& song) {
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

// Reads each song on all processors, and then prepares it.
ReadSongs readEach(VQProcessInterface& job, QList<Song> songs, const QString& verb,
                   const ReadOptions& options, const std::function<void(Song&, int)>& read) {
    ReadSongs result;
    Preparer preparer(job, options.preparation);
    const int count = int(songs.size());
    Song* const all = songs.data();
    std::vector<Fields> changed(count);
    inOrder(
        job, count,
        [&](int index) {
            Song song = all[index];
            read(song, index);
            changed[index] = preparer.prepare(song);
            all[index] = std::move(song);
        },
        [&](int index) {
            preparer.count(all[index], changed[index]);
            tellProgress(job, verb, index, count, "...");
            ++result.count;
        });
    result.songs = std::move(songs);
    result.stats = preparer.stats;
    result.filled = preparer.filled;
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
    const qsizetype room =
        most > 0 ? std::max<qsizetype>(0, most - present.size()) : std::numeric_limits<qsizetype>::max();
    EarlySongs early(job, known, room, options);
    FoundFiles found = findFiles(job, items, [&](std::string_view path) { early.add(path); });
    Paths& paths = found.supported;
    OpenedSongs opened;
    opened.unsupported = found.unsupported;
    opened.missing = found.missing;
    opened.supportedExtensions = found.supportedExtensions;
    opened.unsupportedExtensions = found.unsupportedExtensions;
    opened.ignored = removePresent(paths, known);
    if (!found.isOnePlaylist && !options.keepsOrder) sortPaths(paths);
    if (qsizetype(paths.size()) > room) {
        opened.beyondMost = int(qsizetype(paths.size()) - room);
        paths.resize(std::size_t(room));
    }

    early.end();
    ReadSongs read = readEach(job, QList<Song>(qsizetype(paths.size())), u"Opening"_s, options,
                              [&](Song& song, int index) {
                                  std::optional<Song> read = early.take(paths[index]);
                                  song = read ? *std::move(read) : openSong(job, paths[index], options);
                              });
    opened.songs = read.songs.first(read.count);
    opened.notOpened = int(read.songs.size()) - read.count;
    opened.filled = read.filled;
    opened.stats = read.stats;
    opened.stats.accessRefused = found.accessRefused;
    return opened;
}

ReadSongs reloadSongs(VQProcessInterface& job, QList<Song> songs, const ReadOptions& options) {
    canReadAll(job, pathsOfRefused(songs));
    return readEach(job, std::move(songs), u"Reloading"_s, options, [&](Song& song, int) {
        unlockFile(song.path(), options);
        const bool hadSound = song.hasSound();
        song.readAgain(song.path());
        if (hadSound || options.withSound) song.readSound(job);
    });
}

ReadSongs readSounds(VQProcessInterface& job, QList<Song> songs) {
    return readEach(job, std::move(songs), u"Loading audio properties of"_s, {}, [&](Song& song, int) {
        if (!song.hasSound()) song.readSound(job);
    });
}

QString withoutExtraSpaces(const QString& text, Field field) {
    const bool hasLines = Fields{"comment", "podcastDescription", "lyrics"}.contains(field);
    return QString::fromStdString(VQTextTrim(text.toStdString(), hasLines));
}

} // namespace lorimel
