/*
 * Holds the commands for windows, tabs, settings and help in one constant table, each with a test
 * whether it is possible and a function that does it. Menus and buttons find a command by its
 * name, and run tests it again, records its usage event and then calls its function. Most of the
 * functions here only pass the call on to the application, the controller or the settings. The
 * switches have one more function that tells whether they are on.
 */
#include "app/WindowCommands.h"

#include "app/PreviewPanel.h"
#include "app/VQTagLibTableApp.h"
#include "app/VQTagLibTableWindow.h"
#include "app/VQTagLibTableWindowController.h"
#include "app/VQTagLibTableWindowStatusbar.h"
#include "app/VQTagLibTableWindowStatusbarTextFieldLink.h"
#include "appinfo/UsageEvents.h"
#include "appkit/Workspace.h"
#include "commands/ExportSteps.h"
#include "commands/Files.h"
#include "commands/Reports.h"
#include "commands/Selecting.h"
#include "commands/TableSettings.h"
#include "msgbox/MessageBox.h"
#include "platform/AppInfo.h"
#include "platform/Library.h"
#include "text/Phrases.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

using Window = VQTagLibTableWindowController;
using Links = VQTagLibTableWindowStatusbarTextFieldLink;

bool always(const Window&) {
    return true;
}

bool isAskingNothing(const Window& window) {
    // Looks at the sheet of this window only; isAskingNowhere also counts those of the other
    // windows.
    return !SheetRegistry::sheetOf(window.window());
}

bool isAskingNowhere(const Window&) {
    return !SheetRegistry::anyOpen();
}

// ---- Windows and tabs

void newWindow(Window&) {
    VQTagLibTableAppNewWindow();
}

void newTab(Window&) {
    VQTagLibTableAppNewTab();
}

void closeWindow(Window& window) {
    // The result is not needed: false means that the window stays for now, perhaps with a question
    // whose answer closes it later.
    window.closeWindowWithPrompt();
}

void closeAll(Window&) {
    VQTagLibTableAppCloseAll();
}

void quit(Window&) {
    VQTagLibTableAppQuitRequest();
}

bool hasTabs(const Window& window) {
    return WindowFrame::tabs(window.window()).size() > 1;
}

void selectTab(const Window& window, int step) {
    const QList<QMainWindow*> tabs = WindowFrame::tabs(window.window());
    // Adding the size keeps the index from going negative: of three tabs, the first with step -1
    // gives (0 - 1 + 3) % 3 = 2, and the last with step +1 gives (2 + 1 + 3) % 3 = 0. There must
    // be at least one tab, which hasTabs ensures when the command comes through run.
    WindowFrame::activate(tabs[(tabs.indexOf(window.window()) + step + tabs.size()) % tabs.size()]);
}

void selectNextTab(Window& window) {
    selectTab(window, +1);
}

void selectPreviousTab(Window& window) {
    selectTab(window, -1);
}

// The switch makes the windows anew, and one would come to lie above its question.
bool canStayInFront(const Window& window) {
    return !WindowFrame::isPlacedByDesktop() && isAskingNowhere(window);
}

bool staysInFront(const Window&) {
    return Window::isStayInFront();
}

void stayInFront(Window&) {
    Window::toggleStayInFront();
}

// ---- The table, and what stands around it

bool canPreview(const Window& window) {
    return hasCurrentFile(window.tableView()->table());
}

void preview(Window&) {
    PreviewPanel::toggle();
}

bool exportsSelectionOnly(const Window&) {
    return isExportSelectionOnly();
}

void exportSelectionOnly(Window&) {
    toggleExportSelectionOnly();
}

bool canAutoComplete(const Window& window) {
    return !SheetRegistry::groupHasSheet(window.window()) && hasSelection(window.tableView()->table());
}

bool autoCompletes(const Window&) {
    return VQTableSettingEnableAutoComplete();
}

void toggleAutoComplete(Window& window) {
    // The same function reads the setting without an argument and writes it with one.
    const bool enable = !VQTableSettingEnableAutoComplete();
    VQTableSettingEnableAutoComplete(enable);
    // Shared by all windows until the program ends. The report names the columns until auto
    // complete has been switched on once with at least one such column; from then on it gets an
    // empty text. Switching off does not count as an explanation.
    static bool isExplained = false;
    const QString columns = listed(titlesOf(columnsPassing(&VQTagLibTableColumn::completes)));
    Q_EMIT window.tableView()->table().report(aboutAutoComplete(enable, isExplained ? QString() : columns));
    isExplained |= enable && !columns.isEmpty();
}

bool showsStatusBar(const Window& window) {
    // Also the condition for the hints command, so hints can be switched only while the bar that
    // shows them is visible.
    return window.statusBarVisible();
}

void toggleStatusBar(Window& window) {
    window.showStatusBar(!window.statusBarVisible());
}

bool showsHints(const Window&) {
    return Links::isSwitchedOn();
}

void toggleHints(Window&) {
    Links::switchOn(!Links::isSwitchedOn());
    // The setting belongs to all windows, so each bar has to look at it again.
    for (const Window* window : Window::controllers()) window->window()->statusbar()->updateLink();
}

// ---- Settings

void openPreferences(Window&) {
    VQTagLibTableAppPreferencesShow();
}

void clearCaches(Window&) {
    const QString title = u"Clear Caches"_s;
    MessageBoxOptions options;
    options.title = title;
    options.message =
        u"Clearing caches may slow down the opening of media files, loading tags from the network "
        "and Music.\nAre you sure you want to continue?"_s;
    options.defaultButton = title;
    options.alternateButton = u"Cancel"_s;
    // Nothing is cleared before the answer, and any button but the default one leaves the caches
    // alone. The title is copied, so the answer does not depend on the local variables of this
    // call.
    VQMessageBoxRun(nullptr, options, nullptr, [title](int button, bool) {
        if (button != VQAlertResultDefault) return;
        VQLibraryClearCaches();
        VQMessageBoxOK(nullptr, title, u"Caches have been successfully cleared."_s);
    });
}

