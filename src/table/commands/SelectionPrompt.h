#pragma once

#include "commands/Table.h"

namespace lorimel {

enum PromptFlags : unsigned {
    AllEditableColumns = 0x01, // otherwise those in which something can be found
    NoColumns = 0x02,
    EmptyIsNoError = 0x04,
    RowMode = 0x10,
    NoPrompt = 0x20, // takes all
};

using PromptedOperation = std::function<void(const Columns& columns, int firstRow, int lastRow)>;

// Runs a change of many cells; with one cell selected it first offers to select all.
void runWithSelectionPrompt(Table& table, const QString& title, unsigned flags,
                            const PromptedOperation& operation);

} // namespace lorimel
