/*
 * Opens the table windows, keeps the list of open ones and works out which is in front. The
 * constructor makes the window, enters the controller in the list and sets it as the window's next
 * responder; windowWillClose takes it out again and ends the program if it was the last one during
 * a quit. Size, maximized state and status bar visibility are stored for later windows, while
 * staying in front is held in a variable for all of them. Activating a window that has rows leads,
 * after a short wait, to the introductory tips.
 */
#include "app/VQTagLibTableWindowController.h"

#include <QCoreApplication>
#include <QHeaderView>
#include <QScreen>
#include <QToolButton>

#include "app/AppInfoNetwork.h"
#include "app/MainMenu.h"
#include "app/VQTagLibTableApp.h"
#include "app/VQTagLibTablePreferences.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowStatusbar.h"
#include "app/VQTagLibTableWindowToolbar.h"
#include "app/WindowCommands.h"
#include "appinfo/UsageEvents.h"
#include "appkit/Menus.h"
#include "appkit/Views.h"
#include "commands/TableSettings.h"
#include "msgbox/IntroToolTip.h"
#include "platform/MainQueue.h"
#include "platform/SettingsStore.h"
#include "windows/Responder.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr QSize defaultSize(1100, 680);
constexpr double largestPartOfScreen = 0.92; // the desktop puts a frame around it
constexpr int introductionDelayMs = 300;
constexpr int secondsBetweenTips = 30;

QString sizeKey() {
    return u"VQTagLibTableWindowSetting/Size"_s;
}
QString maximizedKey() {
    return u"VQTagLibTableWindowSetting/Maximized"_s;
}

VQTagLibTableWindowController::Controllers& registry() {
    // Allocated once and never deleted, so the list can still be used while the program's static
    // objects are being destroyed.
    static auto* const controllers = new VQTagLibTableWindowController::Controllers;
    return *controllers;
}

bool stayInFront = false;

} // namespace

// ---- The open windows

VQTagLibTableWindowController* VQTagLibTableWindowController::createController(unsigned flags,
                                                                               QMainWindow* host) {
    // With the flag still set, closing the last window at some later time would end the program.
    VQTagLibTableAppQuitInProgressCancel();
    return new VQTagLibTableWindowController(flags, host);
}

VQTagLibTableWindowController::VQTagLibTableWindowController(unsigned flags, QMainWindow* host)
    : m_window(new VQTagLibTableWindow(*this)) {
    // Looked up before this controller enters the list, so the new window cannot be found as its
    // own host.
    if (flags & OpenAsTab && !host)
        if (const auto* top = topController()) host = top->window();
    // From here on the window owns the controller, and deleting the window deletes both.
    setParent(m_window);
    registry().append(this);
    Responder::setNext(m_window, this);
    VQTagLibMainMenuSetup(*this);
    m_window->addToolBar(new VQTagLibTableWindowToolbar(*this));
    m_window->statusbar()->setVisible(VQTableSettingStatusBarVisible());

    const auto settings = SettingsStore::shared();
    const QSize size = settings->value(sizeKey(), defaultSize).toSize();
    // The stored size may come from a larger screen. With 1280 x 720 available the limit is 1178 x
    // 662, so the default 1100 x 680 becomes 1100 x 662.
    m_window->resize(size.boundedTo(m_window->screen()->availableSize() * largestPartOfScreen));
    if (flags & OpenAsTab) {
        WindowFrame::addTab(host, m_window);
    } else {
        WindowFrame::open(m_window);
        if (settings->value(maximizedKey()).toBool()) m_window->window()->setWindowState(Qt::WindowMaximized);
    }
    // Done after the window has been opened or added as a tab, because window() gives the
    // surrounding frame only once the window is inside it.
    m_window->window()->installEventFilter(this);
    WindowFrame::setStayInFront(m_window, stayInFront);
    if (!(flags & StayBehind)) WindowFrame::activate(m_window);
    tableView()->tableView()->makeFirstResponder();
}

const VQTagLibTableWindowController::Controllers& VQTagLibTableWindowController::controllers() {
    return registry();
}

VQTagLibTableWindowController::Controllers VQTagLibTableWindowController::fromFrontToBack() {
    QList<QMainWindow*> windows = WindowFrame::ordered();
    // The key window, or without one the main window, counts as the front one wherever the list
    // has it.
    if (QMainWindow* top = WindowFrame::key() ? WindowFrame::key() : WindowFrame::main())
        windows.move(windows.indexOf(top), 0);
    Controllers found;
    for (const QMainWindow* window : std::as_const(windows)) {
        // Windows that belong to no listed controller are left out; the others keep their order.
        const auto controller = std::ranges::find(registry(), window, &VQTagLibTableWindowController::window);
        if (controller != registry().end()) found += *controller;
    }
    return found;
}

VQTagLibTableWindowController* VQTagLibTableWindowController::topController() {
    // Gives null for an empty list, where first() would not be allowed.
    return fromFrontToBack().value(0);
}

