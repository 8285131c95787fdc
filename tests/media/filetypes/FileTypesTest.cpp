/*
 * Sorts extensions into media, image, text and other, and looks up the description of a media
 * format. The first test runs a table of extensions through five separate questions, because one
 * extension may be of two kinds, as "asx" is, or have a kind without counting as a file extension,
 * as "dvr-ms" does.
 */
#include "filetypes/FileTypes.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(FileTypes, TellsTheKindOfAnExtension) {
    struct Row {
        const char* extension;
        bool media, image, text, other, isExtension;
    };
    // Case and leading dots don't matter for the kind, so "..JPG" is an image. The last column is
    // stricter: ".MP3" passes, "...mp3" does not. A trailing space spoils every answer.
    for (const auto& [extension, media, image, text, other, isExtension] : std::initializer_list<Row>{
             {"mp3", true, false, false, false, true},
             {".MP3", true, false, false, false, true},
             {"...mp3", true, false, false, false, false},
             {"v", true, false, false, false, true},
             {"dvr-ms", true, false, false, false, false},
             {"asx", true, false, true, false, true},
             {"pgmyuv", false, true, false, false, false},
             {"..JPG", false, true, false, false, false},
             {"h", false, false, true, false, false},
             {"html", false, false, true, false, true},
             {"zip", false, false, false, true, true},
             {"mp3 ", false, false, false, false, false},
             {"xyz", false, false, false, false, false},
             {"...", false, false, false, false, false},
             {"", false, false, false, false, false},
         }) {
        SCOPED_TRACE(extension);
        EXPECT_EQ(VQFileTypeIsMedia(extension), media);
        EXPECT_EQ(VQFileTypeIsImage(extension), image);
        EXPECT_EQ(VQFileTypeIsText(extension), text);
        EXPECT_EQ(VQFileTypeIsOther(extension), other);
        EXPECT_EQ(VQIsFileExtension(extension), isExtension);
    }
}

TEST(FileTypes, DescribesMediaFormats) {
    EXPECT_EQ(VQFileTypeDescription("wav"), "WAV / WAVE (Waveform Audio)");
    EXPECT_EQ(VQFileTypeDescription("AIFC"), "Audio IFF");
    EXPECT_EQ(VQFileTypeDescription(".m4a"), "MP4 (MPEG-4 Part 14)");
    EXPECT_EQ(VQFileTypeDescription("rco"), "raw G.723.1");
    // An image extension gets an empty text, just like no extension.
    EXPECT_EQ(VQFileTypeDescription("jpg"), "");
    EXPECT_EQ(VQFileTypeDescription(""), "");
}
