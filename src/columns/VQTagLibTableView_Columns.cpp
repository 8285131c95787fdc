#include <algorithm>

#include "cells/VQTagLibTableCellViewText.h"
#include "columns/ColumnTable.h"
#include "matching/Genres.h"
#include "platform/SettingsStore.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

namespace {

QStringList genresStartingWith(const QString& typed) {
    QStringList names;
    for (const std::string_view name :
         typed.isEmpty() ? VQGenreAllNames() : VQGenreFindByPrefix(typed.toStdString()))
        names.append(QString::fromUtf8(name));
    return names;
}

std::unique_ptr<VQTagLibTableColumn> makeColumn(const VQTagLibTableColumnRow& row,
                                                VQTagLibRecordArrayController* data) {
    const QString identifier = QString::fromLatin1(row.identifier);
    std::unique_ptr<VQTagLibTableColumn> column;
    if (row.cellKind == VQTagLibTableColumn::CellKind::Artwork)
        column = std::make_unique<VQTagLibTableColumnArtwork>(identifier, data);
    else
        column = std::make_unique<VQTagLibTableColumnText>(identifier, row.cellKind, data);
    column->title = QString::fromLatin1(row.title);
    column->readOnly = row.flags & VQTagLibTableColumnRow::ReadOnly;
    column->minWidth = row.minWidth;
    column->maxWidth = row.maxWidth;
    column->setWidth(row.width);
    column->sortDescriptorPrototype = {QString::fromLatin1(row.sortKey), row.comparison, true};
    return column;
}

void setupText(VQTagLibTableColumnText& column, const VQTagLibTableColumnRow& row) {
    if (row.flags & VQTagLibTableColumnRow::AlignRight) column.textAlignment = Qt::AlignRight;
    if (row.flags & VQTagLibTableColumnRow::AlignCentre) column.textAlignment = Qt::AlignHCenter;
    column.textMultiline = row.flags & VQTagLibTableColumnRow::Multiline;
    column.contextMenuHasLoadTagsFromPathsItems = row.flags & VQTagLibTableColumnRow::LoadsTagsFromPaths;
    if (row.flags & VQTagLibTableColumnRow::CompletesFromMenu)
        column.setAutoCompletionBlock([](VQTagLibTableCellViewText& cellView, const QString& typed) {
            return cellView.accessoryButtonTitlesForAutoCompletion(typed);
        });
    if (row.flags & VQTagLibTableColumnRow::CompletesGenres)
        column.setAutoCompletionBlock([](VQTagLibTableCellViewText& cellView, const QString& typed) {
            return cellView.accessoryButtonTitlesForAutoCompletion(typed, genresStartingWith(typed));
        });

    const VQTagLibTableAccessoryRow* accessory = VQTagLibTableAccessoryRowFind(column.identifier());
    if (!accessory) return;
    // Some buttons open an editor that does not exist yet: there the value is edited in place.
    column.accessoryButtonEnabled = accessory->titles != VQTagLibTableAccessoryRow::Titles::None;
    column.accessoryButtonOnly = accessory->only;
    column.accessoryButtonTooltip = QString::fromLatin1(accessory->tooltip);
    column.accessoryButtonContextMenuItemTitle = QString::fromLatin1(accessory->contextMenuItem);
    column.accessoryButtonMenuDefaultTitles = VQTagLibTableAccessoryTitles(accessory->titles);
    column.accessoryButtonMenuItemEditListTitle = QString::fromLatin1(accessory->editListItem);
    column.accessoryButtonMenuIdentifier =
        *accessory->menuIdentifier ? QString::fromLatin1(accessory->menuIdentifier) : column.identifier();
}

} // namespace

std::unique_ptr<VQTagLibTableColumn> VQTagLibTableView::makeRowNumberColumn() {
    constexpr int width = 50;
    auto column = std::make_unique<VQTagLibTableColumnText>(u"num"_s, VQTagLibTableColumn::CellKind::Text,
                                                            d->recordController);
    column->readOnly = true;
    column->minWidth = column->maxWidth = width;
    column->setWidth(width);
    column->textAlignment = Qt::AlignRight;
    column->dataSourceBlock = [](VQTagLibTableCellView& cellView, const QString&, unsigned request) {
        return request & VQTagLibTableColumn::ShownText ? QVariant(QString::number(cellView.row() + 1))
                                                        : QVariant();
    };
    return column;
}

