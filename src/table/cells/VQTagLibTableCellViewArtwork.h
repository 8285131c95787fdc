#pragma once

#include "cells/VQTagLibTableCellView.h"

namespace lorimel {

// Shows a strip of the song's artwork; an edit shows the whole of it.
class VQTagLibTableCellViewArtwork : public VQTagLibTableCellView {
  public:
    void paint(QPainter& painter, const QRect& rect, const CellState& state) override;
    std::unique_ptr<CellEdit> edit(const Cells& cells, const EditStart& start) const override;
    bool takesDrop(const QMimeData& data) const override;
    void drop(const QMimeData& data, const Cells& cells) const override;
    QList<CellAction> contextMenuSpecialItemsTop() const override;

  private:
    void paintDropTarget(QPainter& painter, const QRect& rect, const CellState& state) const;
    void paintLoading(QPainter& painter, const QRect& rect, const CellState& state) const;
};

} // namespace lorimel
