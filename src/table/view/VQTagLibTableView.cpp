/*
 * Puts a table together with its cells and its find bar and carries messages between them. What
 * the table wants reaches the content view through the hooks and signals of connectTable. Keys,
 * clicks and menus come back through the blocks of connectContentView, and several of them become
 * named commands that run on the Table. cleanup cuts the signals again.
 */
#include <QKeyEvent>
#include <QMainWindow>
#include <QMenu>
#include <QVBoxLayout>

#include "appkit/Menus.h"
#include "commands/Columns.h"
#include "commands/CommandTable.h"
#include "commands/TableFinder.h"
#include "commands/TableSettings.h"
#include "platform/MainQueue.h"
#include "view/VQTagLibTableView_Private.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Climbs from the view itself to the nearest QMainWindow; without one the top-level window is the
// page.
QWidget* pageOf(QWidget* view) {
    for (QWidget* widget = view; widget; widget = widget->parentWidget())
        if (qobject_cast<QMainWindow*>(widget)) return widget;
    return view->window();
}

} // namespace

VQTagLibTableView::VQTagLibTableView(QWidget* parent) : QWidget(parent), d(std::make_unique<Private>()) {
    // The order matters from here: the view is built on the table, the finder on the table and the
    // find bar, and the connections below need the view.
    d->table = new Table;
    d->table->setParent(this);
    d->recordController = &d->table->records;
    d->tableView = new VQTagLibTableContentView(*d->table, this);

    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(d->tableView);
    d->findBar = new VQTopBarTextFinderController(*layout, this);
    d->table->finder = new TableFinder(*d->table, *d->findBar);
    setFocusProxy(d->tableView);
    setAcceptDrops(true);
    d->tableView->setAcceptDrops(false); // a drop is for the whole table
    connectTable();
    connectContentView();
    if (VQTableSettingShowFindInterfaceInNewWindow()) d->table->finder->showFindInterfaceQuietly();
}

// The base class deletes the child objects after d is gone, so the links that reach for d have to
// be cut here.
VQTagLibTableView::~VQTagLibTableView() {
    cleanup();
}

// Delayed calls and signals are stopped first, so that nothing the view or the records do while
// they clean up comes back here. It is public and the destructor calls it again, so each step must
// bear a second run.
void VQTagLibTableView::cleanup() {
    MainQueue::cancelAll(this);
    d->recordController->disconnect();
    d->table->disconnect();
    d->tableView->cleanup();
    d->recordController->cleanup();
}

Table& VQTagLibTableView::table() const {
    return *d->table;
}

VQTagLibTableContentView* VQTagLibTableView::tableView() const {
    return d->tableView;
}

VQTopBarTextFinderView* VQTagLibTableView::findBar() const {
    return d->findBar->findBarView();
}

VQTagLibRecordArrayController* VQTagLibTableView::recordController() const {
    return d->recordController;
}

// ---- Between the table and its view

void VQTagLibTableView::connectTable() {
    VQTagLibTableContentView* view = d->tableView;
    d->table->findPage = [this] { return pageOf(this); };
    d->table->cellsOnScreen = [view] { return view->cellsOnScreen(); };
    d->table->rowsForHeldKey = [view] { return view->keyDownPositions(); };
    connect(d->recordController, &VQTagLibRecordArrayController::changed, this,
            &VQTagLibTableView::recordsHaveChanged);
    connect(d->table, &Table::selectionChanged, this, &VQTagLibTableView::commandsMayHaveChanged);
    connect(d->table, &Table::report, this, &VQTagLibTableView::showReport);
    connect(d->table, &Table::editWanted, view,
            [view](bool byButton) { view->startEditing({.byButton = byButton}); });
    connect(d->table, &Table::focusWanted, view, &VQTagLibTableContentView::makeFirstResponder);
    connect(d->table, &Table::cellsToSee, view, [view](const CellRange& range) {
        view->scrollRowToVisibleSafe(range.firstRow);
        // Column 0 holds the row numbers. A range that begins there scrolls up or down only, while
        // one from column 3 to 5 also brings those columns into sight.
        if (range.firstColumn > 0)
            view->scrollColumnToVisibleSafeFromIndex(range.firstColumn, range.lastColumn);
    });
}

