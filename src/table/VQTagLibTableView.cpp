#include <QKeyEvent>
#include <QMenu>
#include <QVBoxLayout>

#include "commands/Selecting.h"
#include "platform/MainQueue.h"
#include "table/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

VQTagLibTableView::VQTagLibTableView(QWidget* parent) : QWidget(parent), d(std::make_unique<Private>()) {
    d->table = new lorimel::Table(this);
    d->recordController = &d->table->records;
    d->tableView = new VQTagLibTableContentView(*d->table, this);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(d->tableView);
    setFocusProxy(d->tableView);
    setAcceptDrops(true);
    d->tableView->setAcceptDrops(false); // a drop is for the whole table

    setupColumns();
    setupContentViewBlocks();
    connect(d->recordController, &VQTagLibRecordArrayController::changed, this,
            &VQTagLibTableView::recordsHaveChanged);
    connect(d->table, &lorimel::Table::report, this, &VQTagLibTableView::showReport);
    connect(d->table, &lorimel::Table::columnMayFit, this,
            [this](const QString& column) { autoSizeColumnWithIdentifier(column, 0); });
    connect(d->table, &lorimel::Table::columnWanted, this, &VQTagLibTableView::showColumnWithIdentifier);
}

VQTagLibTableView::~VQTagLibTableView() {
    cleanup();
}

void VQTagLibTableView::cleanup() {
    if (MainQueue::isWaiting(this, u"saveColumns"_s)) saveAndSyncColumnsConfiguration();
    MainQueue::cancelAll(this);
    d->recordController->disconnect();
    d->table->disconnect();
    d->tableView->cleanup();
    d->recordController->cleanup();
}

VQTagLibTableContentView* VQTagLibTableView::tableView() const {
    return d->tableView;
}

VQTagLibRecordArrayController* VQTagLibTableView::recordController() const {
    return d->recordController;
}

lorimel::Table& VQTagLibTableView::table() const {
    return *d->table;
}

QWidget* VQTagLibTableView::pageWindow() const {
    return d->table->page();
}

lorimel::Cells VQTagLibTableView::selectedCells() const {
    lorimel::Cells cells{.records = selectedObjects()};
    for (const QString& identifier : d->tableView->selectedColumnIdentifiersBlankingReadOnly()) {
        if (const auto field = lorimel::Field::named(identifier))
            cells.fields.append(*field);
        else
            ++cells.readOnlyColumns;
    }
    return cells;
}

