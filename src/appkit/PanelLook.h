#pragma once

#include <QFileDialog>

namespace lorimel {

// What the panels for opening and saving have in common.

void makeRoomy(QFileDialog& panel); // Qt opens its dialog with hardly any room for names
void addMusicFolder(QFileDialog& panel);
void showMessage(QFileDialog& panel, const QString& message); // above everything else

} // namespace lorimel
