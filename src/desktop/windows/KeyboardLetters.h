#pragma once

#include <QStringList>

namespace lorimel {

// Underlines a letter of its own in each title, the first one of a word where that is free. With Alt it
// presses the button, in an open menu it runs the item. Titles may bring their letter: "Cu&t".
QStringList withKeyboardLetters(QStringList titles);

} // namespace lorimel
