/*
 * Scales pictures to a limit and takes a drawn one through a PNG file and back.
 */
#include "agreed/Pictures.h"

#include <gtest/gtest.h>

#include <QPainter>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Pictures, FitIntoALimit) {
    const auto limited = [](int width, int height, int limit) {
        return VQNSImageResizeLimit(QImage(width, height, QImage::Format_RGB32), limit).size();
    };
    // The longer side is brought down to the limit: 1000 by 400 is halved to 500 by 200. Smaller
    // pictures are not enlarged. For 3000 by 2 the height would be 0.33, so it is held at 1.
    EXPECT_EQ(limited(1000, 400, 500), QSize(500, 200));
    EXPECT_EQ(limited(400, 1000, 500), QSize(200, 500));
    EXPECT_EQ(limited(499, 499, 500), QSize(499, 499));
    EXPECT_EQ(limited(3000, 2, 500), QSize(500, 1)); // however thin
}

TEST(Pictures, AreDrawnSavedAndRead) {
    const TempFolder folder;
    const std::string path = folder.path(u"cover.png"_s).toStdString();
    // Half of the width is painted; the rest must stay transparent through saving and reading.
    const QImage drawn =
        VQNSImageCreateWithSize([](QPainter& painter) { painter.fillRect(0, 0, 10, 20, Qt::red); }, 20, 20);
    ASSERT_TRUE(VQNSImageSaveToFile(drawn, path, BitmapPNG));
    const QImage read = VQNSImageCreateWithPath(path);
    EXPECT_EQ(read.pixelColor(2, 2), QColor(Qt::red));
    EXPECT_EQ(read.pixelColor(18, 2).alpha(), 0);
    const QByteArray file = loadImageFile(path);
    EXPECT_EQ(VQNSImageCreateWithBuffer(file.constData(), size_t(file.size())), read);
    // A length without data must give an invalid picture, not a read from null.
    EXPECT_FALSE(VQNSImageIsValid(VQNSImageCreateWithBuffer(nullptr, 5)));
}
