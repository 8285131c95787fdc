/*
 * Checks the main menu, the context menus and the toolbar against the command tables and the state
 * of the window. Menu items carry the name of an action, which Responder matches with a target and
 * validates. Validation also updates titles and check marks, so tests call it before they read
 * either. The helpers at the top find items by title and turn menus into plain lists that can be
 * compared.
 */
#include <gmock/gmock.h>

#include <QContextMenuEvent>
#include <QMenuBar>
#include <QTest>
#include <QToolBar>
#include <QToolButton>

#include "TestApp.h"
#include "app/MainMenu.h"
#include "app/VQTagLibTableWindowToolbar.h"
#include "app/WindowCommands.h"
#include "appkit/Menus.h"
#include "appkit/Toolbar.h"
#include "commands/Reports.h"
#include "commands/TableSettings.h"
#include "support/MenuItems.h"
#include "support/Themes.h"
#include "text/Phrases.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Sorted, so that the expected list does not depend on the order of the menus.
QStringList possibleCommands(const QList<QAction*>& items) {
    QStringList possible;
    for (QAction* item : items)
        if (Responder::validate(item)) possible += Responder::action(item);
    possible.sort();
    return possible;
}

// Looks one level deep: the contents of submenus are not visited, and items without an action,
// such as separators, are left out.
QList<QAction*> commandsOf(const Controller* controller) {
    QList<QAction*> items;
    for (const QAction* menu : controller->window()->menuBar()->actions())
        for (QAction* item : menu->menu()->actions())
            if (!Responder::action(item).isEmpty()) items += item;
    return items;
}

// Searches the menus in the order of the bar and returns the first match. A title that is not
// found is recorded as a failure and gives null.
QAction* itemOf(const Controller* controller, const QString& title) {
    for (QAction* menu : controller->window()->menuBar()->actions())
        if (QAction* item = itemWithTitle(title, menu->menu())) return item;
    ADD_FAILURE() << title.toStdString();
    return nullptr;
}

// For "&Copy" Qt makes the sequence Alt+C, of which the last character is kept. Without a marked
// letter the sequence is empty, and so is the result.
QString letterOf(const QAction* item) {
    return QKeySequence::mnemonic(item->text()).toString().right(1);
}

QStringList titlesOf(const QMenu& menu) {
    QStringList titles;
    for (const QAction* item : menu.actions()) titles += item->isSeparator() ? u"-"_s : menuItemTitle(item);
    return titles;
}

} // namespace

TEST(Menus, EveryCommandHasSomebodyWhoAnswersIt) {
    const TestApp app;
    const Controller* controller = Controller::createController();
    // Compares addresses and not names, so two entries with the same name would fail: the search
    // can return only one of them.
    for (const Command& command : commands())
        EXPECT_EQ(findCommand(QLatin1String(command.name)), &command) << command.name;
    for (const WindowCommand& command : windowCommands())
        EXPECT_EQ(findWindowCommand(QLatin1String(command.name)), &command) << command.name;
    QSet<QKeySequence> shortcuts;
    for (const QAction* item : commandsOf(controller)) {
        const QString action = Responder::action(item);
        // The search for a target begins at the table, as it does when the table has the keyboard.
        EXPECT_TRUE(Responder::target(action, controller->tableView())) << action.toStdString();
        for (const QKeySequence& shortcut : item->shortcuts()) {
            // One set serves all menus, so a shortcut may occur once in the whole bar. Empty
            // sequences do not count.
            EXPECT_FALSE(!shortcut.isEmpty() && shortcuts.contains(shortcut))
                << shortcut.toString().toStdString() << " is taken";
            shortcuts += shortcut;
        }
    }
}

