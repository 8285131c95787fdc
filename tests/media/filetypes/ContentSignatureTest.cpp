/*
 * Checks how the first bytes of some data are matched against known signatures, and what counts as
 * no match. The lookup works on bytes in memory, optionally for one wanted kind, and on files by
 * path. Whatever cannot be matched or read yields the kind None, not an error.
 */
#include "filetypes/ContentSignature.h"

#include <gtest/gtest.h>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace std::string_view_literals;
using namespace lorimel;

TEST(ContentSignature, TellsWhatBytesAre) {
    // The sv suffix keeps zero bytes that a plain literal would end at. Near misses stand beside
    // matches: a signature has to be complete, so MP4 needs 16 bytes and fails with 15, and an ID3
    // mark needs a plausible version behind it. The literal with ftyp is split because its f would
    // otherwise be read as another hex digit of \x20.
    const std::pair<std::string_view, VQFileFormatMagickType> rows[] = {
        {"RIFF", VQFileFormatMagickType_RIFF},
        {"RIF", VQFileFormatMagickType_None},
        {"\xFF\xD8\xFF\xE0", VQFileFormatMagickType_JPG},
        {"\0\0\0\x0CjP  \r\n"sv, VQFileFormatMagickType_JPG},
        {"GIF88a", VQFileFormatMagickType_None},
        {"ID3\x04\x00"sv, VQFileFormatMagickType_ID3},
        {"ID3\x04"sv, VQFileFormatMagickType_None},
        {"ID3\x11\x00 and more"sv, VQFileFormatMagickType_None},
        {"\0\0\0\x20"
         "ftypM4A \0\0\0\0"sv,
         VQFileFormatMagickType_MP4},
        {"\0\0\0\x20"
         "ftypM4A \0\0\0"sv,
         VQFileFormatMagickType_None},
        {"FORM\0\0\0\0AIFC"sv, VQFileFormatMagickType_AIFF},
        {"FORM\0\0\0\0ILBM"sv, VQFileFormatMagickType_None},
        {"Kitten_VOC_File\x1A"sv, VQFileFormatMagickType_VOC_RCA},
        {"Kit en_VOC_File\x1A"sv, VQFileFormatMagickType_None},
        {"\xCA\xFE\xBA\xBE", VQFileFormatMagickType_Exec},
        {"\xFE\xED\xFA\xCF", VQFileFormatMagickType_None},
        {"\xFF\xFB\x90", VQFileFormatMagickType_MP3},
        {"\xFF\xFD\x90", VQFileFormatMagickType_None},
        {"", VQFileFormatMagickType_None},
    };
    for (const auto& [bytes, kind] : rows)
        EXPECT_EQ(VQFileFormatMagickTypeOfData(bytes), kind) << testing::PrintToString(bytes);
}

TEST(ContentSignature, LooksForOneKindOnly) {
    // The tag is empty and an MP3 frame follows at once, but only the very start is compared, so
    // looking for MP3 finds nothing. JPG covers the signature of JPEG 2000 as well.
    const auto mp3WithTag = "ID3\x03\0\0\0\0\0\0\xFF\xFB"sv, jpeg2000 = "\0\0\0\x0CjP  "sv;
    EXPECT_EQ(VQFileFormatMagickTypeOfData(mp3WithTag, VQFileFormatMagickType_MP3),
              VQFileFormatMagickType_None);
    EXPECT_EQ(VQFileFormatMagickTypeOfData(jpeg2000, VQFileFormatMagickType_JPG), VQFileFormatMagickType_JPG);
}

TEST(ContentSignature, ReadsTheBeginningOfAFile) {
    const TempFolder folder;
    const auto kind = [&](const QString& path) { return VQFileFormatMagickTypeOfFile(path.toStdString()); };
    // Four bytes are the whole file here, so a read that brings less than asked for must still be
    // matched.
    EXPECT_EQ(kind(folder.write(u"short"_s, "fLaC")), VQFileFormatMagickType_FLAC);
    EXPECT_EQ(kind(folder.write(u"long"_s, "fLaC" + QByteArray(1000, 'x'))), VQFileFormatMagickType_FLAC);
    EXPECT_EQ(kind(folder.write(u"empty"_s)), VQFileFormatMagickType_None);
    // A folder can be named but not read as a file, and it is treated like a missing one.
    EXPECT_EQ(kind(folder.path()), VQFileFormatMagickType_None);
    EXPECT_EQ(kind(folder.path(u"missing"_s)), VQFileFormatMagickType_None);
}

TEST(ContentSignature, NamesTheTypesOfImages) {
    EXPECT_EQ(VQImageMimeType(VQFileFormatMagickType_JPG), "image/jpeg");
    // Kinds that are no images have an empty type.
    EXPECT_EQ(VQImageMimeType(VQFileFormatMagickType_MP3), "");
}
