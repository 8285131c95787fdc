/*
 * Checks what is refused before or while a picture is decoded: kinds of data that are no pictures,
 * files that are not regular, and small files that would need huge memory or endless work. The
 * size can be had from the head alone, which lets a claim be judged before pixels are allocated.
 * PictureMemory then makes threads with large pictures take turns.
 */
#include "pictures/PictureReader.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <QImageWriter>
#include <QtEndian>
#include <atomic>
#include <thread>

#include "pictures/Picture.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// One of which all has to be in memory at once.
QByteArray progressivePhotograph(int claimedSide) {
    QByteArray jpeg;
    QBuffer buffer(&jpeg);
    buffer.open(QIODevice::WriteOnly);
    QImageWriter writer(&buffer, "jpeg");
    writer.setProgressiveScanWrite(true);
    QImage image(64, 64, QImage::Format_RGB32);
    image.fill(Qt::red);
    writer.write(image);
    // Finds the header of the progressive frame. After the marker come two bytes of length and one
    // of precision, so the height is at 5 and the width at 7, both 16 bits with the high byte
    // first. The pixels stay those of 64 x 64; just the claim changes.
    const qsizetype frame = jpeg.indexOf("\xFF\xC2");
    for (const int place : {5, 7}) qToBigEndian(quint16(claimedSide), jpeg.data() + frame + place);
    return jpeg;
}

} // namespace

TEST(PictureReader, TheSizeOfAPictureNeedsOnlyItsHead) {
    for (const char* format : {"JPG", "PNG", "BMP"}) {
        QByteArray file;
        QBuffer buffer(&file);
        ASSERT_TRUE(QImage(300, 200, QImage::Format_RGB32).save(&buffer, format));
        // left() gives the whole file if it is shorter than 700 bytes, where first() would demand
        // that many.
        for (const QByteArray& bytes : {file, file.left(700)})
            EXPECT_EQ(VQImageSizeFromData(bytes.toStdString()), QSize(300, 200)) << format;
        // Twenty bytes end before the height, which begins at byte 20 in a PNG and at 22 in a BMP.
        EXPECT_TRUE(VQImageSizeFromData(file.first(20).toStdString()).isEmpty()) << format;
    }
    // What nobody needs may stand between the parts.
    QByteArray file;
    QBuffer buffer(&file);
    ASSERT_TRUE(QImage(300, 200, QImage::Format_RGB32).save(&buffer, "JPG"));
    // JPEG allows any number of FF bytes before a marker. These go right behind the two bytes of
    // the start marker.
    file.insert(2, 5, '\xFF');
    EXPECT_EQ(VQImageSizeFromData(file.toStdString()), QSize(300, 200));
}

TEST(PictureReader, ADrawingIsNoPictureSinceItCanShowOtherFiles) {
    const QString secret = TestMedia::path(u"picture.png"_s);
    const QByteArray drawing =
        "<svg xmlns='http://www.w3.org/2000/svg' xmlns:xlink='http://www.w3.org/1999/xlink' "
        "width='32' height='16'><image width='32' height='16' xlink:href='" +
        secret.toUtf8() + "'/></svg>";
    const QByteArray pixels = "P6\n1 1 255\nabc"; // Qt has a reader for them always
    // Proves that Qt itself could decode these bytes, so the refusal below is the reader's own
    // decision.
    ASSERT_FALSE(QImage::fromData(pixels).isNull());
    // The line break in front checks that a drawing isn't let through merely because its first
    // byte is another one.
    for (const QByteArray& file : {drawing, "\n" + drawing, pixels}) {
        EXPECT_FALSE(PictureReader(file).isPicture());
        EXPECT_TRUE(PictureReader(file).read().isNull());
        EXPECT_TRUE(Picture::read(file).isNull());
    }
}

TEST(PictureReader, APipeIsNoPicture) {
    const TempFolder folder;
    const std::string pipe = folder.path(u"cover.jpg"_s).toStdString();
    // Opening a pipe for reading normally waits until somebody writes, so a loader that simply
    // opened it would hang this test. /dev/zero, in turn, never comes to an end.
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    EXPECT_TRUE(loadImageFile(pipe).isEmpty());
    EXPECT_TRUE(loadImageFile("/dev/zero").isEmpty());
}

TEST(PictureReader, AFewBytesThatClaimAHugePictureAreNotRead) {
    // The counterpart: the same few bytes with a smaller claim are readable. At 4 bytes a pixel,
    // 3,000 a side means 36 MB, 30,000 means 3.6 GB.
    EXPECT_FALSE(Picture::ofFile(progressivePhotograph(3'000)).image({16, 16}).isNull());
    const Picture huge = Picture::ofFile(progressivePhotograph(30'000));
    EXPECT_EQ(huge.size(), QSize(30'000, 30'000)); // a song keeps it
    EXPECT_TRUE(huge.image({16, 16}).isNull());
    EXPECT_TRUE(Picture::read(huge.file()).isNull());

    // A lossless WebP of one colour needs no more bytes, whatever its size: 14 bits for each side, less one.
    const auto webp = [](quint32 side) {
        QByteArray file = QByteArray::fromHex("5249464600000000574542505650384c0c0000002f");
        // Width in the low 14 bits, height in the next 14. For a side of 64 that is 63 + 63 *
        // 16,384 = 1,032,255.
        const quint32 sides = (side - 1) | (side - 1) << 14;
        file.append(reinterpret_cast<const char*>(&sides), 4);
        file.append(QByteArray::fromHex("88880800000000"));
        // The length in the header leaves out the first eight bytes: 32 in all, so 24.
        qToLittleEndian(quint32(file.size() - 8), file.data() + 4);
        return file;
    };
    EXPECT_FALSE(Picture::read(webp(64)).isNull());
    EXPECT_TRUE(Picture::read(webp(9'800)).isNull());
}

TEST(PictureReader, APictureOfVeryManyScansIsNotRead) {
    QByteArray photograph = progressivePhotograph(64);
    photograph.chop(2); // the end
    // Without the end marker, further scans can be appended and still belong to the picture.
    const QByteArray lastScan = photograph.sliced(photograph.lastIndexOf("\xFF\xDA"));
    const QByteArray film = "\xFF\xD9" + lastScan.repeated(1'000); // some cameras put one behind the picture
    // Twenty more scans are accepted, and the thousand behind the end marker don't count. Two
    // hundred before it are too many.
    EXPECT_FALSE(PictureReader(photograph + lastScan.repeated(20) + film).read().isNull());
    EXPECT_TRUE(PictureReader(photograph + lastScan.repeated(200) + "\xFF\xD9").read().isNull());
}

TEST(PictureReader, LargePicturesWaitForEachOther) {
    std::atomic<int> inMemory = 0, most = 0;
    const auto read = [&](const QSize& size) {
        // The second object asks for the same memory while the first still holds it; if a thread
        // had to wait for itself, the test would never end.
        const PictureMemory memory(size), again(size); // a thread never waits for itself
        most = std::max(most.load(), ++inMemory);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        --inMemory;
    };
    {
        std::vector<std::jthread> threads;
        // A picture of 11,000 a side takes 484 MB at 4 bytes a pixel. The empty QSize must be
        // alone as well, or two of those threads would meet and raise the count to 2. The threads
        // are joined at the end of the block, before the result is looked at.
        for (int i = 0; i < 8; ++i) threads.emplace_back(read, i % 2 == 0 ? QSize(11'000, 11'000) : QSize());
    }
    EXPECT_EQ(most, 1);
}
