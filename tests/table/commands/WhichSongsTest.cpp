/*
 * Runs commands on randomly drawn tables and checks that the right songs change and the others
 * stay as they were. attempts() says for a command which rows it is for and which parts of them.
 * tryOne() makes the songs, filters, sorts and selects, works out the expected pairs of song and
 * part from its own list of shown rows, runs the command, answers its questions and compares the
 * pairs with what really changed. The draws come from one generator that is seeded before each
 * command, so a failing case can be repeated from its number.
 */
#include <gtest/gtest.h>

#include <QClipboard>
#include <algorithm>
#include <numeric>
#include <random>
#include <set>

#include "commands/Cells.h"
#include "commands/TableFinder.h"
#include "commands/TableSettings.h"
#include "support/QuietBar.h"
#include "support/TableAlone.h"

using namespace lorimel;

namespace {

const QStringList texts{u"title"_s, u"artist"_s, u"album"_s};

// What each command is for, in the words of somebody who uses it.
struct Attempt {
    // With more than one cell selected, the last three mean the selected rows too. A single cell
    // makes SelectedOrAsked ask whether to take all shown rows, SelectedOrAll take them without
    // asking, and PastedLines fill the rows from that cell down, one for each line of the
    // clipboard.
    enum Rows { Selected, Shown, SelectedOrAsked, SelectedOrAll, PastedLines };
    const char* name;
    Rows rows;
    QStringList changes = {}; // none: the selected texts
    // The button that answers the command's own question; null if it has none apart from the one
    // of SelectedOrAsked.
    const char* answer = nullptr;
    enum Special { None, NeedsEmptyTexts, OnlyMatches, OnlyNextMatch, OnlyFirstColumn } special = None;
};

// Does what an edit of several cells does: the current row gets the text first and the other
// selected rows then take it over. Without a field among the selected columns, as with the path
// alone, nothing happens.
void spread(Table& table) {
    const Cells cells = table.cells();
    if (cells.fields.isEmpty()) return;
    setCell(table, table.currentRecord(), cells.fields.first(), u"the same"_s);
    spreadCell(table, table.currentRecord(), cells);
}

const std::vector<Attempt>& attempts() {
    static const std::vector<Attempt> all{
        {"upperCase", Attempt::SelectedOrAsked},
        {"titleCase", Attempt::SelectedOrAsked},
        {"removeExtraSpaces", Attempt::SelectedOrAsked},
        {"removeExtraCharacters", Attempt::SelectedOrAsked},
        {"fixEncodingWindows1251", Attempt::SelectedOrAsked},
        {"loadTagsFromPaths", Attempt::SelectedOrAsked, {}, nullptr, Attempt::NeedsEmptyTexts},
        {"replaceAll", Attempt::SelectedOrAll, {}, nullptr, Attempt::OnlyMatches},
        {"replaceAndFindNext", Attempt::SelectedOrAll, {}, nullptr, Attempt::OnlyNextMatch},
        {"deleteSelectedContent", Attempt::Selected},
        {"cut", Attempt::Selected},
        {"undo", Attempt::Selected},
        {"paste", Attempt::PastedLines, {}, nullptr, Attempt::OnlyFirstColumn},
        {"spread", Attempt::Selected, {}, nullptr, Attempt::OnlyFirstColumn},
        {"save", Attempt::Shown, {u"file"_s}},
        {"saveForce", Attempt::Shown, {u"file"_s}},
        {"reload", Attempt::Shown, texts, "Don't Save"},
        {"stripTagsOfSelectedRows", Attempt::Selected, texts, "Yes"},
        {"removeSelectedRows", Attempt::Selected, {u"row"_s}, "Don't Save"},
        {"removeSelectedRowsAndMoveToTrash", Attempt::Selected, {u"row"_s, u"file"_s}, "Yes"},
    };
    return all;
}

using Changes = std::set<std::pair<int, QString>>; // a song and what is not as before

class WhichSongs : public testing::Test {
  protected:
    // Both ends can be drawn, and from must not be greater than to. The standard leaves the
    // algorithm of the distribution open, so a seed repeats its case only with the same standard
    // library.
    int draw(int from, int to) { return std::uniform_int_distribution(from, to)(chance); }

