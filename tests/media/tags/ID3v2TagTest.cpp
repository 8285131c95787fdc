/*
 * Checks how fields map to ID3v2 frames, without the sound of a song around them. A test loads
 * hand-made frames through a small file, reads or writes fields or changes the version, and then
 * compares the frames that the tag renders. Since the rendered bytes are parsed again by RawID3v2,
 * the comparisons show what would reach a file, including the order of the frames. The tag of the
 * fixture lives through a whole test, and each load replaces it.
 */
#include "tags/ID3v2Tag.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "support/TempFolder.h"
#include "tags/RawID3v2.h"
#include "tags/SaveSong.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using RawID3v2::latin1;

namespace {

// A tag with the frames of a file, and the frames that would be written.
class ID3v2TagTest : public testing::Test {
  protected:
    void load(int version, const RawID3v2::Frames& frames) { load(RawID3v2::tag(version, frames)); }
    void load(const QByteArray& bytes) {
        const QString path = folder.write(u"tag"_s, bytes);
        TagFileStream stream(path.toStdString());
        // Without a fresh tag, the frames of an earlier load in the same test could still be
        // there.
        tag = {};
        tag.frames().read(stream, 0, stream.length());
    }
    std::string read(VQTagKey key) const { return tag.read(key); }
    void write(VQTagKey key, const char* text) { tag.write(key, text); }

    // Goes through the rendered bytes instead of asking the tag for its frames, so mistakes in
    // writing show up as well.
    RawID3v2::Frames frames() const {
        const TagLib::ByteVector bytes = tag.render(0, 0);
        return RawID3v2::frames(QByteArray(bytes.data(), bytes.size()));
    }
    // Keeps the order in which the frames are written, which the tests on comments and ratings
    // rely on.
    QByteArrayList contents(const QByteArray& id) const {
        QByteArrayList contents;
        for (const auto& [name, content] : frames())
            if (name == id) contents.append(content);
        return contents;
    }

    TempFolder folder;
    ID3v2Tag tag;
};

// The layout that comments and lyrics share: a byte 0 for Latin-1, three letters of language, a
// description that ends with a zero byte, and the text up to the end of the frame.
QByteArray note(const char* language, const char* description, const char* text) {
    return '\0' + QByteArray(language) + description + '\0' + text;
}

} // namespace

TEST_F(ID3v2TagTest, EveryFieldReadsBackWhatWasWritten) {
    for (const auto version : {ID3v2Version::v3, ID3v2Version::v4}) {
        tag.setVersion(version);
        // All fields are written before the first is read, so a field that overwrites the frame of
        // another is noticed.
        for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
            write(VQTagKey(key), sampleValue(key).c_str());
        for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key)
            EXPECT_EQ(read(VQTagKey(key)), sampleValue(key)) << key;
        // A text of nothing but a space clears a field just as an empty one would, and a tag with
        // all its fields cleared has to be empty.
        for (std::uint32_t key = VQTagKey_First; key <= VQTagKey_Last; ++key) write(VQTagKey(key), " ");
        EXPECT_TRUE(tag.isEmpty());
    }
    EXPECT_EQ(read(VQTagKey(0)), "");
    EXPECT_EQ(read(VQTagKey(80)), "");
}

TEST_F(ID3v2TagTest, StoresValuesWhereOthersLookForThem) {
    write(VQTagKey_Artist, "A; B");
    write(VQTagKey_MovementNumber, "3/5");
    write(VQTagKey_Language, "German");
    write(VQTagKey_PlayCounter, "7");
    // Some fields go to several frames, for programs that look in different places. "3/5" is
    // stored whole in MVIN and split into 3 and 5 for two TXXX frames, and "German" stands under
    // its name once and as the code "ger" twice. The counter 7 becomes four bytes with the highest
    // first.
    EXPECT_EQ(frames(), (RawID3v2::Frames{{"TPE1", latin1({"A", "B"})},
                                          {"MVIN", latin1({"3/5"})},
                                          {"TXXX", latin1({"MOVEMENT_NO", "3"})},
                                          {"TXXX", latin1({"MOVEMENT_TOTAL", "5"})},
                                          {"TXXX", latin1({"LANGUAGE", "German"})},
                                          {"TLAN", latin1({"ger"})},
                                          {"TXXX", latin1({"TLAN", "ger"})},
                                          {"PCNT", QByteArray("\0\0\0\7", 4)}}));
}

