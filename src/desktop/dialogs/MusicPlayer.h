#pragma once

#include "music/MusicLibrary.h"

namespace lorimel {

// The program with which the user plays lists of music.
void openMusicPlayer();
void showInMusicPlayer(const MusicPlaylist& playlist);

} // namespace lorimel
