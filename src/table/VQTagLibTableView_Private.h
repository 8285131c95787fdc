#pragma once

#include "msgbox/ProgressBox.h"
#include "table/VQTagLibTableView.h"

struct VQTagLibTableView::Private {
    lorimel::Table* table = nullptr;
    VQTagLibRecordArrayController* recordController = nullptr;
    VQTagLibTableContentView* tableView = nullptr;

    VQTagLibTableWindowDropZoneInterface* dropZone = nullptr;
};

// "Opening 3 files...": what is left, and in the bar how far that is.
void VQTableShowProgress(const VQProgressBox& box, const QString& verb, int done, int count,
                         const char* end = "");

// For workers: asks the user for a folder while the box is out of the way. The page may be gone by then.
bool VQTableAskForFolder(const VQProgressBox& box, const QPointer<QWidget>& page, const std::string& folder,
                         const QString& message, unsigned accessFlags);
