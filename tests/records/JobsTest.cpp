/*
 * Runs the long jobs of the record controller on real files in temporary folders: opening,
 * reloading, importing, saving and changing texts. Most tests ask for the work to be done at once,
 * so that they can look at the rows straight away. Others let it run in the background and pump
 * events until the callback arrives. An engine that registers itself stands in for the online
 * import, and folders with changed permissions make opening and renaming fail.
 */
#include <gtest/gtest.h>

#include <sys/stat.h>

#include "OrdinaryUser.h"
#include "TaggedFile.h"
#include "core/FileInfo.h"
#include "records/ImportEngine.h"
#include "records/RecordJobs.h"
#include "support/EventLoop.h"

using namespace Qt::StringLiterals;

namespace {

using Controller = VQTagLibRecordArrayController;
using Records = Controller::Records;

// Without a name this is the folder itself.
std::string pathIn(const TempFolder& folder, const QString& name = {}) {
    return folder.path(name).toStdString();
}

Controller::AddResult addAtOnce(Controller& controller, const std::vector<std::string>& items, int limit = 0,
                                const Controller::AddBlocks& blocks = {}) {
    Controller::AddResult added;
    // The callback writes into a local variable, which works because RunAtOnce has it called
    // before addPaths returns.
    controller.addPaths(
        items, limit, 0, blocks, [&](const auto& result) { added = result; }, Controller::RunAtOnce);
    return added;
}

QStringList fileNames(const Controller& controller) {
    QStringList names;
    for (const VQTagLibRecordPtr& record : controller.arrangedObjects())
        names.append(record->textForKey(u"filename"_s));
    return names;
}

// Finds one title for every song.
struct OneTitle : VQTagLibImportEngine {
    // The import asks whatever engine is current, so having one of these in scope switches the
    // import on for a test.
    OneTitle() { current = this; }
    // Without this the next test would find a pointer to an engine that is gone.
    ~OneTitle() override { current = nullptr; }
    bool testIdentifiers(const QStringList& identifiers, unsigned) override {
        return identifiers.contains(u"title"_s);
    }
    QStringList importTags(VQProcessInterface&, VQTagLibRecord& record, const QStringList&, unsigned flags,
                           std::any&) override {
        // Kept so that a test can see which flags the import was called with.
        sources = flags;
        // The two spaces are there on purpose: the reload test expects them to be tidied after the
        // import.
        return record.setValueAndCheck(u"Found  it"_s, u"title"_s) ? QStringList{u"title"_s} : QStringList();
    }
    unsigned sources = 0;
};

} // namespace

TEST(RecordJobs, FinishInOrder) {
    std::atomic<int> worked = 0;
    std::vector<int> finished;
    // Work may be done in any order and ahead of need, but it is finished by index. The comma
    // stores the index first and then returns whether to go on, so 9 is still stored and ends the
    // run.
    VQRecordsWorkInOrder(
        1000, [&](int) { ++worked; }, [&](int index) { return finished.push_back(index), index < 9; });
    EXPECT_EQ(finished, (std::vector<int>{0, 1, 2, 3, 4, 5, 6, 7, 8, 9}));
    // More than 10 may have been worked on before the stop was noticed, so there is no upper limit
    // to check.
    EXPECT_GE(worked, 10);
}

