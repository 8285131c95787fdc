/*
 * Checks how names of image formats and picture types, also unusual ones, map to the few that are
 * known.
 */
#include "tags/Artwork.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(Artwork, KnowsFormatsByManyNames) {
    for (const char* name : {"image/jpeg", "GIF", "tiff", "default"})
        EXPECT_EQ(VQImageFormatName(name), "JPEG");
    EXPECT_EQ(VQImageFormatName("image/PNG"), "PNG");
    EXPECT_EQ(VQImageFormatName(""), "");
    VQTagLibPropertyImageAttributes attributes;
    VQImageAttributesSetFormat(attributes, "PNG");
    EXPECT_EQ(attributes.mimeType, "image/png");
    // A GIF gets no type of its own and becomes a JPEG, as in VQImageFormatName.
    VQImageAttributesSetFormat(attributes, "gif");
    EXPECT_EQ(attributes.mimeType, "image/jpeg");
}

TEST(Artwork, EveryTypeIsFoundByItsOwnName) {
    for (unsigned type = 0; type <= 20; ++type)
        EXPECT_EQ(VQPictureTypeFromText(VQPictureTypeName(type)), type);
    EXPECT_EQ(VQPictureTypeName(21), "Other");
    // "cover" alone names no side and gives 0, while "cover (front)" gives 3.
    const std::pair<const char*, unsigned> others[] = {
        {"cover", 0}, {"CD", 0}, {"Movie Frame", 16}, {"Performer or Band Logo", 19}, {"cover (front)", 3}};
    for (const auto& [text, type] : others) EXPECT_EQ(VQPictureTypeFromText(text), type) << text;
}
