#include "app/VQTagLibTableWindowToolbar.h"

#include <QApplication>
#include <QClipboard>
#include <QContextMenuEvent>
#include <QInputMethod>
#include <QToolButton>
#include <algorithm>

#include "app/Icons.h"
#include "app/MainMenu.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appinfo/RemoteConfiguration.h"
#include "appkit/Menus.h"
#include "appkit/Toolbar.h"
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

struct Segment {
    QLatin1String group;
    const char* action;
    const char* label;
    const char* symbol;
    const char* tip = nullptr; // of a command that no menu item has
};
constexpr auto addRemove = "TIAddRemoveGroup"_L1, saveReload = "TISaveReloadGroup"_L1,
               copyPaste = "TICopyPasteGroup"_L1, exporting = "TIExport"_L1, quickLook = "TIQuickLook"_L1,
               preferences = "TIPreferences"_L1, help = "TIHelp"_L1;
constexpr Segment segments[] = {
    {addRemove, "load", "Open", "open"},
    {addRemove, "moveToWindowMenu", "Move", "move", "Move to Window"},
    {addRemove, "removeSelectedRows", "Remove", "remove"},
    {saveReload, "save", "Save", "save"},
    {saveReload, "reload", "Reload", "reload"},
    {copyPaste, "editCurrentCell", "Edit", "edit"},
    {copyPaste, "copy", "Copy", "copy"},
    {copyPaste, "paste", "Paste", "paste"},
    {copyPaste, "deleteSelectedContent", "Clear", "clear"},
    {copyPaste, "undo", "Revert", "revert"},
    {exporting, "exportMenu", "Export", "export", "Export"},
    {quickLook, "quickLook", "Preview", "preview"},
    {preferences, "openPreferences", "Preferences", "preferences"},
    {help, "openSupportURLToolbar", "Help", "help", "Help"},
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

QString helpAction() {
    return u"openSupportURLToolbar"_s;
}

QString displayModeKey() {
    return u"VQTagLibTableWindowSetting/ToolbarDisplayMode"_s;
}

QAction* makeCommand(const Segment& segment, const QAction* menuItem, QObject* parent) {
    auto* item = new QAction(appSymbol(segment.symbol), QLatin1String(segment.label), parent);
    item->setToolTip(menuItem ? VQNSMenuItemTitleWithShortcut(menuItem) : QLatin1String(segment.tip));
    Responder::setAction(item, QLatin1String(segment.action));
    return item;
}

} // namespace

VQTagLibTableWindowToolbar::VQTagLibTableWindowToolbar(VQTagLibTableWindow& window)
    : QToolBar(&window), m_window(window) {
    setMovable(false);
    setIconSize(QSize(symbolSize, symbolSize));
    const int style = SettingsStore::shared()->value(displayModeKey(), int(displayModes[0].style)).toInt();
    for (const auto& mode : displayModes)
        if (&mode == displayModes || mode.style == style) setToolButtonStyle(mode.style);

    QList<QAction*> subitems;
    for (const Segment& segment : segments) {
        const QAction* menuItem = mainMenuItemWithAction(window, QLatin1String(segment.action));
        subitems.append(makeCommand(segment, menuItem, this));
        const bool isLast = &segment + 1 == std::end(segments) || (&segment + 1)->group != segment.group;
        if (!isLast) continue;
        if (!actions().isEmpty()) addSeparator();
        addAction(new ToolbarItemGroup(segment.group, subitems, this));
        m_commands += std::exchange(subitems, {});
    }

    // What does not fit is behind this button, whose own arrow is black in every theme.
    if (auto* more = findChild<QToolButton*>(u"qt_toolbar_ext_button"_s)) more->setIcon(appSymbol("more"));

    const auto validateLater = [this] { validateSoon(); };
    connect(window.tableView(), &VQTagLibTableView::commandsMayHaveChanged, this, validateLater);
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
    if (!MainQueue::isWaiting(this, u"validate"_s))
        MainQueue::after(this, u"validate"_s, validationDelayMs, [this] { validateVisibleItems(); });
}

void VQTagLibTableWindowToolbar::validateVisibleItems() {
    if (SheetRegistry::sheetOf(&m_window)) return;
    QWidget* focus = QApplication::focusWidget();
    QWidget* first = m_window.tableView()->isAncestorOf(focus) ? focus : m_window.tableView();
    for (QAction* item : std::as_const(m_commands)) {
        const QString action = Responder::action(item);
        Responder::setAction(item, action, Responder::target(action, first));
        Responder::validate(item);
    }
    // There may be no help anywhere, or only after a while.
    const auto items = actions();
    const bool hasHelp = Responder::isPossible(helpAction(), m_window.tableView());
    for (QAction* item : items.last(2)) item->setVisible(hasHelp); // with the separator
}

QToolButton* VQTagLibTableWindowToolbar::helpButton() const {
    const auto buttons = findChildren<QToolButton*>();
    const auto found = std::ranges::find_if(buttons, [](const QToolButton* button) {
        return button->defaultAction() && Responder::action(button->defaultAction()) == helpAction();
    });
    return found == buttons.end() ? nullptr : *found;
}

// ---- Icons, text or both; the same in all windows

void VQTagLibTableWindowToolbar::contextMenuEvent(QContextMenuEvent* event) {
    QMenu* menu = newMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    for (const auto& mode : displayModes) {
        QAction* item = VQNSMenuItemCreate(QLatin1String(mode.title));
        item->setCheckable(true);
        item->setChecked(toolButtonStyle() == mode.style);
        connect(item, &QAction::triggered, [style = mode.style] {
            SettingsStore::shared()->setValue(displayModeKey(), int(style));
            for (const auto* controller : VQTagLibTableWindowController::controllers())
                for (QToolBar* toolbar : controller->window()->findChildren<VQTagLibTableWindowToolbar*>())
                    toolbar->setToolButtonStyle(style);
        });
        VQNSMenuAddItem(menu, item);
    }
    menu->popup(event->globalPos());
}

} // namespace lorimel
