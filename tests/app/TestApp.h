#pragma once

#include <QApplication>
#include <QLabel>
#include <QPushButton>

#include "app/VQTagLibTableApp.h"
#include "app/VQTagLibTableAppDelegate.h"
#include "app/window/VQTagLibTableWindow.h"
#include "app/window/VQTagLibTableWindowController.h"
#include "core/Settings.h"
#include "msgbox/Alert.h"
#include "platform/window/Responder.h"
#include "platform/window/SheetRegistry.h"
#include "support/EventLoop.h"
#include "support/OrdinaryPermissions.h"
#include "support/PrivateSettings.h"
#include "support/TestMedia.h"

using Controller = VQTagLibTableWindowController;

// The program with all its windows.
class TestApp {
  public:
    TestApp() { Responder::setApplication(&delegate); }
    ~TestApp() {
        const auto controllers = Controller::controllers();
        for (Controller* controller : controllers) controller->close();
        runPendingEvents();
        VQTagLibTableAppQuitInProgressCancel();
    }

    std::string song(const QString& name) const { return TestMedia::copyTo(folder.path(name)).toStdString(); }

    // Opens the files as the file manager does, and waits until they are in their window.
    static Controller* open(const std::vector<std::string>& paths) {
        VQTagLibTableAppLoadFiles(paths);
        waitUntil([] { return !SheetRegistry::anyOpen(); });
        runPendingEvents();
        return Controller::topController();
    }
    static void edit(Controller* controller, int row, const QString& title) {
        controller->tableView()->recordController()->objectAtIndexSafe(row)->setValueForKey(title,
                                                                                            u"title"_s);
        controller->tableView()->notifyContentChanged();
    }

    // The question on the screen; null when nothing is asked.
    static VQAlert* alert() {
        for (QWidget* widget : QApplication::topLevelWidgets())
            if (auto* alert = qobject_cast<VQAlert*>(widget); alert && alert->isVisible()) return alert;
        return nullptr;
    }
    static QString alertText() {
        QStringList texts;
        if (const VQAlert* shown = alert())
            for (const auto* label : shown->findChildren<QLabel*>())
                if (label->pixmap().isNull()) texts.append(label->text());
        return texts.join(u'\n');
    }
    static void answer(const QString& title) {
        const QPointer<VQAlert> shown = alert();
        ASSERT_TRUE(shown) << "nothing is asked";
        const auto buttons = shown->buttons();
        const auto button = std::ranges::find(buttons, title, &QPushButton::text);
        ASSERT_NE(button, buttons.end()) << title.toStdString();
        (*button)->click();
        waitUntil([&] { return !shown; }); // the answer is acted on a moment later
    }

    OrdinaryPermissions permissions; // before the first job starts a thread
    PrivateSettings settings;
    TempFolder folder;
    VQTagLibTableAppDelegate delegate{{}};
};
