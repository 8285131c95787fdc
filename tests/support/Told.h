#pragma once

#include "commands/Reports.h"

namespace lorimel {

// A report as tests keep it. What they expect is made in the same way: ReportsTest alone knows the wording.
inline QString told(const Report& report) {
    return report.title + QStringLiteral(": ") + report.message;
}

} // namespace lorimel
