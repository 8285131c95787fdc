/*
 * Builds menus, finds items in them and opens them below a view. Tags and the wish to validate are
 * kept as dynamic properties of the Qt objects, while a MenuEvents child of each menu that needs
 * one listens to it opening and closing. Items are made without an owner and get one when they are
 * added to a menu. A pop-up sets the font first and measures the menu afterwards, as the place can
 * depend on its width.
 */
#include "appkit/Menus.h"

#include <QApplication>
#include <QContextMenuEvent>
#include <QPointer>
#include <QScreen>
#include <QWindow>

#include "appkit/Views.h"
#include "platform/MainQueue.h"
#include "platform/Receiver.h"
#include "windows/KeyMonitor.h"
#include "windows/KeyboardLetters.h"
#include "windows/Responder.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

constexpr char tagProperty[] = "menuTag", validatesProperty[] = "validatesItems";
constexpr qsizetype longestTitle = 100; // a menu is as wide as its widest item
constexpr double smallMenuScale = 0.88;
constexpr int popUpDelay = 100;
constexpr QPoint popUpGap(1, 4);

// QMenu shows what stands behind a tab as the key of an item, which the item does not hear.
QString textWithoutKey(const QAction* item) {
    return item->text().section(u'\t', 0, 0);
}

// The real shortcut counts first, then the text behind the tab: "Play\tSpace" without a shortcut
// gives "Space".
QString keyText(const QAction* item) {
    const QString heard = item->shortcut().toString(QKeySequence::NativeText);
    return heard.isEmpty() ? item->text().section(u'\t', 1) : heard;
}

// Drops each "&" and keeps the character behind it as it is: "&File" becomes "File", "R&&B"
// becomes "R&B", and a single "&" at the end vanishes.
QString withoutMnemonic(QStringView text) {
    QString title;
    for (qsizetype i = 0; i < text.size(); ++i) {
        if (text[i] == u'&' && ++i == text.size()) break;
        title += text[i];
    }
    return title;
}

// What happens when a menu opens and closes: first it is filled, then the items find out whether they are
// possible. A closed menu has all its items enabled, as a disabled one would not hear its shortcut.
class MenuEvents : public QObject {
  public:
    // Finds the one listener of the menu or makes it, so that repeated calls never connect twice.
    // The class has no Q_OBJECT, hence dynamic_cast and not qobject_cast. The menu owns the
    // listener as its child.
    static MenuEvents& of(QMenu* menu) {
        for (QObject* child : menu->children())
            if (auto* events = dynamic_cast<MenuEvents*>(child)) return *events;
        return *new MenuEvents(menu);
    }

    MenuCall fill;

  private:
    explicit MenuEvents(QMenu* menu) : QObject(menu), m_menu(menu) {
        connect(menu, &QMenu::aboutToShow, this, [this] {
            // The filler may add or replace items, so it has to run before the list is walked for
            // validation.
            if (fill) fill(m_menu);
            if (menuValidatesItems(m_menu)) forEachCommand([](QAction* item) { Responder::validate(item); });
        });
        connect(menu, &QMenu::aboutToHide, this, [this] {
            if (menuValidatesItems(m_menu)) forEachCommand([](QAction* item) { item->setEnabled(true); });
        });
    }

    template <typename Call>
    void forEachCommand(Call call) {
        // Separators and items that merely open a submenu carry no command and keep their state.
        for (QAction* item : m_menu->actions())
            if (!Responder::action(item).isEmpty()) call(item);
    }

    QMenu* m_menu;
};

// Small and mini share one scale: 13 pixels become 11, as 11.44 is rounded. A font that is set in
// points reports a pixel size of -1 and is scaled by points instead.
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
        // With the part's left edge at 500 on the screen and a width of 100, position.x() is 501
        // after the gap; a menu of 180 then starts at 421. It stays aligned to the left if it
        // would leave the screen on that side or is wider than half of it.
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
    item->setText(withPlainAmpersands(shownText(title, longestTitle)));
}

void setKeyboardLetters(const QWidget* menu) {
    const auto items = menu->actions();
    QStringList titles;
    for (const QAction* item : items) titles += item->text();
    // All titles go in together, so that a letter can be chosen with the others in view. The
    // answer is matched by index and must keep length and order.
    titles = withKeyboardLetters(titles);
    for (qsizetype i = 0; i < items.size(); ++i) items[i]->setText(titles[i]);
}

int menuItemTag(const QAction* item) {
    // An item that never got a tag has no such property, and the invalid value turns into 0 as
    // well.
    return item ? item->property(tagProperty).toInt() : 0;
}

void setMenuItemTag(QAction* item, int tag) {
    item->setProperty(tagProperty, tag);
}

// The item has no parent yet: VQNSMenuAddItem gives it one. A tag of 0 or less is not stored, and
// without an action the item is passed over when the menu validates.
QAction* VQNSMenuItemCreate(const QString& title, QObject* target, const QString& action,
                            const QKeySequence& key, int tag) {
    auto* item = new QAction;
    setMenuItemTitle(item, title);
    item->setShortcut(key);
    if (!action.isEmpty()) Responder::setAction(item, action, target);
    if (tag > 0) setMenuItemTag(item, tag);
    return item;
}

QString VQNSMenuItemTitleWithShortcut(const QAction* item, const QString& title) {
    if (!item) return {};
    const QString text = title.isEmpty() ? menuItemTitle(item) : title;
    const QString shortcut = keyText(item);
    return shortcut.isEmpty() ? text : text + " ("_L1 + shortcut + u')';
}

