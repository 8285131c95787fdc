#include <QPainter>
#include <algorithm>

#include "appkit/Menus.h"
#include "commands/Columns.h"
#include "commands/CommandTable.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr unsigned categoriesByTitle[] = {
    AudioPropertiesCategory, FilePropertiesCategory, ArtworkCategory,
    ClassicalCategory,       CommerceCategory,       MoodCategory,
    PeopleCategory,          PodcastCategory,        SortingCategory,
};

void sortByTitle(QList<QAction*>& items) {
    std::stable_sort(items.begin(), items.end(), [](const QAction* a, const QAction* b) {
        return menuItemTitle(a).compare(menuItemTitle(b), Qt::CaseInsensitive) < 0;
    });
}

qsizetype searchableCount(const Table& table) {
    return table.columns.shown(&VQTagLibTableColumn::isSearchable).size();
}

// A column in which something can be found must remain, whether the selected ones go or everything else does.
struct Hiding {
    bool isPossible = false, isPossibleForOthers = false;
};

Hiding hidingOf(const Table& table, int column) {
    const CellRange range = table.selection().range();
    bool hasOutside = false, hasSearchableOutside = false, hasSearchableInside = false;
    for (int place = 1; place < table.columns.count(); ++place) {
        const bool isInside = range.containsColumn(column) ? range.containsColumn(place) : place == column;
        hasOutside |= !isInside;
        (isInside ? hasSearchableInside : hasSearchableOutside) |= table.columns.at(place)->isSearchable();
    }
    return {hasSearchableOutside, hasOutside && hasSearchableInside};
}

// Menus of this desktop have check marks, but none for "some of them".
QIcon mixedMark(const QWidget& menu) {
    constexpr int size = 16;
    QPixmap mark(QSize(size, size) * menu.devicePixelRatio());
    mark.setDevicePixelRatio(menu.devicePixelRatio());
    mark.fill(Qt::transparent);
    QPainter(&mark).fillRect(QRect(3, size / 2 - 1, size - 6, 2), menu.palette().text());
    return mark;
}

class ColumnMenu {
  public:
    ColumnMenu(QMenu* menu, Table& table, int column) : m_menu(menu), m_table(table), m_column(column) {}

    void add(const QString& title, const char* command, int tag, bool isEnabled, const char* keys = "") {
        QAction* item = make(title, command, tag);
        item->setShortcut(QKeySequence(QLatin1String(keys)));
        item->setEnabled(isEnabled);
        VQNSMenuAddItem(m_menu, item);
    }
    void separate() { VQNSMenuAddSeparator(m_menu); }

    // The columns of a category with a check mark each.
    void addColumns(unsigned category) {
        const bool hasRecords = m_table.records.unarrangedCount() > 0, isLast = searchableCount(m_table) <= 1;
        QList<QAction*> first, others;
        for (const VQTagLibTableColumn& column : VQTagLibTableColumn::all()) {
            if (!(column.row.category & category)) continue;
            const bool isShown = m_table.columns.isShown(column);
            QAction* item = make(column.title, "toggleColumn", tagOfToggle(column, m_column));
            item->setCheckable(true);
            item->setChecked(isShown);
            item->setEnabled(hasRecords && !(isShown && column.isSearchable() && isLast));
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
        const auto items = submenu->actions();
        for (const QAction* item : items) {
            if (item->isSeparator()) continue;
            ++total;
            shown += item->isChecked();
            disabled += !item->isEnabled();
        }
        if (total > 1) {
            QAction* showAll = make(u"Show All"_s, "showAllCategoryColumns", int(category));
            showAll->setParent(submenu);
            submenu->insertAction(items.first(), showAll);
            submenu->insertSeparator(items.first());
            columns.separate();
            const bool isAllThatIsShown =
                shown == searchableCount(m_table) && shown >= m_table.columns.count() - 1;
            columns.add(u"Hide All"_s, "hideAllCategoryColumns", int(category),
                        shown > 0 && !isAllThatIsShown && !(shown == 1 && disabled == 1));
        }
        QAction* item = VQNSMenuItemCreate(name);
        setMenuItemSubmenu(item, submenu);
        const bool isMixed = shown > 0 && shown < total;
        item->setCheckable(!isMixed);
        item->setChecked(shown == total);
        if (isMixed) item->setIcon(mixedMark(*m_menu));
        item->setIconVisibleInMenu(true);
        VQNSMenuAddItem(m_menu, item);
    }

  private:
    QAction* make(const QString& title, const char* command, int tag) {
        QAction* item = VQNSMenuItemCreate(title);
        QObject::connect(item, &QAction::triggered, &m_table, [&table = m_table, command, tag] {
            run(table, *findCommand(QLatin1String(command)), tag);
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
    if (!isMeant) column = 1;
    const VQTagLibTableColumn& shown = *table.columns.at(column);
    const bool hasRecords = table.records.unarrangedCount() > 0;
    const int tag = isInMenuBar ? 0 : column;

    ColumnMenu items(menu, table, column);
    const auto add = [&](const QString& title, const char* command, bool isEnabled, const char* keys = "") {
        items.add(title, command, tag, isEnabled, isInMenuBar ? keys : "");
    };
    if (column > 0)
        add(u"Auto Size Column"_s, "autoSizeColumn", hasRecords && shown.row.minWidth != shown.row.maxWidth,
            "Ctrl+Right");
    add(u"Auto Size All Columns"_s, "autoSizeAllColumns", hasRecords, "Ctrl+Meta+Right");
    items.separate();
    for (const unsigned category : categoriesByTitle) items.addCategory(category);
    items.separate();
    items.addCategory(NetworkCategory);
    items.addCategory(MusicCategory);
    items.separate();
    items.addColumns(MainCategory);
    if (column > 0) {
        const Hiding hiding = hidingOf(table, column);
        items.separate();
        add(u"Hide Column"_s, "hideColumn", hasRecords && isMeant && hiding.isPossible, "Ctrl+Meta+Down");
        add(u"Hide Other Columns"_s, "hideOtherColumns", hasRecords && isMeant && hiding.isPossibleForOthers);
    }
    items.separate();
    add(u"Hide Empty Columns"_s, "hideEmptyColumns", canHideEmptyColumns(table));
    add(u"Show Non-Empty Columns"_s, "showNonEmptyColumns", table.records.arrangedCount() > 0);
    items.separate();
    add(u"Show Default Columns"_s, "showDefaultColumns", hasRecords);

    if (SheetRegistry::sheetOf(table.page()))
        for (QAction* item : menu->actions()) item->setEnabled(false);
}

} // namespace lorimel
