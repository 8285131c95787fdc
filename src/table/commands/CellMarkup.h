#pragma once

#include <QByteArray>
#include <QString>
#include <optional>

#include "commands/CopiedCells.h"

namespace lorimel {

// Cells as the HTML table that spreadsheets exchange. It keeps all lines of a text, and "1/2" is no date in
// it.

QByteArray markupOfCells(const CopiedCells& cells);

// Nothing unless there is one table and nothing else, in which each cell has its own place.
std::optional<CopiedCells> cellsOfMarkup(QStringView markup);

} // namespace lorimel
