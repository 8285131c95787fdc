/*
 * Finds, replaces, filters and counts matches in one table. Calls from the find bar and the menu
 * lead to an action or to a new query for `m_finder`, which is made on demand and given up by
 * `hide`. Steps from match to match and replacements wait in `whenReady` until the query has
 * settled, and only then work out which cells to search. Counting runs beside this: at once when
 * the result or the columns change, after a short delay when the selection does.
 */
#include "commands/TableFinder.h"

#include <QInputMethod>
#include <memory>

#include "appinfo/UsageEvents.h"
#include "commands/Selecting.h"
#include "platform/MainQueue.h"
#include "windows/HeldKeys.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int msUntilRecount = 100;
// `cancel`, `after` and `isWaiting` must all use this name to mean the same waiting count.
const QString recount = u"recount"_s;

} // namespace

TableFinder::TableFinder(Table& table, FindBar& bar) : QObject(&table), m_table(table), m_bar(bar) {
    bar.setDelegate(*this);
    table.findMatches = [this](const SearchedCell& cell, const QString& text) {
        return m_finder ? m_finder->highlights(text, cell) : QList<QTextLayout::FormatRange>();
    };
    connect(&table, &Table::selectionChanged, this, &TableFinder::selectionHasChanged);
    connect(&table.columns, &ColumnSet::changed, this, &TableFinder::resultHasChanged);
    connect(&table, &Table::allRowsWanted, this, [this] { setFilter(false); });
}

VQTagLibRecordTextFinder& TableFinder::finder() {
    if (m_finder) return *m_finder;
    m_finder = new VQTagLibRecordTextFinder(m_table.records);
    m_finder->setParent(this);
    connect(m_finder, &VQTagLibRecordTextFinder::counted, this, &TableFinder::showCount);
    connect(m_finder, &VQTagLibRecordTextFinder::resultHasChanged, this, &TableFinder::resultHasChanged);
    return *m_finder;
}

// ---- Which cells

Columns TableFinder::searchedColumns(bool toReplace) const {
    return m_table.columns.shown(toReplace ? &VQTagLibTableColumn::isEditableText
                                           : &VQTagLibTableColumn::isSearchable);
}

SearchedCells TableFinder::searchedCells(const Columns& columns) const {
    SearchedCells cells;
    cells.columns = selectedAmong(m_table, columns, cells.firstRow, cells.lastRow, true);
    return cells;
}

// `columns` must not be empty, which the callers test first. When the current column isn't among
// them, the search starts in the first of them, in the same row.
SearchedCell TableFinder::startCell(const Columns& columns) const {
    const Cell current = m_table.selection().current();
    const VQTagLibTableColumn* const column = m_table.columns.at(current.column);
    return {current.row, columns.contains(column) ? column : columns.first()};
}

FindScope TableFinder::scope() const {
    return m_table.selection().isEmpty() || m_table.selection().isSingle() ? FindScope::Table
                                                                           : FindScope::Selection;
}

// ---- The bar

void TableFinder::performTextFinderAction(Action action) {
    // Must be read before `commandBegins`, which ends an open edit and with it the selected text.
    const QString editedText = QInputMethod::queryFocusObject(Qt::ImCurrentSelection, {}).toString();
    Q_EMIT m_table.commandBegins();
    if ((action == ReplaceAndFind || action == ReplaceAll) && !m_bar.showsReplaceInterface())
        return askForReplacement();
    switch (action) {
        case ShowFind:
            return showBar(false);
        case ShowReplace:
            return showBar(true);
        case Hide:
            return hide();
        case FindNext:
            return findNext();
        case FindPrevious:
            return findPrevious();
        case ReplaceAndFind:
            return replaceNext();
        case ReplaceAll:
            return replaceAll();
        case UseSelection:
            return useTextForFind(editedText);
    }
}

void TableFinder::showBar(bool forReplacing) {
    VQUsageEventRecord(forReplacing ? "ae_lr_menu_find_replace" : "ae_lr_menu_edit_find");
    forReplacing ? m_bar.showReplaceInterface() : m_bar.showFindInterface();
    m_bar.makeFirstResponder();
    prepare();
    Q_EMIT m_table.report(aboutFindBar(forReplacing));
}

// Without its field nobody has said what the texts are to become.
void TableFinder::askForReplacement() {
    showBar(true);
    // `showBar` has already put the focus in the bar. It moves on to the last control only when
    // there is a text to find.
    if (!finder().query().isEmpty()) m_bar.makeFirstResponderLastControl();
}