TEST(Menus, AnEmptyWindowOpensFilesAndNothingElseOfTheTable) {
    const TestApp app;
    Controller* controller = Controller::createController();
    runPendingEvents();
    const QStringList possible = possibleCommands(commandsOf(controller));
    // In alphabetical order, as possibleCommands() sorts. A command that needs rows or a selection
    // must not turn up here.
    EXPECT_EQ(possible, QStringList({u"clearCaches"_s, u"closeAll"_s, u"load"_s, u"loadFromMusic"_s,
                                     u"newTab"_s, u"newWindow"_s, u"openPreferences"_s,
                                     u"orderFrontStandardAboutPanel"_s, u"performClose"_s, u"reloadMusic"_s,
                                     u"stayInFront"_s, u"terminate"_s, u"toggleStatusBar"_s}));

    // Its own menu holds the way to files, and no page that the product does not have.
    const std::unique_ptr<QMenu> menu(VQTagLibAppContextMenu(*controller->window()));
    EXPECT_EQ(titlesOf(*menu), QStringList({u"Open..."_s, u"-"_s, u"Preferences..."_s, u"Help"_s}));
    EXPECT_EQ(titlesOf(*menu->actions().constLast()->menu()), QStringList(u"About Lorimel"_s));
}

TEST(Menus, MoveToWindowListsTabsThenWindowsByTitle) {
    const TestApp app;
    Controller* p = TestApp::open({app.song(u"P/1.mp3"_s)});
    QMenu menu;
    VQTagLibMoveToWindowMenuFill(&menu, *p);
    // With no other window there is nothing to list, and no separator either.
    EXPECT_EQ(titlesOf(menu), QStringList({u"New Window"_s, u"New Tab"_s}));

    VQTagLibTableAppNewTab();
    Controller* q = TestApp::open({app.song(u"Q & A/1.mp3"_s)});
    Controller* r = TestApp::open({app.song(u"R/1.mp3"_s)});
    VQTagLibMoveToWindowMenuFill(&menu, *p);
    // Filling replaces what the menu held before. The tab q of the same window comes first and the
    // other window after a further separator, which puts q at index 3 and r at index 5.
    EXPECT_EQ(titlesOf(menu),
              QStringList({u"New Window"_s, u"New Tab"_s, u"-"_s, q->title(), u"-"_s, r->title()}));

    q->closeWindowWithPrompt(); // asks
    VQTagLibMoveToWindowMenuFill(&menu, *p);
    // Nothing can be moved to q while its question is open, but r is still free.
    EXPECT_FALSE(menu.actions()[3]->isEnabled());
    EXPECT_TRUE(menu.actions()[5]->isEnabled());
    VQTagLibMoveToWindowMenuFill(&menu, *r);
    // Seen from r, the tabs p and q stand side by side at 3 and 4. The question of q bars both.
    for (const int tab : {3, 4}) EXPECT_FALSE(menu.actions()[tab]->isEnabled());
    TestApp::answer(u"No"_s);

    p->tableView()->recordController()->filterWithObjects({}); // no row is to be seen
    VQTagLibMoveToWindowMenuFill(&menu, *p);
    // With every row filtered out there is nothing to move, so even the new window and the new tab
    // are disabled.
    for (const QAction* item : menu.actions()) EXPECT_TRUE(item->isSeparator() || !item->isEnabled());
}

TEST(Menus, EveryEncodingMendsItsTexts) {
    const TestApp app;
    // Both messages would otherwise get in the way of the conversions.
    VQTableSettingShowConfirmationAboutExtendingSelection(false);
    VQTableSettingShowConfirmationAfterTagsUpdate(false);
    Controller* controller = TestApp::open({app.song(u"1.mp3"_s)});
    VQTagLibTableContentView* cells = controller->tableView()->tableView();
    cells->selectCellAtRow(0, cells->columnWithIdentifier(u"title"_s), false);
    // Each text is the word Привет in the named encoding, with its bytes read as Latin-1. Its
    // first letter is the byte CF in Windows-1251, which reads as Ï, and F0 in KOI8-R, which reads
    // as ð.
    const std::pair<QString, QString> titles[] = {{u"Cyrillic (Windows-1251)"_s, u"Ïðèâåò"_s},
                                                  {u"Cyrillic (KOI8-R)"_s, u"ðÒÉ×ÅÔ"_s}};
    for (const auto& [encoding, damaged] : titles) {
        // Damages the title again for each encoding, since the round before has mended it.
        TestApp::edit(controller, 0, damaged);
        Responder::send(Responder::action(itemOf(controller, encoding)), nullptr, cells);
        EXPECT_EQ(controller->tableView()->recordController()->objectAtIndexSafe(0)->textForKey(u"title"_s),
                  u"Привет"_s)
            << encoding.toStdString();
    }
}