TEST(RecordJobs, OpenFoldersOnce) {
    const TempFolder folder;
    for (const char* name : {"10.mp3", "9.flac", "Sub/b.m4a"})
        TaggedFile::make(folder.path(QString::fromUtf8(name)));
    // The content is that of a picture, but the extension decides, and the file gets a row like
    // the others.
    folder.write(u"broken.mp3"_s, "\x89PNG\r\n\x1a\n");
    folder.write(u"song.ogg"_s, "OggS");
    folder.write(u"notes.txt"_s, "no song");
    Controller controller;
    QList<int> progress;
    Controller::AddBlocks blocks;
    blocks.openProgress = [&](int index, int count) { progress << index << count; };

    Controller::AddResult result = addAtOnce(controller, {pathIn(folder)}, 0, blocks);
    // Numbers are compared by value, so 9 comes before 10. The song in Sub comes after all those
    // directly in the folder, or b would stand before broken.
    EXPECT_EQ(fileNames(controller), (QStringList{u"9"_s, u"10"_s, u"broken"_s, u"b"_s}));
    EXPECT_EQ(result.added, 4);
    // Just song.ogg. A text file is no song at all and is not counted.
    EXPECT_EQ(result.unsupported, 1);
    EXPECT_EQ(result.supportedExtensions, (QSet<QString>{u"mp3"_s, u"flac"_s, u"m4a"_s}));
    EXPECT_EQ(result.unsupportedExtensions, QSet<QString>{u"ogg"_s});
    // Pairs of index and count: 0 of 4, 1 of 4, 2 of 4, 3 of 4.
    EXPECT_EQ(progress, (QList<int>{0, 4, 1, 4, 2, 4, 3, 4}));

    // What is there already does not count against the limit.
    TaggedFile::make(folder.path(u"Sub/c.mp3"_s));
    TaggedFile::make(folder.path(u"Sub/d.mp3"_s));
    result = addAtOnce(controller, {pathIn(folder)}, 5);
    EXPECT_EQ(result.added, 1);
    // The four songs that have rows already. Of the two new ones c goes in and d stays out.
    EXPECT_EQ(result.ignored, 4);
    EXPECT_EQ(fileNames(controller).last(), u"c"_s);
}

TEST(RecordJobs, KeepTheOrderOfOnePlaylist) {
    const TempFolder folder;
    for (const char* name : {"a.mp3", "b.mp3", "c.mp3"})
        TaggedFile::make(folder.path(QString::fromUtf8(name)));
    const std::string first = folder.write(u"first.m3u"_s, "c.mp3\na.mp3\nmissing.mp3\n").toStdString();
    const std::string second = folder.write(u"second.m3u"_s, "b.mp3\na.mp3\n").toStdString();
    Controller one, both;
    addAtOnce(one, {first});
    // The order of the playlist is kept, and the missing file is passed over without a gap.
    EXPECT_EQ(fileNames(one), (QStringList{u"c"_s, u"a"_s}));
    addAtOnce(both, {first, "file://" + second});
    // Two playlists have no common order, so the rows are sorted. The a is in both and gets one
    // row. A file URL works like a path.
    EXPECT_EQ(fileNames(both), (QStringList{u"a"_s, u"b"_s, u"c"_s}));
}

TEST(RecordJobs, OpenTheRestWhenAFolderCannotBeRead) {
    const TempFolder folder;
    for (const char* name : {"a/a.mp3", "b/b.mp3"}) TaggedFile::make(folder.path(QString::fromUtf8(name)));
    const std::string closed = pathIn(folder, u"a"_s);
    chmod(closed.c_str(), 0);
    Controller controller;
    std::vector<std::string> askedFor;
    Controller::AddBlocks blocks;
    // Notes the path and then refuses, as the value after the comma is what is returned.
    blocks.accessRequest = [&](const std::string& path) { return askedFor.push_back(path), false; };
    Controller::AddResult result;
    // Root could read the folder in spite of its mode, and nothing would be refused.
    asOrdinaryUser([&] { result = addAtOnce(controller, {closed, pathIn(folder, u"b"_s)}, 0, blocks); });
    // Comes before the checks, so that the temporary folder can be removed whatever they say.
    chmod(closed.c_str(), 0755);
    EXPECT_EQ(fileNames(controller), QStringList{u"b"_s});
    EXPECT_EQ(askedFor, std::vector{closed});
    EXPECT_TRUE(result.stats.accessRefused);
}

TEST(RecordJobs, OpenInTheBackgroundUntilStopped) {
    const TempFolder folder;
    for (int number = 1; number <= 20; ++number)
        TaggedFile::make(folder.path(QString::number(number) + u".mp3"_s));
    Controller controller;
    Controller::AddBlocks blocks;
    // Atomic because the test for stopping may be called from the thread that opens the files.
    std::atomic<int> tests = 0;
    blocks.stopTest = [&] { return ++tests > 8; };
    std::optional<int> added;
    controller.addPaths(
        {pathIn(folder)}, 0, 0, blocks, [&](const Controller::AddResult& result) { added = result.added; },
        0);
    // Rows are added on the main thread, which has not handled any events yet.
    EXPECT_EQ(controller.arrangedCount(), 0);
    ASSERT_TRUE(waitUntil([&] { return added.has_value(); }));
    // The ninth question stops the job, long before the 20 files are through. What was opened
    // until then stays, and the number told matches the rows.
    EXPECT_LT(*added, 8);
    EXPECT_EQ(controller.arrangedCount(), *added);
}

