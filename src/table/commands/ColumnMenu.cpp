/*
 * Builds the menu of a table's columns, for a column's header or for the menu bar. fillColumnMenu
 * empties the menu and fills it anew, with commands for the meant columns, a submenu for each of
 * several categories, and the main columns directly. ColumnMenu makes the items, and whatever is
 * chosen goes through its make. Check marks and enabled states are those of the moment of filling,
 * so the menu has to be filled again when the columns change.
 */
#include <QPainter>
#include <algorithm>

#include "appkit/Menus.h"
#include "commands/Columns.h"
#include "commands/CommandTable.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

// The submenus appear in the order of this list, as only the columns within them are sorted.
constexpr unsigned categoriesByTitle[] = {
    AudioPropertiesCategory, FilePropertiesCategory, ArtworkCategory,
    ClassicalCategory,       CommerceCategory,       MoodCategory,
    PeopleCategory,          PodcastCategory,        SortingCategory,
};

// Being stable, the sort leaves items with equal titles in the order in which the columns were
// listed.
void sortByTitle(QList<QAction*>& items) {
    std::stable_sort(items.begin(), items.end(), [](const QAction* a, const QAction* b) {
        return menuItemTitle(a).compare(menuItemTitle(b), Qt::CaseInsensitive) < 0;
    });
}

qsizetype searchableCount(const Table& table) {
    return table.columns.shown(&VQTagLibTableColumn::isSearchable).size();
}

// Menus of this desktop have check marks, but none for "some of them".
QIcon mixedMark(const QWidget& menu) {
    constexpr int size = 16;
    // The pixels follow the screen while the drawing stays in units of 16: at a ratio of 2 the
    // pixmap has 32 by 32 pixels. The bar is 10 wide and 2 high, from x 3 and y 7.
    QPixmap mark(QSize(size, size) * menu.devicePixelRatio());
    mark.setDevicePixelRatio(menu.devicePixelRatio());
    mark.fill(Qt::transparent);
    QPainter(&mark).fillRect(QRect(3, size / 2 - 1, size - 6, 2), menu.palette().text());
    return mark;
}

// Needed only while a menu is being filled. The items hold on to the table and their work, not to
// this object, so it may go before the menu is used.
class ColumnMenu {
  public:
    ColumnMenu(QMenu* menu, Table& table, int column) : m_menu(menu), m_table(table), m_column(column) {}

    using Work = std::function<void(Table& table)>;
    QAction* add(const QString& title, bool isPossible, const Work& work) {
        QAction* item = make(title, work);
        item->setEnabled(isPossible);
        VQNSMenuAddItem(m_menu, item);
        return item;
    }
    void separate() { VQNSMenuAddSeparator(m_menu); }

    // The columns of a category with a check mark each.
    void addColumns(unsigned category) {
        const bool hasRecords = m_table.records.unarrangedCount() > 0, isLast = searchableCount(m_table) <= 1;
        QList<QAction*> first, others;
        for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all()) {
            if (!(column.row.category & category)) continue;
            const bool isShown = m_table.columns.isShown(column);
            // A column that gets shown goes to the right of the meant one: for column 3 the place
            // is 4. The item keeps a reference to the column, so the columns of all() must outlive
            // the menu.
            QAction* item = make(column.title, [&column, place = m_column + 1](Table& table) {
                toggleColumn(table, column, place);
            });
            item->setCheckable(true);
            item->setChecked(isShown);
            // The only searchable column on show cannot be unchecked, as nothing could be found in
            // the table without it. Others can be, and hidden ones can be checked.
            item->setEnabled(hasRecords && !(isShown && column.isSearchable() && isLast));
            // Outside the main category, columns marked ListedFirst form a group of their own
            // above the separator.
            const bool standsFirst = category != MainCategory && column.row.category & ListedFirst;
            (standsFirst ? first : others).append(item);
        }
        sortByTitle(first);
        sortByTitle(others);
        VQNSMenuAddItems(m_menu, first);
        if (!first.isEmpty() && !others.isEmpty()) separate();
        VQNSMenuAddItems(m_menu, others);
    }

    void addCategory(unsigned category) {
        const QString name = VQTagLibTableColumnCategoryName(category);
        QMenu* submenu = newMenu(name);
        setMenuValidatesItems(submenu, false);
        ColumnMenu columns(submenu, m_table, m_column);
        columns.addColumns(category);
        int total = 0, shown = 0, disabled = 0;
        // This list is taken before "Show All" goes in, so its first item is still a column, and
        // the new item and its separator land above it.
        const auto items = submenu->actions();
        for (const QAction* item : items) {
            if (item->isSeparator()) continue;
            ++total;
            shown += item->isChecked();
            disabled += !item->isEnabled();
        }
        if (total > 1) {
            QAction* showAll =
                make(u"Show All"_s, [category](Table& table) { showCategory(table, int(category)); });
            // insertAction does not make the menu the owner of the item, so the submenu becomes
            // its parent and deletes it in the end.
            showAll->setParent(submenu);
            submenu->insertAction(items.first(), showAll);
            submenu->insertSeparator(items.first());
            columns.separate();
            // True when no searchable column is shown outside the category and at most one other
            // column is. With 4 shown here, 4 searchable and 5 in all, "Hide All" is off; with 6
            // in all it is on.
            const bool isAllThatIsShown =
                shown == searchableCount(m_table) && shown >= m_table.columns.count() - 1;
            columns.add(u"Hide All"_s, shown > 0 && !isAllThatIsShown && !(shown == 1 && disabled == 1),
                        [category](Table& table) { hideCategory(table, int(category)); });
        }
        setKeyboardLetters(submenu);
        QAction* item = VQNSMenuItemCreate(name);
        setMenuItemSubmenu(item, submenu);
        // With 2 of 5 columns shown, the item is not checkable and gets the bar as its icon. With
        // all 5 it gets a check mark.
        const bool isMixed = shown > 0 && shown < total;
        item->setCheckable(!isMixed);
        item->setChecked(shown == total);
        if (isMixed) item->setIcon(mixedMark(*m_menu));
        item->setIconVisibleInMenu(true);
        VQNSMenuAddItem(m_menu, item);
    }

  private:
    QAction* make(const QString& title, const Work& work) {
        QAction* item = VQNSMenuItemCreate(title);
        // The table is the context of the connection, so an item that outlives the table does
        // nothing. Listeners hear commandBegins before the work starts.
        QObject::connect(item, &QAction::triggered, &m_table, [&table = m_table, work] {
            Q_EMIT table.commandBegins();
            perform(table, work);
        });
        return item;
    }

    QMenu* m_menu;
    Table& m_table;
    int m_column;
};

} // namespace

