#pragma once

#include "commands/Report.h"
#include "commands/Table.h"
#include "export/ExportContext.h"

namespace lorimel {

// A table goes out as a file.

void exportPlaylist(Table& table);
void exportCSV(Table& table);
void exportText(Table& table);

Report aboutFileExport(const ExportContext& context, bool wasStopped);

} // namespace lorimel
