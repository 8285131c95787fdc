#pragma once

#include <string>
#include <string_view>

#include "core/ProcessInterface.h"
#include "export/ExportContext.h"

// Write the file that a context describes, whole or not at all: after a stop or a failure an old file is
// still what it was. They answer how many songs went into it, 0 when nothing was written.

int VQExportJobRun(VQProcessInterface& process, const lorimel::ExportContext& context);

int VQExportPlaylistJob(VQProcessInterface& process, const lorimel::ExportContext& context);
int VQExportTextJob(VQProcessInterface& process, const lorimel::ExportContext& context);

// Append the first line of a value as one field, without the blanks around it. Where other programs could
// read a field of a CSV file as something else it gets quotes; tabs of a text file become spaces.
void VQExportFieldCSV(std::string& row, std::string_view value);
void VQExportFieldText(std::string& row, std::string_view value);
