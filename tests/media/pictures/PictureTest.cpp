/*
 * Shows how a Picture ties pixels to the file they came in. Picture::read checks the bytes and may
 * replace them with a more usual file, Picture::ofFile takes them as they are, and a Picture can
 * also be made from a bare QImage. From there image() gives pixels, shrunk on request, and
 * packed() gives a Picture with a file. What cannot be shown becomes a null Picture.
 */
#include "pictures/Picture.h"

#include <gtest/gtest.h>

#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

QByteArray fileOf(const char* name) {
    return TempFolder::readFile(TestMedia::path(QString::fromLatin1(name)));
}

QImage halves(int width, int height) { // red at the left, blue at the right
    QImage image(width, height, QImage::Format_RGB32);
    image.fill(Qt::red);
    for (int y = 0; y < height; ++y)
        for (int x = width / 2; x < width; ++x) image.setPixelColor(x, y, Qt::blue);
    return image;
}

// As a camera stores it that was held upright: turned, with a note which way.
QByteArray turnedPhotograph(const QImage& stored) {
    QByteArray jpeg = VQNSImageRepresentation(stored, BitmapJPEG);
    // The length has to be given, since the text contains zero bytes and would otherwise end at
    // the first.
    const QByteArray exif("Exif\0\0MM\0\x2A\0\0\0\x08\0\x01\x01\x12\0\x03\0\0\0\x01\0\x06\0\0\0\0\0\0", 32);
    // The length of a segment includes its own two bytes: 32 + 2 = 34. Its high byte is the zero
    // behind the marker, so this works for a note of up to 253 bytes.
    const QByteArray segment = QByteArray("\xFF\xE1\0", 3) + char(exif.size() + 2) + exif;
    // Position 2 is right behind the start marker of the JPEG.
    return jpeg.insert(2, segment);
}

} // namespace

TEST(Picture, KeepsTheFileThatItCameIn) {
    for (const char* name : {"picture.jpg", "picture.png", "picture.gif", "picture.bmp"}) {
        const QByteArray file = fileOf(name);
        const Picture picture = Picture::read(file);
        EXPECT_EQ(picture.size(), QSize(32, 16)) << name;
        EXPECT_EQ(picture.file(), file) << name;
        // Packing without a limit must not encode anew, which would cost quality in a JPEG.
        EXPECT_EQ(picture.packed().file(), file) << name;
    }
    const Picture png = Picture::read(fileOf("picture.png"));
    // Asking for the type that the file already has returns its very bytes.
    EXPECT_EQ(png.fileOfType(BitmapPNG), png.file());
    EXPECT_EQ(Picture::ofFile(png.fileOfType(BitmapJPEG)).mimeType(), "image/jpeg");
    EXPECT_EQ(png, Picture::read(fileOf("picture.png")));
    // Equal pixels are not enough: this one lacks the file.
    EXPECT_NE(png, Picture(png.image()));
}

TEST(Picture, MakesAUsualFileOfWhatFewProgramsShow) {
    for (const char* name : {"picture.tif", "picture.jp2", "picture.exr", "picture.webp"}) {
        const Picture picture = Picture::read(fileOf(name));
        EXPECT_EQ(picture.size(), QSize(32, 16)) << name;
        EXPECT_TRUE(picture.mimeType() == "image/png" || picture.mimeType() == "image/jpeg") << name;
    }
    const QByteArray photograph = turnedPhotograph(halves(64, 32));
    const Picture stored = Picture::ofFile(photograph), picture = Picture::read(photograph);
    // The turn already counts here, though ofFile left the bytes alone: 64 x 32 are stored, 32 x
    // 64 are shown. A box for shrinking is applied to the turned size too.
    EXPECT_EQ(stored.size(), QSize(32, 64));
    EXPECT_EQ(stored.image({16, 32}).size(), QSize(16, 32));
    EXPECT_EQ(picture.size(), QSize(32, 64));
    EXPECT_NE(picture.file(), photograph);
    // The red half, stored at the left, is on top once the picture is upright, so row 8 of 64 must
    // be red. An unturned picture would have failed by its size above.
    EXPECT_GT(picture.image().pixelColor(16, 8).red(), 200);
}

TEST(Picture, IsNoneWhenItCannotBeShown) {
    EXPECT_TRUE(Picture::read("no picture").isNull());
    EXPECT_TRUE(Picture::read({}).isNull());
    // 60 bytes include the whole header of a PNG, 33 bytes with the signature, so a size that can
    // be read is not enough to be a picture.
    EXPECT_TRUE(Picture::read(fileOf("picture.png").first(60)).isNull());
    EXPECT_TRUE(Picture().image().isNull());
    EXPECT_TRUE(Picture().packed().isNull());
    EXPECT_EQ(Picture(), Picture(QImage()));
}

TEST(Picture, IsShrunkAndNeverEnlarged) {
    const Picture drawn(halves(300, 200));
    // Once from bare pixels and once from a file, as both ways must give the same sizes.
    for (const Picture& picture : {drawn, drawn.packed()}) {
        // 300 x 200 in a box of 30 x 30: the width decides, 30 / 300, which gives 30 x 20. When
        // expanding, the height decides, 30 / 200, which gives 45 x 30.
        EXPECT_EQ(picture.image({30, 30}).size(), QSize(30, 20));
        EXPECT_EQ(picture.image({30, 30}, Qt::KeepAspectRatioByExpanding).size(), QSize(45, 30));
        EXPECT_EQ(picture.image({900, 900}).size(), QSize(300, 200));
        // Two thirds of a pixel in height must not become 0, which would make the image null.
        EXPECT_EQ(picture.image({1, 1}).size(), QSize(1, 1));
        EXPECT_EQ(picture.packed(150).size(), QSize(150, 100));
        EXPECT_FALSE(picture.packed(150).file().isEmpty());
    }
    QImage clear(8, 8, QImage::Format_ARGB32);
    clear.fill(Qt::transparent);
    // Needs a file format that keeps alpha; as a JPEG the picture would come back opaque.
    EXPECT_EQ(Picture(clear).packed().image().pixelColor(4, 4).alpha(), 0);
}

TEST(Picture, KeepsItsColorsWhenItIsShrunk) {
    const QImage image = halves(300, 200);
    for (const QImage::Format format : {QImage::Format_Mono, QImage::Format_Indexed8}) {
        // In these formats a pixel is a number in a colour table, here 0 for blue and 1 for red.
        // Shrinking has to mix the colours, not the numbers, and must not lose the table.
        const Picture drawn(image.convertToFormat(format, {qRgb(0, 0, 255), qRgb(255, 0, 0)}));
        for (const Picture& picture :
             {drawn, Picture::ofFile(VQNSImageRepresentation(drawn.image(), BitmapPNG))}) {
            const QImage shrunk = picture.image({60, 40});
            // The border moves from 150 to 30, so columns 10 and 50 are 20 pixels away from it and
            // must have the exact colours.
            EXPECT_EQ(shrunk.pixelColor(10, 20), QColor(Qt::red));
            EXPECT_EQ(shrunk.pixelColor(50, 20), QColor(Qt::blue));
        }
    }
}
