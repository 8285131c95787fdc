/*
 * Finds the folder of the music library and hands it, or the file of one playlist, to the desktop
 * to open.
 */
#include "dialogs/MusicPlayer.h"

#include <QDesktopServices>
#include <QUrl>

#include "files/FileInfo.h"

using namespace Qt::StringLiterals;

namespace lorimel {

QDir musicFolder() {
    return QFile::decodeName(MusicLibrary::shared().folder().c_str());
}

void openMusicFolder() {
    const QDir folder = musicFolder();
    // Creates the folder itself if it is missing, or there would be nothing to open.
    folder.mkpath(u"."_s);
    QDesktopServices::openUrl(QUrl::fromLocalFile(folder.path()));
}

void showInMusicPlayer(const MusicPlaylist& playlist) {
    if (VQFileInfo::IsFile(playlist.path))
        QDesktopServices::openUrl(QUrl::fromLocalFile(QFile::decodeName(playlist.path.c_str())));
    else
        openMusicFolder();
}

} // namespace lorimel
