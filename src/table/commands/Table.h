#pragma once

#include <QTextLayout>
#include <functional>

#include "columns/ColumnSet.h"
#include "commands/Report.h"
#include "find/SongSearch.h"
#include "jobs/Job.h"
#include "records/VQTagLibRecordArrayController.h"
#include "selection/CellSelection.h"
#include "songs/Song.h"

class QWidget;

namespace lorimel {

// Some fields of some records, wherever their rows are by now.
struct Cells {
    Records records = {};
    QList<Field> fields = {}; // in the order of their columns
    int readOnlyColumns = 0;  // selected with them
};

class TableFinder;

// Of which a command may change the tags at once; more of them take a progress box.
constexpr int mostSongsAtOnce = 5'000;

using Change = std::function<void(Song& song, int index, VQProcessInterface& job)>;
using WhenChanged = std::function<void(const Changed& changed)>;

// The records of a window and what is selected of them, without a view: what commands work on.
class Table : public QObject {
    Q_OBJECT

  public:
    Table();

    VQTagLibRecordArrayController records;
    ColumnSet columns;

    // When rows and columns change, the same fields of the same records stay selected if they still stand
    // together, and else the current cell alone.
    const CellSelection& selection() const { return m_selection; }
    void select(const CellSelection& selection);
    void select(const CellRange& range, Cell current);
    // What commands work on: never a record that a filter hides.
    const Records& rows() const { return records.arrangedObjects(); }
    Records rows(int first, int last) const { return rows().mid(first, last - first + 1); }
    Cells cells() const; // the selected rows, and of the selected columns those that can be edited
    Columns selectedColumns() const;
    VQTagLibRecordPtr currentRecord() const { return records.objectAtIndexSafe(m_selection.current().row); }
    QWidget* page() const { return findPage ? findPage() : nullptr; } // where commands ask

    // Changes the songs of the cells, without those that cannot be edited, and reports "3 tags changed.";
    // with `done`, that reports instead. What is quick is done when this returns. Other work, and that of a
    // large table, goes on behind a progress box.
    void change(const QString& title, const Cells& cells, const Change& change, Work work = Work::Quick,
                WhenChanged done = {});
    // Gives the songs what their files hold, also those that could not be saved.
    void revert(const Records& songs, const Fields& fields, WhenChanged done);

    // What only a view knows, where there is one.
    std::function<QWidget*()> findPage;
    std::function<CellRange()> cellsOnScreen;
    std::function<int()> rowsForHeldKey; // by how many it moves them at once

    TableFinder* finder = nullptr; // with its bar, where there is a view
    // What the find bar highlights in the text of a cell.
    std::function<QList<QTextLayout::FormatRange>(const SearchedCell& cell, const QString& text)> findMatches;

  Q_SIGNALS:
    void report(const Report& report);
    void reportIsOld();  // the user goes on: any other may replace it
    void reportIsOver(); // there is nothing to tell any more

    void selectionChanged();                 // by the user or a command
    void commandBegins();                    // which ends an open edit
    void editWanted(bool byButton);          // of the current cell
    void cellsToSee(const CellRange& range); // the view scrolls there; -1: any will do
    void focusWanted();                      // the user goes on in the cells
    void allRowsWanted();                    // which ends a filter
    void matchesHaveChanged();               // those of `findMatches`

  private:
    void followRows(const RecordsChange& change);
    void followColumns(const Columns& before);
    void run(const QString& title, const Records& changed, const Change& change, Work work, WhenChanged done);

    CellSelection m_selection;
};

} // namespace lorimel
