/*
 * Builds, copies, searches and watches menus. Titles and keys share the text of an item, separated
 * by a tab, so that a key can be displayed without the item reacting to it; the helpers at the top
 * split and join the two. Copying recurses through submenus, from menu to items to item and back
 * to menu. Callbacks for opening and closing live in one observer per menu, which is a child of
 * that menu and dies with it.
 */
#include "agreed/Menus.h"

#include <QPointer>

#include "windows/Responder.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

QString shownTitle(const QAction* item) {
    // "Open", tab, "Ctrl+O" gives "Open".
    return item->text().section(u'\t', 0, 0);
}

// Behind the title, where a menu shows it without listening.
QString shownKey(const QAction* item) {
    // A shortcut the item really listens to comes before one that is merely part of its text.
    const QString heard = item->shortcut().toString(QKeySequence::NativeText);
    return heard.isEmpty() ? item->text().section(u'\t', 1) : heard;
}

void show(QAction* item, const QString& title, const QString& key) {
    // Without this the item would go on reacting to its old shortcuts.
    item->setShortcuts(QList<QKeySequence>());
    item->setText(key.isEmpty() ? title : title + u'\t' + key);
}

QString escaped(QString title) {
    // Qt takes a single "&" as the mark of an access key, and a doubled one as the character
    // itself.
    return title.replace(u'&', "&&"_L1);
}

class MenuObserver : public QObject {
  public:
    static MenuObserver* find(const QMenu* menu) {
        // The class has no Q_OBJECT macro, so qobject_cast could not tell it apart.
        for (QObject* child : menu->children())
            if (auto* observer = dynamic_cast<MenuObserver*>(child)) return observer;
        return nullptr;
    }

    MenuObserver(QMenu* menu, QObject* target) : QObject(menu), target(target) {
        setMenuFiller(menu, this, [this](QMenu* opened) { notify(willOpen, opened); });
        connect(menu, &QMenu::aboutToHide, this, [this, menu] { notify(didClose, menu); });
    }

    // Becomes null when the target is destroyed, after which `notify` no longer calls anything.
    const QPointer<QObject> target;
    MenuCall willOpen, didClose;

  private:
    void notify(const MenuCall& call, QMenu* menu) const {
        if (call && target) call(menu);
    }
};

// A menu serves one target at a time. While that target lives, a call for a different one is
// dropped; once it is gone, the observer is replaced, and both of its old calls go with it.
void observe(QMenu* menu, QObject* target, MenuCall MenuObserver::*kind, MenuCall call) {
    if (!menu || !target) return;
    MenuObserver* observer = MenuObserver::find(menu);
    // The exchange also clears the pointer, so the next line creates a new observer.
    if (observer && !observer->target) delete std::exchange(observer, nullptr);
    if (!observer) observer = new MenuObserver(menu, target);
    if (observer->target == target) observer->*kind = std::move(call);
}

} // namespace

// An empty title makes a separator and uses up no tag: "A", "", "B" get the tags 0 and 1 for the
// two items.
QMenu* VQNSMenuCreate(const QStringList& titles, QObject* target, const QString& action) {
    QMenu* menu = newMenu();
    int tag = 0;
    for (const QString& title : titles) {
        if (title.isEmpty())
            VQNSMenuAddSeparator(menu);
        else
            VQNSMenuAddItem(menu, VQNSMenuItemCreate(title, target, action, {}, tag++));
    }
    return menu;
}

QAction* VQNSMenuItemCopy(const QAction* item) {
    if (!item) return nullptr;
    // The copy has no parent, so it belongs to the caller until somebody else takes it over.
    auto* copy = new QAction;
    setMenuItemTag(copy, menuItemTag(item));
    if (item->isSeparator()) {
        copy->setSeparator(true);
        return copy;
    }
    show(copy, shownTitle(item), shownKey(item));
    copy->setToolTip(item->toolTip());
    copy->setData(item->data());
    copy->setCheckable(item->isCheckable());
    copy->setChecked(item->isChecked());
    copy->setVisible(item->isVisible());
    copy->setEnabled(item->isEnabled());
    // With a named action the copy reaches the same target by itself. Without one it triggers the
    // original instead, and does nothing more once the original is deleted.
    if (const QString action = Responder::action(item); !action.isEmpty())
        Responder::setAction(copy, action, Responder::itemTarget(item));
    else
        QObject::connect(copy, &QAction::triggered, item, &QAction::trigger);
    if (const QMenu* submenu = item->menu()) {
        // The submenu is copied as well, not shared, so changes to one menu do not show in the
        // other.
        QMenu* submenuCopy = newMenu();
        VQNSMenuCopy(submenuCopy, submenu);
        setMenuItemSubmenu(copy, submenuCopy);
    }
    return copy;
}

