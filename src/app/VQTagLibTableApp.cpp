/*
 * Carries out requests that concern the whole program by handing them to the window controllers
 * and the preferences. A quit raises a flag that outlives the request, and the last table window
 * to close reads it to end the program. Whatever abandons the quit therefore has to lower the
 * flag.
 */
#include "app/VQTagLibTableApp.h"

#include <QApplication>

#include "app/VQTagLibTablePreferences.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "commands/Files.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

namespace lorimel {

namespace {
bool quitInProgress = false;
}

bool VQTagLibTableAppQuitRequest() {
    // A question already on the screen has to be answered first, so the request ends with a beep
    // and no quit in progress.
    if (VQTagLibTableAppActivateModals()) {
        quitInProgress = false;
        QApplication::beep();
        return false;
    }
    // Set before the windows are asked, because an answer may close them after this function has
    // returned, and windowWillClose looks at the flag then.
    quitInProgress = true;
    if (!VQTagLibTableWindowController::closeWindowsWithPrompt(true)) return false;
    VQTagLibTablePreferences::close();
    return true;
}

bool VQTagLibTableAppQuitInProgress() {
    return quitInProgress;
}

void VQTagLibTableAppQuitInProgressCancel() {
    quitInProgress = false;
}

bool VQTagLibTableAppCloseAll() {
    if (!VQTagLibTableWindowController::closeWindowsWithPrompt(false)) return false;
    VQTagLibTablePreferences::close();
    return true;
}

bool VQTagLibTableAppActivateModals() {
    QWidget* front = nullptr;
    for (const auto* controller : VQTagLibTableWindowController::fromFrontToBack()) {
        // Windows without a sheet are passed over. The first match is the frontmost and gets
        // activated, the others are just restored.
        if (!SheetRegistry::sheetOf(controller->window())) continue;
        WindowFrame::restore(controller->window());
        if (!front) front = controller->window();
    }
    WindowFrame::activate(front);
    return front != nullptr;
}

void VQTagLibTableAppLoadFiles(const std::vector<std::string>& paths) {
    auto* controller = VQTagLibTableWindowController::controllerForLoadingNewFiles();
    WindowFrame::activate(controller->window());
    openFiles(controller->tableView()->table(), paths);
}

void VQTagLibTableAppNewWindow() {
    VQTagLibTableWindowController::createController();
}

void VQTagLibTableAppNewTab() {
    VQTagLibTableWindowController::createController(VQTagLibTableWindowController::OpenAsTab);
}

void VQTagLibTableAppPreferencesShow() {
    VQTagLibTableAppQuitInProgressCancel();
    VQTagLibTablePreferences::show();
}

} // namespace lorimel
