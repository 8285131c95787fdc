/*
 * Builds AIFF files chunk by chunk, saves or strips tags through the library and compares the
 * bytes on disk with what the container demands. The fixture keeps one song.aiff, which a test
 * writes or copies there, changes by its path and reads back whole with saved(). Later changes in
 * a test work on what the earlier ones left, so their order matters.
 */
#include <gtest/gtest.h>

#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/RawID3v2.h"
#include "tags/SaveSong.h"
#include "tags/VQTagLibPropertyFile.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// The number counts the content alone, not the zero byte that fills up an odd length. "odd"
// becomes 4 + 4 + 3 + 1 = 12 bytes and still says 3.
QByteArray chunk(const QByteArray& id, const QByteArray& content) {
    return id + RawID3v2::number(content.size(), 8) + content + QByteArray(content.size() % 2, '\0');
}

class AIFF : public testing::Test {
  protected:
    // FORM counts all that follows its own 8 bytes, hence 4 more for "AIFF". The chunks begin at
    // byte 12, where the tests cut with mid(12).
    std::string write(const QByteArray& chunks) {
        return folder.write(u"song.aiff"_s, "FORM" + RawID3v2::number(chunks.size() + 4, 8) + "AIFF" + chunks)
            .toStdString();
    }
    QByteArray saved() const { return folder.read(u"song.aiff"_s); }

    TempFolder folder;
};

} // namespace

TEST_F(AIFF, WritesAndRemovesItsTag) {
    const std::string path = TestMedia::copyTo(folder.path(u"song.aiff"_s)).toStdString();
    const QByteArray before = saved();
    const auto file = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting);
    EXPECT_EQ(file->currentFormatFlags(), 0x0008u);
    file->setValue(VQTagKey_Title, "Title");
    ASSERT_TRUE(file->save(TagFormat_Info));
    EXPECT_EQ(file->currentFormatFlags(), 0x0108u);
    // Two ID3 versions are asked for, yet only one bit joins 0x0008, and the one that came with
    // the Info tag is gone again.
    ASSERT_TRUE(file->save(TagFormat_ID3v23 | TagFormat_ID3v24));
    EXPECT_EQ(file->currentFormatFlags(), 0x2008u);

    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Title");
    // The old chunks stay where they were. The first 12 bytes are left out, as the FORM size in
    // them has grown.
    EXPECT_EQ(saved().mid(12, before.size() - 12), before.mid(12));
    EXPECT_EQ(RawID3v2::readNumber(saved(), 4, 8), saved().size() - 8);

    ASSERT_TRUE(file->stripTags());
    EXPECT_EQ(saved(), before);
}

TEST_F(AIFF, KeepsTheOtherChunks) {
    const QByteArray tag = RawID3v2::tag(3, {{"TIT2", RawID3v2::text({u"Old"_s})}});
    // One chunk needs a fill byte and one name holds an unprintable character, so a walk that is
    // off by a byte or drops strange names shows up.
    const QByteArray before =
                         chunk("COMM", QByteArray(18, 'c')) + chunk("X\x7FYZ", "even") + chunk("ANNO", "odd"),
                     after = chunk("SSND", QByteArray(50, 's')) + chunk("MARK", "markers");
    const std::string path = write(before + chunk("ID3 ", tag) + after);
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    EXPECT_EQ(file->getTagValue(VQTagKey_Title), "Old");
    file->setTagValue("A longer title", VQTagKey_Title);
    ASSERT_TRUE(file->save(TagFormat_ID3v23));
    EXPECT_TRUE(saved().mid(12).startsWith(before + "ID3 "));
    EXPECT_TRUE(saved().endsWith(after));
    EXPECT_EQ(RawID3v2::readNumber(saved(), 4, 8), saved().size() - 8);

    // The next change finds room in the chunk.
    const qsizetype size = saved().size();
    file->setTagValue("An even longer title", VQTagKey_Title);
    ASSERT_TRUE(file->save(TagFormat_ID3v23));
    EXPECT_EQ(saved().size(), size);
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "An even longer title");

    ASSERT_TRUE(file->strip());
    // Read before write() puts the expected song in the same place.
    const QByteArray stripped = saved();
    write(before + after);
    EXPECT_EQ(stripped, saved());
}

TEST_F(AIFF, ASecondTagFollowsTheFirst) {
    const QByteArray second = RawID3v2::tag(3, {{"TIT2", RawID3v2::text({u"Old"_s})}, {"PRIV", "kept"}}, 100),
                     first = RawID3v2::tag(3, {{"TIT2", RawID3v2::text({u"Old"_s})}}, 100);
    const std::string path = write(chunk("SSND", "s") + chunk("ID3 ", first) + chunk("id3 ", second));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    ASSERT_TRUE(saveSong(path, VQTagKey_Artist, "Me"));
    // The frames start 8 bytes behind the name. The title changed in both tags, while the artist,
    // which neither had, went into the first alone: TPE1 occurs once, and not here.
    const qsizetype at = saved().indexOf("id3 ");
    EXPECT_EQ(RawID3v2::frames(saved().mid(at + 8)),
              (RawID3v2::Frames{{"TIT2", RawID3v2::text({u"New"_s})}, {"PRIV", "kept"}}));
    EXPECT_EQ(saved().count("TPE1"), 1);
}