TEST(Menus, TheCurrentColumnCanBeHidden) {
    const TestApp app;
    Controller* controller = TestApp::open({app.song(u"1.mp3"_s)});
    controller->tableView()->tableView()->selectCellAtRow(0, 2, false);
    QMenu* columns = itemOf(controller, u"Columns"_s)->menu();
    // The signal lets the menu bring its items up to date, so the item is looked up only
    // afterwards.
    Q_EMIT columns->aboutToShow();
    const QAction* hide = itemWithTitle(u"Hide Column"_s, columns);
    ASSERT_TRUE(hide);
    EXPECT_TRUE(hide->isEnabled());
}

TEST(Menus, SwitchesShowTheirState) {
    const TestApp app;
    Controller* controller = TestApp::open({app.song(u"1.mp3"_s)});
    QAction* item = itemOf(controller, u"Auto Complete"_s);
    // Has to come before isChecked(), because validation sets the check mark.
    EXPECT_TRUE(Responder::validate(item));
    EXPECT_FALSE(item->isChecked());
    item->trigger();
    // Built with the functions of the program itself, so the expected text follows when a column
    // gains or loses completion.
    const Report about =
        aboutAutoComplete(true, listed(titlesOf(columnsPassing(&VQTagLibTableColumn::completes))));
    EXPECT_EQ(TestApp::alertText(), about.shownTitle() + u'\n' + about.shownText());
    // The switch has already changed when its explanation appears, but it cannot be used again
    // until that is answered.
    EXPECT_FALSE(Responder::validate(item)) << "something is asked";
    EXPECT_TRUE(item->isChecked());
    TestApp::answer(u"OK"_s);

    QAction* statusBar = itemOf(controller, u"Show Status Bar"_s);
    // Called for its effect on the title: the item is found under the text it has before the first
    // validation and reads "Hide" after it, as the bar is visible.
    Responder::validate(statusBar);
    EXPECT_EQ(menuItemTitle(statusBar), u"Hide Status Bar"_s);
}

TEST(Menus, EachItemHasAKeyboardLetterOfItsOwn) {
    const TestApp app;
    const Controller* controller = TestApp::open({app.song(u"1.mp3"_s)});
    // These four letters are fixed: the T of Cut, the C of Copy, the P of Paste and the L of Load
    // Tags.
    EXPECT_EQ(letterOf(itemOf(controller, u"Cut"_s)) + letterOf(itemOf(controller, u"Copy"_s)) +
                  letterOf(itemOf(controller, u"Paste"_s)) + letterOf(itemOf(controller, u"Load Tags"_s)),
              u"TCPL"_s);
    for (const QAction* top : controller->window()->menuBar()->actions()) {
        QString letters;
        for (const QAction* item : top->menu()->actions()) {
            // The size is tested first because every string contains the empty one, so items
            // without a letter would fail.
            EXPECT_FALSE(letterOf(item).size() == 1 && letters.contains(letterOf(item)))
                << item->text().toStdString();
            letters += letterOf(item);
        }
        // Letters are collected in capitals, so the character is raised before it is compared.
        const auto isFree = [&](QChar character) {
            return character.isLetter() && !letters.contains(character.toUpper());
        };
        // Needs a loop of its own, since all letters of the menu must be known first. An item may
        // go without one only if each letter of its title is taken: Cut may if C, U and T are.
        for (const QAction* item : top->menu()->actions())
            EXPECT_TRUE(!letterOf(item).isEmpty() || std::ranges::none_of(item->text(), isFree))
                << item->text().toStdString();
    }
    EXPECT_FALSE(letterOf(itemOf(controller, u"UPPER CASE"_s)).isEmpty());
}

