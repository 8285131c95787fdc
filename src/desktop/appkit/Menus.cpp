#include "appkit/Menus.h"

#include <QApplication>
#include <QPointer>
#include <QScreen>

#include "platform/MainQueue.h"
#include "windows/KeyboardLetters.h"
#include "windows/Responder.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char tagProperty[] = "menuTag";
constexpr char shownKeyProperty[] = "shownShortcut";
constexpr double smallMenuScale = 0.88;
constexpr int popUpDelay = 100;
constexpr QPoint popUpGap(1, 4);

// An item that only shows a shortcut has it behind its title, where QMenu looks for one.
QKeySequence keyOf(const QAction* item) {
    return item->shortcut().isEmpty() ? item->property(shownKeyProperty).value<QKeySequence>()
                                      : item->shortcut();
}

QString textWithoutKey(const QAction* item) {
    return item->text().section(u'\t', 0, 0);
}

void setText(QAction* item, const QString& text) {
    const auto shown = item->property(shownKeyProperty).value<QKeySequence>();
    item->setText(shown.isEmpty() ? text : text + u'\t' + shown.toString(QKeySequence::NativeText));
}

void showKey(QAction* item, const QKeySequence& key) {
    const QString text = textWithoutKey(item);
    item->setShortcuts(QList<QKeySequence>());
    item->setProperty(shownKeyProperty, key.isEmpty() ? QVariant() : QVariant::fromValue(key));
    setText(item, text);
}

QString withoutMnemonic(QStringView text) {
    QString title;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == u'&' && ++i == text.size()) break;
        title += text[i];
    }
    return title;
}

QString escaped(QString title) {
    return title.replace(u'&', "&&"_L1);
}

bool isSame(const QString& a, const QString& b) {
    return a.compare(b, Qt::CaseInsensitive) == 0;
}

// What happens when a menu opens and closes: first the observer, who may fill the menu, then the items find
// out whether they are possible. A closed menu has all its items enabled, as a disabled one would not hear
// its shortcut.
class MenuEvents : public QObject {
  public:
    struct Observer {
        QPointer<QObject> target;
        MenuCall willOpen, didClose;
    };

    static MenuEvents* find(const QMenu* menu) {
        for (QObject* child : menu->children())
            if (auto* events = dynamic_cast<MenuEvents*>(child)) return events;
        return nullptr;
    }
    static MenuEvents& of(QMenu* menu) {
        MenuEvents* events = find(menu);
        return events ? *events : *new MenuEvents(menu);
    }

    Observer observer;
    bool autoenables = false;

  private:
    explicit MenuEvents(QMenu* menu) : QObject(menu), m_menu(menu) {
        connect(menu, &QMenu::aboutToShow, this, [this] {
            notify(observer.willOpen);
            if (autoenables) forEachCommand([](QAction* item) { Responder::validate(item); });
        });
        connect(menu, &QMenu::aboutToHide, this, [this] {
            if (autoenables) forEachCommand([](QAction* item) { item->setEnabled(true); });
            notify(observer.didClose);
        });
    }

    void notify(MenuCall call) {
        if (call && observer.target) call(m_menu);
    }

    template <typename Call>
    void forEachCommand(Call call) {
        for (QAction* item : m_menu->actions())
            if (!Responder::action(item).isEmpty()) call(item);
    }

    QMenu* m_menu;
};

void addObserver(QMenu* menu, QObject* target, MenuCall MenuEvents::Observer::*kind, MenuCall call) {
    if (!menu || !target) return;
    auto& observer = MenuEvents::of(menu).observer;
    if (observer.target && observer.target != target) return;
    if (!observer.target) observer = {};
    observer.target = target;
    observer.*kind = std::move(call);
}

bool visitMenu(const QMenu* menu, const std::function<void(QAction*, bool&)>& visit) {
    if (!menu) return true;
    bool stop = false;
    for (QAction* item : menu->actions()) {
        visit(item, stop);
        if (stop || !visitMenu(item->menu(), visit)) return false;
    }
    return true;
}

QFont menuFont(ControlSize size) {
    QFont font = QApplication::font("QMenu");
    if (size == ControlRegular) return font;
    if (font.pixelSize() > 0)
        font.setPixelSize(qRound(font.pixelSize() * smallMenuScale));
    else
        font.setPointSizeF(font.pointSizeF() * smallMenuScale);
    return font;
}

QPoint popUpPosition(const QMenu* menu, const QWidget* view, const QRect& part, unsigned options,
                     const QPoint& offset) {
    QPoint position = view->mapToGlobal(part.bottomLeft() + popUpGap + offset);
    if (options & VQNSMenuPopUpAlignRight) {
        const int width = menu->sizeHint().width();
        const QRect screen = view->screen()->availableGeometry();
        const int left = position.x() + part.width() - width;
        if (left >= screen.left() && width <= screen.width() / 2) position.setX(left);
    }
    return position;
}

} // namespace