VQTagLibTableWindowController* VQTagLibTableWindowController::controllerForLoadingNewFiles() {
    // Goes by the order of creation, so the oldest suitable window is taken. One whose group has a
    // sheet is passed over even when it is empty.
    for (VQTagLibTableWindowController* controller : controllers())
        if (controller->isEmpty() && !SheetRegistry::groupHasSheet(controller->window())) return controller;
    return createController();
}

// ---- The window

VQTagLibTableView* VQTagLibTableWindowController::tableView() const {
    return m_window->tableView();
}

QString VQTagLibTableWindowController::title() const {
    return WindowFrame::plainTitle(m_window);
}

bool VQTagLibTableWindowController::isModified() const {
    return tableView()->recordController()->isModifiedUnarranged();
}

bool VQTagLibTableWindowController::isEmpty() const {
    // Counts the records without regard to the filter: a window whose rows are all filtered out is
    // not empty, though hasRowsToWorkOn is false for it.
    return tableView()->recordController()->unarrangedCount() == 0;
}

bool VQTagLibTableWindowController::hasRowsToWorkOn() const {
    return tableView()->recordController()->arrangedCount() > 0 && !SheetRegistry::sheetOf(m_window);
}

void VQTagLibTableWindowController::windowWillClose() {
    // Drops what is still waiting for this controller, such as the delayed introduction.
    MainQueue::cancelAll(this);
    const bool isMaximized = m_window->window()->isMaximized();
    SettingsStore::shared()->setValue(maximizedKey(), isMaximized);
    // The size of a maximized window is not stored, so the last normal size remains for later
    // windows.
    if (!isMaximized) SettingsStore::shared()->setValue(sizeKey(), m_window->size());
    registry().removeOne(this);
    // Posted rather than called, because this still runs inside the closeEvent of the window.
    if (registry().isEmpty() && VQTagLibTableAppQuitInProgress())
        MainQueue::post([] { QCoreApplication::quit(); });
}

// ---- Options

bool VQTagLibTableWindowController::statusBarVisible() const {
    // isHidden tells whether the bar itself was switched off; isVisible would also be false while
    // the whole window is not shown.
    return !m_window->statusbar()->isHidden();
}

void VQTagLibTableWindowController::showStatusBar(bool show) {
    m_window->statusbar()->setVisible(show);
    VQTableSettingStatusBarVisible(show);
}

bool VQTagLibTableWindowController::isStayInFront() {
    return stayInFront;
}

void VQTagLibTableWindowController::toggleStayInFront() {
    stayInFront = !stayInFront;
    VQTagLibTablePreferences::setStayInFront(stayInFront); // else the tables would hide them
    for (const VQTagLibTableWindowController* controller : controllers())
        WindowFrame::setStayInFront(controller->window(), stayInFront);
}

std::optional<NamedCommand> VQTagLibTableWindowController::answerCommand(const QString& name) {
    return answer(findWindowCommand(name), *this);
}

// ---- Introduction

bool VQTagLibTableWindowController::showColumnTip() {
    QWidget* header = tableView()->tableView()->horizontalHeader();
    PopoverMessageOptions options;
    options.title = u"Columns"_s;
    options.message = u"Right click on the header to show additional columns."_s;
    options.defaultButton = u"Show Menu"_s;
    // The button of the tip opens the menu by sending the header a right click, just what the
    // message describes.
    return VQIntroToolTipShow(
        header, u"MainWindowTableHeader"_s, options, {.delayShows = secondsBetweenTips},
        [header](unsigned) { VQNSViewSendMouseEvent(header, MouseRightDown, MouseRightUp); });
}

bool VQTagLibTableWindowController::showHelpTip() {
    QToolButton* button = m_window->findChild<VQTagLibTableWindowToolbar*>()->helpButton();
    PopoverMessageOptions options;
    options.title = u"Help"_s;
    options.message = u"Learn how to get the most out of Lorimel."_s;
    return VQIntroToolTipShow(
        button, u"MainWindowHelpButton"_s, options,
        {.delayShows = secondsBetweenTips, .afterConfiguration = true}, [button](unsigned) {
            // The click comes 300 ms later instead of from within the callback of the tip.
            MainQueue::after(button, u"help"_s, introductionDelayMs, [button] { button->click(); });
        });
}

void VQTagLibTableWindowController::showIntroductoryToolTips() {
    VQMessagePopoverIntroToolTipInit();
    if (isEmpty()) return;
    // Each activation starts the wait anew, so several in quick succession lead to a single check.
    MainQueue::cancel(this, u"introduction"_s);
    MainQueue::after(this, u"introduction"_s, introductionDelayMs, [this] {
        const bool isEditing = tableView()->tableView()->editingInProgress();
        // The conditions are tested again because rows may have gone or editing may have begun
        // during the wait. The chain stops at the first tip that returns true, so the new version
        // is offered only when neither tip does.
        if (!isEmpty() && !isEditing && !showColumnTip() && !showHelpTip()) offerNewVersion(m_window);
    });
}

} // namespace lorimel
