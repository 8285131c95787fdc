#pragma once

#include <functional>

#include "commands/Table.h"

namespace lorimel {

// What exports of a table have in common.

// Whether they take the selected rows and columns only; the same for all tables.
bool isExportSelectionOnly();
void toggleExportSelectionOnly();

// The records to export now: the table may have changed while the user was asked. Nothing selected is no
// choice.
Records recordsToExport(const Table& table);

struct ExportQuestions {
    QString title;
    QString target; // "Do you want to save the changes before exporting to ...?"
    bool isAboutRows = true;
};

// Makes sure that a small selection is meant and that the files have what the table shows; then `next` goes
// on, unless the user gave up.
void prepareExport(Table& table, const ExportQuestions& questions, const std::function<void()>& next);

} // namespace lorimel
