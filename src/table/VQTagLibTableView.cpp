/*
 * Joins the cells, the records and the find bar in one widget and passes events between them. The
 * constructor makes the table first, as the content view and the finder are built on it, and then
 * connects them. Keys, clicks and menu requests come from the content view through blocks and
 * become commands on the table; changes of records and selection go out as commandsMayHaveChanged.
 * cleanup cuts these links before it takes the parts down.
 */
#include <QKeyEvent>
#include <QMenu>
#include <QVBoxLayout>

#include "appkit/Menus.h"
#include "commands/Columns.h"
#include "commands/Selecting.h"
#include "commands/TableFinder.h"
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
    d->table->finder = new lorimel::TableFinder(*d->table, *layout);
    // Focus given to this widget goes to the cells, so callers need not know the inner view.
    setFocusProxy(d->tableView);
    setAcceptDrops(true);
    d->tableView->setAcceptDrops(false); // a drop is for the whole table

    setupContentViewBlocks();
    connect(d->recordController, &VQTagLibRecordArrayController::changed, this,
            &VQTagLibTableView::recordsHaveChanged);
    connect(d->table, &lorimel::Table::report, this, &VQTagLibTableView::showReport);
    connect(d->table->finder, &lorimel::TableFinder::focusLeavesBar, d->tableView,
            &VQTagLibTableContentView::makeFirstResponder);
    // Comes last, so that the connections above already exist when the find bar appears.
    if (VQTableSettingShowFindInterfaceInNewWindow()) d->table->finder->showFindInterfaceQuietly();
}

VQTagLibTableView::~VQTagLibTableView() {
    cleanup();
}

