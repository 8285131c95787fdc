/*
 * Tests how pages share a window frame as tabs, and how dialogs are attached to pages as sheets.
 * Pages are opened through the helpers below, which run the pending events so that showing,
 * activating and deferred deletion are done before anything is checked. Windows and sheets are
 * registered for the whole program, so a test has to close what it opened, or the next one would
 * find it in ordered() or anyOpen().
 */
#include "windows/WindowFrame.h"

#include <gmock/gmock.h>
#include <xcb/xcb.h>

#include <QAbstractEventDispatcher>
#include <QCloseEvent>
#include <QPointer>
#include <QWindow>

#include "platform/NotificationCentre.h"
#include "support/EventLoop.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

namespace {

// A window that can put off its closing.
class Page : public QMainWindow {
  public:
    explicit Page(const char* title) {
        // Closing deletes the page, which turns the QPointer of a test to null.
        setAttribute(Qt::WA_DeleteOnClose);
        setWindowTitle(QString::fromLatin1(title));
    }
    bool mayClose = true;
    int questions = 0;

  protected:
    void closeEvent(QCloseEvent* event) override {
        // Counted even when the page refuses, so a test can tell how often it was asked.
        ++questions;
        event->setAccepted(mayClose);
    }
};

// Returns a guarded pointer, since a test may look at the page after it was closed and deleted.
QPointer<Page> openWindow(const char* title) {
    auto* page = new Page(title);
    WindowFrame::open(page);
    WindowFrame::activate(page);
    runPendingEvents();
    return page;
}

QPointer<Page> openTab(Page* host, const char* title) {
    auto* page = new Page(title);
    EXPECT_TRUE(WindowFrame::addTab(host, page));
    runPendingEvents();
    return page;
}

// Closes all pages, also those a test had told to refuse. It walks over its own copy of the list,
// because closing takes windows out of the original. The cast requires that a test opens nothing
// but Page objects.
void closeAll() {
    const auto windows = WindowFrame::ordered();
    for (QMainWindow* window : windows) {
        static_cast<Page*>(window)->mayClose = true;
        window->close();
    }
    runPendingEvents();
}

} // namespace

TEST(WindowFrame, ALoneWindowHasNoTabsUntilItsBarIsShown) {
    const auto page = openWindow("a");
    EXPECT_TRUE(WindowFrame::tabs(page).isEmpty());
    // A lone page is in no group, not even with itself.
    EXPECT_FALSE(WindowFrame::sameGroup(page, page));
    WindowFrame::showTabBar(page);
    EXPECT_THAT(WindowFrame::tabs(page), ElementsAre(page.data()));
    WindowFrame::showTabBar(page, false);
    EXPECT_TRUE(WindowFrame::tabs(page).isEmpty());
    closeAll();
    EXPECT_TRUE(WindowFrame::ordered().isEmpty());
}

TEST(WindowFrame, TabsShareAFrameAndItsTitle) {
    const auto first = openWindow("first"), other = openWindow("other");
    const auto second = openTab(first, "R&B[*]");
    EXPECT_THAT(WindowFrame::tabs(first), ElementsAre(first.data(), second.data()));
    EXPECT_TRUE(WindowFrame::sameGroup(first, second));
    EXPECT_FALSE(WindowFrame::sameGroup(first, other));
    EXPECT_TRUE(second->isVisible());
    EXPECT_FALSE(first->isVisible());
    EXPECT_EQ(WindowFrame::of(first)->windowTitle(), u"R&B[*]"_s);
    // The tab bar would take a single ampersand as the mark of a keyboard letter, so it is
    // doubled. The placeholder [*] is left out, while the frame above keeps the title as it was
    // set.
    EXPECT_EQ(WindowFrame::of(first)->tabBar()->tabText(1), u"R&&B"_s);

    WindowFrame::activate(first);
    runPendingEvents();
    EXPECT_TRUE(first->isVisible());
    EXPECT_EQ(WindowFrame::main(), first);
    // The pages of the front frame come first and stay together, followed by those of the frame
    // behind it.
    EXPECT_THAT(WindowFrame::ordered(), ElementsAre(first.data(), second.data(), other.data()));

    EXPECT_TRUE(WindowFrame::addTab(other, second)); // moves it
    EXPECT_TRUE(WindowFrame::sameGroup(second, other));
    // With second gone, first is alone again and has no tabs.
    EXPECT_TRUE(WindowFrame::tabs(first).isEmpty());
    closeAll();
}

