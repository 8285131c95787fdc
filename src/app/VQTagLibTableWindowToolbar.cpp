/*
 * Builds the row of buttons above a table from a constant list of segments and keeps them enabled,
 * visible and styled as they should be. Changes of focus, selection, clipboard, sheets and network
 * data lead to validateSoon, which gathers them into one run of validateVisibleItems. That run
 * aims each command at the table or at the editor inside it, and then showItems decides what is
 * visible. The display mode and the items taken out are kept in the shared settings, so a choice
 * in the context menu is written there and then read again by the toolbars of all windows.
 */
#include "app/VQTagLibTableWindowToolbar.h"

#include <QApplication>
#include <QClipboard>
#include <QContextMenuEvent>
#include <QInputMethod>
#include <QToolButton>
#include <algorithm>

#include "app/AppLinkMenus.h"
#include "app/Icons.h"
#include "app/MainMenu.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appinfo/AppLinks.h"
#include "appinfo/RemoteConfiguration.h"
#include "appkit/Menus.h"
#include "appkit/Toolbar.h"
#include "platform/AppInfo.h"
#include "platform/MainQueue.h"
#include "platform/NotificationCentre.h"
#include "platform/SettingsStore.h"
#include "view/VQTagLibTableView.h"
#include "windows/Responder.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

using Window = VQTagLibTableWindowController;

void fillExportMenu(QMenu* menu, Window& window) {
    addItemsOfMenu(menu, Menu::Export, window);
    VQNSMenuAddSeparator(menu);
    addSubmenu(menu, Menu::LoadTags, window);
    addSubmenu(menu, Menu::WebSearch, window);
    setKeyboardLetters(menu);
}

// A row has either a command or a fill function. Help has neither, so openMenu must treat it
// before it calls fill. The tip is used only for rows without a command, as the others take theirs
// from the command.
struct Segment {
    QLatin1String group;
    const char* label;
    const char* symbol;
    const char* command;                                 // or
    void (*fill)(QMenu* menu, Window& window) = nullptr; // a menu below the button; Help finds its own one
    const char* tip = nullptr;
};
// The settings store these names for the items taken out, so with a changed name an item that a
// user has hidden would appear again.
constexpr auto addRemove = "TIAddRemoveGroup"_L1, saveReload = "TISaveReloadGroup"_L1,
               copyPaste = "TICopyPasteGroup"_L1, exporting = "TIExport"_L1, quickLook = "TIQuickLook"_L1,
               preferences = "TIPreferences"_L1, help = "TIHelp"_L1;
// Rows of one group must stand next to each other, because the constructor ends a group where the
// next row has another name. Help must stay the last row: m_commands.last() is taken for it.
constexpr Segment segments[] = {
    {addRemove, "Open", "open", "load"},
    {addRemove, "Move", "move", nullptr, VQTagLibMoveToWindowMenuFill, "Move to Window"},
    {addRemove, "Remove", "remove", "removeSelectedRows"},
    {saveReload, "Save", "save", "save"},
    {saveReload, "Reload", "reload", "reload"},
    {copyPaste, "Edit", "edit", "editCurrentCell"},
    {copyPaste, "Copy", "copy", "copy"},
    {copyPaste, "Paste", "paste", "paste"},
    {copyPaste, "Clear", "clear", "deleteSelectedContent"},
    {copyPaste, "Revert", "revert", "undo"},
    {exporting, "Export", "export", nullptr, fillExportMenu, "Export, Load Tags and Web Search"},
    {quickLook, "Preview", "preview", "quickLook"},
    {preferences, "Preferences", "preferences", "openPreferences"},
    {help, "Help", "help", nullptr, nullptr, "Help"},
};

constexpr struct {
    const char* title;
    Qt::ToolButtonStyle style;
} displayModes[] = {
    {"Icons and Text", Qt::ToolButtonTextUnderIcon},
    {"Icons Only", Qt::ToolButtonIconOnly},
    {"Text Only", Qt::ToolButtonTextOnly},
};

constexpr int symbolSize = 22;
constexpr int validationDelayMs = 30;

QString displayModeKey() {
    return u"VQTagLibTableWindowSetting/ToolbarDisplayMode"_s;
}
QString takenOutKey() {
    return u"VQTagLibTableWindowSetting/ToolbarItemsTakenOut"_s;
}

QStringList takenOut() {
    return SettingsStore::shared()->value(takenOutKey()).toStringList();
}

