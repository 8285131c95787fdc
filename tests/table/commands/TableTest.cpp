/*
 * Tests a table that has no view: changing songs at once or in the background, keeping the
 * selection with its songs and columns while these are sorted, filtered, moved or removed, and
 * telling what saving, undoing and opening have done. Results that come later are awaited before
 * they are checked. A broken disk is played by a syncfs of its own that obeys a global flag, so a
 * test that sets the flag must reset it.
 */
#include "commands/Table.h"

#include <gtest/gtest.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>

#include "commands/Files.h"
#include "commands/Rows.h"
#include "support/EventLoop.h"

#include "commands/TableSettings.h"
#include "support/TableAlone.h"

using namespace lorimel;

class TableWithoutView : public testing::Test {
  protected:
    Cells songs(int count) {
        // The file is named after the count, so calls within one test should ask for different
        // counts. All records of a call share that file but hold their own copy of the song. Only
        // the records of the returned cells are filled in, not the fields.
        const QString path = TestMedia::copyTo(table.folder.path(u"%1.mp3"_s.arg(count)));
        const Song song = Song::read(path.toStdString());
        Cells cells;
        for (int row = 0; row < count; ++row) cells.records.append(std::make_shared<VQTagLibRecord>(song));
        table.records.addObjects(cells.records);
        return cells;
    }

    TableAlone table;
};

namespace {

void numberTitles(Song& song, int index, VQProcessInterface&) {
    // Titles repeat as 0, 1, 2, so the song with index 5999 gets 2.
    song.set("title", QString::number(index % 3));
}

// Atomic, because the thread that syncs need not be the one that sets it.
std::atomic<bool> isDiskBroken = false;

} // namespace

// The program calls this instead of that of the system.
extern "C" int syncfs(int file) noexcept {
    // Goes straight to the kernel, since calling syncfs by name would end up here again.
    return isDiskBroken ? -1 : int(syscall(SYS_syncfs, file));
}

