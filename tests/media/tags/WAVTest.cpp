/*
 * Builds WAVE files byte by byte, edits their tags through saveSong() or an open tag file, and
 * compares the bytes on disk with the expected ones. The fixture takes a real file apart into its
 * format and its sound, and the tests put these together again with lists, tags or damage around
 * them. write() adds the RIFF header and returns the path, and saved() reads that file afresh, so
 * its result changes with each save.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "support/SizeLimit.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/RIFFInfo.h"
#include "tags/RawID3v2.h"
#include "tags/SaveSong.h"
#include "tags/VQTagLibPropertyFile.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// RIFF has the lowest byte first and ID3v2 the highest, so the bytes are turned round: 500 is F4
// 01 00 00 here.
QByteArray number(qsizetype value) {
    QByteArray bytes = RawID3v2::number(value, 8);
    std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

// The size leaves out the zero that pads odd content: an INAM with "Old" says 3 but takes 8 + 3 +
// 1 = 12 bytes.
QByteArray chunk(const QByteArray& id, const QByteArray& content) {
    return id + number(content.size()) + content + QByteArray(content.size() % 2, '\0');
}

QByteArray info(const QByteArray& entries) {
    return chunk("LIST", "INFO" + entries);
}

class WAV : public testing::Test {
  protected:
    // The size counts WAVE but not RIFF and itself, so it is the size of the file less 8. Each
    // call writes the same song.wav, so a path from an earlier call stays good.
    std::string write(const QByteArray& chunks) {
        return folder.write(u"song.wav"_s, "RIFF" + number(chunks.size() + 4) + "WAVE" + chunks)
            .toStdString();
    }
    QByteArray saved() const { return folder.read(u"song.wav"_s); }
    QStringList files() const { return QDir(folder.path()).entryList(QDir::Files); }

    TempFolder folder;
    // The test file is nothing but the format of the sound and the sound.
    const QByteArray music = TempFolder::readFile(TestMedia::path(u"music.wav"_s));
    // The format chunk begins behind the 12 bytes of the RIFF header and takes 8 + 16; the sound
    // follows the next 8. Members are initialised in the order of declaration, so music has to
    // stand before these.
    const QByteArray format = music.mid(12, 24), soundChunk = music.mid(36), sound = music.mid(44);
};

} // namespace

TEST_F(WAV, KeepsEverythingElseWhenTheTitleChanges) {
    const QByteArray labels = chunk("LIST", "adtl" + chunk("labl", "\1\0\0\0Chorus")),
                     before = chunk("bext", QByteArray(603, 'b')) + format,
                     after = chunk("cue ", QByteArray(28, 'c')) + labels;
    const QByteArray list = info(chunk("INAM", "Old") + chunk("IXYZ", "\xFF mine") +
                                 chunk("ICRD", "2019-05-01")),
                     tag = RawID3v2::tag(3, {{"TIT2", RawID3v2::text({u"Old"_s})}, {"PRIV", "kept"}});
    const std::string path = write(before + list + soundChunk + after + chunk("id3 ", tag));
    // The list stands before the sound and must not push it away. So it moves to the end, and JUNK
    // fills its old place: its content is 8 bytes shorter than the list because its own header
    // takes 8.
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "Ночь"));
    // The sound stays where it was.
    EXPECT_TRUE(saved().mid(12).startsWith(before + chunk("JUNK", QByteArray(list.size() - 8, '\0')) +
                                           soundChunk + after + "id3 "));
    EXPECT_TRUE(saved().endsWith(info(chunk("INAM", QByteArray("Ночь") + '\0') + chunk("IXYZ", "\xFF mine") +
                                      chunk("ICRD", "2019-05-01"))));
    EXPECT_EQ(RawID3v2::content(saved().mid(saved().lastIndexOf("id3 ") + 8), "PRIV"), "kept");
    EXPECT_EQ(saved().mid(4, 4), number(saved().size() - 8));

    // stripTags() changes the file without a save(). Both the id3 chunk and the list go, so the
    // chunks that stood before them end the file.
    const auto file = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting);
    ASSERT_TRUE(file->stripTags());
    EXPECT_EQ(file->currentFormatFlags(), 0x0004u);
    EXPECT_TRUE(saved().endsWith(soundChunk + after));
}

TEST_F(WAV, ADamagedTextTakesNobodysPlace) {
    // The entry claims 1048576 bytes, but only 8 follow. It has to stay as it is, and so does the
    // good ISBJ before it.
    const QByteArray damaged = "ISBJ" + number(1 << 20) + "rubbish!";
    const std::string path =
        write(info(chunk("INAM", "Old") + chunk("ISBJ", "Trains") + damaged) + music.mid(12));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    EXPECT_TRUE(saved().contains(chunk("ISBJ", "Trains") + damaged));

    // Without its title the list has no proper entry left, yet it may not be dropped: the last
    // bytes form none, as "rubb" would be a size far beyond the 3 bytes behind it.
    write(format + soundChunk + info(chunk("INAM", "Old") + "\1\2\3\4rubbish"));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, {}));
    EXPECT_TRUE(saved().contains("rubbish"));
}

TEST_F(WAV, EveryFieldReadsBackWhatWasWritten) {
    const std::string path = write(format + soundChunk);
    // Both passes use one file, and the second starts from the bare music that the first has to
    // leave. Inside the loop, format hides the member of that name.
    for (const char* format : {"ID3v2.4.0, Info", "ID3v2.3.0"}) {
        const auto file = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
        for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
            file->setTagValue(sampleValue(key), VQTagKey(key));
        ASSERT_TRUE(file->save(VQTagFormatFlagsFromText(format)));
        const auto again = VQTagFile::createWithPath(path);
        EXPECT_EQ(again->tagFormat(), format);
        for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
            EXPECT_EQ(again->getTagValue(VQTagKey(key)), sampleValue(key)) << key;
        for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
            file->setTagValue({}, VQTagKey(key));
        // With every field empty the tags themselves have to go, down to the last byte.
        ASSERT_TRUE(file->save(0));
        EXPECT_EQ(saved(), music);
    }
}

TEST_F(WAV, UsesTheFieldsOfOtherPrograms) {
    RIFFInfo list;
    const std::tuple<VQTagKey, const char*, const char*, const char*> written[] = {
        {VQTagKey_Track, "3/12", "ITRK", "3/12"}, {VQTagKey_Track, "3/12", "IPRT", "3"},
        {VQTagKey_Rating, "3", "IRTD", "60"},     {VQTagKey_Year, "2019", "ICRD", "2019"},
        {VQTagKey_AlbumArtist, "A", "iaar", "A"}, {VQTagKey_EncodedBy, "A", "ISFT", "A"},
    };
    for (const auto& [key, value, id, text] : written) {
        // The field is there already, so write() has to use it in its own way: IPRT takes just the
        // 3 of 3/12, and three stars are 60 in IRTD, 20 for each.
        list.setValues(id, {"1"});
        list.write(key, value);
        EXPECT_EQ(list.text(id), text);
        // Clearing has to remove that field too. A leftover would also spoil the next row, which
        // uses the same list.
        list.write(key, {});
        EXPECT_TRUE(list.isEmpty());
    }
    list.setValues("ISBJ", {"Trains"});
    list.write(VQTagKey_AlbumArtist, "A");
    list.write(VQTagKey_AlbumArtist, {});
    EXPECT_EQ(list.text("ISBJ"), "Trains");
    const std::tuple<const char*, const char*, VQTagKey, const char*> read[] = {
        {"IFRM", "2/3", VQTagKey_Disc, "2/3"},        {"IRTD", "99", VQTagKey_Rating, "4"},
        {"IRTD", "100", VQTagKey_Rating, "5"},        {"ISHP", "100", VQTagKey_Rating, ""}, // its sharpness
        {"ISBJ", "Trains", VQTagKey_AlbumArtist, ""},                                       // its subject
        {"IPRT", "7", VQTagKey_Track, "7"},           {"ISTR", "B\xE9la", VQTagKey_Artist, "Béla"},
    };
    // Stars are the percentage divided by 20 and rounded down, so 99 gives 4. E9 before an "l" is
    // no UTF-8, so that text has to be read in a one-byte encoding.
    for (const auto& [id, text, key, value] : read)
        EXPECT_EQ(
            VQTagFile::createWithPath(write(format + soundChunk + info(chunk(id, text))))->getTagValue(key),
            value);
}

TEST_F(WAV, ShowsTextsThatTheListCannotHoldAsTheTagHasThem) {
    const QByteArray tag = RawID3v2::tag(3, {{"TIT2", RawID3v2::text({u"Ночь"_s})}});
    // INAM holds what is left of the title when each UTF-16 unit loses its upper byte: 041D, 043E,
    // 0447, 044C become 1D, 3E, 47, 4C. The tag has the whole title and must win.
    const std::string path =
        write(format + soundChunk + chunk("id3 ", tag) + info(chunk("INAM", "\x1D>GL") + chunk("IART", "A")));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Ночь");
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "День"));
    EXPECT_TRUE(saved().contains(chunk("INAM", QByteArray("День") + '\0')));
}

TEST_F(WAV, OfTwoTagsThatDifferOnlyTheEditedFieldBecomesTheSame) {
    const QByteArray tag = RawID3v2::tag(
                         3, {{"TIT2", RawID3v2::latin1({"A"})}, {"TPE1", RawID3v2::latin1({"B"})}}),
                     artist = chunk("IART", "C"), engineer = chunk("ITCH", "D");
    const std::string path =
        write(format + soundChunk + info(chunk("INAM", "E") + artist + engineer) + chunk("id3 ", tag));
    // The title goes into both, but the artists stay C and B: an edit must not settle differences
    // in other fields.
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    EXPECT_TRUE(saved().contains(info(chunk("INAM", QByteArray("New") + '\0') + artist + engineer)));
    // TPE1 is compared in its old encoding, so writing it anew like TIT2 would fail here.
    EXPECT_EQ(RawID3v2::frames(saved().mid(saved().lastIndexOf("id3 ") + 8)),
              (RawID3v2::Frames{{"TIT2", RawID3v2::text({u"New"_s})}, {"TPE1", RawID3v2::latin1({"B"})}}));
}

TEST_F(WAV, OfTwoListsTheFirstStaysInFront) {
    const std::string path = write(format + info(chunk("IART", "A")) + soundChunk + info(chunk("IART", "B")));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Artist), "A");
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "New");
}

TEST_F(WAV, HasATagBesideTheListOnlyWhenAskedOrNeeded) {
    const std::string path = write(format + soundChunk + info(chunk("IART", "A")));
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "Title"));
    EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "Info");
    // The list alone does not do for a mood, so this save adds a tag unasked.
    ASSERT_TRUE(saveSong(path, VQTagKey_Mood, "Quiet"));
    EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "ID3v2.4.0, Info");
    // A format that is asked for decides what remains: Info drops the tag, and ID3v2.3.0 below
    // drops the list, whose title has to move into the new tag.
    ASSERT_TRUE(saveSong(path, VQTagKey_Mood, {}, "Info"));
    EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "Info");
    ASSERT_TRUE(saveSong(path, VQTagKey_Artist, {}, "ID3v2.3.0"));
    EXPECT_EQ(VQTagFile::createWithPath(path)->tagFormat(), "ID3v2.3.0");
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Title), "Title");
    EXPECT_EQ(VQTagFile::createWithPath(path)->getTagValue(VQTagKey_Artist), "");
}

TEST_F(WAV, RepairsADamagedFileWithItsFirstChange) {
    const QByteArray shortList =
        "LIST" + number(500) + "INFO" + chunk("IART", "A") + "INAM" + number(99) + "cut";
    // A size of 0 or FFFFFFFF says nothing about the sound, which in truth reaches to the end of
    // the file.
    const QByteArray unfinished = "data" + QByteArray(4, '\0') + sound,
                     endless = "data" + QByteArray(4, '\xFF') + sound;
    for (const QByteArray& end : {soundChunk + shortList, unfinished, endless}) {
        // The first name for a backup is taken, so the copy has to go to bak2. The copy of the
        // pass before is removed, or that name would be taken as well.
        folder.write(u"song.wav.bak"_s, "the user's own");
        QFile::remove(folder.path(u"song.wav.bak2"_s));
        const std::string path = write(format + end);
        chmod(path.c_str(), 0640);
        const QByteArray damaged = saved();
        // Opening alone, even for writing, must not repair anything.
        EXPECT_TRUE(VQTagFile::createWithPath(path, VQTagFile::ForWriting));
        EXPECT_EQ(saved(), damaged);

        ASSERT_TRUE(saveSong(path, VQTagKey_Title, "Ночь"));
        EXPECT_EQ(folder.read(u"song.wav.bak"_s), "the user's own");
        EXPECT_EQ(folder.read(u"song.wav.bak2"_s), damaged);
        struct stat status;
        stat(path.c_str(), &status);
        EXPECT_EQ(status.st_mode & 07777, 0640u);
        EXPECT_TRUE(saved().mid(12).startsWith(format + soundChunk));
        EXPECT_EQ(saved().mid(4, 4), number(saved().size() - 8));
        EXPECT_EQ(saved().count("LIST"), 1);
        EXPECT_TRUE(saved().contains(chunk("INAM", QByteArray("Ночь") + '\0')));

        // The file is whole again, so a second save makes no further backup.
        ASSERT_TRUE(saveSong(path, VQTagKey_Title, "Day"));
        EXPECT_EQ(files(), (QStringList{u"song.wav"_s, u"song.wav.bak"_s, u"song.wav.bak2"_s}));
    }
}

TEST_F(WAV, AddsTheByteThatOthersLeftOutBehindAnOddChunk) {
    // Without its padding byte the chunk of 3 bytes leaves LIST at an odd offset, where a reader
    // that counts on padding would miss the first letter.
    const QByteArray odd = "note" + number(3) + "odd", artist = chunk("IART", "A");
    const std::string path = write(format + soundChunk + odd + info(artist) + odd);
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New"));
    const QByteArray list = info(artist + chunk("INAM", QByteArray("New") + '\0')), whole = odd + '\0';
    // Behind the sound the list can grow where it stands, so no JUNK appears.
    EXPECT_TRUE(saved().endsWith(soundChunk + whole + list + whole));
    EXPECT_EQ(saved().mid(4, 4), number(saved().size() - 8));
}

TEST_F(WAV, ALongRecordingTellsItsSizeElsewhere) {
    const QByteArray none(4, '\xFF');
    const auto file = [&](const QByteArray& end) {
        // ds64 holds 64-bit numbers, lower half first. The leading zero completes the size of the
        // file, and the 16 bytes at the end hold the upper half of the sound's size, the sample
        // count and the length of an empty table.
        const QByteArray rest = number(0) + number(sound.size()) + QByteArray(16, '\0');
        const QByteArray chunks = format + "data" + none + sound + end;
        // WAVE takes 4, the header of ds64 8 and its content 4 + 24 = 28: again the size of the
        // file less 8.
        const qsizetype size = 4 + 8 + 4 + rest.size() + chunks.size();
        return "RF64" + none + "WAVE" + "ds64" + number(4 + rest.size()) + number(size) + rest + chunks;
    };
    const std::string path = folder.write(u"song.wav"_s, file({})).toStdString();
    // The new list may change the size in ds64 only; both 32-bit sizes have to stay FFFFFFFF.
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "New", "Info"));
    EXPECT_TRUE(saved() == file(info(chunk("INAM", QByteArray("New") + '\0'))));
}

TEST_F(WAV, ALongRecordingThatBreaksOffIsAsLongAsItsSound) {
    for (const QByteArray& sizeOfChunk : {QByteArray(4, '\xFF'), number(sound.size())}) {
        const auto file = [&](qsizetype soundSize, qsizetype sampleCount) {
            const auto longNumber = [](qsizetype value) { return number(value) + number(0); };
            const QByteArray sizes =
                longNumber(0) + longNumber(soundSize) + longNumber(sampleCount) + number(0);
            return "WAVE" + chunk("ds64", sizes) + format + "data" + sizeOfChunk + sound;
        };
        const QByteArray whole = "RF64" + QByteArray(4, '\xFF') + file(1'000'000, 250'000);
        ASSERT_TRUE(saveSong(folder.write(u"song.wav"_s, whole).toStdString(), VQTagKey_Title, "New"));
        // 1'000'000 bytes for 250'000 samples make 4 bytes each, so the sample count has to shrink
        // along with the size of the sound.
        QByteArray expected = file(sound.size(), sound.size() / 4);
        // The expected bytes begin at WAVE, so the file size in ds64 stands behind 4 + 8 bytes.
        expected.replace(12, 4, number(saved().size() - 8));
        EXPECT_TRUE(saved().mid(8).startsWith(expected));
    }
}

// Others look for the title where they find a cover.
TEST_F(WAV, ANewTagHoldsAllThatIsShown) {
    const std::string path = write(format + soundChunk + info(chunk("INAM", "Title") + chunk("IART", "Me")));
    ASSERT_TRUE(saveSong(path, VQTagKey_Mood, "Happy"));
    // A new tag gets a chunk named in capitals, while one that was there keeps its small "id3 ",
    // so the search has to use this spelling.
    const QByteArray tag = saved().mid(saved().indexOf("ID3 ") + 8);
    EXPECT_EQ(RawID3v2::content(tag, "TIT2"), RawID3v2::latin1({"Title"}));
    EXPECT_EQ(RawID3v2::content(tag, "TPE1"), RawID3v2::latin1({"Me"}));
    EXPECT_EQ(RawID3v2::content(tag, "TMOO"), RawID3v2::latin1({"Happy"}));
}

TEST_F(WAV, LeavesOtherTagsBehindTheSoundAlone) {
    const QByteArray old = "TAGTitle" + QByteArray(120, ' ');
    const std::string path = write(format + soundChunk);
    // These 128 bytes come behind a finished file, so the size in its header does not count them,
    // neither before the save nor after it.
    folder.write(u"song.wav"_s, saved() + old);
    ASSERT_TRUE(saveSong(path, VQTagKey_Title, "Title"));
    EXPECT_TRUE(saved().endsWith(old));
    EXPECT_EQ(saved().mid(4, 4), number(saved().size() - old.size() - 8));
    EXPECT_EQ(files(), QStringList{u"song.wav"_s});
}

TEST_F(WAV, LeavesADamagedFileAloneWhenTheRepairFails) {
    // Nobody can tell where this list ends and the sound begins.
    std::string path = write(format + "LIST" + number(1'000'000) + soundChunk);
    const QByteArray hopeless = saved();
    EXPECT_FALSE(saveSong(path, VQTagKey_Title, "Title"));
    EXPECT_EQ(saved(), hopeless);

    // This damage could be repaired, so here the lack of room has to stop the save: the new INAM
    // alone takes 8 + 6 = 14 bytes, and the limit leaves 10.
    path = write(format + soundChunk + "LIST" + number(500) + "INFO");
    const QByteArray damaged = saved();
    const SizeLimit fullDisk(damaged.size() + 10);
    EXPECT_FALSE(saveSong(path, VQTagKey_Title, "Title"));
    EXPECT_EQ(saved(), damaged);
    // Neither a backup nor a half-written copy may stay behind.
    EXPECT_EQ(files(), QStringList{u"song.wav"_s});
}
