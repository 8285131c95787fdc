/*
 * Shows, hides and arranges the columns of the table at the command of its menus. Columns are
 * described in d->columns whether shown or not, while d->tableView holds the shown ones, with the
 * row numbers at index 0; hence the many tests for positions above 0. Changes mostly run inside
 * performOperationAndRestoreSelection, then the configuration is saved and the change is
 * announced. Commands that need the audio properties first ask for them to be loaded, return, and
 * are run again by the completion. The search for empty columns works in slices on the main queue
 * and hands its result to a completion too.
 */
#include <QAction>
#include <QApplication>
#include <algorithm>

#include "appkit/Menus.h"
#include "core/Settings.h"
#include "core/UsageEvents.h"
#include "msgbox/ProgressBox.h"
#include "platform/MainQueue.h"
#include "platform/SettingsStore.h"
#include "table/core/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;
using Description = VQTagLibTableColumnDescription;

namespace {

// What the items of the column menus carry.
struct SenderInfo {
    // An index into d->columns for toggleColumn, but a position in the table for
    // columnIndexFromSender.
    int tag = 0;
    int number = 0; // a category, or the column on which the menu was opened
};

// A sender that is no menu item gives zeros, and so does the number of an item without data.
SenderInfo senderInfo(QObject* sender) {
    const auto* item = qobject_cast<QAction*>(sender);
    return item ? SenderInfo{VQNSMenuItemTag(item), item->data().toInt()} : SenderInfo();
}

} // namespace

// ---- Inserting and removing
// -----------------------------------------------------------------------------------

void VQTagLibTableView::insertColumn(Description& description, int toIndex) {
    // The column has to be in the table before it can be moved, so it is added first and then
    // looked up. A toIndex of 0 means no wish, as the row numbers stand there, and the
    // description's own index is taken instead.
    VQTagLibTableColumn* column = description.column();
    d->tableView->addTableColumn(column);
    const int from = d->tableView->columnWithIdentifier(column->identifier());
    d->tableView->moveColumn(from, d->tableView->adjustColumnIndex(toIndex ? toIndex : description.index()));
}

void VQTagLibTableView::removeInsertColumnWithDescription(Description& description, bool remove,
                                                          int toIndex) {
    performOperationAndRestoreSelection(
        [&] {
            if (remove)
                d->tableView->removeTableColumn(description.column());
            else
                insertColumn(description, toIndex);
        },
        VQTagLibTableContentView::ColumnsChange | VQTagLibTableContentView::DoNotScrollRow |
            VQTagLibTableContentView::DoNotScrollColumn);
    // Looked up again, because the column may stand elsewhere than at toIndex. The message about
    // hiding is left to toggleColumnAfter, which shows it while the column still has a position.
    const int position = d->tableView->columnWithIdentifier(description.column()->identifier());
    if (!remove && position > 0) {
        d->tableView->scrollColumnToVisibleSafe(position);
        showMessageAboutColumnVisibility(position, false);
    }
    saveAndSyncColumnsConfiguration();
    notifyContentChanged();
}

// The last column in which something can be found stays, and so does the last column at all.
bool VQTagLibTableView::removeTableColumnRegularSafe(Description& description) {
    // Two columns are the row numbers and one more. False also comes back for a column that is not
    // shown, so callers that report refusals must check visibility first.
    if (!d->tableView->tableColumns().contains(description.column()) || d->tableView->numberOfColumns() <= 2)
        return false;
    if (description.searchable() && numberOfVisibleSearchableColumns() == 1) return false;
    d->tableView->removeTableColumn(description.column());
    description.save();
    return true;
}

void VQTagLibTableView::showExactlyTheColumns(const std::function<bool(const Description&)>& test) {
    // First all that come, then all that go: the table never runs out of columns.
    for (const auto& description : d->columns)
        if (test(*description)) d->tableView->addTableColumn(description->column());
    for (const auto& description : d->columns)
        if (!test(*description)) d->tableView->removeTableColumn(description->column());
    // The positions are set after this save, which is why the callers save once more when they are
    // done.
    saveAndSyncColumnsConfiguration();
    setDefaultTableColumnPositions(test, 1);
}

