#pragma once

#include <QAction>
#include <QObject>
#include <QString>
#include <functional>
#include <optional>

namespace lorimel {

// What somebody answers to the name of a command.
struct NamedCommand {
    std::function<bool()> isPossible;
    std::function<void()> run;
    std::function<void(QAction* item)> showState = {}; // a check mark, or a title that changes
};

// Answers the commands of a table.
class CommandTarget {
  public:
    virtual ~CommandTarget() = default;
    virtual std::optional<NamedCommand> answerCommand(const QString& name) = 0;
};

// Finds out who a command is for: "copy" is for the text editor that has the keyboard, or else for the cells
// around it. Menus, buttons and the desktop's actions hold its name.
//
// The first to answer is taken of: the focused widget and its parents, the window's page, the page's
// controller, the application's object. That is a `CommandTarget`, has an invokable method `copy(QObject*)`,
// whose argument is the sender, or is a text editor of Qt.
class Responder {
  public:
    // Who answers the action, starting at `from` (null: at the focus); null when nobody does.
    static QObject* target(const QString& action, QObject* from = nullptr);

    // Runs the action when somebody answers it and finds it possible now.
    static bool send(const QString& action, QObject* sender, QObject* from = nullptr);

    // Whether the action of a menu item or button is possible now. The item shows that, and its state.
    static bool validate(QAction* item);
    static bool isPossible(const QString& action, QObject* from = nullptr);

    // Gives the item its action. A trigger, by mouse or shortcut, asks once more whether it is possible. With
    // a target, that object alone is asked.
    static void setAction(QAction* item, const QString& action, QObject* target = nullptr);
    static QString action(const QAction* item);
    static QObject* itemTarget(const QAction* item);

    // Further links of the chain: `next` is asked right after `object`.
    static void setNext(QObject* object, QObject* next);
    static QObject* next(const QObject* object); // by default a widget's parent
    static void setApplication(QObject* object);
};

} // namespace lorimel
