#include "appkit/FileIcons.h"

#include <QFile>
#include <QFileIconProvider>

#include "core/FileInfo.h"

namespace {
constexpr int iconSize = 256;
}

QImage VQNSImageLoadSystemIconForPath(const std::string& path) {
    if (!VQFileSystem::PathExists(path)) return {};
    const QFileInfo file(QFile::decodeName(path.c_str()));
    return QFileIconProvider().icon(file).pixmap(iconSize).toImage();
}

QImage VQNSImageLoadSystemIconForPaths(const std::vector<std::string>& paths) {
    for (const std::string& path : paths)
        if (const QImage icon = VQNSImageLoadSystemIconForPath(path); !icon.isNull()) return icon;
    return {};
}
