/*
 * Creates the table's columns with their descriptions and answers questions about them.
 * setupColumns makes one description per row of the column table and puts the visible ones in the
 * table view. From then on d->columns owns the descriptions and, through them, the columns, while
 * the table view holds plain pointers. saveAndSyncColumnsConfiguration is to be called after
 * changes to the visible columns, and it keeps d->columns sorted by index. The queries read either
 * the descriptions or the table view, which decides whether their results come in description
 * order or display order.
 */
#include <algorithm>

#include "columns/ColumnTable.h"
#include "platform/SettingsStore.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

void VQTagLibTableView::setupColumns() {
    // The increment comes before the use, so the first row gets 2 and the second 3.
    int index = 1;
    for (const VQTagLibTableColumnRow& row : VQTagLibTableColumnRows()) {
        auto column = std::make_unique<VQTagLibTableColumn>(row);
        column->setTableView(d->tableView);
        d->columns.push_back(std::make_unique<VQTagLibTableColumnDescription>(
            std::move(column), row.is(VQTagLibTableColumnRow::Searchable),
            row.is(VQTagLibTableColumnRow::DefaultVisible), ++index, row.category));
    }
    // Sorted before anything is added, because the loop below adds the visible columns in the
    // order of d->columns.
    sortColumnDescriptors();

    d->rowNumberColumn = std::make_unique<VQTagLibTableColumn>(VQTagLibTableRowNumberColumn());
    d->tableView->changeColumnsTogether([this] {
        // Added first to take index 0. Other code counts on that: it starts at 1 for real columns
        // and treats positions above 0 as visible.
        d->tableView->addTableColumn(d->rowNumberColumn.get());
        for (const auto& description : d->columns)
            if (description->visible()) d->tableView->addTableColumn(description->column());
        // More than one column means that something besides the row numbers is shown. Otherwise
        // the title column is added, so the table does not start without content; its row must
        // exist, as the result is used without a test.
        if (d->tableView->numberOfColumns() > 1) return;
        d->tableView->addTableColumn(findColumnDescriptionWithIdentifier(u"title"_s)->column());
        saveAndSyncColumnsConfiguration();
    });
}

// Moves the owning pointers, not the descriptions, so pointers to descriptions stay valid while
// positions in d->columns do not.
void VQTagLibTableView::sortColumnDescriptors() {
    std::ranges::stable_sort(d->columns, {}, [](const auto& description) { return description->index(); });
}

// Must not be called from within a loop over d->columns, since the sort would change the list
// under it. Callers change all their columns first and then call this once.
void VQTagLibTableView::saveAndSyncColumnsConfiguration() {
    // Lives until the function returns and so spans all the saves.
    const SettingsStore::Batch batch;
    for (const auto& description : d->columns) description->save();
    sortColumnDescriptors();
}

// ---- Queries

const VQTagLibTableView::Descriptions& VQTagLibTableView::columnDescriptions() const {
    return d->columns;
}

// The result stays owned by d->columns. It is null for an unknown identifier, which callers have
// to test unless the identifier came from a description.
VQTagLibTableColumnDescription* VQTagLibTableView::findColumnDescriptionWithIdentifier(
    const QString& identifier) const {
    const auto found = std::find_if(d->columns.begin(), d->columns.end(), [&](const auto& description) {
        return description->column()->identifier() == identifier;
    });
    return found == d->columns.end() ? nullptr : found->get();
}

// Visible columns in the order of their descriptions.
QStringList VQTagLibTableView::identifiersOfVisibleColumnsPassingTest(
    const std::function<bool(const VQTagLibTableColumnDescription&)>& test) const {
    QStringList identifiers;
    for (const auto& description : d->columns)
        if (description->visible() && test(*description))
            identifiers.append(description->column()->identifier());
    return identifiers;
}

QStringList VQTagLibTableView::identifiersOfVisibleColumns() const {
    return identifiersOfVisibleColumnsPassingTest([](const auto&) { return true; });
}

QStringList VQTagLibTableView::identifiersOfVisibleSearchableColumns() const {
    return identifiersOfVisibleColumnsPassingTest(
        [](const auto& description) { return description.searchable(); });
}

QStringList VQTagLibTableView::identifiersOfVisibleEditableColumns() const {
    return identifiersOfVisibleColumnsPassingTest(
        [](const auto& description) { return !description.column()->readOnly; });
}

