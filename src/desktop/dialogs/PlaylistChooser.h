#pragma once

#include <QString>
#include <QWidget>
#include <functional>

#include "music/MusicLibrary.h"

class QComboBox;

namespace lorimel {

struct PlaylistChoice {
    MusicPlaylist playlist;
    bool overridesDatabase = false;
};

struct PlaylistQuestion {
    QString title, message;
    bool offersOverride = false; // to write the tags of the files into the library
};

// Lets the user choose a playlist with songs that exist. `chosen` does not run when there is none.
void choosePlaylist(QWidget* window, const PlaylistQuestion& question,
                    std::function<void(const PlaylistChoice&)> chosen);

QComboBox* makePlaylistMenu();

// An error about the music library, with a way to open it.
void showMusicError(QWidget* window, const QString& title, const QString& message);

} // namespace lorimel
