/*
 * Gathers the pointers that the source files of the table view share; they are null until
 * something sets them.
 */
#pragma once

#include "view/VQTagLibTableView.h"
#include "view/VQTopBarTextFinderController.h"

namespace lorimel {

struct VQTagLibTableView::Private {
    Table* table = nullptr;
    VQTagLibRecordArrayController* recordController = nullptr;
    VQTagLibTableContentView* tableView = nullptr;

    VQTopBarTextFinderController* findBar = nullptr;
    DropZoneOwner* dropZone = nullptr;
};

} // namespace lorimel
