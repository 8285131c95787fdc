#pragma once

#include "commands/CommandTable.h"

// Items that the program finds by their tag.
enum VQMenuTag : int {
    VQMenuBar = 0,
    VQMenuFile = 10,
    VQMenuColumns = 16,
    VQMenuMoveToWindow = 17,
    VQMenuExport = 18,
    VQMenuWebSearch = 19,
    VQMenuEdit = 20,
    VQMenuFind = 21,
    VQMenuLoadTags = 22,
    VQMenuChangeCase = 23,
    VQMenuFixEncoding = 24,
    VQMenuView = 30,
    VQMenuWindow = 40,
    VQMenuHelp = 12503,
};

struct VQMenuItemRow {
    VQMenuTag menu;    // in whose submenu the item stands
    const char* title; // null: a separator
    const char* action = "";
    const char* shortcuts = "";                          // the first one is shown
    VQMenuTag tag = VQMenuBar;                           // of an item with a submenu
    lorimel::MenuGroup group = lorimel::MenuGroup::None; // then these commands stand here
};

constexpr VQMenuItemRow VQMenuCommands(VQMenuTag menu, lorimel::MenuGroup group) {
    return {.menu = menu, .title = nullptr, .group = group};
}

// Every menu of the menu bar, in order.
inline constexpr VQMenuItemRow VQMainMenuTable[] = {
    {VQMenuBar, "File", "", "", VQMenuFile},
    {VQMenuFile, "New Window", "newWindow", "Ctrl+N"},
    {VQMenuFile, "New Tab", "newTab", "Ctrl+T"},
    VQMenuCommands(VQMenuFile, lorimel::MenuGroup::Open),
    {VQMenuFile, nullptr},
    VQMenuCommands(VQMenuFile, lorimel::MenuGroup::Save),
    {VQMenuFile, nullptr},
    VQMenuCommands(VQMenuFile, lorimel::MenuGroup::Music),
    {VQMenuFile, "Export", "", "", VQMenuExport},
    VQMenuCommands(VQMenuExport, lorimel::MenuGroup::Export),
    {VQMenuExport, nullptr},
    {VQMenuExport, "Selection Only", "exportSelectionOnly"},
    {VQMenuFile, nullptr},
    {VQMenuFile, "Move to Window", "", "", VQMenuMoveToWindow},
    VQMenuCommands(VQMenuFile, lorimel::MenuGroup::RemoveRows),
    {VQMenuFile, nullptr},
    {VQMenuFile, "Web Search", "", "", VQMenuWebSearch},
    VQMenuCommands(VQMenuWebSearch, lorimel::MenuGroup::WebSearch),
    {VQMenuFile, "Preview", "quickLook", "Ctrl+I"},
    VQMenuCommands(VQMenuFile, lorimel::MenuGroup::Files),
    {VQMenuFile, nullptr},
    {VQMenuFile, "Close", "performClose", "Ctrl+W"},
    {VQMenuFile, "Close All", "closeAll", "Ctrl+Shift+W"},
    {VQMenuFile, "Quit", "terminate", "Ctrl+Q"},

    {VQMenuBar, "Edit", "", "", VQMenuEdit},
    VQMenuCommands(VQMenuEdit, lorimel::MenuGroup::Revert),
    {VQMenuEdit, nullptr},
    VQMenuCommands(VQMenuEdit, lorimel::MenuGroup::Clipboard),
    {VQMenuEdit, nullptr},
    VQMenuCommands(VQMenuEdit, lorimel::MenuGroup::EditCell),
    {VQMenuEdit, "Auto Complete", "toggleAutoComplete"},
    {VQMenuEdit, nullptr},
    {VQMenuEdit, "Load Tags", "", "", VQMenuLoadTags},
    VQMenuCommands(VQMenuLoadTags, lorimel::MenuGroup::LoadTags),
    {VQMenuEdit, nullptr},
    VQMenuCommands(VQMenuEdit, lorimel::MenuGroup::Select),
    {VQMenuEdit, nullptr},
    {VQMenuEdit, "Find", "", "", VQMenuFind},
    VQMenuCommands(VQMenuFind, lorimel::MenuGroup::Find),
    {VQMenuEdit, "Change Case", "", "", VQMenuChangeCase},
    VQMenuCommands(VQMenuChangeCase, lorimel::MenuGroup::ChangeCase),
    {VQMenuEdit, "Fix Encoding", "", "", VQMenuFixEncoding},
    VQMenuCommands(VQMenuFixEncoding, lorimel::MenuGroup::FixEncoding),
    VQMenuCommands(VQMenuEdit, lorimel::MenuGroup::Texts),
    {VQMenuEdit, nullptr},
    VQMenuCommands(VQMenuEdit, lorimel::MenuGroup::MoveRows),
    {VQMenuEdit, nullptr},
    {VQMenuEdit, "Clear Caches...", "clearCaches"},
    {VQMenuEdit, "Preferences...", "openPreferences", "Ctrl+,"},

    {VQMenuBar, "View", "", "", VQMenuView},
    {VQMenuView, "Columns", "", "", VQMenuColumns},
    VQMenuCommands(VQMenuView, lorimel::MenuGroup::ShowColumns),
    {VQMenuView, nullptr},
    VQMenuCommands(VQMenuView, lorimel::MenuGroup::FitColumns),
    {VQMenuView, nullptr},
    {VQMenuView, "Show Status Bar", "toggleStatusBar"},

    {VQMenuBar, "Window", "", "", VQMenuWindow},
    {VQMenuWindow, "Stay in Front", "stayInFront"},
    {VQMenuWindow, nullptr},
    {VQMenuWindow, "Next Tab", "selectNextTab", "Ctrl+PgDown; Ctrl+Tab"},
    {VQMenuWindow, "Previous Tab", "selectPreviousTab", "Ctrl+PgUp; Ctrl+Shift+Tab"},

    {VQMenuBar, "Help", "", "", VQMenuHelp},
    {VQMenuHelp, "Home Page", "openAppInfoURL"},
    {VQMenuHelp, "Support", "openSupportURL"},
    {VQMenuHelp, "Rate in the Application Store", "openAppStoreURL"},
    {VQMenuHelp, nullptr},
    {VQMenuHelp, "About Lorimel", "orderFrontStandardAboutPanel"},
};
