/*
 * Checks the wording of the reports that the table gives after its commands. The fixture listens
 * to the table's notifications and writes them into one string, then adds the text of an alert if
 * one is open. The first test goes through a table of calls and expected strings, and the second
 * follows one report while the user answers its alert. Both go through run(), which empties the
 * string before the call and closes the alert after it.
 */
#include <gtest/gtest.h>

#include "support/TestTable.h"

namespace {

using Table = VQTagLibTableView;
using Changes = VQTagLibPreprocessStats;
using PasteResult = VQTagLibRecordArrayController::PasteResult;

// Everything that a report does, as one text: "Title: short message (priority)|message", and what follows.
class Reports : public testing::Test {
  protected:
    // The callback writes into a member of this fixture, so what it gathers can be read as soon as
    // the report method returns.
    Reports() {
        test.table->notifyBlock = [this](const QVariantMap& info) {
            // The keys share a long prefix, which is added here. A key that is absent gives an
            // empty string, so an empty short message shows as two blanks, as in "Select All:
            // (3)".
            const auto text = [&](const char* key) {
                return info.value("kVQTagLibTableViewNotify"_L1 + QLatin1String(key)).toString();
            };
            // A popup comes as a notification of its own, and its type does not end in "Message",
            // so one notification passes just one of these two tests. The parts are added in the
            // order of arrival, which is why the expected strings also fix that the message comes
            // before its popup.
            if (text("Type").endsWith("MessagePopup"_L1)) shown += u"|popup"_s;
            if (text("Type").endsWith("Message"_L1))
                shown += text("Title") + ": "_L1 + text("ShortMessage") + " ("_L1 + text("Priority") +
                         ")|"_L1 + text("Message");
        };
    }

    QString run(const std::function<void(Table&)>& report) {
        // The string is shared by the calls of a test, and without this the texts of earlier
        // reports would pile up in it.
        shown.clear();
        report(*test.table);
        // An open alert has to be answered here, or it would still be there when the next report
        // is run. Its text is its title and its message with a line break between them.
        if (Alerts::alert()) {
            shown += "|box: "_L1 + Alerts::alertText();
            Alerts::answer(u"OK"_s);
        }
        return shown;
    }

    const TestTable test{1};
    QString shown;
};

} // namespace

