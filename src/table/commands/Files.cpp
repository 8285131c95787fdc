/*
 * Opens, reloads, saves and strips the files of a table. A command copies the songs out of the
 * records, a job works on the copies, and a callback brings the results back, with the songs as
 * they were sent at hand. Everything that writes goes through saveRecords, which a Saving tells
 * what to do with a song and how to report it. Written songs may still have to reach the disk: if
 * a caller waits for the outcome, the job sees to that itself, otherwise watchDisks does it behind
 * the scenes.
 */
#include "commands/Files.h"

#include <QApplication>
#include <algorithm>

#include "appinfo/UsageEvents.h"
#include "appkit/RevealFiles.h"
#include "commands/ChooseFiles.h"
#include "commands/Columns.h"
#include "commands/Reports.h"
#include "commands/Rows.h"
#include "commands/Sound.h"
#include "commands/TableSettings.h"
#include "files/FileInfo.h"
#include "files/Path.h"
#include "msgbox/MessageBox.h"
#include "msgbox/RunJob.h"
#include "music/MusicLibrary.h"
#include "records/OtherTables.h"
#include "records/SongJobs.h"
#include "text/Phrases.h"
#include "windows/HeldKeys.h"

using namespace Qt::StringLiterals;

namespace lorimel {

// ---- Opening

namespace {

constexpr int mostRecords = 200'000;

// Made anew for each opening or reloading, so changed settings count from the next one on. Sound
// is asked for only if the table shows it.
ReadOptions readOptions(const Table& table) {
    return {.withSound = showsSound(table),
            .unlock = VQTableSettingUnlockFilesAtOpening(),
            .preparation = VQTableSettingPreprocessFlags()};
}

void countOpening(const OpenedSongs& opened) {
    const qsizetype count = opened.songs.size();
    for (const QString& extension : opened.supportedExtensions)
        VQUsageEventRecordWithSuffix("ae_lr_open", extension.toStdString());
    for (const QString& extension : opened.unsupportedExtensions)
        VQUsageEventRecordWithSuffix("ae_lr_open_unsup", extension.toStdString());
    // Finds the next power of ten above the count: 9 songs give size_10, but 10 and 37 both give
    // size_100. A single song gets size_1. From 10,000 songs on the size is at least 100,000,
    // which is not recorded.
    int size = 10;
    while (size <= count) size *= 10;
    if (count == 1) size = 1;
    if (count > 0 && size <= 10'000)
        VQUsageEventRecordWithSuffix("ae_lr_open", "size_" + std::to_string(size));

    // A set and two flags, so that one opening records an extension or a kind of error once,
    // however many songs have it.
    QSet<QString> invalidExtensions;
    bool wasRefused = false, couldNotOpen = false;
    for (const Song& song : opened.songs) {
        if (song.readError() == Song::ReadError::InvalidTags)
            invalidExtensions.insert(song.textOf(u"pathext"_s));
        wasRefused |= song.readError() == Song::ReadError::NoPermission;
        couldNotOpen |= song.readError() == Song::ReadError::CouldNotOpen;
    }
    // Songs with an empty pathext would otherwise cause an event with an empty suffix.
    invalidExtensions.remove({});
    for (const QString& extension : std::as_const(invalidExtensions))
        VQUsageEventRecordWithSuffix("ae_lr_open_invtag", extension.toStdString());
    if (wasRefused) VQUsageEventRecord("ae_lr_open_err_perm");
    if (couldNotOpen) VQUsageEventRecord("ae_lr_open_err_could_not_open");
}

void takeOpened(Table& table, const Outcome<OpenedSongs>& outcome) {
    if (!outcome.value) return Q_EMIT table.report(aboutFailure(u"Open"_s, outcome.error));
    const OpenedSongs& opened = *outcome.value;
    const int count = int(opened.songs.size());
    const Report about = aboutOpenedFiles(opened, outcome.wasStopped);
    // With no songs and nothing ignored the table stays as it is. A stop that left nothing
    // unopened ends without a report; otherwise the report is shown. If files were only ignored,
    // the function goes on to its end, so that they are counted, too.
    if (count == 0 && opened.ignored == 0) {
        if (outcome.wasStopped && opened.notOpened == 0)
            Q_EMIT table.reportIsOver();
        else
            Q_EMIT table.report(about);
        return;
    }

    // This and the filter must be looked at before the new records come in, since they are about
    // the table as the user left it.
    const bool hadRecords = table.records.unarrangedCount() > 0;
    const bool wasFiltered = isFiltered(table);
    const Records records = recordsOf(opened.songs);
    table.records.addObjects(records);
    table.columns.show(columnsOf(opened.filled));
    table.records.rearrangeObjects();
    // Who has typed meanwhile meant the cell that is still the current one.
    if (hadRecords && !HeldKeys(table.page()).hasKeys()) selectRecords(table, records);
    if (count > 0) {
        // Qt alerts only while the window is not the active one, so this reaches users who have
        // turned to something else.
        if (table.page()) QApplication::alert(table.page()->window());
        fitColumnsSoon(table, DraggedColumns::Fit);
        if (wasFiltered) Q_EMIT table.allRowsWanted();
    }
    Q_EMIT table.report(about);
    countOpening(opened);
}

} // namespace

void askForFiles(Table& table) {
    chooseFiles(table.page(), &table,
                [&table](const std::vector<std::string>& paths) { openFiles(table, paths); });
}

void openFiles(Table& table, const std::vector<std::string>& paths, OpenedOrder order) {
    Q_EMIT table.commandBegins();
    ReadOptions options = readOptions(table);
    options.keepsOrder = order == OpenedOrder::AsGiven;
    // The job gets its own copies of the paths, the options and the songs already present, so it
    // doesn't depend on a table that may change meanwhile.
    runJob(
        &table, table.page(), u"Searching for supported files..."_s,
        [paths, present = songsOf(table.records.unarrangedObjects()), options](VQProcessInterface& job) {
            return openSongs(job, paths, present, mostRecords, options);
        },
        [&table](const Outcome<OpenedSongs>& outcome) { takeOpened(table, outcome); });
}

// These records exist already, so there is neither a job nor a report.
void addRecords(Table& table, const Records& records) {
    table.records.addObjects(records);
    Q_EMIT table.focusWanted();
    fitColumnsSoon(table, DraggedColumns::Fit);
}

// ---- Reloading

namespace {

void readAgain(Table& table) {
    const Records records = table.rows();
    // Kept until the job is over: takeSongs needs the state before and after for the same records,
    // whatever rows the table has by then.
    const QList<Song> songs = songsOf(records);
    runJob(
        &table, table.page(), u"Reloading..."_s,
        [songs, options = readOptions(table)](VQProcessInterface& job) {
            return reloadSongs(job, songs, options);
        },
        [=, &table](const Outcome<ReadSongs>& outcome) {
            if (!outcome.value) return Q_EMIT table.report(aboutFailure(u"Reload"_s, outcome.error));
            takeSongs(records, songs, outcome.value->songs);
            table.columns.show(columnsOf(outcome.value->filled));
            fitColumnsSoon(table, DraggedColumns::Stay);
            Q_EMIT table.report(aboutReloadedFiles(outcome.value->count, outcome.value->stats));
        });
}

} // namespace

void reload(Table& table) {
    offerToSave(table, u"Reload"_s, table.rows(), [&table] { readAgain(table); });
}

// ---- Saving

namespace {

// What one kind of saving does differently from another; the defaults make an ordinary save. The
// function returns whether all is well with a song, so an unedited one is a success without being
// written.
struct Saving {
    std::function<bool(Song&)> save = [](Song& song) { return !song.isEdited() || song.save(); };
    QString title = u"Preparing for saving..."_s;
    SaveTexts texts = {};
    Report (*about)(const SavedSongs& songs) = aboutSavedObjects;
};

// Nobody waits for the disks. When one of them has not taken the songs, the edits are back in the table.
void watchDisks(Table& table, const Records& records, const QList<Song>& before, const SavedSongs& saved,
                const Saving& saving) {
    const auto bring = [=] {
        // bringToDisk changes what it is given, so it works on a copy. The callback still needs
        // the old number of failures and the old songs for comparison.
        SavedSongs result = saved;
        bringToDisk(result, before);
        return result;
    };
    runBehind(&table, bring, [=, &table](const Outcome<SavedSongs>& outcome) {
        constexpr int manySongs = 100;
        // Stands before the early return, because the memory should also go back when all went
        // well.
        if (before.size() >= manySongs) giveMemoryBack(); // which their new covers had until now
        // The same number of failures means no new ones, and the earlier ones have been reported.
        // If 2 songs failed at first and 3 have failed now, the records get the newer songs and a
        // second report follows.
        if (!outcome.value || outcome.value->failed == saved.failed) return;
        takeSongs(records, saved.songs, outcome.value->songs);
        Q_EMIT table.report(saving.about(*outcome.value));
    });
}

void saveRecords(Table& table, const Records& records, const Saving& saving, Tell tell = Tell::Always,
                 const WhenSaved& done = {}) {
    const QList<Song> songs = songsOf(records);
    runJob(
        &table, table.page(), saving.title,
        [=](VQProcessInterface& job) {
            SavedSongs saved = saveSongs(job, songs, saving.save, saving.texts);
            MusicLibrary::shared().follow(songs, saved.songs);
            // A caller who waits must hear of failures at the disk as well, so they have to be in
            // the result before the callback runs.
            if (done) bringToDisk(saved, songs); // the window may close next
            return saved;
        },
        [=, &table](const Outcome<SavedSongs>& outcome) {
            // If the job gives no value, all songs count as failed and the songs sent stand in for
            // the saved ones, so the records keep their edits. The report gets the job's error.
            SavedSongs result = outcome.value.value_or(
                SavedSongs{.songs = songs, .failed = int(songs.size()), .failures = {outcome.error}});
            takeSongs(records, songs, result.songs);
            showSavedInOtherTables(table.records, songs, result.songs);
            // A failed renaming or a stop is enough to keep callers from going on, even if no song
            // failed to save.
            const bool isDone = result.failed == 0 && result.renameFailed == 0 && !outcome.wasStopped;
            // Tell::Failures is silent only if everything is done; one failure among five songs
            // brings up the full report.
            if (tell == Tell::Always || !isDone) {
                result.hidden = table.records.hiddenModifiedCount();
                Q_EMIT table.report(saving.about(result));
                fitColumnsSoon(table, DraggedColumns::Stay);
            }
            // Either the caller hears the outcome, for which the job has already waited for the
            // disks, or watchDisks takes over with the songs that the records have just received.
            done ? done(isDone) : watchDisks(table, records, songs, result, saving);
        });
}

} // namespace

void saveEdits(Table& table, const Records& records, Tell tell, const WhenSaved& done) {
    Records edited = records;
    // Even if no record is left, saveRecords has to run with the empty list, since done is called
    // from nowhere else.
    edited.removeIf([](const VQTagLibRecordPtr& record) { return !record->isModified(); });
    saveRecords(table, edited, {}, tell, done);
}

bool haveEdits(const Records& records) {
    return std::ranges::any_of(records, [](const VQTagLibRecordPtr& record) { return record->isModified(); });
}

void saveBefore(Table& table, const Records& records, const std::function<void()>& next) {
    saveEdits(table, records, Tell::Always, [next](bool isDone) {
        // If not, next is dropped without a word here; the report from saveRecords is what tells
        // the user.
        if (isDone) next();
    });
}

void askToSave(QWidget* window, const QString& title, QObject* receiver,
               const std::function<void(int)>& done) {
    VQMessageBoxSaveDontSaveCancel(
        window, title,
        u"Do you want to save the changes?\nYour changes will be lost if you don't save them."_s, receiver,
        [done](int answer, bool) { done(answer); });
}

void offerToSave(Table& table, const QString& title, const Records& records,
                 const std::function<void()>& next) {
    // Without edits next runs before this function returns, otherwise later from a callback.
    // Callers must be ready for both.
    if (!haveEdits(records)) return next();
    askToSave(table.page(), title, &table, [=, &table](int answer) {
        if (answer == VQMessageBoxAnswerCancel) return;
        if (answer == VQMessageBoxAnswerDontSave) return next();
        saveBefore(table, records, next);
    });
}

void save(Table& table) {
    saveEdits(table, table.rows());
}

void saveAllValues(Table& table) {
    // Takes all rows and replaces the default function, which would skip songs without edits.
    // Texts and report stay those of an ordinary save.
    saveRecords(table, table.rows(),
                {.save = [](Song& song) { return song.save(0, Song::Write::AllShown); }});
}

// ---- The selected ones

void stripTags(Table& table) {
    const Records records = table.cells().records;
    const int count = int(records.size());
    const QString name = fileNameOfOnly(records);
    const QString title =
        u"Are you sure you want to strip all tags from the selected file%1?"_s.arg(pluralS(count));
    // A single file is called by its name; without a name the text gives the number, such as "3
    // selected files".
    const QString what = name.isEmpty() ? u"%1 selected file%2"_s.arg(QString::number(count), pluralS(count))
                                        : u"the file '%1'"_s.arg(name);
    const QString message =
        "All tags will be entirely removed from "_L1 + what + ".\n\nThis operation cannot be reverted."_L1;
    // Stripping takes the same way as saving, so a stop, a failure or a disk that refuses later is
    // handled alike. Song::strip is called for unedited songs, too.
    const Saving stripping{.save = &Song::strip,
                           .title = u"Preparing for Stripping Tags..."_s,
                           .texts = {u"Stripping Tags in"_s, u"Stripping Tags"_s},
                           .about = aboutStrippedObjects};
    // The records themselves are kept, not their rows: the table may be sorted meanwhile.
    VQMessageBoxYesNo(table.page(), title, message, VQMessageBoxFlagAlternateIsDefault, &table,
                      [=, &table](int answer, bool) {
                          // The table may also have lost records while the box was open, so the
                          // kept ones go through stillThere first.
                          if (answer == VQMessageBoxAnswerYes)
                              saveRecords(table, stillThere(table, records), stripping);
                      });
}

// No current record, a missing file and a folder all give the same empty string, so callers have
// one case to test.
std::string currentFile(const Table& table) {
    const VQTagLibRecordPtr record = table.currentRecord();
    const std::string path = record ? record->path() : std::string();
    return VQFileSystem::PathExists(path) && !VQFileInfo::IsDirectory(path) ? path : std::string();
}

// Menus and the toolbar ask this all the time, the disk may be slow.
bool hasCurrentFile(const Table& table) {
    // Goes by the record's load error instead of the disk, so a file that was deleted after
    // loading can still count as there. Who needs certainty calls currentFile.
    const VQTagLibRecordPtr record = table.currentRecord();
    return record && record->loadError() != VQTagLibRecord::FileMissing;
}

void showInFileManager(Table& table) {
    std::vector<std::string> paths;
    for (const VQTagLibRecordPtr& record : table.cells().records) paths.push_back(record->path());
    // The current file is passed separately from the selected ones and may be empty.
    VQNSWorkspaceRevealFiles(paths, currentFile(table));
}

} // namespace lorimel
