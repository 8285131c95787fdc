/*
 * A line editor that works while the table keeps the real keyboard focus. As an event filter on
 * the table's focus widget it receives keys and input method events, decides whether a key ends
 * the edit, belongs to the list of candidates or is typing, and passes on what it does not accept.
 * The edit's end is signalled once, whatever brings it about, and the owner then gives the keys
 * back. Completion works on the one value before the cursor, in a text that ";" or "//" divides.
 */
#include "cells/VQTagLibTableCellEditor.h"

#include <QAbstractItemView>
#include <QAccessible>
#include <QCompleter>
#include <QContextMenuEvent>
#include <QFocusEvent>
#include <QGuiApplication>
#include <QInputMethod>
#include <QKeyEvent>
#include <QRegularExpression>
#include <QScrollBar>
#include <QStringListModel>
#include <algorithm>

#include "appkit/Menus.h"
#include "appkit/TextFields.h"
#include "cells/CellColors.h"
#include "commands/Reports.h"
#include "windows/Responder.h"

using namespace Qt::StringLiterals;

namespace lorimel {

VQTagLibTableCellEditor::VQTagLibTableCellEditor(Table& table, const QString& text, QWidget* parent)
    : QLineEdit(parent), m_table(table) {
    setFrame(false);
    const CellColors& colors = CellColors::of(parent);
    QPalette palette;
    palette.setColor(QPalette::Base, colors.editor);
    palette.setColor(QPalette::Text, colors.text);
    setPalette(palette);
    setMaxLength(std::numeric_limits<int>::max()); // lyrics may be longer than a line edit expects
    setText(text);
    selectAll();
    // Read back from the line edit, which may have altered the text; only so does an untouched
    // value compare equal later.
    m_textAtStart = this->text();
}

void VQTagLibTableCellEditor::undo(QObject* sender) {
    if (!isUndoAvailable()) {
        // With nothing to undo here the command passes on to the next responder instead of
        // stopping at the editor.
        Responder::send(u"undo"_s, sender, Responder::next(this));
        return;
    }
    undo();
    Q_EMIT m_table.report(aboutRevertedText());
}

void VQTagLibTableCellEditor::deleteSelectedContent(QObject*) {
    // Without a selection this deletes the character after the cursor.
    del();
    Q_EMIT m_table.report(aboutClearedText());
}

// ---- The keyboard

void VQTagLibTableCellEditor::takeKeysOf(QWidget* table) {
    m_keyboard = table;
    setFocusProxy(table); // it looks and acts as if it had the keyboard
    setFocus();
    table->installEventFilter(this);
    // Commands that the table's widget leaves go to the editor, and from there to the table's
    // parent.
    Responder::setNext(table, this);
    Responder::setNext(this, table->parentWidget());
    const auto tellInputMethod = [] { QGuiApplication::inputMethod()->update(Qt::ImQueryInput); };
    connect(this, &QLineEdit::cursorPositionChanged, this, tellInputMethod);
    connect(this, &QLineEdit::selectionChanged, this, tellInputMethod);
    QFocusEvent hasKeyboard(QEvent::FocusIn);
    // The real event went to the table, so the editor gets one made by hand; without it the line
    // edit would not act as focused and show its cursor.
    focusInEvent(&hasKeyboard);
    QAccessibleEvent isHeard(this, QAccessible::Focus);
    QAccessible::updateAccessibility(&isHeard);
}

void VQTagLibTableCellEditor::giveKeysBack() {
    // Nothing to undo if the keys were never taken.
    if (!m_keyboard) return;
    m_keyboard->removeEventFilter(this);
    setFocusProxy(nullptr); // its end would be the end of the table's focus
    Responder::setNext(m_keyboard, nullptr);
}

bool VQTagLibTableCellEditor::eventFilter(QObject*, QEvent* event) {
    switch (event->type()) {
        case QEvent::ShortcutOverride:
        case QEvent::KeyPress:
            this->event(event);
            // An accepted ShortcutOverride tells Qt that the key is typing and not a shortcut.
            return event->isAccepted(); // else it is for the table
        case QEvent::InputMethod:
            return this->event(event);
        case QEvent::InputMethodQuery:
            answerInputMethod(*static_cast<QInputMethodQueryEvent*>(event));
            return true;
        case QEvent::FocusIn: // not by `event`, which would tell the input method to look here
            focusInEvent(static_cast<QFocusEvent*>(event));
            // The table is to see its focus events as well, so they are not held back.
            return false;
        case QEvent::FocusOut:
            focusOutEvent(static_cast<QFocusEvent*>(event));
            return false;
        default:
            return false;
    }
}

// It asks for places in the table.
void VQTagLibTableCellEditor::answerInputMethod(QInputMethodQueryEvent& question) {
    // The line edit answers in its own coordinates, and the places are then moved: with the editor
    // at (100, 40), a cursor at (5, 2) becomes (105, 42).
    event(&question);
    const QPointF corner = mapTo(m_keyboard, QPoint());
    for (const Qt::InputMethodQuery place : {Qt::ImCursorRectangle, Qt::ImAnchorRectangle})
        if (question.queries() & place)
            question.setValue(place, question.value(place).toRectF().translated(corner));
}

// Input methods take a composition away between two letters, too, so that this is no reason to end the edit.
void VQTagLibTableCellEditor::inputMethodEvent(QInputMethodEvent* event) {
    QLineEdit::inputMethodEvent(event);
    QGuiApplication::inputMethod()->update(Qt::ImQueryInput);
    // Can only turn false here: once something has been committed, the text is the user's and must
    // not be reset below.
    m_isOfComposition &= event->commitString().isEmpty();
    if (!m_isOfComposition || !event->preeditString().isEmpty()) return;
    // Composing replaced the selected value. If the composition goes away before anything was
    // committed, the value returns, selected as at the start.
    setText(m_textAtStart);
    selectAll();
}

// ---- How it ends

void VQTagLibTableCellEditor::end(VQEditEnd reason) {
    // Marked before the signal, so that a loss of focus while the owner closes the editor does not
    // report a second end.
    if (!std::exchange(m_hasEnded, true)) Q_EMIT ended(reason);
}

bool VQTagLibTableCellEditor::event(QEvent* event) {
    if (keepsRowsInPlace(*event)) return true;
    // It would move the cursor, as the End key does, but is a command of the menu.
    if (event->type() == QEvent::ShortcutOverride &&
        static_cast<QKeyEvent*>(event)->keyCombination() == (Qt::CTRL | Qt::Key_E))
        return false;
    if (event->type() != QEvent::KeyPress) return QLineEdit::event(event);
    auto& key = *static_cast<QKeyEvent*>(event);
    // True says only that the key is dealt with. Whether the table gets it depends on its accepted
    // state, which eventFilter returns.
    if (handleKey(key)) return true;
    // Set only during the call below, in which `textEdited` is emitted: its handler then hides the
    // list instead of offering again what was just deleted.
    m_isDeleting = key.key() == Qt::Key_Backspace || key.key() == Qt::Key_Delete;
    const QString before = text();
    QLineEdit::event(event);
    // A key that changed the text ends the state in which a vanished composition restores the old
    // value; one that only moves the cursor does not.
    m_isOfComposition &= text() == before;
    m_isDeleting = false;
    event->accept(); // the other keys are not for the table
    return true;
}

bool VQTagLibTableCellEditor::handleKey(QKeyEvent& event) {
    const bool hasList = m_completer && m_completer->popup()->isVisible();
    // An open list alone does not hold back Return or Tab: until a line is chosen, they end the
    // edit with the text as typed.
    const bool hasChosen = hasList && m_completer->popup()->currentIndex().isValid();
    // What the editor ignores, the list does: it takes the chosen line, or closes.
    const auto leaveToList = [&] {
        event.ignore();
        return true;
    };
    if (event.matches(QKeySequence::Undo)) {
        undo(this);
        return true;
    }
    switch (event.key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            if (hasChosen) return leaveToList();
            end(VQEditEnd::Return);
            return true;
        case Qt::Key_Tab:
            if (hasChosen) return leaveToList();
            end(VQEditEnd::Tab);
            return true;
        case Qt::Key_Backtab:
            end(VQEditEnd::Backtab);
            return true;
        case Qt::Key_Escape:
            // The first Escape closes an open list, the next one ends the edit. With Ctrl, Alt or
            // Meta it opens the list instead, even when nothing is typed.
            if (hasList) return leaveToList();
            if (m_completer && event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier))
                offerCandidates(true);
            else
                end(VQEditEnd::Escape);
            return true;
        case Qt::Key_Up:
        case Qt::Key_Down:
        case Qt::Key_PageUp:
        case Qt::Key_PageDown:
            if (hasList) return leaveToList();
            // The table moves on, which ends the edit.
            event.setAccepted(event.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
            return true;
        default:
            return false;
    }
}

void VQTagLibTableCellEditor::focusOutEvent(QFocusEvent* event) {
    QLineEdit::focusOutEvent(event);
    // A menu, or another window for a while, is no click elsewhere.
    const Qt::FocusReason reason = event->reason();
    if (reason != Qt::PopupFocusReason && reason != Qt::ActiveWindowFocusReason &&
        reason != Qt::MenuBarFocusReason)
        end(VQEditEnd::FocusLost);
}

void VQTagLibTableCellEditor::hideEvent(QHideEvent* event) {
    QLineEdit::hideEvent(event);
    // The list is a window of its own and would stay behind on the screen.
    if (m_completer) m_completer->popup()->hide();
}

void VQTagLibTableCellEditor::contextMenuEvent(QContextMenuEvent* event) {
    popUpTextFieldMenu(event->globalPos());
}

// ---- Completion

void VQTagLibTableCellEditor::setCandidates(Candidates candidates) {
    m_candidates = std::move(candidates);
    m_candidateList = new QStringListModel(this);
    m_completer = new QCompleter(m_candidateList, this);
    // The function has already chosen the candidates by the value at the cursor, so the completer
    // must not filter them again.
    m_completer->setCompletionMode(QCompleter::UnfilteredPopupCompletion);
    m_completer->setMaxVisibleItems(12);
    // Not QLineEdit's own `setCompleter`, which would replace the whole text; takeCandidate
    // replaces one value only. `setText` does not emit `textEdited`, so restoring a text opens no
    // list.
    m_completer->setWidget(this);
    connect(m_completer, qOverload<const QString&>(&QCompleter::activated), this,
            &VQTagLibTableCellEditor::takeCandidate);
    connect(this, &QLineEdit::textEdited, this, [this] {
        if (m_isDeleting)
            m_completer->popup()->hide();
        else
            offerCandidates(false);
    });
}

int VQTagLibTableCellEditor::startOfValue() const {
    static const QRegularExpression valuesBefore(u"^(.*(;|//))?\\s*"_s,
                                                 QRegularExpression::DotMatchesEverythingOption);
    // The greedy pattern runs to the last separator before the cursor and the blanks after it: in
    // "Rock; Jazz; Bl" the value starts at 12. It matches an empty text too, so the result is
    // never -1.
    return int(valuesBefore.match(text().left(cursorPosition())).capturedEnd());
}

void VQTagLibTableCellEditor::offerCandidates(bool alsoForNothingTyped) {
    if (!m_completer) return;
    const int start = startOfValue();
    const QString typed = text().mid(start, cursorPosition() - start);
    QStringList candidates;
    if (!typed.isEmpty() || alsoForNothingTyped) candidates = m_candidates(typed);
    // What already stands there in full is no help; if it was the only candidate, the list closes.
    candidates.removeAll(typed);
    QAbstractItemView* list = m_completer->popup();
    if (candidates.isEmpty()) {
        list->hide();
        return;
    }
    m_candidateList->setStringList(candidates);
    list->setFont(font());
    // Room for the widest line and the scroll bar; below, the list is made at least as wide as the
    // editor.
    const int width = list->sizeHintForColumn(0) + list->verticalScrollBar()->sizeHint().width() + 8;
    m_completer->complete(QRect(0, 0, std::max(width, this->width()), height()));
    // No line counts as chosen until the user moves to one, so Return keeps the typed text.
    list->setCurrentIndex({});
}

void VQTagLibTableCellEditor::takeCandidate(const QString& candidate) {
    const int start = startOfValue();
    // The insertion replaces this selection: with the cursor at the end of "Rock; Ja", taking
    // "Jazz" gives "Rock; Jazz". Text after the cursor stays.
    setSelection(start, cursorPosition() - start);
    insert(candidate);
}

} // namespace lorimel
