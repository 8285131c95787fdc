#pragma once

#include "view/VQTagLibTableView.h"

namespace lorimel {

struct VQTagLibTableView::Private {
    Table* table = nullptr;
    VQTagLibRecordArrayController* recordController = nullptr;
    VQTagLibTableContentView* tableView = nullptr;

    DropZoneOwner* dropZone = nullptr;
};

} // namespace lorimel
