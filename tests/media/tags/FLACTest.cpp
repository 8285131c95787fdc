/*
 * Assembles FLAC files from the test sound and hand-made metadata blocks, changes tags through the
 * library and compares the blocks and the sound that come out. make() writes the song and notes
 * its sound, the test saves, and parse() takes the result apart again. As make() always writes the
 * same song.flac, a path from an earlier call leads to the newest song. Some tests work on a
 * XiphComment alone, without a file.
 */
#include <flacpicture.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/RawID3v2.h"
#include "tags/SaveSong.h"
#include "tags/VQTagLibPropertyFile.h"
#include "tags/XiphComment.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

namespace {

struct Block {
    int type;
    QByteArray data;
    bool operator==(const Block&) const = default;
};

// The comment block counts with the lowest byte first, unlike the heads of the blocks: 9 becomes
// 09 00 00 00.
QByteArray littleNumber(qsizetype value) {
    QByteArray bytes = RawID3v2::number(value, 8);
    std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

class FLAC : public testing::Test {
  protected:
    // The sound of the test file with its stream info and other blocks.
    std::string make(const QList<Block>& blocks, const QByteArray& tag = {}) {
        const QByteArray music = TempFolder::readFile(TestMedia::path(u"music.flac"_s));
        const auto [all, soundStart] = parse(music);
        sound = music.mid(soundStart);
        QByteArray bytes = tag + "fLaC";
        // The stream info has to come first and must fit the sound, so it is taken from the test
        // file.
        QList<Block> written = {all[0]};
        written += blocks;
        for (const Block& block : written) {
            QByteArray head = RawID3v2::number(block.data.size(), 8);
            // The head has 32 bits: one marks the last block, 7 hold the type and 24 the size. The
            // top byte of the size is overwritten here, so data must stay below 16 MB. The last
            // block is known by its address, as two blocks may be equal.
            head[0] = char(block.type | (&block == &written.last() ? 0x80 : 0));
            bytes += head + block.data;
        }
        return folder.write(u"song.flac"_s, bytes + sound).toStdString();
    }

    static std::pair<QList<Block>, qsizetype> parse(const QByteArray& file) {
        QList<Block> blocks;
        // Skips an ID3 tag in front and the four letters "fLaC".
        qsizetype position = RawID3v2::size(file) + 4;
        for (bool isLast = false; !isLast;) {
            isLast = file[position] & 0x80;
            // Four bytes are read, and the mask takes off the one with flag and type.
            const qsizetype size = RawID3v2::readNumber(file, position, 8) & 0xFFFFFF;
            blocks.append({file[position] & 0x7F, file.mid(position + 4, size)});
            position += 4 + size;
        }
        return {blocks, position};
    }
    QByteArray saved() const { return folder.read(u"song.flac"_s); }

    static QByteArray comment(const QByteArrayList& entries) {
        QByteArray bytes = littleNumber(6) + "vendor" + littleNumber(entries.size());
        for (const QByteArray& entry : entries) bytes += littleNumber(entry.size()) + entry;
        return bytes;
    }
    static QByteArray picture(const QByteArray& title, const QByteArray& bytes) {
        TagLib::FLAC::Picture picture;
        picture.setDescription(title.constData());
        picture.setMimeType("image/png");
        picture.setColorDepth(24);
        picture.setData(TagLib::ByteVector(bytes.constData(), unsigned(bytes.size())));
        const TagLib::ByteVector data = picture.render();
        return QByteArray(data.data(), data.size());
    }

    TempFolder folder;
    QByteArray sound;
};

} // namespace

TEST_F(FLAC, KeepsEverythingElseWhenTheTitleChanges) {
    const QByteArray png = "\x89PNG\r\n\x1A\n";
    // Entries that are not UTF-8, lack a separator or share a name must come back byte for byte.
    QList<Block> blocks = {
        {3, QByteArray(36, 's')},
        {4, comment({"Title=Old", "date=2019-05-01", "TRACKNUMBER=03", "TRACKTOTAL=12",
                     "DESCRIPTION=not the comment", "COMMENT=mine", "My_Own=\xFF not UTF-8", "my_own=second",
                     "no separator", "REPLAYGAIN_TRACK_GAIN=-6 dB"})},
        {2, "APPLdata"},
        {6, picture("front", png + "1")},
        {6, picture("back", png + "2")},
        {6, picture("unknown", "??")},
        {1, QByteArray(100, '\0')},
    };
    const std::string path = make(blocks);
    const qsizetype size = saved().size();
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "A new title"));
    // The entry grows from 9 to 17 bytes and the padding at the end gives up the same 8, so
    // neither the length of the file nor the place of the sound changes. The name keeps its
    // spelling, "Title".
    blocks[1].data.replace(littleNumber(9) + "Title=Old", littleNumber(17) + "Title=A new title");
    blocks.last().data.chop(8);
    const auto [savedBlocks, soundStart] = parse(saved());
    EXPECT_EQ(savedBlocks.mid(1), blocks);
    EXPECT_EQ(saved().mid(soundStart), sound);
    EXPECT_EQ(saved().size(), size);
}

