#pragma once

namespace lorimel {

// A signal, or a display that is gone, ends the program at once, but not in the middle of a song.
void prepareForSuddenEnd();

} // namespace lorimel
