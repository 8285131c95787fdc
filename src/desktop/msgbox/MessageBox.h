#pragma once

#include <QPushButton>
#include <QString>
#include <QWidget>
#include <functional>

namespace lorimel {

class Alert;
class VQKeyboardNavigator;

// Questions and messages. None of these functions waits for the user on the main thread: the answer comes to
// the block, unless its receiver is gone by then; without a receiver it always comes. Texts are shown exactly
// as they are.

enum VQMessageBoxFlags : unsigned {
    VQMessageBoxFlagSuppressionButton = 0x01, // with the check box "Do not show this message again"
    VQMessageBoxFlagIgnoreEscape = 0x02,
    VQMessageBoxFlagWaitOffMainThread = 0x04,    // a worker waits for the answer and gets it as the result
    VQMessageBoxFlagNoKeyboardNavigation = 0x08, // for boxes with text fields of several lines
    VQMessageBoxFlagAlternateIsDefault = 0x10,   // Return presses the alternate button
    VQMessageBoxFlagOtherIsDefault = 0x20,
    VQMessageBoxFlagStayInFront = 0x40, // of all windows; only without a parent window
    // Tells how something has ended that takes long: it waits until the user is back from another program, as
    // long as its parent window is there.
    VQMessageBoxFlagOutcome = 0x80,
};

enum AlertResult {
    VQAlertResultNone = 0, // Escape or time over
    VQAlertResultDefault = 100,
    VQAlertResultAlternate = 101,
    VQAlertResultOther = 102,
};

enum MessageBoxAnswer {
    VQMessageBoxAnswerCancel = 1,
    VQMessageBoxAnswerContinue = 2, // also the answer of every box with a single button
    VQMessageBoxAnswerSave = 3,
    VQMessageBoxAnswerDontSave = 4,
    VQMessageBoxAnswerYes = 5,
    VQMessageBoxAnswerNo = 6,
};

using MessageBoxCompletion = std::function<void(int answer, bool suppressed)>;
using AlertButtonAction = std::function<bool(QPushButton*)>; // false keeps the alert open
using AlertInitBlock = std::function<void(Alert&, VQKeyboardNavigator*)>;

// A button without a title is not there; a box without any gets "OK". The title "Cancel" takes Escape.
struct MessageBoxOptions {
    QString title = {}, message = {};
    QString defaultButton = {}, defaultButtonHint = {};
    QString alternateButton = {}, alternateButtonHint = {};
    QString otherButton = {}, otherButtonHint = {};
    unsigned flags = 0;
    QWidget* accessoryView = nullptr; // goes over to the alert, which deletes it after the completion
    AlertInitBlock initBlock = {};    // when the alert is on the screen; no navigator with that flag
    AlertButtonAction defButtonAction = {}, altButtonAction = {}, othButtonAction = {};
    int expirationSeconds = 0;          // then the alert closes without an answer
    int hideAlternateButtonSeconds = 0; // so long the alternate button cannot be pressed
};

// From any thread; without a window the alert stands alone. The completion gets an AlertResult. It runs on
// the main thread, or on the calling worker when that waits; only such a worker gets the result returned,
// others 0.
int VQMessageBoxRun(QWidget* window, const MessageBoxOptions& options, QObject* receiver = nullptr,
                    MessageBoxCompletion completion = {});

// Boxes that answer with a MessageBoxAnswer; Escape and the end of the time count as the careful answer.
int VQMessageBoxSaveDontSaveCancel(QWidget* window, const QString& title, const QString& message,
                                   QObject* receiver, MessageBoxCompletion block);
int VQMessageBoxYesNo(QWidget* window, const QString& title, const QString& message, unsigned flags,
                      QObject* receiver, MessageBoxCompletion block);
int VQMessageBoxYesNoCancel(QWidget* window, const QString& title, const QString& message, unsigned flags,
                            QObject* receiver, MessageBoxCompletion block);
int VQMessageBoxContinueCancel(QWidget* window, const QString& title, const QString& message, unsigned flags,
                               QObject* receiver, MessageBoxCompletion block);
int VQMessageBoxWithCompletion(QWidget* window, const QString& title, const QString& message,
                               const QString& button, unsigned flags, QObject* receiver,
                               MessageBoxCompletion block, int expirationSeconds = 0);
int VQMessageBoxOK(QWidget* window, const QString& title, const QString& message, unsigned flags = 0,
                   QObject* receiver = nullptr, MessageBoxCompletion block = {}, int expirationSeconds = 0);
int VQMessageBoxClose(QWidget* window, const QString& title, const QString& message, unsigned flags = 0,
                      QObject* receiver = nullptr, MessageBoxCompletion block = {},
                      int expirationSeconds = 0);

} // namespace lorimel
