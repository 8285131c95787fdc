/*
 * Gives, drops, chooses, deletes and exports artwork in a table of five songs. The fixture sends
 * drag events to the table, fills in file panels and sums up in a short string which songs have an
 * unsaved picture. Most results arrive later, so tests wait for that string to change and then
 * compare pictures or reports. Pictures given with give() are saved first and count as unmodified,
 * which is what later edits are measured against.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QDragMoveEvent>
#include <QMimeData>
#include <QTest>

#include "cells/VQTagLibTableCellViewArtworkImageView.h"
#include "commands/Artwork.h"
#include "support/TestTable.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Packed, so that tests can write its bytes to a file and compare them afterwards.
Picture picture(Qt::GlobalColor color, int width = 600, int height = 640) {
    QImage image(width, height, QImage::Format_RGB32);
    image.fill(color);
    return Picture(image).packed();
}

class ArtworkCells : public testing::Test {
  protected:
    void give(int row, const Picture& picture) const {
        test.record(row)->setValueForKey(QVariant::fromValue(picture), u"image"_s);
        ASSERT_TRUE(saveRecord(test.record(row)));
    }
    void select(int firstRow, int lastRow) const {
        setupSelectionSafe(*test.table, firstRow, lastRow, image, image, firstRow, image);
        runPendingEvents();
    }
    Picture of(int row) const { return test.record(row)->song().picture(); }
    // "-x---" means that only row 1 differs from what was saved.
    std::string edited() const { // a letter for each song
        std::string marks;
        for (int row = 0; row < 5; ++row) marks += test.record(row)->isModified(u"image"_s) ? 'x' : '-';
        return marks;
    }

    // As the desktop sends it. Answers whether the drop would be taken.
    bool drag(int row, const QMimeData& data, const char* column = "image") const {
        const QPoint place = placeOf(row, column);
        QDragEnterEvent enter(place, Qt::CopyAction, &data, Qt::LeftButton, {});
        QDragMoveEvent move(place, Qt::CopyAction, &data, Qt::LeftButton, {});
        // The desktop sends both events, and refusing either one refuses the drop.
        for (QDropEvent* event : {static_cast<QDropEvent*>(&enter), static_cast<QDropEvent*>(&move)})
            QCoreApplication::sendEvent(test.table, event);
        return enter.isAccepted() && move.isAccepted();
    }
    void drop(int row, const QMimeData& data) const {
        QDropEvent event(placeOf(row, "image"), Qt::CopyAction, &data, Qt::LeftButton, {});
        QCoreApplication::sendEvent(test.table, &event);
    }
    // The events go to the table itself, so the centre of the cell is converted from the
    // coordinates of the viewport.
    QPoint placeOf(int row, const char* column) const {
        return test.view()->viewport()->mapTo(test.table, test.centre(row, test.column(column)));
    }
    // Answers the file panel that is open on the window; the name is taken relative to the test
    // folder.
    void choose(const QString& name) const {
        QDialog* panel = SheetRegistry::sheetOf(test.window);
        ASSERT_TRUE(panel);
        panel->findChild<QLineEdit*>(u"fileNameEdit"_s)->setText(test.folder.path(name));
        panel->accept();
    }
    // Refills the one data member and returns its address, so a later drop(row, data) carries the
    // files named last. The caller must not delete it.
    QMimeData* files(const QStringList& names) {
        QList<QUrl> urls;
        for (const QString& name : names) urls.append(QUrl::fromLocalFile(test.folder.path(name)));
        data.setUrls(urls);
        return &data;
    }

    TestTable test{5};
    // Needs the table, so it has to be declared after it.
    const int image = test.column("image");
    QMimeData data;
};

} // namespace

TEST_F(ArtworkCells, WhatIsTypedOpensNoPanel) {
    select(1, 1);
    // Return comes last, as the panel it opens stays open.
    for (const Qt::Key key : {Qt::Key_X, Qt::Key_Space, Qt::Key_Return}) {
        QTest::keyClick(test.view(), key);
        EXPECT_EQ(SheetRegistry::sheetOf(test.window) != nullptr, key == Qt::Key_Return) << key;
    }
}

TEST_F(ArtworkCells, APictureIsDroppedOnTheSelectedCells) {
    const Picture cover = picture(Qt::red);
    test.folder.write(u"cover.jpg"_s, cover.file());
    select(1, 1);
    EXPECT_TRUE(drag(1, *files({u"cover.jpg"_s})));
    EXPECT_FALSE(drag(1, data, "title"));
    drop(1, data);
    ASSERT_TRUE(waitUntil([&] { return edited() == "-x---"; }));
    EXPECT_EQ(of(1), cover) << "the very file";
    EXPECT_EQ(test.reports.last(), told(aboutArtwork({600, 640})));

    // Row 0 lies outside the selection of three cells and is refused, while row 2 lies inside and
    // stands for all of them. Row 1 already has this picture, so the report counts two updated
    // cells.
    select(1, 3);
    EXPECT_FALSE(drag(0, data)) << "which one would be meant?";
    EXPECT_TRUE(drag(2, data));
    drop(2, data);
    EXPECT_TRUE(waitUntil([&] { return edited() == "-xxx-"; }));
    EXPECT_EQ(test.reports.last(), told(aboutUpdatedCells(2)));
}

TEST_F(ArtworkCells, WhatHoldsNoPictureChangesNothing) {
    give(0, picture(Qt::red));
    test.folder.write(u"broken.jpg"_s, "no picture");
    select(0, 0);
    // One file is no picture and the other is a song without artwork. Both drags are accepted, and
    // only the drop finds out that there is nothing to take.
    for (const char* name : {"broken.jpg", "song0004.mp3"}) {
        // Emptied so that the wait below sees the report of this round and not the one before.
        test.reports.clear();
        EXPECT_TRUE(drag(0, *files({QString::fromLatin1(name)})));
        drop(0, data);
        EXPECT_TRUE(waitUntil([&] { return !test.reports.isEmpty(); })) << name;
        EXPECT_EQ(test.reports, QStringList{told(aboutMissingArtwork())});
        Alerts::answer(u"OK"_s);
    }
    EXPECT_EQ(edited(), "-----");
    // These are to be opened.
    drag(0, *files({u"song0003.mp3"_s, u"song0004.mp3"_s}));
    EXPECT_FALSE(test.view()->stateOfCell(0, image).isDropTarget);
}

// Rows 0 to 3 hold red, blue, red and nothing, all of it saved. The popover shows the picture of
// row 0, and what it does depends on how many cells are selected and how it is closed.
TEST_F(ArtworkCells, ThePopoverActsOnTheSelectedCells) {
    const Picture red = picture(Qt::red), blue = picture(Qt::blue);
    give(0, red);
    give(1, blue);
    give(2, red);
    select(0, 0);
    test.key(Qt::Key_Return);
    ASSERT_TRUE(test.contentOfBubble<VQTagLibTableCellViewArtworkImageView>());
    test.pressInBubble(u"Done"_s);
    EXPECT_EQ(edited(), "-----") << "only looked at";
    EXPECT_FALSE(test.view()->editingInProgress());

    select(0, 3);
    test.key(Qt::Key_Return);
    test.click(4, test.column("title"));
    // Gives work in the background time to finish, so that an unwanted change would show.
    waitForWorkers();
    runPendingEvents();
    EXPECT_EQ(edited(), "-----") << "nothing was chosen";

    // Done with several cells selected spreads the red of row 0: rows 1 and 3 change, row 2 is red
    // already.
    select(0, 3);
    test.key(Qt::Key_Return);
    test.pressInBubble(u"Done"_s);
    ASSERT_TRUE(waitUntil([&] { return edited() == "-x-x-"; })) << edited() << ", the third has it already";
    EXPECT_EQ(of(3), red);

    test.key(Qt::Key_Return);
    test.pressInBubble(u"Delete"_s);
    // Compared with the saved state, rows 0 to 2 have lost a picture, while row 3 is back to
    // having none and counts as unmodified. The report still says four, since all four were red
    // before.
    EXPECT_EQ(edited(), "xxx--") << "the last had none before";
    EXPECT_EQ(test.reports.last(), told(aboutUpdatedCells(4)));
}

TEST_F(ArtworkCells, AnotherPictureIsChosenForTheCellsOfThatTime) {
    give(0, picture(Qt::red));
    test.folder.write(u"new.png"_s, VQNSImageRepresentation(picture(Qt::green, 30, 20).image(), BitmapPNG));
    select(0, 1);
    test.key(Qt::Key_Return);
    QTest::mouseDClick(test.contentOfBubble<VQTagLibTableCellViewArtworkImageView>(), Qt::LeftButton);
    runPendingEvents();
    // The selection moves while the panel is open. The picture must go to rows 0 and 1, for which
    // the panel was opened, and not to row 3.
    select(3, 3);
    choose(u"new.png"_s);
    ASSERT_TRUE(waitUntil([&] { return edited() == "xx---"; }));
    EXPECT_EQ(of(1).mimeType(), "image/png");

    test.key(Qt::Key_Return); // a song without artwork gets some at once
    choose(u"new.png"_s);
    EXPECT_TRUE(waitUntil([&] { return edited() == "xx-x-"; }));
}

TEST_F(ArtworkCells, ArtworkIsExportedBesideWhatIsThere) {
    const Picture cover = picture(Qt::red);
    give(0, cover);
    // The second export finds the first file in place and has to choose a new name rather than
    // replace it.
    for (const QString& name : {u"artwork.jpg"_s, u"artwork (copy 2).jpg"_s}) {
        test.runContextMenuItem(0, "image", u"Export Artwork..."_s);
        choose({});
        ASSERT_TRUE(waitUntil([&] { return Alerts::alert() != nullptr; }));
        EXPECT_EQ(test.folder.read(name), cover.file()) << name.toStdString();
        Alerts::answer(u"OK"_s);
    }
}

// The picture is much wider than high, so free space is left above it: red at y = 10 would mean
// that it was stretched to fill the view.
TEST(ArtworkImageView, KeepsTheShapeOfAPicture) {
    VQTagLibTableCellViewArtworkImageView view({400, 75});
    QImage image(400, 75, QImage::Format_RGB32);
    image.fill(Qt::red);
    view.setImage(image);
    const QImage shown = view.grab().toImage();
    EXPECT_EQ(shown.pixelColor(200, shown.height() / 2), QColor(Qt::red));
    EXPECT_NE(shown.pixelColor(200, 10), QColor(Qt::red));
}
