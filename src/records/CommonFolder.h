#pragma once

#include <string>

#include "records/VQTagLibRecordArrayController.h"

// The deepest folder that holds the files of all records; empty without records.
std::string VQTagLibRecordsCommonFolder(const VQTagLibRecordArrayController::Records& records);
