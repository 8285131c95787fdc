#pragma once

#include <QString>

// What the program calls itself to the user.
QString VQBundleGetName();
QString VQBundleGetShortVersion();
