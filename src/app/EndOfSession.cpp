/*
 * Asks about unsaved edits when the desktop ends the session, and closes the table windows when
 * the application is told to quit. The desktop's request must be settled before its handler
 * returns, while the program's questions answer through callbacks. waitFor bridges the two with an
 * event loop of its own.
 */
#include "app/EndOfSession.h"

#include <QApplication>
#include <QEventLoop>
#include <QPointer>
#include <QSessionManager>
#include <memory>
#include <optional>

#include "app/VQTagLibTableWindowController.h"
#include "commands/Files.h"
#include "msgbox/MessageBox.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

using Controller = VQTagLibTableWindowController;
using Answer = std::function<void(int)>;

// The desktop takes the return of its question for the answer. Nothing when the program ends meanwhile.
std::optional<int> waitFor(const std::function<void(const Answer&)>& ask) {
    struct Waiting {
        QEventLoop loop;
        std::optional<int> answer;
    };
    // Shared with the callback, which may outlive this function when the loop ends without an
    // answer.
    const auto waiting = std::make_shared<Waiting>();
    ask([waiting](int answer) {
        waiting->answer = answer;
        waiting->loop.quit();
    });
    // ask may answer at once. A quit() before exec() has no effect, so the loop would then wait
    // for an answer that has already come.
    if (!waiting->answer) waiting->loop.exec();
    return waiting->answer;
}

QList<QPointer<Controller>> withEdits() {
    QList<QPointer<Controller>> found;
    for (Controller* controller : Controller::controllers()) {
        // Ends the edit in an open cell first, so that text still being typed counts as well.
        controller->tableView()->tableView()->endEditing();
        if (controller->isModified()) found += controller;
    }
    return found;
}

bool save(Controller& controller) {
    // No answer counts as not saved, which keeps the session from ending.
    return waitFor([&](const Answer& answer) { controller.saveAllEdits(answer); }).value_or(false);
}

} // namespace

EndOfSession::EndOfSession() {
    connect(qApp, &QGuiApplication::commitDataRequest, this, &EndOfSession::prepare);
    qApp->installEventFilter(this);
}

void EndOfSession::prepare(QSessionManager& session) {
    session.setRestartCommand({QCoreApplication::applicationFilePath()}); // with the next session
    // When the desktop allows no questions, the session goes on ending without one.
    if (withEdits().isEmpty() || !session.allowsInteraction()) return;
    if (mayEnd())
        session.release();
    else
        session.cancel();
}

bool EndOfSession::mayEnd() {
    const auto edited = withEdits();
    if (edited.isEmpty()) return true;
    const auto answer =
        waitFor([](const Answer& answer) { askToSave(nullptr, u"Log Out"_s, nullptr, answer); });
    if (answer == VQMessageBoxAnswerDontSave) return true;
    // Stops at the first song list that is not saved. Windows may close while the questions are
    // open; their pointers are then null and count as done.
    return answer == VQMessageBoxAnswerSave && std::ranges::all_of(edited, [](const auto& controller) {
               return !controller || save(*controller);
           });
}

bool EndOfSession::eventFilter(QObject* object, QEvent* event) {
    if (object != qApp || event->type() != QEvent::Quit) return false;
    // Goes through a list of its own, as closing may change the one of the controllers.
    const auto controllers = Controller::controllers();
    for (Controller* controller : controllers) controller->close();
    // The event still has to reach the application, which does the quitting.
    return false;
}

} // namespace lorimel
