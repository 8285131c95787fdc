#pragma once

#include <string>
#include <string_view>

#include "export/ExportContext.h"
#include "jobs/ProcessInterface.h"

namespace lorimel {

// Writes the file that the context describes, whole or not at all: after a stop or a failure an old file is
// still what it was. The context comes back with its result, and its songs with what had to be read of them.
ExportContext VQExportJobRun(VQProcessInterface& process, ExportContext context);

// They throw a FileError.
void VQExportPlaylistJob(VQProcessInterface& process, ExportContext& context);
void VQExportTextJob(VQProcessInterface& process, ExportContext& context);

// Append the first line of a value as one field, without the blanks around it. Where other programs could
// read a field of a CSV file as something else it gets quotes; tabs of a text file become spaces.
void VQExportFieldCSV(std::string& row, std::string_view value);
void VQExportFieldText(std::string& row, std::string_view value);

} // namespace lorimel
