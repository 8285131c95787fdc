/*
 * Tests whether a folder can be read or written and, if not, lets the user point it out in a
 * panel. The blocking request tests first, then asks through the panel request, which moves itself
 * to the main thread, and tests once more after the answer. The user's choice is therefore no
 * proof of access: the test of the requested folder decides.
 */
#include "appkit/FolderAccess.h"

#include <QFile>

#include "appkit/Panels.h"
#include "pictures/Bundle.h"
#include "core/FileAccess.h"
#include "core/Path.h"
#include "platform/MainQueue.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace {

// Both sides end with a slash, so that for "/media/music" the candidates "/media" and
// "/media/music" pass, but "/media/mus" does not.
bool isFolderOrAbove(std::string candidate, const std::string& folder) {
    if (!candidate.ends_with('/')) candidate += '/';
    return (folder + '/').starts_with(candidate);
}

QString messageText(const QString& message) {
    return u"%1 does not have necessary rights to access your media files.\n%2\n\n"
           "If this window appears too often, please grant access to folder of higher level."_s.arg(
               VQBundleGetName(), message.isEmpty()
                                      ? u"Press 'Grant Access' button to give access to your media files."_s
                                      : message);
}

void openPanel(QWidget* window, const std::string& folder, const QString& message,
               const VQAccessCompletion& completion) {
    VQNSOpenPanel* panel = VQNSOpenPanelCreate(VQNSOpenPanel::Folders);
    // This comes before the message, since it switches to Qt's own dialog, where the message gets
    // a label instead of the window title.
    panel->setMayChoose([folder](const std::string& path) { return isFolderOrAbove(path, folder); });
    panel->setPrompt(u"Grant Access"_s);
    panel->setMessage(messageText(message));
    panel->setDirectory(QFile::decodeName(VQPath::GetFolderFromPath(folder).c_str()));
    panel->selectFile(QFile::decodeName(folder.c_str()));
    SheetRegistry::attach(window, panel, [panel, folder, completion](int code) {
        // Even an accepted panel reports an empty path while the requested folder is still
        // unreadable.
        const bool isGranted = code == QDialog::Accepted && VQSandBoxAccessForPath(folder);
        const std::vector<std::string> paths = isGranted ? panel->paths() : std::vector<std::string>();
        completion(paths.empty() ? std::string() : paths.front());
    });
}

} // namespace

bool VQSandBoxAccessForPath(const std::string& folder) {
    return VQFileSystem::FolderExists(folder) && VQFileSystem::TestPathReadable(folder);
}

void VQSandBoxRequestAccessPanel(QPointer<QWidget> window, const std::string& folder, const QString& message,
                                 VQAccessCompletion completion) {
    // Everything is captured by value, because a posted call may run after the caller's arguments
    // are gone.
    const auto open = [=, completion = std::move(completion)] {
        if (VQFileSystem::FolderExists(folder))
            openPanel(window, VQPathNormalize(folder), message, completion);
        else
            completion({});
    };
    if (MainQueue::isMain())
        open();
    else
        MainQueue::post(open);
}

bool VQSandBoxRequestAccessAndWait(QPointer<QWidget> window, const std::string& folder,
                                   const QString& message, unsigned flags) {
    const auto hasAccess = [&] {
        return VQSandBoxAccessForPath(folder) &&
               (!(flags & VQAccessRequestWritable) || VQFileSystem::TestFolderWritable(folder));
    };
    if (hasAccess()) return true;
    if (!(flags & VQAccessRequestAsk) || !VQFileSystem::FolderExists(folder)) return false;
    const auto ask = [=](const MainQueue::Call& answered) {
        VQSandBoxRequestAccessPanel(window, folder, message, [answered](const std::string&) {
            if (answered) answered();
        });
    };
    // Without the wait flag the answer is false even if the user grants access later, so the
    // caller has to test again.
    if (!(flags & VQAccessRequestWait)) {
        ask({});
        return false;
    }
    return MainQueue::askAndWait(ask) && hasAccess();
}
