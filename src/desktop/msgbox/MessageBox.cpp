/*
 * Asks the user through an alert from any thread and turns the pressed button into the answer its
 * caller understands. The question functions hand a fixed table of titles and answers to run,
 * which goes through VQMessageBoxRun and translates the result twice, for the block and for the
 * return value. On the main thread the alert is begun at once and VQAlertResultNone comes back, so
 * the returned answer is then the careful one and not the user's. A worker has the alert begun on
 * the main thread and, with VQMessageBoxFlagWaitOffMainThread, sleeps until it is answered.
 */
#include "msgbox/MessageBox.h"

#include <QPointer>
#include <memory>

#include "msgbox/AlertSheetController.h"
#include "platform/MainQueue.h"
#include "platform/Receiver.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

struct StandardBox {
    const char* defaultButton;
    const char* alternateButton;
    const char* otherButton;
    struct {
        int byDefault, byAlternate, byOther, byNone;
    } answers;

    // A result that stands for no button, such as VQAlertResultNone, falls to byNone. That is also
    // what a call which did not wait gets back.
    int answer(int result) const {
        switch (result) {
            case VQAlertResultDefault:
                return answers.byDefault;
            case VQAlertResultAlternate:
                return answers.byAlternate;
            case VQAlertResultOther:
                return answers.byOther;
            default:
                return answers.byNone;
        }
    }
};

constexpr int Cancel = VQMessageBoxAnswerCancel, Continue = VQMessageBoxAnswerContinue,
              Save = VQMessageBoxAnswerSave, DontSave = VQMessageBoxAnswerDontSave,
              Yes = VQMessageBoxAnswerYes, No = VQMessageBoxAnswerNo;
constexpr StandardBox saveDontSaveCancel{"Save", "Don't Save", "Cancel", {Save, DontSave, Cancel, Cancel}};
// Without a third button byOther cannot be pressed but still needs a harmless value. Escape gives
// result 0 and so No (6) here, while yesNoCancel turns the same 0 into Cancel (1).
constexpr StandardBox yesNo{"Yes", "No", nullptr, {Yes, No, No, No}};
constexpr StandardBox yesNoCancel{"Yes", "No", "Cancel", {Yes, No, Cancel, Cancel}};
constexpr StandardBox continueCancel{"Continue", "Cancel", nullptr, {Continue, Cancel, Cancel, Cancel}};

// The block may run long after this has returned, and it holds box by reference. So box must live
// as long as the program, as the constexpr tables above do; a local StandardBox would dangle.
int run(const StandardBox& box, QWidget* window, const QString& title, const QString& message, unsigned flags,
        QObject* receiver, const MessageBoxCompletion& block) {
    const MessageBoxOptions options{.title = title,
                                    .message = message,
                                    .defaultButton = QString::fromLatin1(box.defaultButton),
                                    .alternateButton = QString::fromLatin1(box.alternateButton),
                                    .otherButton = QString::fromLatin1(box.otherButton),
                                    .flags = flags};
    // The inner translation serves the block when the user answers, the outer one the caller right
    // now. On the main thread the outer one sees 0, so yesNo returns No even if the user presses
    // Yes later.
    return box.answer(VQMessageBoxRun(window, options, receiver, [&box, block](int result, bool suppressed) {
        if (block) block(box.answer(result), suppressed);
    }));
}

} // namespace