void TableFinder::hide() {
    if (!m_finder) return;
    m_bar.hideTextFinderPanel();
    // Has to come before the pointer is cleared, because `setQuery` calls `finder()`, which would
    // make a new one. `deleteLater` keeps the object alive until control is back in the event
    // loop, while the cleared pointer already tells the other methods that there is none.
    setQuery({});
    m_finder->deleteLater();
    m_finder = nullptr;
    Q_EMIT m_table.focusWanted();
    Q_EMIT m_table.reportIsOver();
}

void TableFinder::topBarTextFinderOnReplaceCheckbox(bool isOn) {
    performTextFinderAction(isOn ? ShowReplace : ShowFind);
}

void TableFinder::topBarTextFinderOnTyping() {
    Q_EMIT m_table.reportIsOld();
    prepare();
}

// The typed text counts first, so that no key reaches a song that it hides.
void TableFinder::topBarTextFinderOnMovingFocusOut() {
    // The shared pointer keeps the `HeldKeys` alive until the last copy of the callback is gone,
    // so through the wait and the change of focus.
    whenReady([this, keys = std::make_shared<HeldKeys>(m_table.page())](VQTagLibRecordTextFinder&) {
        Q_EMIT m_table.focusWanted();
    });
}

void TableFinder::topBarTextFinderOnLeftField() {
    // The callback does nothing itself; it only owns the `HeldKeys` while the query settles.
    // Without a finder there is nothing to wait for.
    if (m_finder)
        whenReady([keys = std::make_shared<HeldKeys>(m_table.page())](VQTagLibRecordTextFinder&) {});
}

void TableFinder::topBarTextFinderOnFindText(const QString& text, QWidget* sender) {
    if (sender && text.isEmpty()) Q_EMIT m_table.report(aboutClearedText());
    if (finder().query() != text) setQuery(text);
}

void TableFinder::topBarTextFinderOnReplaceText(const QString& text, QWidget* sender) {
    if (sender && text.isEmpty()) Q_EMIT m_table.report(aboutClearedText());
    finder().setReplaceText(text);
}

void TableFinder::topBarTextFinderOnOptions(const VQTextFinderOptions& options,
                                            const VQTextFinderOptions& oldOptions) {
    if (options.filterEnabled != oldOptions.filterEnabled)
        Q_EMIT m_table.report(options.filterEnabled ? aboutFilterOn() : aboutFilterOff());
    // The text is the same, but `setQuery` reads the options from the bar, so passing it again
    // applies the new ones. A test for an equal text, as in `topBarTextFinderOnFindText`, would
    // keep them from taking effect.
    setQuery(finder().query());
}

void TableFinder::setQuery(const QString& text) {
    finder().setQuery(text, m_bar.options(), searchedColumns());
}

void TableFinder::useTextForFind(const QString& editedText) {
    VQUsageEventRecord("ae_lr_menu_find_use_selection");
    const Cell current = m_table.selection().current();
    // Text selected in an open edit goes first, otherwise the whole text of the current cell is
    // used. If both are empty, the earlier query stays and only the report is made.
    QString text = editedText;
    const VQTagLibRecordPtr record = m_table.records.objectAtIndexSafe(current.row);
    if (record && text.isEmpty()) text = m_table.columns.at(current.column)->textOf(record->song());
    if (!text.isEmpty()) {
        if (!isVisible()) m_bar.showInterface();
        m_bar.setFindText(text);
        setQuery(text);
    }
    Q_EMIT m_table.report(aboutSelectionForFind(text));
}

// ---- The filter

void TableFinder::setFilter(bool isOn) {
    if (!m_finder) return;
    // The bar needs the new state first, since `setQuery` takes the filter from its options.
    m_bar.setFilter(isOn);
    setQuery(m_finder->query());
}

// ---- From match to match

void TableFinder::whenReady(std::function<void(VQTagLibRecordTextFinder&)> call) {
    // Texts that the bar still holds back are handed over before the wait begins, so that the
    // finder settles on the latest query.
    m_bar.reportWaitingTexts();
    m_table.records.announceNow();
    finder().whenSettled([this, call = std::move(call)] {
        // The finder may have been given up by `hide` during the wait.
        if (m_finder) call(*m_finder);
    });
}

void TableFinder::findNext() {
    if (!isVisible()) showFindInterfaceQuietly();
    whenReady([this](VQTagLibRecordTextFinder& finder) {
        // Worked out inside the callback, because the rows and the selection may have changed
        // while the query settled.
        const SearchedCells cells = searchedCells(searchedColumns());
        if (cells.columns.isEmpty()) return;
        const bool isFound = finder.findNext(startCell(cells.columns), cells);
        Q_EMIT m_table.report(aboutFound(finder.query(), isFound, true, scope()));
        showFoundCell();
    });
}