// The columns that pass must be in the table and stand at startIndex or further right. They are
// then placed from left to right, and a later move does not disturb those already placed. With
// default indexes 7, 3 and 5 and a start at 4, the one with 3 goes to 4, the one with 5 to 5 and
// the one with 7 to 6.
void VQTagLibTableView::setDefaultTableColumnPositions(const std::function<bool(const Description&)>& test,
                                                       int startIndex) {
    std::vector<Description*> moved;
    for (const auto& description : d->columns)
        if (test(*description)) moved.push_back(description.get());
    std::stable_sort(moved.begin(), moved.end(),
                     [](const auto* a, const auto* b) { return a->indexDefault() < b->indexDefault(); });
    for (Description* description : moved) {
        VQTagLibTableColumn* column = description->column();
        d->tableView->moveColumn(d->tableView->columnWithIdentifier(column->identifier()), startIndex++);
        if (VQTableSettingAdjustColumnWidthsAtOpening()) autoSizeColumnToContent(*column, 0);
    }
}

void VQTagLibTableView::showColumnWithIdentifier(const QString& identifier, const QString& afterIdentifier) {
    Description* description = findColumnDescriptionWithIdentifier(identifier);
    if (!description || description->visible()) return;
    const int after = d->tableView->columnWithIdentifier(afterIdentifier);
    // Behind a neighbour at 5 the column goes to 6. If the neighbour is not shown, 0 lets
    // insertColumn take the description's own index.
    removeInsertColumnWithDescription(*description, false, after > 0 ? after + 1 : 0);
}

void VQTagLibTableView::showColumnsWithIdentifiers(const QStringList& identifiers, int toIndex) {
    bool hasChanged = false;
    // Walks the descriptions and not the identifiers, so unknown identifiers are passed over and
    // shown columns stay where they are.
    for (const auto& description : d->columns) {
        const QString& identifier = description->column()->identifier();
        if (!identifiers.contains(identifier) || hasVisibleColumnWithIdentifier(identifier)) continue;
        insertColumn(*description, toIndex);
        hasChanged = true;
    }
    if (hasChanged) saveAndSyncColumnsConfiguration();
}

// ---- Commands
// -------------------------------------------------------------------------------------------------

// The selected columns, or the column of a menu that was opened beside them.
bool VQTagLibTableView::columnIndexFromSender(QObject* sender, int& fromIndex, int& toIndex) const {
    // Both indexes are set even when the answer is false. With columns 2 to 4 selected, a menu
    // opened on column 3 means 2 to 4, and one opened on column 7 means 7 alone.
    fromIndex = d->tableView->selectedStartColumn();
    toIndex = d->tableView->selectedEndColumn();
    const int tag = senderInfo(sender).tag;
    if (d->tableView->isColumnIndexRegularValid(tag) && (tag < fromIndex || tag > toIndex))
        fromIndex = toIndex = tag;
    return d->tableView->isColumnIndexRegularValid(fromIndex) &&
           d->tableView->isColumnIndexRegularValid(toIndex);
}

void VQTagLibTableView::showAllColumns(QObject*) {
    VQUsageEventRecord("ae_lr_menu_view_column_show_all");
    showAllColumnsImpl();
}

// Kept apart from the command so that a second run after loading does not record the usage event
// again.
void VQTagLibTableView::showAllColumnsImpl() {
    // True means that the properties are still to be loaded and that the completion will do the
    // work, so nothing may be changed before this line.
    if (loadAudioPropertiesWithCompletionBlock([this] { showAllColumnsImpl(); })) return;
    d->tableView->deselectAllWithLeavingCurrentCell(this);
    performOperationAndRestoreSelection(
        [this] { showExactlyTheColumns([](const Description&) { return true; }); },
        VQTagLibTableContentView::DoNotScrollRow | VQTagLibTableContentView::DoNotScrollColumn);
    showMessageAboutShowAllColumns();
    saveAndSyncColumnsConfiguration();
    notifyContentChanged();
}

