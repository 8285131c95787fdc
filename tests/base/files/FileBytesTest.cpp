/*
 * Checks the digest that stands for a file's identity and the loading of whole files, beginnings
 * and text. Failures are told apart from empty files: loading gives no value for them, the digest
 * an empty string.
 */
#include "files/FileBytes.h"

#include <gtest/gtest.h>

#include "jobs/ProcessInterface.h"
#include "support/TempFolder.h"
#include "text/Codecs.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(FileDigest, TellsFilesApartBySizeHeadAndTail) {
    const TempFolder folder;
    VQProcessInterfaceStd nobody;
    // Writes to the same name each time, so digests can differ only through the content.
    const auto digest = [&](const QByteArray& content) {
        return VQMD5HexDigestOfFile(nobody, folder.write(u"file"_s, content).toStdString(), 0);
    };
    // The size comes first as eight bytes, lowest first: 10 is 0A and seven zeros. The content
    // follows.
    EXPECT_EQ(digest("0123456789"), VQMD5HexDigest(std::string("\x0A\0\0\0\0\0\0\0", 8) + "0123456789"));

    const QByteArray music(10'000, 'm');
    QByteArray otherHead = music, otherMiddle = music, otherTail = music;
    // Only the byte in the middle may change unnoticed, as the middle of a file this long is not
    // read.
    otherHead[0] = otherMiddle[5'000] = otherTail[9'999] = 'x';
    EXPECT_EQ(digest(otherMiddle), digest(music));
    EXPECT_NE(digest(otherHead), digest(music));
    EXPECT_NE(digest(otherTail), digest(music));
    EXPECT_NE(digest(music + 'm'), digest(music));
    EXPECT_EQ(VQMD5HexDigestOfFile(nobody, folder.path(u"missing"_s).toStdString(), 0), "");
}

TEST(FileLoad, ReadsAllOrTheBeginning) {
    const TempFolder folder;
    const std::string path = folder.write(u"file"_s, QByteArray("a\0b", 3)).toStdString();
    EXPECT_EQ(VQFileLoad(path), std::string("a\0b", 3));
    EXPECT_EQ(VQFileLoad(path, 1), "a");
    EXPECT_EQ(VQFileLoad(path, 100), std::string("a\0b", 3));
    EXPECT_EQ(VQFileLoad(folder.write(u"empty"_s).toStdString()), "");
    EXPECT_EQ(VQFileLoad(folder.path(u"missing"_s).toStdString()), std::nullopt);
    EXPECT_EQ(VQFileLoad(folder.path().toStdString()), std::nullopt);
}
TEST(FileLoad, DecodesTextBehindAByteOrderMark) {
    const TempFolder folder;
    const auto load = [&](const QString& name) { return VQTextFileLoad(folder.path(name).toStdString()); };
    // FE FF announces big-endian UTF-16, and 00 41 is the letter A. Without such a mark the bytes
    // are returned unchanged, as for the E9 below.
    folder.write(u"utf16.cue"_s, QByteArray("\xFE\xFF\0A", 4));
    folder.write(u"latin1.m3u"_s, "caf\xE9");
    folder.write(u"empty.m3u"_s);
    EXPECT_EQ(load(u"utf16.cue"_s), "A");
    EXPECT_EQ(load(u"latin1.m3u"_s), "caf\xE9");
    EXPECT_EQ(load(u"empty.m3u"_s), "");
    EXPECT_EQ(load(u"missing.m3u"_s), std::nullopt);
}