QStringList VQTagLibTableView::identifiersOfVisibleEditableSearchableColumns() const {
    return identifiersOfVisibleColumnsPassingTest(
        [](const auto& description) { return !description.column()->readOnly && description.searchable(); });
}

// In display order, with an empty identifier for each read-only column: a paste leaves those out.
QStringList VQTagLibTableView::identifiersOfVisibleEditableColumnsReadOnlyEmptyStartingWith(
    const QString& identifier) const {
    QStringList identifiers;
    // An identifier that is not in the table gives a negative index and thus an empty list.
    // Read-only columns keep their place: from column 3 of 6, with column 4 read-only, the result
    // is the identifier of 3, an empty string and the identifier of 5.
    const int first = d->tableView->columnWithIdentifier(identifier);
    for (int column = first; first >= 0 && column < d->tableView->numberOfColumns(); ++column) {
        const VQTagLibTableColumn* tableColumn = d->tableView->tableColumns()[column];
        identifiers.append(tableColumn->readOnly ? QString() : tableColumn->identifier());
    }
    return identifiers;
}

// The filter touches the identifiers alone. The rows are those of the whole selection, even when
// no identifier is left.
QStringList VQTagLibTableView::selectionIdentifiersAmong(const QStringList& identifiers, int& startRow,
                                                         int& endRow, bool allIfSingleSelection) const {
    QStringList selected =
        d->tableView->selectionIdentifiersWithStartRow(startRow, endRow, allIfSingleSelection);
    selected.removeIf([&](const QString& identifier) { return !identifiers.contains(identifier); });
    return selected;
}

const QStringList& VQTagLibTableView::audioPropertyColumnIdentifiers() {
    // Allocated once and deliberately kept, so the returned reference stays valid even while
    // static objects are destroyed at exit.
    static const auto* const identifiers = new QStringList{u"frequency"_s, u"bitrate"_s,     u"channels"_s,
                                                           u"duration"_s,  u"audioFormat"_s, u"audioCodec"_s};
    return *identifiers;
}

bool VQTagLibTableView::hasVisibleAudioPropertyColumns() const {
    const QStringList& identifiers = audioPropertyColumnIdentifiers();
    return std::any_of(identifiers.begin(), identifiers.end(), [this](const QString& identifier) {
        return hasVisibleColumnWithIdentifier(identifier);
    });
}

bool VQTagLibTableView::hasVisibleColumnWithIdentifier(const QString& identifier) const {
    // Index 0 is the row number column and a negative index means absent, so neither counts as
    // visible.
    return d->tableView->columnWithIdentifier(identifier) > 0;
}

// Asks the table view about each column at every call, so in a loop of removals the count already
// reflects those just made. removeTableColumnRegularSafe depends on this.
int VQTagLibTableView::numberOfVisibleSearchableColumns() const {
    return int(std::ranges::count_if(d->columns, [this](const auto& description) {
        return description->searchable() &&
               hasVisibleColumnWithIdentifier(description->column()->identifier());
    }));
}

QString VQTagLibTableView::titleOfColumnWithIndex(int column) const {
    const VQTagLibTableColumn* tableColumn = d->tableView->tableColumnAtIndexSafe(column);
    return tableColumn ? tableColumn->title : QString();
}

QString VQTagLibTableView::titlesOfColumnsSeparatedByComma(const QStringList& identifiers) const {
    QString titles;
    for (qsizetype i = 0; i < identifiers.size(); ++i) {
        const auto* description = findColumnDescriptionWithIdentifier(identifiers[i]);
        if (!description) continue;
        // The separator goes before a title and is chosen by its position in the list. Three known
        // columns give "A, B and C", two give "A and B", and a single one gets none.
        if (!titles.isEmpty()) titles += i == identifiers.size() - 1 ? " and "_L1 : ", "_L1;
        titles += description->column()->title;
    }
    return titles;
}

// The titles follow the current order of d->columns, not the order in the table view.
QString VQTagLibTableView::titlesOfColumnsSeparatedByCommaSupportingAutoComplete() const {
    QStringList identifiers;
    for (const auto& description : d->columns) {
        const VQTagLibTableColumnRow& row = description->column()->row;
        if (row.is(VQTagLibTableColumnRow::CompletesFromMenu) ||
            row.is(VQTagLibTableColumnRow::CompletesGenres))
            identifiers.append(description->column()->identifier());
    }
    return titlesOfColumnsSeparatedByComma(identifiers);
}