TEST(WindowFrame, UnsavedChangesAreMarkedInEachTab) {
    const auto first = openWindow("first"), second = openTab(first, "");
    const QString folder = u"Live [*] & more"_s;
    // Qt reads [*] in a window title as the place for the mark of unsaved changes. A folder may
    // really be called that, so titleOf has to protect it: the tab then shows the name's own [*]
    // and puts the star at the end, and plainTitle gives the name back unchanged.
    first->setWindowTitle(WindowFrame::titleOf(folder));
    first->setWindowModified(true);
    const QTabBar* tabs = WindowFrame::of(first)->tabBar();
    EXPECT_EQ(tabs->tabText(0), u"Live [*] && more*"_s);
    EXPECT_EQ(WindowFrame::plainTitle(first), folder);
    first->setWindowModified(false);
    EXPECT_EQ(tabs->tabText(0), u"Live [*] && more"_s);
    first->setWindowTitle(WindowFrame::titleOf(u"[*]"_s));
    EXPECT_EQ(WindowFrame::plainTitle(first), u"[*]"_s);
    closeAll();
}

TEST(WindowFrame, EachPageAnswersForItself) {
    const auto first = openWindow("first");
    const auto second = openTab(first, "second"), third = openTab(first, "third");
    const QPointer<WindowFrame> frame = WindowFrame::of(first);
    second->mayClose = false;

    // Closing the frame asks every page. Those that agree go at once, and the one that refuses
    // keeps the frame open for itself.
    frame->close();
    runPendingEvents();
    EXPECT_FALSE(first);
    EXPECT_FALSE(third);
    ASSERT_TRUE(second);
    EXPECT_EQ(second->questions, 1);
    EXPECT_TRUE(frame->isVisible());

    second->mayClose = true; // its question was answered later
    second->close();
    runPendingEvents();
    EXPECT_FALSE(second);
    // The frame goes with its last page.
    EXPECT_FALSE(frame);
}

TEST(SheetRegistry, ASheetEndsOnceAndCountsForItsWholeGroup) {
    const auto first = openWindow("first");
    const auto second = openTab(first, "second");
    auto* dialog = new QDialog;
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    std::vector<int> ends;
    SheetRegistry::attach(second, dialog, [&](int code) { ends.push_back(code); });
    EXPECT_EQ(SheetRegistry::sheetOf(second), dialog);
    EXPECT_FALSE(SheetRegistry::sheetOf(first));
    // The sheet belongs to second alone, but the question about the group can be put to either of
    // its tabs.
    EXPECT_TRUE(SheetRegistry::groupHasSheet(first));

    SheetRegistry::end(dialog, 6);
    runPendingEvents();
    EXPECT_THAT(ends, ElementsAre(6));
    EXPECT_FALSE(SheetRegistry::groupHasSheet(first));
    closeAll();
}

TEST(SheetRegistry, ADialogCanBeShownAgainAndTellsWhenItComesAndGoes) {
    const auto page = openWindow("page");
    int begins = 0, closes = 0;
    QObject owner;
    NotificationCentre::add(&owner, SheetRegistry::willBeginNotification, page,
                            [&](const auto&) { ++begins; });
    // No sender is named, so this also counts dialogs that end, not just pages.
    NotificationCentre::add(&owner, WindowFrame::willCloseNotification, nullptr,
                            [&](const auto&) { ++closes; });

    // Not deleted on close, because it is attached a second time below.
    auto* dialog = new QDialog;
    std::vector<int> ends;
    // Attaches the same dialog again from within its own end. The old entry must be gone by then,
    // or the second code would reach the first function or none.
    SheetRegistry::attach(page, dialog, [&](int first) {
        ends.push_back(first);
        SheetRegistry::attach(page, dialog, [&](int second) { ends.push_back(second); });
    });
    SheetRegistry::end(dialog, 1);
    EXPECT_THAT(ends, ElementsAre(1));
    EXPECT_EQ(SheetRegistry::sheetOf(page), dialog);
    SheetRegistry::end(dialog, 2);
    EXPECT_THAT(ends, ElementsAre(1, 2));
    EXPECT_EQ(begins, 2);
    EXPECT_EQ(closes, 2);
    page->close();
    // Two closes came from the dialog, the third comes from the page itself.
    EXPECT_EQ(closes, 3);
    runPendingEvents();
}