TEST_F(ID3v2TagTest, AWrittenFrameIsTheOnlyOneOfItsName) {
    load(4, {{"TIT2", latin1({"First"})},
             {"TIT2", latin1({"Second"})},
             {"TXXX", latin1({"BARCODE", "1"})},
             {"TXXX", latin1({"barcode", "another name"})},
             {"TXXX", latin1({"BARCODE", "2"})}});
    write(VQTagKey_Title, "New");
    write(VQTagKey_BarCode, "3");
    // The new value takes the place of the first frame, and the later ones of that name go.
    // Descriptions of TXXX frames are told apart by case, so "barcode" is a frame of its own and
    // stays.
    EXPECT_EQ(frames(), (RawID3v2::Frames{{"TIT2", latin1({"New"})},
                                          {"TXXX", latin1({"BARCODE", "3"})},
                                          {"TXXX", latin1({"barcode", "another name"})}}));
}

TEST_F(ID3v2TagTest, EveryFrameOfAFieldIsWrittenAndCleared) {
    const QByteArray year = latin1({"1971"});
    load(4, {{"TENC", latin1({"Me"})},
             {"TSSE", latin1({"Encoder 3.100"})},
             {"TXXX", latin1({"PERFORMER", "Ann"})},
             {"TXXX", latin1({"PERFORMER_NAME", "Bob"})},
             {"TDOR", year},
             {"TDRC", latin1({"2019-05-01"})},
             {"TYER", latin1({"2019"})}});
    write(VQTagKey_EncodedBy, "You");
    write(VQTagKey_ReleaseDate, "2020-01-02");
    write(VQTagKey_Year, "2021");
    EXPECT_EQ(contents("TENC") + contents("TSSE"), (QByteArrayList{latin1({"You"}), latin1({"You"})}));
    // The year replaces the whole date in TDRC; month and day of the stored 2019-05-01 must not
    // survive beside 2021.
    EXPECT_EQ(contents("TDRC") + contents("TYER"), (QByteArrayList{latin1({"2021"}), latin1({"2021"})}));
    // Both PERFORMER and PERFORMER_NAME hold the performer here. Were only one removed, reading
    // the field would still find the other.
    for (const VQTagKey key : {VQTagKey_EncodedBy, VQTagKey_Performer, VQTagKey_ReleaseDate, VQTagKey_Year}) {
        write(key, "");
        EXPECT_EQ(read(key), "") << key;
    }
    EXPECT_EQ(frames(), (RawID3v2::Frames{{"TDOR", year}})) << "is no date";
}

TEST_F(ID3v2TagTest, ANewYearTakesTheOldDayAway) {
    // In this version the date is spread over three frames: the year, then day and month as 1705
    // for 17 May, then hour and minute as 1030. Day and time belong to 2001 and would be wrong
    // beside 2002.
    load(3, {{"TYER", latin1({"2001"})}, {"TDAT", latin1({"1705"})}, {"TIME", latin1({"1030"})}});
    EXPECT_EQ(read(VQTagKey_Year), "2001");
    write(VQTagKey_Year, "2002");
    EXPECT_EQ(contents("TYER"), QByteArrayList{RawID3v2::text({u"2002"_s})});
    EXPECT_TRUE((contents("TDAT") + contents("TIME")).isEmpty());
}

TEST_F(ID3v2TagTest, ReadsGenresByNumberAndByName) {
    // A number in brackets is looked up and brackets around other text are left alone:
    // "(17)(31)Own" gives Rock, Trance and Own, while "(Live)" stays. A single plain 17 is looked
    // up too, but 17 and 20 as two separate values are shown as they are. The number 255 stands
    // for no genre.
    const std::pair<QByteArrayList, const char*> genres[] = {
        {{"17"}, "Rock"},       {{"255"}, ""},
        {{"(17)Rock"}, "Rock"}, {{"(17)(31)Own"}, "Rock; Trance; Own"},
        {{"(Live)"}, "(Live)"}, {{"17", "20"}, "17; 20"}};
    for (const auto& [stored, shown] : genres) {
        load(4, {{"TCON", latin1(stored)}});
        EXPECT_EQ(read(VQTagKey_Genre), shown);
    }
}

