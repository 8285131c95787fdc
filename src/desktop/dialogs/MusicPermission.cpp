/*
 * Tests access to the music library through runBehind() and answers with one bool. Access leads
 * straight to completion(true); an obstacle is first shown in a message box, and completion(false)
 * follows when that is answered.
 */
#include "dialogs/MusicPermission.h"

#include <QDesktopServices>
#include <QFile>
#include <QPointer>
#include <QUrl>

#include "jobs/Job.h"
#include "msgbox/MessageBox.h"
#include "music/MusicPlaylists.h"
#include "platform/Receiver.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

struct Access {
    bool isGranted;
    QString obstacle;
};

Access testAccess() {
    MusicLibrary& library = MusicLibrary::shared();
    return library.isUsable() ? Access{true, {}} : Access{false, library.obstacle()};
}

bool openMusicFolder(QPushButton*) {
    QDesktopServices::openUrl(
        QUrl::fromLocalFile(QFile::decodeName(MusicLibrary::shared().folder().c_str())));
    return true;
}

} // namespace

void VQScriptingBridgeiTunesPermissionMessage(QWidget* window, const QString& title, QObject* receiver,
                                              std::function<void(bool)> completion) {
    completion = heardBy(receiver, std::move(completion));
    // A null QPointer alone cannot tell a window that was destroyed from one never given, so
    // `hasWindow` remembers which it was. A destroyed window gives completion(false) without a
    // box; with none given, the box is shown without a window.
    runBehind(nullptr, testAccess,
              [hasWindow = window != nullptr, window = QPointer(window), title,
               completion = std::move(completion)](const Outcome<Access>& access) {
                  if (hasWindow && !window) return completion(false);
                  if (access.value && access.value->isGranted) return completion(true);
                  // Without a value the test itself failed, and its error stands in for the
                  // obstacle.
                  const QString why = access.value ? access.value->obstacle : access.error;
                  MessageBoxOptions options;
                  options.title = title;
                  options.message = u"Could not connect to "_s + VQScriptingBridgeiTunesAppName() +
                                    (why.isEmpty() ? u"."_s : u".\n"_s + why);
                  options.defaultButton = u"Close"_s;
                  options.alternateButton = u"Open Folder..."_s;
                  options.altButtonAction = openMusicFolder;
                  // Both buttons end here: opening the folder does not grant access.
                  VQMessageBoxRun(window, options, nullptr, [completion](int, bool) { completion(false); });
              });
}

} // namespace lorimel
