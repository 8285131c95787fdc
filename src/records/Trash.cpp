#include "records/Trash.h"

#include <QFile>
#include <mutex>

bool VQFileMoveToTrash(const std::string& path, std::string* pathInTrash) {
    // Two files of one name must not choose the same free name there.
    static std::mutex mutex;
    const std::lock_guard lock(mutex);
    QString moved;
    const bool isMoved = !path.empty() && QFile::moveToTrash(QString::fromStdString(path), &moved);
    if (pathInTrash) *pathInTrash = isMoved ? moved.toStdString() : std::string();
    return isMoved;
}
