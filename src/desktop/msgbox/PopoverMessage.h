#pragma once

#include <QRect>
#include <QString>
#include <functional>
#include <optional>

#include "windows/Popover.h"

namespace lorimel {

// A message in a bubble beside a view. Main thread only.
struct PopoverMessageOptions {
    QWidget* fromView = nullptr;                           // hidden or missing: nothing is shown
    std::optional<QRect> fromViewRect = {};                // in the view's coordinates; else all of it
    std::optional<Popover::Edge> fromViewRectEdge = {};    // else above the view
    QString title = {}, message = {};                      // plain text
    QWidget* customView = nullptr;                         // under the message; goes over to the popover
    QString defaultButton = {}, defaultButtonToolTip = {}; // without a title there is no button
    std::optional<bool> popoverLocked = {}; // closes only by its button or Escape, if it has one
};

enum PopoverCloseFlags : unsigned { PopoverClosedByButton = 1 };

// Runs once when the popover has closed, and never when it could not open or its view is gone.
using PopoverMessageCompletion = std::function<void(unsigned closeFlags)>;

void VQPopoverMessageShowWithOptions(const PopoverMessageOptions& options,
                                     PopoverMessageCompletion completion = {});
bool VQPopoverMessageIsShown(); // any of them
void closeAllPopoverMessages(); // locked ones, too

} // namespace lorimel
