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

std::optional<EditorState> editorState(QObject* object) {
    if (auto* line = qobject_cast<QLineEdit*>(object))
        return EditorState{line->hasSelectedText(), line->isReadOnly(), line->isUndoAvailable(),
                           line->isRedoAvailable()};
    const auto ofDocument = [](const auto* edit) {
        return EditorState{edit->textCursor().hasSelection(), edit->isReadOnly(),
                           edit->document()->isUndoAvailable(), edit->document()->isRedoAvailable()};
    };
    if (auto* edit = qobject_cast<QTextEdit*>(object)) return ofDocument(edit);
    if (auto* edit = qobject_cast<QPlainTextEdit*>(object)) return ofDocument(edit);
    return std::nullopt;
}

bool hasMethod(const QObject* object, const QByteArray& signature) {
    return object->metaObject()->indexOfMethod(signature) >= 0;
}

// An editor's own method comes first.
const EditCommand* editCommand(QObject* object, const QString& action) {
    if (!editorState(object) || hasMethod(object, action.toLatin1() + "(QObject*)")) return nullptr;
    const auto* found =
        std::find_if(std::begin(editCommands), std::end(editCommands),
                     [&](const EditCommand& command) { return action == QLatin1String(command.action); });
    return found == std::end(editCommands) ? nullptr : found;
}

bool isPossible(const EditCommand& command, const EditorState& editor) {
    if (command.needsSelection && !editor.hasSelection) return false;
    if (command.changesText && editor.isReadOnly) return false;
    const QLatin1String name(command.action);
    return name == "undo"_L1 ? editor.canUndo : name == "redo"_L1 ? editor.canRedo : true;
}

void run(const EditCommand& command, QObject* editor) {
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

CommandTarget* commandTarget(QObject* object, const QString& action) {
    auto* target = dynamic_cast<CommandTarget*>(object);
    return target && target->answersCommand(action) ? target : nullptr;
}

bool answers(QObject* object, const QString& action) {
    return editCommand(object, action) || commandTarget(object, action) ||
           hasMethod(object, action.toLatin1() + "(QObject*)");
}

bool targetFindsPossible(QObject* target, const QString& action, QAction* item) {
    if (const auto* command = editCommand(target, action)) return isPossible(*command, *editorState(target));
    if (const auto* commands = commandTarget(target, action)) return commands->isCommandPossible(action);
    bool possible = true;
    if (item && hasMethod(target, "validateItem(QAction*)")) {
        QMetaObject::invokeMethod(target, "validateItem", Qt::DirectConnection, Q_RETURN_ARG(bool, possible),
                                  Q_ARG(QAction*, item));
        if (!possible) return false;
    }
    const QByteArray validator = action.toLatin1() + "Accessible";
    if (hasMethod(target, validator + "()"))
        QMetaObject::invokeMethod(target, validator, Qt::DirectConnection, Q_RETURN_ARG(bool, possible));
    return possible;
}

bool perform(QObject* receiver, const QString& action, QObject* sender, QAction* item = nullptr) {
    if (!receiver || !targetFindsPossible(receiver, action, item)) return false;
    if (const auto* command = editCommand(receiver, action)) {
        run(*command, receiver);
        return true;
    }
    if (auto* commands = commandTarget(receiver, action)) {
        commands->runCommand(action, sender);
        return true;
    }
    return QMetaObject::invokeMethod(receiver, action.toLatin1(), Qt::DirectConnection,
                                     Q_ARG(QObject*, sender));
}

// Links are kept weakly: the object may go first.
void setLink(QObject* object, const char* property, QObject* link) {
    object->setProperty(property, link ? QVariant::fromValue(QPointer<QObject>(link)) : QVariant());
}

QObject* link(const QObject* object, const char* property) {
    return object->property(property).value<QPointer<QObject>>();
}

QObject* receiverOf(const QAction* item) {
    const QString action = Responder::action(item);
    if (!item->property(targetProperty).isValid()) return Responder::target(action);
    QObject* target = Responder::itemTarget(item);
    return target && answers(target, action) ? target : nullptr;
}

// The widget the user works with. A menu only borrows the focus while it is walked with the keyboard, and may
// keep it when it closes; the menu bar does the same, and then the page itself does not know the lender.
QObject* firstResponder() {
    QWidget* focus = QApplication::focusWidget();
    if (focus && qobject_cast<QMenu*>(focus->window()))
        focus = QApplication::activeWindow() ? QApplication::activeWindow()->focusWidget() : nullptr;
    if (!focus) return WindowFrame::main();
    const auto* page =
        qobject_cast<QMenuBar*>(focus) ? qobject_cast<QMainWindow*>(focus->parentWidget()) : nullptr;
    QWidget* lender = page && page->centralWidget() ? page->centralWidget()->focusWidget() : nullptr;
    return lender ? lender : focus;
}

} // namespace

QObject* Responder::target(const QString& action, QObject* from) {
    if (action.isEmpty()) return nullptr;
    for (QObject* object = from ? from : firstResponder(); object; object = next(object))
        if (answers(object, action)) return object;
    QObject* application = applicationObject();
    return application && answers(application, action) ? application : nullptr;
}

bool Responder::send(const QString& action, QObject* sender, QObject* from) {
    return perform(target(action, from), action, sender);
}

bool Responder::validate(QAction* item) {
    QObject* receiver = receiverOf(item);
    const bool possible = receiver && targetFindsPossible(receiver, action(item), item);
    item->setEnabled(possible);
    return possible;
}

bool Responder::isPossible(const QString& action, QObject* from) {
    QObject* receiver = target(action, from);
    return receiver && targetFindsPossible(receiver, action, nullptr);
}

void Responder::setAction(QAction* item, const QString& action, QObject* target) {
    const bool isBound = item->property(actionProperty).isValid();
    item->setProperty(actionProperty, action);
    setLink(item, targetProperty, target);
    if (!isBound)
        QObject::connect(item, &QAction::triggered, item,
                         [item] { perform(receiverOf(item), Responder::action(item), item, item); });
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
    if (QObject* next = link(object, nextProperty)) return next;
    const auto* widget = qobject_cast<const QWidget*>(object);
    return widget ? widget->parentWidget() : nullptr;
}

void Responder::setApplication(QObject* object) {
    applicationObject() = object;
}

} // namespace lorimel
