#pragma once

#include <functional>

#include "export/ExportContext.h"

class QWidget;

namespace lorimel {

// Asks on the window for the file to export to, and how. `folder` and `name` are where the question begins;
// both may be empty. `done` does not run when the user gives up; nothing is remembered then.
void askForExportFile(QWidget* window, const ExportContext& context, const std::string& folder,
                      const QString& name, QObject* receiver,
                      std::function<void(const ExportContext& context)> done);

} // namespace lorimel
