/*
 * Connects the code that deals with the maker's server to the program's message boxes, menus and
 * windows. Starting hands over callbacks for pages, links, ratings and crashes, and loads the
 * stored configuration last, so that whatever it sets off finds them in place. The questions are
 * answered through callbacks, too, which act only on the buttons that call for it.
 */
#include "app/AppInfoNetwork.h"

#include <QPointer>

#include "appinfo/AppLinks.h"
#include "appinfo/CrashReporting.h"
#include "appinfo/MakerServer.h"
#include "appinfo/Notices.h"
#include "appinfo/RatingPrompt.h"
#include "appinfo/RemoteConfiguration.h"
#include "appinfo/UsageEvents.h"
#include "appinfo/UsageReports.h"
#include "appinfo/WebPages.h"
#include "appkit/MenuItemPerformer.h"
#include "appkit/Workspace.h"
#include "msgbox/Alert.h"
#include "msgbox/IntroToolTip.h"
#include "msgbox/MessageBox.h"
#include "msgbox/MessageBoxObserver.h"
#include "platform/AppInfo.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

void askForRating(const RatingAlert& alert) {
    // Becomes null by itself when the alert is destroyed. While one is visible, a second request
    // only brings it to the front, and the answer goes to the callback of the first.
    static QPointer<Alert> shown;
    if (shown && shown->isVisible()) return WindowFrame::activate(shown);
    MessageBoxOptions options;
    options.title = QString::fromStdString(alert.title);
    options.message = QString::fromStdString(alert.question);
    options.defaultButton = u"Rate It!"_s;
    options.alternateButton = u"No, thanks"_s;
    options.otherButton = u"Later"_s;
    // This alert is the message box and hides the RatingAlert of the same name.
    options.initBlock = [](Alert& alert, VQKeyboardNavigator*) { shown = &alert; };
    // The callback has its own copy of answered, as it may run when the reference to the
    // RatingAlert is no longer valid. Any result but the first two buttons counts as Later.
    VQMessageBoxRun(nullptr, options, nullptr, [answered = alert.answered](int button, bool) {
        answered(button == VQAlertResultDefault     ? RatingAnswer::Rate
                 : button == VQAlertResultAlternate ? RatingAnswer::Decline
                                                    : RatingAnswer::Later);
    });
}

void tellOfCrash(const CrashNotice& notice) {
    MessageBoxOptions options;
    options.title = QString::fromStdString(notice.title);
    options.message = QString::fromStdString(notice.message);
    options.defaultButton = u"Continue"_s;
    options.alternateButton = u"Cancel"_s;
    VQMessageBoxRun(nullptr, options, nullptr, [continued = notice.continued](int button, bool) {
        // After any other button continued is simply not called.
        if (button == VQAlertResultDefault) continued();
    });
}

void startUsageEvents() {
    startUsageReports();
    // The reports have been started in either case; only the observer below depends on the events
    // being enabled.
    if (!VQUsageEventsIsEnabled()) return;
    const VQMessageBoxObserverCallback sendWithAlerts = [](int event, Alert*, void*) -> intptr_t {
        // Each alert that appears is taken as an occasion to send. Other events of message boxes
        // pass without effect.
        if (event == VQMessageBoxEventAlertShown) VQUsageEventsRequestSend();
        return 0;
    };
    VQMessageBoxObserverAdd(sendWithAlerts, nullptr);
}

} // namespace

void startAppInfoNetwork() {
    setPageOpener([](const std::string& url) { return VQNSWorkspaceOpenURL(QString::fromStdString(url)); });
    VQMenuItemPerformer::shared().setLinkOpener(VQBaseAppInfoNetworkLinkOpen);
    VQMenuItemPerformerSetUsageEventName("ae_lr_page_appconf");
    setIntroToolTipConfiguration({isRemoteConfigurationSettled, VQBaseAppInfoNetworkLinkOpenTime});
    setRatingAlert(askForRating);
    VQCrashReportingStart(tellOfCrash);
    VQAppThankPageShow();
    // startUsageEvents does not run here; it is handed over as an observer, before the stored
    // configuration is loaded.
    VQBaseAppInfoNetworkObserverAdd(nullptr, startUsageEvents);
    VQBaseAppInfoNetworkLoadStored(configurationIdentifier());
}

void stopAppInfoNetwork() {
    VQUsageEventsShutdown();
    endRemoteConfiguration();
}

void offerNewVersion(QWidget* window) {
    static bool isOffered = false;
    // The mark is set only when there is a newer build, so calls that come too early do not use up
    // the one question. After a No it stays set until the next start.
    if (isOffered || !VQAppNewerBuildAvailable()) return;
    isOffered = true;
    VQMessageBoxYesNo(window, u"New Version"_s,
                      u"A new version of 'Lorimel' is available.\nWould you like to download it?"_s, 0,
                      nullptr, [](int answer, bool) {
                          if (answer != VQMessageBoxAnswerYes) return;
                          openPage(VQBaseAppInfoGetHomeURL());
                          VQBaseAppInfoNetworkLinkOpenTimeSet();
                      });
}

} // namespace lorimel
