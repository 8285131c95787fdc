/*
 * Translates row numbers, column positions and identifiers into the cells, columns and records
 * that the table's commands take, and turns their answers back into lists and strings. No state of
 * the view is kept here; it is read from the view's table at the time of the call. A changed
 * selection is built on a copy of the CellSelection and takes effect when that copy is handed to
 * the table's select. Saving, running an operation and selecting through setupSelectionSafe end
 * editing first. Prompts and saves hand their results to callbacks, and messages leave through the
 * table's report signal.
 */
#include "agreed/TableView.h"

#include <algorithm>

#include "commands/Cells.h"
#include "commands/Columns.h"
#include "commands/Reports.h"
#include "commands/Selecting.h"
#include "commands/TableFinder.h"
#include "platform/Receiver.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;

namespace lorimel {

using Column = VQTagLibTableColumn;

// ---- Its selection

int selectedStartRow(const VQTagLibTableView& view) {
    return view.table().selection().range().firstRow;
}

int selectedEndRow(const VQTagLibTableView& view) {
    return view.table().selection().range().lastRow;
}

int selectedStartColumn(const VQTagLibTableView& view) {
    return view.table().selection().range().firstColumn;
}

int selectedEndColumn(const VQTagLibTableView& view) {
    return view.table().selection().range().lastColumn;
}

QList<int> selectedCellRowIndexes(const VQTagLibTableView& view) {
    QList<int> rows;
    // Without a selection both bounds are -1: the start is raised to 0, which is already past the
    // end, and the list stays empty. Rows 2 to 4 give 2, 3, 4.
    for (int row = std::max(selectedStartRow(view), 0); row <= selectedEndRow(view); ++row) rows.append(row);
    return rows;
}

QStringList selectedColumnIdentifiers(const VQTagLibTableView& view) {
    return identifiersOf(view.table().selectedColumns());
}

QStringList selectedColumnIdentifiersBlankingReadOnly(const VQTagLibTableView& view) {
    QStringList identifiers;
    // A read-only column adds an empty string instead of being skipped, so that position n in the
    // list still belongs to the n-th selected column.
    for (const Column* column : view.table().selectedColumns())
        identifiers.append(column->isEditable() ? column->identifier() : QString());
    return identifiers;
}

bool isAllSelected(const VQTagLibTableView& view) {
    return view.table().selection().isAll();
}

QString lastSelectedColumnIdentifier(const VQTagLibTableView& view) {
    const Column* const column = lastSelectedColumn(view);
    // Without a column the answer is a null string, so callers can test it with isEmpty.
    return column ? column->identifier() : QString();
}

int lastSelectedColumnIndexSafe(const VQTagLibTableView& view) {
    return view.tableView()->adjustColumnIndexRegular(view.tableView()->lastSelectedColumnIndex());
}

void selectRowsFromIndex(VQTagLibTableView& view, int fromIndex, int toIndex) {
    // The range begins at column 1, leaving out column 0, and the cell at fromIndex in column 1
    // becomes the active one. With 5 columns the selection spans columns 1 to 4.
    setupSelectionSafe(view, fromIndex, toIndex, 1, view.tableView()->numberOfColumns() - 1, fromIndex, 1);
}

void selectAllColumnCellsFromIndex(VQTagLibTableView& view, int fromIndex, int toIndex) {
    // The current cell is handed back as the active one, so that selecting whole columns does not
    // name a new one, even if it lies outside of them. In a table without rows the end row comes
    // out as -1.
    const Cell current = view.table().selection().current();
    setupSelectionSafe(view, 0, view.tableView()->numberOfRows() - 1, fromIndex, toIndex, current.row,
                       current.column);
    view.tableView()->scrollColumnToVisibleSafeFromIndex(fromIndex, toIndex);
}

void deselectAllWithLeavingCurrentCell(VQTagLibTableView& view) {
    view.tableView()->endEditing();
    CellSelection selection = view.table().selection();
    selection.deselect();
    view.table().select(selection);
}

void shiftSelectionByRows(VQTagLibTableView& view, int rows, int columns, bool extendSelection,
                          bool moveLastSelectedCell) {
    // Must be read before the shift, which can move the current cell; this copy is what the steps
    // below restore.
    const Cell current = view.table().selection().current();
    view.tableView()->shiftSelectionByRows(rows, columns, extendSelection);
    if (moveLastSelectedCell) return;
    // Fetched anew, because the shift has changed the table's selection. The shifted range is kept
    // and joined with the earlier current cell. The view is then scrolled to that cell, since the
    // shift may have brought another one into sight.
    CellSelection selection = view.table().selection();
    selection.select(selection.range(), current);
    view.table().select(selection);
    view.tableView()->scrollColumnToVisibleSafe(current.column);
    view.tableView()->scrollRowToVisibleSafe(current.row);
}

// The table itself sees to it that the selection goes along.
void performOperationAndRestoreSelection(VQTagLibTableView& view, const std::function<void()>& operation,
                                         unsigned flags) {
    view.tableView()->endEditing();
    // A failure derived from std::exception is logged and goes no further, so the announcement and
    // the change of focus below still happen and callers do not learn of it. An operation that has
    // to report its failure must do so itself.
    try {
        operation();
    } catch (const std::exception& exception) {
        qWarning("A change of the table failed: %s", exception.what());
    }
    // Announces the changes before the table takes the keyboard, also after a failed operation,
    // which may have changed part of the records.
    view.recordController()->announceNow();
    if (!(flags & KeepFirstResponder)) view.tableView()->makeFirstResponder();
}

Records selectedObjects(const VQTagLibTableView& view) {
    return view.table().cells().records;
}

VQTagLibRecordPtr lastSelectedObject(const VQTagLibTableView& view) {
    return view.table().currentRecord();
}

// ---- Its columns

QStringList identifiersOfVisibleColumns(const VQTagLibTableView& view) {
    return identifiersOf(view.table().columns.shown());
}

QStringList identifiersOfVisibleSearchableColumns(const VQTagLibTableView& view) {
    return identifiersOf(view.table().columns.shown(&Column::isSearchable));
}

QStringList identifiersOfVisibleEditableColumns(const VQTagLibTableView& view) {
    return identifiersOf(view.table().columns.shown(&Column::isEditable));
}

QStringList identifiersOfVisibleEditableSearchableColumns(const VQTagLibTableView& view) {
    return identifiersOf(view.table().columns.shown(&Column::isEditableText));
}

QStringList selectionIdentifiersAmong(const VQTagLibTableView& view, const QStringList& identifiers,
                                      int& startRow, int& endRow, bool allIfSingleSelection) {
    return identifiersOf(
        selectedAmong(view.table(), columnsNamed(identifiers), startRow, endRow, allIfSingleSelection));
}

QString titlesOfColumnsSeparatedByComma(const QStringList& identifiers) {
    return listed(titlesOf(columnsNamed(identifiers)));
}

QString titlesOfColumnsSeparatedByCommaSupportingAutoComplete() {
    return listed(titlesOf(columnsPassing(&Column::completes)));
}

void showColumnsWithIdentifiers(VQTagLibTableView& view, const QStringList& identifiers, int toIndex) {
    view.table().columns.show(columnsNamed(identifiers), toIndex);
}

void autoSizeColumn(VQTagLibTableView& view, const QString& identifier) {
    fitColumns(view.table(), columnsNamed({identifier}), WidestValue);
}

// ---- Its files

void loadFiles(VQTagLibTableView& view, const std::vector<std::string>& paths) {
    openFiles(view.table(), paths);
}

void saveObjects(VQTagLibTableView& view, const Records& records, bool notify, const WhenSaved& completion) {
    // Ends editing before the save begins, so that no cell is still being edited while the records
    // are written.
    view.tableView()->endEditing();
    saveEdits(view.table(), records, notify ? Tell::Always : Tell::Failures, completion);
}

// ---- What it tells, asks and does

void postMessageWithTitle(VQTagLibTableView& view, const QString& title, const QString& shortMessage,
                          const QString& message, int priority, unsigned flags) {
    // The short message is lowered unless the caller asks to keep its case, as for a text that
    // begins with a name. The title and the long message pass unchanged.
    const QString summary = flags & KeepShortMessageCase ? shortMessage : lowered(shortMessage);
    Q_EMIT view.table().report(
        {.title = title, .summary = summary, .message = message, .priority = priority, .isAnswer = false});
}

void browseForFilesWithWindow(QWidget* window, const ChosenFiles& completion) {
    chooseFiles(window, window, completion);
}

void browseForFileWithPrompt(QWidget* window, const ChoosingTexts& texts, const ChosenFiles& completion) {
    chooseFile(window, texts, window, completion);
}

void browseForFolderWithPrompt(QWidget* window, const ChoosingTexts& texts,
                               const std::function<void(const std::string&)>& completion) {
    chooseFolder(window, texts, window, completion);
}

void performWithSelectionPrompt(VQTagLibTableView& view, const QString& title, unsigned flags,
                                const ReportedOperation& operation) {
    Table& table = view.table();
    // Handed to the operation, which calls it with the number of changed values once it is done;
    // without that call nothing is reported. NoReport silences the report, but the operation still
    // gets a callback that it can call. The title and flags are copied, since this may run after
    // the function has returned.
    const auto done = heardBy(&table, [&table, title, flags](int changed) {
        if (!(flags & NoReport)) Q_EMIT table.report(aboutChangedTags(title, changed, true));
    });
    // The same flags go to the prompt, so the bit of NoReport must stay distinct from those of
    // PromptFlags. The operation and done are captured by value, which keeps them alive until the
    // prompt is answered.
    runWithSelectionPrompt(table, title, flags,
                           [operation, done](const Columns& columns, int firstRow, int lastRow) {
                               operation(columns, firstRow, lastRow, done);
                           });
}

void commitToSelection(VQTagLibTableView& view, const QString& identifier, const QString& commitType,
                       const QVariant& object) {
    Table& table = view.table();
    const std::optional<Field> field = Field::named(identifier);
    // An identifier that names no field ends the call before anything is changed.
    if (!field) return;
    // The work covers one field in the selected records, whichever columns are selected.
    const Cells cells{.records = table.cells().records, .fields = {*field}};
    // What object must hold depends on commitType: a string for "loadTagsFromPaths", an unsigned
    // number for "composeFileName", a map for "generateTrackNumbers". For the first two this
    // conversion gives an empty map that goes unused. A key missing from the map reads as 0 or
    // false. An unknown commitType matches none of the tests below and changes nothing.
    const QVariantMap numbering = object.toMap();
    if (commitType == "loadTagsFromPaths"_L1) loadPathPart(table, cells, object.toString());
    if (commitType == "composeFileName"_L1) composeFileNames(table, cells, object.toUInt());
    if (commitType == "generateTrackNumbers"_L1)
        numberTracks(table, cells,
                     {.start = numbering.value(u"StartTrackNumber"_s).toInt(),
                      .total = numbering.value(u"TracksTotal"_s).toInt(),
                      .isShuffled = numbering.value(u"Randomize"_s).toBool()});
}

void performTextFinderAction(VQTagLibTableView& view, int code) {
    using Finder = TableFinder;
    static const QMap<int, Finder::Action> actions = {
        {1, Finder::ShowFind},       {2, Finder::FindNext},       {3, Finder::FindPrevious},
        {5, Finder::ReplaceAndFind}, {6, Finder::ReplaceAndFind}, {7, Finder::UseSelection},
        {11, Finder::Hide},          {12, Finder::ShowReplace},   {13, Finder::ShowFind}};
    // A code that is not in the map, such as 4, becomes ReplaceAll. A menu item with another
    // action therefore needs its own entry above.
    view.table().finder->performTextFinderAction(actions.value(code, Finder::ReplaceAll));
}

void setTextFinderFilter(VQTagLibTableView& view, bool on) {
    view.table().finder->setFilter(on);
}

} // namespace lorimel
