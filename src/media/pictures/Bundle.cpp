/*
 * Provides the program's name and version from macros, as Qt strings.
 */
#include "pictures/Bundle.h"

namespace lorimel {

QString VQBundleGetName() {
    return QStringLiteral(LORIMEL_NAME);
}

QString VQBundleGetShortVersion() {
    return QStringLiteral(LORIMEL_VERSION);
}

} // namespace lorimel