TEST_F(AIFF, ChangesTheTagsBehindSoundOfWhichAByteIsMissing) {
    const QByteArray tag = RawID3v2::tag(3, {{"TIT2", RawID3v2::text({u"Old"_s})}}, 100);
    // No fill byte follows the 51 bytes, so the first tag chunk starts at 12 + 8 + 51 = 71. Who
    // goes by the rule looks at 72 and finds "D3 ".
    const QByteArray sound = "SSND" + RawID3v2::number(51, 8) + QByteArray(51, 's');
    const std::string path = write(sound + chunk("ID3 ", tag) + chunk("id3 ", tag));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    EXPECT_EQ(saved().count(RawID3v2::text({u"New"_s})), 2);
    EXPECT_FALSE(saved().contains(RawID3v2::text({u"Old"_s})));
}

TEST_F(AIFF, ATagIsAsLongAsItSays) {
    const QByteArray tag =
        RawID3v2::tag(4, {{"TIT2", RawID3v2::latin1({"Old"})}, {"TALB", RawID3v2::latin1({"Album"})}});
    // The length in the tag's own head counts, not that of the chunk. With 20 the album lies
    // behind the claimed end, as the heads of the tag and of its first frame take 10 bytes each.
    for (const qsizetype claimed : {0, 20, 100'000}) {
        const std::string path =
            write(chunk("SSND", QByteArray(50, 's')) + "ID3 " + RawID3v2::number(claimed, 8) + tag);
        ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
        EXPECT_EQ(saved().count("ID3 "), 1) << claimed;
        EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Album), "Album") << claimed;
    }
}

TEST_F(AIFF, ATagThatClaimsMoreThanTheFileStaysTheOnlyOne) {
    const QByteArray album = RawID3v2::frame(4, "TALB", RawID3v2::latin1({"Album"})),
                     cover = RawID3v2::frame(4, "APIC", QByteArray(500, 'p')),
                     unfilledSound = "SSND" + RawID3v2::number(51, 8) + QByteArray(51, 's');
    // The first song breaks off within the cover; in the second the chunk claims the sound behind
    // it too. Neither may get a second tag.
    const QByteArray cutOff = unfilledSound + chunk("ID3 ", RawID3v2::tag(4, album + cover)).chopped(100),
                     damaged = "ID3 " + RawID3v2::number(100'000, 8) + RawID3v2::tag(4, album) + "??" +
                               unfilledSound;
    for (const QByteArray& chunks : {cutOff, damaged}) {
        const std::string path = write(chunks);
        ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
        EXPECT_EQ(saved().count("ID3 "), 1);
        EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Album), "Album");
        EXPECT_TRUE(saved().contains(unfilledSound));
        // What is left of the cover stays, even without its end; the other song had none.
        EXPECT_EQ(saved().contains(cover.chopped(100)), chunks == cutOff);
    }
}

TEST_F(AIFF, ARecordingThatBreaksOffStaysPlayable) {
    const QByteArray sound = "SSND" + RawID3v2::number(100'000, 8) + QByteArray(50, 's');
    const std::string path = write(chunk("COMM", QByteArray(18, 'c')) + sound);
    const qsizetype size = RawID3v2::readNumber(saved(), 4, 8), length = saved().size();
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    file->setTagValue("Title", VQTagKey_Title);
    ASSERT_TRUE(file->save(TagFormat_ID3v24));
    // The sound claims 100,000 bytes and has 50. A tag behind it would count as sound, so it has
    // to go in front.
    EXPECT_TRUE(saved().endsWith(sound));
    EXPECT_EQ(RawID3v2::readNumber(saved(), 4, 8) - size, saved().size() - length);
}

TEST_F(AIFF, ATitleOutsideOfTheTagIsShownAndFollows) {
    const QByteArray sound = chunk("SSND", QByteArray(200'000, 's'));
    const std::string path = write(chunk("NAME", "Only here") + sound);
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Only here");
    ASSERT_TRUE(saveSong(path, VQTagKey_Artist, "Me"));
    EXPECT_EQ(RawID3v2::content(saved().mid(saved().indexOf("ID3\4")), "TIT2"),
              RawID3v2::latin1({"Only here"}));

    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "Short"));
    // "Only here" had 9 bytes; "Short" and four zeros fill them, so that the sound stays where it
    // is. The next title has 14 and needs a larger chunk.
    EXPECT_TRUE(saved().mid(12).startsWith(chunk("NAME", QByteArray("Short\0\0\0\0", 9)) + sound));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "A longer title"));
    EXPECT_TRUE(saved().contains(chunk("NAME", "A longer title")));
    EXPECT_EQ(saved().count("NAME"), 1);
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, {}));
    EXPECT_FALSE(saved().contains("NAME"));
    EXPECT_TRUE(saved().contains(sound));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "");
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Artist), "Me");
}
