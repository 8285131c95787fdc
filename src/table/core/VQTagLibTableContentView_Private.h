#pragma once

#include <QBasicTimer>
#include <QHeaderView>
#include <QPointer>
#include <unordered_map>
#include <vector>

#include "cells/VQTagLibTableCellView.h"
#include "table/core/VQTagLibTableContentView.h"
#include "table/core/VQTagLibTableModel.h"

// The cell views of one row on the screen, by display column; those never painted are missing.
using VQTagLibTableRowView = std::vector<std::unique_ptr<VQTagLibTableCellView>>;

struct VQTagLibTableContentView::Private {
    VQTagLibRecordArrayController* records;
    VQTagLibTableModel* model;

    VQTagLibContentViewSelectedRange selectedRange;
    std::optional<VQTagLibTableCellIndexPath> currentCell;
    int lastRow = 0, lastColumn = 0; // where the current cell was when it was last known

    std::unordered_map<int, VQTagLibTableRowView> rowViews;
    QPointer<VQTagLibTableCellView> editingCellView;
    QList<VQTagLibSortDescriptor> sortDescriptors;

    bool operationInProgress = false;
    bool settingWidth = false; // a width comes from the program, not from the user
    bool movingSection = false;

    struct Drag {
        int startRow = -1, startColumn = -1; // -1: no button is down, or it went down beside the cells
        int row = -1, column = -1;
        QPoint position;
        QBasicTimer scrollTimer;
    } drag;

    int keyRepeatCount = 0;
};
