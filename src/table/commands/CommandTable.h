#pragma once

#include <QString>
#include <span>

#include "commands/Table.h"

namespace lorimel {

// Items that stand together in a menu; the table of menus in `app` says where.
enum class MenuGroup : std::uint8_t {
    None, // in no menu
    Open,
    Save,
    RemoveRows,
    Files,
    Music,
    Export,
    Revert,
    Clipboard,
    EditCell,
    LoadTags,
    Select,
    Find,
    Texts,
    ChangeCase,
    FixEncoding,
    WebSearch,
    MoveRows,
    ShowColumns,
    FitColumns,
};

struct Command {
    const char* name; // what menus, keys and buttons hold
    MenuGroup group;
    const char* title;
    const char* keys; // several with "; " between them; the menu shows the first
    bool (*isPossible)(const Table& table);
    void (*run)(Table& table, int tag); // of the menu item
    const char* event = nullptr;        // counted when it runs
    int tag = 0;                        // tells rows of the same name apart
    bool readsOpenEdit = false;         // and ends it itself
};

// Every command on the records of a table: a function and a row each, in the order of their groups.
std::span<const Command> commands();
const Command* findCommand(const QString& name);

// Nothing is possible while the page asks something.
bool isPossible(const Table& table, const Command& command);
void run(Table& table, const Command& command, int tag = 0); // when it is possible now

} // namespace lorimel