// Others go by the size in front.
TEST_F(FLAC, APictureWithAWrongSizeGetsTheRightOne) {
    const QList<Block> blocks = {
        {4, comment({"TITLE=Old"})}, {6, picture("front", "\x89PNG")}, {1, QByteArray(100, '\0')}};
    const std::string path = make(blocks);
    QByteArray song = saved();
    // The byte before the data is the lowest of the block's size. The picture has 50 bytes and now
    // claims 100, so that its end seems to lie in the padding.
    const qsizetype size = song.indexOf(blocks[1].data) - 1;
    song[size] = char(song[size] + 50);
    folder.write(u"song.flac"_s, song);
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    EXPECT_EQ(parse(saved()).first.mid(2), blocks.mid(1));
}

TEST_F(FLAC, EveryFieldReadsBackWhatWasWritten) {
    const std::string path = make({});
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        file->setTagValue(sampleValue(key), VQTagKey(key));
    // 0 names no format, and a file without tags gets a Vorbis comment.
    ASSERT_TRUE(file->save(0));
    const auto again = VQTagFile::createWithPath(path);
    EXPECT_EQ(again->tagFormat(), "Vorbis");
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        EXPECT_EQ(again->getTagValue(VQTagKey(key)), sampleValue(key)) << key;
    // The same object goes on after its own save; with the last field cleared no tag remains.
    for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
        file->setTagValue({}, VQTagKey(key));
    ASSERT_TRUE(file->save(0));
    EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "No tags");
}

TEST_F(FLAC, ReadsTheFieldsOfOtherPrograms) {
    // Values that are split or repeated come together: artists are joined with "; ", album artists
    // with a space. Of two ratings RATING wins: 60 of 100 gives 3 of 5, whatever stands next to
    // it.
    const std::tuple<QByteArrayList, VQTagKey, const char*> fields[] = {
        {{"TRACKNUMBER=3", "TRACKTOTAL=12"}, VQTagKey_Track, "3/12"},
        {{"TRACKNUMBER=3/12"}, VQTagKey_Track, "3/12"},
        {{"TRACKNUM=5"}, VQTagKey_Track, "5"},
        {{"artist=A", "ARTIST=B"}, VQTagKey_Artist, "A; B"},
        {{"ALBUMARTIST=A", "ALBUMARTIST=B"}, VQTagKey_AlbumArtist, "A B"},
        {{"RATING WMP=40", "RATING=60"}, VQTagKey_Rating, "3"},
        {{"RATING WMP=255"}, VQTagKey_Rating, "5"},
        {{"ORGANIZATION=Label"}, VQTagKey_Label, "Label"},
    };
    for (const auto& [entries, key, text] : fields)
        EXPECT_EQ(VQTagFile::createWithPath(make({{4, comment(entries)}}))->getTagValue(key), text)
            << entries[0].toStdString();
}

