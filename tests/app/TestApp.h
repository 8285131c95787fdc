/*
 * Runs the program inside a test, with its own settings and a temporary folder for songs. A test
 * copies songs into the folder, opens them as a window, and then edits or sends commands through
 * the controller it gets back. The destructor closes the windows that are left, so that the next
 * test starts without them.
 */
#pragma once

#include "app/VQTagLibTableApp.h"
#include "app/VQTagLibTableAppDelegate.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "commands/Files.h"
#include "files/Settings.h"
#include "platform/AppInfo.h"
#include "support/Alerts.h"
#include "support/EventLoop.h"
#include "support/OrdinaryPermissions.h"
#include "support/PrivateSettings.h"
#include "support/TestMedia.h"
#include "windows/Responder.h"
#include "windows/SheetRegistry.h"

namespace lorimel {

using Controller = VQTagLibTableWindowController;

// The program with all its windows.
class TestApp : public Alerts {
  public:
    TestApp() { Responder::setApplication(&delegate); }
    ~TestApp() {
        // A copy of the list, since closing a window takes it out of the original.
        const auto controllers = Controller::controllers();
        for (Controller* controller : controllers) controller->close();
        runPendingEvents();
        VQTagLibTableAppQuitInProgressCancel();
    }

    // The name may contain folders, as in "A/1.mp3". The result is the full path of the copy.
    std::string song(const QString& name) const { return TestMedia::copyTo(folder.path(name)).toStdString(); }

    // Opens the files as the file manager does, and waits until they are in their window.
    static Controller* open(const std::vector<std::string>& paths) {
        VQTagLibTableAppLoadFiles(paths);
        // Files are loaded under a sheet, so the window is complete only when none is open.
        waitUntil([] { return !SheetRegistry::anyOpen(); });
        runPendingEvents();
        return Controller::topController();
    }
    static void run(Controller* controller, const QString& command) {
        EXPECT_TRUE(Responder::send(command, nullptr, controller->tableView())) << command.toStdString();
    }
    static void edit(Controller* controller, int row, const QString& title) {
        controller->tableView()->recordController()->objectAtIndexSafe(row)->setValueForKey(title,
                                                                                            u"title"_s);
        // Tells the views of the change now instead of later, so a test can check right after the
        // edit. The file itself is not saved.
        controller->tableView()->recordController()->announceNow();
    }

    // Members are made in this order, so permissions and settings are in place before the
    // delegate.
    OrdinaryPermissions permissions; // before the first job starts a thread
    PrivateSettings settings;
    TempFolder folder;
    VQTagLibTableAppDelegate delegate;
};

} // namespace lorimel
