#pragma once

#include <QIcon>

// A drawing of the program in the colour of the text around it, sharp at every size.
QIcon VQAppSymbol(const char* name);

QIcon VQAppIcon();
