/*
 * Holds the pointers through which the table's methods reach its parts.
 */
#pragma once

#include "table/VQTagLibTableView.h"

struct VQTagLibTableView::Private {
    lorimel::Table* table = nullptr;
    VQTagLibRecordArrayController* recordController = nullptr;
    VQTagLibTableContentView* tableView = nullptr;

    /* Null until setDropZone is called. */
    VQTagLibTableWindowDropZoneInterface* dropZone = nullptr;
};