TEST_F(ID3v2TagTest, ReadsRatingsOnBothScales) {
    // The scale depends on the rater, whose name is compared without regard to case. For the rater
    // of the last two rows 60 means three stars; for the other one 196 does, and 50 is too little
    // for any.
    const std::tuple<const char*, int, const char*> ratings[] = {{"other@example.org", 196, "3"},
                                                                 {"other@example.org", 50, ""},
                                                                 {"other@example.org", 255, "5"},
                                                                 {"User@Example.com", 60, "3"},
                                                                 {"user@example.com", 255, "5"}};
    for (const auto& [rater, value, stars] : ratings) {
        load(4, {{"POPM", rater + QByteArray(1, '\0') + char(value)}});
        EXPECT_EQ(read(VQTagKey_Rating), stars) << rater << value;
    }
}

TEST_F(ID3v2TagTest, ARatingKeepsHowOftenTheSongWasPlayed) {
    // A POPM frame holds the rater, a zero byte, one byte of rating and then the play counter. The
    // first frame counts 7 plays, the second none.
    const QByteArray played("\0\0\0\7", 4),
        second = QByteArray("b@example.org\0\xC4", 15) + QByteArray(4, '\0');
    load(4, {{"POPM", QByteArray("a@example.org\0\x40", 15) + played}, {"POPM", second}});
    write(VQTagKey_Rating, "4");
    // Four stars are stored as 0xCC in the first frame only. Its counter stays, and so does the
    // frame of the second rater.
    EXPECT_TRUE(contents("POPM")[0].endsWith("\xCC" + played));
    EXPECT_EQ(contents("POPM")[1], second);
    write(VQTagKey_Rating, "0");
    // Taking the rating away removes the frame that has no plays to remember. The first one has,
    // so it stays with a rating of 0, which reads back as no rating.
    ASSERT_EQ(contents("POPM").size(), 1);
    EXPECT_TRUE(contents("POPM")[0].endsWith(QByteArray(2, '\0') + played));
    EXPECT_EQ(read(VQTagKey_Rating), "");
}

TEST_F(ID3v2TagTest, ReadsPlayCountersAsNumbersAndTexts) {
    // Some counters are stored as text, and both forms may begin with the same byte. The Latin-1
    // text "1234" taken as a number would give 825373492, and the last row begins with a 1 like
    // the UTF-16 text before it, but is the number 1 followed by four zero bytes, 2 to the power
    // of 32.
    const std::pair<QByteArray, const char*> counters[] = {{QByteArray("\0\0\1\1", 4), "257"},
                                                           {latin1({"1234"}), "1234"},
                                                           {RawID3v2::text({u"42"_s}), "42"},
                                                           {QByteArray("\1\0\0\0\0", 5), "4294967296"}};
    for (const auto& [stored, shown] : counters) {
        load(3, {{"PCNT", stored}});
        EXPECT_EQ(read(VQTagKey_PlayCounter), shown);
    }
}

TEST_F(ID3v2TagTest, AllCommentsSayTheSameButThoseOfOtherPrograms) {
    // These stand in front of the comments of every row. They must neither be shown nor changed,
    // not even when the comment of the user is cleared.
    const QByteArrayList others = {note("eng", "iTunNORM", "0001"), note("eng", "iTunSMPB", "0002"),
                                   note("eng", "Songs-DB_Custom1", "0003"),
                                   note("q?x", "", "of a made-up language")};
    const QByteArray mine = note("eng", "", "Mine"), plain = note("eng", "", "New");
    // Each row gives the stored comments, the text shown, the text written and what is left. Where
    // several comments are stored, the last is the one shown. Writing puts the new text into those
    // of other languages and descriptions too, and leaves one where two differ only in the case of
    // the language. A plain English comment is added if there was none. An empty text removes them
    // all.
    struct {
        QByteArrayList before;
        const char *shown, *written;
        QByteArrayList after;
    } const rows[] = {
        {{}, "", "New", {plain}},
        {{mine}, "Mine", "New", {plain}},
        {{mine}, "Mine", "", {}},
        {{mine, note("ENG", "", "doubled")}, "doubled", "New", {plain}},
        {{note("XXX", "note", "Mine")}, "Mine", "New", {note("XXX", "note", "New"), plain}},
        {{mine, note("ger", "", "Meins"), note("eng", "ID3v1 Comment", "Mi")},
         "Mi",
         "New",
         {plain, note("ger", "", "New"), note("eng", "ID3v1 Comment", "New")}},
        {{mine, note("ger", "", "Meins"), note("eng", "ID3v1 Comment", "Mi")}, "Mi", "", {}},
    };
    for (const auto& row : rows) {
        RawID3v2::Frames stored;
        for (const QByteArray& comment : others + row.before) stored.append({"COMM", comment});
        load(4, stored);
        EXPECT_EQ(read(VQTagKey_Comment), row.shown);
        write(VQTagKey_Comment, row.written);
        EXPECT_EQ(contents("COMM"), others + row.after) << &row - rows;
    }
}

