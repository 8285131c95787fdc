/*
 * Searches the cells of a table of songs: going from match to match, replacing, hiding rows,
 * counting, and working in the background when there are many rows. A query is set first, which
 * also filters the rows; finding, replacing and counting then use it. Counts come back through a
 * signal that the fixture keeps in count and isEditable. The songs share one file and differ only
 * in values that are never saved.
 */
#include "find/VQTagLibRecordTextFinder.h"

#include <gtest/gtest.h>

#include "support/EventLoop.h"
#include "support/PrivateSettings.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

using Cell = VQTagLibRecordTextFinder::Cell;
const VQTagLibTableColumn* const title = &VQTagLibTableColumn::of("title");
const VQTagLibTableColumn* const artist = &VQTagLibTableColumn::of("artist");
const VQTagLibTableColumn* const comment = &VQTagLibTableColumn::of("comment");
// From left to right, which is the order of the search within a row and of the texts given to
// add().
const Columns columns = {title, artist, comment};

// Songs whose titles, artists and comments are given.
class RecordTextFinder : public testing::Test {
  protected:
    RecordTextFinder() {
        QObject::connect(&finder, &VQTagLibRecordTextFinder::counted, [this](int matches, bool areEditable) {
            count = matches;
            isEditable = areEditable;
        });
    }
    // A row may have fewer texts than there are columns, and the rest stay as in the file; more
    // than three would reach past the columns.
    void add(std::initializer_list<QStringList> rows) {
        Records added;
        for (const QStringList& texts : rows) {
            added.append(std::make_shared<VQTagLibRecord>(song));
            for (int column = 0; column < texts.size(); ++column)
                added.last()->setValueForKey(texts[column], columns[column]->identifier());
        }
        records.addObjects(added);
    }
    SearchedCells all() const { return {columns, 0, records.arrangedCount() - 1}; }
    // Setting -1 first keeps an old count from passing for a new one. This works only where the
    // answer comes during the call, as in small tables; the large one has to wait for it.
    int countIn(const SearchedCells& cells) {
        count = -1;
        finder.count(columns, cells);
        return count;
    }
    // The first letters of the shown titles in their order, so "ABD" means that C is hidden.
    QString rows() const {
        QString titles;
        for (const VQTagLibRecordPtr& record : records.arrangedObjects())
            titles += record->textForKey(u"title"_s).left(1);
        return titles;
    }

    PrivateSettings settings;
    TempFolder folder;
    Song song = Song::read(TestMedia::copyTo(folder.path(u"Song.mp3"_s)).toStdString());
    VQTagLibRecordArrayController records;
    // Has to stand after the records, which it is constructed with.
    VQTagLibRecordTextFinder finder{records};
    int count = -1;
    bool isEditable = false;
};

} // namespace

TEST_F(RecordTextFinder, GoesThroughAllCellsAndComesBackToTheFirst) {
    // The digit after each "a" names the match, numbered in reading order. The start cell used
    // below, the artist of the second row, has none, so forwards begins with 5 and backwards with
    // 4.
    add({{u"a1"_s, u"a2"_s, u"a3"_s}, {u"a4"_s, u"-"_s, u"a5 a6\na7"_s}, {u"-"_s, u"a8"_s, u"a9"_s}});
    finder.setQuery(u"A"_s, {}, columns);

    const auto walk = [&](bool forwards, const SearchedCells& cells, Cell cell) {
        QStringList found;
        // Eight matches can be reached, so the ninth step shows that the search begins again at
        // the other end.
        for (int step = 0; step < 9; ++step) {
            if (!(forwards ? finder.findNext(cell, cells) : finder.findPrevious(cell, cells))) break;
            // The cell moves along with the match. With two in one cell, as 5 and 6, the search
            // has to go on from the found range and not from the start of the cell.
            cell = *finder.foundCell();
            const QString text = cell.column->textOf(records.objectAtIndexSafe(cell.row)->song());
            found.append(text.mid(finder.foundRange().location + 1, 1));
        }
        return found.join(QString());
    };
    EXPECT_EQ(walk(true, all(), {1, artist}), u"568912345"_s) << "the second line is only counted";
    EXPECT_EQ(walk(false, all(), {1, artist}), u"432198654"_s);
    // The start cell is searched too, so the walk begins with 2. Then 3, 5 and 6 follow, and 1 and
    // 4 are left out with the title column.
    EXPECT_EQ(walk(true, {{artist, comment}, 0, 1}, {0, artist}), u"235623562"_s);
    EXPECT_EQ(countIn(all()), 9);

    finder.setQuery(u"nowhere"_s, {}, columns);
    EXPECT_EQ(walk(true, all(), {0, title}), QString());
}