TEST_F(FLAC, ReadsACommentThatClaimsTooMuch) {
    // The comment claims 4,294,967,295 entries, of which the first is whole. An entry that says
    // 999 but has 8 bytes still counts, while three bytes are too few even for a length.
    const QByteArray start = littleNumber(0) + littleNumber(0xFFFFFFFF) + littleNumber(7) + "TITLE=T";
    for (const QByteArray& rest : {littleNumber(999) + "ARTIST=A", QByteArray("cut")}) {
        const QByteArray bytes = start + rest;
        const XiphComment comment(TagLib::ByteVector(bytes.constData(), unsigned(bytes.size())));
        EXPECT_THAT(comment.values("TITLE"), ElementsAre("T"));
        EXPECT_EQ(comment.fieldCount(), rest == "cut" ? 1 : 2);
    }
}

TEST_F(FLAC, StoresValuesWhereOthersLookForThem) {
    XiphComment comment;
    comment.write(VQTagKey_Track, "3/12");
    comment.write(VQTagKey_Artist, "A; B");
    comment.write(VQTagKey_Rating, "3");
    EXPECT_THAT(comment.values("tracknumber"), ElementsAre("3/12"));
    EXPECT_THAT(comment.values("TRACKTOTAL"), ElementsAre("12"));
    EXPECT_THAT(comment.values("ARTIST"), ElementsAre("A", "B"));
    // The same 3 of 5 on two scales: 3 * 20 = 60 here and 3 * 51 = 153 below.
    EXPECT_THAT(comment.values("RATING"), ElementsAre("60"));
    EXPECT_THAT(comment.values("RATING WMP"), ElementsAre("153"));
    // Without a total in the new value the old one has to go.
    comment.write(VQTagKey_Track, "3");
    EXPECT_TRUE(comment.values("TRACKTOTAL").empty());
    comment.setValues("TOTALTRACKS", {"12"}); // where others keep it
    comment.write(VQTagKey_Track, "4/10");
    EXPECT_THAT(comment.values("TRACKNUMBER"), ElementsAre("4/10"));
    EXPECT_THAT(comment.values("TOTALTRACKS"), ElementsAre("10"));
    comment.write(VQTagKey_Track, "0/10"); // the total outlives the number
    EXPECT_EQ(comment.read(VQTagKey_Track), "0/10");
}

TEST_F(FLAC, EveryNameOfAFieldIsWrittenAndCleared) {
    XiphComment comment;
    comment.setValues("LABEL", {"A"});
    comment.setValues("PUBLISHER", {"B"});
    comment.write(VQTagKey_Label, "C");
    // ORGANIZATION was not there and is written too, so that a reader finds the same label
    // whichever name it knows.
    for (const char* name : {"LABEL", "PUBLISHER", "ORGANIZATION"})
        EXPECT_THAT(comment.values(name), ElementsAre("C")) << name;
    comment.write(VQTagKey_Label, "");
    EXPECT_TRUE(comment.isEmpty());
}

TEST_F(FLAC, HasID3TagsOnlyWhenAsked) {
    // The length 21 is given because the picture frame holds zero bytes, at the first of which a
    // plain literal would end.
    const RawID3v2::Frames frames = {{"TIT2", RawID3v2::text({u"From ID3"_s})},
                                     {"PRIV", "kept"},
                                     {"APIC", QByteArray("\0image/png\0\3\0\x89PNG\r\n\x1A\n", 21)}};
    const std::string path = make({{4, comment({"ARTIST=Xiph"})}}, RawID3v2::tag(3, frames));
    EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "Vorbis, ID3v2.3.0");
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "From ID3");
    // No formats are named, so the ID3 tag stays and gets the album behind its other frames.
    ASSERT_TRUE(saveSong(path, VQTagKey_Album, "Album"));
    EXPECT_EQ(RawID3v2::frames(saved()), (frames + RawID3v2::Frames{{"TALB", RawID3v2::text({u"Album"_s})}}));

    // What only a removed tag had goes to the others.
    ASSERT_TRUE(saveSong(path, VQTagKey_Album, "Other", "Vorbis"));
    EXPECT_TRUE(saved().startsWith("fLaC"));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "From ID3");
    EXPECT_TRUE(VQTagFile::createWithPath(path)->hasimg());
    ASSERT_TRUE(saveSong(path, VQTagKey_Album, "Third", "Vorbis, ID3v1"));
    // ID3v1 takes the last 128 bytes.
    EXPECT_TRUE(saved().chopped(128).endsWith(sound));

    // Now the title stands in the ID3 tag alone, and clearing it must not let it come back from
    // there.
    make({}, RawID3v2::tag(3, {{"TIT2", RawID3v2::text({u"From ID3"_s})}}));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, {}));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "");

    const auto file = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting);
    ASSERT_TRUE(file->stripTags());
    EXPECT_EQ(file->currentFormatFlags(), TagFormat_FLACFile);
    EXPECT_TRUE(saved().endsWith(sound));
    ASSERT_TRUE(file->save(TagFormat_ID3v23));
    EXPECT_EQ(file->currentFormatFlags(), 0x0010u);
}

