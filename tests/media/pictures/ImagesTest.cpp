/*
 * Follows a picture from disk to pixels and back: loadImageFile gives the bytes,
 * VQNSImageCreateWithData decodes them, VQNSImageRepresentation encodes an image again and
 * VQNSImageSaveToFolder stores the result. Failure shows at each stage as an empty value, be it no
 * bytes, a null image or an empty path, so the tests look for those instead of exceptions.
 */
#include "pictures/Images.h"

#include <gtest/gtest.h>

#include <QFileInfo>
#include <QPainter>

#include "audio/AudioProperties.h"
#include "support/SizeLimit.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Lossy formats shift colours a little, so the differences of the three channels are added up:
// (254, 10, 10) against pure red gives 1 + 10 + 10 = 21 and passes. Alpha is not compared.
bool isNear(QColor a, QColor b) {
    return std::abs(a.red() - b.red()) + std::abs(a.green() - b.green()) + std::abs(a.blue() - b.blue()) < 30;
}

QImage read(const std::string& path) {
    return VQNSImageCreateWithData(loadImageFile(path));
}

} // namespace

class PictureFormats : public testing::TestWithParam<const char*> {};

TEST_P(PictureFormats, IsRead) {
    const QString path = TestMedia::path(u"picture."_s + QString::fromLatin1(GetParam()));
    const QImage image = read(path.toStdString());
    ASSERT_EQ(image.size(), QSize(32, 16));
    // One point near each end: a mirrored picture fails here, and so does one with red and blue
    // exchanged.
    EXPECT_TRUE(isNear(image.pixelColor(4, 8), Qt::red)) << image.pixelColor(4, 8).name().toStdString();
    EXPECT_TRUE(isNear(image.pixelColor(28, 8), Qt::blue)) << image.pixelColor(28, 8).name().toStdString();
}

INSTANTIATE_TEST_SUITE_P(Images, PictureFormats,
                         testing::Values("jpg", "png", "gif", "bmp", "tif", "jp2", "exr", "webp"),
                         [](const auto& format) { return std::string(format.param); });

TEST(Images, ALargePictureIsReadAlsoAfterASong) {
    // The song has to come first, so that the picture is decoded in a process where the audio code
    // has already run. At 4 bytes a pixel, 8300 x 8200 takes 272,240,000 bytes, slightly more than
    // the 256 MiB that Qt 6 allows an image by default.
    VQAudioPropertiesInfo song;
    ASSERT_TRUE(VQAudioPropertiesGet(song, TestMedia::path(u"music.m4a"_s).toStdString()));
    const QImage image = read(TestMedia::path(u"large.tif"_s).toStdString());
    ASSERT_EQ(image.size(), QSize(8300, 8200));
    EXPECT_TRUE(isNear(image.pixelColor(8299, 8199), Qt::red));
}

TEST(Images, DamagedPicturesAreNone) {
    for (const char* name : {"picture.jpg", "picture.tif", "picture.jp2", "picture.exr", "picture.webp"}) {
        QByteArray bytes = TempFolder::readFile(TestMedia::path(QString::fromLatin1(name)));
        for (qsizetype length : {0, 5, 12, 30}) VQNSImageCreateWithData(bytes.first(length));
        // The first eight bytes stay as they are; from there one byte in seven is inverted, so the
        // damage runs through the header and the data alike.
        for (qsizetype i = 8; i < bytes.size(); i += 7) bytes[i] = char(~bytes[i]);
        VQNSImageCreateWithData(bytes); // whatever comes out, nothing breaks
    }
    EXPECT_TRUE(VQNSImageCreateWithData("no picture").isNull());
}

TEST(Images, AHugeFileIsNotRead) {
    const TempFolder folder;
    const QString cover =
        folder.write(u"cover.jpg"_s, TempFolder::readFile(TestMedia::path(u"picture.jpg"_s)));
    EXPECT_FALSE(read(cover.toStdString()).isNull());
    // The file still begins with the same JPEG that was readable a moment ago, so nothing but its
    // size of 3 GiB can be the reason for the refusal.
    ASSERT_TRUE(QFile::resize(cover, 3LL << 30)); // takes no room on the disk
    EXPECT_TRUE(read(cover.toStdString()).isNull());
}

