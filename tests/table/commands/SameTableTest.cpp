/*
 * Draws random edits, sorts, filters, column moves and selections on a table, builds a second
 * table from what the first one shows, and gives both the same command. Rows, columns, selection,
 * texts and reports of the two must agree, so a command that leans on some leftover of the past
 * gives itself away. The first table lives through all rounds and gathers a history, while its
 * double is made anew in each. One generator feeds all draws, so a seed repeats them.
 */
#include <gtest/gtest.h>

#include <QClipboard>
#include <random>

#include "commands/Cells.h"
#include "commands/Rows.h"
#include "commands/TableFinder.h"
#include "commands/TableSettings.h"
#include "support/QuietBar.h"
#include "support/TableAlone.h"

using namespace lorimel;

namespace {

const QStringList texts{u"title"_s, u"artist"_s, u"album"_s};

// Needs table.finder to be set already, with a text finder among its children.
VQTagLibRecordTextFinder& finderOf(const Table& table) {
    return *table.finder->findChild<VQTagLibRecordTextFinder*>();
}

// What is to be seen, and what a filter hides.
QStringList pictureOf(const Table& table) {
    const auto [left, first, right, last] = table.selection().range();
    const auto [row, column] = table.selection().current();
    QStringList picture = identifiersOf(table.columns.shown());
    for (const int place : {left, first, right, last, row, column}) picture.append(QString::number(place));
    // The shown rows come first, in their order, then all records, so that a change to a hidden
    // song is noticed too.
    for (const Records& records : {table.rows(), table.records.unarrangedObjects()})
        for (const VQTagLibRecordPtr& record : records)
            for (const QString& text : texts) picture.append(record->textForKey(text));
    return picture;
}

// A new table that looks like another one.
class SameTable : public Table {
  public:
    SameTable(const Table& other, const QuietBar& otherBar) {
        finder = new TableFinder(*this, m_bar);
        columns.setShown(other.columns.shown());
        const Records& others = other.records.unarrangedObjects();
        // These are records of their own, so a command on one table leaves the songs of the other
        // alone. They keep the order of others, which the loop below relies on to pair them by
        // index.
        const Records songs = recordsOf(songsOf(others));
        records.addObjects(songs);
        m_bar.find(otherBar.text(), otherBar.options().filterEnabled);
        Records rows; // its songs may have been edited since they were filtered
        // A hidden song has no index among the arranged ones. If the other table shows only the
        // first and third of four, rows gets songs[0] and songs[2].
        for (qsizetype index = 0; index < songs.size(); ++index)
            if (other.records.indexOfObject(others[index].get()) >= 0) rows.append(songs[index]);
        if (!m_bar.text().isEmpty() && m_bar.options().filterEnabled) records.filterWithObjects(rows);
        // A selection holds positions, not songs, so it fits only after columns and filter are the
        // same as in the other table.
        select(other.selection());
        highlight(finderOf(other));
        // Connected last, so that nothing told while the table is being built gets among the
        // reports of the command.
        connect(this, &Table::report, [this](const Report& report) { reports.append(told(report)); });
    }
    QStringList reports;

  private:
    // Finds the same match, so that the next one is looked for behind it.
    void highlight(const VQTagLibRecordTextFinder& other) {
        // The found cell may be left over from a time when more rows were shown.
        if (!other.foundCell() || !records.isIndexValid(other.foundCell()->row)) return;
        const SearchedCell cell = *other.foundCell();
        const QString text = cell.column->textOf(records.objectAtIndexSafe(cell.row)->song());
        // Each step looks only within this one cell. In "keep a keep", with the other finder on
        // the second keep, it goes on until both highlight the same one. Drawn texts hold at most
        // two, and the limit ends the loop if the finders never agree.
        for (int match = 0; match < 9; ++match) {
            if (finderOf(*this).highlights(text, cell) == other.highlights(text, cell)) return;
            finderOf(*this).findNext(cell, {{cell.column}, cell.row, cell.row});
        }
    }

    QuietBar m_bar;
};

// The place in this list is the number of the command; the number just behind the last one stands
// for spreading a cell.
constexpr const char* commandsOfCells[] = {"undo",
                                           "deleteSelectedContent",
                                           "paste",
                                           "upperCase",
                                           "removeExtraCharacters",
                                           "replaceAll",
                                           "replaceAndFindNext",
                                           "findNext",
                                           "moveRowUp",
                                           "moveRowDown",
                                           "hideColumn",
                                           "selectAll",
                                           "selectAllCellsOfActiveColumn"};

void runCommand(Table& table, int number) {
    if (number < int(std::size(commandsOfCells)))
        return run(table, *findCommand(QLatin1String(commandsOfCells[number])));
    const Cells cells = table.cells();
    if (!cells.records.isEmpty() && !cells.fields.isEmpty()) spreadCell(table, table.currentRecord(), cells);
}

class SameTables : public testing::Test {
  protected:
    // Both ends can be drawn, and from must not be greater than to. As a flag, draw(0, 2) is true
    // two times out of three.
    int draw(int from, int to) { return std::uniform_int_distribution(from, to)(chance); }
    // Gives texts such as "c", "keep c", "c keep" or "keep c keep", so a search for "keep" finds
    // none, one or two matches.
    QString drawText() {
        return (draw(0, 1) ? u"keep "_s : QString()) + QChar(u'a' + draw(0, 5)) +
               (draw(0, 2) ? u" keep"_s : QString());
    }

