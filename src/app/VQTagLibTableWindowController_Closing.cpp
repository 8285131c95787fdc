/*
 * Decides whether one table window, the tabs of a frame or all windows may close, and asks the
 * user first where edits, rows or settings call for it. A single window goes through its close
 * event to windowShouldClose, which either lets it close or refuses and leaves the closing to the
 * answer of a question. Several windows go through ClosingOfMany, which puts one question for them
 * together and looks up the open windows again once it is answered. A closing that goes ahead ends
 * in close(), which sets m_mayClose so that the next close event passes unasked.
 */
#include <QApplication>
#include <QCloseEvent>
#include <algorithm>

#include "app/VQTagLibTableApp.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appinfo/RatingPrompt.h"
#include "commands/Files.h"
#include "commands/TableSettings.h"
#include "msgbox/MessageBox.h"
#include "text/Phrases.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Closing the window would take the question away, and with the last one the program.
bool isKeptByRatingPrompt() {
    const bool isAsking = VQRatelureIncrementSigEvent();
    if (isAsking) VQTagLibTableAppQuitInProgressCancel();
    return isAsking;
}

} // namespace

// ---- One window

// The window's own close event asks `windowShouldClose`, so that every way of closing meets the same
// questions.
bool VQTagLibTableWindowController::closeWindowWithPrompt() {
    // False can mean that a question has just been put; the window may then still close later,
    // through the answer.
    return m_window->close();
}

// Closes without any question: the flag makes windowShouldClose return at its first line, so edits
// that are not saved are lost. Callers must have settled that before.
void VQTagLibTableWindowController::close() {
    m_mayClose = true;
    m_window->close();
}

// A moment passes between an answer and what it does: enough for a new edit.
void VQTagLibTableWindowController::closeUnlessModified() {
    tableView()->tableView()->endEditing();
    // The flag is assigned, not just set. With a new edit it becomes false, and the close event
    // below then leads to the question about saving again instead of dropping the edit.
    m_mayClose = !isModified();
    m_window->close();
}

void VQTagLibTableWindowController::saveAllEdits(const WhenSaved& done) {
    tableView()->tableView()->endEditing();
    Table& table = tableView()->table();
    // The unarranged objects include the rows that a filter hides, so that hidden edits are saved
    // too.
    saveEdits(table, table.records.unarrangedObjects(), Tell::Failures, done);
}

void VQTagLibTableWindowController::saveAndClose() {
    // Saving may finish after this controller is gone, hence the guarded pointer. A failure calls
    // off a quit in progress and leaves the window open; success goes through closeUnlessModified,
    // which catches edits made during the saving.
    saveAllEdits([self = QPointer(this)](bool success) {
        if (!success)
            VQTagLibTableAppQuitInProgressCancel();
        else if (self)
            self->closeUnlessModified();
    });
}

// The order of the checks matters: the pass from an earlier answer, an open sheet, edits, an empty
// table, the confirmation setting and last the rating prompt. Edits are thus asked about even when
// the confirmation is turned off.
bool VQTagLibTableWindowController::windowShouldClose() {
    if (m_mayClose) return true;
    tableView()->tableView()->endEditing();
    // A sheet on any tab of the group stops the closing, and the tabs that have one are brought
    // forward so that the user can answer there.
    if (SheetRegistry::groupHasSheet(m_window)) {
        for (QMainWindow* tab : WindowFrame::tabs(m_window))
            if (SheetRegistry::sheetOf(tab)) WindowFrame::activate(tab);
        return false;
    }
    const QString title = u"Close Window"_s;
    const QPointer<VQTagLibTableWindowController> self = this;
    if (isModified()) {
        askToSave(m_window, title, nullptr, [self](int answer) {
            // A window that has gone while the question stood counts like a cancel, so a quit does
            // not go on by itself.
            if (answer == VQMessageBoxAnswerCancel || !self)
                VQTagLibTableAppQuitInProgressCancel();
            else if (answer == VQMessageBoxAnswerSave)
                self->saveAndClose();
            else
                self->close();
        });
        return false;
    }
    if (isEmpty()) return true;
    if (!VQTableSettingShowConfirmationBeforeClosingTheWindow()) return !isKeptByRatingPrompt();
    VQMessageBoxYesNo(m_window, title, u"Do you want to close the window?"_s,
                      VQMessageBoxFlagSuppressionButton, nullptr, [self](int answer, bool suppressed) {
                          // The choice is stored whatever the answer: No with the box ticked keeps
                          // this window but still turns off later confirmations.
                          if (suppressed) VQTableSettingShowConfirmationBeforeClosingTheWindow(false);
                          if (answer != VQMessageBoxAnswerYes || !self)
                              VQTagLibTableAppQuitInProgressCancel();
                          else if (!isKeptByRatingPrompt())
                              self->closeUnlessModified();
                      });
    return false;
}

