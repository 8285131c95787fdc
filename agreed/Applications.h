#pragma once

#include <QString>
#include <functional>

namespace lorimel {

// Starts an installed application by the name of its desktop entry. False, and no completion, without a name;
// otherwise the completion learns on the main thread whether it could be started.
bool VQNSWorkspaceLaunchApplication(const QString& identifier, std::function<void(bool)> completion = {});

} // namespace lorimel