    void addSongs() {
        // The file is read once and its song copied, so the new records share a path and differ
        // only in their texts.
        const Records songs = recordsOf(QList<Song>(draw(1, 5), Song::read(file.toStdString())));
        for (const VQTagLibRecordPtr& song : songs)
            for (const QString& text : texts) song->setValueForKey(drawText(), text);
        table.records.addObjects(songs);
    }
    void select() {
        // Needs at least one shown row. Column 0 is left out, and the current cell is drawn from
        // within the range. The range begins with a column, the current cell with a row.
        const int lastRow = table.records.arrangedCount() - 1, lastColumn = table.columns.count() - 1;
        const int first = draw(0, lastRow), last = draw(first, lastRow), left = draw(1, lastColumn),
                  right = draw(left, lastColumn);
        CellSelection selection = table.selection();
        selection.select({left, first, right, last}, {draw(first, last), draw(left, right)});
        table.select(selection);
    }
    void type() {
        // A column without a field has nothing to type into and is passed over.
        const VQTagLibTableColumn* const column = table.columns.at(table.selection().current().column);
        if (table.currentRecord() && column->field)
            setCell(table, table.currentRecord(), *column->field, drawText());
    }
    void doSomething() {
        // Six of the ten numbers do something particular; the other four select, if any row is
        // shown.
        switch (draw(0, 9)) {
            case 0:
                return bar.find(draw(0, 2) ? u"keep"_s : QString(), draw(0, 2));
            case 1:
                return table.records.setSortDescriptors(
                    {{texts[draw(0, 2)], SortDescriptor::Text, draw(0, 1) > 0}});
            case 2:
                return type();
            case 3:
                return table.columns.move(draw(1, 4), draw(1, 4));
            case 4:
                return table.columns.show(columnsNamed(texts), draw(1, 4));
            case 5:
                removeRecords(table, table.cells().records);
                // At least one song is added, so the table does not run out of them.
                return addSongs();
            default:
                if (table.records.arrangedCount() > 0) select();
        }
    }

    std::mt19937 chance;
    TableAlone table;
    // Uses the folder of the table, so it must be declared after it.
    const QString file = TestMedia::copyTo(table.folder.path(u"song.mp3"_s));
    QuietBar bar;
};

} // namespace

// Whatever happened before, a command does what the table shows.
// TEST_SEED=7 draws the same again, TEST_ROUNDS=100000 more of it.
TEST_F(SameTables, DoTheSame) {
    // Zero counts as no seed, as does a text that is no number; a random one below a million is
    // taken then.
    const int seed = qEnvironmentVariableIntValue("TEST_SEED") ?: int(std::random_device()() % 1'000'000);
    SCOPED_TRACE("TEST_SEED=" + std::to_string(seed));
    chance.seed(unsigned(seed));
    VQTableSettingShowConfirmationAboutExtendingSelection(false);
    QGuiApplication::clipboard()->setText(u"one\ntwo"_s);
    table.finder = new TableFinder(table, bar);
    table.columns.setShown(columnsNamed(texts + QStringList{u"path"_s}));
    addSongs();
    bar.find({}, true);

    QStringList done;
    const int rounds = qEnvironmentVariable("TEST_ROUNDS", u"500"_s).toInt();
    // Ends with the first failure, since the table carries its history into the next round.
    for (int round = 0; round < rounds && !HasFailure(); ++round) {
        for (int times = draw(0, 3); times > 0; --times) doSomething();
        table.records.announceNow();
        SameTable same(table, bar);
        // If the double differs already, comparing what the command does would tell nothing.
        ASSERT_EQ(pictureOf(same), pictureOf(table));
        table.reports.clear();
        // The upper end is included: thirteen named commands and the spreading make fourteen
        // choices.
        const int command = draw(0, int(std::size(commandsOfCells)));
        runCommand(table, command);
        runCommand(same, command);
        EXPECT_EQ(pictureOf(same), pictureOf(table)) << "command " << command << " in round " << round;
        EXPECT_EQ(same.reports, table.reports) << "command " << command << " in round " << round;
    }
}