void VQTagLibTableView::showDefaultColumns(QObject*) {
    VQUsageEventRecord("ae_lr_menu_view_column_show_default");
    d->tableView->deselectAllWithLeavingCurrentCell(this);
    performOperationAndRestoreSelection(
        [this] {
            showExactlyTheColumns(
                [](const Description& description) { return description.defaultVisible(); });
        },
        VQTagLibTableContentView::DoNotScrollRow | VQTagLibTableContentView::DoNotScrollColumn);
    showMessageAboutShowDefaultColumns();
    saveAndSyncColumnsConfiguration();
    notifyContentChanged();
}

void VQTagLibTableView::showAllCategoryColumns(QObject* sender) {
    showCategory(senderInfo(sender).number);
}

void VQTagLibTableView::showCategory(unsigned category) {
    // The properties are asked for only when this category alone is meant. The category is copied
    // into the completion, as the sender may be gone by then.
    if (category == AudioPropertiesCategory &&
        loadAudioPropertiesWithCompletionBlock([this, category] { showCategory(category); }))
        return;
    // A column can belong to several categories, so one shared bit is enough.
    const auto isOfCategory = [category](const Description& description) {
        return description.category() & category;
    };
    performOperationAndRestoreSelection([&] { gatherColumns(isOfCategory); });

    // Position 0 is never counted, so 0 can stand for none found yet. Positions 7, 5 and 6 give
    // first 5 and last 7.
    int first = 0, last = 0;
    for (const auto& description : d->columns) {
        const int position = d->tableView->columnWithIdentifier(description->column()->identifier());
        if (!isOfCategory(*description) || position < 1) continue;
        first = first ? std::min(first, position) : position;
        last = std::max(last, position);
    }
    // A single column needs no order among its kind and is not selected. For several,
    // gatherColumns has left them side by side, so first to last holds no others, and this range
    // can be put in default order and selected over all rows.
    if (first < last) {
        setDefaultTableColumnPositions(isOfCategory, first);
        saveAndSyncColumnsConfiguration();
        d->tableView->setupSelectionSafe(0, d->tableView->numberOfRows() - 1, first, last,
                                         d->tableView->lastSelectedRowIndex(),
                                         d->tableView->lastSelectedColumnIndex());
        d->tableView->scrollColumnToVisibleSafeFromIndex(first, last);
    }
    const QString name = VQTagLibTableColumnCategoryName(category);
    showMessageAboutShowAllCategoryColumns(name);
    notifyContentChanged();
    VQUsageEventRecordWithSuffix("ae_lr_menu_view_column_cat", name.toStdString());
}

// Shows all columns that pass the test side by side: behind those that stand together already, or else at the
// right end of the table.
void VQTagLibTableView::gatherColumns(const std::function<bool(const Description&)>& test) {
    QList<int> positions;
    for (const auto& description : d->columns) {
        const int position = d->tableView->columnWithIdentifier(description->column()->identifier());
        if (test(*description) && position > 0) positions.append(position);
    }
    std::sort(positions.begin(), positions.end());
    // 0 if none of them is shown.
    int last = positions.value(positions.size() - 1, 0);
    // Positions 3, 4 and 5 span 5 - 3 + 1 = 3 places for three columns and stand together.
    // Positions 3, 4 and 7 span 5 places and are scattered.
    const bool isScattered = !positions.isEmpty() && last - positions.first() + 1 != positions.size();
    if (isScattered || positions.isEmpty()) {
        last = d->tableView->numberOfColumns() - 1;
        int target = last;
        // Fills the right end from the last place leftwards, so going backwards leaves the columns
        // in the order of d->columns. With ten columns the targets are 9, 8, 7 and so on. Each
        // position is read afresh, because every move shifts others.
        for (auto description = d->columns.rbegin(); description != d->columns.rend(); ++description) {
            const int position = d->tableView->columnWithIdentifier((*description)->column()->identifier());
            if (test(**description) && position > 0) d->tableView->moveColumn(position, target--);
        }
    }
    // New columns follow the last of the group one by one. The index is at least 1 here, so
    // insertColumn does not take it for no wish.
    for (const auto& description : d->columns)
        if (test(*description) && !hasVisibleColumnWithIdentifier(description->column()->identifier()))
            insertColumn(*description, ++last);
    saveAndSyncColumnsConfiguration();
}

