#include "dialogs/MusicPermission.h"

#include <QDesktopServices>
#include <QPointer>
#include <QStandardPaths>
#include <QUrl>

#include "jobs/Job.h"
#include "msgbox/MessageBox.h"
#include "msgbox/ProgressBox.h"
#include "music/MusicPlaylists.h"
#include "platform/AppInfo.h"
#include "platform/Receiver.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

MusicPermissionProvider& provider() {
    static auto* const provider = new MusicPermissionProvider([](bool) {
        return MusicLibrary::shared().isUsable() ? MusicPermission::Granted : MusicPermission::Refused;
    });
    return *provider;
}

class Check : public std::enable_shared_from_this<Check> {
  public:
    Check(QWidget* window, const QString& title, std::function<void(bool)> completion)
        : m_hasWindow(window), m_window(window), m_title(title), m_completion(std::move(completion)) {}

    void determine(bool mayAsk) {
        const auto permission = [provider = provider(), mayAsk] { return provider(mayAsk); };
        runBehind(
            nullptr, permission,
            [self = shared_from_this(), mayAsk](const Outcome<MusicPermission>& outcome) {
                VQProgressBoxClose(self->m_waiting);
                const MusicPermission answer = outcome.value.value_or(MusicPermission::Unreachable);
                // Nobody is asked twice.
                self->act(mayAsk && answer == MusicPermission::MustAsk ? MusicPermission::Refused : answer);
            });
    }

  private:
    void act(MusicPermission permission) {
        if (m_hasWindow && !m_window) return m_completion(false);
        switch (permission) {
            case MusicPermission::Granted:
                return m_completion(true);
            case MusicPermission::MustAsk:
                return ask();
            case MusicPermission::Refused:
                return explain();
            case MusicPermission::Unreachable:
                VQMessageBoxClose(m_window, m_title, u"Could not connect to "_s + m_library + u'.', 0,
                                  nullptr,
                                  [self = shared_from_this()](int, bool) { self->m_completion(false); });
        }
    }

    void ask() {
        m_waiting = VQProgressBoxCreate();
        VQProgressBoxSetIndeterminate(m_waiting, true);
        VQProgressBoxShowStopButton(m_waiting, false);
        VQProgressBoxSetText(m_waiting, m_title);
        VQProgressBoxSetDetailText(
            m_waiting, u"Waiting for the permission to communicate with "_s + m_library + u"..."_s);
        VQProgressBoxShow(m_waiting, m_window);
        determine(true);
    }

    void explain() {
        MessageBoxOptions options;
        options.title = m_title;
        options.message = u"Please allow "_s + VQBundleGetName() + u" to communicate with "_s + m_library +
                          u" in\nSystem Preferences / Security & Privacy / Privacy / Automation."_s;
        options.defaultButton = u"Close"_s;
        options.alternateButton = u"Open System Preferences..."_s;
        options.altButtonAction = [](QPushButton*) {
            // Here the permissions of this folder decide.
            const QString folder = QStandardPaths::writableLocation(QStandardPaths::MusicLocation);
            QDesktopServices::openUrl(QUrl::fromLocalFile(folder));
            return true;
        };
        VQMessageBoxRun(m_window, options, nullptr,
                        [self = shared_from_this()](int, bool) { self->m_completion(false); });
    }

    const bool m_hasWindow;
    const QPointer<QWidget> m_window;
    const QString m_title, m_library = VQScriptingBridgeiTunesAppName();
    const std::function<void(bool)> m_completion;
    VQProgressBox m_waiting;
};

} // namespace

void setMusicPermissionProvider(MusicPermissionProvider newProvider) {
    provider() = std::move(newProvider);
}

void VQScriptingBridgeiTunesPermissionMessage(QWidget* window, const QString& title, QObject* receiver,
                                              std::function<void(bool)> completion) {
    std::make_shared<Check>(window, title, heardBy(receiver, std::move(completion)))->determine(false);
}

} // namespace lorimel