TEST_F(TableWithoutView, ChangesAFewSongsAtOnceAndManyInTheBackground) {
    const Cells few = songs(3);
    // Leaves two of the three songs to be changed, which is the number that the report must give.
    few.records[1]->setValueForKey(u"1"_s, u"title"_s); // has that value already
    table.change(u"Number"_s, few, numberTitles);
    EXPECT_EQ(few.records[2]->textForKey(u"title"_s), u"2"_s);
    EXPECT_EQ(table.reports, QStringList(told(aboutChangedTags(u"Number"_s, 2, false))));

    const Cells many = songs(6'000);
    std::optional<int> changed;
    table.change(u"Number"_s, many, numberTitles, Work::Quick,
                 [&](const Changed& all) { changed = all.values; });
    // The callback has not come yet: so many songs are changed by a worker, and the result arrives
    // while waitUntil runs.
    EXPECT_FALSE(changed);
    // An edit made while the worker is busy must outlast its result, which may bring only the new
    // title.
    many.records[0]->setValueForKey(u"Meanwhile"_s, u"artist"_s);
    ASSERT_TRUE(waitUntil([&] { return changed.has_value(); }));
    EXPECT_EQ(changed, 6'000);
    EXPECT_EQ(many.records[5'999]->textForKey(u"title"_s), u"2"_s);
    EXPECT_EQ(many.records[0]->textForKey(u"artist"_s), u"Meanwhile"_s);
    EXPECT_EQ(table.reports.size(), 1) << "who asked for the result table.reports it";
}

// The current cell is a field of a record, not a place.
TEST_F(TableWithoutView, SelectionGoesAlongWithRowsAndColumns) {
    const Cells rows = songs(9);
    const auto place = [&](const char* column) { return table.placeOf(column); };
    // Names the current song by its index in the first order, not by its row, so that the text
    // stays the same when the song moves.
    const auto current = [&] {
        const Cell cell = table.selection().current();
        return QString::number(rows.records.indexOf(table.records.objectAtIndexSafe(cell.row))) + u' ' +
               table.columns.at(cell.column)->identifier();
    };
    const auto select = [&](CellRange range) {
        CellSelection selection;
        // A fresh selection knows no rows or columns, so it needs the size of the table before a
        // range can be set.
        selection.setSize(table.records.arrangedCount(), table.columns.count());
        selection.select(range, {range.lastRow, range.lastColumn});
        table.select(selection);
    };
    EXPECT_EQ(table.selection().range(), (CellRange{1, 0, 1, 0})) << "something is selected from the start";
    table.columns.setShown(columnsNamed({u"title"_s, u"artist"_s, u"album"_s, u"year"_s}));
    select({place("artist"), 2, place("album"), 5});
    EXPECT_EQ(current(), u"5 album"_s);

    table.records.moveArrangedObjectsToPositions(2, 5, 5);
    EXPECT_EQ(current(), u"5 album"_s);
    EXPECT_TRUE(table.selection().isSingle()) << "the other rows stayed behind";
    table.columns.hide(columnsNamed({u"title"_s}));
    EXPECT_EQ(current(), u"5 album"_s);
    table.columns.hide(columnsNamed({u"album"_s}));
    EXPECT_EQ(current(), u"5 year"_s) << "which stands there now";

    // Where rows have gone their gap is selected.
    select({1, 2, 2, 4});
    table.records.removeObjects(rows.records.mid(2, 3));
    // Two columns and three rows shrink to one cell, which keeps column 2, that of the current
    // cell.
    EXPECT_EQ(table.selection().range(), (CellRange{2, 2, 2, 2}));
    // Nothing is shown now, so nothing can be selected, but the column is remembered for when rows
    // return.
    table.records.filterWithObjects({});
    EXPECT_TRUE(table.selection().isEmpty());
    table.records.clearFilter();
    EXPECT_EQ(table.selection().range(), (CellRange{2, 0, 2, 0})) << "in the same column";
}

// Never other songs than those that were selected.
TEST_F(TableWithoutView, SelectedRowsGoAlongOrAreLetGo) {
    const Cells rows = songs(6);
    // Titles are 0 to 5 and tell the songs apart; artists are only 0 or 1, so sorting by them
    // pulls neighbours asunder.
    for (int row = 0; row < 6; ++row) {
        rows.records[row]->setValueForKey(QString::number(row), u"title"_s);
        rows.records[row]->setValueForKey(QString::number(row % 2), u"artist"_s);
    }
    const auto select = [&](int first, int last) { table.select(first, last, "title"); };
    // Joins titles in the order of the rows, so "321" tells both which songs are selected and how
    // they stand.
    const auto selected = [&] {
        QString titles;
        for (const VQTagLibRecordPtr& record : table.cells().records)
            titles += record->textForKey(u"title"_s);
        return titles;
    };
    const auto sortBy = [&](const char* column, bool ascending = true) {
        table.records.setSortDescriptors({{QLatin1String(column), SortDescriptor::Text, ascending}});
    };
    select(1, 3);
    sortBy("title", false);
    EXPECT_EQ(selected(), u"321"_s);
    // Equal artists keep the descending order from before. Songs 3, 2 and 1 now stand in rows 4, 1
    // and 5, which is no single block, so only the current one stays.
    sortBy("artist"); // 4 2 0, 5 3 1
    EXPECT_EQ(selected(), u"1"_s) << "the current one, since others stand between them";
    sortBy("title");

    const Records even = {rows.records[0], rows.records[2], rows.records[4]};
    select(0, 5);
    table.records.filterWithObjects(even);
    EXPECT_EQ(selected(), u"024"_s) << "all stay all";
    table.records.clearFilter();
    select(0, 3);
    // Of the selected 0 to 3 the filter leaves 2 and 3 side by side; 5 is shown but was not
    // selected.
    table.records.filterWithObjects({rows.records[2], rows.records[3], rows.records[5]});
    EXPECT_EQ(selected(), u"23"_s);
    table.records.filterWithObjects(even);
    select(0, 2);
    // All shown rows were selected, but clearing the filter puts 1 and 3 between them, so only the
    // current song is kept.
    table.records.clearFilter();
    EXPECT_EQ(selected(), u"0"_s) << "those that join were not selected";

    select(2, 4);
    // Song 3 is hidden, so 2 and 4 become neighbours and both stay selected.
    table.records.filterWithObjects(even);
    EXPECT_EQ(selected(), u"24"_s);

    table.records.clearFilter();
    CellSelection upwards = table.selection();
    upwards.select({2, 1, 2, 3}, {3, 2});
    table.select(upwards);
    // None of the selected songs is left. The current row was 3, but only rows 0 to 2 remain, so
    // the last one is taken, which is song 5.
    table.records.filterWithObjects({rows.records[0], rows.records[4], rows.records[5]});
    EXPECT_EQ(selected(), u"5"_s) << "in the place of the current one, or last";

    table.records.clearFilter();
    // Songs 0, 2 and 4 do not stand together, so only the first is selected; 3 and 4 do, so both
    // are.
    selectRecords(table, even);
    EXPECT_EQ(selected(), u"0"_s);
    selectRecords(table, rows.records.mid(3, 2));
    EXPECT_EQ(selected(), u"34"_s);
}

// The five columns stand in places 1 to 5. After a move the selected ones stay selected if they
// still form one block, in whatever order; otherwise only the current column does. Moving genre
// from 5 to 3 puts it between artist and album, so artist alone is left.
TEST_F(TableWithoutView, TheSelectionGoesAlongWithItsColumns) {
    table.add(u"a.mp3"_s);
    table.columns.setShown(columnsNamed({u"title"_s, u"artist"_s, u"album"_s, u"year"_s, u"genre"_s}));
    const struct {
        const char *first, *last;
        int from, to;
        const char* selected;
    } moves[] = {
        {"artist", "artist", 5, 1, "artist"},
        {"artist", "artist", 2, 4, "artist"},
        {"artist", "album", 5, 1, "artist album"},
        {"artist", "album", 2, 3, "album artist"},
        {"artist", "year", 3, 1, "artist"},
        {"artist", "album", 5, 3, "artist"},
        {"title", "genre", 1, 3, "artist album title year genre"},
    };
    const auto selectedNow = [&] { return identifiersOf(table.selectedColumns()).join(u' '); };
    const Columns before = table.columns.shown();
    for (const auto& [first, last, from, to, selected] : moves) {
        table.select(0, 0, first, last);
        table.columns.move(from, to);
        EXPECT_EQ(selectedNow(), QLatin1String(selected)) << from << " to " << to;
        // Each move starts from the same order, or its places would mean other columns.
        table.columns.setShown(before);
    }
    table.select(0, 0, "artist", "year");
    // Unlike a column that is moved in between, a newly shown one joins the selection.
    table.columns.show(columnsNamed({u"mood"_s}), 3);
    EXPECT_EQ(selectedNow(), u"artist mood album year"_s) << "a new one between them";
    table.columns.hide(columnsNamed({u"artist"_s, u"album"_s}));
    EXPECT_EQ(selectedNow(), u"mood year"_s);
}

TEST_F(TableWithoutView, EditsThatCouldNotBeSavedCanBeTakenBack) {
    const VQTagLibRecordPtr record = table.add(u"a.mp3"_s);
    record->setValueForKey(u"New"_s, u"title"_s);
    // Without its file the record cannot be saved, so it keeps both the edit and the write error.
    QFile::remove(QString::fromStdString(record->path()));
    ASSERT_FALSE(saveModified(record));
    table.select(0, 0, "title");
    table.run("undo");
    EXPECT_EQ(table.reports.last(), told(aboutRevertedChanges(1, 1, 0)));
    EXPECT_FALSE(record->isModified());
    EXPECT_FALSE(record->hasWriteError()) << "nothing is left that could fail";
}

TEST_F(TableWithoutView, EditsThatTheDiskHasNotTakenComeBack) {
    const VQTagLibRecordPtr record = table.add(u"a.mp3"_s);
    record->setValueForKey(u"New"_s, u"title"_s);
    isDiskBroken = true;
    table.run("save");
    // The save is reported first and the failed sync only later, hence two reports. A mere
    // expectation lets the test go on after a timeout, so that the flag is reset in any case.
    EXPECT_TRUE(waitUntil([&] { return table.reports.size() == 2; }));
    isDiskBroken = false;
    EXPECT_EQ(table.reports.first(), told(aboutSavedObjects({.saved = 1})));
    // What seemed saved counts as an edit again, so that it can be saved once more.
    EXPECT_TRUE(record->isModified());
}

TEST_F(TableWithoutView, ACommandBeginsOnce) {
    VQTableSettingShowConfirmationAboutExtendingSelection(false);
    VQTableSettingShowConfirmationAfterTagsUpdate(false);
    table.add(u"a.mp3"_s);
    table.select(0, 0, "title");
    int begun = 0;
    QObject::connect(&table, &Table::commandBegins, [&] { ++begun; });
    for (const char* command : {"save", "saveForce", "reload", "removeExtraSpaces", "showAllColumns"}) {
        ASSERT_TRUE(findCommand(QLatin1String(command))) << command;
        begun = 0;
        table.run(command);
        // A second signal could still come from a worker or a waiting event, so both are finished
        // before counting.
        waitForWorkers();
        runPendingEvents();
        EXPECT_EQ(begun, 1) << command;
    }
}

TEST_F(TableWithoutView, TellsWhyAChangeFailed) {
    const Cells cells = songs(2);
    // The exception is thrown away from the caller and must come back as a report, and only one
    // although there are two songs.
    table.change(
        u"Look Up"_s, cells, [](Song&, int, VQProcessInterface&) { throw std::runtime_error("no answer"); },
        Work::Network);
    ASSERT_TRUE(waitUntil([&] { return !table.reports.isEmpty(); }));
    EXPECT_EQ(table.reports, QStringList(u"Look Up: no answer"_s));
}

TEST_F(TableWithoutView, NewSongsEndAFilter) {
    // Both songs are added, but only the first is shown.
    table.records.filterWithObjects({songs(2).records.first()});
    bool areAllWanted = false;
    QObject::connect(&table, &Table::allRowsWanted, [&] { areAllWanted = true; });
    openFiles(table, {TestMedia::copyTo(table.folder.path(u"new.mp3"_s)).toStdString()});
    EXPECT_TRUE(waitUntil([&] { return areAllWanted; }));
}

TEST_F(TableWithoutView, ASongThatAFilterHidesIsNotOpenedAgain) {
    const VQTagLibRecordPtr shown = table.add(u"a.mp3"_s), hidden = table.add(u"b.mp3"_s);
    table.records.filterWithObjects({shown});
    openFiles(table, {hidden->path()});
    // Opening goes on in the background; its report shows that the path has been dealt with, and
    // only then does the count prove anything.
    EXPECT_TRUE(waitUntil([&] { return !table.reports.isEmpty(); }));
    EXPECT_EQ(table.records.unarrangedCount(), 2);
}