void VQTagLibTableView::hideAllCategoryColumns(QObject* sender) {
    const unsigned category = senderInfo(sender).number;
    // Without a category the first pass below would match columns that have none.
    if (!category) return;
    QStringList refused;
    performOperationAndRestoreSelection(
        [&] {
            // Those of this category alone go first, so that one of several can stay as the last.
            for (const bool exactly : {true, false})
                for (const auto& description : d->columns) {
                    // A column with the bits 0x410 is left alone in the first pass for 0x10 and
                    // taken in the second. The second also meets again what the first could not
                    // remove.
                    const bool isMeant =
                        exactly ? description->category() == category : description->category() & category;
                    // Columns removed in the first pass must be skipped, or their second removal
                    // would fail and be listed as refused.
                    if (!isMeant || !hasVisibleColumnWithIdentifier(description->column()->identifier()))
                        continue;
                    // Only the second pass notes refusals, so that no title is listed twice.
                    if (!removeTableColumnRegularSafe(*description) && !exactly)
                        refused.append(description->column()->title);
                }
        },
        VQTagLibTableContentView::ColumnsChange | VQTagLibTableContentView::DoNotScrollRow |
            VQTagLibTableContentView::DoNotScrollColumn);
    const QString name = VQTagLibTableColumnCategoryName(category);
    if (refused.isEmpty())
        showMessageAboutHideAllCategoryColumns(name);
    else
        showMessageAboutHideColumn("Hide All: "_L1 + name, {}, refused);
    saveAndSyncColumnsConfiguration();
    notifyContentChanged();
}

// Also false for the row numbers and for positions outside the table. As one searchable column
// must stay, a column that is not searchable is never the last one.
bool VQTagLibTableView::canHideColumn(int column) const {
    const VQTagLibTableColumn* tableColumn = d->tableView->tableColumnAtIndexSafe(column);
    if (column < 1 || !tableColumn) return false;
    const Description* description = findColumnDescriptionWithIdentifier(tableColumn->identifier());
    return description && (!description->searchable() || numberOfVisibleSearchableColumns() > 1);
}

void VQTagLibTableView::hideColumn(QObject* sender) {
    int from, to;
    if (!columnIndexFromSender(sender, from, to)) return;
    QStringList hidden, notHidden;
    performOperationAndRestoreSelection(
        [&] {
            // From right to left, so that a removal does not shift the columns still to come: for
            // 3 to 5 it takes 5, then 4, then 3.
            for (int column = to; column >= from; --column) {
                const QString title = titleOfColumnWithIndex(column);
                if (title.isEmpty()) continue;
                // Asked anew for each column, since the count of searchable ones falls on the way.
                // If all of them are selected, the leftmost stays and is reported.
                if (!canHideColumn(column)) {
                    notHidden.append(title);
                    continue;
                }
                VQTagLibTableColumn* tableColumn = d->tableView->tableColumns()[column];
                d->tableView->removeTableColumn(tableColumn);
                findColumnDescriptionWithIdentifier(tableColumn->identifier())->save();
                hidden.append(title);
            }
        },
        VQTagLibTableContentView::ColumnsChange | VQTagLibTableContentView::DoNotScrollRow |
            VQTagLibTableContentView::DoNotScrollColumn);
    reportHiddenColumns(u"Hide Column"_s, hidden, notHidden);
}

