#pragma once

#include <QStaticText>
#include <QTextLayout>

#include "cells/VQTagLibTableCellView.h"

namespace lorimel {

// Shows one value as text and edits it in place. In the current cell a button may stand behind the text,
// which opens a menu of ready-made values or an editor of its own.
class VQTagLibTableCellViewText : public VQTagLibTableCellView {
  public:
    const QString& text() const { return m_text; } // as it is shown: the first line

    void refresh() override;
    QString tip() const override;
    void paint(QPainter& painter, const QRect& rect, const CellState& state) override;
    std::unique_ptr<CellEdit> edit(const Cells& cells, const EditStart& start) const override;

    bool hasButton() const override { return column().hasButton(); }
    QList<CellAction> buttonMenu() const override;
    QList<CellAction> contextMenuSpecialItemsTop() const override;
    QList<CellAction> contextMenuSpecialItemsBottom() const override;

    // The ready-made values: a list that the user edits; columns may share one.
    virtual QStringList accessoryButtonMenuTitles() const;

  protected:
    // What the button opens when it has no menu, if anything; here it is the editor of the cell itself.
    virtual std::unique_ptr<CellEdit> editByButton(const Cells& cells) const;
    virtual QString shownText() const;
    // Above the ready-made values, and in the context menu.
    virtual QList<CellAction> accessoryButtonMenuContextMenuSpecialItemsTop() const { return {}; }
    virtual bool hasError() const; // then it is red
    QString loadTagsFromPathMenuItemTitle() const;
    virtual CellAction loadTagsFromPathMenuItem() const;
    // Every selected song takes the part from its own path.
    CellAction loadPathPartItem(const QString& title, const std::string& part) const;

  private:
    using Highlights = QList<QTextLayout::FormatRange>;
    QRect textRect(const QRect& cellRect) const;
    void fitText(const QPainter& painter, int width);
    QTextLayout* layoutHighlights(const QString& fitted, const QFont& font) const;

    QString m_text;
    Highlights m_highlights;
    bool m_hasError = false;

    // The text as it fits into the cell, ready to be drawn.
    int m_fittedWidth = -1;
    bool m_isShaped = false, m_isCut = false;
    std::optional<QStaticText> m_fittedText; // missing in the many cells that never had a text
    std::unique_ptr<QTextLayout> m_highlightedText;
};

class RowNumberCell : public VQTagLibTableCellViewText {
  protected:
    QString shownText() const override { return QString::number(row() + 1); }
};

// Offers the formats that the file can have.
class VQTagLibTableCellViewTextTagFormat : public VQTagLibTableCellViewText {
  public:
    QStringList accessoryButtonMenuTitles() const override;
};

} // namespace lorimel
