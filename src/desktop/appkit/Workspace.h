#pragma once

#include <QString>

namespace lorimel {

// Opens a web or mail address with the program the user has chosen for it. Other addresses are refused.
bool VQNSWorkspaceOpenURL(const QString& address);

} // namespace lorimel