int VQMessageBoxRun(QWidget* window, const MessageBoxOptions& options, QObject* receiver,
                    MessageBoxCompletion completion) {
    // Bound to the receiver before the paths part, so that each of them carries the guarded
    // completion. An empty one stays empty, because the tests further down rely on that.
    if (completion) completion = heardBy(receiver, std::move(completion));
    if (MainQueue::isMain()) {
        VQAlertSheetController::begin(window, options, std::move(completion));
        return VQAlertResultNone;
    }
    // The QPointer turns null when the window is deleted, which looks the same as a call without a
    // window. hasWindow keeps the two apart: otherwise a question about a closed window would come
    // up as an alert standing alone. The options are copied, since the caller's may be gone when
    // this runs.
    const auto begin = [hasWindow = window != nullptr, window = QPointer<QWidget>(window),
                        options](const MessageBoxCompletion& completion) {
        if (!hasWindow || window)
            VQAlertSheetController::begin(window, options, completion);
        else if (completion) // the window was closed in the meantime
            completion(VQAlertResultNone, false);
    };
    if (!(options.flags & VQMessageBoxFlagWaitOffMainThread)) {
        MainQueue::post([begin, completion = std::move(completion)] { begin(completion); });
        return VQAlertResultNone;
    }

    struct Answer {
        int result = VQAlertResultNone;
        bool suppressed = false;
    };
    // Shared with the alert's completion, so that an answer arriving after the worker has stopped
    // waiting still has a place to go.
    const auto answer = std::make_shared<Answer>();
    const bool isAnswered = MainQueue::askAndWait([begin, answer](const MainQueue::Call& answered) {
        // The caller's completion is not passed on here, because it has to run on the worker. This
        // one is never empty, so a window closed in the meantime also leads to an answer and
        // releases the worker.
        begin([answer, answered](int result, bool suppressed) {
            *answer = {result, suppressed};
            // Must follow the assignment: it wakes the worker, which then reads the answer.
            answered();
        });
    });
    // Without an answer the shared one is not touched, as the main thread may still write to it. A
    // fresh Answer stands for result 0, not suppressed.
    const Answer given = isAnswered ? *answer : Answer();
    if (completion) completion(given.result, given.suppressed);
    return given.result;
}

int VQMessageBoxSaveDontSaveCancel(QWidget* window, const QString& title, const QString& message,
                                   QObject* receiver, MessageBoxCompletion block) {
    // With flags 0 this does not wait on a worker either, so the return value is Cancel in each
    // case and the user's choice comes through the block.
    return run(saveDontSaveCancel, window, title, message, 0, receiver, block);
}

int VQMessageBoxYesNo(QWidget* window, const QString& title, const QString& message, unsigned flags,
                      QObject* receiver, MessageBoxCompletion block) {
    return run(yesNo, window, title, message, flags, receiver, block);
}

int VQMessageBoxYesNoCancel(QWidget* window, const QString& title, const QString& message, unsigned flags,
                            QObject* receiver, MessageBoxCompletion block) {
    return run(yesNoCancel, window, title, message, flags, receiver, block);
}

int VQMessageBoxContinueCancel(QWidget* window, const QString& title, const QString& message, unsigned flags,
                               QObject* receiver, MessageBoxCompletion block) {
    return run(continueCancel, window, title, message, flags, receiver, block);
}

int VQMessageBoxWithCompletion(QWidget* window, const QString& title, const QString& message,
                               const QString& button, unsigned flags, QObject* receiver,
                               MessageBoxCompletion block, int expirationSeconds) {
    const MessageBoxOptions options{.title = title,
                                    .message = message,
                                    .defaultButton = button,
                                    .flags = flags,
                                    .expirationSeconds = expirationSeconds};
    // The result is ignored: the button, Escape and the end of the time all reach the block as
    // VQMessageBoxAnswerContinue. The suppression check box is the one thing that can differ.
    VQMessageBoxRun(window, options, receiver, [block = std::move(block)](int, bool suppressed) {
        if (block) block(VQMessageBoxAnswerContinue, suppressed);
    });
    // Tells nothing about whether the user has seen the message yet, unless a worker waited for
    // it.
    return VQMessageBoxAnswerContinue;
}

int VQMessageBoxOK(QWidget* window, const QString& title, const QString& message, unsigned flags,
                   QObject* receiver, MessageBoxCompletion block, int expirationSeconds) {
    return VQMessageBoxWithCompletion(window, title, message, u"OK"_s, flags, receiver, std::move(block),
                                      expirationSeconds);
}

int VQMessageBoxClose(QWidget* window, const QString& title, const QString& message, unsigned flags,
                      QObject* receiver, MessageBoxCompletion block, int expirationSeconds) {
    return VQMessageBoxWithCompletion(window, title, message, u"Close"_s, flags, receiver, std::move(block),
                                      expirationSeconds);
}

} // namespace lorimel
