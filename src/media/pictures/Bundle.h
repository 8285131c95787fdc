#pragma once

#include <QString>

namespace lorimel {

// What the program calls itself to the user.
QString VQBundleGetName();
QString VQBundleGetShortVersion();

} // namespace lorimel
