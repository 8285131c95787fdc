#include "app/AppInfoNetwork.h"

#include "appinfo/AppLinks.h"
#include "appinfo/CrashReporting.h"
#include "appinfo/MakerServer.h"
#include "appinfo/Notices.h"
#include "appinfo/RatingPrompt.h"
#include "appinfo/RemoteConfiguration.h"
#include "appinfo/UsageReports.h"
#include "appinfo/WebPages.h"
#include "appkit/MenuItemPerformer.h"
#include "appkit/Workspace.h"
#include "core/UsageEvents.h"
#include "msgbox/MessageBox.h"
#include "msgbox/MessageBoxObserver.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

void askForRating(const VQRatelureAlert& alert) {
    VQMessageBoxOptions options;
    options.title = QString::fromStdString(alert.title);
    options.message = QString::fromStdString(alert.question);
    options.defaultButton = u"Rate It!"_s;
    options.alternateButton = u"No, thanks"_s;
    options.otherButton = u"Later"_s;
    VQMessageBoxRun(nullptr, options, [answered = alert.answered](int button, bool) {
        answered(button == VQAlertResultDefault     ? VQRatelureAnswer::Rate
                 : button == VQAlertResultAlternate ? VQRatelureAnswer::Decline
                                                    : VQRatelureAnswer::Later);
    });
}

void tellOfCrash(const VQCrashNotice& notice) {
    VQMessageBoxOptions options;
    options.title = QString::fromStdString(notice.title);
    options.message = QString::fromStdString(notice.message);
    options.defaultButton = u"Continue"_s;
    options.alternateButton = u"Cancel"_s;
    VQMessageBoxRun(nullptr, options, [continued = notice.continued](int button, bool) {
        if (button == VQAlertResultDefault) continued();
    });
}

void startUsageEvents() {
    VQUsageEventsStart();
    if (!VQUsageEventsIsEnabled()) return;
    const VQMessageBoxObserverCallback sendWithAlerts = [](int event, VQAlert*, void*) -> intptr_t {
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
    VQRatelureSetAlert(askForRating);
    VQCrashReportingStart(tellOfCrash);
    VQAppThankPageShow();
    VQBaseAppInfoNetworkObserverAdd(nullptr, startUsageEvents);
    VQBaseAppInfoNetworkLoadStored(configurationIdentifier());
}

void stopAppInfoNetwork() {
    VQUsageEventsShutdown();
    VQBaseAppInfoNetworkShutdown();
}

} // namespace lorimel
