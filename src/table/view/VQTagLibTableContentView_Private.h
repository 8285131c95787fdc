#pragma once

#include <QBasicTimer>
#include <QHeaderView>

#include "cells/VQTagLibTableArtworkCache.h"
#include "view/CellPool.h"
#include "view/ColumnHeader.h"
#include "view/EditSession.h"
#include "view/VQTagLibTableContentView.h"
#include "view/VQTagLibTableModel.h"

namespace lorimel {

struct VQTagLibTableContentView::Private {
    explicit Private(Table& ofTable) : table(ofTable) {}

    Table& table;
    VQTagLibRecordArrayController* const records = &table.records;
    VQTagLibTableModel* model;

    std::unique_ptr<ColumnHeader> header;
    int shownRow = -1; // of the current cell, when that was last shown

    CellPool cells{table};
    std::shared_ptr<VQTagLibTableArtworkCache> thumbnails = std::make_shared<VQTagLibTableArtworkCache>();

    EditSession session;
    bool isComposing = false; // an input method begins an edit

    struct Drag {
        int startRow = -1, startColumn = -1; // -1: no button is down, or it went down beside the cells
        int row = -1, column = -1;
        QPoint position;
        QBasicTimer scrollTimer;
    } drag;

    Cell dropTarget;

    int keyRepeatCount = 0;
};

} // namespace lorimel
