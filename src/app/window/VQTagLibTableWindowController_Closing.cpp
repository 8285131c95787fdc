/*
 * Decides whether one window, the tabs of one frame or all windows may close, and asks the user
 * where something could be lost. The methods that ask return true when closing may go ahead at
 * once and false when the windows stay for now; the answer comes later in a callback, which closes
 * them through close. That method sets m_mayClose, so the second close event passes without a
 * question. Answers that keep a window also cancel a quit in progress, which would otherwise go on
 * waiting. A single window gets its own question, several share one.
 */
#include <QApplication>
#include <QCloseEvent>
#include <algorithm>

#include "app/VQTagLibTableApp.h"
#include "app/window/VQTagLibTableWindow.h"
#include "app/window/VQTagLibTableWindowController.h"
#include "appkit/Windows.h"
#include "core/Settings.h"
#include "msgbox/MessageBox.h"
#include "platform/window/SheetRegistry.h"
#include "platform/window/WindowFrame.h"

using namespace Qt::StringLiterals;

// ---- One window

// The window's own close event asks `windowShouldClose`, so that every way of closing meets the same
// questions.
bool VQTagLibTableWindowController::closeWindowWithPrompt() {
    return m_window->close();
}

void VQTagLibTableWindowController::performClose(QObject*) {
    closeWindowWithPrompt();
}

void VQTagLibTableWindowController::close() {
    // Must be set before the window closes, or windowShouldClose would ask again. Changes not
    // saved by now are lost.
    m_mayClose = true;
    m_window->close();
}

void VQTagLibTableWindowController::saveAndClose() {
    // Saving may end later, so the window closes only in the callback. A failure keeps it open
    // with its changes; the guarded pointer covers a controller that has gone in the meantime.
    tableView()->saveObjectsModified(tableView()->recordController()->unarrangedObjects(), false,
                                     [self = QPointer(this)](bool success) {
                                         if (!success)
                                             VQTagLibTableAppQuitInProgressCancel();
                                         else if (self)
                                             self->close();
                                     });
}

bool VQTagLibTableWindowController::windowShouldClose() {
    if (m_mayClose) return true;
    // A window with a sheet cannot take another question, so it comes to the front to have the
    // first one answered.
    if (VQNSWindowTabHasAttachedSheet(m_window)) {
        WindowFrame::activate(m_window);
        return false;
    }
    // Before isModified is asked, so that a value still being typed counts as a change.
    tableView()->tableView()->endEditing();
    const QString title = u"Close Window"_s;
    const QPointer<VQTagLibTableWindowController> self = this;
    if (isModified()) {
        VQMessageBoxSaveDontSaveCancel(
            m_window, title,
            u"Do you want to save the changes?\nYour changes will be lost if you don't save them."_s,
            [self](int answer, bool) {
                if (answer == VQMessageBoxAnswerCancel || !self)
                    VQTagLibTableAppQuitInProgressCancel();
                else if (answer == VQMessageBoxAnswerSave)
                    self->saveAndClose();
                else
                    self->close();
            });
        return false;
    }
    // An empty window closes without a question, and so does an unmodified one when the
    // confirmation is switched off.
    if (isEmpty() || !VQTableSettingShowConfirmationBeforeClosingTheWindow()) return true;
    VQMessageBoxYesNo(m_window, title, u"Do you want to close the window?"_s,
                      VQMessageBoxFlagSuppressionButton, [self](int answer, bool suppressed) {
                          // Kept whatever the answer is, so even a No ends these questions for the
                          // future.
                          if (suppressed) VQTableSettingShowConfirmationBeforeClosingTheWindow(false);
                          if (answer == VQMessageBoxAnswerYes && self)
                              self->close();
                          else
                              VQTagLibTableAppQuitInProgressCancel();
                      });
    return false;
}

// ---- Several windows

