#pragma once

namespace lorimel {

// What the remote configuration makes the program tell its user.

// Opens the page that the configuration names, once for each installation. Called at start-up; the page
// opens when the configuration is there.
void VQAppThankPageShow();

// False until there is a configuration.
bool VQAppNewerBuildAvailable();

} // namespace lorimel