void VQTagLibTableView::hideOtherColumns(QObject* sender) {
    int from, to;
    if (!columnIndexFromSender(sender, from, to)) return;
    // Held as pointers, because positions change while the others are removed.
    const QList<VQTagLibTableColumn*> kept = d->tableView->tableColumns().mid(from, to - from + 1);
    const QString title = u"Hide Other Columns"_s;
    // What is kept must include a searchable column. This is settled before anything is removed,
    // so a refused command leaves the table as it was.
    if (std::none_of(d->columns.begin(), d->columns.end(), [&](const auto& description) {
            return description->searchable() && kept.contains(description->column());
        })) {
        QApplication::beep();
        if (from == to) showMessageAboutHideColumn(title, {}, {});
        return;
    }
    QStringList hidden, notHidden;
    performOperationAndRestoreSelection(
        [&] {
            for (const auto& description : d->columns) {
                // Hidden columns are skipped here, as removing them would fail and list them as
                // not hidden.
                if (!description->visible() || kept.contains(description->column())) continue;
                const QString columnTitle = description->column()->title;
                (removeTableColumnRegularSafe(*description) ? hidden : notHidden).append(columnTitle);
            }
        },
        VQTagLibTableContentView::ColumnsChange | VQTagLibTableContentView::DoNotScrollRow |
            VQTagLibTableContentView::DoNotScrollColumn);
    reportHiddenColumns(title, hidden, notHidden);
}

void VQTagLibTableView::reportHiddenColumns(const QString& title, const QStringList& hidden,
                                            const QStringList& notHidden) {
    // Refusals are reported too, but only a real change is saved and announced.
    showMessageAboutHideColumn(title, hidden, notHidden);
    if (hidden.isEmpty()) return;
    saveAndSyncColumnsConfiguration();
    notifyContentChanged();
}

void VQTagLibTableView::toggleColumn(QObject* sender) {
    const SenderInfo info = senderInfo(sender);
    if (info.tag < 0 || info.tag >= int(d->columns.size())) return;
    // Only the identifier and the position are passed on. A negative position counts as 0, which
    // puts the column right behind the row numbers.
    toggleColumnAfter(d->columns[info.tag]->column()->identifier(), std::max(info.number, 0));
}

// The menu and its items are gone when the audio properties have been loaded: only values are kept.
void VQTagLibTableView::toggleColumnAfter(const QString& identifier, int column) {
    Description* description = findColumnDescriptionWithIdentifier(identifier);
    if (!description) return;
    const bool remove = description->visible();
    if (remove) {
        // The message needs the position, so it comes before the removal.
        showMessageAboutColumnVisibility(d->tableView->columnWithIdentifier(identifier), true);
    } else {
        if (audioPropertyColumnIdentifiers().contains(identifier) &&
            loadAudioPropertiesWithCompletionBlock([=, this] { toggleColumnAfter(identifier, column); }))
            return;
        if (VQTableSettingAdjustColumnWidthsAtOpening()) autoSizeColumnToContent(*description->column(), 0);
        VQUsageEventRecordWithSuffix("ae_lr_menu_view_column", identifier.toStdString());
    }
    // column + 1 is never 0, so the column lands beside the one on which the menu was opened and
    // not at its own index.
    removeInsertColumnWithDescription(*description, remove, column + 1);
}

// ---- Empty columns
// --------------------------------------------------------------------------------------------

namespace {

// A picture has no text and is asked for separately. A value that was emptied still counts while
// the record marks it as modified, so its column is not taken for an empty one.
bool hasValueOrChange(const VQTagLibRecord& record, const QString& identifier) {
    const bool hasValue =
        identifier == "image"_L1 ? record.hasImage() : !record.textForKey(identifier).isEmpty();
    return hasValue || record.isModified(identifier);
}

// A few milliseconds of the search at a time; the window lives on between them.
struct EmptyColumnSearch {
    // Turns null when the table is destroyed, which ends the search at its next slice.
    QPointer<VQTagLibTableView> table;
    VQTagLibTableView::Records records;
    QStringList identifiers, empty;
    std::function<void(const QStringList&)> completion;
    VQProgressBox box;
    qsizetype column = 0, row = 0;
};

// Goes down one column until it meets a value or the end of the records, then starts the next at
// row 0. A value in the third record settles a column after three tests, and only reaching the end
// makes it empty. Without records every column therefore counts as empty. The shared pointer in
// the posted call keeps the search alive between slices.
void searchOn(const std::shared_ptr<EmptyColumnSearch>& search) {
    if (!search->table) {
        VQProgressBoxClose(search->box);
        return;
    }
    constexpr int recordsAtOnce = 20'000;
    // Counts cells over all columns, so one slice may finish many short columns or stop in the
    // middle of a long one. Five columns of 300 records need at most 5 * 301 = 1505 tests and are
    // done in the first slice.
    for (int tests = 0; tests < recordsAtOnce && search->column < search->identifiers.size(); ++tests) {
        const QString& identifier = search->identifiers[search->column];
        const bool isAtEnd = search->row >= search->records.size();
        if (!isAtEnd && !hasValueOrChange(*search->records[search->row], identifier)) {
            ++search->row;
            continue;
        }
        if (isAtEnd) search->empty.append(identifier);
        ++search->column;
        search->row = 0;
        // Moves on by whole columns: 3 of 12 finished gives 0.25.
        VQProgressBoxSetProgress(search->box, double(search->column) / double(search->identifiers.size()));
    }
    if (search->column < search->identifiers.size()) {
        MainQueue::post([search] { searchOn(search); });
        return;
    }
    VQProgressBoxClose(search->box);
    // The completion changes the columns first, then the result is saved and announced here, so
    // completions need not do it. They may use the table, as it was found alive at the start of
    // this slice.
    search->completion(search->empty);
    search->table->saveAndSyncColumnsConfiguration();
    search->table->notifyContentChanged();
}

} // namespace