TEST(RecordJobs, ReloadFromTheFiles) {
    const TempFolder folder;
    const std::string path = TaggedFile::make(folder.path(u"Song.mp3"_s), {{VQTagKey_Title, "Old"}});
    Controller controller;
    addAtOnce(controller, {path});
    const VQTagLibRecordPtr record = controller.objectAtIndexSafe(0);
    // This edit is never saved, so reloading has to drop it.
    record->setValueForKey(u"Edited"_s, u"artist"_s);
    TaggedFile::make(folder.path(u"other/Song.mp3"_s), {{VQTagKey_Title, " New  one "}});
    // QFile::rename does not replace a file that exists, so the old one must go first.
    QFile::remove(folder.path(u"Song.mp3"_s));
    QFile::rename(folder.path(u"other/Song.mp3"_s), folder.path(u"Song.mp3"_s));

    const OneTitle engine;
    const auto reload = [&](int preprocessFlags) {
        VQTagLibPreprocessStats changes;
        controller.reloadArrangedObjects(
            preprocessFlags, {},
            [&](int count, const QStringList& columns, const VQTagLibPreprocessStats& stats) {
                EXPECT_EQ(count, 1);
                // With a single song, each updated tag is a different column, so the two numbers
                // agree.
                EXPECT_EQ(columns.size(), qsizetype(stats.tagsUpdated));
                changes = stats;
            },
            Controller::RunAtOnce);
        return changes.tagsUpdated;
    };
    // Taking over what the file says is no update. Only what the preprocessing changes afterwards
    // is counted.
    EXPECT_EQ(reload(0), 0u);
    EXPECT_EQ(record->textForKey(u"title"_s), u" New  one "_s);
    EXPECT_FALSE(record->isModified());

    using Preprocessor = VQTagLibRecordPreprocessor;
    // The title is read from the file again, spaces and all, and then tidied, so this does not
    // depend on the call before.
    EXPECT_EQ(reload(Preprocessor::ExtraSpaces), 1u);
    EXPECT_EQ(record->textForKey(u"title"_s), u"New one"_s);
    // The title is replaced by the import and then tidied, but it counts as one updated tag.
    EXPECT_EQ(reload(Preprocessor::Online | Preprocessor::ExtraSpaces), 1u);
    EXPECT_EQ(record->textForKey(u"title"_s), u"Found it"_s);
    EXPECT_EQ(engine.sources, 0x52u);
}

TEST(RecordJobs, ImportTagsIntoRows) {
    const TempFolder folder;
    Controller controller;
    for (const char* name : {"a.mp3", "b.mp3", "c.mp3"})
        controller.addObjects({TaggedFile::record(folder, {}, name)});
    std::optional<int> changes;
    const auto import = [&](const QString& identifier) {
        // Rows 1 to 9 are asked for and just 1 and 2 exist, which makes the 2 changes expected
        // below. Row 0 lies outside and stays as it was.
        controller.importTagsWithIdentifiers({identifier}, 1, 9, VQTagLibImport_Paths, {},
                                             [&](int count) { changes = count; });
    };
    import(u"title"_s); // nobody is there who knows any
    const OneTitle engine;
    import(u"artist"_s);
    // Neither of the first two imports has anything to do, so no callback may come. Pending events
    // are handled first, or one still waiting would go unnoticed.
    runPendingEvents();
    EXPECT_FALSE(changes);
    import(u"title"_s);
    ASSERT_TRUE(waitUntil([&] { return changes.has_value(); }));
    EXPECT_EQ(changes, 2);
    EXPECT_FALSE(controller.objectAtIndexSafe(0)->isModified());
}