// Also runs from the destructor, so an earlier call means it runs twice.
void VQTagLibTableView::cleanup() {
    // Waiting jobs hold a pointer to this widget, such as the load started by the Return key, so
    // they are cancelled first.
    MainQueue::cancelAll(this);
    // Without arguments, disconnect drops the receivers of all signals of the object, not just
    // this widget. After that, cleaning up the records cannot call back into recordsHaveChanged.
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

void VQTagLibTableView::setupContentViewBlocks() {
    VQTagLibTableContentView* view = d->tableView;
    connect(d->table, &lorimel::Table::cellsToSee, view, [view](const lorimel::CellRange& range) {
        view->scrollRowToVisibleSafe(range.firstRow);
        // A range without a column from 1 on concerns rows alone, so the view does not move
        // sideways.
        if (range.firstColumn > 0)
            view->scrollColumnToVisibleSafeFromIndex(range.firstColumn, range.lastColumn);
    });
    view->keyHandlerBlock = [this](QKeyEvent* event) { return keyHandlerBlockImpl(event); };
    view->mouseDownBlock = [this] { Q_EMIT d->table->reportIsOld(); };
    connect(d->table, &lorimel::Table::selectionChanged, this, &VQTagLibTableView::commandsMayHaveChanged);
    view->deleteBlock = [this] { deleteSelectedContent(this); };
    // The corner works as a switch: it deselects when everything is selected and selects all
    // otherwise.
    view->cornerClickBlock = [this] {
        if (d->table->selection().isAll())
            lorimel::deselectAll(*d->table);
        else
            runCommand(u"selectAll"_s, nullptr);
    };
    view->headerClickBlock = [this](int column) { fitSelectedColumns(*d->table, column); };
    view->contextMenuBlock = [this](const QPoint& position, int row, int column, bool inHeader) {
        QMenu* menu = inHeader ? VQNSMenuNew() : cellContextMenuForColumn(column, row);
        // There may be no menu for a cell, and then nothing opens.
        if (!menu) return;
        if (inHeader) fillColumnMenu(menu, *d->table, column, false);
        // popup returns at once while the menu is still open, so the menu has to delete itself
        // when it closes.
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
    // The drop zone is sized by hand to cover the whole widget, and it may not exist yet.
    if (d->dropZone) d->dropZone->widget()->setGeometry(rect());
}

// ---- Keys that reach beyond the cells

bool VQTagLibTableView::keyHandlerBlockImpl(QKeyEvent* event) {
    // The keypad flag is removed so that Enter on the keypad counts as a key without modifiers. On
    // macOS the arrow keys carry that flag too.
    const Qt::KeyboardModifiers modifiers = event->modifiers() & ~Qt::KeypadModifier;
    // On macOS Qt reports the Command key as ControlModifier and the Control key as MetaModifier,
    // hence the crossed names.
    const bool command = modifiers & Qt::ControlModifier, control = modifiers & Qt::MetaModifier,
               option = modifiers & Qt::AltModifier, shift = modifiers & Qt::ShiftModifier;
    if (!modifiers) Q_EMIT d->table->reportIsOld();

    lorimel::TableFinder& finder = *d->table->finder;
    // While the drop view is showing, the find bar may be visible but must not take the focus.
    const bool canReachFindBar = finder.isVisible() && !dragDropViewIsVisible();

    switch (event->key()) {
        case Qt::Key_A:
            if (!command || !shift) return false;
            lorimel::deselectAll(*d->table);
            return true;
        case Qt::Key_Return:
        case Qt::Key_Enter:
            // Return starts loading just when the count of records is 0; otherwise the key is left
            // to the caller. The load is queued, and cleanup can still cancel it.
            if (d->recordController->unarrangedCount() > 0) return false;
            MainQueue::after(this, u"load"_s, 10, [this] { load(this); });
            return true;
        case Qt::Key_Tab:
            if (canReachFindBar) finder.bar.findBarView()->makeFirstResponder();
            return canReachFindBar;
        case Qt::Key_Backtab:
            if (canReachFindBar) finder.bar.findBarView()->makeFirstResponderLastControl();
            return canReachFindBar;
        case Qt::Key_Escape:
            // During an edit Escape is not taken here, so the find bar stays open. When the drop
            // view is showing, the key is used up but the bar is not hidden.
            if (!finder.isVisible() || d->tableView->editingInProgress()) return false;
            if (canReachFindBar) finder.performTextFinderAction(lorimel::TableFinder::Hide);
            return true;
        case Qt::Key_Left:
            if (!command) return false;
            // Command alone acts on the active column, and Control added to it on all columns; the
            // right arrow is divided the same way.
            runCommand(control ? u"autoFitAllColumns"_s : u"autoFitActiveColumn"_s, nullptr);
            return true;
        case Qt::Key_Right:
            if (!command) return false;
            runCommand(control ? u"autoSizeAllColumns"_s : u"autoSizeColumn"_s, nullptr);
            return true;
        case Qt::Key_Down:
            if (!option && !(command && control)) return false;
            // Option is tested first, so with Option, Command and Control held together the row
            // moves and no column is hidden.
            option ? moveRowDown(nullptr) : runCommand(u"hideColumn"_s, nullptr);
            return true;
        case Qt::Key_Up:
            if (!option && !(command && control)) {
                // A plain Up leaves the cells just from row 0, where it goes to the last control
                // of the find bar. From any other row it is refused here, so that it can move
                // within the cells.
                if (!canReachFindBar || d->tableView->lastSelectedRowIndex() != 0) return false;
                finder.bar.findBarView()->makeFirstResponderLastControl();
                return true;
            }
            option ? moveRowUp(nullptr) : runCommand(u"showAllColumns"_s, nullptr);
            return true;
        default:
            return false;
    }
}

// ---- The find bar

bool VQTagLibTableView::textFinderPanelIsVisible() const {
    return d->table->finder->isVisible();
}

bool VQTagLibTableView::textFinderPanelFilterHasEffect() const {
    return d->table->finder->filterHasEffect();
}

void VQTagLibTableView::setTextFinderFilter(bool on) {
    d->table->finder->setFilter(on);
}
