/*
 * Takes the program from its command line to the end of its event loop. Options that only print
 * are done before Qt starts; then the process either hands its files and command to one that runs
 * already or becomes the running one itself. Handlers, delegate and session watch are in place
 * before the first window opens. The program's own arguments and those of later processes both go
 * through begin, so they behave alike.
 */
#include "app/AppRun.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QScopeGuard>
#include <QStandardPaths>
#include <algorithm>
#include <clocale>
#include <cstdio>
#include <thread>

#include "app/AppInfoNetwork.h"
#include "app/CommandLine.h"
#include "app/EndOfSession.h"
#include "app/Icons.h"
#include "app/SingleInstance.h"
#include "app/SuddenEnd.h"
#include "app/VQTagLibTableApp.h"
#include "app/VQTagLibTableAppDelegate.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "app/WindowCommands.h"
#include "appkit/ColorScheme.h"
#include "appkit/Menus.h"
#include "appkit/ProcessActivity.h"
#include "commands/Music.h"
#include "dialogs/MusicStart.h"
#include "files/DiskCache.h"
#include "files/FileAccess.h"
#include "files/SaveJournal.h"
#include "loadtags/PathTags.h"
#include "msgbox/MessageBox.h"
#include "platform/AppInfo.h"
#include "platform/MainQueue.h"
#include "windows/Activation.h"
#include "windows/Composition.h"
#include "windows/Responder.h"
#include "windows/TypedKeys.h"
#include "windows/WindowFrame.h"
#include "worklist/WorkList.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Qt hears on X alone that the user logs out, and unsaved edits are worth more than sharp letters on a scaled
// screen. The user may have chosen otherwise.
bool needsX() {
    // Any value in QT_QPA_PLATFORM wins over the session manager.
    return !qEnvironmentVariableIsEmpty("SESSION_MANAGER") && qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM");
}

QByteArray displayName() {
    if (WindowFrame::isPlacedByDesktop()) return qgetenv("WAYLAND_DISPLAY");
    const QByteArray name = qgetenv("DISPLAY"); // "host:display", or with a screen "host:display.screen"
    // Looks for the dot only behind the last colon, because a host name may have dots of its own.
    // "localhost:10.0" becomes "localhost:10", so that starts from two screens of a display get
    // the same name.
    const auto screen = name.indexOf('.', name.lastIndexOf(':'));
    return screen < 0 ? name : name.first(screen);
}

void openFilesOrWindow(const std::vector<std::string>& paths) {
    if (!paths.empty())
        VQTagLibTableAppLoadFiles(paths);
    else if (const auto* top = VQTagLibTableWindowController::topController())
        WindowFrame::activate(top->window());
    else
        VQTagLibTableAppNewWindow();
}

void runCommand(const std::string& command) {
    const bool isForWindow = command == "newWindow" || command == "newTab";
    // Has to be asked before a window is made. In a program without windows, "newWindow" is
    // fulfilled by the window made here, and sending the command as well would open a second one.
    // Other commands, such as "reloadMusic", are sent in either case, to the table of the top
    // window.
    const bool isFirst = !VQTagLibTableWindowController::topController();
    if (isFirst) VQTagLibTableAppNewWindow();
    if (!isFirst || !isForWindow)
        Responder::send(QString::fromStdString(command), nullptr,
                        VQTagLibTableWindowController::topController()->tableView());
}

void begin(const std::vector<std::string>& paths, const std::string& command) {
    // The command goes first, so that with --new-tab the files find the new tab in place. A
    // command without files opens nothing more, while a start with neither still gets its window.
    if (!command.empty()) runCommand(command);
    if (command.empty() || !paths.empty()) openFilesOrWindow(paths);
}

void openForLaterProcess(const SingleInstance::Start& start) {
    begin(start.paths, start.command);
    if (const auto* top = VQTagLibTableWindowController::topController())
        comeForward(*top->window()->window(), QByteArray::fromStdString(start.permissionToComeForward));
}

