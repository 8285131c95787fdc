/*
 * Holds what the content view keeps behind d: the table it shows, the model that Qt reads, the
 * pool of cells, and the helpers for editing, dragging and telling.
 */
#pragma once

#include <QHeaderView>

#include "cells/VQTagLibTableArtworkCache.h"
#include "view/CellDrop.h"
#include "view/CellEditing.h"
#include "view/CellPlaces.h"
#include "view/ColumnHeader.h"
#include "view/SelectionDrag.h"
#include "view/SelectionTeller.h"
#include "view/VQTagLibTableContentView.h"
#include "view/VQTagLibTableModel.h"

namespace lorimel {

struct VQTagLibTableContentView::Private {
    Private(Table& ofTable, VQTagLibTableContentView& view)
        : table(ofTable),
          model(new VQTagLibTableModel(*records, table.columns, &view)),
          editing(table, cells, view),
          teller(table, *model, view),
          drag(view),
          drop(table, cells, editing, view) {}

    Table& table;
    // Members are initialised in the order they stand here. The model reads records, and drop is
    // given cells and editing, so those must stay above.
    VQTagLibRecordArrayController* const records = &table.records;
    // Belongs to the view as its QObject parent, so it is not deleted here.
    VQTagLibTableModel* const model;

    std::unique_ptr<ColumnHeader> header;
    int shownRow = -1; // of the current cell, when that was last shown

    CellPool cells{table};
    std::shared_ptr<VQTagLibTableArtworkCache> thumbnails = std::make_shared<VQTagLibTableArtworkCache>();

    CellEditing editing;
    SelectionTeller teller;
    SelectionDrag drag;
    CellDrop drop;

    CellSelection draggedFrom; // when the mouse button went down
    int keyRepeatCount = 0;
};

} // namespace lorimel
