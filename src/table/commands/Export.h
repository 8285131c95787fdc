#pragma once

#include "commands/Report.h"
#include "commands/Table.h"
#include "export/ExportContext.h"

namespace lorimel {

// A table goes out as a file.

void exportPlaylist(Table& table, int tag);
void exportCSV(Table& table, int tag);
void exportText(Table& table, int tag);

Report aboutFileExport(const ExportContext& context, bool wasStopped);

} // namespace lorimel