bool hasHelp() {
    return !VQBaseAppInfoGetSupportURL().empty() || !VQBaseAppInfoNetworkLinksForTag("main").empty();
}

// The one on the screen.
QToolButton* buttonOf(const QAction* item) {
    const auto views = item->associatedObjects();
    for (QObject* view : views)
        if (auto* button = qobject_cast<QToolButton*>(view); button && button->isVisible()) return button;
    return nullptr;
}

void openMenu(const Segment& segment, const QAction* item, Window& window) {
    // Help leaves here, since its fill is null.
    if (segment.group == help) return VQAppInfoNetworkLinksPopUp(buttonOf(item), "main");
    QMenu* menu = newMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    segment.fill(menu, window);
    // The menu deletes itself when it closes; one that never opened would not close, so it is
    // deleted by hand.
    if (!VQNSMenuPopUp(menu, buttonOf(item), ControlRegular, 0)) delete menu;
}

QAction* makeItem(const Segment& segment, Window& window) {
    QAction* item = segment.command ? newCommandItem(QLatin1String(segment.command)) : new QAction;
    // The tip has to be made while the item still has its shortcuts and its own title; the next
    // lines take the first away and replace the second with the short label.
    item->setToolTip(segment.command ? VQNSMenuItemTitleWithShortcut(item) : QLatin1String(segment.tip));
    item->setShortcuts(QList<QKeySequence>()); // the menu hears them
    item->setText(QLatin1String(segment.label));
    item->setIcon(appSymbol(segment.symbol));
    // Capturing the segment by reference is sound because the segments are constants that last as
    // long as the program.
    if (!segment.command)
        QObject::connect(item, &QAction::triggered, &window,
                         [&segment, item, &window] { openMenu(segment, item, window); });
    return item;
}

} // namespace

VQTagLibTableWindowToolbar::VQTagLibTableWindowToolbar(VQTagLibTableWindowController& controller)
    : QToolBar(controller.window()), m_controller(controller) {
    setMovable(false);
    setIconSize(QSize(symbolSize, symbolSize));

    // Collects the actions of the current group. At its last row they become one toolbar item and
    // also join m_commands, and the list starts empty again: the first group gathers three
    // actions, the next one two.
    QList<QAction*> subitems;
    for (const Segment& segment : segments) {
        subitems.append(makeItem(segment, controller));
        subitems.last()->setParent(this);
        // The test for the end comes first, so that the row after the last one is never read.
        const bool isLast = &segment + 1 == std::end(segments) || (&segment + 1)->group != segment.group;
        if (!isLast) continue;
        // No separator goes before the first group; the seven groups get six. showItems relies on
        // each separator standing right before its item.
        if (!actions().isEmpty()) addSeparator();
        addAction(new ToolbarItemGroup(segment.group, subitems, this));
        m_commands += std::exchange(subitems, {});
    }
    followSettings();

    // What does not fit is behind this button, whose own arrow is black in every theme.
    if (auto* more = findChild<QToolButton*>(u"qt_toolbar_ext_button"_s)) more->setIcon(appSymbol("more"));

    const auto validateLater = [this] { validateSoon(); };
    connect(controller.tableView(), &VQTagLibTableView::commandsMayHaveChanged, this, validateLater);
    connect(qApp, &QApplication::focusChanged, this, validateLater);
    // Text is being selected in some editor.
    connect(QGuiApplication::inputMethod(), &QInputMethod::cursorRectangleChanged, this, validateLater);
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, validateLater);
    NotificationCentre::add(this, WindowFrame::willCloseNotification, nullptr,
                            [this](const auto&) { validateSoon(); }); // also of a sheet
    VQBaseAppInfoNetworkObserverAdd(this, validateLater);
    validateVisibleItems(); // the window may begin with a question
}

void VQTagLibTableWindowToolbar::validateSoon() {
    // The first call starts the 30 ms and further calls are dropped while it waits, not put off:
    // calls at 0, 10 and 25 ms lead to one run at about 30 ms.
    if (!MainQueue::isWaiting(this, u"validate"_s))
        MainQueue::after(this, u"validate"_s, validationDelayMs, [this] { validateVisibleItems(); });
}

