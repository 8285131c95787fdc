#pragma once

#include <string>
#include <vector>

namespace lorimel {

// What the program as a whole can be asked to do.

// Asks whatever there is to ask and closes all windows. True when they are closed; otherwise the answer of
// a question on the screen closes them later, or the quit is called off.
bool VQTagLibTableAppQuitRequest();

// Set from the start of a quit until somebody calls it off or begins something new.
bool VQTagLibTableAppQuitInProgress();
void VQTagLibTableAppQuitInProgressCancel();

bool VQTagLibTableAppCloseAll();

// Brings the windows that ask something to the front; false when there are none.
bool VQTagLibTableAppActivateModals();

// Into the first empty window, else into a new one.
void VQTagLibTableAppLoadFiles(const std::vector<std::string>& paths);

void VQTagLibTableAppNewWindow();
void VQTagLibTableAppNewTab(); // beside the window in front

void VQTagLibTableAppPreferencesShow();

} // namespace lorimel