QString menuItemTitle(const QAction* item) {
    return item ? withoutMnemonic(textWithoutKey(item)) : QString();
}

void setMenuItemTitle(QAction* item, const QString& title) {
    setText(item, escaped(title));
}

void setKeyboardLetters(const QWidget* menu) {
    const auto items = menu->actions();
    QStringList titles;
    for (const QAction* item : items) titles += item->text();
    titles = withKeyboardLetters(titles);
    for (qsizetype i = 0; i < items.size(); ++i) items[i]->setText(titles[i]);
}

int menuItemTag(const QAction* item) {
    return item ? item->property(tagProperty).toInt() : 0;
}

void setMenuItemTag(QAction* item, int tag) {
    item->setProperty(tagProperty, tag);
}

QAction* VQNSMenuItemCreate(const QString& title, QObject* target, const QString& action,
                            const QKeySequence& key, int tag) {
    auto* item = new QAction;
    setMenuItemTitle(item, title);
    item->setShortcut(key);
    if (!action.isEmpty()) Responder::setAction(item, action, target);
    if (tag > 0) setMenuItemTag(item, tag);
    return item;
}

QAction* VQNSMenuItemCopy(const QAction* item) {
    if (!item) return nullptr;
    auto* copy = new QAction;
    setMenuItemTag(copy, menuItemTag(item));
    if (item->isSeparator()) {
        copy->setSeparator(true);
        return copy;
    }
    copy->setText(textWithoutKey(item));
    copy->setToolTip(item->toolTip());
    copy->setData(item->data());
    copy->setCheckable(item->isCheckable());
    copy->setChecked(item->isChecked());
    copy->setVisible(item->isVisible());
    copy->setEnabled(item->isEnabled());
    showKey(copy, keyOf(item));
    if (const QString action = Responder::action(item); !action.isEmpty())
        Responder::setAction(copy, action, Responder::itemTarget(item));
    else
        QObject::connect(copy, &QAction::triggered, item, &QAction::trigger);
    if (const QMenu* submenu = item->menu()) {
        QMenu* submenuCopy = newMenu();
        VQNSMenuCopy(submenuCopy, submenu);
        setMenuItemSubmenu(copy, submenuCopy);
    }
    return copy;
}

QString VQNSMenuItemTitleWithShortcut(const QAction* item, const QString& title) {
    if (!item) return {};
    const QString text = title.isEmpty() ? menuItemTitle(item) : title;
    const QString shortcut = keyOf(item).toString(QKeySequence::NativeText);
    return shortcut.isEmpty() ? text : text + " ("_L1 + shortcut + u')';
}

void setMenuItemSubmenu(QAction* item, QMenu* submenu) {
    if (QMenu* previous = item->menu(); previous && previous != submenu) previous->deleteLater();
    item->setMenu(submenu);
    if (submenu) QObject::connect(item, &QObject::destroyed, submenu, &QObject::deleteLater);
}

QMenu* newMenu(const QString& title) {
    auto* menu = new QMenu(escaped(title));
    setMenuValidatesItems(menu, true);
    return menu;
}

void setMenuValidatesItems(QMenu* menu, bool autoenables) {
    MenuEvents::of(menu).autoenables = autoenables;
}

void popUpTextFieldMenu(const QPoint& place) {
    QMenu* menu = newMenu();
    menu->setAttribute(Qt::WA_DeleteOnClose);
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Cut"_s, nullptr, u"cut"_s, QKeySequence::Cut));
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Copy"_s, nullptr, u"copy"_s, QKeySequence::Copy));
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Paste"_s, nullptr, u"paste"_s, QKeySequence::Paste));
    VQNSMenuAddSeparator(menu);
    VQNSMenuAddItem(menu,
                    VQNSMenuItemCreate(u"Select All"_s, nullptr, u"selectAll"_s, QKeySequence::SelectAll));
    menu->popup(place);
}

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

bool VQNSMenuAddSeparator(QMenu* menu) {
    if (!menu || menu->isEmpty() || menu->actions().constLast()->isSeparator()) return false;
    menu->addSeparator();
    return true;
}

QMenu* VQNSMenuAddItem(QMenu* menu, QAction* item) {
    if (!menu || !item) return menu;
    if (!item->parent() || qobject_cast<QMenu*>(item->parent())) item->setParent(menu);
    menu->addAction(item);
    return menu;
}

void VQNSMenuAddItems(QMenu* menu, const QList<QAction*>& items) {
    for (QAction* item : items) VQNSMenuAddItem(menu, item);
}

void VQNSMenuAddItems(QMenu* menu, QMenu* source) {
    if (!menu || !source || menu == source) return;
    for (QAction* item : source->actions()) {
        source->removeAction(item);
        VQNSMenuAddItem(menu, item);
    }
}

void VQNSMenuTraverse(const QMenu* menu, const std::function<void(QAction*, bool&)>& visit) {
    visitMenu(menu, visit);
}

