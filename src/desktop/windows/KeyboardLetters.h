#pragma once

#include <QStringList>

namespace lorimel {

// Underlines a letter of its own in each title, the first one of a word where that is free. With Alt it
// presses the button, in an open menu it runs the item. Titles may bring their letter: "Cu&t".
QStringList withKeyboardLetters(QStringList titles);

// For a title out of a song or a file, which has no such letter: an "&" is shown as one.
QString withPlainAmpersands(QString title);

} // namespace lorimel
