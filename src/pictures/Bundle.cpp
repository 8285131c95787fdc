/*
 * Answers name and version from macros that must be string literals.
 */
#include "pictures/Bundle.h"

QString VQBundleGetName() {
    return QStringLiteral(LORIMEL_NAME);
}

QString VQBundleGetShortVersion() {
    return QStringLiteral(LORIMEL_VERSION);
}