TEST(RecordJobs, ReportProgressOfJobsBelow) {
    QStringList messages, details;
    double progress = 0;
    Controller::AddBlocks blocks;
    blocks.message = [&](const QString& text) { messages.append(text); };
    blocks.progressText = [&](const QString& text) { details.append(text); };
    blocks.progress = [&](double fraction) { progress = fraction; };
    VQTagLibRecordProgressAdapter adapter(blocks);
    // The part after the colon is the fraction. The next call has none and must leave the progress
    // at 0.5.
    adapter.setStatus("P:0.5");
    adapter.setStatus("P");
    // Waiting shows up both as a message and as a detail, while an ordinary message goes to the
    // messages alone.
    adapter.setStatus("W:");
    adapter.setMessage("Searching", VQMessage_Main);
    // The adapter passes its reports on through the event loop, so they arrive here and not in the
    // calls above.
    runPendingEvents();
    EXPECT_EQ(progress, 0.5);
    EXPECT_EQ(details, QStringList{u"Waiting..."_s});
    EXPECT_EQ(messages, (QStringList{u"Waiting..."_s, u"Searching"_s}));
}

namespace {

// Counts what a save comes to. Renaming fails until somebody allows it.
struct SaveRun {
    Controller controller;
    TempFolder folder;
    // -1 means that the callback has not come, which a count of 0 could not tell.
    int saved = -1, failed = -1, renameFailed = -1;
    std::vector<std::string> askedFor;

    void add(const char* name) { controller.addObjects({TaggedFile::record(folder, {}, name)}); }
    void run(Controller::SaveBlocks blocks) {
        // The tests read the three numbers right after run, so the callback has to come before
        // save returns.
        controller.save(
            controller.unarrangedObjects(), blocks,
            [&](int a, int b, int c) { saved = a, failed = b, renameFailed = c; }, false);
    }
};

} // namespace

TEST(RecordJobs, CountWhatWasSaved) {
    SaveRun run;
    for (const char* name : {"a.mp3", "b.mp3", "c.mp3"}) run.add(name);
    int calls = 0;
    Controller::SaveBlocks blocks;
    // The second of three songs fails: 2 saved, 1 failed.
    blocks.saveRoutine = [&](VQTagLibRecord&) { return ++calls != 2; };
    run.run(blocks);
    EXPECT_EQ(std::tuple(run.saved, run.failed, run.renameFailed), std::tuple(2, 1, 0));
    // Calls 4 and 5 succeed, then the stop is seen. The third song is counted neither as saved nor
    // as failed.
    blocks.stopTest = [&] { return calls == 5; };
    run.run(blocks);
    EXPECT_EQ(std::tuple(run.saved, run.failed, run.renameFailed), std::tuple(2, 0, 0));
    // Without a routine nothing can be saved, and all three count as failed.
    run.run({});
    EXPECT_EQ(std::tuple(run.saved, run.failed, run.renameFailed), std::tuple(0, 3, 0));
}

TEST(RecordJobs, RenameAgainAfterAccessWasGranted) {
    SaveRun run;
    for (const char* name : {"a/a.mp3", "a/b.mp3"}) run.add(name);
    // A new filename is a change like any other; the file is renamed when the record is saved.
    for (const VQTagLibRecordPtr& record : run.controller.unarrangedObjects())
        record->setValueForKey(u"new "_s + record->textForKey(u"filename"_s), u"filename"_s);

    const std::string folder = pathIn(run.folder, u"a"_s);
    // The files can still be read, but renaming needs write access to the folder.
    chmod(folder.c_str(), 0555);
    Controller::SaveBlocks blocks;
    blocks.saveRoutine = [](VQTagLibRecord& record) { return record.saveModified(); };
    bool isGranted = false;
    // Is asked for the folder, not for the file. In the second run it makes the folder writable
    // before it says yes, so that the renaming can be tried again.
    blocks.grantAccess = [&](const std::string& path) {
        run.askedFor.push_back(path);
        if (isGranted) chmod(path.c_str(), 0755);
        return isGranted;
    };
    asOrdinaryUser([&] { run.run(blocks); });
    // Songs that could not be renamed have a count of their own and are not among the failed.
    EXPECT_EQ(std::tuple(run.saved, run.failed, run.renameFailed), std::tuple(0, 0, 2));
    isGranted = true;
    asOrdinaryUser([&] { run.run(blocks); });
    EXPECT_EQ(std::tuple(run.saved, run.failed, run.renameFailed), std::tuple(2, 0, 0));
    EXPECT_EQ(run.askedFor, (std::vector{folder, folder})); // once for both files
    EXPECT_EQ(fileNames(run.controller), (QStringList{u"new a"_s, u"new b"_s}));
}

