#pragma once

#include <QAction>
#include <algorithm>
#include <span>

#include "commands/Table.h"
#include "windows/Responder.h"

namespace lorimel {

// Items that stand together in a menu; the table of menus in `app` says where.
enum class MenuGroup : std::uint8_t {
    None, // in no menu
    New,
    Open,
    Save,
    RemoveRows,
    Files,
    Music,
    Export,
    ExportSwitches,
    Preview,
    Close,
    Revert,
    Clipboard,
    EditCell,
    EditSwitches,
    LoadTags,
    Select,
    Find,
    Texts,
    ChangeCase,
    FixEncoding,
    WebSearch,
    MoveRows,
    Settings,
    ShowColumns,
    FitColumns,
    ViewSwitches,
    WindowSwitches,
    Tabs,
    Pages,
    About,
    Hints,
};

// A row tells all of a command: menu bar, toolbar, context menus and keys read it. `On` is what it works on:
// a table or, in `app`, a window.
template <typename On>
struct CommandOn {
    const char* name; // by which a text editor that has the focus, or the desktop, knows it
    MenuGroup group;
    const char*
        title; // a "&" stands before the letter that people know it by; others get theirs by themselves
    const char* keys; // several with "; " between them; the menu shows the first
    bool (*isPossible)(const On& on);
    void (*run)(On& on);
    const char* event = nullptr;          // counted when it runs
    bool (*isOn)(const On& on) = nullptr; // of a switch: it has a check mark or, while it is on,
    const char* titleWhenOn = nullptr;    // this title
};

template <typename On>
const CommandOn<On>* findCommand(std::span<const CommandOn<On>> commands, const QString& name) {
    const auto found = std::ranges::find_if(
        commands, [&](const CommandOn<On>& command) { return name == QLatin1String(command.name); });
    return found == commands.end() ? nullptr : &*found;
}

// Its item in a menu, which asks for the command by its name.
QAction* newItem(const char* name, const char* title, const char* keys);
template <typename On>
QAction* newItem(const CommandOn<On>& command) {
    return newItem(command.name, command.title, command.keys);
}

template <typename On>
void showState(const CommandOn<On>& command, const On& on, QAction* item) {
    if (!command.isOn) return;
    const bool isOn = command.isOn(on);
    item->setCheckable(!command.titleWhenOn);
    item->setChecked(isOn);
    if (command.titleWhenOn) item->setText(QLatin1String(isOn ? command.titleWhenOn : command.title));
}

// What a table or a window answers to a name.
template <typename On>
std::optional<NamedCommand> answer(const CommandOn<On>* command, On& on) {
    if (!command) return std::nullopt;
    return NamedCommand{.isPossible = [&on, command] { return isPossible(on, *command); },
                        .run = [&on, command] { run(on, *command); },
                        .showState = [&on, command](QAction* item) { showState(*command, on, item); }};
}

// ---- Those on the records of a table

using Command = CommandOn<Table>;

std::span<const Command> commands(); // in the order of their groups
const Command* findCommand(const QString& name);
const Command* commandWithKeys(QKeyCombination keys);

// Nothing is possible while the page asks something.
bool isPossible(const Table& table, const Command& command);
void run(Table& table, const Command& command);                            // when it is possible now
void perform(Table& table, const std::function<void(Table& table)>& work); // what is no row

} // namespace lorimel