TEST_F(RecordTextFinder, ReplacesWhatItHasFoundAndNothingElse) {
    add({{u"aaa"_s}, {u"a"_s}});
    finder.setQuery(u"a"_s, {}, columns);
    finder.setReplaceText(u"aa"_s);
    const Cell start = {0, title};
    const auto titleOf = [&](int row) { return records.objectAtIndexSafe(row)->textForKey(u"title"_s); };
    EXPECT_FALSE(finder.replaceNext(start, all())) << "it is found first";
    EXPECT_TRUE(finder.replaceNext(start, all()));
    EXPECT_EQ(titleOf(0), u"aaaa"_s);
    // "aaa" has become "aaaa", whose first two letters are the replacement. The search goes on
    // behind them, at 2.
    EXPECT_EQ(finder.foundRange(), (TextRange{2, 1}));

    // The found range {2, 1} now holds the c. Replacing by position alone would damage the text,
    // so the call only searches again from the start cell.
    records.objectAtIndexSafe(0)->setValueForKey(u"abc"_s, u"title"_s);
    EXPECT_FALSE(finder.replaceNext(start, all())) << "the match is not there any more";
    EXPECT_EQ(titleOf(0), u"abc"_s);
    EXPECT_EQ(finder.foundRange(), (TextRange{0, 1}));
    EXPECT_TRUE(finder.replaceNext(start, all()));
    EXPECT_EQ(titleOf(0), u"aabc"_s);
    // Nothing is left to find in "aabc" behind the new letters, so the next match is in the row
    // below.
    EXPECT_EQ(finder.foundCell(), (Cell{1, title}));
    // The call still names the first row as the current cell while the match is in the second, so
    // it finds and does not replace.
    EXPECT_FALSE(finder.replaceNext(start, all())) << "the user has gone to another cell";
    EXPECT_EQ(titleOf(0) + titleOf(1), u"aabca"_s);
}

TEST_F(RecordTextFinder, HidesRowsWithoutAMatch) {
    add({{u"A1"_s, u"x"_s}, {u"B1"_s, u"y\nx"_s}, {u"C"_s, u"z"_s}, {u"Dx"_s}});
    finder.setQuery(u"X"_s, {}, columns);
    EXPECT_EQ(rows(), u"ABD"_s);
    EXPECT_EQ(countIn(all()), 3);
    EXPECT_TRUE(isEditable);
    // A count over part of the cells must not be kept as the answer for the whole table, which is
    // asked for again right after.
    EXPECT_EQ(countIn({{title}, 0, 1}), 0);
    EXPECT_EQ(countIn(all()), 3);
    records.objectAtIndexSafe(0)->setValueForKey(u"z"_s, u"artist"_s);
    records.announceNow();
    EXPECT_EQ(countIn(all()), 2) << "although the row stays until the next filter";
    records.objectAtIndexSafe(0)->setValueForKey(u"x"_s, u"artist"_s);

    // C is hidden, so it can be reached only through the unarranged songs. The announcement after
    // this line also covers the x that was put back into the first row.
    records.unarrangedObjects()[2]->setValueForKey(u"x"_s, u"artist"_s);
    records.announceNow();
    VQTextFinderOptions options;
    options.searchType = VQTextFinderSearchTypeMatches;
    finder.setQuery(finder.query(), options, columns);
    // Now a whole text has to be "x": that leaves out B, whose artist has another line, and D,
    // whose title is "Dx".
    EXPECT_EQ(rows(), u"AC"_s);

    options.filterEnabled = false;
    finder.setQuery(finder.query(), options, columns);
    EXPECT_EQ(rows(), u"ABCD"_s);
    options.filterEnabled = true;
    finder.setQuery(finder.query(), options, columns);
    // An empty query hides nothing, even with the filter on.
    finder.setQuery({}, options, columns);
    EXPECT_EQ(rows(), u"ABCD"_s);
}

TEST_F(RecordTextFinder, SearchesALargeTableInTheBackground) {
    for (int row = 0; row < 3'000; ++row) add({{row % 3 ? u"other"_s : u"match"_s}});
    finder.setQuery(u"m"_s, {}, columns);
    // The rows are still unfiltered here, so the next query arrives before the first one has been
    // applied.
    EXPECT_EQ(records.arrangedCount(), 3'000);
    finder.setQuery(u"match"_s, {}, columns);

    int found = 0;
    // Counting belongs inside the callback, because only then are the rows those of the last
    // query.
    finder.whenSettled([&] {
        found = records.arrangedCount();
        finder.count(columns, all());
    });
    ASSERT_TRUE(waitUntil([&] { return count >= 0; }));
    EXPECT_EQ(found, 1'000);
    EXPECT_EQ(count, 1'000) << "and not what the first letter had";

    const Columns path = columnsNamed({u"path"_s});
    finder.setQuery(u"song"_s, {}, path);
    finder.whenSettled([&] { finder.count(path, {path, 0, 0}); });
    // count is 1,000 until the new answer comes, so waiting for 1 cannot end too early. The path
    // matches in every row, but only the first row was asked for.
    EXPECT_TRUE(waitUntil([&] { return count == 1; }));
    EXPECT_FALSE(isEditable) << "a path is no field";
}