// ---- Help: pages of the product in the web browser; one without an address is in no menu

std::string& homePageOfMenu() {
    // Made at the first use and deliberately not deleted, so the reference stays valid even while
    // the program is ending.
    static auto* const address = new std::string;
    return *address;
}
// Returns a copy because the templates below take a function that returns a string by value, which
// the reference above does not fit.
std::string homePage() {
    return homePageOfMenu();
}

// Each address function gives its own test and action as plain function pointers, which the
// constant table can hold. The address is read at every call, so one that becomes known later
// makes its page possible without any change to the table.
template <std::string (*address)()>
bool hasPage(const Window&) {
    return !address().empty();
}

template <std::string (*address)()>
void openPage(Window&) {
    VQNSWorkspaceOpenURL(QString::fromStdString(address()));
}

void showVersion(Window& window) {
    VQMessageBoxOK(window.window(), VQBundleGetName() + u' ' + VQBundleGetShortVersion(),
                   u"Edits the tags of audio files in a table."_s);
}

// The event and the function for the on state are optional; a switch without an event needs
// nullptr in its place to reach the next column. A second title may follow, as with Show and Hide
// Status Bar. Rows must stay in the order of their groups. The toolbar uses quickLook and
// openPreferences by name, so a new name has to be given there too.
constexpr WindowCommand table[] = {
    {"newWindow", MenuGroup::New, "&New Window", "Ctrl+N", always, newWindow, "ae_lr_menu_file_new_window"},
    {"newTab", MenuGroup::New, "New &Tab", "Ctrl+T", isAskingNothing, newTab, "ae_lr_menu_file_new_tab"},
    {"exportSelectionOnly", MenuGroup::ExportSwitches, "&Selection Only", "", always, exportSelectionOnly,
     nullptr, exportsSelectionOnly},
    {"quickLook", MenuGroup::Preview, "&Preview", "Ctrl+I", canPreview, preview,
     "ae_lr_menu_file_quick_look"},
    {"performClose", MenuGroup::Close, "C&lose", "Ctrl+W", always, closeWindow},
    {"closeAll", MenuGroup::Close, "&Close All", "Ctrl+Shift+W", always, closeAll},
    {"terminate", MenuGroup::Close, "&Quit", "Ctrl+Q", always, quit},

    {"toggleAutoComplete", MenuGroup::EditSwitches, "A&uto Complete", "", canAutoComplete, toggleAutoComplete,
     "ae_lr_menu_edit_auto_complete", autoCompletes},
    {"clearCaches", MenuGroup::Settings, "Clear Cac&hes...", "", isAskingNowhere, clearCaches,
     "ae_lr_menu_sys_clear_caches"},
    {"openPreferences", MenuGroup::Settings, "Pre&ferences...", "Ctrl+,", always, openPreferences,
     "ae_lr_menu_sys_preferences"},

    {"toggleStatusBar", MenuGroup::ViewSwitches, "Show Status &Bar", "", isAskingNothing, toggleStatusBar,
     nullptr, showsStatusBar, "Hide Status &Bar"},
    {"stayInFront", MenuGroup::WindowSwitches, "&Stay in Front", "", canStayInFront, stayInFront,
     "ae_lr_menu_window_stay_in_front", staysInFront},
    {"selectNextTab", MenuGroup::Tabs, "&Next Tab", "Ctrl+PgDown; Ctrl+Tab", hasTabs, selectNextTab},
    {"selectPreviousTab", MenuGroup::Tabs, "&Previous Tab", "Ctrl+PgUp; Ctrl+Shift+Tab", hasTabs,
     selectPreviousTab},

    {"openAppInfoURL", MenuGroup::Pages, "Home Page", "", hasPage<homePage>, openPage<homePage>,
     "ae_lr_page_app"},
    {"openSupportURL", MenuGroup::Pages, "Support", "", hasPage<VQBaseAppInfoGetSupportURL>,
     openPage<VQBaseAppInfoGetSupportURL>, "ae_lr_page_contact_us"},
    {"openAppStoreURL", MenuGroup::Pages, "Rate in the Application Store", "",
     hasPage<VQBaseAppInfoGetAppStoreURL>, openPage<VQBaseAppInfoGetAppStoreURL>, "ae_lr_page_mas"},
    {"orderFrontStandardAboutPanel", MenuGroup::About, "About Lorimel", "", always, showVersion},
    {"showStatusBarHints", MenuGroup::Hints, "Show &Hints", "", showsStatusBar, toggleHints, nullptr,
     showsHints, "Hide &Hints"},
};

} // namespace

void setHomePageOfHelpMenu(const std::string& address) {
    // Writes through the reference, so homePage returns the new address from the next call on.
    homePageOfMenu() = address;
}

std::span<const WindowCommand> windowCommands() {
    // The table lasts as long as the program, so the span and pointers into it may be kept.
    return table;
}

const WindowCommand* findWindowCommand(const QString& name) {
    return findCommand(windowCommands(), name);
}

bool isPossible(const Window& window, const WindowCommand& command) {
    return command.isPossible(window);
}

void run(Window& window, const WindowCommand& command) {
    // Asked again here, since things may have changed after a menu or button was last validated.
    if (!isPossible(window, command)) return;
    // Recorded before the command runs, so it counts even when the user then answers Cancel, as
    // with Clear Caches.
    if (command.event) VQUsageEventRecord(command.event);
    command.run(window);
}

} // namespace lorimel
