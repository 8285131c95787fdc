#pragma once

#include <QIcon>

namespace lorimel {

// A drawing of the program in the colour of the text around it, sharp at every size.
QIcon appSymbol(const char* name);

QIcon appIcon();

} // namespace lorimel