void VQTagLibTableView::setupColumns() {
    int index = 1;
    for (const VQTagLibTableColumnRow& row : VQTagLibTableColumnRows()) {
        auto column = makeColumn(row, d->recordController);
        column->setTableView(d->tableView);
        installBlocks(*column, row.flags);
        if (column->isText()) setupText(static_cast<VQTagLibTableColumnText&>(*column), row);
        d->columns.push_back(std::make_unique<VQTagLibTableColumnDescription>(
            std::move(column), row.flags & VQTagLibTableColumnRow::Searchable,
            row.flags & VQTagLibTableColumnRow::DefaultVisible, ++index, row.category));
    }
    sortColumnDescriptors();

    d->rowNumberColumn = makeRowNumberColumn();
    d->tableView->changeColumnsTogether([this] {
        d->tableView->addTableColumn(d->rowNumberColumn.get());
        for (const auto& description : d->columns)
            if (description->visible()) d->tableView->addTableColumn(description->column());
        if (d->tableView->numberOfColumns() > 1) return;
        d->tableView->addTableColumn(findColumnDescriptionWithIdentifier(u"title"_s)->column());
        saveAndSyncColumnsConfiguration();
    });
}

void VQTagLibTableView::installBlocks(VQTagLibTableColumn& column, unsigned flags) {
    column.messageBlock = [this](const lorimel::Report& about) { report(about); };
    if (!column.readOnly) {
        column.commitBlock = [this, flags](VQTagLibTableCellView& cellView, VQEditEnd reason) {
            if (reason == VQEditEnd::Return) {
                copyCommitedAtEditingValueToSelection_Regular(cellView);
                if (flags & VQTagLibTableColumnRow::SizesAfterCommit)
                    autoSizeColumnWithIdentifier(cellView.identifier(), 0);
            }
            d->recordController->announceNow();
        };
    }
    if (flags & VQTagLibTableColumnRow::TellsSelection) {
        column.dataSourceBlock = [this](VQTagLibTableCellView& cellView, const QString& key,
                                        unsigned request) -> QVariant {
            if (request & VQTagLibTableColumn::SelectedValues)
                return selectedValuesWithIdentifer(key.isEmpty() ? cellView.identifier() : key,
                                                   request & VQTagLibTableColumn::NonEmpty,
                                                   request & VQTagLibTableColumn::Unique);
            if (request & VQTagLibTableColumn::SelectedRows)
                return d->tableView->selectedEndRow() - d->tableView->selectedStartRow() + 1;
            return {};
        };
    }
    if (!column.isText()) return;
    static_cast<VQTagLibTableColumnText&>(column).customCommitBlock =
        [this](VQTagLibTableCellView& cellView, const QString& commitType, const QVariant& object) {
            commitToSelection(cellView, commitType, object);
        };
}

void VQTagLibTableView::sortColumnDescriptors() {
    std::ranges::stable_sort(d->columns, {}, [](const auto& description) { return description->index(); });
}

void VQTagLibTableView::saveAndSyncColumnsConfiguration() {
    const SettingsStore::Batch batch;
    for (const auto& description : d->columns) description->save();
    sortColumnDescriptors();
}

// ---- Queries

const VQTagLibTableView::Descriptions& VQTagLibTableView::columnDescriptions() const {
    return d->columns;
}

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
    const int first = d->tableView->columnWithIdentifier(identifier);
    for (int column = first; first >= 0 && column < d->tableView->numberOfColumns(); ++column) {
        const VQTagLibTableColumn* tableColumn = d->tableView->tableColumns()[column];
        identifiers.append(tableColumn->readOnly ? QString() : tableColumn->identifier());
    }
    return identifiers;
}

QStringList VQTagLibTableView::selectionIdentifiersAmong(const QStringList& identifiers, int& startRow,
                                                         int& endRow, bool allIfSingleSelection) const {
    QStringList selected =
        d->tableView->selectionIdentifiersWithStartRow(startRow, endRow, allIfSingleSelection);
    selected.removeIf([&](const QString& identifier) { return !identifiers.contains(identifier); });
    return selected;
}

const QStringList& VQTagLibTableView::audioPropertyColumnIdentifiers() {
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
    return d->tableView->columnWithIdentifier(identifier) > 0;
}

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
        if (!titles.isEmpty()) titles += i == identifiers.size() - 1 ? " and "_L1 : ", "_L1;
        titles += description->column()->title;
    }
    return titles;
}

QString VQTagLibTableView::titlesOfColumnsSeparatedByCommaSupportingAutoComplete() const {
    QStringList identifiers;
    for (const auto& description : d->columns) {
        const VQTagLibTableColumn* column = description->column();
        if (column->isText() && static_cast<const VQTagLibTableColumnText*>(column)->autoCompletionBlock())
            identifiers.append(column->identifier());
    }
    return titlesOfColumnsSeparatedByComma(identifiers);
}