void VQTagLibTableWindowToolbar::validateVisibleItems() {
    // The closing of a sheet asks for another validation, so the states catch up afterwards.
    if (SheetRegistry::sheetOf(m_controller.window())) return;
    QWidget* focus = QApplication::focusWidget();
    QWidget* table = m_controller.tableView();
    for (QAction* item : std::as_const(m_commands)) {
        const QString command = Responder::action(item);
        // Buttons with a menu have no command to ask. Help is possible even in an empty table,
        // while the others need rows to work on.
        if (command.isEmpty()) {
            item->setEnabled(item == m_commands.last() || m_controller.hasRowsToWorkOn());
            continue;
        }
        // An editor inside the table gets the command itself, so that Copy can mean the selected
        // text. Focus elsewhere, or none at all, makes the table the target. The target must be
        // set before validate asks it.
        Responder::setAction(item, command,
                             Responder::target(command, table->isAncestorOf(focus) ? focus : table));
        Responder::validate(item);
    }
    showItems(); // there may be no help anywhere, or only after a while
}

QToolButton* VQTagLibTableWindowToolbar::helpButton() const {
    const auto buttons = findChildren<QToolButton*>();
    // Finds the button by its action, as the toolbar holds many buttons; null when there is none
    // for Help.
    const auto found = std::ranges::find(buttons, m_commands.last(), &QToolButton::defaultAction);
    return found == buttons.end() ? nullptr : *found;
}

// ---- Icons, text or both, and which items: the same in all windows

void VQTagLibTableWindowToolbar::followSettings() {
    const int style = SettingsStore::shared()->value(displayModeKey(), int(displayModes[0].style)).toInt();
    // The first mode is set in any case and a later match replaces it, so a stored number that
    // fits no mode ends as Icons and Text.
    for (const auto& mode : displayModes)
        if (&mode == displayModes || mode.style == style) setToolButtonStyle(mode.style);
    showItems();
}

// A separator is visible only when the item after it is shown and some item before it is shown
// too. With the first group taken out, the second one appears without its separator and the third
// with one, so the bar never begins with a line.
void VQTagLibTableWindowToolbar::showItems() {
    const QStringList hidden = takenOut();
    QAction* separator = nullptr; // the one before the item
    bool isFirst = true;
    for (QAction* item : actions()) {
        if (item->isSeparator()) {
            separator = item;
            continue;
        }
        const bool isShown =
            !hidden.contains(item->objectName()) && (item->objectName() != help || hasHelp());
        item->setVisible(isShown);
        if (separator) separator->setVisible(isShown && !isFirst);
        isFirst = isFirst && !isShown;
    }
}

void VQTagLibTableWindowToolbar::contextMenuEvent(QContextMenuEvent* event) {
    QMenu* menu = newMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    // Key and value are captured by copy, because they are needed when the item is chosen, after
    // this method has returned.
    const auto add = [menu](const QString& title, bool isOn, const QString& key, const QVariant& value) {
        QAction* item = VQNSMenuItemCreate(title);
        item->setCheckable(true);
        item->setChecked(isOn);
        connect(item, &QAction::triggered, [key, value] {
            SettingsStore::shared()->setValue(key, value);
            for (const Window* window : Window::controllers())
                for (auto* toolbar : window->window()->findChildren<VQTagLibTableWindowToolbar*>())
                    toolbar->followSettings();
        });
        VQNSMenuAddItem(menu, item);
        return item;
    };
    for (const auto& mode : displayModes)
        add(QLatin1String(mode.title), toolButtonStyle() == mode.style, displayModeKey(), int(mode.style));
    VQNSMenuAddSeparator(menu);

    QList<QAction*> items = actions();
    // Help without any page is left out here, so it is neither offered nor counted among the shown
    // items below.
    items.removeIf([](const QAction* item) {
        return item->isSeparator() || (item->objectName() == help && !hasHelp());
    });
    const auto shown = std::ranges::count_if(items, &QAction::isVisible);
    for (const QAction* item : std::as_const(items)) {
        // Each menu item carries the whole list as it will be after its own change. If only
        // TIExport is hidden, choosing the Preview item stores TIExport and TIQuickLook, and
        // choosing the Export item stores an empty list.
        QStringList hidden = takenOut();
        if (item->isVisible())
            hidden.append(item->objectName());
        else
            hidden.removeAll(item->objectName());
        add(VQNSToolbarItemTitle(item, u", "_s), item->isVisible(), takenOutKey(), hidden)
            ->setEnabled(!item->isVisible() || shown > 1); // an empty toolbar could not be clicked
    }
    setKeyboardLetters(menu);
    menu->popup(event->globalPos());
}

} // namespace lorimel
