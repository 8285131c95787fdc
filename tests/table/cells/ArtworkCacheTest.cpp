/*
 * Asks the artwork cache for pictures of a record in a temporary folder. The first answer is a
 * null image while the picture is being prepared, so the tests ask again until one has arrived.
 */
#include <gtest/gtest.h>

#include "agreed/Records.h"
#include "cells/VQTagLibTableArtworkCache.h"
#include "support/EventLoop.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// The old picture is still being read when another takes its place.
TEST(ArtworkCache, ShowsTheNewPicture) {
    VQTagLibTableArtworkCache cache;
    cache.isWanted = [](const VQTagLibRecord&) { return true; };
    const TempFolder folder;
    const auto record = makeRecord(TestMedia::copyTo(folder.path(u"a.mp3"_s)).toStdString());
    // No events are run between the two rounds, so blue is set before red can be delivered. The
    // picture that arrives in the end must be blue.
    for (const Qt::GlobalColor colour : {Qt::red, Qt::blue}) {
        QImage picture(40, 40, QImage::Format_RGB32);
        picture.fill(colour);
        record->setValueForKey(picture, u"image"_s);
        cache.removeImageForRecord(*record);
        EXPECT_TRUE(cache.retrieveImage(record, 1).image.isNull());
    }
    ASSERT_TRUE(waitUntil([&] { return !cache.retrieveImage(record, 1).image.isNull(); }));
    EXPECT_EQ(cache.retrieveImage(record, 1).image.toImage().pixelColor(5, 5), QColor(Qt::blue));
}

TEST(ArtworkCache, ShowsWhatIsAboveTheMiddle) {
    VQTagLibTableArtworkCache cache;
    cache.isWanted = [](const VQTagLibRecord&) { return true; };
    const TempFolder folder;
    const auto record = makeRecord(TestMedia::copyTo(folder.path(u"a.mp3"_s)).toStdString());
    QImage picture(500, 500, QImage::Format_RGB32);
    picture.fill(Qt::red);
    // The strip of 120 by 20 is made from a picture 500 wide, so its 20 rows cover about 83 rows
    // of the original. The blue band has just these, 177 to 259, and its centre lies above the
    // middle at 250.
    for (int y = 177; y < 260; ++y)
        for (int x = 0; x < 500; ++x) picture.setPixelColor(x, y, Qt::blue);
    record->setValueForKey(picture, u"image"_s);
    ASSERT_TRUE(waitUntil([&] { return !cache.retrieveImage(record, 1).image.isNull(); }));
    const QImage strip = cache.retrieveImage(record, 1).image.toImage();
    EXPECT_EQ(strip.size(), QSize(120, 20));
    // Rows near both ends of the strip are checked; scaling mixes colours at the border, hence no
    // exact blue.
    for (const int y : {2, 17}) EXPECT_GT(strip.pixelColor(60, y).blue(), 200) << y;
}
