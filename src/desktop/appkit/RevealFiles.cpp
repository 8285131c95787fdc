/*
 * Groups files by folder, orders the folders by their number of files and asks the desktop over
 * D-Bus to select the files in each. The folder of the last file is held back until the others
 * have been asked for. The groups point into the caller's list, which must not change during the
 * call; the answers come later, so what handles them has its own copy of the folder.
 */
#include "appkit/RevealFiles.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusPendingCallWatcher>
#include <QDBusPendingReply>
#include <QDesktopServices>
#include <QUrl>
#include <algorithm>
#include <unordered_map>

#include "files/FileInfo.h"
#include "files/Path.h"
#include "files/Url.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr int mostFolders = 5;

struct Group {
    std::string folder;
    std::vector<const std::string*> files;
};

// Groups stand in the order in which their folders first appear. For /a/x, /b/y, /a/z the map
// holds a at 0 and b at 1; the third file finds 0, which is not the size 2, so it joins the first
// group.
std::vector<Group> groupsByFolder(const std::vector<std::string>& files) {
    std::vector<Group> groups;
    std::unordered_map<std::string, size_t> places;
    for (const std::string& file : files) {
        const std::string folder = VQPath::GetFolderFromPath(file);
        if (folder.empty()) continue;
        const auto place = places.try_emplace(folder, groups.size()).first;
        if (place->second == groups.size()) groups.push_back({folder, {}});
        groups[place->second].files.push_back(&file);
    }
    return groups;
}

QString addressOf(const std::string& path) {
    return QString::fromStdString(VQCFURLFromPath(path));
}

// Selects the files where the desktop has a file manager that can; otherwise the folder opens. False when no
// file is left.
bool reveal(const Group& group) {
    QStringList addresses;
    for (const std::string* file : group.files)
        if (VQFileSystem::PathExists(*file)) addresses.append(addressOf(*file));
    if (addresses.isEmpty()) return false;
    QDBusMessage call =
        QDBusMessage::createMethodCall(u"org.freedesktop.FileManager1"_s, u"/org/freedesktop/FileManager1"_s,
                                       u"org.freedesktop.FileManager1"_s, u"ShowItems"_s);
    // The second argument is a startup id, which the method requires; it may be empty.
    call << addresses << QString();
    const QDBusPendingCall answer = QDBusConnection::sessionBus().asyncCall(call);
    const auto openFolder = [folder = group.folder] { QDesktopServices::openUrl(QUrl(addressOf(folder))); };
    if (answer.isError()) { // there is no bus
        openFolder();
        return true;
    }
    // The watcher has no parent and must outlive this function, so it deletes itself once the
    // answer is in.
    auto* watcher = new QDBusPendingCallWatcher(answer);
    QObject::connect(watcher, &QDBusPendingCallWatcher::finished,
                     [openFolder](QDBusPendingCallWatcher* done) {
                         if (done->isError()) openFolder();
                         done->deleteLater();
                     });
    return true;
}

} // namespace

void VQNSWorkspaceRevealFiles(const std::vector<std::string>& files, const std::string& lastFile) {
    std::vector<Group> groups = groupsByFolder(files);
    // Being stable, the sort keeps folders with equally many files in order of appearance. It must
    // come before `last` is set, which points into the vector.
    std::ranges::stable_sort(groups, std::greater(), [](const Group& group) { return group.files.size(); });

    const std::string lastFolder = VQPath::GetFolderFromPath(lastFile);
    const Group* last = nullptr;
    int left = mostFolders;
    for (const Group& group : groups) {
        if (group.folder == lastFolder) {
            last = &group;
            --left;
        } else if (left > 0) {
            // Only a folder that was shown uses up a place: reveal() counts as 1 or 0. The last
            // folder takes its place when the loop meets it, so if it is seventh in order, five
            // others are shown before it, six in all.
            left -= reveal(group);
        }
    }
    if (last) reveal(*last);
}

} // namespace lorimel
