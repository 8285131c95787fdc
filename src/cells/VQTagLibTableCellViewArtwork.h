#pragma once

#include <QPixmap>

#include "cells/VQTagLibTableCellView.h"

// Shows a strip of the song's artwork.
class VQTagLibTableCellViewArtwork : public VQTagLibTableCellView {
    Q_OBJECT

  public:
    void paint(QPainter& painter, const QRect& rect) override;
    void cleanup() override;

  protected:
    void updateContent() override;
    void startEditingImpl(QInputEvent*) override { unregisterAsCurrentEditCell(); }

  private:
    QPixmap m_thumbnail;
};
