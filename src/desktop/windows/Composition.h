#pragma once

namespace lorimel {

// What an input method composes belongs to where it is typed: wherever the keyboard goes, it is written there
// first. From now on this holds in all windows.
void keepCompositionsInPlace();

// Before a text is read that stays where the keyboard is.
void finishComposing();

} // namespace lorimel