// Fingers know them: a command that is added takes none away.
TEST(Menus, TheLettersOfLargeMenusStandInTheirRows) {
    const TestApp app;
    const Controller* controller = TestApp::open({app.song(u"1.mp3"_s)});
    // Commands of groups outside this list may get their letter from the program. For those
    // listed, the title in the table has to decide.
    constexpr MenuGroup groups[] = {MenuGroup::New,      MenuGroup::Open,     MenuGroup::Save,
                                    MenuGroup::Revert,   MenuGroup::EditCell, MenuGroup::LoadTags,
                                    MenuGroup::Select,   MenuGroup::Find,     MenuGroup::Texts,
                                    MenuGroup::Settings, MenuGroup::Files,    MenuGroup::Close};
    const auto check = [&](const auto& commands) {
        for (const auto& command : commands) {
            const QString title = QString::fromUtf8(command.title);
            const bool isKnown = std::ranges::find(groups, command.group) != std::end(groups);
            // Passes if the group is not listed, if the title marks its letter with &, or if the
            // item in the menu has no letter. What fails is a letter that was chosen at run time,
            // as it could change when commands are added.
            EXPECT_TRUE(!isKnown || title.contains(u'&') || letterOf(itemOf(controller, title)).isEmpty())
                << command.title;
        }
    };
    check(commands());
    check(windowCommands());
    // A row may have no title. One that has a title must mark its letter.
    for (const MenuRow& row : mainMenuTable)
        EXPECT_TRUE(!row.title || QLatin1String(row.title).contains(u'&')) << row.title;
}

TEST(Menus, EscapeGivesTheKeyboardBackAtOnce) {
    const TestApp app;
    const Controller* controller = TestApp::open({app.song(u"1.mp3"_s)});
    // Noted before the menu opens, to be compared at the end.
    const QWidget* const focus = QApplication::focusWidget();
    QMenuBar* const bar = controller->window()->menuBar();
    bar->setActiveAction(bar->actions().first());
    ASSERT_TRUE(waitUntil([] { return QApplication::activePopupWidget() != nullptr; }));
    // A single key press has to close the menu, leave the bar and return the focus. The checks
    // follow without a wait, so a delayed return would fail.
    QTest::keyClick(QApplication::activePopupWidget(), Qt::Key_Escape);
    EXPECT_FALSE(QApplication::activePopupWidget());
    EXPECT_FALSE(bar->activeAction());
    EXPECT_EQ(QApplication::focusWidget(), focus);
}

TEST(Menus, ARightClickOnTheMenuBarCannotHideTheToolbar) {
    const TestApp app;
    QMenuBar* menuBar = Controller::createController()->window()->menuBar();
    const QPoint place = menuBar->rect().center();
    QContextMenuEvent click(QContextMenuEvent::Mouse, place, menuBar->mapToGlobal(place));
    // A context menu event that the bar does not handle goes on to the main window, where Qt by
    // default offers a menu to hide toolbars.
    QApplication::sendEvent(menuBar, &click);
    EXPECT_FALSE(QApplication::activePopupWidget());
}