void VQNSMenuAddItems(QMenu* menu, QMenu* source) {
    if (!menu || !source || menu == source) return;
    // `actions` returns a list of its own, so items can be taken out of the source during the
    // loop.
    for (QAction* item : source->actions()) {
        source->removeAction(item);
        VQNSMenuAddItem(menu, item);
    }
}

// Uses the search as a walk: the visitor's stop flag serves as the match, and the item found is
// ignored.
void VQNSMenuTraverse(const QMenu* menu, const std::function<void(QAction*, bool&)>& visit) {
    VQNSMenuFindMenuItem(menu, [&](QAction* item) {
        bool stop = false;
        visit(item, stop);
        return stop;
    });
}

QAction* VQNSMenuFindItemWithAction(const QString& action, const QMenu* menu) {
    // An empty name would match the first item that has no action.
    if (action.isEmpty()) return nullptr;
    return VQNSMenuFindMenuItem(menu, [&](QAction* item) { return Responder::action(item) == action; });
}

QAction* VQNSMenuFindItemWithTitle(const QString& title, const QMenu* menu) {
    if (title.isEmpty()) return nullptr;
    return VQNSMenuFindMenuItem(
        menu, [&](QAction* item) { return menuItemTitle(item).compare(title, Qt::CaseInsensitive) == 0; });
}

// Takes over title and displayed key from the source item with the same action. Items with a
// submenu, and those without a counterpart, stay as they are.
void VQNSMenuSyncItemsByAction(QMenu* menu, const QMenu* source) {
    if (!menu) return;
    for (QAction* item : menu->actions()) {
        if (item->menu()) continue;
        if (const QAction* match = VQNSMenuFindItemWithAction(Responder::action(item), source))
            show(item, shownTitle(match), shownKey(match));
    }
}

void VQNSMenuCopyItems(QMenu* destination, const QMenu* source) {
    if (!destination || !source) return;
    // The old items go first, so the destination ends up with the copies alone.
    destination->clear();
    for (const QAction* item : source->actions()) VQNSMenuAddItem(destination, VQNSMenuItemCopy(item));
}

void VQNSMenuCopy(QMenu* destination, const QMenu* source) {
    if (!destination || !source) return;
    VQNSMenuCopyItems(destination, source);
    destination->setTitle(source->title());
    destination->setMinimumWidth(source->minimumWidth());
    setMenuValidatesItems(destination, menuValidatesItems(source));
}

void VQNSMenuCopyItemsWithMenuTag(int tag, QMenu* destination, const QMenu* source) {
    const QAction* sourceItem = VQNSMenuFindItemWithTag(tag, source);
    QAction* item = VQNSMenuFindItemWithTag(tag, destination);
    if (!sourceItem || !item) return;
    const QMenu* sourceMenu = sourceItem->menu();
    // A submenu is created only when there is something to put into it.
    if (sourceMenu && !sourceMenu->isEmpty() && !item->menu()) setMenuItemSubmenu(item, newMenu());
    if (!sourceItem->text().isEmpty()) item->setText(shownTitle(sourceItem));
    // If the source item has no submenu, this does nothing, and an existing submenu of the
    // destination stays. An empty source submenu empties it.
    VQNSMenuCopyItems(item->menu(), sourceMenu);
}

void VQNSMenuReplaceInTitles(QMenu* menu, const QMap<QString, QString>& replacements) {
    VQNSMenuTraverse(menu, [&](QAction* item, bool&) {
        QString title = shownTitle(item);
        // Includes the tab, so the key is put back unchanged and replacements do not touch it.
        const QString key = item->text().mid(title.size());
        // Titles hold "&" doubled, so "R&D" is looked for as "R&&D". Replacements run in the order
        // of their keys, each on the result of the one before.
        for (auto it = replacements.begin(); it != replacements.end(); ++it)
            title.replace(escaped(it.key()), escaped(it.value()));
        item->setText(title + key);
    });
}

void VQNSMenuClearKeyEquivalents(QMenu* menu) {
    // Removes both the active shortcuts and the key displayed behind the title.
    VQNSMenuTraverse(menu, [](QAction* item, bool&) { show(item, shownTitle(item), {}); });
}

void VQNSMenuObserverAddMenuWillOpen(QMenu* menu, QObject* target, MenuCall call) {
    observe(menu, target, &MenuObserver::willOpen, std::move(call));
}

void VQNSMenuObserverAddMenuDidClose(QMenu* menu, QObject* target, MenuCall call) {
    observe(menu, target, &MenuObserver::didClose, std::move(call));
}

void VQNSMenuObserverRemoveMenu(QMenu* menu) {
    // Drops both calls at once; without an observer there is nothing to delete.
    if (menu) delete MenuObserver::find(menu);
}

} // namespace lorimel
