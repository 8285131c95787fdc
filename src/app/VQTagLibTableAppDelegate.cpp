/*
 * Hands a command to the controller of the top table window; without one there is no answer.
 */
#include "app/VQTagLibTableAppDelegate.h"

#include "app/VQTagLibTableWindowController.h"

namespace lorimel {

std::optional<NamedCommand> VQTagLibTableAppDelegate::answerCommand(const QString& name) {
    auto* top = VQTagLibTableWindowController::topController();
    return top ? top->answerCommand(name) : std::nullopt;
}

} // namespace lorimel