// The first slice runs at once, so for a small table the completion is called before this returns.
// processInvisible adds the hidden columns to the search.
void VQTagLibTableView::searchForEmptyColumns(const QString& title, bool processInvisible,
                                              std::function<void(const QStringList&)> completion) {
    auto search = std::make_shared<EmptyColumnSearch>();
    search->table = this;
    search->records = d->recordController->arrangedObjects();
    for (const auto& description : d->columns)
        if (processInvisible || description->visible())
            search->identifiers.append(description->column()->identifier());
    search->completion = std::move(completion);
    search->box = VQProgressBoxCreate();
    VQProgressBoxSetText(search->box, title);
    VQProgressBoxShowStopButton(search->box, false);
    VQProgressBoxShow(search->box, pageWindow());
    searchOn(search);
}

// With one searchable column left there would be nothing in it to hide, and without records all
// columns would seem empty.
bool VQTagLibTableView::canHideEmptyColumns() const {
    return d->recordController->arrangedCount() > 0 && numberOfVisibleSearchableColumns() > 1;
}

bool VQTagLibTableView::canShowNonEmptyColumns() const {
    return d->recordController->arrangedCount() > 0;
}

void VQTagLibTableView::hideEmptyColumns(QObject*) {
    VQUsageEventRecord("ae_lr_menu_view_column_hide_empty");
    searchForEmptyColumns(u"Searching for empty columns..."_s, false, [this](const QStringList& empty) {
        performOperationAndRestoreSelection(
            [&] {
                for (const auto& description : d->columns)
                    if (empty.contains(description->column()->identifier()))
                        removeTableColumnRegularSafe(*description);
            },
            VQTagLibTableContentView::DoNotScrollRow | VQTagLibTableContentView::DoNotScrollColumn);
        showMessageAboutHideEmptyColumns();
    });
}

void VQTagLibTableView::showNonEmptyColumns(QObject*) {
    VQUsageEventRecord("ae_lr_menu_view_column_show_nonempty");
    showNonEmptyColumnsImpl();
}

void VQTagLibTableView::showNonEmptyColumnsImpl() {
    // The hidden columns are searched too, so the audio properties have to be there before their
    // columns are judged.
    if (loadAudioPropertiesWithCompletionBlock([this] { showNonEmptyColumnsImpl(); })) return;
    searchForEmptyColumns(u"Searching for non-empty columns..."_s, true, [this](const QStringList& empty) {
        performOperationAndRestoreSelection([&] {
            // Columns with values come in before the empty ones go, so an empty searchable column
            // can leave once another has arrived. Empty columns that are hidden anyway are refused
            // by the removal, which changes nothing.
            for (const auto& description : d->columns)
                if (!empty.contains(description->column()->identifier()))
                    d->tableView->addTableColumn(description->column());
            for (const auto& description : d->columns)
                if (empty.contains(description->column()->identifier()))
                    removeTableColumnRegularSafe(*description);
        });
        showMessageAboutShowNonEmptyColumns();
    });
}
