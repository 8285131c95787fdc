/*
 * Serves the toolbar commands that open a menu or a list of links. Each finds the visible button
 * that sent it and opens its popup there.
 */
#include <QToolButton>

#include "app/AppLinkMenus.h"
#include "app/MainMenu.h"
#include "app/MenuTable.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appinfo/AppLinks.h"
#include "appkit/Menus.h"
#include "platform/AppInfo.h"

namespace lorimel {

namespace {

// The button on the screen that has sent its command; null when a menu did.
QToolButton* buttonOf(const QObject* sender) {
    const auto* item = qobject_cast<const QAction*>(sender);
    // One action can have several views, in menus as well as toolbars, and a button among them may
    // be hidden; only a visible one can place the popup.
    const auto views = item ? item->associatedObjects() : QList<QObject*>();
    for (QObject* view : views)
        if (auto* button = qobject_cast<QToolButton*>(view); button && button->isVisible()) return button;
    return nullptr;
}

void popUp(QMenu* menu, const QObject* sender) {
    menu->setAttribute(Qt::WA_DeleteOnClose);
    // A menu that has opened deletes itself on closing. One that did not open never closes, so it
    // is deleted here.
    if (!VQNSMenuPopUp(menu, buttonOf(sender), ControlRegular, 0)) delete menu;
}

} // namespace

void VQTagLibTableWindowController::moveToWindowMenu(QObject* sender) {
    QMenu* menu = newMenu();
    VQTagLibMoveToWindowMenuFill(menu, *this);
    popUp(menu, sender);
}

void VQTagLibTableWindowController::exportMenu(QObject* sender) {
    QMenu* menu = newMenu();
    VQNSMenuCopyItems(menu, mainMenuWithTag(*window(), MenuExport));
    popUp(menu, sender);
}

void VQTagLibTableWindowController::openSupportURLToolbar(QObject* sender) {
    VQAppInfoNetworkLinksPopUp(buttonOf(sender), "main");
}

// One of the two is enough: a support address or a link with this tag.
bool VQTagLibTableWindowController::openSupportURLToolbarAccessible() const {
    return !VQBaseAppInfoGetSupportURL().empty() || !VQBaseAppInfoNetworkLinksForTag("main").empty();
}

} // namespace lorimel
