/*
 * Finds the object that answers a command's name and runs the command there. A menu item carries
 * the name, and perhaps a fixed target, as properties; when it is triggered or validated, the
 * chain is walked from the focus through links and parent widgets to the application's object. The
 * first that answers yields a command with a test and an action, and the test is made right before
 * the action. Nothing is remembered between calls, so the answer follows the focus.
 */
#include "windows/Responder.h"

#include <QApplication>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QMetaMethod>
#include <QPlainTextEdit>
#include <QPointer>
#include <QTextEdit>
#include <iterator>

#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char actionProperty[] = "commandAction";
constexpr char targetProperty[] = "commandTarget";
constexpr char nextProperty[] = "nextResponder";

// Never deleted, so it can still be used while other static objects are being destroyed at exit.
// The reference lets setApplication replace the pointer.
QPointer<QObject>& applicationObject() {
    static auto* const object = new QPointer<QObject>;
    return *object;
}

// The Edit commands of Qt's text widgets: slots without an argument, possible under a condition.
struct EditCommand {
    const char* action;
    const char* slot;
    bool needsSelection;
    bool changesText;
};
// The action is the name that items carry, the slot is what the editor is told to do; two names
// may lead to the same slot.
constexpr EditCommand editCommands[] = {
    {"copy", "copy", true, false},
    {"cut", "cut", true, true},
    {"paste", "paste", false, true},
    {"delete", "del", true, true},
    {"deleteSelectedContent", "del", true, true},
    {"selectAll", "selectAll", false, false},
    {"undo", "undo", false, true},
    {"redo", "redo", false, true},
};

struct EditorState {
    bool hasSelection, isReadOnly, canUndo, canRedo;
};

// Empty for anything that is not a text editor, which answerOf uses as its test. QTextEdit and
// QPlainTextEdit have no common base with these methods, hence the generic lambda.
std::optional<EditorState> editorState(const QObject* object) {
    if (const auto* line = qobject_cast<const QLineEdit*>(object))
        return EditorState{line->hasSelectedText(), line->isReadOnly(), line->isUndoAvailable(),
                           line->isRedoAvailable()};
    const auto ofDocument = [](const auto* edit) {
        return EditorState{edit->textCursor().hasSelection(), edit->isReadOnly(),
                           edit->document()->isUndoAvailable(), edit->document()->isRedoAvailable()};
    };
    if (const auto* edit = qobject_cast<const QTextEdit*>(object)) return ofDocument(edit);
    if (const auto* edit = qobject_cast<const QPlainTextEdit*>(object)) return ofDocument(edit);
    return std::nullopt;
}

// Undo and redo count as changes, so a read-only editor refuses them even when its document has
// steps to undo.
bool isPossible(const EditCommand& command, const EditorState& editor) {
    if (command.needsSelection && !editor.hasSelection) return false;
    if (command.changesText && editor.isReadOnly) return false;
    const QLatin1String name(command.action);
    return name == "undo"_L1 ? editor.canUndo : name == "redo"_L1 ? editor.canRedo : true;
}

void run(const EditCommand& command, QObject* editor) {
    // Only QLineEdit has a slot named del. The other two delete through a cursor, which is a copy
    // but works on the same document.
    if (QLatin1String(command.slot) != "del"_L1) {
        QMetaObject::invokeMethod(editor, command.slot);
    } else if (auto* line = qobject_cast<QLineEdit*>(editor)) {
        line->del();
    } else if (auto* edit = qobject_cast<QTextEdit*>(editor)) {
        edit->textCursor().removeSelectedText();
    } else if (auto* plain = qobject_cast<QPlainTextEdit*>(editor)) {
        plain->textCursor().removeSelectedText();
    }
}

// Asks in a fixed order: the object's own table, then an invokable method, then the commands of a
// text editor. The result holds plain pointers to object and sender, so it must be used while both
// live and not be stored.
std::optional<NamedCommand> answerOf(QObject* object, const QString& action, QObject* sender = nullptr) {
    if (!object || action.isEmpty()) return std::nullopt;
    // A table without this name does not end the search; the object may still have a method for
    // it.
    if (auto* target = dynamic_cast<CommandTarget*>(object))
        if (auto command = target->answerCommand(action)) return command;
    const QByteArray name = action.toLatin1();
    // The signature must be written as Qt normalizes it, without spaces: "copy" is looked up as
    // "copy(QObject*)".
    if (object->metaObject()->indexOfMethod(name + "(QObject*)") >= 0)
        return NamedCommand{.isPossible = [] { return true; },
                            .run =
                                [=] {
                                    QMetaObject::invokeMethod(object, name, Qt::DirectConnection,
                                                              Q_ARG(QObject*, sender));
                                }};
    if (!editorState(object)) return std::nullopt;
    const auto* found = std::ranges::find_if(
        editCommands, [&](const EditCommand& command) { return action == QLatin1String(command.action); });
    if (found == std::end(editCommands)) return std::nullopt;
    // The state is read when the question is asked, not when the command is made. The pointer
    // found leads into the constant table and stays valid.
    return NamedCommand{.isPossible = [=] { return isPossible(*found, *editorState(object)); },
                        .run = [=] { run(*found, object); }};
}