void fillColumnMenu(QMenu* menu, Table& table, int column, bool isInMenuBar) {
    menu->clear();
    setMenuValidatesItems(menu, false);
    const bool isMeant = column >= 0 && column < table.columns.count();
    // Without a meant column, 1 serves just to place new columns, which then go to place 2. The
    // commands for columns stay disabled through isMeant.
    if (!isMeant) column = 1;
    const bool hasRecords = table.records.unarrangedCount() > 0;

    ColumnMenu items(menu, table, column);
    const auto add = [&](const char* name) {
        // The name has to be one that findCommand knows, as its answer is dereferenced at once.
        const Command& command = *findCommand(QLatin1String(name));
        QAction* item = items.add(QLatin1String(command.title), isPossible(table, command),
                                  [&command](Table& table) { run(table, command); });
        if (isInMenuBar) item->setShortcuts(QKeySequence::listFromString(QLatin1String(command.keys)));
        return item;
    };
    // In the menu bar the selected columns are those at the time of the choice: the keys work on.
    const Columns meant = isInMenuBar ? table.selectedColumns() : columnsMeant(table, column);
    // Outside the menu bar the item works on the columns found while filling, even if the
    // selection changes afterwards. The enabled state set at the end replaces the one from add.
    const auto addForColumns = [&](const char* name, auto isPossible, auto work) {
        QAction* item = isInMenuBar ? add(name)
                                    : items.add(QLatin1String(findCommand(QLatin1String(name))->title), true,
                                                [=](Table& table) { work(table, meant); });
        item->setEnabled(hasRecords && isMeant && isPossible(table, meant));
    };
    if (column > 0)
        addForColumns("autoSizeColumn", canFitColumns,
                      [](Table& table, const Columns& columns) { fitColumns(table, columns, WidestValue); });
    add("autoSizeAllColumns");
    items.separate();
    for (const unsigned category : categoriesByTitle) items.addCategory(category);
    items.separate();
    items.addCategory(NetworkCategory);
    items.addCategory(MusicCategory);
    items.separate();
    items.addColumns(MainCategory);
    if (column > 0) {
        items.separate();
        addForColumns("hideColumn", canHideColumns, hideColumns);
        addForColumns("hideOtherColumns", canHideOtherColumns, hideOtherColumns);
    }
    items.separate();
    add("hideEmptyColumns");
    add("showNonEmptyColumns");
    items.separate();
    add("showDefaultColumns");

    // While the page has a sheet, nothing in the menu can be chosen. This must come after the last
    // item is added, since it overrides the state that each was given.
    if (SheetRegistry::sheetOf(table.page()))
        for (QAction* item : menu->actions()) item->setEnabled(false);
    setKeyboardLetters(menu);
}

} // namespace lorimel
