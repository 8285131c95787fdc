#pragma once

#include <QCollator>

#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

// Sorts by the first descriptor, among equal records by the next one. What is equal to the end keeps its
// order.
void sortRecords(Records& records, const QList<SortDescriptor>& descriptors);

// Compares texts as the user's language does, in any letter case, and "2" before "10".
QCollator recordCollator();

} // namespace lorimel
