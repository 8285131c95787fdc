/*
 * Builds the menus of a text cell, for its accessory button and for the table's context menu, as
 * lists of CellAction. The titles come from the column's accessory or, for tag formats, from the
 * song; a chosen title is written to this cell's record and then spread over the given cells.
 * Items for path parts and for editing the title list are wrapped by running(), since they act at
 * once and hand back no editor. An empty CellAction separates groups of items.
 */
#include "appinfo/UsageEvents.h"
#include "cells/AccessoryMenuTitles.h"
#include "cells/VQTagLibTableCellViewText.h"
#include "commands/Cells.h"
#include "loadtags/PathTags.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// Parts are looked up under the numbers 0 to 24.
constexpr int mostParts = 25;

// A command on the cells; it opens nothing.
template <typename Command>
std::function<std::unique_ptr<CellEdit>(const Cells&)> running(Command command) {
    return [command](const Cells& cells) {
        command(cells);
        return nullptr;
    };
}

} // namespace

// ---- The menu of the button

QStringList VQTagLibTableCellViewText::accessoryButtonMenuTitles() const {
    return column().accessory ? accessoryMenuTitles(*column().accessory) : QStringList();
}

QList<CellAction> VQTagLibTableCellViewText::buttonMenu() const {
    QList<CellAction> items;
    const QStringList titles = accessoryButtonMenuTitles();
    for (const QString& title : titles) {
        // The value goes to this cell's record first and is spread only if setCell reports
        // success. cells.fields must not be empty, as first() is taken.
        const auto commit = [&table = table(), record = objectValue(), title](const Cells& cells) {
            if (setCell(table, record, cells.fields.first(), title)) spreadCell(table, record, cells);
        };
        items.append({.title = title,
                      .run = running(commit),
                      .isChecked = title.compare(m_text, Qt::CaseInsensitive) == 0});
    }
    // Without titles there is no menu at all, even if the accessory has an edit-list item.
    if (items.isEmpty()) return {};
    const QList<CellAction> above = accessoryButtonMenuContextMenuSpecialItemsTop(),
                            below = contextMenuSpecialItemsBottom();
    if (!above.isEmpty()) items = above + QList{CellAction()} + items;
    if (!below.isEmpty()) items += QList{CellAction()} + below;
    return items;
}

// ---- The table's context menu

QList<CellAction> VQTagLibTableCellViewText::contextMenuSpecialItemsTop() const {
    QList<CellAction> items = accessoryButtonMenuContextMenuSpecialItemsTop();
    // An empty contextMenuItem text means no item; the * reads its first character.
    if (items.isEmpty() && hasButton() && *column().accessory->contextMenuItem)
        items.append({.title = QLatin1String(column().accessory->contextMenuItem),
                      .run = [this](const Cells& cells) { return editByButton(cells); },
                      .isEnabled = !readOnly()});
    if (column().row.is(ColumnRow::LoadsTagsFromPaths)) items.append(loadTagsFromPathMenuItem());
    return items;
}

QList<CellAction> VQTagLibTableCellViewText::contextMenuSpecialItemsBottom() const {
    const AccessoryRow* accessory = column().accessory;
    if (!accessory || !*accessory->editListItem) return {};
    // The page is held weakly, because it may be gone when the item is chosen.
    const auto editList = [accessory, page = QPointer(table().page())](const Cells&) {
        editAccessoryMenuTitles(*accessory, page);
    };
    return {{.title = QLatin1String(accessory->editListItem), .run = running(editList)}};
}

QString VQTagLibTableCellViewText::loadTagsFromPathMenuItemTitle() const {
    return "Load "_L1 + column().title + " From Path"_L1;
}

CellAction VQTagLibTableCellViewText::loadPathPartItem(const QString& title, const std::string& part) const {
    return {.title = title, .run = running([this, part](const Cells& cells) {
                                // Counted before the read-only check, so refused attempts count
                                // too.
                                countUse("ae_lr_cell_menu_load_tags_paths", cells);
                                if (readOnly())
                                    showCannotEditMessage(u"edit"_s);
                                else
                                    loadPathPart(table(), cells, QString::fromStdString(part));
                            })};
}

// The names on the song's path, in parts.
CellAction VQTagLibTableCellViewText::loadTagsFromPathMenuItem() const {
    const TagDictionary parts = VQTagLibImportTagsFromPath(objectValue()->path());
    QList<CellAction> files, folders;
    const auto addParts = [&](QList<CellAction>& items, const std::string& name, const QString& label) {
        QStringList texts;
        // Numbers without a part are skipped, not taken as the end, and equal texts appear once:
        // if folder0 and folder2 are both "Live", only folder0 gets an item.
        for (int number = 0; number < mostParts; ++number) {
            const std::string key = name + std::to_string(number);
            const auto part = parts.find(key);
            const QString text = part == parts.end() ? QString() : QString::fromStdString(part->second);
            if (text.isEmpty() || texts.contains(text)) continue;
            texts.append(text);
            items.append(loadPathPartItem(label + text, key));
        }
    };
    addParts(files, "file", u"File: "_s);
    addParts(folders, "folder", u"Folder: "_s);
    // The separator is needed only when both groups have items.
    if (!files.isEmpty() && !folders.isEmpty()) files.append(CellAction());
    return {.title = loadTagsFromPathMenuItemTitle(), .submenu = files + folders};
}

// ---- Tag formats

QStringList VQTagLibTableCellViewTextTagFormat::accessoryButtonMenuTitles() const {
    // A song's own list replaces the column's; an empty one falls back to it.
    const QStringList formats = objectValue()->valueForKey(u"tagFormatList"_s).toStringList();
    return formats.isEmpty() ? VQTagLibTableCellViewText::accessoryButtonMenuTitles() : formats;
}

} // namespace lorimel
