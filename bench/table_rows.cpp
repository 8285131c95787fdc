/*
 * Measures the table window as its user meets it: opening files, the longest time without an
 * answer, memory, and commands on 200,000 rows. The first part makes new windows for its
 * measurements, while the commands share the one of largeTable, so what one leaves selected,
 * sorted or pasted is there for the next. Apart from opening, the functions work out a figure
 * themselves and hand it over through SetIterationTime, which is why they are registered as
 * ToldSeconds or ToldBytes.
 */
#include <fileref.h>
#include <malloc.h>
#include <tpropertymap.h>

#include <QClipboard>
#include <QCoreApplication>
#include <QGuiApplication>
#include <QHeaderView>
#include <QScrollBar>
#include <QTimer>
#include <filesystem>

#include "Ratio.h"
#include "Songs.h"
#include "TableWindow.h"
#include "commands/CommandTable.h"
#include "jobs/Job.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// ---- Opening files

void open(TableWindow& table) {
    openFiles(table.view->table(), {songFolder()});
    table.finishWork();
    VQTagLibTableContentView* rows = table.view->tableView();
    if (rows->numberOfRows() != 10'000) std::abort();
    // Row 9,999 is the last of 10,000, counted from 0; showing it makes sure that the end of the
    // table is there too.
    rows->scrollRowToVisibleSafe(9'999);
    rows->viewport()->repaint();
    if (!rows->isCellVisibleAtRow(9'999, 1)) std::abort();
}

void openFiles(benchmark::State& state) {
    (void)songFolder();
    for (auto _ : state) {
        TableWindow table;
        open(table);
    }
}

void readWithTagLib(benchmark::State& state) {
    const std::string& folder = songFolder();
    for (auto _ : state)
        for (const auto& entry : std::filesystem::directory_iterator(folder))
            benchmark::DoNotOptimize(TagLib::FileRef(entry.path().c_str(), false).file()->properties());
}

// The best of three: a busy computer also keeps a window from answering.
void longestSilence(benchmark::State& state) {
    (void)songFolder();
    // The start is also the ceiling: a longer silence is told as 1 s, which is still 20 times the
    // 50 ms allowed.
    double silence = 1;
    for (int turn = 0; turn < 3; ++turn) {
        TableWindow table;
        AnswerWatch watch;
        open(table);
        silence = std::min(silence, watch.stop());
    }
    for (auto _ : state) state.SetIterationTime(silence);
}

void longestSilenceOfSaving(benchmark::State& state) {
    TableWindow table;
    open(table);
    const auto songs = table.view->recordController()->arrangedObjects().first(1'000);
    QScrollBar* bar = table.view->tableView()->verticalScrollBar();
    QTimer scrolling;
    QObject::connect(&scrolling, &QTimer::timeout, bar, [bar, step = 0]() mutable {
        bar->setValue(int(++step * 7919LL * 100 % bar->maximum()));
    });
    // Jumps to another place every 20 ms, so that the window has rows to paint while it saves.
    scrolling.start(20);
    double silence = 1;
    for (int turn = 0; turn < 3; ++turn) {
        // Each turn gives a new title, "Title 0" to "Title 2", so that there is something to save.
        for (const VQTagLibRecordPtr& song : songs) song->setValueForKey(u"Title %1"_s.arg(turn), u"title"_s);
        AnswerWatch watch;
        saveEdits(table.view->table(), songs);
        table.finishWork();
        silence = std::min(silence, watch.stop());
    }
    for (auto _ : state) state.SetIterationTime(silence);
}

void memoryOfRow(benchmark::State& state) {
    const auto used = [] {
        // The C library maps large blocks apart from its heap and counts them in hblkhd, so both
        // numbers are needed.
        const auto memory = mallinfo2();
        return double(memory.uordblks + memory.hblkhd);
    };
    { TableWindow().finishWork(); }
    TableWindow table;
    // Taken when one window has come and gone and the second one stands, so what is allocated once
    // for the program or for an empty window is not charged to the rows.
    const double before = used();
    open(table);
    for (auto _ : state) state.SetIterationTime((used() - before) / 10'000);
}

template <int thousandths>
void allowed(benchmark::State& state) {
    for (auto _ : state) state.SetIterationTime(thousandths / 1000.);
}

const Ratio opening("open 10,000 songs in a table", 1.5, openFiles, "one thread of TagLib", readWithTagLib);
const Ratio silence("the longest time without an answer meanwhile", 1, longestSilence, "what is allowed",
                    allowed<50>, Ratio::ToldSeconds);
const Ratio savingSilence("the longest time without an answer while saving", 1, longestSilenceOfSaving,
                          "what is allowed", allowed<50>, Ratio::ToldSeconds);
// 6 * 1024 * 1000 thousandths are 6,144 bytes, which the report prints as 6 KB.
const Ratio memory("memory of a row", 1, memoryOfRow, "what is allowed", allowed<6 * 1024 * 1000>,
                   Ratio::ToldBytes);

// ---- Working with 200,000 rows

TableWindow& largeTable() {
    // Never deleted: a static object would be destroyed after main, when the QApplication is gone.
    static auto* const table = [] {
        auto* table = new TableWindow;
        addRecords(table->view->table(), songs(200'000));
        table->finishWork();
        return table;
    }();
    return *table;
}

// How long the window is busy with it; what goes on in the background does not count.
template <void (*work)(VQTagLibTableView& table, VQTagLibTableContentView& rows)>
void inLargeTable(benchmark::State& state) {
    TableWindow& table = largeTable();
    double shortest = 100;
    for (int turn = 0; turn < 5; ++turn) {
        const auto start = std::chrono::steady_clock::now();
        work(*table.view, *table.view->tableView());
        // Events that the work has posted to the window count as well.
        QCoreApplication::processEvents();
        shortest = std::min(shortest,
                            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
        // Outside the measured time: the background work has to end here, or it would reach into
        // the next turn.
        waitForWorkers();
        QCoreApplication::processEvents();
    }
    for (auto _ : state) state.SetIterationTime(shortest);
}

using View = VQTagLibTableView;
using Rows = VQTagLibTableContentView;

void runCommand(View& table, const char* name) {
    // findCommand has to know the name, as its result is dereferenced at once.
    run(table.table(), *findCommand(QLatin1String(name)));
}

void click(View&, Rows& rows) {
    static int row = 0;
    // Another row each time, or a click would find its row already selected.
    rows.selectCellAtRow(++row % 20, 2, false);
}
void selectAll(View& table, Rows&) {
    runCommand(table, "selectAll");
    runCommand(table, "deselectAll");
}
void sortByTitle(View&, Rows& rows) {
    Q_EMIT rows.horizontalHeader()->sectionClicked(rows.columnWithIdentifier(u"title"_s));
}
void autoSizeAll(View& table, Rows&) {
    runCommand(table, "autoSizeAllColumns");
}
void showAllColumns(View& table, Rows&) {
    runCommand(table, "showAllColumns");
    runCommand(table, "showDefaultColumns");
}

void moveRow(View& table, Rows& rows) {
    rows.selectCellAtRow(20, 2, false);
    runCommand(table, "moveRowDown");
}
void copyAll(View& table, Rows&) {
    runCommand(table, "selectAll");
    runCommand(table, "copy");
}
void pasteIntoColumn(View& table, Rows& rows) {
    const int genre = rows.columnWithIdentifier(u"genre"_s);
    CellSelection column = table.table().selection();
    // The range names the column before the row and reaches from the first row to the last; the
    // second argument names the row first.
    column.select({genre, 0, genre, rows.numberOfRows() - 1}, {0, genre});
    table.table().select(column);
    static int number = 0;
    // A new number each time, so that the paste changes the cells.
    QGuiApplication::clipboard()->setText(QString::number(++number));
    runCommand(table, "paste");
}
void clearAllAndUndo(View& table, Rows&) {
    runCommand(table, "selectAll");
    runCommand(table, "deleteSelectedContent");
    // The clearing has to be complete before it is undone, so here the wait is part of the
    // measured time.
    largeTable().finishWork();
    runCommand(table, "undo");
    largeTable().finishWork();
}

// With click, "click a row" and 10 this makes clickRatio, named "click a row of 200,000", with 10
// ms allowed. The name has to be a literal, as it is joined to the one after it.
#define IN_LARGE_TABLE(work, name, milliseconds)                                          \
    const Ratio work##Ratio(name " of 200,000", 1, inLargeTable<work>, "what is allowed", \
                            allowed<milliseconds>, Ratio::ToldSeconds)

IN_LARGE_TABLE(click, "click a row", 10);
IN_LARGE_TABLE(selectAll, "select all rows", 20);
IN_LARGE_TABLE(sortByTitle, "sort a table by title,", 500);
IN_LARGE_TABLE(autoSizeAll, "fit the columns to rows", 50);
IN_LARGE_TABLE(moveRow, "move a row", 50);
IN_LARGE_TABLE(copyAll, "copy all rows", 500);
IN_LARGE_TABLE(pasteIntoColumn, "paste a value into a column", 250);
IN_LARGE_TABLE(clearAllAndUndo, "clear all rows and undo it,", 800);
IN_LARGE_TABLE(showAllColumns, "show all columns and hide them, rows", 200);

} // namespace
