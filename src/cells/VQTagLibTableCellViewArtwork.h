/*
 * Declares the cell that shows a song's artwork as a strip, opens it for editing and takes dropped
 * data. It has no fields of its own: what it paints comes from its record and from the state
 * passed to each call.
 */
#pragma once

#include "cells/VQTagLibTableCellView.h"

// Shows a strip of the song's artwork; an edit shows the whole of it.
class VQTagLibTableCellViewArtwork : public VQTagLibTableCellView {
  public:
    void paint(QPainter& painter, const QRect& rect, const lorimel::CellState& state) override;
    // Null when no edit stays open in the cell.
    std::unique_ptr<lorimel::CellEdit> edit(const lorimel::Cells& cells,
                                            const lorimel::EditStart& start) const override;
    bool takesDrop(const QMimeData& data) const override;
    void drop(const QMimeData& data, const lorimel::Cells& cells) const override;
    QList<lorimel::CellAction> contextMenuSpecialItemsTop() const override;

  private:
    void paintDropTarget(QPainter& painter, const QRect& rect, const lorimel::CellState& state) const;
    void paintLoading(QPainter& painter, const QRect& rect, const lorimel::CellState& state) const;
};
