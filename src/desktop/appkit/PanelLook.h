#pragma once

#include <QFileDialog>

namespace lorimel {

// What the panels for opening and saving have in common.

// Qt opens its dialog with hardly any room for names, and with pictures on its buttons.
void tidy(QFileDialog& panel);
void addMusicFolder(QFileDialog& panel);
void showMessage(QFileDialog& panel, const QString& message); // above everything else

} // namespace lorimel
