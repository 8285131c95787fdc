#pragma once

#include <QBasicTimer>
#include <QHeaderView>
#include <unordered_map>
#include <vector>

#include "cells/VQTagLibTableArtworkCache.h"
#include "cells/VQTagLibTableCellView.h"
#include "view/VQTagLibTableContentView.h"
#include "view/VQTagLibTableModel.h"

namespace lorimel {

// The cell views of one row on the screen, by display column; those never painted are missing.
using VQTagLibTableRowView = std::vector<std::unique_ptr<VQTagLibTableCellView>>;

struct VQTagLibTableContentView::Private {
    explicit Private(Table& ofTable) : table(ofTable) {}

    Table& table;
    VQTagLibRecordArrayController* const records = &table.records;
    VQTagLibTableModel* model;

    bool isProgramSizing = false; // a width comes from the program, not from the user
    int shownRow = -1;            // of the current cell, when that was last shown

    std::unordered_map<int, VQTagLibTableRowView> rowViews;
    std::unordered_map<const VQTagLibTableColumn*, VQTagLibTableRowView> unusedCellViews;
    std::shared_ptr<VQTagLibTableArtworkCache> thumbnails = std::make_shared<VQTagLibTableArtworkCache>();

    std::unique_ptr<CellEdit> edit;
    VQTagLibRecordPtr editedRecord;
    QString editedColumn;
    std::optional<qint64> editEndTime;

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
