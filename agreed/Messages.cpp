/*
 * Shortcuts for message popovers and progress boxes: the first packs its arguments into options,
 * the others change the state of a box. A null box is ignored, and what touches the window needs
 * that to exist too.
 */
#include "agreed/Messages.h"

#include "msgbox/ProgressBoxState.h"

namespace lorimel {

void VQPopoverMessageShow(QWidget* view, const QString& title, const QString& message,
                          PopoverMessageCompletion completion) {
    VQPopoverMessageShowWithOptions({.fromView = view, .title = title, .message = message},
                                    std::move(completion));
}

void VQProgressBoxShowStopButton(const VQProgressBox& box, bool show) {
    if (box && box->window) box->window->stopButton->setVisible(show);
}

void VQProgressBoxDisableETA(const VQProgressBox& box, bool disable) {
    if (!box || !box->window) return;
    // Switching the estimate on again keeps one that is already running, as only a missing one is
    // made.
    if (disable)
        box->window->estimate.reset();
    else if (!box->window->estimate)
        box->window->estimate.emplace();
}

void VQProgressBoxSetStopBlock(const VQProgressBox& box, std::function<void()> block) {
    if (box) box->stopBlock = std::move(block);
}

void VQProgressBoxSetStopPressed(const VQProgressBox& box) {
    if (box) box->stopPressed = true;
}

} // namespace lorimel
