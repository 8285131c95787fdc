#pragma once

#include <QBasicTimer>
#include <QHeaderView>

#include "cells/VQTagLibTableArtworkCache.h"
#include "view/CellEditing.h"
#include "view/ColumnHeader.h"
#include "view/VQTagLibTableContentView.h"
#include "view/VQTagLibTableModel.h"

namespace lorimel {

struct VQTagLibTableContentView::Private {
    Private(Table& ofTable, VQTagLibTableContentView& view) : table(ofTable), editing(table, cells, view) {}

    Table& table;
    VQTagLibRecordArrayController* const records = &table.records;
    VQTagLibTableModel* model;

    std::unique_ptr<ColumnHeader> header;
    int shownRow = -1; // of the current cell, when that was last shown

    CellPool cells{table};
    std::shared_ptr<VQTagLibTableArtworkCache> thumbnails = std::make_shared<VQTagLibTableArtworkCache>();

    CellEditing editing;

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
