#include "commands/Table.h"

#include <gtest/gtest.h>

#include "support/TableAlone.h"

using namespace lorimel;

class TableWithoutView : public testing::Test {
  protected:
    Cells songs(int count) {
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
    song.set("title", QString::number(index % 3));
}

} // namespace

TEST_F(TableWithoutView, ChangesAFewSongsAtOnceAndManyInTheBackground) {
    const Cells few = songs(3);
    few.records[1]->setValueForKey(u"1"_s, u"title"_s); // has that value already
    table.change(u"Number"_s, few, numberTitles);
    EXPECT_EQ(few.records[2]->textForKey(u"title"_s), u"2"_s);
    EXPECT_EQ(table.reports, QStringList(u"Number: 2 tags changed."_s));

    const Cells many = songs(6'000);
    std::optional<int> changed;
    table.change(u"Number"_s, many, numberTitles, Work::Quick, [&](int count) { changed = count; });
    EXPECT_FALSE(changed);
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
    const auto current = [&] {
        const Cell cell = table.selection().current();
        return QString::number(rows.records.indexOf(table.records.objectAtIndexSafe(cell.row))) + u' ' +
               table.columns.at(cell.column)->identifier();
    };
    const auto select = [&](CellRange range) {
        CellSelection selection;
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
    table.records.removeObjectsAtArrangedObjectIndexes({2, 3, 4});
    EXPECT_EQ(table.selection().range(), (CellRange{2, 2, 2, 2}));
    table.records.filterWithObjects({});
    EXPECT_TRUE(table.selection().isEmpty());
    table.records.clearFilter();
    EXPECT_EQ(table.selection().range(), (CellRange{2, 0, 2, 0})) << "rows that come back find the column";
}

TEST_F(TableWithoutView, TellsWhyAChangeFailed) {
    const Cells cells = songs(2);
    table.change(
        u"Look Up"_s, cells, [](Song&, int, VQProcessInterface&) { throw std::runtime_error("no answer"); },
        Work::Network);
    ASSERT_TRUE(waitUntil([&] { return !table.reports.isEmpty(); }));
    EXPECT_EQ(table.reports, QStringList(u"Look Up: no answer"_s));
}
