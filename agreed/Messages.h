#pragma once

#include "msgbox/PopoverMessage.h"
#include "msgbox/ProgressBox.h"

namespace lorimel {

void VQPopoverMessageShow(QWidget* view, const QString& title, const QString& message,
                          PopoverMessageCompletion completion = {});

// Of a progress box. The first three on the main thread.
void VQProgressBoxShowStopButton(const VQProgressBox& box, bool show); // Escape stops anyway
void VQProgressBoxDisableETA(const VQProgressBox& box, bool disable);  // no remaining time
// Runs when the user stops the job, in place of showing "Stopping...".
void VQProgressBoxSetStopBlock(const VQProgressBox& box, std::function<void()> block);
void VQProgressBoxSetStopPressed(const VQProgressBox& box);

} // namespace lorimel
