#pragma once

#include <QLineEdit>

#include "cells/VQTagLibTableCellView.h"

class QFocusEvent;

// The one live editor of a table: a line of text over the cell that is edited. It tells once how it ended.
class VQTagLibTableCellEditor : public QLineEdit {
    Q_OBJECT

  public:
    explicit VQTagLibTableCellEditor(QWidget* parent);

    // With no typing left to take back, the table brings back the value of the file.
    Q_INVOKABLE void undo(QObject* sender);
    using QLineEdit::undo;

  Q_SIGNALS:
    void ended(VQEditEnd reason);

  protected:
    bool event(QEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

  private:
    void end(VQEditEnd reason);
    bool m_ended = false;
};

// Shows one value as text and edits it in place.
class VQTagLibTableCellViewText : public VQTagLibTableCellView {
    Q_OBJECT

  public:
    VQTagLibTableColumnText* tableColumnText() const;
    VQTagLibTableCellEditor* editor() const { return m_editor; }
    const QString& text() const { return m_text; }
    QRect textRect(const QRect& cellRect) const;

    void setSelected(bool selected) override;
    void paint(QPainter& painter, const QRect& rect) override;
    void cleanup() override;

  protected:
    void updateContent() override;
    bool commitEditingImpl() override;
    void clearContentImpl() override;
    void startEditingImpl(QInputEvent* event) override;
    void endEditingImpl() override;

  private:
    QString valueToEdit() const;
    void editorEnded(VQEditEnd reason);
    QColor textColor() const;

    QString m_text;
    QString m_elidedText;
    int m_elidedWidth = -1;
    QPointer<VQTagLibTableCellEditor> m_editor;
    QString m_textAtStart; // an edit that changes nothing leaves the value alone
};
