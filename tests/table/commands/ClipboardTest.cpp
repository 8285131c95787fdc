/*
 * Runs copy, cut and paste on a small table and checks the cells, the system clipboard and the
 * last report. All tests share the application's one clipboard, so each puts its own content there
 * before it pastes. Rows count from 0 but the titles from 1: row 2 begins as "Song 3".
 */
#include <gtest/gtest.h>

#include <QClipboard>
#include <QMimeData>

#include "support/TableAlone.h"

using namespace lorimel;

namespace {

QImage picture(Qt::GlobalColor color) {
    QImage image(8, 8, QImage::Format_RGB32);
    image.fill(color);
    return image;
}

QColor colourOf(const TableAlone& test, int row) {
    return test.record(row)->image().pixelColor(4, 4);
}

} // namespace

TEST(TableClipboard, CopyGivesOthersAGridAndPasteGrowsToIt) {
    TableAlone test(4);
    test.record(1)->setValueForKey(u"Bea"_s, u"artist"_s);
    test.select(0, 1, "title", "artist");
    test.run("copy");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), u"Song 1\t\nSong 2\tBea"_s);
    EXPECT_EQ(QGuiApplication::clipboard()->mimeData()->data(u"text/tab-separated-values"_s),
              "Song 1\t\nSong 2\tBea");

    // One cell is selected but the copied grid is two by two, so the paste takes rows 2 and 3 of
    // both columns. It reports three changes, not four, because the empty artist of row 0 lands in
    // a cell that is empty already.
    test.select(2, 2, "title");
    test.run("paste");
    EXPECT_EQ(test.text(3, "title") + test.text(3, "artist"), u"Song 2Bea"_s);
    EXPECT_EQ(test.selection().range(), (CellRange{test.placeOf("title"), 2, test.placeOf("artist"), 3}));
    EXPECT_EQ(test.reports.last(), told(aboutPaste(3, 0)));
}

TEST(TableClipboard, AnEmptyCellEmptiesOthers) {
    TableAlone test(3);
    test.select(0, 0, "artist");
    test.run("copy");
    // The one empty cell is repeated over both rows. If an empty text counted as nothing to paste,
    // both titles would stay.
    test.select(1, 2, "title");
    test.run("paste");
    EXPECT_EQ(test.texts("title").join(u'|'), u"Song 1||"_s);
}

// The text holds the first line of each value, and nothing of an artwork but a name.
TEST(TableClipboard, CutLosesNothing) {
    TableAlone test(5);
    const QString lines = u"One\tand a half\nTwo "_s;
    test.record(0)->setValueForKey(lines, u"comment"_s);
    test.record(0)->setValueForKey(picture(Qt::red), u"image"_s);
    test.record(1)->setValueForKey(picture(Qt::blue), u"image"_s);
    for (const int row : {0, 1}) {
        test.record(row)->setValueForKey(u"PNG"_s, u"imageFormat"_s);
        ASSERT_TRUE(saveRecord(test.record(row)));
    }
    // Gives row 4 something to lose: the second cut comment is empty, and pasting it must clear
    // this one.
    test.record(4)->setValueForKey(u"Stays?"_s, u"comment"_s);

    test.select(0, 1, "image", "image");
    test.run("cut");
    for (const int row : {0, 1}) ASSERT_TRUE(saveRecord(test.record(row))); // now no file has them
    test.select(3, 4, "image", "image");
    test.run("paste");
    EXPECT_FALSE(test.record(0)->hasImage() || test.record(1)->hasImage());
    EXPECT_EQ(colourOf(test, 3), QColor(Qt::red));
    EXPECT_EQ(colourOf(test, 4), QColor(Qt::blue));

    test.select(0, 1, "comment", "comment");
    // Only row 0 had a comment, so one of the two cut cells counts as cleared.
    test.run("cut");
    EXPECT_EQ(test.text(0, "comment"), QString());
    EXPECT_EQ(test.reports.last(), told(aboutClearedCells(1, 0)));
    test.select(3, 4, "comment", "comment");
    test.run("paste");
    EXPECT_EQ(test.text(3, "comment"), lines);
    EXPECT_EQ(test.text(4, "comment"), QString()) << "an empty cell at the end is a cell";
}

TEST(TableClipboard, PicturesOfOtherProgramsBecomeArtwork) {
    TableAlone test(3);
    QClipboard* clipboard = QGuiApplication::clipboard();
    const auto paste = [&](QMimeData* content, int firstRow, int lastRow, const char* column) {
        // The clipboard takes ownership of the content, so nothing here deletes it.
        clipboard->setMimeData(content);
        EXPECT_TRUE(test.isPossible("paste"));
        test.select(firstRow, lastRow, column, column);
        test.run("paste");
    };
    auto* fromBrowser = new QMimeData;
    fromBrowser->setData(u"image/png"_s, VQNSImageRepresentation(picture(Qt::red), BitmapPNG));
    fromBrowser->setText(u"https://example.org/cover.png"_s);
    paste(fromBrowser, 0, 1, "image");
    EXPECT_EQ(colourOf(test, 0), QColor(Qt::red));
    EXPECT_EQ(colourOf(test, 1), QColor(Qt::red));

    // The blank and the percent sign are encoded in a URL, so the file is found only if the path
    // is decoded again.
    const QString file = test.folder.path(u"Cover 100%.png"_s);
    ASSERT_TRUE(picture(Qt::green).save(file));
    auto* fromFileManager = new QMimeData;
    fromFileManager->setUrls({QUrl::fromLocalFile(file)});
    paste(fromFileManager, 1, 1, "image");
    EXPECT_EQ(colourOf(test, 1), QColor(Qt::green));

    auto* onlyPicture = new QMimeData;
    onlyPicture->setData(u"image/png"_s, VQNSImageRepresentation(picture(Qt::blue), BitmapPNG));
    // A title takes no picture and there is no text beside it, so the paste is possible but
    // changes nothing.
    paste(onlyPicture, 0, 2, "title");
    EXPECT_EQ(test.text(0, "title"), u"Song 1"_s);
    EXPECT_EQ(test.reports.last(), told(aboutPaste(0, 0)));
}