    void makeSongs() {
        const int count = draw(1, 7);
        for (int song = 0; song < count; ++song) {
            const QString number = QString::number(song + 1);
            all.append(
                table->add(u"The Harbour Band/Night Tides (1998)/0%1 - Open Water %1.mp3"_s.arg(number)));
            // The double space, the mixed case, the underscore and the odd letters at the end give
            // each of the text commands something to change; a text that a command leaves alone
            // would count as a missing change. The number keeps the texts of two songs apart, so
            // sorting has no ties.
            const QString text =
                (draw(0, 1) ? u"keep "_s : QString()) + u"0%1 - blue  thE_soNg Ïð"_s.arg(number);
            for (const QString& field : texts) all.last()->setValueForKey(text, field);
        }
        // The path stands between the texts as a column that no command here edits, so a selection
        // may begin with it or hold nothing else.
        table->columns.setShown(columnsNamed({u"title"_s, u"path"_s, u"artist"_s, u"album"_s}));
    }
    // Looking at the album is enough, because makeSongs() gives the three fields of a song the
    // same text. It has to be asked before the command runs, which may change that text.
    bool isMatch(int song) const { return all[song]->textForKey(u"album"_s).contains("keep"_L1); }

    // The rows as they are to be seen.
    QList<int> arrange() {
        // Keeps its own list of song numbers beside the table's. With songs 1 and 2 of 0 to 2
        // having "keep", sorting downwards gives 2, 1, 0 and the filter leaves 2, 1. The order of
        // both steps is drawn for the table but makes no difference to this list.
        QList<int> shown(all.size());
        std::iota(shown.begin(), shown.end(), 0);
        const bool filters = draw(0, 3) > 0, sorts = draw(0, 1), filtersFirst = draw(0, 1);
        if (filtersFirst) bar.find(u"keep"_s, filters);
        if (sorts) {
            table->records.setSortDescriptors({{u"title"_s, SortDescriptor::Text, false}});
            std::ranges::sort(shown, std::greater(),
                              [this](int song) { return all[song]->textForKey(u"title"_s); });
        }
        if (!filtersFirst) bar.find(u"keep"_s, filters);
        if (filters) shown.removeIf([this](int song) { return !isMatch(song); });
        return shown;
    }

    // The order has to be that of the parts in changesSince(): the texts, the file, the row. A
    // file that cannot be opened gives an empty entry, which is how one moved to the trash shows
    // up. The row is looked for among the unarranged songs, so one hidden by the filter still
    // counts as present.
    QStringList state(const VQTagLibRecordPtr& record) const {
        QStringList state;
        for (const QString& text : texts) state.append(record->textForKey(text));
        QFile file(QString::fromStdString(record->path()));
        state.append(file.open(QFile::ReadOnly) ? QString::number(qHash(file.readAll())) : QString());
        state.append(QString::number(table->records.unarrangedObjects().contains(record)));
        return state;
    }
    QList<QStringList> states() const {
        QList<QStringList> states;
        for (const VQTagLibRecordPtr& record : all) states.append(state(record));
        return states;
    }
    Changes changesSince(const QList<QStringList>& before) const {
        const QStringList parts = texts + QStringList{u"file"_s, u"row"_s};
        Changes changes;
        for (int song = 0; song < all.size(); ++song)
            for (int part = 0; part < parts.size(); ++part)
                if (state(all[song])[part] != before[song][part]) changes.emplace(song, parts[part]);
        return changes;
    }

    static void finishWork() {
        // Events that are handled in the first round can start new work, which the second one
        // waits for.
        for (int job = 0; job < 2; ++job) {
            waitForWorkers();
            runPendingEvents();
        }
    }

    // Needs at least one shown row, otherwise the first draw would get the range 0 to -1. Columns
    // start at 1 because 0 holds the row numbers.
    void select() {
        const int first = draw(0, table->records.arrangedCount() - 1),
                  last = draw(first, table->records.arrangedCount() - 1), left = draw(1, 4),
                  right = draw(left, 4);
        CellSelection selection = table->selection();
        // Inside braces the two draws happen from left to right, which a seed needs to give the
        // same cell again; as arguments in parentheses their order would be open.
        selection.select({left, first, right, last}, {draw(first, last), draw(left, right)});
        table->select(selection);
    }

