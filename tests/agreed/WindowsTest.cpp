/*
 * Opens real windows and checks how they are listed, grouped in tabs, brought forward by a sheet
 * and kept in front. The fixture opens each window, links it to a controller and waits for it to
 * become the key window, so the order of the open calls sets the order from back to front. Listing
 * goes by the class of the window and of its controller, with flags that narrow the result.
 * Closing and deleting the windows is left to the end of the fixture.
 */
#include "agreed/Windows.h"

#include <gtest/gtest.h>

#include <QDialog>

#include "support/EventLoop.h"
#include "windows/Responder.h"
#include "windows/SheetRegistry.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// Q_OBJECT gives the class a meta object of its own; without it, the one of QMainWindow would be
// used and plain windows would match too.
class TableWindow : public QMainWindow {
    Q_OBJECT
};
class TableController : public QObject {
    Q_OBJECT
};

class WindowsTest : public testing::Test {
  protected:
    ~WindowsTest() override {
        // The windows delete themselves on closing, which needs a turn of the event loop. That has
        // to happen in this body, while the controller they are linked to still exists.
        for (QMainWindow* window : WindowFrame::ordered()) window->close();
        runPendingEvents();
    }

    template <typename Window = TableWindow>
    Window* open(const QString& title) {
        auto* window = new Window;
        window->setAttribute(Qt::WA_DeleteOnClose);
        window->setWindowTitle(title);
        // The enumeration asks for a controller class as well, and this link is where it can find
        // one.
        Responder::setNext(window, &controller);
        WindowFrame::open(window);
        WindowFrame::activate(window);
        // Activation may take effect only later, and the next window must not be opened before it
        // has.
        waitUntil([&] { return WindowFrame::key() == window; });
        return window;
    }

    QString names(unsigned tests, const WindowList& excluded = {}) {
        QStringList titles;
        VQNSApplicationWindowEnumerate(&TableWindow::staticMetaObject, &TableController::staticMetaObject,
                                       excluded, tests,
                                       [&](QMainWindow* window) { titles += window->windowTitle(); });
        return titles.join(u' ');
    }

    TableController controller;
};

TEST_F(WindowsTest, AreListedFromTheTop) {
    TableWindow* a = open(u"A"_s);
    open(u"B"_s);
    TableWindow* c = open(u"C"_s);
    // It has the right controller but not the right class, so it is missing from the lists below.
    open<QMainWindow>(u"Preferences"_s);
    EXPECT_EQ(names(0), u"C B A"_s);
    WindowFrame::activate(a);
    ASSERT_TRUE(waitUntil([&] { return WindowFrame::key() == a; }));
    // Activating A moves it to the top, and the others keep their order.
    EXPECT_EQ(names(0), u"A C B"_s);
    EXPECT_EQ(names(0, {a}), u"C B"_s);
    EXPECT_EQ(names(WindowWithSheet), u""_s);
    EXPECT_FALSE(VQNSApplicationWindowActivateModals(&TableWindow::staticMetaObject, nullptr));

    SheetRegistry::attach(c, new QDialog);
    EXPECT_EQ(names(WindowWithSheet), u"C"_s);
    EXPECT_EQ(names(WindowWithoutSheetInTabs), u"A B"_s);
    WindowFrame::of(c)->showMinimized();
    EXPECT_EQ(names(WindowMinimized), u"C"_s);
    // C is the one window with a sheet, and activating it also brings it back from being
    // minimized.
    EXPECT_TRUE(VQNSApplicationWindowActivateModals(&TableWindow::staticMetaObject, nullptr));
    EXPECT_FALSE(WindowFrame::isMinimized(c));

    EXPECT_TRUE(VQNSWindowHasClass(a, &QMainWindow::staticMetaObject));
    EXPECT_FALSE(VQNSWindowHasClass(a, nullptr));
    // The last argument names a class to leave out, and it wins over the match.
    EXPECT_FALSE(VQNSWindowHasClass(a, &QMainWindow::staticMetaObject, &QMainWindow::staticMetaObject));
}

TEST_F(WindowsTest, ASheetBringsItsWindowForward) {
    TableWindow* a = open(u"A"_s);
    auto* tab = new TableWindow;
    tab->setAttribute(Qt::WA_DeleteOnClose);
    QMainWindow alone;
    EXPECT_FALSE(VQNSWindowTabAdd(&alone, tab)); // there is no frame for tabs
    EXPECT_TRUE(VQNSWindowTabAdd(a, tab));
    EXPECT_TRUE(VQNSWindowTabTestInSameGroup(a, tab));
    // B now covers the frame that holds both tabs, so the sheet has something to change.
    open(u"B"_s);

    const NotificationToken token = VQNSWindowObserveWillBeginSheet(a);
    EXPECT_NE(token, 0u);
    // A window is observed once at most; asking again gives 0, which is no token.
    EXPECT_EQ(VQNSWindowObserveWillBeginSheet(a), 0u);
    SheetRegistry::attach(a, new QDialog);
    EXPECT_EQ(WindowFrame::of(a)->currentWindow(), a);
    EXPECT_EQ(WindowFrame::ordered().first(), a);
    // A sheet on one tab counts for its whole group.
    EXPECT_TRUE(VQNSWindowTabHasAttachedSheet(tab));
    EXPECT_TRUE(VQNSWindowObserveWillBeginSheetRemove(token));
    EXPECT_FALSE(VQNSWindowObserveWillBeginSheetRemove(token));
}

TEST_F(WindowsTest, AnyWindowCanStayInFront) {
    TableWindow* a = open(u"A"_s);
    QDialog alert;
    EXPECT_FALSE(VQNSApplicationHasStayInFrontWindow());
    // One window lives in a frame and the other is a bare dialog; both must be accepted.
    for (QWidget* window : {static_cast<QWidget*>(a), static_cast<QWidget*>(&alert)}) {
        VQNSWindowSetStayInFront(window, true);
        EXPECT_TRUE(VQNSWindowIsStayInFront(window));
    }
    EXPECT_TRUE(VQNSApplicationHasStayInFrontWindow());
    // In Qt a change of window flags hides a widget until it is shown again, so this is checked
    // too.
    EXPECT_TRUE(WindowFrame::of(a)->isVisible());
    VQNSWindowSetStayInFront(a, false);
    EXPECT_FALSE(VQNSWindowIsStayInFront(a));
}

#include "WindowsTest.moc"
