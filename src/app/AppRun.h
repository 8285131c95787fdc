#pragma once

#include "platform/AppInfo.h"

namespace lorimel {

// Runs the program until its last window is closed, or hands the files to the program that is running
// already. An empty address of the product switches off what would open it.
int VQAppRun(int argc, char** argv, const VQBaseAppInfoRecord& product);

} // namespace lorimel
