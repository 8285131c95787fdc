#pragma once

#include "commands/CommandTable.h"

namespace lorimel {

// Items that the program finds by their tag.
enum MenuTag : int {
    MenuBar = 0,
    MenuFile = 10,
    MenuColumns = 16,
    MenuMoveToWindow = 17,
    MenuExport = 18,
    MenuWebSearch = 19,
    MenuEdit = 20,
    MenuFind = 21,
    MenuLoadTags = 22,
    MenuChangeCase = 23,
    MenuFixEncoding = 24,
    MenuView = 30,
    MenuWindow = 40,
    MenuHelp = 12503,
};

struct MenuItemRow {
    MenuTag menu;      // in whose submenu the item stands
    const char* title; // null: a separator
    const char* action = "";
    const char* shortcuts = "";        // the first one is shown
    MenuTag tag = MenuBar;             // of an item with a submenu
    MenuGroup group = MenuGroup::None; // then these commands stand here
};

constexpr MenuItemRow menuOfCommands(MenuTag menu, MenuGroup group) {
    return {.menu = menu, .title = nullptr, .group = group};
}

// Every menu of the menu bar, in order.
inline constexpr MenuItemRow mainMenuTable[] = {
    {MenuBar, "File", "", "", MenuFile},
    {MenuFile, "New Window", "newWindow", "Ctrl+N"},
    {MenuFile, "New Tab", "newTab", "Ctrl+T"},
    menuOfCommands(MenuFile, MenuGroup::Open),
    {MenuFile, nullptr},
    menuOfCommands(MenuFile, MenuGroup::Save),
    {MenuFile, nullptr},
    menuOfCommands(MenuFile, MenuGroup::Music),
    {MenuFile, "Export", "", "", MenuExport},
    menuOfCommands(MenuExport, MenuGroup::Export),
    {MenuExport, nullptr},
    {MenuExport, "Selection Only", "exportSelectionOnly"},
    {MenuFile, nullptr},
    {MenuFile, "Move to Window", "", "", MenuMoveToWindow},
    menuOfCommands(MenuFile, MenuGroup::RemoveRows),
    {MenuFile, nullptr},
    {MenuFile, "Web Search", "", "", MenuWebSearch},
    menuOfCommands(MenuWebSearch, MenuGroup::WebSearch),
    {MenuFile, "Preview", "quickLook", "Ctrl+I"},
    menuOfCommands(MenuFile, MenuGroup::Files),
    {MenuFile, nullptr},
    {MenuFile, "Close", "performClose", "Ctrl+W"},
    {MenuFile, "Close All", "closeAll", "Ctrl+Shift+W"},
    {MenuFile, "Quit", "terminate", "Ctrl+Q"},

    {MenuBar, "Edit", "", "", MenuEdit},
    menuOfCommands(MenuEdit, MenuGroup::Revert),
    {MenuEdit, nullptr},
    menuOfCommands(MenuEdit, MenuGroup::Clipboard),
    {MenuEdit, nullptr},
    menuOfCommands(MenuEdit, MenuGroup::EditCell),
    {MenuEdit, "Auto Complete", "toggleAutoComplete"},
    {MenuEdit, nullptr},
    {MenuEdit, "Load Tags", "", "", MenuLoadTags},
    menuOfCommands(MenuLoadTags, MenuGroup::LoadTags),
    {MenuEdit, nullptr},
    menuOfCommands(MenuEdit, MenuGroup::Select),
    {MenuEdit, nullptr},
    {MenuEdit, "Find", "", "", MenuFind},
    menuOfCommands(MenuFind, MenuGroup::Find),
    {MenuEdit, "Change Case", "", "", MenuChangeCase},
    menuOfCommands(MenuChangeCase, MenuGroup::ChangeCase),
    {MenuEdit, "Fix Encoding", "", "", MenuFixEncoding},
    menuOfCommands(MenuFixEncoding, MenuGroup::FixEncoding),
    menuOfCommands(MenuEdit, MenuGroup::Texts),
    {MenuEdit, nullptr},
    menuOfCommands(MenuEdit, MenuGroup::MoveRows),
    {MenuEdit, nullptr},
    {MenuEdit, "Clear Caches...", "clearCaches"},
    {MenuEdit, "Preferences...", "openPreferences", "Ctrl+,"},

    {MenuBar, "View", "", "", MenuView},
    {MenuView, "Columns", "", "", MenuColumns},
    menuOfCommands(MenuView, MenuGroup::ShowColumns),
    {MenuView, nullptr},
    menuOfCommands(MenuView, MenuGroup::FitColumns),
    {MenuView, nullptr},
    {MenuView, "Show Status Bar", "toggleStatusBar"},

    {MenuBar, "Window", "", "", MenuWindow},
    {MenuWindow, "Stay in Front", "stayInFront"},
    {MenuWindow, nullptr},
    {MenuWindow, "Next Tab", "selectNextTab", "Ctrl+PgDown; Ctrl+Tab"},
    {MenuWindow, "Previous Tab", "selectPreviousTab", "Ctrl+PgUp; Ctrl+Shift+Tab"},

    {MenuBar, "Help", "", "", MenuHelp},
    {MenuHelp, "Home Page", "openAppInfoURL"},
    {MenuHelp, "Support", "openSupportURL"},
    {MenuHelp, "Rate in the Application Store", "openAppStoreURL"},
    {MenuHelp, nullptr},
    {MenuHelp, "About Lorimel", "orderFrontStandardAboutPanel"},
};

} // namespace lorimel
