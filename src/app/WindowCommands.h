#pragma once

#include <string>

#include "commands/CommandTable.h"

namespace lorimel {

class VQTagLibTableWindowController;

// The commands that are for a window, its tabs or the whole program, as `commands` has those for the table.
using WindowCommand = CommandOn<VQTagLibTableWindowController>;

std::span<const WindowCommand> windowCommands(); // in the order of their groups
const WindowCommand* findWindowCommand(const QString& name);

// Empty: it is in no menu. Before the first window.
void setHomePageOfHelpMenu(const std::string& address);

bool isPossible(const VQTagLibTableWindowController& window, const WindowCommand& command);
void run(VQTagLibTableWindowController& window, const WindowCommand& command); // when it is possible now

} // namespace lorimel