namespace {

using Controller = VQTagLibTableWindowController;
using Controllers = QList<QPointer<Controller>>; // closing one changes every other list

// The top window first, then the others from front to back; of one frame or of all.
Controllers controllersIn(const QWidget* frame) {
    Controllers controllers;
    VQNSApplicationWindowEnumerate(
        &VQTagLibTableWindow::staticMetaObject, &Controller::staticMetaObject, {}, 0,
        [&](QMainWindow* window) {
            // Without a frame each window counts; with one, only the tabs that lie in it.
            if (!frame || window->window() == frame)
                controllers.append(qobject_cast<Controller*>(VQNSWindowController(window)));
        });
    return controllers;
}

bool isAsking(const Controller* controller) {
    return SheetRegistry::sheetOf(controller->window()) != nullptr;
}

bool isFilled(const Controller* controller) {
    return !controller->isEmpty();
}

// What needs the user's care comes to the front.
void showAll(const Controllers& controllers) {
    for (Controller* controller : controllers) VQNSWindowDeminiaturize(controller->window());
    // The list runs from front to back, so this finds the frontmost modified window, and failing
    // that the frontmost one with content. If all are empty, nothing is activated and there is no
    // beep.
    auto front = std::ranges::find_if(controllers, &Controller::isModified);
    if (front == controllers.end()) front = std::ranges::find_if(controllers, isFilled);
    if (front == controllers.end()) return;
    WindowFrame::activate((*front)->window());
    QApplication::beep();
}

bool closeWithoutPrompt(const Controllers& controllers) {
    bool isBlocked = false;
    for (const QPointer<Controller>& controller : controllers) {
        // Closing one window may destroy another controller of the list, whose pointer is then
        // null.
        if (!controller) continue;
        // A window with an open question stays and blocks the whole, but the loop goes on and
        // closes the others.
        if (isAsking(controller)) {
            isBlocked = true;
            VQNSWindowDeminiaturize(controller->window());
        } else {
            controller->close();
        }
    }
    if (!isBlocked) return true;
    VQNSApplicationActivate();
    VQTagLibTableAppQuitInProgressCancel();
    QApplication::beep();
    return false;
}

// The words and the manner of one kind of closing. closesHarmlessFirst lets windows without
// anything to lose go before the question; quitting does not, so a quit that is cancelled at the
// shared question leaves all windows open.
struct Purpose {
    const char* title;
    const char* thing;
    const char* before;
    const char* andAlso;
    const char* discard;
    bool closesHarmlessFirst;
};
constexpr Purpose quit{"Quit Lorimel", "window", "quitting", " and quit", "Discard Changes and Quit", false};
constexpr Purpose closeAll{"Close All", "window", "closing all windows", "", "Discard Changes and Quit",
                           true};
constexpr Purpose closeTabs{"Close Window", "tab", "closing the window", "", "Discard Changes", true};

QString countOf(qsizetype count, const char* thing) {
    return QString::number(count) + u' ' + QLatin1String(thing) + (count > 1 ? "s"_L1 : ""_L1);
}

bool closeWithPrompt(const Purpose& purpose, QWidget* frame) {
    Controllers controllers = controllersIn(frame);
    // Unfinished edits must be in the data before isModified is asked below. A single window does
    // this in windowShouldClose.
    if (controllers.size() > 1)
        for (const auto& controller : controllers) controller->tableView()->tableView()->endEditing();
    const bool confirms = VQTableSettingShowConfirmationBeforeClosingTheWindow();
    if (purpose.closesHarmlessFirst && controllers.size() > 1) {
        // Of five windows, two modified and three empty, the three close here and the question is
        // about two. One that has content but no changes goes too when no confirmation is wanted.
        for (const auto& controller : controllers)
            if (!isAsking(controller) && !controller->isModified() && (controller->isEmpty() || !confirms))
                controller->close();
        // Gathered anew, as the sizes below must not count windows that have just closed.
        controllers = controllersIn(frame);
    }
    if (controllers.isEmpty()) return true;
    // The window's own question also offers to save, which the shared one does not.
    if (controllers.size() == 1) return controllers.first()->closeWindowWithPrompt();

    // Another question on top would not help, so the open ones are brought up and this attempt
    // ends.
    if (std::ranges::any_of(controllers, isAsking)) {
        VQTagLibTableAppActivateModals();
        VQTagLibTableAppQuitInProgressCancel();
        QApplication::beep();
        return false;
    }

    QWidget* parent = frame ? controllers.first()->window() : nullptr;
    const QString title = QLatin1String(purpose.title);
    // hadFrame tells a frame that has gone since from none given. Both are null by then, and
    // controllersIn would take the first for all windows and close those of other frames too. The
    // list is made at the answer, because windows may have come or gone.
    const auto answered = [frame = QPointer(frame), hadFrame = frame != nullptr](bool closes) {
        if (!closes)
            VQTagLibTableAppQuitInProgressCancel();
        else if (frame || !hadFrame)
            closeWithoutPrompt(controllersIn(frame));
    };
    if (const auto modified = std::ranges::count_if(controllers, &Controller::isModified)) {
        showAll(controllers);
        VQMessageBoxOptions options;
        options.title = title;
        options.message =
            u"You have %1 with modified data. Do you want to review your changes before "
            "%2?\n\nYour changes will be lost if you don't save them."_s.arg(countOf(modified, purpose.thing),
                                                                             QLatin1String(purpose.before));
        options.defaultButton = u"Review Changes"_s;
        options.alternateButton = QLatin1String(purpose.discard);
        VQMessageBoxRun(parent, options,
                        [answered](int button, bool) { answered(button == VQAlertResultAlternate); });
        return false;
    }
    if (confirms && std::ranges::any_of(controllers, isFilled)) {
        showAll(controllers);
        // Quitting with three windows asks "Do you want to close all 3 windows and quit?"; for the
        // other purposes the last part is empty.
        VQMessageBoxYesNo(parent, title,
                          u"Do you want to close all %1%2?"_s.arg(countOf(controllers.size(), purpose.thing),
                                                                  QLatin1String(purpose.andAlso)),
                          VQMessageBoxFlagSuppressionButton | VQMessageBoxFlagAlternateIsDefault,
                          [answered](int answer, bool suppressed) {
                              if (suppressed) VQTableSettingShowConfirmationBeforeClosingTheWindow(false);
                              answered(answer == VQMessageBoxAnswerYes);
                          });
        return false;
    }
    // Reached when nothing is modified and either no confirmation is wanted or all windows are
    // empty.
    return closeWithoutPrompt(controllers);
}

} // namespace

bool VQTagLibTableWindowController::closeWindowsWithPrompt(bool quits) {
    return closeWithPrompt(quits ? quit : closeAll, nullptr);
}

bool VQTagLibTableWindowController::eventFilter(QObject* object, QEvent* event) {
    auto* frame = qobject_cast<QWidget*>(object);
    // A frame with a single tab keeps its normal close event, which leads to that window's own
    // question.
    if (event->type() != QEvent::Close || VQNSWindowTabGetArray(frame).size() < 2) return false;
    // Accepted only when the tabs could close at once; otherwise the frame stays until the answer
    // closes them. Returning true keeps the event from the frame's own handler, which would act on
    // it a second time.
    event->setAccepted(closeWithPrompt(closeTabs, frame));
    return true;
}
