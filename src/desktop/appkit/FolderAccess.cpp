/*
 * Checks whether a folder can be used and, if not, asks the user to open it up in a folder panel.
 * VQSandBoxRequestAccessPanel() finds the folder to ask about and shows the panel on the main
 * thread; VQSandBoxRequestAccessAndWait() wraps it for callers that need a yes or no, and can
 * block until the user has answered. The panel itself grants nothing: access is tested again after
 * it closes.
 */
#include "appkit/FolderAccess.h"

#include <sys/stat.h>
#include <unistd.h>

#include <QFile>

#include "appkit/Panels.h"
#include "files/FileAccess.h"
#include "files/Path.h"
#include "platform/AppInfo.h"
#include "platform/MainQueue.h"
#include "platform/Receiver.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// The slash added to both sides makes whole folder names match. For the folder /media/music,
// /media and /media/music pass, but /media/mu does not.
bool isFolderOrAbove(std::string candidate, const std::string& folder) {
    if (!candidate.ends_with('/')) candidate += '/';
    return (folder + '/').starts_with(candidate);
}

// Only the owner of a folder can open it up, so nobody else is asked to.
bool isOwnFolder(const std::string& folder) {
    struct stat status;
    return stat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) &&
           (status.st_uid == geteuid() || geteuid() == 0);
}

QString messageText(const QString& message, const std::string& folder) {
    const QString request =
        message.isEmpty() ? u"Press 'Grant Access' button to give access to your media files."_s : message;
    return u"%1 does not have necessary rights to access your media files.\n%2\n\n"
           "Please change the permissions of this folder first: %3"_s.arg(VQBundleGetName(), request,
                                                                          QFile::decodeName(folder.c_str()));
}

void openPanel(QWidget* window, const std::string& wanted, const std::string& folder, const QString& message,
               const AccessCompletion& completion) {
    OpenPanel* panel = VQNSOpenPanelCreate(OpenPanel::Folders);
    panel->setMayChoose([folder](const std::string& path) { return isFolderOrAbove(path, folder); });
    panel->setPrompt(u"Grant Access"_s);
    panel->setMessage(messageText(message, folder));
    // Opens one level up, so that the folder in question can be shown selected.
    panel->setDirectory(QFile::decodeName(VQPath::GetFolderFromPath(folder).c_str()));
    panel->selectFile(QFile::decodeName(folder.c_str()));
    SheetRegistry::attach(window, panel, [panel, wanted, completion](int code) {
        // Tests the folder first wanted, not the one chosen, which may lie above it. Without
        // access the completion gets an empty path, the same as after Cancel.
        const bool isGranted = code == QDialog::Accepted && VQSandBoxAccessForPath(wanted);
        const std::vector<std::string> paths = isGranted ? panel->paths() : std::vector<std::string>();
        completion(paths.empty() ? std::string() : paths.front());
    });
}

} // namespace

bool VQSandBoxAccessForPath(const std::string& folder) {
    return VQFileSystem::FolderExists(folder) && VQFileSystem::TestPathReadable(folder);
}

void VQSandBoxRequestAccessPanel(QPointer<QWidget> window, const std::string& folder, const QString& message,
                                 QObject* receiver, AccessCompletion completion) {
    completion = heardBy(receiver, std::move(completion));
    const auto open = [=, completion = std::move(completion)] {
        // If a folder in the way is found, that one is asked about, otherwise the wanted folder
        // itself. When it does not belong to the user, no panel opens and the completion gets an
        // empty path at once.
        const std::string closed = VQFileSystem::FolderInTheWay(VQPathNormalize(folder));
        const std::string& asked = closed.empty() ? folder : closed; // it may have to be written, too
        if (isOwnFolder(asked))
            openPanel(window, folder, asked, message, completion);
        else
            completion({});
    };
    // On the main thread the completion may therefore run before this function returns; from other
    // threads the work is only queued.
    if (MainQueue::isMain())
        open();
    else
        MainQueue::post(open);
}

bool VQSandBoxRequestAccessAndWait(QPointer<QWidget> window, const std::string& folder,
                                   const QString& message, unsigned flags) {
    const auto hasAccess = [&] {
        // Writing is tested only if the flags ask for it.
        return VQSandBoxAccessForPath(folder) &&
               (!(flags & AccessRequestWritable) || VQFileSystem::TestFolderWritable(folder));
    };
    if (hasAccess()) return true;
    if (!(flags & AccessRequestAsk)) return false;
    const auto ask = [=](const MainQueue::Call& answered) {
        VQSandBoxRequestAccessPanel(window, folder, message, nullptr, [answered](const std::string&) {
            if (answered) answered();
        });
    };
    // Without waiting the result is false even if the user grants access later, so the caller has
    // to try again.
    if (!(flags & AccessRequestWait)) {
        ask({});
        return false;
    }
    // The path from the panel is not used. A new test decides, which also covers the right to
    // write.
    return MainQueue::askAndWait(ask) && hasAccess();
}

} // namespace lorimel