TEST_F(Reports, SayWhatWasDone) {
    // With both confirmations off, reports of changed tags end in a popup, as for the 6 changes at
    // opening and the 12 of "Load Tags". The second test shows the alert that can take its place.
    VQTableSettingShowConfirmationAfterTagsUpdateAtOpening(false);
    VQTableSettingShowConfirmationAfterTagsUpdate(false);
    // An empty expected string means that the call must stay silent, without message, popup or
    // box. This is so when nothing was reloaded, stripped, moved to the Bin, removed or selected
    // for reverting, but saving nothing still says that there was nothing to save. Finding no
    // supported file, lacking access rights and failing to save or rename open a box instead of a
    // popup.
    const struct {
        std::function<void(Table&)> report;
        // Some numbers in the texts are derived. Moving 5 rows of which 3 arrive gives 2 ignored
        // ones, and columns 2 to 4 are 3 columns, as both ends count. A single column is named,
        // while several are counted. The window name holds "%1" and "%2" to prove that names are
        // inserted as they are and not taken for placeholders.
        const char* expected;
    } reports[] = {
        {[](Table& t) { t.showMessageAboutOpenedFilesNumber(3, 1, 0, {}, false); },
         "Open: 3 files (3)|3 files have been opened.\n1 file was opened before and therefore "
         "ignored.|popup"},
        {[](Table& t) {
             // The 6 changes of the title are 5 tags and 1 artwork. The artwork is passed second
             // but reported first.
             t.showMessageAboutOpenedFilesNumber(1, 0, 2, {5, 1}, false);
         },
         "Open: 1 file, 6 changes (3)|1 file has been opened.\n2 files of unsupported format were "
         "ignored.\n\n"
         "1 missing artwork has been loaded.\n5 tags have been loaded or updated.\n\n"
         "Contents of cells with gray background can be reverted.|popup"},
        {[](Table& t) { t.showMessageAboutOpenedFilesNumber(0, 2, 3, {}, true); },
         "Open: no new files were opened (3)|No new files have been opened.\n"
         "2 files were opened before and therefore ignored.|popup"},
        {[](Table& t) { t.showMessageAboutOpenedFilesNumber(0, 0, 4, {}, false); },
         "Open: could not find supported media files. (3)|Could not find supported media files."
         "|box: Open\nCould not find supported media files."},
        {[](Table& t) { t.showMessageAboutOpenedFilesNumber(0, 0, 0, {.accessRefused = true}, false); },
         "Open: could not get necessary rights to access media files (3)"
         "|Could not get necessary rights to access media files"
         "|box: Open\nCould not get necessary rights to access media files"},
        {[](Table& t) {
             // A count of zero leaves out its sentence, here the one about artworks, and a single
             // change turns "cells" into "cell".
             t.showMessageAboutReloadedFilesNumber(2, {1, 0});
         },
         "Reload: 2 files, 1 change (3)|2 files have been reloaded.\n\n1 tag has been loaded or updated.\n\n"
         "Contents of cell with gray background can be reverted.|popup"},
        {[](Table& t) {
             // The number of files decides: with none reloaded, even counted changes are not
             // reported.
             t.showMessageAboutReloadedFilesNumber(0, {1, 1});
         },
         ""},

        {[](Table& t) { t.showMessageAboutSavedObjects(1, 0, 0); },
         "Save: 1 file (3)|1 file has been saved."},
        {[](Table& t) { t.showMessageAboutSavedObjects(0, 0, 0); },
         "Save: no files (3)|The table does not contain modified cells."},
        {[](Table& t) { t.showMessageAboutSavedObjects(2, 0, 1); },
         "Save: 2 files (3)|2 files have been saved.\n1 file could not be renamed."
         "|box: Save\n1 file could not be renamed."},
        {[](Table& t) { t.showMessageAboutSavedObjects(0, 2, 3); },
         "Save: 2 files could not be saved.\n3 files could not be renamed. (3)"
         "|2 files could not be saved.\n3 files could not be renamed."
         "|box: Save\n2 files could not be saved.\n3 files could not be renamed."},
        {[](Table& t) { t.showMessageAboutStrippedObjects(2, 1); },
         "Strip Tags: 2 files (3)|Tags have been stripped from 2 files.\n1 file could not be "
         "processed.|popup"},
        {[](Table& t) { t.showMessageAboutStrippedObjects(0, 2); },
         "Strip Tags: 2 files could not be processed. (3)|2 files could not be processed.|popup"},
        {[](Table& t) { t.showMessageAboutStrippedObjects(0, 0); }, ""},

        {[](Table& t) { t.showMessageAboutFilesHaveBeenMovedToTheBin(1, 0); },
         "Move to Bin: 1 file (3)|1 file has been moved to the Bin."},
        {[](Table& t) { t.showMessageAboutFilesHaveBeenMovedToTheBin(0, 2); },
         "Move to Bin: no files (3)|Could not move 2 files to the Bin.|popup"},
        {[](Table& t) { t.showMessageAboutFilesHaveBeenMovedToTheBin(0, 0); }, ""},
        {[](Table& t) { t.showMessageAboutRemovedRowsNumber(1); },
         "Remove Row: 1 row (3)|1 row has been removed."},
        {[](Table& t) { t.showMessageAboutRemovedRowsNumber(2); },
         "Remove Rows: 2 rows (3)|2 rows have been removed."},
        {[](Table& t) { t.showMessageAboutRemovedRowsNumber(0); }, ""},
        {[](Table& t) { t.showMessageAboutMovedRowsNumber(3, 5, u"100%1 & <b>%2</b>"_s, true, true); },
         "Move to Window: 3 rows (3)|5 rows have been sent to the window '100%1 & <b>%2</b>'.\n"
         "2 rows were ignored because destination window already contains them.|popup"},
        {[](Table& t) { t.showMessageAboutMovedRowsNumber(0, 1, u"B"_s, false, false); },
         "Move to Window: no rows (3)|1 row was ignored because this window already contains it."},
        {[](Table& t) { t.showMessageAboutMovedRowsNumber(1, 1, {}, false, true); },
         "Move to Window: 1 row (3)|1 row has been sent from the other window."},

        {[](Table& t) { t.showMessageAboutRevertedChanges(2, 5, 1); },
         "Revert: 2 changes (3)|2 changes in selected cells have been reverted.\n1 read only cell was "
         "ignored."},
        {[](Table& t) { t.showMessageAboutRevertedChanges(0, 1, 0); },
         "Revert: no changes (3)|The selected cell has its original contents already."},
        {[](Table& t) { t.showMessageAboutRevertedChanges(0, 2, 0); },
         "Revert: no changes (3)|All selected cells have their original contents already."},
        {[](Table& t) { t.showMessageAboutRevertedChanges(0, 0, 0); }, ""},
        {[](Table& t) { t.showMessageAboutCopiedCellsNumber(1, u"Copy"_s, u"cell"_s); },
         "Copy: 1 cell (3)|The contents of selected cell has been copied."},
        {[](Table& t) { t.showMessageAboutCopiedCellsNumber(2, u"Copy Files"_s, u"file"_s); },
         "Copy Files: 2 files (3)|The contents of selected cells has been copied."},
        {[](Table& t) { t.showMessageAboutPasteResult({.changed = 4, .readOnlySkipped = 1}); },
         "Paste: 4 changes (3)|The contents of 4 cells have been changed.\nRead only cell was ignored."},
        {[](Table& t) { t.showMessageAboutPasteResult({.readOnlySkipped = 2}); },
         "Paste: no changes (3)|No changes."},
        {[](Table& t) { t.showMessageAboutClearedCellsNumber(1, 0); },
         "Clear Cell: 1 cell (3)|1 selected cell has been cleared."},
        {[](Table& t) { t.showMessageAboutClearedCellsNumber(0, 2); },
         "Clear Cells: no changes (3)|No changes have been made.\n2 read only cells were ignored."},

        {[](Table& t) { t.showMessageAboutSelectAll(); }, "Select All:  (3)|All cells have been selected."},
        {[](Table& t) { t.showMessageAboutDeselectAll(); }, "Deselect All:  (3)|The selection was removed."},
        {[](Table& t) { t.showMessageAboutSelectedColumn(2, 2); },
         "Select Column: Title (3)|All cells of column 'Title' have been selected."},
        {[](Table& t) { t.showMessageAboutSelectedColumn(2, 4); },
         "Select Column: 3 columns (3)|All cells of 3 columns have been selected."},
        {[](Table& t) { t.showMessageAboutSelectedRow(3, 3); },
         "Select Row: 1 row (3)|All cells of 1 row have been selected."},
        {[](Table& t) { t.showMessageAboutUpdatedCellsNumber(1); },
         "Edit:  (2)|1 selected cell has been updated."},
        {[](Table& t) { t.showMessageAboutUpdatedCellsNumber(3); },
         "Edit: 3 selected cells have been updated (4)|3 selected cells have been updated."},
        {[](Table& t) { t.showMessageAboutChangedTags(u"Load Tags"_s, 0, false); },
         "Load Tags: no changes (4)|No tags changed."},
        {[](Table& t) { t.showMessageAboutChangedTags(u"Load Tags"_s, 12, true); },
         "Load Tags: 12 changes (4)|12 tags changed.|popup"},

        {[](Table& t) { t.showMessageAboutColumnWidthChanged(2, 2, 0); },
         "Auto Size Column: Title (3)|The width of column 'Title' was changed."},
        {[](Table& t) { t.showMessageAboutColumnWidthChanged(2, 4, 1); },
         "Auto Fit Column: 3 columns (3)|The width of 3 columns was changed."},
        {[](Table& t) { t.showMessageAboutHideColumn(u"Hide Column"_s, {u"Genre"_s}, {}); },
         "Hide Column: Genre (3)|The column 'Genre' has been hidden."},
        {[](Table& t) {
             // The last list holds the columns that could not be hidden. One such column adds a
             // sentence and a popup. With both lists empty the report is a plain failure without a
             // short message.
             t.showMessageAboutHideColumn(u"Hide Column"_s, {u"A"_s, u"B"_s}, {u"Title"_s});
         },
         "Hide Column: 2 columns (3)|2 columns have been hidden.\nCould not hide column 'Title'.|popup"},
        {[](Table& t) { t.showMessageAboutHideColumn(u"Hide Other Columns"_s, {}, {}); },
         "Hide Other Columns:  (3)|Could not hide columns|popup"},
    };
    // The expected text is read as Latin-1, so an entry with characters beyond ASCII would not
    // match.
    for (const auto& [report, expected] : reports) EXPECT_EQ(run(report), QLatin1String(expected));
}

TEST_F(Reports, OfChangedTagsAskNoMoreWhenTheUserSaysSo) {
    // One changed tag is enough for an alert here. run() answers it with a plain OK, which must
    // not switch off later questions.
    const auto report = [](Table& table) { table.showMessageAboutChangedTags(u"Change Case"_s, 1, true); };
    EXPECT_TRUE(run(report).endsWith("|box: Change Case\n1 tag changed."_L1));
    // This is called directly because run() would answer the alert itself, without the flag that
    // the next line passes.
    report(*test.table);
    Alerts::answer(u"OK"_s, true);
    // After that answer the same report must come with a popup and leave no alert open.
    EXPECT_TRUE(run(report).endsWith("|1 tag changed.|popup"_L1));
}