void setMenuItemSubmenu(QAction* item, QMenu* submenu) {
    // Deleted later and not at once, since the call may come from the old submenu itself. Setting
    // the same submenu again must not delete it.
    if (QMenu* previous = item->menu(); previous && previous != submenu) previous->deleteLater();
    item->setMenu(submenu);
    // QAction does not own its menu, so the submenu is tied to the life of the item here.
    if (submenu) QObject::connect(item, &QObject::destroyed, submenu, &QObject::deleteLater);
}

QMenu* newMenu(const QString& title) {
    auto* menu = new QMenu(withPlainAmpersands(title));
    setMenuValidatesItems(menu, true);
    return menu;
}

void setMenuValidatesItems(QMenu* menu, bool autoenables) {
    // Called only to make sure that the listener exists. The property is read at each opening and
    // closing, so it can be changed afterwards.
    MenuEvents::of(menu);
    menu->setProperty(validatesProperty, autoenables);
}

bool menuValidatesItems(const QMenu* menu) {
    return menu->property(validatesProperty).toBool();
}

void setMenuFiller(QMenu* menu, QObject* receiver, MenuCall fill) {
    // A second filler replaces the first. Filling does not depend on validation: a menu with that
    // switched off is filled all the same.
    MenuEvents::of(menu).fill = heardBy(receiver, std::move(fill));
}

void popUpTextFieldMenu(const QPoint& place) {
    QMenu* menu = newMenu();
    // popup() returns while the menu is still open, and nobody else keeps it, so it deletes
    // itself.
    menu->setAttribute(Qt::WA_DeleteOnClose);
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Cut"_s, nullptr, u"cut"_s, QKeySequence::Cut));
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Copy"_s, nullptr, u"copy"_s, QKeySequence::Copy));
    VQNSMenuAddItem(menu, VQNSMenuItemCreate(u"Paste"_s, nullptr, u"paste"_s, QKeySequence::Paste));
    VQNSMenuAddSeparator(menu);
    VQNSMenuAddItem(menu,
                    VQNSMenuItemCreate(u"Select All"_s, nullptr, u"selectAll"_s, QKeySequence::SelectAll));
    menu->popup(place);
}

void letShiftF10OpenContextMenus() {
    KeyMonitor::install(nullptr, [](const QKeyEvent* event) {
        QWindow* const window = QGuiApplication::focusWindow();
        // The whole combination has to match: Ctrl+Shift+F10 passes on, as does the key when no
        // window has the focus.
        if (event->keyCombination() != (Qt::SHIFT | Qt::Key_F10) || !window) return KeyMonitor::Pass;
        // The window knows for whom, and where.
        QContextMenuEvent menu(QContextMenuEvent::Keyboard, QPoint(), QPoint());
        // Sent and not posted: the event lives on the stack and is handled before the call
        // returns.
        QCoreApplication::sendEvent(window, &menu);
        return KeyMonitor::Swallow;
    });
}

bool VQNSMenuAddSeparator(QMenu* menu) {
    // Callers can ask for a separator before each group without checking whether the group above
    // turned out empty.
    if (!menu || menu->isEmpty() || menu->actions().constLast()->isSeparator()) return false;
    menu->addSeparator();
    return true;
}

QMenu* VQNSMenuAddItem(QMenu* menu, QAction* item) {
    if (!menu || !item) return menu;
    // An item that belongs to something else, such as a window, keeps its owner and is only shown
    // here. One without a parent, or owned by another menu, becomes this menu's.
    if (!item->parent() || qobject_cast<QMenu*>(item->parent())) item->setParent(menu);
    menu->addAction(item);
    return menu;
}

void VQNSMenuAddItems(QMenu* menu, const QList<QAction*>& items) {
    for (QAction* item : items) VQNSMenuAddItem(menu, item);
}

QAction* VQNSMenuFindMenuItem(const QMenu* menu, const std::function<bool(QAction*)>& accept) {
    if (!menu) return nullptr;
    for (QAction* item : menu->actions()) {
        if (accept(item)) return item;
        // Items without a submenu hand in null, which ends the recursion.
        if (QAction* found = VQNSMenuFindMenuItem(item->menu(), accept)) return found;
    }
    return nullptr;
}

QAction* VQNSMenuFindItemWithTag(int tag, const QMenu* menu) {
    // Untagged items answer 0 too, so a search for 0 would find the first of them.
    if (tag == 0) return nullptr;
    return VQNSMenuFindMenuItem(menu, [&](QAction* item) { return menuItemTag(item) == tag; });
}

bool VQNSMenuHighlightMenuItem(QMenu* menu, QAction* item) {
    if (!menu || !item) return false;
    menu->setActiveAction(item);
    return true;
}

bool VQNSMenuPopUp(QMenu* menu, QWidget* view, ControlSize size, unsigned options, int x, int y) {
    // The empty rectangle only keeps a null view from being read; the other overload then refuses
    // the view.
    return VQNSMenuPopUp(menu, view, view ? view->rect() : QRect(), size, options, x, y);
}

bool VQNSMenuPopUp(QMenu* menu, QWidget* view, const QRect& part, ControlSize size, unsigned options, int x,
                   int y) {
    if (!menu || !view || !view->isVisible()) return false;
    // Has to come before the menu is placed, since its size hint depends on the font.
    if (!(options & VQNSMenuPopUpKeepFont)) menu->setFont(menuFont(size));
    // The view is held weakly, as it may be gone when a delayed menu opens. The position is worked
    // out only then, so a window that has moved meanwhile is followed. The answer true therefore
    // means accepted, not yet open.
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
