#pragma once

#include <QFont>
#include <optional>

#include "table/core/VQTagLibTableView.h"

struct VQTagLibTableView::Private {
    // The columns read the controller and are shown by the content view: they go before both.
    VQTagLibRecordArrayController* recordController = nullptr;
    VQTagLibTableContentView* tableView = nullptr;
    Descriptions columns; // by position; without the row numbers
    std::unique_ptr<VQTagLibTableColumn> rowNumberColumn;

    VQTagLibTableWindowDropZoneInterface* dropZone = nullptr;
    bool updatesLocked = false; // rows or columns are being changed by a long job
};
