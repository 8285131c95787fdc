#include "dialogs/MusicPlayer.h"

#include <QDesktopServices>
#include <QFile>
#include <QProcess>
#include <QStandardPaths>
#include <QUrl>

#include "appkit/Workspace.h"
#include "files/FileInfo.h"

using namespace Qt::StringLiterals;

namespace lorimel {

void openMusicPlayer() {
    auto* question = new QProcess;
    const auto open = [question] {
        QString program = QString::fromUtf8(question->readAllStandardOutput()).trimmed();
        if (program.endsWith(".desktop"_L1)) program.chop(8);
        if (!VQNSWorkspaceLaunchApplication(program)) {
            const QString folder = QStandardPaths::writableLocation(QStandardPaths::MusicLocation);
            QDesktopServices::openUrl(QUrl::fromLocalFile(folder));
        }
        question->deleteLater();
    };
    QObject::connect(question, &QProcess::finished, question, open);
    QObject::connect(question, &QProcess::errorOccurred, question, [open](QProcess::ProcessError error) {
        if (error == QProcess::FailedToStart) open();
    });
    question->start(u"xdg-mime"_s, {u"query"_s, u"default"_s, u"audio/x-mpegurl"_s});
}

void showInMusicPlayer(const MusicPlaylist& playlist) {
    if (VQFileInfo::IsFile(playlist.path))
        QDesktopServices::openUrl(QUrl::fromLocalFile(QFile::decodeName(playlist.path.c_str())));
    else
        openMusicPlayer();
}

} // namespace lorimel
