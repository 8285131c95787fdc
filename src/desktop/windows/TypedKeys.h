#pragma once

#include <QKeyEvent>
#include <QWindow>

namespace lorimel {

// Types a key: it takes the way of any other, past shortcuts.
void typeKey(QWindow& window, int key, Qt::KeyboardModifiers modifiers, const QString& text, bool isRepeated);

// What the key is called where keyboards write Latin letters. Shortcuts and menus go by that, whatever the
// letter is here.
int latinKey(const QKeyEvent& event);

// Qt finds the Latin letters in another layout of the user. From now on those are heard who have no such one.
void letAllLayoutsHaveShortcuts();

} // namespace lorimel
