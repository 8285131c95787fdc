/*
 * Compares the wording of reports with fixed texts, without a table or a running command. The
 * functions that make reports get plain numbers and lists, and the first test turns each result
 * into one line with textOf(), so that title, summary, priority, message and place are checked in
 * one comparison. The second test looks at exports and compares the message, and once the summary.
 * A change of wording has to be made here as well.
 */
#include <gtest/gtest.h>

#include "commands/Export.h"
#include "commands/Music.h"
#include "commands/Reports.h"
#include "commands/TableSettings.h"
#include "support/PrivateSettings.h"

using namespace lorimel;

namespace {

// All that a report says, as one text: "Title: summary (priority)|message", and where else.
QString textOf(const Report& report) {
    // A report without a title stands for nothing to tell, as from aboutRemovedRows(0). The null
    // string returned here equals the empty text in the list, since Qt compares the two as equal.
    if (report.title.isEmpty()) return {};
    // An empty summary leaves two spaces before the bracket, as in "Select All:  (3)", so these
    // are no typing errors in the expected texts.
    QString text = report.title + ": "_L1 + report.summary + " ("_L1 + QString::number(report.priority) +
                   ")|"_L1 + report.message;
    // A place other than popup or box adds nothing, so an expected text that ends with the message
    // also says that neither of them opens.
    if (report.whereNow() == Report::Bubble) text += "|popup"_L1;
    // The box has its own title and text, which can be shorter than the message. With 2 files
    // saved and 1 not renamed, the message tells both, but the box tells only of the failed
    // renaming.
    if (report.whereNow() == Report::Box)
        text += "|box: "_L1 + report.shownTitle() + u'\n' + report.shownText();
    return text;
}

} // namespace

namespace {

QList<Song> songs(int count) {
    // These songs are default-constructed and have no path. They serve for counting only; the case
    // with unreadable tags needs a real Song::read() of a path that does not exist.
    return QList<Song>(count);
}

// A macro and not a constant, because the compiler joins only literals that stand side by side.
// Ten failures are given, eight are listed and the rest is summed up: 10 - 8 = 2. The cases for
// opening and saving both use it, so the limit holds for both.
#define ALL_FAILURES                                                           \
    "a.mp3: Disk full\na.mp3: Disk full\na.mp3: Disk full\na.mp3: Disk full\n" \
    "a.mp3: Disk full\na.mp3: Disk full\na.mp3: Disk full\na.mp3: Disk full\nand 2 more"

} // namespace