    void tryOne(const Attempt& command) {
        makeSongs();
        const bool selectsFirst = draw(0, 1);
        if (selectsFirst) select();
        const QList<int> shown = arrange();
        if (shown.isEmpty()) return;
        if (!selectsFirst) select();
        // What is to be seen counts, however it came about.
        const auto [left, first, right, last] = table->selection().range();
        // The selection counts shown rows, the expectation counts songs. With 4, 2, 0 shown and
        // rows 1 to 2 selected, these are the songs 2 and 0.
        const QList<int> selected = shown.mid(first, last - first + 1);
        const bool isSingle = table->selection().isSingle();

        QList<int> rows = command.rows == Attempt::Shown ? shown : selected;
        QStringList changed;
        for (int column = left; column <= right; ++column)
            changed.append(table->columns.at(column)->identifier());
        // Has to be asked before the other columns are taken out, because a paste that begins at
        // the path changes nothing, even if texts follow to its right.
        const bool isFirstAText = texts.contains(changed.first());
        changed.removeIf([](const QString& column) { return !texts.contains(column); });
        const bool canChange = !changed.isEmpty();
        const bool asks = command.rows == Attempt::SelectedOrAsked && isSingle && canChange && all.size() > 0;
        const bool takesAll = asks && draw(0, 1);
        if (takesAll || (command.rows == Attempt::SelectedOrAll && isSingle)) {
            rows = shown;
            changed = texts;
        }
        // mid() stops at the end of the list: with 5, 1, 3, 0 shown and song 3 selected, only 3
        // and 0 get a line.
        if (command.rows == Attempt::PastedLines && isSingle)
            rows = shown.mid(shown.indexOf(selected.first()), 3);
        if (command.special == Attempt::OnlyFirstColumn) changed = changed.first(canChange ? 1 : 0);
        if (command.rows == Attempt::PastedLines && !isFirstAText) changed.clear();
        if (!command.changes.isEmpty()) changed = command.changes;
        if (command.special == Attempt::OnlyMatches || command.special == Attempt::OnlyNextMatch)
            rows.removeIf([this](int song) { return !isMatch(song); });
        // Comes after arrange(), so the rows stay those that were filtered by the old texts, and
        // before the states are taken, so that reverting is not counted as a change.
        if (command.special == Attempt::NeedsEmptyTexts)
            for (const VQTagLibRecordPtr& record : all) revertAllValues(record);
        Changes expected;
        for (const int row : rows)
            for (const QString& change : changed) expected.emplace(row, change);

        const QList<QStringList> before = states();
        QGuiApplication::clipboard()->setText(u"one\ntwo\nthree"_s);
        if (command.name == std::string_view("spread"))
            spread(*table);
        else
            table->run(command.name);
        if (asks) Alerts::answer(takesAll ? u"Yes"_s : u"No"_s);
        if (command.answer) Alerts::answer(QLatin1String(command.answer));
        if (command.special == Attempt::OnlyNextMatch) table->run(command.name); // the first one found it
        finishWork();

        const Changes changes = changesSince(before);
        // Which match comes next depends on the current cell, so it is only checked that one of
        // the expected changes happened. includes() needs both sides sorted, as sets are.
        if (command.special == Attempt::OnlyNextMatch) {
            EXPECT_EQ(changes.size(), expected.empty() ? 0 : 1);
            EXPECT_TRUE(std::ranges::includes(expected, changes));
        } else {
            EXPECT_EQ(changes, expected);
        }
    }

    std::mt19937 chance;
    std::unique_ptr<TableAlone> table;
    // In the order in which they were made. The index is the number of a song in Changes and stays
    // the same however the table is sorted.
    Records all;
    QuietBar bar;
};

} // namespace

// Whatever is filtered, sorted and selected: a command changes the songs that it is for, and no others.
// TEST_SEED=7 draws the cases of that number again, TEST_ROUNDS=100 more of them.
TEST_F(WhichSongs, AreChangedByACommand) {
    const unsigned seed = qEnvironmentVariableIsSet("TEST_SEED") ? qEnvironmentVariableIntValue("TEST_SEED")
                                                                 : std::random_device()() % 1'000'000;
    const int rounds = qEnvironmentVariable("TEST_ROUNDS", u"6"_s).toInt();
    for (int round = 0; round < rounds; ++round)
        for (const Attempt& command : attempts()) {
            // Names the sum, not the first seed: if seed 100 fails in its round 2, TEST_SEED=102
            // draws that case in round 0.
            SCOPED_TRACE("TEST_SEED=" + std::to_string(seed + round) + ' ' + command.name);
            // Seeding for each command keeps the cases independent of the draws that the commands
            // before it made.
            chance.seed(seed + round);
            all.clear();
            table = std::make_unique<TableAlone>();
            table->finder = new TableFinder(*table, bar);
            tryOne(command);
            if (HasFailure()) return;
        }
}
