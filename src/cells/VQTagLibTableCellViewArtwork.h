#pragma once

#include "cells/VQTagLibTableCellView.h"

// Shows a strip of the song's artwork.
class VQTagLibTableCellViewArtwork : public VQTagLibTableCellView {
  public:
    void paint(QPainter& painter, const QRect& rect, const lorimel::CellState& state) override;
};
