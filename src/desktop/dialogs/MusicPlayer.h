#pragma once

#include <QDir>

#include "music/MusicLibrary.h"

namespace lorimel {

// Where the playlists of the music library lie.
QDir musicFolder();
void openMusicFolder();

// With the program that the user has chosen for playlists.
void showInMusicPlayer(const MusicPlaylist& playlist);

} // namespace lorimel