TEST_F(ID3v2TagTest, OfLyricsInSeveralLanguagesTheFirstAreWritten) {
    load(4, {{"USLT", note("eng", "", "One")}, {"USLT", note("ger", "", "Eins")}});
    write(VQTagKey_Lyrics, "Two");
    // Only the first language gets the new text, since the others may be translations. Clearing
    // the field, though, takes the lyrics of all languages.
    EXPECT_EQ(contents("USLT"), (QByteArrayList{note("eng", "", "Two"), note("ger", "", "Eins")}));
    write(VQTagKey_Lyrics, "");
    EXPECT_TRUE(frames().isEmpty());
}

TEST_F(ID3v2TagTest, ConvertsWhatLooksOtherwiseInAnotherVersion) {
    const QByteArray picture = QByteArray("\0image/png\0\3\0\x89PNG\r\n\x1A\n", 21);
    // The counter begins with a 3, which would mean UTF-8 at the start of a text, so it must not
    // be converted like one.
    const RawID3v2::Frames of3 = {
        {"TYER", latin1({"2001"})}, {"TDAT", latin1({"1705"})},         {"TIME", latin1({"1030"})},
        {"TORY", latin1({"1971"})}, {"IPLS", latin1({"mix", "Max"})},   {"RVAD", "volume"},
        {"APIC", picture},          {"PCNT", QByteArray("\3\0\0\1", 4)}};
    load(3, of3);
    tag.setVersion(ID3v2Version::v4);
    // Converted frames may come in any order, so they are sorted to match the list below, which is
    // in the order of the alphabet.
    RawID3v2::Frames sorted = frames();
    std::sort(sorted.begin(), sorted.end());
    // TYER, TDAT and TIME together give 2001-05-17T10:30, and they stay beside the new TDRC. TORY
    // stays beside TDOR as well, whereas IPLS is replaced by TIPL.
    EXPECT_EQ(sorted, (RawID3v2::Frames{{"APIC", picture},
                                        {"PCNT", QByteArray("\3\0\0\1", 4)},
                                        {"RVAD", "volume"},
                                        {"TDAT", latin1({"1705"})},
                                        {"TDOR", latin1({"1971"})},
                                        {"TDRC", latin1({"2001-05-17T10:30"})},
                                        {"TIME", latin1({"1030"})},
                                        {"TIPL", latin1({"mix", "Max"})},
                                        {"TORY", latin1({"1971"})},
                                        {"TYER", latin1({"2001"})}}));
    // Other programs change only what their version knows.
    tag.frames().setValues({"2002-06-18"}, "TDRC");
    tag.setVersion(ID3v2Version::v3);
    // The old frames still say 2001, so they have to be made anew from TDRC: 2002-06-18 gives the
    // year 2002 and the day 1806. It has no time of day, so TIME goes.
    for (const auto& [id, text] : {std::pair("TYER", u"2002"_s), {"TDAT", u"1806"_s}, {"TORY", u"1971"_s}})
        EXPECT_EQ(contents(id), QByteArrayList{RawID3v2::text({text})}) << id;
    EXPECT_TRUE(contents("TIME").isEmpty());
    EXPECT_EQ(contents("PCNT"), QByteArrayList{QByteArray("\3\0\0\1", 4)});
}