// ---- Several windows

namespace {

using Controller = VQTagLibTableWindowController;
using Controllers = QList<QPointer<Controller>>; // closing one changes every other list

// The wording and the one rule that differ between the ways of closing several windows. The texts
// are pieces of sentences: `andAlso` brings its own leading blank because it is joined straight to
// the count, and is empty where nothing follows the closing.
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
constexpr Purpose closeTabs{"Close Window", "tab", "closing the window", "", "Discard Changes", false};

bool isAsking(const Controller* controller) {
    return SheetRegistry::sheetOf(controller->window()) != nullptr;
}

bool isFilled(const Controller* controller) {
    return !controller->isEmpty();
}

// Closes all windows, or all tabs of a frame, with one question for them together. Whoever answers it finds
// the windows that are open then.
class ClosingOfMany {
  public:
    ClosingOfMany(const Purpose& purpose, QWidget* frame)
        : m_purpose(&purpose), m_frame(frame), m_isOneFrame(frame != nullptr) {}

    // True means that nothing is left to close or that all has been closed at once. False means
    // that a sheet blocks the closing or that a question is now open, whose answer does the rest.
    bool start() const {
        Controllers windows = controllers();
        if (windows.size() > 1) {
            // Editing ends before anything is judged by isModified(). A single window needs no
            // such step here, since windowShouldClose does it.
            endEditing(windows);
            if (m_purpose->closesHarmlessFirst) {
                closeHarmless(windows);
                // The list is taken again because the closed windows must no longer count. Of
                // three windows, two empty and one modified, the two go here, and the last is then
                // asked about on its own.
                windows = controllers();
            }
        }
        if (windows.isEmpty()) return true;
        // One window gets its own question, which can offer to save.
        if (windows.size() == 1) return windows.first()->closeWindowWithPrompt();

        // A new question must not come on top of one that waits for an answer, so one sheet in any
        // of the windows calls off the whole closing.
        if (std::ranges::any_of(windows, isAsking)) {
            VQTagLibTableAppActivateModals();
            callOff();
            QApplication::beep();
        } else if (std::ranges::any_of(windows, &Controller::isModified)) {
            askToReview(windows);
        } else if (VQTableSettingShowConfirmationBeforeClosingTheWindow() &&
                   std::ranges::any_of(windows, isFilled)) {
            askToClose(windows);
        } else {
            return close();
        }
        return false;
    }

  private:
    // The top window first, then the others from front to back.
    Controllers controllers() const {
        // window()->window() is the outermost widget, so the tabs of one frame all match the same
        // m_frame.
        Controllers found;
        for (Controller* controller : Controller::fromFrontToBack())
            if (!m_isOneFrame || controller->window()->window() == m_frame) found.append(controller);
        return found;
    }

    static void endEditing(const Controllers& windows) {
        for (const auto& window : windows) window->tableView()->tableView()->endEditing();
    }

    static void closeHarmless(const Controllers& windows) {
        const bool confirms = VQTableSettingShowConfirmationBeforeClosingTheWindow();
        // With the confirmation on, filled windows stay for the common question. With it off, only
        // edits or an open sheet keep a window here.
        for (const auto& window : windows)
            if (!isAsking(window) && !window->isModified() && (window->isEmpty() || !confirms))
                window->close();
    }

