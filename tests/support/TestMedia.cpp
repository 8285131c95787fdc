/*
 * Finds media in a folder fixed at compile time and copies music by extension: "a/Song.MP3" gets
 * "music.mp3".
 */
#include "support/TestMedia.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace lorimel;

QString TestMedia::path(const QString& name) {
    return QStringLiteral(TEST_MEDIA_FOLDER "/") + name;
}

QString TestMedia::copyTo(const QString& target) {
    const QFileInfo info(target);
    QDir().mkpath(info.path());
    // QFile::copy does not overwrite, so an existing target ends the run.
    if (!QFile::copy(path(u"music."_s + info.suffix().toLower()), target)) qFatal("Cannot copy test media");
    return target;
}