void TableFinder::findPrevious() {
    if (!m_finder) return;
    whenReady([this](VQTagLibRecordTextFinder& finder) {
        const SearchedCells cells = searchedCells(searchedColumns());
        if (cells.columns.isEmpty()) return;
        const bool isFound = finder.findPrevious(startCell(cells.columns), cells);
        Q_EMIT m_table.report(aboutFound(finder.query(), isFound, false, scope()));
        showFoundCell();
    });
}

void TableFinder::replaceNext() {
    if (!m_finder) return;
    whenReady([this](VQTagLibRecordTextFinder& finder) {
        const SearchedCells cells = searchedCells(searchedColumns(true));
        // None of the cells in question has editable text, so this only goes on to the next match.
        if (cells.columns.isEmpty()) return findNext();
        const bool isReplaced = finder.replaceNext(startCell(cells.columns), cells);
        Q_EMIT m_table.report(
            aboutReplaced(finder.query(), isReplaced, finder.foundCell().has_value(), scope()));
        // The cell is selected before the announcement, as its row counts in the rows as they
        // stood during the search.
        showFoundCell();
        m_table.records.announceNow();
    });
}

void TableFinder::replaceAll() {
    if (!m_finder) return;
    whenReady([this](VQTagLibRecordTextFinder& finder) {
        const SearchedCells searched = searchedCells(searchedColumns(true));
        if (searched.columns.isEmpty()) return findNext();
        finder.forgetFoundCell();
        const QString title = u"Replace All"_s;
        // The callback gets its own fields, matcher and text, because in a large table the change
        // goes on behind a progress box after this returns. Each field is set without asking
        // whether it matches; a text that comes out the same isn't counted as changed.
        m_table.change(
            title, {.records = m_table.rows(searched.firstRow, searched.lastRow)},
            [fields = fieldsOf(searched.columns), matcher = finder.matcher(), text = finder.replaceText()](
                Song& song, int, VQProcessInterface&) {
                for (const Field field : fields) song.set(field, matcher.replaced(song.text(field), text));
            },
            Work::Quick,
            [this, title](const Changed& changed) {
                Q_EMIT m_table.report(aboutChangedTags(title, changed, true));
            });
    });
}

void TableFinder::showFoundCell() {
    if (m_finder->foundCell()) {
        const int row = m_finder->foundCell()->row,
                  column = m_table.columns.placeOf(*m_finder->foundCell()->column);
        CellSelection selection = m_table.selection();
        selection.select({row, column}, CellSelection::Within);
        m_table.select(selection);
        // A cell names its row first, a range its column: row 4, column 2 is {4, 2} above and {2,
        // 4, 2, 4} here.
        Q_EMIT m_table.cellsToSee({column, row, column, row});
    }
    Q_EMIT m_table.matchesHaveChanged();
}

// ---- How many there are

void TableFinder::resultHasChanged() {
    countMatches();
    // Forgets the size, so that the next change of the selection counts again even if the table is
    // as large as before.
    m_countedSize = {};
    Q_EMIT m_table.matchesHaveChanged();
}

void TableFinder::countMatches() {
    // This count replaces one that is still waiting.
    MainQueue::cancel(this, recount);
    if (!m_finder || m_finder->query().isEmpty()) {
        if (m_bar.textFinderPanelVisible()) m_bar.showMatches({}, false);
        return;
    }
    const Columns columns = searchedColumns();
    // The number arrives later through `counted`, in `showCount`.
    m_finder->count(columns, searchedCells(columns));
}

void TableFinder::showCount(int matches, bool areEditable) {
    m_bar.showMatches(QString::number(matches), areEditable);
    if (MainQueue::isWaiting(this, recount)) return; // others are selected by now
    Q_EMIT m_table.report(aboutMatches(m_finder->query(), matches, scope()));
}

// With one selected cell the whole table counts, wherever that cell is.
void TableFinder::selectionHasChanged() {
    if (!m_finder) return;
    const std::pair size = {m_table.records.arrangedCount(), m_table.columns.count()};
    // With 200 rows and 12 columns, selecting one cell stores {200, 12} and starts a count. Moving
    // to another single cell finds the same size and returns, leaving a waiting count in place.
    // Selecting several cells stores {0, 0}, so going back to one cell counts anew.
    const std::pair counted =
        std::exchange(m_countedSize, scope() == FindScope::Table ? size : std::pair(0, 0));
    if (scope() == FindScope::Table && counted == size) return;
    // Each change starts the 100 ms again, so a selection that grows quickly is counted once, when
    // it comes to rest.
    MainQueue::cancel(this, recount);
    MainQueue::after(this, recount, msUntilRecount, [this] { countMatches(); });
}

} // namespace lorimel
