#pragma once

#include <QLineEdit>
#include <QPointer>
#include <functional>

#include "cells/CellEdit.h"

class QCompleter;
class QStringListModel;

namespace lorimel {

// The one live editor of a table: a line of text over the cell that is edited. It tells once how it ended.
//
// The table keeps the keyboard, and what is typed there is written here: an input method forgets what it was
// composing when another widget gets the keyboard.
class VQTagLibTableCellEditor : public QLineEdit {
    Q_OBJECT

  public:
    VQTagLibTableCellEditor(Table& table, const QString& text, QWidget* parent);

    // While the user types, a list offers what the value under the insertion point may become. Values are
    // separated by ";" or "//".
    using Candidates = std::function<QStringList(const QString& typed)>;
    void setCandidates(Candidates candidates);
    void offerCandidates(bool alsoForNothingTyped);

    const QString& textAtStart() const { return m_textAtStart; }

    void takeKeysOf(QWidget* table);
    void giveKeysBack();
    // The text stays as it is until the input method has written something.
    void beginWithComposition() { m_isOfComposition = true; }

    // With no typing left to take back, the table brings back the value of the file.
    Q_INVOKABLE void undo(QObject* sender);
    using QLineEdit::undo;
    Q_INVOKABLE void deleteSelectedContent(QObject* sender);
    Q_INVOKABLE void editCurrentCell(QObject*) {} // it is being edited

  Q_SIGNALS:
    void ended(VQEditEnd reason);

  protected:
    bool event(QEvent* event) override;
    bool eventFilter(QObject* table, QEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void hideEvent(QHideEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;

  private:
    bool handleKey(QKeyEvent& event);
    void answerInputMethod(QInputMethodQueryEvent& question);
    void end(VQEditEnd reason);
    int startOfValue() const;
    void takeCandidate(const QString& candidate);

    Table& m_table;
    QString m_textAtStart;
    Candidates m_candidates;
    QCompleter* m_completer = nullptr;
    QStringListModel* m_candidateList = nullptr;
    QPointer<QWidget> m_keyboard; // whose keys it takes
    bool m_isOfComposition = false;
    bool m_isDeleting = false;
    bool m_hasEnded = false;
};

} // namespace lorimel
