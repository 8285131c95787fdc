#pragma once

namespace lorimel {

// For the start of the program: the music library becomes a source of tags, and the user learns when it had
// to be begun anew.
void startMusic();

} // namespace lorimel
