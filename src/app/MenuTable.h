/*
 * Describes the menu bar as one flat table that is known at compile time. A row names the menu in
 * which it stands and is a group of commands, a submenu or a separator; a submenu row leads to the
 * rows that name that menu in turn. Readers filter the table by menu, so on screen only the order
 * among rows of the same menu counts.
 */
#pragma once

#include "commands/CommandTable.h"

namespace lorimel {

// Each value but Bar is the submenu of one titled row, and a new value needs such a row before
// addSubmenu() can find it.
enum class Menu : std::uint8_t {
    Bar,
    File,
    Export,
    MoveToWindow,
    WebSearch,
    Edit,
    LoadTags,
    Find,
    ChangeCase,
    FixEncoding,
    View,
    Columns,
    Window,
    Help,
};

struct MenuRow {
    Menu menu;                         // in which it stands
    MenuGroup group = MenuGroup::None; // these commands, or
    const char* title = nullptr;       // a submenu, with its letter; neither is a separator
    // Means something only with a title. Other rows keep the default, so a search by submenu has
    // to check the title, too.
    Menu submenu = Menu::Bar;
};

// Sets all four fields: submenu(Menu::File, "&Export", Menu::Export) gives a row in File with no
// group, whose title opens the rows of Export.
constexpr MenuRow submenu(Menu menu, const char* title, Menu submenu) {
    return {menu, MenuGroup::None, title, submenu};
}

// Every menu of the menu bar, in order.
inline constexpr MenuRow mainMenuTable[] = {
    submenu(Menu::Bar, "&File", Menu::File),
    {Menu::File, MenuGroup::New},
    {Menu::File, MenuGroup::Open},
    {Menu::File},
    {Menu::File, MenuGroup::Save},
    {Menu::File},
    {Menu::File, MenuGroup::Music},
    submenu(Menu::File, "&Export", Menu::Export),
    {Menu::Export, MenuGroup::Export},
    {Menu::Export},
    {Menu::Export, MenuGroup::ExportSwitches},
    {Menu::File},
    submenu(Menu::File, "Move to &Window", Menu::MoveToWindow),
    {Menu::File, MenuGroup::RemoveRows},
    {Menu::File},
    submenu(Menu::File, "We&b Search", Menu::WebSearch),
    {Menu::WebSearch, MenuGroup::WebSearch},
    {Menu::File, MenuGroup::Preview},
    {Menu::File, MenuGroup::Files},
    {Menu::File},
    {Menu::File, MenuGroup::Close},

    submenu(Menu::Bar, "&Edit", Menu::Edit),
    {Menu::Edit, MenuGroup::Revert},
    {Menu::Edit},
    {Menu::Edit, MenuGroup::Clipboard},
    {Menu::Edit},
    {Menu::Edit, MenuGroup::EditCell},
    {Menu::Edit, MenuGroup::EditSwitches},
    {Menu::Edit},
    submenu(Menu::Edit, "&Load Tags", Menu::LoadTags),
    {Menu::LoadTags, MenuGroup::LoadTags},
    {Menu::Edit},
    {Menu::Edit, MenuGroup::Select},
    {Menu::Edit},
    submenu(Menu::Edit, "F&ind", Menu::Find),
    {Menu::Find, MenuGroup::Find},
    submenu(Menu::Edit, "Chan&ge Case", Menu::ChangeCase),
    {Menu::ChangeCase, MenuGroup::ChangeCase},
    submenu(Menu::Edit, "Fi&x Encoding", Menu::FixEncoding),
    {Menu::FixEncoding, MenuGroup::FixEncoding},
    {Menu::Edit, MenuGroup::Texts},
    {Menu::Edit},
    {Menu::Edit, MenuGroup::MoveRows},
    {Menu::Edit},
    {Menu::Edit, MenuGroup::Settings},

    submenu(Menu::Bar, "&View", Menu::View),
    submenu(Menu::View, "&Columns", Menu::Columns),
    {Menu::View, MenuGroup::ShowColumns},
    {Menu::View},
    {Menu::View, MenuGroup::FitColumns},
    {Menu::View},
    {Menu::View, MenuGroup::ViewSwitches},

    submenu(Menu::Bar, "&Window", Menu::Window),
    {Menu::Window, MenuGroup::WindowSwitches},
    {Menu::Window},
    {Menu::Window, MenuGroup::Tabs},

    submenu(Menu::Bar, "&Help", Menu::Help),
    {Menu::Help, MenuGroup::Pages},
    {Menu::Help},
    {Menu::Help, MenuGroup::About},
};

} // namespace lorimel