bool perform(const std::optional<NamedCommand>& command) {
    if (!command || !command->isPossible()) return false;
    command->run();
    return true;
}

// Links are kept weakly: the object may go first.
void setLink(QObject* object, const char* property, QObject* link) {
    // An invalid QVariant removes the property, whereas a link whose object has gone stays valid
    // but holds null. commandOf depends on this difference.
    object->setProperty(property, link ? QVariant::fromValue(QPointer<QObject>(link)) : QVariant());
}

QObject* link(const QObject* object, const char* property) {
    return object->property(property).value<QPointer<QObject>>();
}

std::optional<NamedCommand> commandOf(QAction* item) {
    const QString action = Responder::action(item);
    // Asks whether a target was ever set, not whether it still lives. If it has been deleted, the
    // item has no command, instead of turning to whoever has the focus.
    const bool hasTarget = item->property(targetProperty).isValid();
    return answerOf(hasTarget ? Responder::itemTarget(item) : Responder::target(action), action, item);
}

// The widget the user works with. A menu only borrows the focus while it is walked with the keyboard, and may
// keep it when it closes; the menu bar does the same, and then the page itself does not know the lender.
QObject* firstResponder() {
    QWidget* focus = QApplication::focusWidget();
    // A menu is a window of its own, so the active window is asked which of its widgets had the
    // focus.
    if (focus && qobject_cast<QMenu*>(focus->window()))
        focus = QApplication::activeWindow() ? QApplication::activeWindow()->focusWidget() : nullptr;
    if (!focus) return WindowFrame::main();
    const auto* page =
        qobject_cast<QMenuBar*>(focus) ? qobject_cast<QMainWindow*>(focus->parentWidget()) : nullptr;
    // The central widget remembers its last focused child even while the menu bar has the focus.
    // Without one, the menu bar itself starts the chain.
    QWidget* lender = page && page->centralWidget() ? page->centralWidget()->focusWidget() : nullptr;
    return lender ? lender : focus;
}

} // namespace

// The links must not form a circle, or the walk would not end for an action that nobody answers.
// The application's object is asked last, even when the walk starts at a given object.
QObject* Responder::target(const QString& action, QObject* from) {
    for (QObject* object = from ? from : firstResponder(); object; object = next(object))
        if (answerOf(object, action)) return object;
    return answerOf(applicationObject(), action) ? applicationObject() : nullptr;
}

// The object is asked twice: once without a sender to find it, then with the sender the command is
// to pass on. If nobody answers, the target is null and the result is false.
bool Responder::send(const QString& action, QObject* sender, QObject* from) {
    return perform(answerOf(target(action, from), action, sender));
}

bool Responder::validate(QAction* item) {
    const auto command = commandOf(item);
    const bool possible = command && command->isPossible();
    // The state is shown even when the command is not possible now, so a disabled item can still
    // have its check mark or title right.
    if (command && command->showState) command->showState(item);
    item->setEnabled(possible);
    return possible;
}

bool Responder::isPossible(const QString& action, QObject* from) {
    const auto command = answerOf(target(action, from), action);
    return command && command->isPossible();
}

void Responder::setAction(QAction* item, const QString& action, QObject* target) {
    const bool isBound = item->property(actionProperty).isValid();
    item->setProperty(actionProperty, action);
    setLink(item, targetProperty, target);
    // Connected only the first time; the trigger reads name and target from the item, so setting
    // another action needs no new connection and one trigger does not run twice.
    if (!isBound) QObject::connect(item, &QAction::triggered, item, [item] { perform(commandOf(item)); });
}

QObject* Responder::itemTarget(const QAction* item) {
    return link(item, targetProperty);
}

QString Responder::action(const QAction* item) {
    return item->property(actionProperty).toString();
}

void Responder::setNext(QObject* object, QObject* next) {
    setLink(object, nextProperty, next);
}

QObject* Responder::next(const QObject* object) {
    // A link takes the place of the parent widget, which is then reached only if the linked
    // object's own chain leads there. Once the linked object is deleted, the parent counts again.
    if (QObject* next = link(object, nextProperty)) return next;
    const auto* widget = qobject_cast<const QWidget*>(object);
    return widget ? widget->parentWidget() : nullptr;
}

void Responder::setApplication(QObject* object) {
    // Held weakly like the links: after the object is deleted, the chain simply ends without it.
    applicationObject() = object;
}

} // namespace lorimel