// To add a case, add a pair to the list: the call and the text it should give. Many functions are
// tried with 0, 1 and more, because the grammar changes with the number, as in "1 file was" and "2
// files were", and because 0 often gives a sentence of its own or no report.
TEST(Reports, SayWhatWasDone) {
    const PrivateSettings settings;
    // Set before the reports are made. With both confirmations off, a popup in the expected texts
    // has another cause: aboutLoadedTags() with 12 changes still gets one, and so does saving
    // nothing while 45 changed files are hidden.
    VQTableSettingShowConfirmationAfterTagsUpdateAtOpening(false);
    VQTableSettingShowConfirmationAfterTagsUpdate(false);
    // Built outside the list, since it needs more than its number. The 2 pictures are part of the
    // 3 changes, which gives "3 tags changed, 2 of them artwork". Being stopped adds a word to the
    // summary and a sentence to the message.
    Changed stopped(3);
    stopped.pictures = 2;
    stopped.wasStopped = true;
    // In a braced count of changes the second number is the files to be renamed, and it is
    // contained in the first: {5, 2} gives 5 changes in the summary, but "3 tags changed, 2 files
    // will be renamed" in the message, as 5 - 2 = 3. With {1, 1} no tag is left, so only the
    // renaming is told. The third number is files that cannot be changed, and it comes on top.
    const struct {
        // Some numbers in the texts are worked out from the arguments. Opening with stats {5, 1}
        // adds up to "6 changes" in the summary, while the message lists 5 tags and 1 artwork
        // apart. Moving with 3 and 5 gives 5 - 3 = 2 ignored rows.
        Report report;
        // Written as the user should see it. The window named '100%1 & <b>%2</b>' must come
        // through unchanged, so names may not be treated as patterns or markup.
        const char* expected;
    } reports[] = {
        {aboutOpenedFiles({.songs = songs(3), .ignored = 1}, false),
         "Open: 3 files (3)|3 files have been opened.\n1 file was opened before and therefore "
         "ignored.|popup"},
        {aboutOpenedFiles({.songs = songs(1), .unsupported = 2, .stats = {5, 1}}, false),
         "Open: 1 file, 6 changes (3)|1 file has been opened.\n2 files of unsupported format were "
         "ignored.\n\n"
         "1 missing artwork has been loaded.\n5 tags have been loaded or updated.\n\n"
         "Contents of cells with gray background can be reverted.|popup"},
        {aboutOpenedFiles({.songs = songs(1), .missing = {u"a.mp3"_s}, .beyondMost = 2}, false),
         "Open: 1 file (3)|1 file has been opened.\n1 file was not found.\n"
         "2 files were not opened because the table is full.\n\na.mp3|popup"},
        {aboutOpenedFiles({.songs = {Song::read("/nowhere/b.mp3")}}, false),
         "Open: 1 file (3)|1 file has been opened.\nThe tags of 1 file could not be read.\n\nb.mp3|popup"},
        {aboutOpenedFiles({.ignored = 2, .unsupported = 3, .notOpened = 7}, true),
         "Open: no new files were opened (3)|No new files have been opened.\n"
         "2 files were opened before and therefore ignored.\n"
         "7 files were not opened because you pressed Stop.|popup"},
        {aboutOpenedFiles({.unsupported = 4}, false),
         "Open: could not find supported media files. (3)|Could not find supported media files."
         "|box: Open\nCould not find supported media files."},
        {aboutOpenedFiles({.missing = QStringList(10, u"a.mp3: Disk full"_s)}, false),
         "Open: could not find supported media files. (3)"
         "|Could not find supported media files.\n10 files were not found.\n\n" ALL_FAILURES
         "|box: Open\nCould not find supported media files.\n10 files were not found.\n\n" ALL_FAILURES},
        {aboutOpenedFiles({.stats = {.accessRefused = true}}, false),
         "Open: could not get necessary rights to access media files (3)"
         "|Could not get necessary rights to access media files"
         "|box: Open\nCould not get necessary rights to access media files"},
        {aboutReloadedFiles(2, {1, 0}),
         "Reload: 2 files, 1 change (3)|2 files have been reloaded.\n\n1 tag has been loaded or updated.\n\n"
         "Contents of cell with gray background can be reverted.|popup"},
        {aboutReloadedFiles(0, {1, 1}), ""},

        {aboutSavedObjects({.saved = 1, .failed = 0, .renameFailed = 0}),
         "Save: 1 file (3)|1 file has been saved."},
        {aboutSavedObjects({.saved = 0, .failed = 0, .renameFailed = 0}),
         "Save: no files (3)|The table does not contain modified cells."},
        {aboutSavedObjects({.hidden = 45}),
         "Save: no files, 45 changed but hidden (3)|No shown file was changed. "
         "45 changed files are hidden by the filter.|popup"},
        {aboutSavedObjects({.saved = 3, .hidden = 1}),
         "Save: 3 files, 1 changed but hidden (3)|3 files have been saved. "
         "1 changed file is hidden by the filter."},
        {aboutSavedObjects({.saved = 3, .numbered = 2}),
         "Save: 3 files, 2 with a number in the name (3)|3 files have been saved.\n"
         "2 files got a number, since another file has the name."},
        {aboutSavedObjects({.saved = 2, .failed = 0, .renameFailed = 1}),
         "Save: 2 files (3)|2 files have been saved.\n1 file could not be renamed."
         "|box: Save\n1 file could not be renamed."},
        {aboutSavedObjects({.saved = 0, .failed = 2, .renameFailed = 3}),
         "Save: 2 files could not be saved.\n3 files could not be renamed. (3)"
         "|2 files could not be saved.\n3 files could not be renamed."
         "|box: Save\n2 files could not be saved.\n3 files could not be renamed."},
        {aboutSavedObjects({.failed = 10, .failures = QStringList(10, u"a.mp3: Disk full"_s)}),
         "Save: 10 files could not be saved. (3)|10 files could not be saved.\n\n" ALL_FAILURES
         "|box: Save\n10 files could not be saved.\n\n" ALL_FAILURES},
        {aboutSavedObjects({.saved = 1, .notSaved = 2}),
         "Save: 1 file (3)|1 file has been saved.\n2 files were not saved because you pressed Stop.|popup"},
        {aboutStrippedObjects({.saved = 2, .failed = 1}),
         "Strip Tags: 2 files (3)|Tags have been stripped from 2 files.\n1 file could not be "
         "processed.|popup"},
        {aboutStrippedObjects({.saved = 0, .failed = 2}),
         "Strip Tags: 2 files could not be processed. (3)|2 files could not be processed.|popup"},
        {aboutStrippedObjects({.saved = 0, .failed = 0}), ""},

        {aboutFilesMovedToTheBin(1, 0), "Move to Bin: 1 file (3)|1 file has been moved to the Bin."},
        {aboutFilesMovedToTheBin(0, 2), "Move to Bin: no files (3)|Could not move 2 files to the Bin.|popup"},
        {aboutFilesMovedToTheBin(0, 0), ""},
        {aboutRemovedRows(1), "Remove Row: 1 row (3)|1 row has been removed."},
        {aboutRemovedRows(2), "Remove Rows: 2 rows (3)|2 rows have been removed."},
        {aboutRemovedRows(0), ""},
        {aboutMovedRows(3, 5, u"100%1 & <b>%2</b>"_s, true, true),
         "Move to Window: 3 rows (3)|5 rows have been sent to the window '100%1 & <b>%2</b>'.\n"
         "2 rows were ignored because destination window already contains them.|popup"},
        {aboutMovedRows(0, 1, u"B"_s, false, false),
         "Move to Window: no rows (3)|1 row was ignored because this window already contains it."},
        {aboutMovedRows(1, 1, {}, false, true),
         "Move to Window: 1 row (3)|1 row has been sent from the other window."},

        {aboutRevertedChanges(2, 5, 1),
         "Revert: 2 changes (3)|2 changes in selected cells have been reverted.\n1 read only cell was "
         "ignored."},
        {aboutRevertedChanges(0, 1, 0),
         "Revert: no changes (3)|The selected cell has its original contents already."},
        {aboutRevertedChanges(0, 2, 0),
         "Revert: no changes (3)|All selected cells have their original contents already."},
        {aboutRevertedChanges(0, 0, 0), ""},
        {aboutCopiedCells(1, u"Copy"_s, u"cell"_s),
         "Copy: 1 cell (3)|The contents of selected cell has been copied."},
        {aboutCopiedCells(2, u"Copy Files"_s, u"file"_s),
         "Copy Files: 2 files (3)|The contents of selected cells has been copied."},
        {aboutPaste(4, 1),
         "Paste: 4 changes, 1 read only cell ignored (3)|The contents of 4 cells have been changed.\nRead "
         "only cell was ignored."},
        {aboutPaste({3, 1}, 0, 2),
         "Paste: 3 changes, 1 file will be renamed, 2 lines did not fit (3)"
         "|The contents of 3 cells have been changed.\n1 file will be renamed.\n2 lines did not fit."},
        {aboutPaste(1, 0, 0, 2),
         "Paste: 1 change, 2 values were not accepted (3)|The contents of 1 cell have been changed.\n2 "
         "values "
         "were not accepted."},
        {aboutPaste(0, 2),
         "Paste: no changes, 2 read only cells ignored (3)|No changes.\nRead only cells were ignored."},
        {aboutClearedCells(1, 0), "Clear Cell: 1 cell (3)|1 selected cell has been cleared."},
        {aboutClearedCells({3, 0, 1}, 1),
         "Clear Cells: 3 cells, 1 file that cannot be changed was ignored (3)|3 selected cells have been "
         "cleared.\n1 read only cell was ignored."},
        {aboutClearedCells(0, 2),
         "Clear Cells: no changes (3)|No changes have been made.\n2 read only cells were ignored."},

        {aboutSelectAll(), "Select All:  (3)|All cells have been selected."},
        {aboutDeselectAll(), "Deselect All:  (3)|The selection was removed."},
        {aboutSelectedColumns({u"Title"_s}),
         "Select Column: Title (3)|All cells of column 'Title' have been selected."},
        {aboutSelectedColumns({u"A"_s, u"B"_s, u"C"_s}),
         "Select Column: 3 columns (3)|All cells of 3 columns have been selected."},
        {aboutSelectedRows(1), "Select Row: 1 row (3)|All cells of 1 row have been selected."},
        {aboutUpdatedCells(1), "Edit:  (2)|1 selected cell has been updated."},
        {aboutUpdatedCells(3),
         "Edit: 3 selected cells have been updated (4)|3 selected cells have been updated."},
        {aboutUpdatedCells({1, 0, 2}),
         "Edit: 1 selected cell has been updated, 2 files that cannot be changed were ignored "
         "(4)|1 selected cell has been updated, 2 files that cannot be changed were ignored."},
        {aboutChangedTags(u"Title Case"_s, {5, 0, 1}, false),
         "Title Case: 5 changes, 1 file that cannot be changed was ignored (4)|5 tags changed.\n1 file that "
         "cannot "
         "be changed was ignored."},
        {aboutChangedTags(u"Load Tags"_s, 0, false), "Load Tags: no changes (4)|No tags changed."},
        {aboutChangedTags(u"Load Tags"_s, 12, true), "Load Tags: 12 changes (4)|12 tags changed.|popup"},

        {aboutChangedTags(u"Title Case"_s, {5, 2}, false),
         "Title Case: 5 changes (4)|3 tags changed, 2 files will be renamed."},
        {aboutChangedTags(u"Edit"_s, {1, 1}, false), "Edit: 1 change (4)|1 file will be renamed."},
        {aboutLoadedTags(u"Load Tags"_s, stopped, {}),
         "Load Tags: 3 changes, stopped (4)|3 tags changed, 2 of them artwork.\nThe process has been stopped "
         "by the user.|popup"},
        {aboutLoadedTags(u"Load Tags"_s, 12, {}), "Load Tags: 12 changes (4)|12 tags changed.|popup"},
        {aboutLoadedTags(u"Load Tags"_s, 0, {u"Discogs: no answer"_s}),
         "Load Tags: no changes (4)|No tags changed.\n\nSome services did not answer:\nDiscogs: no answer"
         "|box: Load Tags\nNo tags changed.\n\nSome services did not answer:\nDiscogs: no answer"},

        {aboutMatches(u"the"_s, 0, FindScope::Selection),
         "Find: 'the' was not found in selection. (2)|'the' was not found in selection."},

        {aboutColumnWidths({u"Title"_s}, WidestValue),
         "Auto Size Column: Title (3)|The width of column 'Title' was changed."},
        {aboutColumnWidths({u"A"_s, u"B"_s, u"C"_s}, AverageValue),
         "Auto Fit Column: 3 columns (3)|The width of 3 columns was changed."},
        {aboutHiddenColumns(u"Hide Column"_s, {u"Genre"_s}, {}),
         "Hide Column: Genre (3)|The column 'Genre' has been hidden."},
        {aboutHiddenColumns(u"Hide Column"_s, {u"A"_s, u"B"_s}, {u"Title"_s}),
         "Hide Column: 2 columns (3)|2 columns have been hidden.\nCould not hide column 'Title'.|popup"},
        {aboutHiddenColumns(u"Hide Other Columns"_s, {}, {}),
         "Hide Other Columns:  (3)|Could not hide columns|popup"},
    };
    // EXPECT and not ASSERT, so one run shows all texts that differ. QLatin1String is enough here
    // because these texts are plain ASCII.
    for (const auto& [report, expected] : reports) EXPECT_EQ(textOf(report), QLatin1String(expected));
}