// Others misread UTF-8 that calls itself Latin-1.
TEST_F(ID3v2TagTest, TextsCanBeEncodedAnew) {
    // The first two hold UTF-8 bytes behind the mark for Latin-1. The third holds the same Russian
    // word in Windows-1251; its bytes are no valid UTF-8, so they are taken for the Latin-1 that
    // they claim to be.
    const QByteArray cyrillic = latin1({"Ночь"}), western = latin1({"Motörhead"}),
                     windows = "\0\xCD\xEE\xF7\xFC"_ba;
    const RawID3v2::Frames before = {{"TIT2", cyrillic},
                                     {"TPE1", western},
                                     {"TALB", windows},
                                     {"TXXX", latin1({"Настроение", "A", "Б"})},
                                     {"COMM", note("rus", "", "Ночь") + "\0Б"_ba},
                                     {"TDRC", latin1({"2019-05-01"})},
                                     {"XABC", cyrillic}};
    // The first list is for version 2.3, where all known texts become UTF-16. The second is for
    // 2.4, where a text becomes UTF-8 only if Latin-1 cannot hold it: "Motörhead" gets the single
    // byte F6 for its ö. The unknown frame XABC stays as it is in both.
    const RawID3v2::Frames after[] = {{{"TIT2", RawID3v2::text({u"Ночь"_s})},
                                       {"TPE1", RawID3v2::text({u"Motörhead"_s})},
                                       {"TALB", RawID3v2::text({u"Íî÷ü"_s})},
                                       {"TXXX", RawID3v2::text({u"Настроение"_s, u"A"_s, u"Б"_s})},
                                       {"COMM", "\1rus" + RawID3v2::text({u""_s, u"Ночь"_s, u"Б"_s}).mid(1)},
                                       {"TDRC", RawID3v2::text({u"2019-05-01"_s})},
                                       before[6]},
                                      {{"TIT2", "\3Ночь"},
                                       {"TPE1", "\0Mot\xF6rhead"_ba},
                                       before[2],
                                       {"TXXX", "\3Настроение\0A\0Б"_ba},
                                       {"COMM", "\3rus\0Ночь\0Б"_ba},
                                       before[5],
                                       before[6]}};
    for (const int version : {3, 4}) {
        load(version, before);
        tag.encodeTexts();
        EXPECT_TRUE(tag.isChanged());
        EXPECT_EQ(frames(), after[version - 3]);
        // Encoding the result once more must find nothing to do, or a song would count as changed
        // each time.
        load(version, frames());
        tag.encodeTexts();
        EXPECT_FALSE(tag.isChanged());
    }
}

TEST_F(ID3v2TagTest, PackedFramesCanBeReadInAnotherVersion) {
    // In version 2.3 the flag 0x80 marks a compressed frame, which begins with its unpacked size
    // in four bytes. That is just what qCompress puts in front of its data.
    load(
        RawID3v2::tag(3, RawID3v2::frame(3, "TPE1", qCompress(latin1({"Artist"})), QByteArray("\0\x80", 2))));
    for (const ID3v2Version version : {ID3v2Version::v3, ID3v2Version::v4, ID3v2Version::v3}) {
        tag.setVersion(version);
        EXPECT_EQ(read(VQTagKey_Artist), "Artist") << int(version);
    }
}

TEST_F(ID3v2TagTest, WhatCannotBeReadStaysInAnotherVersion) {
    // No version knows an encoding 0xB0. The literal is in two parts because the digits of the
    // year would otherwise belong to the hexadecimal escape.
    const QByteArray unknown =
                         "\xB0"
                         "2010",
                     day = latin1({"0304"});
    load(3, {{"TYER", unknown}, {"TDAT", day}, {"TORY", unknown}});
    tag.setVersion(ID3v2Version::v4);
    // No TDRC or TDOR may be made from a year that cannot be read, and the day stays with it.
    EXPECT_EQ(frames(), (RawID3v2::Frames{{"TYER", unknown}, {"TDAT", day}, {"TORY", unknown}}));

    // Of two years the other one stays, too.
    const QByteArray year = latin1({"2001"}), other = latin1({"2011"});
    load(3, {{"TYER", year}, {"TYER", other}});
    tag.setVersion(ID3v2Version::v4);
    EXPECT_EQ(frames(), (RawID3v2::Frames{{"TYER", year}, {"TYER", other}, {"TDRC", year}}));
}

TEST_F(ID3v2TagTest, AFrameBetweenDamagedOnesMayGo) {
    const auto frame = [](const char* id, const char* text) {
        return RawID3v2::frame(4, id, latin1({text}));
    };
    // A question mark is not allowed in the name of a frame. Once the album is gone the two
    // damaged frames stand next to each other, and the artist behind them must still be found.
    load(RawID3v2::tag(4, frame("T?LB", "damaged") + frame("TALB", "Album") + frame("T?E1", "damaged") +
                              frame("TPE1", "Artist")));
    write(VQTagKey_Album, "");
    const TagLib::ByteVector bytes = tag.render(0, 0);
    // The rendered tag is loaded again because the artist has to be found in the new bytes, not
    // only in the frames already in memory.
    load(QByteArray(bytes.data(), bytes.size()));
    EXPECT_EQ(read(VQTagKey_Artist), "Artist");
}