void VQTagLibTableView::connectContentView() {
    VQTagLibTableContentView* view = d->tableView;
    view->keyHandlerBlock = [this](QKeyEvent* event) { return keyHandlerBlockImpl(event); };
    view->mouseDownBlock = [this] { Q_EMIT d->table->reportIsOld(); };
    view->deleteBlock = [this] { runCommand("deleteSelectedContent"); };
    view->cornerClickBlock = [this] {
        runCommand(d->table->selection().isAll() ? "deselectAll" : "selectAll");
    };
    view->headerClickBlock = [this](int column) {
        fitColumns(*d->table, columnsMeant(*d->table, column), WidestValue);
    };
    view->contextMenuBlock = [this](const QPoint& position, int row, int column, bool inHeader) {
        showContextMenu(position, row, column, inHeader);
    };
}

void VQTagLibTableView::recordsHaveChanged() {
    dragDropViewUpdateAppearanceAnimated(true);
    Q_EMIT commandsMayHaveChanged();
}

void VQTagLibTableView::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    // The drop zone covers the whole widget and is sized by hand; there may be none yet.
    if (d->dropZone) d->dropZone->widget()->setGeometry(rect());
}

void VQTagLibTableView::showContextMenu(const QPoint& position, int row, int column, bool inHeader) {
    QMenu* menu = inHeader ? newMenu() : cellContextMenuForColumn(column, row);
    if (inHeader) fillColumnMenu(menu, *d->table, column, false);
    // popup returns at once, so the menu has to outlive this call and deletes itself when it
    // closes.
    menu->setAttribute(Qt::WA_DeleteOnClose);
    menu->popup(position);
}

// ---- Commands

std::optional<NamedCommand> VQTagLibTableView::answerCommand(const QString& name) {
    return answer(findCommand(name), *d->table);
}

void VQTagLibTableView::runCommand(const char* name) {
    // The name must be one that findCommand knows, since the result is dereferenced at once.
    run(*d->table, *findCommand(QLatin1String(name)));
}

// The content view asks here before it handles a key itself, and true ends its work on that key.
// Commands come first, then the way to the drop zone, then loading, then the find bar.
bool VQTagLibTableView::keyHandlerBlockImpl(QKeyEvent* event) {
    // Qt sets this flag for keys of the keypad, and on macOS for the arrows too; with it they
    // would not match the keys of a command.
    const Qt::KeyboardModifiers modifiers = event->modifiers() & ~Qt::KeypadModifier;
    if (!modifiers) Q_EMIT d->table->reportIsOld();
    // Most of them are heard by the menu bar, but not those that mean something else in a text.
    const Command* command = commandWithKeys(QKeyCombination(modifiers, Qt::Key(event->key())));
    // Left, Up, Right and Down follow one another in Qt::Key, so the range holds just these four.
    const bool isArrow = event->key() >= Qt::Key_Left && event->key() <= Qt::Key_Down;
    // Ctrl+Shift+Down without a command of its own is looked up again as Ctrl+Down.
    if (!command && isArrow) // Shift means nothing to them beside Ctrl or Alt
        command = commandWithKeys(QKeyCombination(modifiers & ~Qt::ShiftModifier, Qt::Key(event->key())));
    // During an edit the command is not run, and the key goes on to the tests below.
    if (command && !d->tableView->editingInProgress()) {
        run(*d->table, *command);
        return true;
    }
    if (event->key() == Qt::Key_Tab && dragDropViewIsVisible()) {
        d->dropZone->widget()->setFocus(Qt::TabFocusReason);
        return true;
    }
    const bool isReturn = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    // Return loads only while unarrangedCount() is 0. Otherwise leaveForFindBar, which has no case
    // for Return, gives false, and the content view takes the key to start an edit.
    if (!isReturn || d->recordController->unarrangedCount() > 0) return leaveForFindBar(event->key());
    // Queued under this widget, so that cancelAll in cleanup also drops a load that is still
    // waiting.
    MainQueue::after(this, u"load"_s, 10, [this] { runCommand("load"); });
    return true;
}

// The find bar stands above the first row, and before and behind the cells.
bool VQTagLibTableView::leaveForFindBar(int key) {
    TableFinder& finder = *d->table->finder;
    if (!finder.isVisible() || dragDropViewIsVisible()) return false;
    const bool isInFirstRow = d->table->selection().current().row == 0;
    // While the bar shows, Tab and Backtab leave the cells from any row instead of walking them;
    // Up does so only from row 0. Escape hides the bar unless an edit is open, which the content
    // view then discards.
    if (key == Qt::Key_Tab)
        d->findBar->findBarView()->makeFirstResponder();
    else if (key == Qt::Key_Backtab || (key == Qt::Key_Up && isInFirstRow))
        d->findBar->findBarView()->makeFirstResponderLastControl();
    else if (key == Qt::Key_Escape && !d->tableView->editingInProgress())
        finder.performTextFinderAction(TableFinder::Hide);
    else
        return false;
    return true;
}

} // namespace lorimel
