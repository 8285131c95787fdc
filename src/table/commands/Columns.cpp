/*
 * Shows and hides the columns of a table: all, the default ones, a category, single ones, or those
 * without values. Each command works out a list of columns, hands it to the table's ColumnSet, and
 * reports the result. Showing may also fit widths, select the new columns and scroll to them.
 * Commands that need facts about the sound pass their work to withSound, and the search for empty
 * columns may be a job, so what follows stands in callbacks. At least one searchable column always
 * stays when columns are hidden.
 */
#include "commands/Columns.h"

#include <QApplication>
#include <algorithm>

#include "appinfo/UsageEvents.h"
#include "commands/Selecting.h"
#include "commands/Sound.h"
#include "commands/TableSettings.h"
#include "msgbox/RunJob.h"
#include "selection/Places.h"

using namespace Qt::StringLiterals;

namespace lorimel {

Columns columnsMeant(const Table& table, int column) {
    // With columns 2 to 4 selected, column 3 means all three, while column 6 means itself alone.
    // Column 0 and places outside the table fall back to the selection.
    const bool isBeside =
        column > 0 && column < table.columns.count() && !table.selection().range().containsColumn(column);
    return isBeside ? Columns{table.columns.at(column)} : table.selectedColumns();
}

namespace {

using Column = VQTagLibTableColumn;

void fitIfWanted(Table& table, const Columns& columns) {
    if (VQTableSettingAdjustColumnWidthsAtOpening()) fitColumnsQuietly(table, columns);
}

void showExactly(Table& table, const Columns& columns) {
    CellSelection selection = table.selection();
    // The selection is dropped first because it goes by the places of columns, and setShown gives
    // these places to others.
    selection.deselect();
    table.select(selection);
    table.columns.setShown(columns);
    fitIfWanted(table, columns);
}

void see(Table& table, int firstColumn, int lastColumn) {
    Q_EMIT table.cellsToSee({firstColumn, -1, lastColumn, -1});
}

} // namespace

// ---- All columns, the default ones, or those of a category

void showAllColumns(Table& table) {
    withSound(table, table.records.unarrangedObjects(), [&table] {
        showExactly(table, columnsPassing([](const Column&) { return true; }));
        Q_EMIT table.report(aboutAllColumns());
    });
}

void showDefaultColumns(Table& table) {
    showExactly(
        table, columnsPassing([](const Column& column) { return column.row.is(ColumnRow::DefaultVisible); }));
    Q_EMIT table.report(aboutDefaultColumns());
}

namespace {

Columns columnsOf(int category) {
    // The categories are bits, so a column can belong to several and turn up for each of them.
    return columnsPassing([category](const Column& column) { return column.row.category & category; });
}

// Where those that are shown stand together already, or else at the right end of the table.
void showSideBySide(Table& table, const Columns& columns) {
    Columns all = table.columns.shown();
    // The place has to be found before the columns are taken out. It stays right afterwards, as
    // nothing to its left is removed: A B C D with the category B C E becomes A B C E D.
    const auto places = placesOf(columns, all);
    all.removeIf([&](const Column* column) { return columns.contains(column); });
    // If they do not stand together, the size after the removal is the end of the remaining
    // columns.
    qsizetype place = places ? places->first : all.size();
    for (const Column* column : columns) all.insert(place++, column);
    table.columns.setShown(all);
}

} // namespace

void showCategory(Table& table, int category) {
    const auto show = [&table, category] {
        const Columns columns = columnsOf(category);
        if (columns.isEmpty()) return;
        showSideBySide(table, columns);
        fitIfWanted(table, columns);
        // showSideBySide has just put them in one row, so the last place follows from the count:
        // three columns from place 4 end at 6.
        const int first = table.columns.placeOf(*columns.first()), last = first + int(columns.size()) - 1;
        if (first < last) {
            table.select({first, 0, last, lastCell}, table.selection().current());
            see(table, first, last);
        }
        const QString name = VQTagLibTableColumnCategoryName(category);
        Q_EMIT table.report(aboutShownCategory(name));
        VQUsageEventRecordWithSuffix("ae_lr_menu_view_column_cat", name.toStdString());
    };
    if (category == AudioPropertiesCategory)
        withSound(table, table.records.unarrangedObjects(), show);
    else
        show();
}

namespace {

// The last column in which something can be found refuses to go.
struct Hidden {
    QStringList hidden, refused; // titles
};

Hidden hide(Table& table, Columns columns) {
    // Those that were hidden before are dropped, or they would be reported as hidden by this
    // command.
    columns.removeIf([&](const Column* column) { return !table.columns.isShown(*column); });
    table.columns.hide(columns);
    Hidden result;
    // Asks again after hiding, since the table may have kept one. The order of the list matters
    // for which one that is.
    for (const Column* column : columns)
        (table.columns.isShown(*column) ? result.refused : result.hidden).append(column->title);
    return result;
}

void reportHidden(Table& table, const QString& title, const Hidden& result) {
    const Report report = aboutHiddenColumns(title, result.hidden, result.refused);
    if (report.where == Report::Bubble) QApplication::beep();
    Q_EMIT table.report(report);
}

} // namespace

void hideCategory(Table& table, int category) {
    // Those of this category alone go first, so that one of several can stay as the last.
    Columns columns = columnsOf(category);
    std::stable_partition(columns.begin(), columns.end(),
                          [&](const Column* column) { return int(column->row.category) == category; });
    // If one had to stay, the report names just the refused columns and not those that went.
    const Hidden result = hide(table, columns);
    const QString name = VQTagLibTableColumnCategoryName(category);
    if (result.refused.isEmpty())
        Q_EMIT table.report(aboutHiddenCategory(name));
    else
        reportHidden(table, "Hide All: "_L1 + name, {{}, result.refused});
}

// ---- Some columns

bool canHideColumns(const Table& table, const Columns& columns) {
    // Some searchable column outside the list has to be on show, or the table would be left with
    // nothing to search.
    const Columns searchable = table.columns.shown(&Column::isSearchable);
    return !columns.isEmpty() &&
           std::ranges::any_of(searchable, [&](const auto& column) { return !columns.contains(column); });
}

void hideColumns(Table& table, const Columns& columns) {
    // For B, C and D, with nothing else searchable, D and C go and B stays.
    Columns fromTheLast = columns; // when one has to stay, the first
    std::ranges::reverse(fromTheLast);
    if (!columns.isEmpty()) reportHidden(table, u"Hide Column"_s, hide(table, fromTheLast));
}

bool canHideOtherColumns(const Table& table, const Columns& columns) {
    const Columns searchable = table.columns.shown(&Column::isSearchable);
    // There must be more columns on show than the kept ones, and something searchable among the
    // kept ones.
    return table.columns.shown().size() > columns.size() &&
           std::ranges::any_of(searchable, [&](const auto& column) { return columns.contains(column); });
}

void hideOtherColumns(Table& table, const Columns& kept) {
    if (kept.isEmpty()) return;
    const QString title = u"Hide Other Columns"_s;
    Columns others = table.columns.shown();
    others.removeIf([&](const Column* column) { return kept.contains(column); });
    // If nothing kept is searchable, no column is hidden. A single kept column then gives a report
    // with empty lists, several give a beep.
    if (std::ranges::any_of(kept, &Column::isSearchable))
        reportHidden(table, title, hide(table, others));
    else if (kept.size() == 1)
        reportHidden(table, title, {});
    else
        QApplication::beep();
}

namespace {

void showAt(Table& table, const Column& column, int place) {
    table.columns.show({&column}, place);
    // The place is asked for again after showing, so that the table scrolls to where the column
    // really is.
    const int now = table.columns.placeOf(column);
    see(table, now, now);
    Q_EMIT table.report(aboutShownColumn(column.title));
}

} // namespace

void showColumnAfter(Table& table, const Column& column, const Column& after) {
    if (table.columns.isShown(column)) return;
    // If the other column is not on show there is nothing to stand beside, and the new one goes to
    // place 0.
    showAt(table, column, table.columns.isShown(after) ? table.columns.placeOf(after) + 1 : 0);
}

// Hiding happens at once. Showing may wait for withSound, so the column must still exist when the
// callback runs.
void toggleColumn(Table& table, const Column& column, int place) {
    if (table.columns.isShown(column)) {
        table.columns.hide({&column});
        Q_EMIT table.report(aboutHiddenColumn(column.title));
        return;
    }
    const auto show = [&table, &column, place] {
        // The width is fitted before the column is shown, so it does not appear in one width and
        // change to another.
        fitIfWanted(table, {&column});
        VQUsageEventRecordWithSuffix("ae_lr_menu_view_column", column.identifier().toStdString());
        showAt(table, column, place);
    };
    if (column.showsSound())
        withSound(table, table.records.unarrangedObjects(), show);
    else
        show();
}

// ---- Empty columns

namespace {

// Those in which no song has a value, or had one that was cleared.
Columns emptyColumns(const QList<Song>& songs) {
    // Begins with everything as empty and crosses off what a song has, so one walk through the
    // songs is enough. Without songs all columns would count as empty, which is why
    // canHideEmptyColumns asks for rows.
    Fields empty = Fields::all();
    Columns facts = columnsPassing([](const Column& column) { return !column.field; });
    for (const Song& song : songs) {
        song.visitTexts([&](Field field, const QString&) { empty.remove(field); });
        // Edited fields count as filled even when the edit removed the value, so a column does not
        // vanish with a change still in it.
        for (const Field field : song.edited()) empty.remove(field);
        if (song.hasPicture()) empty.remove("image");
        facts.removeIf([&](const Column* column) { return !column->textOf(song).isEmpty(); });
    }
    return columnsOf(empty) + facts;
}

void findEmptyColumns(Table& table, const QString& title, const std::function<void(const Columns&)>& done) {
    // Only the songs in the rows are searched, so a value in a record that is not arranged does
    // not keep its column.
    const QList<Song> songs = songsOf(table.rows());
    runJobOrNow(
        songs.size() > mostSongsAtOnce, &table, table.page(), title,
        [songs](VQProcessInterface&) { return emptyColumns(songs); },
        [&table, done](const Outcome<Columns>& outcome) {
            if (!outcome.value) return Q_EMIT table.report(aboutFailure(u"Empty Columns"_s, outcome.error));
            // After a failure or a stop, done is not called and the columns stay as they are.
            if (!outcome.wasStopped) done(*outcome.value);
        });
}

} // namespace

bool canHideEmptyColumns(const Table& table) {
    // With one searchable column or none, hiding is not offered.
    return table.records.arrangedCount() > 0 && table.columns.shown(&Column::isSearchable).size() > 1;
}

void hideEmptyColumns(Table& table) {
    findEmptyColumns(table, u"Searching for empty columns..."_s, [&table](const Columns& empty) {
        table.columns.hide(empty);
        Q_EMIT table.report(aboutEmptyColumns());
    });
}

void showFilledColumns(Table& table) {
    withSound(table, table.records.unarrangedObjects(), [&table] {
        findEmptyColumns(table, u"Searching for non-empty columns..."_s, [&table](const Columns& empty) {
            // Showing goes before hiding: once a filled searchable column is there, the last empty
            // one need not stay. The other way round it could be refused.
            table.columns.show(
                columnsPassing([&](const Column& column) { return !empty.contains(&column); }));
            table.columns.hide(empty);
            Q_EMIT table.report(aboutNonEmptyColumns());
        });
    });
}

} // namespace lorimel
