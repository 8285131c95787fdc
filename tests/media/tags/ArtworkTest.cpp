#include "tags/Artwork.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <QImage>

using namespace lorimel;

TEST(Artwork, KnowsFormatsByManyNames) {
    for (const char* name : {"image/jpeg", "GIF", "tiff", "default"})
        EXPECT_EQ(VQImageFormatName(name), "JPEG");
    EXPECT_EQ(VQImageFormatName("image/PNG"), "PNG");
    EXPECT_EQ(VQImageFormatName(""), "");
    VQTagLibPropertyImageAttributes attributes;
    VQImageAttributesSetFormat(attributes, "PNG");
    EXPECT_EQ(attributes.mimeType, "image/png");
    VQImageAttributesSetFormat(attributes, "gif");
    EXPECT_EQ(attributes.mimeType, "image/jpeg");
}

TEST(Artwork, EveryTypeIsFoundByItsOwnName) {
    for (unsigned type = 0; type <= 20; ++type)
        EXPECT_EQ(VQPictureTypeFromText(VQPictureTypeName(type)), type);
    EXPECT_EQ(VQPictureTypeName(21), "Other");
    const std::pair<const char*, unsigned> others[] = {
        {"cover", 0}, {"CD", 0}, {"Movie Frame", 16}, {"Performer or Band Logo", 19}, {"cover (front)", 3}};
    for (const auto& [text, type] : others) EXPECT_EQ(VQPictureTypeFromText(text), type) << text;
}

TEST(Artwork, TheSizeOfAPictureNeedsOnlyItsHead) {
    for (const char* format : {"JPG", "PNG", "BMP"}) {
        QByteArray file;
        QBuffer buffer(&file);
        ASSERT_TRUE(QImage(300, 200, QImage::Format_RGB32).save(&buffer, format));
        for (const QByteArray& bytes : {file, file.left(700)})
            EXPECT_EQ(VQImageSizeFromData(bytes.toStdString()), QSize(300, 200)) << format;
        EXPECT_TRUE(VQImageSizeFromData(file.first(20).toStdString()).isEmpty()) << format;
    }
    // What nobody needs may stand between the parts.
    QByteArray file;
    QBuffer buffer(&file);
    ASSERT_TRUE(QImage(300, 200, QImage::Format_RGB32).save(&buffer, "JPG"));
    file.insert(2, 5, '\xFF');
    EXPECT_EQ(VQImageSizeFromData(file.toStdString()), QSize(300, 200));
}