    void askToReview(const Controllers& windows) const {
        showAll(windows);
        MessageBoxOptions options;
        options.title = QLatin1String(m_purpose->title);
        options.message =
            u"You have %1 with modified data. Do you want to review your changes before %2?\n\n"
            "Your changes will be lost if you don't save them."_s.arg(
                countPhrase(int(std::ranges::count_if(windows, &Controller::isModified)),
                            QLatin1String(m_purpose->thing)),
                QLatin1String(m_purpose->before));
        options.defaultButton = u"Review Changes"_s;
        options.alternateButton = QLatin1String(m_purpose->discard);
        // The lambda copies the whole object, because start() is called on a temporary that is
        // gone when the answer comes. Only the discard button closes; the review button calls off,
        // so that the windows stay open for the user to look through.
        VQMessageBoxRun(parentOfQuestion(windows), options, nullptr, [*this](int button, bool) {
            if (button == VQAlertResultAlternate)
                close();
            else
                callOff();
        });
    }

    void askToClose(const Controllers& windows) const {
        showAll(windows);
        VQMessageBoxYesNo(parentOfQuestion(windows), QLatin1String(m_purpose->title),
                          u"Do you want to close all %1%2?"_s.arg(
                              countPhrase(int(windows.size()), QLatin1String(m_purpose->thing)),
                              QLatin1String(m_purpose->andAlso)),
                          VQMessageBoxFlagSuppressionButton | VQMessageBoxFlagAlternateIsDefault, nullptr,
                          [*this](int answer, bool suppressed) {
                              if (suppressed) VQTableSettingShowConfirmationBeforeClosingTheWindow(false);
                              if (answer != VQMessageBoxAnswerYes) return callOff();
                              // The windows may have changed while the question stood, so they are
                              // looked up and checked again. If one has been edited since, Yes
                              // leads to the question about changes and not straight to closing.
                              const Controllers now = controllers();
                              endEditing(now);
                              if (std::ranges::any_of(now, &Controller::isModified))
                                  askToReview(now);
                              else
                                  close();
                          });
    }

    QWidget* parentOfQuestion(const Controllers& windows) const {
        // Tabs of one frame have the question attached to that frame; a question about all windows
        // belongs to none of them.
        return m_isOneFrame ? windows.first()->window() : nullptr;
    }

    // What needs the user's care comes to the front.
    static void showAll(const Controllers& windows) {
        for (const auto& window : windows) WindowFrame::restore(window->window());
        // A modified window is preferred, then one with rows. The search must find one, as it is
        // dereferenced below: askToReview is called only with a modified window in the list,
        // askToClose only with a filled one.
        auto front = std::ranges::find_if(windows, &Controller::isModified);
        if (front == windows.end()) front = std::ranges::find_if(windows, isFilled);
        WindowFrame::activate((*front)->window());
        QApplication::beep();
    }

    // Without a question, but not under one.
    bool close() const {
        // Windows with a sheet are left open and restored, the others are closed with their edits
        // dropped. One that stays is enough to call off a quit and return false.
        bool isBlocked = false;
        const Controllers windows = controllers();
        for (const auto& window : windows) {
            if (!isAsking(window)) {
                window->close();
            } else {
                isBlocked = true;
                WindowFrame::restore(window->window());
            }
        }
        if (!isBlocked) return true;
        WindowFrame::activate(WindowFrame::main());
        callOff();
        QApplication::beep();
        return false;
    }

    static void callOff() { VQTagLibTableAppQuitInProgressCancel(); }

    // Points to one of the constants above, which live as long as the program, so the copies in
    // the lambdas stay valid.
    const Purpose* m_purpose;
    QPointer<QWidget> m_frame;
    // Kept apart from m_frame, which turns null when the frame is destroyed. Without it a late
    // answer about one frame would then apply to all windows; with it, it finds none.
    bool m_isOneFrame;
};

} // namespace

bool VQTagLibTableWindowController::closeWindowsWithPrompt(bool quits) {
    return ClosingOfMany(quits ? quit : closeAll, nullptr).start();
}

bool VQTagLibTableWindowController::eventFilter(QObject* object, QEvent* event) {
    auto* frame = qobject_cast<QWidget*>(object);
    // With fewer than two tabs the event goes on to the usual handling, where the window asks for
    // itself.
    if (event->type() != QEvent::Close || WindowFrame::tabs(frame).size() < 2) return false;
    // The frame closes now only if start() has closed all its tabs; otherwise the event is
    // refused, and returning true keeps it from being handled a second time.
    event->setAccepted(ClosingOfMany(closeTabs, frame).start());
    return true;
}

} // namespace lorimel
