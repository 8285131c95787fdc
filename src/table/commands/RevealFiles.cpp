/*
 * Shows files in the desktop's file manager, one request per folder. The paths are grouped by
 * folder, the groups are ordered by how many files they hold, and the chosen ones go out as
 * asynchronous D-Bus calls. A call that fails falls back to opening the folder itself.
 */
#include "table/commands/RevealFiles.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDesktopServices>
#include <QFile>
#include <QUrl>
#include <algorithm>

#include "core/FileInfo.h"
#include "core/Path.h"

using namespace Qt::StringLiterals;

namespace {

constexpr size_t mostFolders = 5;

struct Group {
    std::string folder;
    QStringList addresses;
};

QString addressOf(const std::string& path) {
    return QString::fromLatin1(QByteArray("file://") +
                               QByteArray::fromStdString(path).toPercentEncoding("/"));
}

// Selects the files where the desktop has a file manager that can; otherwise the folder opens.
void reveal(const Group& group) {
    QDBusMessage call =
        QDBusMessage::createMethodCall(u"org.freedesktop.FileManager1"_s, u"/org/freedesktop/FileManager1"_s,
                                       u"org.freedesktop.FileManager1"_s, u"ShowItems"_s);
    call << group.addresses << QString();
    // The watcher has no parent, so the handler has to delete it. The folder is copied into the
    // handler because the group is gone by the time the reply comes.
    auto* watcher = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(call));
    QObject::connect(watcher, &QDBusPendingCallWatcher::finished,
                     [folder = group.folder](QDBusPendingCallWatcher* done) {
                         if (QDBusPendingReply<>(*done).isError())
                             QDesktopServices::openUrl(QUrl(addressOf(folder)));
                         done->deleteLater();
                     });
}

} // namespace

void VQNSWorkspaceRevealFiles(const std::vector<std::string>& files, const std::string& lastFile) {
    std::vector<Group> groups;
    for (const std::string& file : files) {
        const std::string folder = VQPath::GetFolderFromPath(file);
        if (folder.empty() || !VQFileSystem::PathExists(file)) continue;
        auto group =
            std::find_if(groups.begin(), groups.end(), [&](const Group& g) { return g.folder == folder; });
        if (group == groups.end()) group = groups.insert(groups.end(), {folder, {}});
        group->addresses.append(addressOf(file));
    }
    std::stable_sort(groups.begin(), groups.end(),
                     [](const Group& a, const Group& b) { return a.addresses.size() > b.addresses.size(); });

    // An empty folder matches no group, since files without a folder were skipped above.
    const std::string lastFolder =
        VQFileSystem::PathExists(lastFile) ? VQPath::GetFolderFromPath(lastFile) : "";
    // With seven folders and the last one ranked sixth, the five largest go out here and the sixth
    // after them, six in all. Ranked second, it is held back here and five go out.
    for (size_t i = 0; i < std::min(groups.size(), mostFolders); ++i)
        if (groups[i].folder != lastFolder) reveal(groups[i]);
    for (const Group& group : groups)
        if (group.folder == lastFolder) reveal(group);
}
