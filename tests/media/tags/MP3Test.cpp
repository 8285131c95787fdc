/*
 * Saves fields into whole MP3 files and checks the tags byte by byte, along with the sound behind
 * or in front of them. Most tests build a tag by hand with RawID3v2, put it around the sound of a
 * test file, save one field and look at the file again, both raw and through a newly opened
 * VQTagFile. Many of these tags are damaged or claim wrong sizes; the rule for them is that the
 * sound and whatever cannot be understood come through a save unchanged. Every song of a test has
 * the same path, so a later one replaces the one before.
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

// Keeps one song in a folder of its own. The sound is set by make(), so a test has to call that
// before it compares anything with it.
class MP3 : public testing::Test {
  protected:
    // The sound of the test file behind the given tag.
    std::string make(const QByteArray& tag, const QByteArray& endTags = {}) {
        sound = TempFolder::readFile(TestMedia::path(u"music.mp3"_s));
        return folder.write(u"song.mp3"_s, tag + sound + endTags).toStdString();
    }
    // Reads the file anew at each call, so it shows the state after the latest save.
    QByteArray saved() const { return folder.read(u"song.mp3"_s); }

    TempFolder folder;
    QByteArray sound;
};

} // namespace

TEST_F(MP3, WritesTheTagsOfAFileWithoutAny) {
    const std::string path = make({});
    auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    EXPECT_EQ(file->tagFormat(), "No tags");
    file->setTagValue("A; B", VQTagKey_Artist);
    file->setTagValue("3/12", VQTagKey_Track);
    file->setTagValue("1999", VQTagKey_Year);
    file->setTagValue("4", VQTagKey_Rating);
    ASSERT_TRUE(file->save(VQTagFormatFlagsFromText("ID3v2.3.0, ID3v1")));

    const QByteArray bytes = saved();
    // The fourth byte of an ID3v2 tag is its main version.
    EXPECT_EQ(bytes[3], 3);
    EXPECT_EQ(RawID3v2::content(bytes, "TPE1"), RawID3v2::text({u"A"_s, u"B"_s}));
    EXPECT_EQ(RawID3v2::content(bytes, "TRCK"), RawID3v2::text({u"3/12"_s}));
    EXPECT_EQ(RawID3v2::content(bytes, "TYER"), RawID3v2::text({u"1999"_s}));
    // The year is also stored under its name from version 2.4, for programs that look only there.
    EXPECT_EQ(RawID3v2::content(bytes, "TDRC"), RawID3v2::text({u"1999"_s}));
    // The first zero ends the name of the rater, 0xCC stands for four stars, and the other four
    // bytes are a play counter of 0.
    EXPECT_TRUE(RawID3v2::content(bytes, "POPM").endsWith(QByteArray("\0\xCC\0\0\0\0", 6)));
    // An ID3v1 tag is the last 128 bytes of a file. Its year stands behind "TAG" and three texts
    // of 30 bytes, at 93, and the track at 126 is a single byte, so only the 3 of "3/12" fits.
    const QByteArray id3v1 = bytes.right(128);
    EXPECT_TRUE(id3v1.startsWith("TAG"));
    EXPECT_EQ(id3v1.mid(93, 4), "1999");
    EXPECT_EQ(id3v1[126], 3);
    // Without the tag in front and the 128 bytes at the end, exactly the old sound must be left.
    EXPECT_EQ(bytes.mid(RawID3v2::size(bytes)).chopped(128), sound);

    file = VQTagFile::createWithPath(path);
    EXPECT_EQ(file->getTagValue(VQTagKey_Artist), "A; B");
    EXPECT_EQ(file->getTagValue(VQTagKey_Rating), "4");
    EXPECT_EQ(file->tagFormat(), "ID3v2.3.0, ID3v1");
}

TEST_F(MP3, KeepsEveryOtherFrameWhenTheTitleChanges) {
    using RawID3v2::text;
    const QByteArray chapter = "c1\0\0\0\0\0\0\0\3\xE8\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF" +
                               RawID3v2::frame(3, "TYER", text({u"2001"_s}));
    // These include frames that are easily lost or tidied up: a role given twice, an instrument
    // without a player, a TXXX without a name, a chapter with a TYER of its own and names that no
    // standard knows.
    const RawID3v2::Frames frames = {
        {"TIT2", text({u"Old"_s})},
        {"TYER", text({u"1999"_s})},
        {"TORY", text({u"1971"_s})},
        {"TRDA", text({u"3 May"_s})},
        {"TDAT", text({u"0503"_s})},
        {"IPLS", text({u"producer"_s, u"Ann"_s, u"producer"_s, u"Bob"_s, u"triangle"_s, u""_s})},
        {"TMOO", text({u"calm"_s})},
        {"TSST", text({u"first half"_s})},
        {"GRP1", text({u"group"_s})},
        {"PCNT", QByteArray("\0\0\0\5", 4)},
        {"POPM", QByteArray("other@example.org\0\xC4\0\0\0\7", 23)},
        {"TXXX", text({u""_s, u"without a name"_s})},
        {"COMM", "\1eng" + text({u"iTunNORM"_s, u" 000001"_s}).mid(1)},
        {"COMM", "\1eng" + text({u""_s, u"Mine"_s}).mid(1)},
        {"PRIV", QByteArray("owner\0\1\2\3", 9)},
        {"GEOB", QByteArray("\0application/x\0name\0\0\xFF\0\xFE", 24)},
        {"CHAP", chapter},
        {"XABC", QByteArray("anything\0\0", 10)},
        {"ZZZZ", "last"},
    };
    const std::string path = make(RawID3v2::tag(3, frames, 100));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));

    RawID3v2::Frames expected = frames;
    expected[0].second = text({u"New"_s});
    const QByteArray bytes = saved();
    // Compares order and content, so only the first frame may differ from what was stored.
    EXPECT_EQ(RawID3v2::frames(bytes), expected);
    EXPECT_EQ(bytes.mid(RawID3v2::size(bytes)), sound);
    // The song has two counters, 5 in PCNT and 7 in POPM. The one in PCNT is shown.
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_PlayCounter), "5");
}

TEST_F(MP3, ChangesOnlyWhatTheUserChangedInDetailedFields) {
    using RawID3v2::text;
    // The mark for UTF-8 is a literal of its own, because an octal escape takes up to three digits
    // and would swallow the first ones of the text.
    const std::string path = make(RawID3v2::tag(4, {{"TDRC",
                                                     "\3"
                                                     "2019-05-01T10:00"},
                                                    {"TDOR",
                                                     "\3"
                                                     "1971"},
                                                    {"TRCK",
                                                     "\3"
                                                     "03/012"}}));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    // The time of day and the zeros in "03/012" say more than the fields need. Saving the title
    // must not write these frames anew in a shorter form.
    EXPECT_EQ(RawID3v2::content(saved(), "TDRC"),
              "\3"
              "2019-05-01T10:00");
    EXPECT_EQ(RawID3v2::content(saved(), "TRCK"),
              "\3"
              "03/012");

    // Another version needs the year under its other name.
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New", "ID3v2.3.0"));
    EXPECT_EQ(saved()[3], 3);
    EXPECT_EQ(RawID3v2::content(saved(), "TYER"), text({u"2019"_s}));
}

TEST_F(MP3, ReadsTagsThatOthersWroteBadly) {
    using namespace RawID3v2;
    const QByteArray title = frame(4, "TIT2", "\3Title");
    // Long enough that the two ways to write a size differ. The frame has 305 bytes, stored
    // plainly as 01 31; read with seven bits a byte, as version 2.4 demands, that would be only
    // 177, and the title behind it would be missed.
    const QByteArray lyrics = "\3eng" + QByteArray(1, '\0') + QByteArray(300, 'l');
    // In the unsynchronised tag the zero byte after 0xFF is not counted in the size of the frame,
    // so it has to be removed before the title can be found. In the tag with a group and a length,
    // the flags 0x41 announce one byte for the group and four for the length 6 in front of the
    // text.
    const std::pair<const char*, QByteArray> tags[] = {
        {"an unknown encoding", tag(4, frame(4, "TCOM", "\x9F??") + title)},
        {"an empty text", tag(4, frame(4, "TIT3", QByteArray(2, '\0')) + title)},
        {"an empty frame in between", tag(4, frame(4, "TALB", {}) + title)},
        {"a plain size in version 2.4",
         tag(4, "USLT" + number(lyrics.size(), 8) + QByteArray(2, '\0') + lyrics + title)},
        {"UTF-16 without a mark", tag(3, frame(3, "TIT2", QByteArray("\1T\0i\0t\0l\0e\0", 11)))},
        {"UTF-8 called Latin-1", tag(3, frame(3, "TIT2", latin1({"Title"})))},
        {"an extended header",
         tag(3, number(6, 8) + QByteArray(6, '\0') + frame(3, "TIT2", latin1({"Title"})), 0, 0x40)},
        {"unsynchronised",
         tag(3, frame(3, "PRIV", "o\xFF") + QByteArray(1, '\0') + frame(3, "TIT2", latin1({"Title"})), 0,
             char(0x80))},
        {"a group and a length",
         tag(4, frame(4, "TIT2", "g" + number(6, 7) + "\3Title", QByteArray("\0\x41", 2)))},
        {"something in front of the tag", QByteArray(3000, '\0') + tag(4, title)},
        {"a second tag", tag(4, title) + tag(4, frame(4, "TIT2", "\3Stale"))},
    };
    for (const auto& [what, bytes] : tags) {
        const std::string path = make(bytes);
        EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Title") << what;
        ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New")) << what;
        EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "New") << what;
        EXPECT_TRUE(saved().endsWith(sound)) << what;
        // A second tag must not keep its old title, or a program that reads on would find it.
        EXPECT_FALSE(saved().contains("Stale"));
    }
}

TEST_F(MP3, ATagNeedNotBeUnsynchronisedBecauseItSaysSo) {
    using namespace RawID3v2;
    // The picture contains zero bytes behind 0xFF that are its own. Removing them without need
    // would damage it, so the bytes have to show whether the tag really was unsynchronised.
    const QByteArray picture("\xFF\xD8\xFF\xE0JFIF\xFF\0\xFF\0\0sharp", 18),
        cover = QByteArray("\0image/jpeg\0\3\0", 14) + picture;
    // As it is, and with the bytes that belong there.
    for (const QByteArray& escaped : {QByteArray("\xFF"), QByteArray("\xFF\0", 2)}) {
        for (const int version : {3, 4}) {
            const auto unsynchronised = [&](QByteArray bytes) { return bytes.replace('\xFF', escaped); };
            // Version 2.3 escapes the finished tag, so the sizes of its frames count the bytes
            // before that. Version 2.4 escapes the content of each frame, and the sizes count the
            // added zeros.
            const QByteArray frames =
                version == 3 ? unsynchronised(frame(3, "APIC", cover) + frame(3, "TPE1", text({u"Me"_s})))
                             : frame(4, "APIC", unsynchronised(cover)) +
                                   frame(4, "TPE1", unsynchronised(text({u"Me"_s})));
            // The second size is 16 MiB, far more than the frames need, so the claimed end of the
            // tag is of no help.
            for (const qsizetype claimed : {frames.size(), qsizetype(1 << 24)}) {
                // The size of a tag stands at 6, in four bytes of seven bits each.
                const std::string path =
                    make(tag(version, frames, 0, char(0x80)).replace(6, 4, number(claimed, 7)));
                ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
                const auto file = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForReading);
                EXPECT_EQ(file->getValue(VQTagKey_Title), "New");
                EXPECT_EQ(file->getValue(VQTagKey_Artist), "Me");
                const TagLib::ByteVector shown = VQTagLibPropertyFileReadFirstImage(*file);
                // The picture has to be the same, byte for byte, in all eight combinations of
                // escaping, version and claimed size.
                EXPECT_EQ(QByteArray(shown.data(), shown.size()), picture) << version << ", " << claimed;
                EXPECT_TRUE(saved().endsWith(sound));
            }
        }
    }
}

TEST_F(MP3, KeepsAllFramesWithPlainSizesInVersion24) {
    using namespace RawID3v2;
    const auto cover = [](qsizetype size) {
        return QByteArray("\0image/png\0\3\0\x89PNG", 18).leftJustified(size, 'p');
    };
    // The 200 bytes of the album are stored as C8, which has the high bit set and can only be a
    // plain size. The 258 of the comment are stored as 01 02, which could also mean 130, so this
    // frame alone does not settle how to read the sizes.
    const Frame title = {"TIT2", latin1({"Old"})}, album = {"TALB", latin1({QByteArray(199, 'a')})},
                comment = {"COMM", QByteArray("\0eng\0", 5).leftJustified(0x102, 'c')};
    const Frames tags[] = {
        {title,
         album,
         comment,
         {"APIC", cover(0x10203)}},        // the first long frame has a size that cannot be usual
        {title, comment, album},           // the last one
        {title, {"APIC", cover(0x10203)}}, // none
        {comment, {"APIC", cover(0x20304)}, title},
    };
    for (const Frames& frames : tags) {
        // Seven bytes are less than the header of a frame, so the reader must not look for a whole
        // one there.
        for (const qsizetype padding : {0, 7, 500}) {
            QByteArray bytes;
            // Frames made for version 2.3 have plain sizes. Put into a tag that says 2.4, they
            // look like the work of programs that ignored the change.
            for (const auto& [id, content] : frames) bytes += frame(3, id, content);
            const std::string path = make(tag(4, bytes, padding));
            ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
            Frames expected = frames;
            // The title is not always the first frame, so its place is looked up.
            expected[frames.indexOf(title)].second = latin1({"New"});
            // The sizes are written correctly now, and every frame must come back with its full
            // content.
            EXPECT_EQ(RawID3v2::frames(saved()), expected) << &frames - tags << ", " << padding;
        }
    }
}

TEST_F(MP3, ADamagedFrameHidesNothingBehindIt) {
    using namespace RawID3v2;
    const QByteArray title = frame(4, "TIT2", latin1({"Old"})), album = frame(4, "TALB", latin1({"Album"})),
                     composer = frame(4, "TCOM", latin1({"Somebody"})),
                     note = frame(4, "COMM", QByteArray("\0eng\0", 5) + QByteArray(300, 'n'));
    // One frame begins with a zero byte, as the free room behind the last frame does. The other
    // has a high bit in its size, which version 2.4 does not allow.
    QByteArray unnamed = album, highBit = composer;
    unnamed[0] = '\0';
    highBit[7] = char(highBit[7] | 0x80);
    QByteArray plainNote = note, endless = album;
    // The ten bytes of the header are not part of the size, which leaves 305. Written plainly that
    // is 01 31, and the usual reading would end after 177 bytes, in the middle of the note.
    plainNote.replace(4, 4, number(note.size() - 10, 8));
    endless[4] = '\xC6';
    // Looks like what is left of an older, longer tag in the free room: a few bytes that are
    // neither zeros nor a frame.
    const QByteArray older = QByteArray("\0\0x", 3) + QByteArray(20, '\0') + "older";
    // The second value is a run of bytes that must be in the saved file, and thus also shows the
    // new order. In the third row the size of the note is stored as 02 31, which read plainly
    // would be 561 and reach far into the leftovers. In the last row the plain size has been
    // replaced by the usual one.
    const std::pair<QByteArray, QByteArray> tags[] = {
        {title + unnamed + composer, composer + unnamed}, // others may stop reading there
        {title + highBit + album, composer + album},      // the size is the one that leads to a frame
        {title + note + older, note},                     // something in the free room makes it no longer
        {title + note + older, older},
        {title + plainNote + endless, note}, // a name is enough to tell where it ends
    };
    for (const auto& [before, after] : tags) {
        const std::string path = make(tag(4, before, 200));
        ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New title"));
        // The bytes are shown with percent signs, as a zero byte would end the message.
        EXPECT_TRUE(saved().contains(after)) << after.toPercentEncoding().constData();
        EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "New title");
        EXPECT_TRUE(saved().endsWith(sound));
    }
}

TEST_F(MP3, WhatStandsBehindADamagedFrameOutlivesTheLastText) {
    using namespace RawID3v2;
    // The size 01 02 03 04 leads far beyond the tag, so the end of this frame cannot be known from
    // it.
    const auto damaged = [](const QByteArray& id) { return id + "\x01\x02\x03\x04??"; };
    const QByteArray title = frame(3, "TIT2", latin1({"Old"})),
                     behind = damaged("TPE1") + frame(3, "TALB", latin1({"Album"}));
    std::string path = make(tag(3, title + behind));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, {}));
    // Without its title the tag has no text left that can be read, but it must not be dropped as
    // empty while there is an album behind the damage.
    EXPECT_TRUE(saved().startsWith(QByteArray("ID3\3", 4)) && saved().contains(behind));

    // Its frames have other names in other versions.
    const auto old = [](const QByteArray& id, const QByteArray& content) {
        // Frames of version 2.2 have names of three letters, sizes of three bytes and no flags, so
        // the highest byte of the number is cut off.
        return id + number(content.size(), 8).mid(1) + content;
    };
    const QByteArray picture = old("PIC", QByteArray("\0PNG\3\0\x89PNG\r\n\x1A\n", 14)),
                     unknown = old("CRM", "encrypted"),
                     oldBehind = "TP1\x7F\xFF\xFF?" + old("TAL", latin1({"Album"}));
    path = make(tag(2, old("TT2", latin1({"Old"})) + picture + unknown + oldBehind));
    // Saving without a format has to stay in version 2.2. The damaged part cannot be renamed, and
    // so the frames around it must keep their short names.
    for (const auto& [key, value] : {std::pair(VQTagKey_Title, "New"), {VQTagKey_Year, "1999"}}) {
        ASSERT_TRUE(saveSong(path, key, value));
        EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(key), value);
    }
    // The tag still says version 2.2, with no revision and no flags.
    EXPECT_TRUE(saved().startsWith(QByteArray("ID3\2", 4) + QByteArray(2, '\0')));
    EXPECT_TRUE(saved().contains(picture + unknown) && saved().contains(oldBehind));
    // Both saves must fail: one field has no frame in this version, and the other save would need
    // new names for bytes that cannot be taken apart.
    EXPECT_FALSE(saveSong(path, VQTagKey_Mood, "has no name there"));
    EXPECT_FALSE(saveSong(path, VQTagKey_Title, "New", "ID3v2.4.0"));
    // The refused saves must have left the damaged frame and the sound in the file.
    EXPECT_TRUE(saved().contains(oldBehind) && saved().endsWith(sound));
}

TEST_F(MP3, TheTagStandsInFrontOfEverything) {
    // Neither is a whole frame of sound, though both begin with the set bits that one begins with.
    // The first breaks off after three bytes.
    const QByteArray cutOffFrame = "\xFF\xFB\xA1", noFrame(4, '\xFF');
    for (const QByteArray& junk : {"rubbish" + QByteArray(500, '\0'), cutOffFrame, noFrame}) {
        const QByteArray tag = RawID3v2::tag(3, {{"TIT2", RawID3v2::latin1({"Old"})}}),
                         second = RawID3v2::tag(3, {{"TPE1", RawID3v2::latin1({"Artist"})}});
        // With no tag, one or two behind the junk, the result has to look the same.
        for (const QByteArray& tags : {QByteArray(), tag, tag + second}) {
            const std::string path = make(junk + tags);
            ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
            EXPECT_TRUE(saved().startsWith("ID3"));
            // The old tag has to leave its place behind the junk, so that only the new title is
            // left, while the junk itself stays right in front of the sound.
            EXPECT_EQ(saved().count("TIT2"), 1);
            EXPECT_TRUE(saved().endsWith(junk + sound));
        }
    }
}

TEST_F(MP3, ATagThatClaimsTheWholeFileCostsNoSound) {
    const QByteArray frames = RawID3v2::frame(3, "TIT2", QByteArray("\0Title", 6));
    // Writes the header by hand, since the size it claims must not fit the frames behind it.
    const auto claiming = [&](int size) {
        return "ID3\3" + QByteArray(2, '\0') + RawID3v2::number(size, 7) + frames;
    };
    // This claims 16 MiB, so the whole sound would count as part of the tag if the header were
    // believed.
    const std::string path = make(claiming(1 << 24));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Title");
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    EXPECT_TRUE(saved().endsWith(sound));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "New");

    // The file may grow until the claim is true.
    make("junk" + claiming(20'000) + RawID3v2::tag(3, frames));
    // Each text is as long as the false claim of 20'000 bytes. With the first or the second the
    // file has enough bytes to make the claim look true, and the title must still be found.
    for (const VQTagKey key : {VQTagKey_Title, VQTagKey_Lyrics})
        ASSERT_TRUE(saveSong(path, key, std::string(20'000, 'n')));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), std::string(20'000, 'n'));
    EXPECT_TRUE(saved().endsWith(sound));
}

TEST_F(MP3, AnExtendedHeaderThatClaimsTheWholeTagHoldsUpNobody) {
    constexpr char unsynchronisedAndExtended = '\xC0';
    // The extended header claims 100 bytes but only 96 follow, and the tag claims 1'000. Opening
    // the file has to come to an end all the same.
    const QByteArray tag = QByteArray("ID3\3\0", 5) + unsynchronisedAndExtended + RawID3v2::number(1'000, 7) +
                           RawID3v2::number(100, 8);
    const std::string path = folder.write(u"song.mp3"_s, tag + QByteArray(96, 'x')).toStdString();
    EXPECT_TRUE(VQTagFile::createWithPath(path));
}

TEST_F(MP3, ATagWithADamagedSizeDoesNotHideTheNextWhenThatGrows) {
    const QByteArray frames = RawID3v2::frame(4, "TIT2", RawID3v2::latin1({"Old"})) +
                              RawID3v2::frame(4, "TPE1", RawID3v2::latin1({"Me"}));
    const std::string title(10'000, 't');
    for (const QByteArray& first : {QByteArray(), RawID3v2::frame(4, "TALB", RawID3v2::latin1({"Album"}))}) {
        // Claims 20'000 bytes but holds one frame at most, with the proper tag right behind its 20
        // zeros. Once the title has 10'000 letters, that tag would lie inside the claimed room and
        // could be taken for a part of the first.
        const QByteArray damaged = "ID3\4" + QByteArray(2, '\0') + RawID3v2::number(20'000, 7) + first;
        const std::string path = make(damaged + QByteArray(20, '\0') + RawID3v2::tag(4, frames));
        ASSERT_TRUE(saveSong(path, VQTagKey_Title, title));
        EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), title);
        EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Artist), "Me");
        EXPECT_TRUE(saved().endsWith(sound));
    }

    // Nor does one whose size is no number swallow the sound when it becomes the first.
    QByteArray noNumber = RawID3v2::tag(4, frames);
    // The high bit is not allowed in a byte of the size.
    noNumber[8] = '\xF7';
    // An empty title takes the only text out of the first tag, so that tag goes and the one with
    // the bad size stands at the start of the file.
    ASSERT_TRUE(
        saveSong(make(RawID3v2::tag(4, RawID3v2::frame(4, "TIT2", RawID3v2::latin1({"Old"}))) + noNumber),
                 VQTagKey_Title, {}));
    // The size of what now comes first is 0, so a program that trusts it skips the header and
    // nothing else.
    EXPECT_EQ(saved().mid(6, 4), QByteArray(4, '\0'));

    // Some programs read on behind a damaged frame.
    const QByteArray damaged = "PRIV" + RawID3v2::number(1 << 20, 8) + QByteArray(2, '\0') + "owner" +
                               RawID3v2::frame(3, "TALB", RawID3v2::latin1({"Album"}));
    const std::string path = make(RawID3v2::tag(3, damaged) + RawID3v2::tag(4, frames));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, title));
    EXPECT_TRUE(saved().contains(damaged));
}

TEST_F(MP3, KeepsPeopleWhenTheVersionChanges) {
    using RawID3v2::text;
    // Version 2.4 has TIPL for the people behind a song and TMCL for the musicians, while 2.3 has
    // IPLS for both. This tag holds all three, and they contradict each other.
    const std::string path =
        make(RawID3v2::tag(4, {{"TIPL", text({u"producer"_s, u"Ann"_s})},
                               {"TMCL", text({u"guitar"_s, u"Gil"_s, u"producer"_s, u"Pia"_s})},
                               {"IPLS", text({u"producer"_s, u"old Ann"_s, u"producer"_s, u"Bob"_s,
                                              u"guitar"_s, u"Gil"_s, u"mix"_s, u"Max"_s})}}));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New", "ID3v2.3.0"));
    // Every role is listed once. Ann from TIPL goes before old Ann, Bob and the Pia of TMCL, Gil
    // is not doubled, and Max is kept because only the old IPLS names a mixer.
    EXPECT_EQ(RawID3v2::content(saved(), "IPLS"),
              text({u"producer"_s, u"Ann"_s, u"guitar"_s, u"Gil"_s, u"mix"_s, u"Max"_s}));
    // The list of the other version is still there for programs that look for that one.
    ASSERT_TRUE(saveSong(path, VQTagKey_Arranger, "Ada"));
    EXPECT_EQ(RawID3v2::content(saved(), "TIPL"), text({u"producer"_s, u"Ann"_s, u"ARRANGER"_s, u"Ada"_s}));
    // Takes Ada out again, so that the lists below show only what the change of version does.
    ASSERT_TRUE(saveSong(path, VQTagKey_Arranger, {}));

    ASSERT_TRUE(VQTagFile::createWithPath(path, VQTagFile::ForWriting)->save(TagFormat_ID3v24));
    // Back in version 2.4, the mixer from IPLS joins TIPL, while TMCL still has its Pia, who was
    // not in IPLS. IPLS itself goes once its people are in the other lists.
    EXPECT_EQ(RawID3v2::content(saved(), "TIPL"), RawID3v2::latin1({"producer", "Ann", "mix", "Max"}));
    EXPECT_EQ(RawID3v2::content(saved(), "TMCL"), RawID3v2::latin1({"guitar", "Gil", "producer", "Pia"}));
    EXPECT_TRUE(RawID3v2::content(saved(), "IPLS").isEmpty());
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Mixer), "Max");
}

TEST_F(MP3, AnyTextReadsBackAsItWasWritten) {
    const std::string path = make({});
    // The same file goes through all formats, so each save also has to cope with what the one
    // before left in it.
    for (const std::string& format : tagFormatsOf(TagFormat_MP3File)) {
        // The third text begins with the Latin-1 bytes C3 A9, which would also be the UTF-8 for é
        // and must not be taken for it. The last one lies beyond 16 bits and needs two units in
        // UTF-16.
        for (const char* text : {"plain", "Beyonc\u00e9", "\u00c3\u00a9 is no accent",
                                 "\u041d\u043e\u0447\u044c", "\U0001F3B5"}) {
            ASSERT_TRUE(saveSong(path, VQTagKey_Title, text, format));
            EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), text) << format;
        }
    }
}

TEST_F(MP3, TextsOfStoredFramesFollowTheVersion) {
    const std::string path = make(RawID3v2::tag(4, {{"WXXX",
                                                     "\3"
                                                     "Стр" +
                                                         QByteArray(1, '\0') + "http://example.com"}}));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New", "ID3v2.3.0"));
    // Only the description is a text with an encoding. It ends with two zero bytes in UTF-16,
    // while the address behind it stays in single bytes.
    EXPECT_EQ(RawID3v2::content(saved(), "WXXX"),
              RawID3v2::text({u"Стр"_s}) + QByteArray(2, '\0') + "http://example.com");
}

TEST_F(MP3, ASongWithTheSmallTagOnlyGetsAnotherWhenThatHasNoRoom) {
    // The parts add up to the 128 bytes of such a tag: 3 for "TAG", 30 for the title, 30 for the
    // artist, 64 for the other fields and 1 for the genre.
    const QByteArray id3v1 = "TAG" + QByteArray("Old title").leftJustified(30, ' ') +
                             QByteArray("Somebody").leftJustified(30, '\0') + QByteArray(64, '\0') + '\xFF';
    const std::string path = make({}, id3v1);
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New title"));
    // A title of at most 30 characters fits, so it is changed in place and no ID3v2 tag is added.
    // Zero bytes fill the field where there were spaces.
    EXPECT_EQ(saved(),
              sound + QByteArray(id3v1).replace(3, 30, QByteArray("New title").leftJustified(30, '\0')));

    // Programs that find the new tag do not look into the old one any more.
    const std::string longTitle = "A title of more than thirty characters";
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, longTitle));
    EXPECT_EQ(RawID3v2::content(saved(), "TPE1"), RawID3v2::latin1({"Somebody"}));
    // The small tag keeps the first 30 characters, which stand right behind its "TAG".
    EXPECT_EQ(saved().right(125).left(30), QByteArray::fromStdString(longTitle).left(30));
    EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "ID3v2.4.0, ID3v1");

    // A text that it cannot hold is no reason for such a tag.
    auto file = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting);
    // Only the title is left then, in letters that the small tag cannot hold, so there would be
    // nothing to put into it.
    for (const VQTagKey key : {VQTagKey_Artist, VQTagKey_Genre}) file->setValue(key, {});
    file->setValue(VQTagKey_Title, "Ночь");
    ASSERT_TRUE(file->save(TagFormat_ID3v1));
    EXPECT_EQ(file->currentFormatFlags(), 0x0101u);
    // The sound reaches to the end of the file, so the ID3v1 tag is gone.
    EXPECT_EQ(saved().mid(RawID3v2::size(saved())), sound);
    file.reset();

    // A comment may stand where others have the track.
    const QByteArray comment(30, 'c');
    // The comment begins at 97 and fills all 30 bytes. A track would need the last two of them.
    make({}, QByteArray(id3v1).replace(97, 30, comment));
    ASSERT_TRUE(saveSong(path, VQTagKey_Track, "7"));
    // The comment is not cut for the track, so the 7 has to be kept in another tag.
    EXPECT_EQ(saved().right(31).left(30), comment);
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Track), "7");
}

TEST_F(MP3, AnAPETagFollowsTheFieldsThatItHas) {
    // Writes only the lowest byte of the number, which is enough for values up to 255.
    const auto little = [](int value) { return QByteArray(1, char(value)) + QByteArray(3, '\0'); };
    const auto item = [&](const QByteArray& name, const QByteArray& value) {
        return little(value.size()) + little(0) + name + '\0' + value;
    };
    // The size counts the items and the 32 bytes of this footer. Two items of 20 bytes would give
    // 72.
    const auto ape = [&](const QByteArrayList& items) {
        return items.join() + "APETAGEX" + little(0xD0) + little(items.join().size() + 32) +
               little(items.size()) + QByteArray(12, '\0');
    };
    const QByteArray gain = item("MP3GAIN_UNDO", "+003,+003,N");
    const std::string path = make({}, ape({item("TITLE", "Old"), gain}));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    ASSERT_TRUE(saveSong(path, VQTagKey_Artist, "Me"));
    // The title changes because the tag has one, but no artist is added to it. The item of the
    // other program stays behind it unchanged.
    EXPECT_EQ(saved().mid(RawID3v2::size(saved())), sound + ape({item("TITLE", "New"), gain}));
    ASSERT_TRUE(VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting)->stripTags());
    EXPECT_EQ(saved(), sound);

    // The second item claims 99 bytes and has four, so the list cannot be taken apart. Such a tag
    // has to stay as it is, even with its old title.
    const QByteArray damaged = ape({item("TITLE", "Old"), little(99) + little(0) +
                                                              QByteArray("Year\0"
                                                                         "1999",
                                                                         9)});
    make({}, damaged);
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    EXPECT_TRUE(saved().endsWith(sound + damaged));

    // The "TAG" in its own name stands where that of an ID3v1 tag would.
    const auto end = [&](char kind) {
        return "APETAGEX" + little(0xD0) + little(99) + little(1) + QByteArray(3, '\0') + kind +
               QByteArray(8, '\0');
    };
    const QByteArray misleading = end('\xA0') + item("Comment", QByteArray(51, 'c')) + end('\x80');
    // The last 128 bytes have to begin at the fourth letter of "APETAGEX", which is where "TAG"
    // stands. With any other length the test would prove nothing.
    ASSERT_EQ(misleading.size(), 131);
    make({}, misleading);
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    EXPECT_TRUE(saved().endsWith(sound + misleading));
}

TEST_F(MP3, AnOldTagKeepsEverythingInItsNewForm) {
    const QByteArray cover = "\x89PNG\r\n\x1A\n";
    const auto old = [](const QByteArray& id, const QByteArray& content) {
        return id + RawID3v2::number(content.size(), 8).mid(1) + content;
    };
    const QByteArray rating = QByteArray("other@example.org\0\xC4\0\0\0\7", 23), played("\0\0\0\5", 4),
                     comment = '\0' + QByteArray("eng") + '\0' + "note",
                     volume = '\0' + QByteArray("engiTunNORM") + '\0' + "1";
    // The day 0304 means 3 April, and the picture names its format as "PNG", where later versions
    // have a MIME type.
    const QByteArray frames = old("TT2", RawID3v2::latin1({"Old"})) + old("TYE", RawID3v2::latin1({"2010"})) +
                              old("TDA", RawID3v2::latin1({"0304"})) +
                              old("TP1", RawID3v2::text({u"Ночь"_s})) + old("COM", volume) +
                              old("COM", comment) + old("CNT", played) + old("POP", rating) +
                              old("PIC", QByteArray("\0PNG\3\0", 6) + cover);
    const std::string path = make(RawID3v2::tag(2, frames));
    EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "ID3v2.2.0");
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    // Every frame gets its longer name and keeps its place, the Russian artist turns from UTF-16
    // into UTF-8, and the picture gets "image/png". Year and day stay and are also joined to
    // 2010-04-03 in a new frame at the end.
    EXPECT_EQ(RawID3v2::frames(saved()),
              (RawID3v2::Frames{{"TIT2", RawID3v2::latin1({"New"})},
                                {"TYER", RawID3v2::latin1({"2010"})},
                                {"TDAT", RawID3v2::latin1({"0304"})},
                                {"TPE1", "\3Ночь"},
                                {"COMM", volume},
                                {"COMM", comment},
                                {"PCNT", played},
                                {"POPM", rating},
                                {"APIC", QByteArray("\0image/png\0\3\0", 13) + cover},
                                {"TDRC", RawID3v2::latin1({"2010-04-03"})}}));
}

TEST_F(MP3, StripsEveryTag) {
    const std::string path =
        make(RawID3v2::tag(4, RawID3v2::frame(4, "TIT2", "\3Title")), "TAG" + QByteArray(125, 'x'));
    auto file = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting);
    ASSERT_TRUE(file->stripTags());
    EXPECT_EQ(saved(), sound);
    // The flags have lost the bit 0x0100 that they had in the earlier test, where the file kept an
    // ID3v2 tag.
    EXPECT_EQ(file->currentFormatFlags(), 0x0001u);
    // Lets go of the file before make() writes another one to the same path.
    file.reset();

    // Also one that claims more than the file has.
    make("ID3\3" + QByteArray(2, '\0') + RawID3v2::number(1 << 24, 7) +
         RawID3v2::frame(3, "TIT2", RawID3v2::latin1({"Title"})) + QByteArray(50, '\0'));
    // The size cannot tell where this tag ends, so stripping has to stop by itself where the sound
    // begins.
    ASSERT_TRUE(VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting)->stripTags());
    EXPECT_EQ(saved(), sound);
}

TEST_F(MP3, AnotherKindOfFileIsNoMP3) {
    for (const char* head : {"fLaC", "RIFF\20\0\0\0WAVEfmt ", "OggS"}) {
        // Only the first four bytes of each head are used, so these must be enough to tell the
        // kind, whatever the name says.
        const std::string path =
            folder.write(u"other.mp3"_s, QByteArray(head, 4) + QByteArray(100, '\0')).toStdString();
        EXPECT_FALSE(VQTagFile::createWithPath(path)) << head;
    }
    // No tag goes in front of a text, either.
    const std::string text = folder.write(u"text.mp3"_s, "export PATH\n").toStdString();
    // Opened for writing, a file without tags is accepted if it has sound, as in the first test. A
    // text must be refused here, or a save would put a tag in front of it.
    EXPECT_FALSE(VQTagFile::createWithPath(text, VQTagFile::ForWriting));
    EXPECT_FALSE(VQTagFile::createWithPath(folder.path(u"missing.mp3"_s).toStdString()));
    EXPECT_FALSE(VQTagFile::createWithPath(folder.path().toStdString()));
    // Only what follows the last dot counts, in capitals or not.
    EXPECT_TRUE(VQTagFileIsSupportedExtension("/a/song..MP3"));
    EXPECT_FALSE(VQTagFileIsSupportedExtension("/a/song.ogg"));
}