TEST(RecordJobs, ChangeTexts) {
    const TempFolder folder;
    Controller controller;
    controller.addObjects({TaggedFile::record(folder, {{VQTagKey_Title, "01 - the  blue_hour"}}, "a.mp3"),
                           TaggedFile::record(folder, {{VQTagKey_Title, "Íî÷ü"}}, "b.mp3")});
    const QStringList keys = {u"title"_s, u"artist"_s};
    const auto title = [&](int row) { return controller.valueAtIndexSafe(row, u"title"_s).toString(); };

    // The range is cut to the rows that exist. Only row 0 has two spaces in a row, so one song
    // changes.
    EXPECT_EQ(controller.removeExtraSpacesInKeys(keys, 0, 99), 1);
    EXPECT_EQ(title(0), u"01 - the blue_hour"_s);
    // Takes off the number in front and turns the underscore into a space.
    EXPECT_EQ(controller.removeExtraCharactersInKeys(keys, 0, 0), 1);
    EXPECT_EQ(title(0), u"the blue hour"_s);
    // The title already looks the way this mode would make it, and a song that stays the same is
    // not counted.
    EXPECT_EQ(controller.changeCase(10003, keys, 0, 0), 0);
    EXPECT_EQ(controller.changeCase(10004, keys, 0, 0), 1);
    EXPECT_EQ(title(0), u"THE BLUE HOUR"_s);
    // The title is Cyrillic text whose Windows-1251 bytes were read as Latin-1: Í is the byte CD,
    // which is Н there.
    EXPECT_EQ(controller.fixEncoding(11, keys, 1, 1), 1);
    EXPECT_EQ(title(1), u"Ночь"_s);
    // The last row lies before the first, so the range is empty and nothing happens.
    EXPECT_EQ(controller.changeCase(0, keys, 1, 0), 0);
}

TEST(RecordJobs, SummarizeFolders) {
    const auto summary = [](std::initializer_list<const char*> paths) {
        Controller controller;
        for (const char* path : paths) controller.addObjects({VQTagLibRecord::make(path)});
        const Controller::FolderSummary result = controller.folderSummary();
        return result.summary + u" | "_s + QString::fromStdString(result.folder);
    };
    EXPECT_EQ(summary({}), u" | "_s);
    // The two songs share nothing but the root, which is no useful name, so their number is given
    // and no folder.
    EXPECT_EQ(summary({"/a/1.mp3", "/2.mp3"}), u"2 files | "_s);
    EXPECT_EQ(summary({"/m/Artist/Album/1.mp3", "/m/Artist/Album/2.mp3"}), u"Album | /m/Artist/Album"_s);
    // The songs lie in different folders, so the nearest one that holds both is named.
    EXPECT_EQ(summary({"/m/Artist/One/1.mp3", "/m/Artist/Two/2.mp3"}), u"Artist | /m/Artist"_s);
    // Without a common folder up to three names are listed and the rest become "others". The path
    // is that of the folder named first.
    EXPECT_EQ(summary({"/a/aaaa/1.mp3", "/b/bbb/1.mp3", "/c/cc/1.mp3", "/d/d/1.mp3"}),
              u"aaaa, bbb, cc and others | /a/aaaa"_s);
}

TEST(RecordJobs, KnowFilesThatAreThereAlready) {
    Controller controller;
    controller.addObjects({VQTagLibRecord::make("/one.mp3")});
    const Records others{VQTagLibRecord::make("/one.mp3"), VQTagLibRecord::make("/other.mp3")};
    // The two records of /one.mp3 are separate objects, so it is the path that makes them the
    // same.
    EXPECT_EQ(controller.objectsWithoutRecords(others), Records{others[1]});
}