QAction* VQNSMenuFindMenuItem(const QMenu* menu, const std::function<bool(QAction*)>& accept) {
    QAction* found = nullptr;
    visitMenu(menu, [&](QAction* item, bool& stop) {
        stop = accept(item);
        if (stop) found = item;
    });
    return found;
}

QAction* VQNSMenuFindItemWithAction(const QString& action, const QMenu* menu) {
    if (action.isEmpty()) return nullptr;
    return VQNSMenuFindMenuItem(menu, [&](QAction* item) { return Responder::action(item) == action; });
}

QAction* VQNSMenuFindItemWithTag(int tag, const QMenu* menu) {
    if (tag == 0) return nullptr;
    return VQNSMenuFindMenuItem(menu, [&](QAction* item) { return menuItemTag(item) == tag; });
}

QAction* VQNSMenuFindItemWithTitle(const QString& title, const QMenu* menu) {
    if (title.isEmpty()) return nullptr;
    return VQNSMenuFindMenuItem(menu, [&](QAction* item) { return isSame(menuItemTitle(item), title); });
}

void VQNSMenuSyncItemsByAction(QMenu* menu, const QMenu* source) {
    if (!menu) return;
    for (QAction* item : menu->actions()) {
        if (item->menu()) continue;
        const QAction* match = VQNSMenuFindItemWithAction(Responder::action(item), source);
        if (!match) continue;
        item->setText(textWithoutKey(match));
        showKey(item, keyOf(match));
    }
}

void VQNSMenuCopyItems(QMenu* destination, const QMenu* source) {
    if (!destination || !source) return;
    destination->clear();
    for (const QAction* item : source->actions()) VQNSMenuAddItem(destination, VQNSMenuItemCopy(item));
}

void VQNSMenuCopy(QMenu* destination, const QMenu* source) {
    if (!destination || !source) return;
    VQNSMenuCopyItems(destination, source);
    destination->setTitle(source->title());
    destination->setMinimumWidth(source->minimumWidth());
    const MenuEvents* events = MenuEvents::find(source);
    setMenuValidatesItems(destination, events && events->autoenables);
}

void VQNSMenuCopyItemsWithMenuTag(int tag, QMenu* destination, const QMenu* source) {
    const QAction* sourceItem = VQNSMenuFindItemWithTag(tag, source);
    QAction* item = VQNSMenuFindItemWithTag(tag, destination);
    if (!sourceItem || !item) return;
    const QMenu* sourceMenu = sourceItem->menu();
    if (sourceMenu && !sourceMenu->isEmpty() && !item->menu()) setMenuItemSubmenu(item, newMenu());
    if (!sourceItem->text().isEmpty()) setText(item, textWithoutKey(sourceItem));
    VQNSMenuCopyItems(item->menu(), sourceMenu);
}

void VQNSMenuReplaceInTitles(QMenu* menu, const QMap<QString, QString>& replacements) {
    VQNSMenuTraverse(menu, [&](QAction* item, bool&) {
        QString text = textWithoutKey(item);
        for (auto it = replacements.begin(); it != replacements.end(); ++it)
            text.replace(escaped(it.key()), escaped(it.value()));
        setText(item, text);
    });
}

void VQNSMenuClearKeyEquivalents(QMenu* menu) {
    VQNSMenuTraverse(menu, [](QAction* item, bool&) { showKey(item, {}); });
}

bool VQNSMenuHighlightMenuItem(QMenu* menu, QAction* item) {
    if (!menu || !item) return false;
    menu->setActiveAction(item);
    return true;
}

void VQNSMenuObserverAddMenuWillOpen(QMenu* menu, QObject* target, MenuCall call) {
    addObserver(menu, target, &MenuEvents::Observer::willOpen, std::move(call));
}

void VQNSMenuObserverAddMenuDidClose(QMenu* menu, QObject* target, MenuCall call) {
    addObserver(menu, target, &MenuEvents::Observer::didClose, std::move(call));
}

void VQNSMenuObserverRemoveMenu(QMenu* menu) {
    if (MenuEvents* events = menu ? MenuEvents::find(menu) : nullptr) events->observer = {};
}

bool VQNSMenuPopUp(QMenu* menu, QWidget* view, ControlSize size, unsigned options, int x, int y) {
    return VQNSMenuPopUp(menu, view, view ? view->rect() : QRect(), size, options, x, y);
}

bool VQNSMenuPopUp(QMenu* menu, QWidget* view, const QRect& part, ControlSize size, unsigned options, int x,
                   int y) {
    if (!menu || !view || !view->isVisible()) return false;
    if (!(options & VQNSMenuPopUpKeepFont)) menu->setFont(menuFont(size));
    const auto open = [=, view = QPointer(view)] {
        if (view) menu->popup(popUpPosition(menu, view, part, options, {x, y}));
    };
    if (options & VQNSMenuPopUpAsync)
        MainQueue::after(menu, u"popUp"_s, popUpDelay, open);
    else
        open();
    return true;
}

} // namespace lorimel
