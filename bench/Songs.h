#pragma once

#include <string>

#include "records/VQTagLibRecordArrayController.h"

namespace lorimel {

// A folder with 10,000 songs in three formats with the usual ten fields.
const std::string& songFolder();

// 100,000 of them in 10,000 folders.
const std::string& libraryFolder();

// Songs with ordinary values of their own, made once for all figures. One file stands for all.
Records songs(int count);

} // namespace lorimel
