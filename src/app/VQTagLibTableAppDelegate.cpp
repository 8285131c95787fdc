#include "app/VQTagLibTableAppDelegate.h"

#include <algorithm>

#include "app/VQTagLibTableApp.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "appinfo/UsageEvents.h"
#include "appkit/Workspace.h"
#include "commands/ExportSteps.h"
#include "commands/Reports.h"
#include "files/Settings.h"
#include "msgbox/MessageBox.h"
#include "platform/AppInfo.h"
#include "platform/Library.h"
#include "windows/Responder.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

void openPage(const std::string& address, const char* event) {
    VQUsageEventRecord(event);
    VQNSWorkspaceOpenURL(QString::fromStdString(address));
}

} // namespace

VQTagLibTableAppDelegate::VQTagLibTableAppDelegate(const VQBaseAppInfoRecord& product) : m_product(product) {}

// ---- Windows

void VQTagLibTableAppDelegate::newWindow(QObject*) {
    VQTagLibTableAppNewWindow();
    VQUsageEventRecord("ae_lr_menu_file_new_window");
}

void VQTagLibTableAppDelegate::newTab(QObject*) {
    VQUsageEventRecord("ae_lr_menu_file_new_tab");
    VQTagLibTableAppNewTab();
}

bool VQTagLibTableAppDelegate::newTabAccessible() const {
    const auto* top = VQTagLibTableWindowController::topController();
    return !top || !SheetRegistry::sheetOf(top->window());
}

void VQTagLibTableAppDelegate::closeAll(QObject*) {
    VQTagLibTableAppCloseAll();
}

void VQTagLibTableAppDelegate::terminate(QObject*) {
    VQTagLibTableAppQuitRequest();
}

void VQTagLibTableAppDelegate::stayInFront(QObject*) {
    VQUsageEventRecord("ae_lr_menu_window_stay_in_front");
    VQTagLibTableWindowController::toggleStayInFront();
}

// ---- Switches

void VQTagLibTableAppDelegate::exportSelectionOnly(QObject*) {
    toggleExportSelectionOnly();
}

void VQTagLibTableAppDelegate::toggleAutoComplete(QObject*) {
    VQUsageEventRecord("ae_lr_menu_edit_auto_complete");
    const bool enable = !VQTableSettingEnableAutoComplete();
    VQTableSettingEnableAutoComplete(enable);
    const auto* top = VQTagLibTableWindowController::topController();
    if (!top) return;
    static bool isExplained = false;
    const QString columns = top->tableView()->titlesOfColumnsSeparatedByCommaSupportingAutoComplete();
    Q_EMIT top->tableView()->table().report(aboutAutoComplete(enable, isExplained ? QString() : columns));
    isExplained |= enable && !columns.isEmpty();
}

bool VQTagLibTableAppDelegate::toggleAutoCompleteAccessible() const {
    const auto* top = VQTagLibTableWindowController::topController();
    return top && !SheetRegistry::groupHasSheet(top->window()) &&
           top->tableView()->tableView()->hasSelection();
}

bool VQTagLibTableAppDelegate::validateItem(QAction* item) {
    const auto showState = [item](bool isOn) {
        item->setCheckable(true);
        item->setChecked(isOn);
    };
    const QString action = Responder::action(item);
    if (action == "stayInFront"_L1) showState(VQTagLibTableWindowController::isStayInFront());
    if (action == "exportSelectionOnly"_L1) showState(isExportSelectionOnly());
    if (action == "toggleAutoComplete"_L1) showState(VQTableSettingEnableAutoComplete());
    return true;
}

void VQTagLibTableAppDelegate::openPreferences(QObject*) {
    VQUsageEventRecord("ae_lr_menu_sys_preferences");
    VQTagLibTableAppPreferencesShow();
}

// ---- Caches

void VQTagLibTableAppDelegate::clearCaches(QObject*) {
    VQUsageEventRecord("ae_lr_menu_sys_clear_caches");
    const QString title = u"Clear Caches"_s;
    MessageBoxOptions options;
    options.title = title;
    options.message =
        u"Clearing caches may slow down the opening of media files, loading tags from the network "
        "and Music.\nAre you sure you want to continue?"_s;
    options.defaultButton = title;
    options.alternateButton = u"Cancel"_s;
    VQMessageBoxRun(nullptr, options, [title](int button, bool) {
        if (button != VQAlertResultDefault) return;
        VQLibraryClearCaches();
        VQMessageBoxOK(nullptr, title, u"Caches have been successfully cleared."_s);
    });
}

bool VQTagLibTableAppDelegate::clearCachesAccessible() const {
    return std::ranges::none_of(VQTagLibTableWindowController::controllers(), [](const auto* controller) {
        return SheetRegistry::groupHasSheet(controller->window());
    });
}

// ---- Help

void VQTagLibTableAppDelegate::openAppInfoURL(QObject*) {
    openPage(m_product.homeURL, "ae_lr_page_app");
}

void VQTagLibTableAppDelegate::openSupportURL(QObject*) {
    openPage(m_product.supportURL, "ae_lr_page_contact_us");
}

void VQTagLibTableAppDelegate::openAppStoreURL(QObject*) {
    openPage(m_product.appStoreURL, "ae_lr_page_mas");
}

void VQTagLibTableAppDelegate::orderFrontStandardAboutPanel(QObject*) {
    const auto* top = VQTagLibTableWindowController::topController();
    VQMessageBoxOK(top ? top->window() : nullptr, VQBundleGetName() + u' ' + VQBundleGetShortVersion(),
                   u"Edits the tags of audio files in a table."_s);
}

} // namespace lorimel
