/*
 * Sends drag, key and mouse events to the area that an empty window shows for dropping files, and
 * checks when it accepts, hides and returns. The fixture makes one window and finds the area in
 * it. The area depends on the table and on open sheets, so the tests fill the table, empty it or
 * leave a panel open.
 */
#include <gtest/gtest.h>

#include <QDropEvent>
#include <QMimeData>
#include <QTest>
#include <QUrl>

#include "TestApp.h"
#include "app/VQTagLibTableWindowDropZoneView.h"
#include "commands/Rows.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class DropZoneTest : public testing::Test {
  protected:
    DropZoneTest() {
        runPendingEvents();
        zone = controller->window()->findChild<VQTagLibTableWindowDropZoneView*>();
    }

    // Both events start as ignored, so only the zone can accept them. As in a real drag, the drop
    // follows only if entering was accepted. Otherwise it stays ignored and the result is false.
    bool drop(const QString& path) {
        QMimeData data;
        data.setUrls({QUrl::fromLocalFile(path)});
        QDragEnterEvent enter({50, 50}, Qt::CopyAction, &data, Qt::LeftButton, {});
        enter.ignore();
        QApplication::sendEvent(zone, &enter);
        QDropEvent drop({50, 50}, Qt::CopyAction, &data, Qt::LeftButton, {});
        drop.ignore();
        if (enter.isAccepted()) QApplication::sendEvent(zone, &drop);
        return drop.isAccepted();
    }

    TestApp app;
    Controller* controller = Controller::createController();
    VQTagLibTableWindowDropZoneView* zone;
};

TEST_F(DropZoneTest, OpensDroppedFoldersAndGoesAway) {
    app.song(u"Album/1.mp3"_s);
    // A text file alone is refused, while the folder with a song in it is taken.
    EXPECT_FALSE(drop(app.folder.write(u"notes.txt"_s, "text")));
    EXPECT_TRUE(drop(app.folder.path(u"Album"_s)));
    EXPECT_TRUE(waitUntil([&] { return !controller->isEmpty() && !zone->isVisible(); }));

    // Removing the last records brings the zone back without a wait.
    removeRecords(controller->tableView()->table(),
                  controller->tableView()->recordController()->unarrangedObjects());
    EXPECT_TRUE(zone->isVisible());
}

TEST_F(DropZoneTest, TheKeyboardReachesItsButton) {
    auto* table = controller->tableView()->tableView();
    QTest::keyClick(table, Qt::Key_Tab);
    auto* button = qobject_cast<QPushButton*>(controller->window()->focusWidget());
    ASSERT_TRUE(button && zone->isAncestorOf(button));
    QTest::keyClick(button, Qt::Key_Space);
    EXPECT_TRUE(SheetRegistry::sheetOf(controller->window()));
    SheetRegistry::endAll(controller->window());
    // The focus is on a button inside the zone, so hiding the zone has to hand the keyboard back
    // to the table.
    zone->setHidden(true, false);
    EXPECT_EQ(controller->window()->focusWidget(), table);
}

TEST_F(DropZoneTest, RefusesWhileSomethingIsAsked) {
    app.song(u"Album/1.mp3"_s);
    QTest::mouseClick(zone, Qt::MiddleButton); // opens the panel
    ASSERT_TRUE(SheetRegistry::sheetOf(controller->window()));
    // The first test has such a folder accepted, so it is the open panel that makes the
    // difference.
    EXPECT_FALSE(drop(app.folder.path(u"Album"_s)));
    SheetRegistry::endAll(controller->window());
}

TEST_F(DropZoneTest, TheLatestWishWins) {
    // Each call comes before the change of the last one has run its course, and the last one,
    // hidden, has to win.
    for (const bool hidden : {true, false, true}) zone->setHidden(hidden, true);
    EXPECT_TRUE(waitUntil([&] { return !zone->isVisible(); }));
    zone->setHidden(false, true);
    zone->setHidden(true, false);
    // Leaves time for the showing that was begun and overruled: if it still ran, it would bring
    // the zone back.
    QTest::qWait(150);
    EXPECT_FALSE(zone->isVisible());
}