// Here the outcome of an export is set by hand in its context, so nothing is written and no
// library is needed.
TEST(Reports, SayWhatWentOut) {
    // The kind given here chooses the word for the target in the message: "playlist" or "text
    // file".
    ExportContext playlist(ExportContext::Playlist), none(ExportContext::Text);
    // The number of exported files is taken from the result: 3 are reported although this context
    // lists no songs.
    playlist.result = 3;
    // Two songs and no result set make a failed export, and the message counts the songs that were
    // to go out. The same context serves for the stopped export below, where the sentence about
    // stopping takes the place of the failure.
    none.songs = songs(2);
    // Only the file name "one.txt" may show up in the message, not its folder.
    none.resultPath = "/missing/one.txt";
    // Nothing has joined a playlist here, so the message is the refusal alone.
    MusicExport refused;
    refused.message = u"Why not."_s;
    // A copy, so it must come after the message was set: this export has both a success and a
    // refusal to tell.
    MusicExport partly = refused;
    // The entry counts by being there, its value stays empty: one key gives "1 file".
    partly.joined["/a"] = {};
    partly.playlistName = u"Rock"_s;
    // The flag of aboutFileExport() tells whether the user stopped the export.
    const std::pair<Report, const char*> reports[] = {
        {aboutFileExport(playlist, false), "3 files have been successfully exported to playlist."},
        {aboutFileExport(none, false),
         "Could not export 2 selected files to text file.\n"
         "Could not get write permission for file \"one.txt\""},
        {aboutFileExport(none, true), "The process has been stopped by the user."},
        {aboutMusicExport(refused), "Why not."},
        {aboutMusicExport(partly), "1 file has been successfully exported to the playlist “Rock”.\nWhy not."},
    };
    // Read as UTF-8, because the playlist name stands in curly quotes. As Latin-1, each of their
    // bytes would become a character of its own and the comparison would fail.
    for (const auto& [report, expected] : reports) EXPECT_EQ(report.message, QString::fromUtf8(expected));
    // The summary keeps to the success, and the refusal is told only in the message.
    EXPECT_EQ(aboutMusicExport(partly).summary,
              u"1 file has been successfully exported to the playlist “Rock”."_s);
}
