/*
 * Answers questions about the table's columns by filtering d->table->columns with a test of the
 * column type, and passes showing and sizing on to the code behind it. The lists carry column
 * identifiers, which callers hand back to get titles, to show columns or to narrow a selection.
 * Nothing is cached here, so an answer holds only until the shown columns change.
 */
#include "commands/Columns.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;
using Column = VQTagLibTableColumn;

QStringList VQTagLibTableView::identifiersOfVisibleColumns() const {
    return d->table->columns.shown();
}

QStringList VQTagLibTableView::identifiersOfVisibleSearchableColumns() const {
    return d->table->columns.shown(&Column::isSearchable);
}

QStringList VQTagLibTableView::identifiersOfVisibleEditableColumns() const {
    return d->table->columns.shown(&Column::isEditable);
}

QStringList VQTagLibTableView::identifiersOfVisibleEditableSearchableColumns() const {
    return d->table->columns.shown(&Column::isEditableText);
}

// In display order, with an empty identifier for each read-only column: a paste leaves those out.
QStringList VQTagLibTableView::identifiersOfVisibleEditableColumnsReadOnlyEmptyStartingWith(
    const QString& identifier) const {
    // The column of `identifier` comes first. Read-only columns keep their place as empty strings,
    // so entries still line up with displayed columns: with A, B (read-only), C, starting at B
    // gives "" and C.
    QStringList identifiers;
    for (const Column* column : d->table->columns.displayed().mid(d->table->columns.placeOf(identifier)))
        identifiers.append(column->readOnly ? QString() : column->identifier());
    return identifiers;
}

QStringList VQTagLibTableView::selectionIdentifiersAmong(const QStringList& identifiers, int& startRow,
                                                         int& endRow, bool allIfSingleSelection) const {
    QStringList selected =
        d->tableView->selectionIdentifiersWithStartRow(startRow, endRow, allIfSingleSelection);
    // Only columns are narrowed; the row range stays as the content view set it, even when no
    // column is left. The order is that of the selection, not of `identifiers`.
    selected.removeIf([&](const QString& identifier) { return !identifiers.contains(identifier); });
    return selected;
}

bool VQTagLibTableView::hasVisibleAudioPropertyColumns() const {
    return !d->table->columns.shown(&Column::showsSound).isEmpty();
}

QString VQTagLibTableView::titlesOfColumnsSeparatedByComma(const QStringList& identifiers) const {
    QStringList titles = VQTagLibTableColumnTitles(identifiers);
    // None gives an empty text and one stands alone, so takeLast below has something to take.
    // Three titles become "A, B and C".
    if (titles.size() < 2) return titles.join(QString());
    const QString last = titles.takeLast();
    return titles.join(", "_L1) + " and "_L1 + last;
}

QString VQTagLibTableView::titlesOfColumnsSeparatedByCommaSupportingAutoComplete() const {
    QStringList identifiers;
    for (const Column& column : Column::all())
        if (column.completes()) identifiers.append(column.identifier());
    return titlesOfColumnsSeparatedByComma(identifiers);
}

void VQTagLibTableView::showColumnsWithIdentifiers(const QStringList& identifiers, int toIndex) {
    d->table->columns.show(identifiers, toIndex);
}

void VQTagLibTableView::autoSizeColumn(const QString& identifier) {
    fitColumns(*d->table, {identifier}, lorimel::WidestValue);
}
