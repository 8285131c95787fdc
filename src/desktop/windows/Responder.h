#pragma once

#include <QAction>
#include <QObject>
#include <QString>

namespace lorimel {

// Answers commands that are no methods.
class CommandTarget {
  public:
    virtual ~CommandTarget() = default;
    virtual bool answersCommand(const QString& name) const = 0;
    virtual bool isCommandPossible(const QString& name) const = 0; // of one it answers
    virtual void runCommand(const QString& name, QObject* sender) = 0;
};

// Commands travel by name. Whoever answers the command "copy" has an invokable method `copy(QObject*)`,
// whose argument is the sender, and beside it, when it is not always possible, `copyAccessible()`.
//
// Or it is a `CommandTarget`, whose commands are rows of a table.
//
// The first to answer is taken of: the focused widget and its parents, the window's page, the page's
// controller, the application's object. Text editors answer the Edit commands by themselves.
class Responder {
  public:
    // Who answers the action, starting at `from` (null: at the focus); null when nobody does.
    static QObject* target(const QString& action, QObject* from = nullptr);

    // Runs the action when somebody answers it and finds it possible now.
    static bool send(const QString& action, QObject* sender, QObject* from = nullptr);

    // Whether the action of a menu item or button is possible now; sets its enabled state. A target with an
    // invokable `validateItem(QAction*)`, which answers a bool, is asked before the `...Accessible` method
    // and may also change the item's text or check mark.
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