TEST(SheetRegistry, AClosingWindowEndsItsSheets) {
    const auto page = openWindow("page");
    std::vector<int> ends;
    for (int count = 0; count < 2; ++count) {
        auto* dialog = new QDialog;
        SheetRegistry::attach(page, dialog, [&](int code) { ends.push_back(code); });
    }
    // Only the first dialog is showing, the other still waits. Both are told -1, so nobody is left
    // waiting for an answer.
    page->close();
    runPendingEvents();
    EXPECT_THAT(ends, ElementsAre(-1, -1));
    EXPECT_FALSE(SheetRegistry::anyOpen());
}

// Two at once would keep the keys from each other.
TEST(SheetRegistry, ASecondSheetWaitsForTheFirst) {
    const auto page = openWindow("page");
    auto *first = new QDialog, *second = new QDialog, *third = new QDialog;
    std::vector<int> ends;
    for (QDialog* dialog : {first, second, third})
        SheetRegistry::attach(page, dialog, [&](int code) { ends.push_back(code); });
    EXPECT_TRUE(first->isVisible());
    EXPECT_FALSE(second->isVisible());
    // A waiting sheet can end too. Its function runs with code 2 although it was never shown,
    // which is why 2 comes first in the list below.
    SheetRegistry::end(second, 2); // nobody wants to know any more
    EXPECT_EQ(SheetRegistry::sheetOf(page), first);
    SheetRegistry::end(first, 1);
    // The ended second one is passed over, and the next in line appears.
    EXPECT_TRUE(third->isVisible());
    EXPECT_FALSE(second->isVisible());
    SheetRegistry::end(third, 3);
    EXPECT_THAT(ends, ElementsAre(2, 1, 3));
    closeAll();
}

// Alone it could be minimized, and would go on blocking them all.
TEST(SheetRegistry, WhatBlocksAllWindowsLiesAboveTheOneInFront) {
    const auto first = openWindow("first"), second = openWindow("second");
    WindowFrame::activate(first);
    QDialog dialog;
    SheetRegistry::attach(nullptr, &dialog);
    EXPECT_EQ(dialog.windowModality(), Qt::ApplicationModal);
    // The page lies inside a frame, so the dialog must be tied to the window of the frame. That is
    // first's, which was activated last.
    EXPECT_EQ(dialog.windowHandle()->transientParent(), first->window()->windowHandle());
    closeAll();
    EXPECT_TRUE(dialog.isVisible()) << "it asks until it is answered";
}

// Some desktops let it be minimized alone, and Qt keeps all clicks from what it blocks.
TEST(SheetRegistry, AClickOnWhatAQuestionBlocksBringsItBack) {
    const auto first = openWindow("first"), second = openWindow("second");
    const auto click = [](const QWidget* page) {
        // The event made below holds no position, so the cursor has to be on the page beforehand.
        QCursor::setPos(page->mapToGlobal(page->rect().center()));
        xcb_ge_generic_event_t event{};
        event.response_type = XCB_GE_GENERIC;
        event.event_type = 4;
        // Handed directly to the native filters, because Qt delivers no mouse event to a blocked
        // widget.
        QAbstractEventDispatcher::instance()->filterNativeEvent("xcb_generic_event_t", &event, nullptr);
        runPendingEvents();
    };
    // The frames stand 100 apart and the dialog goes below both, so each click falls on one window
    // only.
    first->window()->setGeometry(0, 0, 300, 200);
    second->window()->setGeometry(400, 0, 300, 200);
    // Without a page the dialog blocks all windows, and a click on second already brings it back.
    // Attached to first, it stays minimized until first is clicked.
    for (Page* asked : {static_cast<Page*>(nullptr), first.data()}) {
        QDialog dialog;
        SheetRegistry::attach(asked, &dialog);
        dialog.move(100, 400);
        dialog.showMinimized();
        runPendingEvents();
        click(second);
        EXPECT_EQ(dialog.isMinimized(), asked == first) << "it may wait while others are worked on";
        click(first);
        EXPECT_TRUE(dialog.isVisible() && !dialog.isMinimized());
    }
    closeAll();
}

TEST(SheetRegistry, ASheetStaysAtItsPlaceOnAMovingWindow) {
    const auto page = openWindow("page");
    auto* dialog = new QDialog;
    SheetRegistry::attach(page, dialog);
    // The dialog must have reached its first place before that is noted.
    runPendingEvents();
    const QPoint before = dialog->pos();
    // Moves the frame, since the page has no place of its own on the screen.
    page->window()->move(page->window()->pos() + QPoint(40, 30));
    runPendingEvents();
    EXPECT_EQ(dialog->pos() - before, QPoint(40, 30));
    closeAll();
}