// From a medium that may be taken out at any time the program does not start. Where programs are installed,
// the disk may well be read-only.
bool refusesToRunFrom(const std::string& executable) {
    if (executable.starts_with("/usr/") || !VQFileSystem::IsOnRemovableVolume(executable)) return false;
    // The box is answered only once an event loop runs. The caller therefore enters one after a
    // refusal, and quit() ends it.
    VQMessageBoxOK(nullptr, u"Install 'Lorimel'"_s,
                   u"Please install 'Lorimel' on this computer before you start it."_s, 0, nullptr,
                   [](int, bool) { QCoreApplication::quit(); });
    return true;
}

// Those that an end of the program has cut off, before anybody sees them.
void finishInterruptedSongs() {
    // Detached, so that the first window does not wait for the repair.
    std::thread([] { SaveJournal::shared().finishInterrupted(); }).detach();
}

} // namespace

int VQAppRun(int argc, char** argv, const VQBaseAppInfoRecord& product) {
    const auto commandLine =
        CommandLine::read(std::vector<std::string>(argv + std::min(argc, 1), argv + argc),
                          QFile::encodeName(QDir::currentPath()).toStdString());
    // The comparison gives the exit code: 0 when the text was written, 1 when not. A complaint
    // ends with 2, and missing files are only reported while the start goes on.
    if (!commandLine.answer.empty()) return std::fputs(commandLine.answer.c_str(), stdout) < 0;
    if (!commandLine.complaint.empty()) return std::fputs(commandLine.complaint.c_str(), stderr), 2;
    std::fputs(commandLine.missingFiles().c_str(), stderr);

    const QByteArray permission = permissionToComeForward();
    // Locals are destroyed in reverse order. Made before the application, this guard runs after
    // everything below is gone, and on each return from here on.
    const auto bringSongsToDisk =
        qScopeGuard([] { SaveJournal::shared().bringSongsToDisk(); }); // last of all
    // Not those of the user: Qt would load libraries that they name.
    char platform[] = "-platform", xFirst[] = "xcb;wayland";
    char* arguments[] = {argv[0], platform, xFirst, nullptr};
    // A count of 1 hides the other two from Qt. QApplication refers to the count and the array as
    // long as it lives, so both have to be variables that outlast it.
    int argumentCount = needsX() ? 3 : 1;
    QApplication application(argumentCount, arguments);
    // Has to follow the QApplication, whose constructor sets the locale from the environment.
    std::setlocale(LC_NUMERIC, "C"); // tags and files use a decimal point in every language
    QObject::connect(&application, &QCoreApplication::aboutToQuit, &MainQueue::close);
    registerUserActivity({VQNSProcessInfoUserActivityBegin, VQNSProcessInfoUserActivityEnd});
    startMusic();
    setFilesOpener(VQTagLibTableAppLoadFiles);

    // The name of the program is asked for just below, so the product has to be known first.
    VQBaseAppInfoSet(product);
    setHomePageOfHelpMenu(product.homeURL);
    QGuiApplication::setApplicationDisplayName(VQBundleGetName());
    QGuiApplication::setDesktopFileName(u"lorimel"_s);
    QApplication::setWindowIcon(appIcon());

    SingleInstance instance(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation), displayName());
    // All below is for the one process that stays. One that could hand over leaves the interrupted
    // songs to the other and ends with success.
    if (instance.handOver({commandLine.paths, permission.toStdString(), commandLine.command})) return 0;
    prepareForSuddenEnd();
    finishInterruptedSongs();
    followColorScheme();
    letShiftF10OpenContextMenus();
    letAllLayoutsHaveShortcuts();
    keepCompositionsInPlace();
    if (refusesToRunFrom(QFile::encodeName(QCoreApplication::applicationFilePath()).toStdString()))
        return QApplication::exec();

    // The delegate and the session watch are locals, so they last as long as the event loop below.
    VQTagLibTableAppDelegate delegate;
    Responder::setApplication(&delegate);
    const EndOfSession endOfSession;
    instance.listen(openForLaterProcess);
    startAppInfoNetwork();
    VQNetworkDiskCache::removeFormerOnes();
    begin(commandLine.paths, commandLine.command);
    const int result = QApplication::exec();
    // The loop has ended, but the application object still exists here.
    stopAppInfoNetwork();
    return result;
}

} // namespace lorimel