void VQTagLibTableView::setupContentViewBlocks() {
    VQTagLibTableContentView* view = d->tableView;
    d->table->selectedCells = [this] { return selectedCells(); };
    d->table->shownColumns = [view] { return QStringList(u"num"_s) + view->columnIdentifiers(); };
    d->table->shownSelection = [view] {
        const auto [firstColumn, firstRow, lastColumn, lastRow] = view->selectedRange();
        lorimel::CellSelection selection;
        selection.setSize(view->numberOfRows(), view->numberOfColumns());
        if (view->lastSelectedRowIndex() >= 0)
            selection.select({view->lastSelectedRowIndex(), view->lastSelectedColumnIndex()});
        if (view->selectedRange().isValid())
            selection.select({firstColumn, firstRow, lastColumn, lastRow}, selection.current());
        return selection;
    };
    d->table->showSelection = [view](const lorimel::CellSelection& selection) {
        const auto [firstColumn, firstRow, lastColumn, lastRow] = selection.range();
        view->setupSelectionSafe(firstRow, lastRow, firstColumn, lastColumn, selection.current().row,
                                 selection.current().column);
    };
    connect(d->table, &lorimel::Table::cellsToSee, view, [view](const lorimel::CellRange& range) {
        view->scrollRowToVisibleSafe(range.firstRow);
        if (range.firstColumn > 0)
            view->scrollColumnToVisibleSafeFromIndex(range.firstColumn, range.lastColumn);
    });
    const auto isSelected = [view](int column) {
        return column >= view->selectedStartColumn() && column <= view->selectedEndColumn();
    };
    view->keyHandlerBlock = [this](QKeyEvent* event) { return keyHandlerBlockImpl(event); };
    view->mouseDownBlock = [this] { Q_EMIT d->table->reportIsOld(); };
    view->selectionChangedBlock = [this] { Q_EMIT commandsMayHaveChanged(); };
    view->deleteBlock = [this] { deleteSelectedContent(this); };
    view->cornerClickBlock = [this] {
        if (d->table->selection().isAll())
            lorimel::deselectAll(*d->table);
        else
            runCommand(u"selectAll"_s, nullptr);
    };
    view->headerClickBlock = [this, view, isSelected](int column) {
        autoSizeColumnFromIndex(isSelected(column) ? view->selectedStartColumn() : column,
                                isSelected(column) ? view->selectedEndColumn() : column, true, 0);
    };
    view->sortDescriptorsChangedBlock = [this, view](const QList<VQTagLibSortDescriptor>& descriptors) {
        view->endEditing(); // its value has a say in the order
        d->recordController->setSortDescriptors(descriptors);
        view->makeFirstResponder();
    };
    view->columnResizedBlock = [this, view, isSelected](int column) {
        if (isSelected(column)) applyWidthToSelectedColumns(view->tableColumns()[column]->width());
        // One write when the border comes to rest, not one for each step of the mouse.
        MainQueue::cancel(this, u"saveColumns"_s);
        MainQueue::after(this, u"saveColumns"_s, 300, [this] { saveAndSyncColumnsConfiguration(); });
    };
    view->columnMovedBlock = [this, view, isSelected](int fromIndex, int toIndex) {
        if (isSelected(fromIndex) || isSelected(toIndex)) view->syncSelectionWithLastSelectedCellAndUpdate();
        saveAndSyncColumnsConfiguration();
    };
    view->contextMenuBlock = [this](const QPoint& position, int row, int column, bool inHeader) {
        QMenu* menu = inHeader ? menuForColumnHeaderWithIndex(column) : cellContextMenuForColumn(column, row);
        if (!menu) return;
        menu->setAttribute(Qt::WA_DeleteOnClose);
        menu->popup(position);
    };
}

void VQTagLibTableView::recordsHaveChanged() {
    dragDropViewUpdateAppearanceAnimated(true);
    Q_EMIT commandsMayHaveChanged();
}

void VQTagLibTableView::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    if (d->dropZone) d->dropZone->widget()->setGeometry(rect());
}

// ---- Keys that reach beyond the cells

bool VQTagLibTableView::keyHandlerBlockImpl(QKeyEvent* event) {
    const Qt::KeyboardModifiers modifiers = event->modifiers() & ~Qt::KeypadModifier;
    const bool command = modifiers & Qt::ControlModifier, control = modifiers & Qt::MetaModifier,
               option = modifiers & Qt::AltModifier, shift = modifiers & Qt::ShiftModifier;
    if (!modifiers) Q_EMIT d->table->reportIsOld();

    switch (event->key()) {
        case Qt::Key_A:
            if (!command || !shift) return false;
            lorimel::deselectAll(*d->table);
            return true;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (d->recordController->unarrangedCount() > 0) return false;
            MainQueue::after(this, u"load"_s, 10, [this] { load(this); });
            return true;
        case Qt::Key_Left:
            if (!command) return false;
            control ? autoFitAllColumns(nullptr) : autoFitActiveColumn(nullptr);
            return true;
        case Qt::Key_Right:
            if (!command) return false;
            control ? autoSizeAllColumns(nullptr) : autoSizeColumn(nullptr);
            return true;
        case Qt::Key_Down:
            if (!option && !(command && control)) return false;
            option ? moveRowDown(nullptr) : hideColumn(nullptr);
            return true;
        case Qt::Key_Up:
            if (!option && !(command && control)) return false;
            option ? moveRowUp(nullptr) : showAllColumns(nullptr);
            return true;
        default:
            return false;
    }
}

// ---- The find bar

bool VQTagLibTableView::textFinderPanelIsVisible() const {
    return false;
}

bool VQTagLibTableView::textFinderPanelFilterHasEffect() const {
    return false;
}

void VQTagLibTableView::setTextFinderFilter(bool) {}