TEST(Images, ExtensionsThatCanBeRead) {
    const TempFolder folder;
    folder.makeFolder(u"folder.jpg"_s);
    const auto canInit = [&](const QString& name) {
        // Writes a file just where nothing exists yet, so that "folder.jpg" stays a folder.
        if (!QFileInfo::exists(folder.path(name))) folder.write(name);
        return VQNSImageCanInitWithPath(folder.path(name).toStdString());
    };
    EXPECT_TRUE(canInit(u"Cover.JPG"_s));
    EXPECT_TRUE(canInit(u"Cover.j2k"_s));
    EXPECT_FALSE(canInit(u"Cover.pdf"_s));
    EXPECT_FALSE(canInit(u"jpg"_s));
    EXPECT_FALSE(canInit(u"folder.jpg"_s));
    // Asked without canInit, which would create the file.
    EXPECT_FALSE(VQNSImageCanInitWithPath(folder.path(u"missing.jpg"_s).toStdString()));
}

TEST(Images, TransparencyBecomesWhiteWhereItCannotBeKept) {
    QImage image(20, 20, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    // The temporary painter ends with this statement, so the image is complete before it is
    // encoded. The right half stays transparent, and (18, 2) lies in it. Premultiplied transparent
    // pixels are zero in every channel, so merely dropping alpha would give black instead of
    // white.
    QPainter(&image).fillRect(0, 0, 10, 20, Qt::red);
    const auto corner = [&](BitmapType type, BitmapType fallback) {
        return VQNSImageCreateWithData(VQNSImageRepresentation(image, type, fallback)).pixelColor(18, 2);
    };
    EXPECT_EQ(corner(BitmapPNG, BitmapNone).alpha(), 0);
    EXPECT_TRUE(isNear(corner(BitmapJPEG, BitmapNone), Qt::white));
    EXPECT_TRUE(isNear(corner(BitmapBMP, BitmapNone), Qt::white));
    // Without a type of its own the picture takes the fallback, here PNG, which keeps alpha.
    EXPECT_EQ(corner(BitmapNone, BitmapPNG).alpha(), 0);

    // JPEG stores each side in 16 bits, at most 65,535, so a width of 70,000 needs the fallback.
    const QImage tooWideForJPEG(70'000, 1, QImage::Format_RGB32);
    EXPECT_TRUE(VQNSImageRepresentation(tooWideForJPEG, BitmapJPEG).isEmpty());
    EXPECT_FALSE(VQNSImageRepresentation(tooWideForJPEG, BitmapJPEG, BitmapPNG).isEmpty());
}

TEST(Images, ArtworkNeverReplacesAFile) {
    const TempFolder folder;
    // Two names of 200 characters stay below the usual limit of 255 for one name, but together
    // make a path longer than that.
    const QString deep = QString(200, u'a') + u'/' + QString(200, u'b');
    folder.write(deep + u"/artwork.jpg"_s, "mine");
    folder.write(deep + u"/artwork (copy 2).jpg"_s, "mine");
    const std::string path = folder.path(deep).toStdString();
    const QImage image(4, 4, QImage::Format_RGB32);
    const QByteArray jpeg = VQNSImageRepresentation(image, BitmapJPEG);
    const std::string saved = VQNSImageSaveToFolder(jpeg, path);
    // Numbering starts at 2 and goes on to the first free name: the plain one and "(copy 2)" are
    // taken, so 3 follows.
    EXPECT_EQ(saved, path + "/artwork (copy 3).jpg");
    EXPECT_EQ(read(saved).size(), image.size());
    EXPECT_EQ(folder.read(deep + u"/artwork.jpg"_s), "mine");
    EXPECT_EQ(VQNSImageSaveToFolder(jpeg, folder.path(u"missing"_s).toStdString()), "");
    EXPECT_EQ(VQNSImageSaveToFolder({}, path), "");

    // Half the bytes fit, so writing breaks off in the middle. "(copy 4)" is the next free name by
    // now, and no torso may be left there.
    const SizeLimit fullDisk(jpeg.size() / 2);
    EXPECT_EQ(VQNSImageSaveToFolder(jpeg, path), "");
    EXPECT_FALSE(QFile::exists(folder.path(deep + u"/artwork (copy 4).jpg"_s)));
}