TEST(Toolbar, FollowsItsOwnTableAndRestsUnderAQuestion) {
    const TestApp app;
    Controller* filled = TestApp::open({app.song(u"1.mp3"_s)});
    const Controller* empty = Controller::createController(); // has the keyboard
    const auto isPossible = [](const Controller* controller, const QString& label) {
        // Menu and toolbar items can share a text. The icon tells them apart, so only an item that
        // has one is taken.
        for (const QAction* item : controller->window()->findChildren<QAction*>())
            if (item->text() == label && !item->icon().isNull()) return item->isEnabled();
        ADD_FAILURE() << label.toStdString();
        return false;
    };
    EXPECT_FALSE(isPossible(empty, u"Save"_s)) << "a question may come before anything else";
    // The filled window does not have the keyboard, yet its own table decides whether Save can be
    // used.
    EXPECT_TRUE(waitUntil([&] { return isPossible(filled, u"Save"_s); }));
    EXPECT_TRUE(isPossible(empty, u"Open"_s));

    filled->closeWindowWithPrompt();
    // Empties the table under the open question. The toolbar must stay as it was, so Save is still
    // enabled after the wait, and it catches up once the question is answered.
    filled->tableView()->recordController()->clearAllContent();
    QTest::qWait(60);
    EXPECT_TRUE(isPossible(filled, u"Save"_s));
    TestApp::answer(u"No"_s);
    EXPECT_TRUE(waitUntil([&] { return !isPossible(filled, u"Save"_s); }));
}

TEST(Toolbar, ItemsAreTakenOutAndInAgain) {
    const TestApp app;
    Controller* controller = Controller::createController();
    // A second window, since choose() works on the first and shown() reads the last: a choice made
    // in one has to reach the other.
    Controller::createController();
    const auto choose = [&](const QString& title) {
        auto* toolbar = controller->window()->findChild<VQTagLibTableWindowToolbar*>();
        QContextMenuEvent click(QContextMenuEvent::Mouse, QPoint(1, 1), toolbar->mapToGlobal(QPoint(1, 1)));
        QApplication::sendEvent(toolbar, &click);
        // The menu must already be open when sendEvent() returns.
        auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
        QAction* item = itemWithTitle(title, menu);
        // Leaves only this function on failure, and the test itself goes on.
        ASSERT_TRUE(item) << title.toStdString();
        item->trigger();
        menu->close();
    };
    const auto shown = [] {
        QStringList parts;
        const auto* toolbar =
            Controller::controllers().last()->window()->findChild<VQTagLibTableWindowToolbar*>();
        // Hidden items are skipped. An item of several parts gives their titles joined by a plus
        // sign, as in Open+Move+Remove, and a separator gives a dash.
        for (const QAction* item : toolbar->actions())
            if (item->isVisible()) parts += item->isSeparator() ? u"-"_s : VQNSToolbarItemTitle(item, u"+"_s);
        return parts.join(u' ');
    };
    const QString all = shown();
    // Only the beginning is fixed here. The whole text is kept for the comparison at the end.
    EXPECT_TRUE(all.startsWith(u"Open+Move+Remove - Save+Reload - "_s)) << all.toStdString();
    choose(u"Open, Move, Remove"_s);
    EXPECT_TRUE(shown().startsWith(u"Save+Reload - "_s)) << "in all windows";
    // The same choice works as a switch: the second time it puts the items back in their old
    // place.
    choose(u"Open, Move, Remove"_s);
    EXPECT_EQ(shown(), all);
}

TEST(Toolbar, TheWayToWhatDoesNotFitCanBeSeenInADarkTheme) {
    // Stands before the application so that the theme holds when the window is made, and is taken
    // back only after the application is gone.
    const Theme dark(true);
    const TestApp app;
    const Controller* controller = Controller::createController();
    // Too narrow for the items, so Qt shows its extension button, which is found by the name that
    // Qt gives it.
    controller->window()->window()->resize(200, 300);
    runPendingEvents();
    auto* more = controller->window()->findChild<QToolButton*>(u"qt_toolbar_ext_button"_s);
    ASSERT_TRUE(more && more->isVisible());
    const QImage picture = more->grab().toImage();
    // Looks for the brightest grey value from 0 to 255 in the picture of the button. An arrow
    // drawn dark on dark would leave it low, while a light one has to pass 150.
    int lightest = 0;
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x) lightest = std::max(lightest, qGray(picture.pixel(x, y)));
    EXPECT_GT(lightest, 150);
}
