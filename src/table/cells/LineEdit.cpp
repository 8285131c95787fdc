/*
 * Edits the text of a cell in a line editor laid over it. Opening creates the editor, passes its
 * end on to CellEdit::end and lends it the keys of the view's focus proxy; committing compares its
 * text with what it began with; closing returns the keys and disposes of it. Completion draws on
 * the user's titles, the built-in ones and, in genre columns, the known genre names.
 */
#include "cells/LineEdit.h"

#include "cells/AccessoryMenuTitles.h"
#include "commands/Cells.h"
#include "commands/TableSettings.h"
#include "matching/Genres.h"
#include "text/TextLines.h"

namespace lorimel {

namespace {

using Kind = ColumnRow::Kind;

QStringList genresStartingWith(const QString& typed) {
    QStringList names;
    for (const std::string_view name :
         typed.isEmpty() ? VQGenreAllNames() : VQGenreFindByPrefix(typed.toStdString()))
        names.append(QString::fromUtf8(name));
    return names;
}

QStringList candidates(const VQTagLibTableColumn& column, const QString& typed) {
    const AccessoryRow& accessory = *column.accessory;
    // The built-in titles are offered beside the user's own; accessoryMenuCandidates removes the
    // doubles.
    QStringList titles = accessoryMenuTitles(accessory) + accessoryTitles(accessory.titles);
    if (column.row.kind == Kind::Genre) titles += genresStartingWith(typed);
    return accessoryMenuCandidates(typed, titles);
}

} // namespace

LineEdit::LineEdit(Table& table, const VQTagLibTableColumn& column, const VQTagLibRecordPtr& shown,
                   const Cells& cells, const QString& typed)
    : CellEdit(table, shown, cells), m_column(column), m_typed(typed.trimmed()) {}

LineEdit::~LineEdit() {
    // An edit that is destroyed before its end would otherwise leave the editor on the view, still
    // filtering the table's keys.
    LineEdit::close();
}

bool LineEdit::open(QWidget* view, const QRect& cell) {
    const QString value = shown()->textForKey(m_column.identifier());
    const bool isMultiline = m_column.row.kind == Kind::Multiline;
    m_editor = new VQTagLibTableCellEditor(table(), isMultiline ? value : VQTextFirstLine(value), view);
    m_editor->setAccessibleName(m_column.title);
    m_editor->setFont(view->font());
    m_editor->setAlignment(m_column.textAlignment());
    connect(m_editor, &VQTagLibTableCellEditor::ended, this, &LineEdit::end);
    if (VQTableSettingEnableAutoComplete() && m_column.completes())
        m_editor->setCandidates([this](const QString& beginning) { return candidates(m_column, beginning); });
    place(cell);
    m_editor->show();
    m_editor->takeKeysOf(view->focusProxy());
    // Nothing has been written yet, so there is no typed text to insert; the input method delivers
    // it.
    if (isComposed()) {
        m_editor->beginWithComposition();
        return true;
    }
    if (m_typed.isEmpty()) {
        selectFirstMatch();
        return true;
    }
    // Replaces the old value, all of which the editor selected when it was made.
    m_editor->insert(m_typed);
    m_editor->offerCandidates(false);
    return true;
}

// Of what is searched for, so that typing replaces it.
void LineEdit::selectFirstMatch() {
    if (!table().findMatches) return;
    const auto matches = table().findMatches({}, m_editor->text());
    if (!matches.isEmpty()) m_editor->setSelection(matches.first().start, matches.first().length);
}

void LineEdit::place(const QRect& cell) {
    m_editor->setGeometry(cell.adjusted(2, 2, -2, -2));
}

// A value may have more lines than were shown.
bool LineEdit::commit(VQEditEnd reason) {
    if (!shown()->isEditable(m_column.identifier())) return false;
    // No text is passed on, so lines that were not shown survive, and Return still gives the whole
    // value to the other cells.
    if (m_editor->text() == m_editor->textAtStart()) return commitText(std::nullopt, reason);
    return commitText(textInOneLine(m_editor->text()), reason); // what was pasted may have lines
}

void LineEdit::close() {
    if (!m_editor) return;
    VQTagLibTableCellEditor* editor = m_editor;
    // Cleared first, so that a second call, as from the destructor after `end`, does nothing.
    m_editor = nullptr;
    // Before the keys go back and the editor hides, so that no late signal reaches this edit. It
    // is deleted later because this may run inside its own signal.
    editor->disconnect(this);
    editor->giveKeysBack();
    editor->hide();
    editor->deleteLater();
}

} // namespace lorimel
