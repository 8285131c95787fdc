#include "core/Trash.h"

#include <QDir>
#include <QFile>
#include <QStandardPaths>
#include <mutex>

namespace {

// Without it Qt would move the file into the folder the program was started in.
bool makeHomeTrash() {
    const QDir data(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
    const QString trash = QStringLiteral("Trash");
    return data.exists(trash) || (data.mkpath(QStringLiteral(".")) &&
                                  data.mkdir(trash, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner));
}

} // namespace

bool VQFileMoveToTrash(const std::string& path, std::string* pathInTrash) {
    // Two files of one name must not choose the same free name there.
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    QString moved;
    const bool isMoved =
        !path.empty() && makeHomeTrash() && QFile::moveToTrash(QString::fromStdString(path), &moved);
    if (pathInTrash) *pathInTrash = isMoved ? moved.toStdString() : std::string();
    return isMoved;
}
