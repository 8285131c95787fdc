#include "app/AppRun.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QSessionManager>
#include <QStandardPaths>
#include <clocale>

#include "app/AppInfoNetwork.h"
#include "app/Icons.h"
#include "app/SingleInstance.h"
#include "app/VQTagLibTableApp.h"
#include "app/VQTagLibTableAppDelegate.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appkit/ProcessActivity.h"
#include "commands/Music.h"
#include "core/FileAccess.h"
#include "core/Path.h"
#include "loadtags/PathTags.h"
#include "msgbox/MessageBox.h"
#include "musicui/MusicStart.h"
#include "pictures/Bundle.h"
#include "platform/MainQueue.h"
#include "windows/Responder.h"
#include "windows/WindowFrame.h"
#include "worklist/WorkList.h"

using namespace Qt::StringLiterals;

namespace {

SingleInstance::Paths absolutePaths(int argc, char** argv) {
    const std::string folder = QFile::encodeName(QDir::currentPath()).toStdString() + '/';
    SingleInstance::Paths paths;
    for (int i = 1; i < argc; ++i)
        if (const std::string path = argv[i]; !path.empty())
            paths.push_back(VQPathStandardize(path.starts_with('/') ? path : folder + path));
    return paths;
}

void openFilesOrWindow(const SingleInstance::Paths& paths) {
    if (!paths.empty())
        VQTagLibTableAppLoadFiles(paths);
    else if (const auto* top = VQTagLibTableWindowController::topController())
        WindowFrame::activate(top->window());
    else
        VQTagLibTableAppNewWindow();
}

// From a medium that may be taken out at any time the program does not start.
bool refusesToRunFrom(const std::string& executable) {
    if (!VQFileSystem::IsOnRemovableVolume(executable)) return false;
    VQMessageBoxOK(nullptr, u"Install 'Lorimel'"_s, u"Drag 'Lorimel' icon into your Applications folder."_s,
                   0, [](int, bool) { QCoreApplication::quit(); });
    return true;
}

} // namespace

int VQAppRun(int argc, char** argv, const VQBaseAppInfoRecord& product) {
    QApplication application(argc, argv); // takes its own arguments out
    std::setlocale(LC_NUMERIC, "C");      // tags and files use a decimal point in every language
    QObject::connect(&application, &QCoreApplication::aboutToQuit, &MainQueue::close);
    VQProcessUserActivityRegister({VQNSProcessInfoUserActivityBegin, VQNSProcessInfoUserActivityEnd});
    VQCListRegisterTitleParser(VQTagLibImportTagListFromName);
    lorimel::startMusic();
    lorimel::setFilesOpener(VQTagLibTableAppLoadFiles);

    VQBaseAppInfoRecord info = product;
    info.appName = VQBundleGetName().toStdString();
    info.appVersion = VQBundleGetShortVersion().toStdString();
    VQBaseAppInfoSet(info);
    QGuiApplication::setApplicationDisplayName(VQBundleGetName());
    QGuiApplication::setDesktopFileName(u"lorimel"_s);
    QApplication::setWindowIcon(VQAppIcon());

    const SingleInstance::Paths paths = absolutePaths(argc, argv);
    SingleInstance instance(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation));
    if (instance.handOver(paths)) return 0;
    if (refusesToRunFrom(QFile::encodeName(QCoreApplication::applicationFilePath()).toStdString()))
        return QApplication::exec();

    VQTagLibTableAppDelegate delegate(product);
    Responder::setApplication(&delegate);
    QObject::connect(&application, &QGuiApplication::commitDataRequest, &delegate,
                     [](QSessionManager& session) {
                         if (!VQTagLibTableAppQuitRequest() && session.allowsInteraction()) session.cancel();
                     });
    instance.listen(openFilesOrWindow);
    lorimel::startAppInfoNetwork();
    openFilesOrWindow(paths);
    const int result = QApplication::exec();
    lorimel::stopAppInfoNetwork();
    return result;
}
