#pragma once

#include <QPointer>
#include <QStaticText>
#include <QTextLayout>

#include "cells/VQTagLibTableCellEditor.h"
#include "cells/VQTagLibTableCellView.h"

class QMenu;

// Shows one value as text and edits it in place. In the current cell a button may stand behind the text,
// which opens a menu of ready-made values or a popover with an editor of its own.
class VQTagLibTableCellViewText : public VQTagLibTableCellView {
    Q_OBJECT

  public:
    VQTagLibTableColumnText* tableColumnText() const;
    VQTagLibTableCellEditor* editor() const { return m_editor; } // null while the cell is not edited in place
    const QString& text() const { return m_text; }               // as it is shown: the first line

    // The colours behind parts of the text; they go when the value changes.
    using Highlights = QList<QTextLayout::FormatRange>;
    void setHighlights(const Highlights& highlights);

    // As if the text had been typed and ended with Return. For menus and popovers.
    bool commitText(const QString& text);

    // The button.
    bool accessoryButtonVisible() const;
    QRect accessoryButtonRect() const;
    virtual void accessoryButtonAction();

    // Its menu, a list that the user edits; columns may share one.
    virtual QStringList accessoryButtonMenuTitles() const;
    QStringList accessoryButtonTitlesForAutoCompletion(const QString& typed,
                                                       const QStringList& more = {}) const;

    void setSelected(bool selected) override;
    void paint(QPainter& painter, const QRect& rect) override;
    void cleanup() override;
    bool mousePress(const QPoint& position, Qt::KeyboardModifiers modifiers) override;
    QString toolTip(const QPoint& position) const override;
    QList<QAction*> contextMenuSpecialItemsTop(QObject* parent) override;
    QList<QAction*> contextMenuSpecialItemsBottom(QObject* parent) override;

  protected:
    void updateContent() override;
    bool commitEditingImpl() override;
    void clearContentImpl() override;
    void startEditingImpl(QInputEvent* event) override;
    void endEditingImpl() override;
    bool showIntroductoryToolTip(QInputEvent* event) override;
    QRect popoverAnchor() const override;

    // Whether the event that starts an edit asks for what the button does.
    virtual bool isAccessoryButtonActionToInvoke(const QInputEvent* event) const;

  private:
    QRect textRect(const QRect& cellRect) const;
    void fitText(const QPainter& painter, int width);
    QTextLayout* layoutHighlights(const QString& fitted, const QFont& font) const;
    void placeEditor();
    void editorEnded(VQEditEnd reason);

    bool hasAccessoryButton() const;
    bool isOnAccessoryButton(const QPoint& position) const;
    void drawAccessoryButton(QPainter& painter) const;
    void accessoryButtonMenuShow();
    void accessoryButtonMenuEditList();
    QAction* makeItem(const QString& title, QObject* parent, const std::function<void()>& action);
    QAction* loadTagsFromPathMenuItem(QObject* parent);
    void loadTagsFromPath(const QString& part);

    QString m_text;
    QColor m_textColor, m_textColorHighlighted;
    Highlights m_highlights;

    // The text as it fits into the cell, ready to be drawn.
    int m_fittedWidth = -1;
    bool m_isShaped = false;
    std::optional<QStaticText> m_fittedText; // missing in the many cells that never had a text
    std::unique_ptr<QTextLayout> m_highlightedText;

    QPointer<VQTagLibTableCellEditor> m_editor;
    std::optional<QString> m_textToCommit;
    QPointer<QMenu> m_menu;
};

// Offers the formats that the file can have.
class VQTagLibTableCellViewTextTagFormat : public VQTagLibTableCellViewText {
    Q_OBJECT

  public:
    QStringList accessoryButtonMenuTitles() const override;
};