TEST_F(FLAC, ReplacesTheFirstPicture) {
    const std::string path =
        make({{6, picture("old", "\x89PNG\r\n\x1A\n")}, {6, picture("second", "\x89PNG\r\n\x1A\n")}});
    const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    QImage image(60, 40, QImage::Format_RGB32);
    image.fill(Qt::red);
    VQTagLibPropertyImageAttributes attributes;
    attributes.title = "new";
    file->setimg(image, &attributes);
    ASSERT_TRUE(file->save(0));
    VQTagLibPropertyImageAttributes found;
    EXPECT_EQ(VQTagFile::createWithPath(path)->getimg(&found).size(), QSize(60, 40));
    EXPECT_EQ(found.title, "new");
    EXPECT_EQ(found.width, 60);
    EXPECT_EQ(found.mimeType, "image/jpeg");
    // Block 0 is the stream info and 1 the new picture, so the second old one stands at 2,
    // unchanged.
    EXPECT_EQ(parse(saved()).first[2].data, picture("second", "\x89PNG\r\n\x1A\n"));
}

TEST_F(FLAC, ShowsTheFrontCoverAndReplacesItAlone) {
    const QByteArray png = "\x89PNG\r\n\x1A\n";
    const auto typed = [&](char type, const QByteArray& bytes) {
        // The block starts with the picture type in four bytes, the highest first, so byte 3 holds
        // a small number.
        return picture("p", bytes).replace(3, 1, {&type, 1});
    };
    // The front cover stands second in the file, so taking the first picture would not do.
    const std::string path =
        make({{6, typed(4, png + "back")}, {6, typed(3, png + "front")}, {6, typed(0, png + "other")}});
    auto file = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting);
    EXPECT_EQ(VQTagLibPropertyFileReadFirstImage(*file), TagLib::ByteVector("\x89PNG\r\n\x1A\nfront"));
    file->setImage(TagLib::ByteVector("\x89PNG\r\n\x1A\nnew"), nullptr);
    ASSERT_TRUE(file->save(0));
    EXPECT_FALSE(saved().contains("front"));
    // An empty image removes the front cover alone, and the two others remain.
    file->setImage({}, nullptr);
    ASSERT_TRUE(file->save(0));
    EXPECT_FALSE(saved().contains(png + "new"));
    EXPECT_EQ(saved().count(png), 2);
    // Lets go of the song before make() writes it anew.
    file.reset();

    // One that stands in the comment.
    const QByteArray inComment = "METADATA_BLOCK_PICTURE=" + typed(3, png + "front").toBase64();
    make({{4, comment({inComment, "TITLE=T"})}});
    ASSERT_TRUE(VQTagFile::createWithPath(path)->hasimg());
    const auto again = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
    again->setimg({});
    ASSERT_TRUE(again->save());
    EXPECT_FALSE(VQTagFile::createWithPath(path)->hasimg());
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "T");
}

TEST_F(FLAC, RefusesAPictureThatFitsIntoNoBlock) {
    const std::string path = make({{4, comment({"TITLE=T"})}});
    // The size of a block has 24 bits, which allows 16,777,215 bytes. The save has to fail without
    // leaving a trace, since the file is compared as a whole.
    const QByteArray before = saved(), large = "\x89PNG\r\n\x1A\n" + QByteArray(17'000'000, 'x');
    const auto file = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting);
    file->setImage(TagLib::ByteVector(large.constData(), unsigned(large.size())), nullptr);
    EXPECT_FALSE(file->save(0));
    EXPECT_NE(file->failure().find("16 MB"), std::string::npos);
    EXPECT_EQ(saved(), before);
}
