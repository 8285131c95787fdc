#include "app/VQTagLibTableApp.h"

#include <QApplication>

#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appkit/Windows.h"
#include "windows/WindowFrame.h"

namespace {
bool quitInProgress = false;
}

bool VQTagLibTableAppQuitRequest() {
    if (VQTagLibTableAppActivateModals()) {
        quitInProgress = false;
        QApplication::beep();
        return false;
    }
    quitInProgress = true;
    return VQTagLibTableWindowController::closeWindowsWithPrompt(true);
}

bool VQTagLibTableAppQuitInProgress() {
    return quitInProgress;
}

void VQTagLibTableAppQuitInProgressCancel() {
    quitInProgress = false;
}

bool VQTagLibTableAppCloseAll() {
    return VQTagLibTableWindowController::closeWindowsWithPrompt(false);
}

bool VQTagLibTableAppActivateModals() {
    return VQNSApplicationWindowActivateModals(&VQTagLibTableWindow::staticMetaObject,
                                               &VQTagLibTableWindowController::staticMetaObject);
}

void VQTagLibTableAppLoadFiles(const std::vector<std::string>& paths) {
    auto* controller = VQTagLibTableWindowController::controllerForLoadingNewFiles();
    WindowFrame::activate(controller->window());
    controller->tableView()->loadFiles(paths);
}

void VQTagLibTableAppNewWindow() {
    VQTagLibTableWindowController::createController();
}

void VQTagLibTableAppNewTab() {
    VQTagLibTableWindowController::createController(VQTagLibTableWindowController::OpenAsTab);
}
