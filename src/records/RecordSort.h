#pragma once

#include <QCollator>

#include "records/VQTagLibRecordArrayController.h"

// Sorts by the first descriptor, among equal records by the next one. What is equal to the end keeps its
// order.
void VQTagLibRecordsSort(VQTagLibRecordArrayController::Records& records,
                         const QList<VQTagLibSortDescriptor>& descriptors);

// Compares texts as the user's language does, in any letter case.
QCollator VQRecordCollator();
