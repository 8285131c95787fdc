/*
 * Covers the conversions between the text in a tag and its values: lists, pairs of numbers,
 * decimals, dates, tag formats and languages. They are lenient when reading and strict when
 * writing, and input they can't use gives an empty text or 0 instead of an error. The last test
 * differs: it compares dates with the local calendar and therefore runs in child processes.
 */
#include "tags/TagText.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <QDateTime>
#include <QLocale>
#include <iostream>

#include "songs/FieldTexts.h"
#include "tags/Languages.h"
#include "tags/TagDates.h"
#include "tags/TagFormats.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

TEST(TagText, SplitsValuesAndJoinsThem) {
    EXPECT_THAT(VQStringTokenize("Rock; Pop"), ElementsAre("Rock", "Pop"));
    EXPECT_THAT(VQStringTokenize("  Rock ;; Pop ; "), ElementsAre("Rock", "Pop"));
    // Without a semicolon, two slashes or two backslashes separate as well. One slash doesn't, or
    // AC/DC would be two artists.
    EXPECT_THAT(VQStringTokenize("AC/DC//Queen\\\\Foreigner"), ElementsAre("AC/DC", "Queen", "Foreigner"));
    // A semicolon takes precedence, and then double slashes are plain text, which keeps web
    // addresses whole.
    EXPECT_THAT(VQStringTokenize("a//b; see http://example.com//x"),
                ElementsAre("a//b", "see http://example.com//x"));
    // Names often contain commas, so these separate just when asked for.
    EXPECT_THAT(VQStringTokenize("Rock, Pop"), ElementsAre("Rock, Pop"));
    EXPECT_THAT(VQStringTokenize("Rock, Pop", ","), ElementsAre("Rock", "Pop"));
    EXPECT_TRUE(VQStringTokenize(" ; ").empty());
    EXPECT_EQ(VQStringListJoin({"A", "", "B"}), "A; B");
}

TEST(TagText, ReadsAndWritesNumbers) {
    EXPECT_EQ(VQIntPairParse("3/12"), (IntPair{3, 12}));
    // Takes the first two runs of digits, whatever stands around them; the minus is no sign here
    // and leading zeros are dropped.
    EXPECT_EQ(VQIntPairParse("Track -03 of 012"), (IntPair{3, 12}));
    EXPECT_EQ(VQIntPairParse("7"), (IntPair{7, 0}));
    // A number that is too large counts as 0 without spoiling the other one.
    EXPECT_EQ(VQIntPairParse("99999999999/2"), (IntPair{0, 2}));
    EXPECT_EQ(VQIntPairParse("none"), (IntPair{0, 0}));
    EXPECT_EQ(VQIntPairFormat({3, 0}), "3");
    // A total without a number keeps its place by the 0, since "12" alone would be read back as
    // the number.
    EXPECT_EQ(VQIntPairFormat({0, 12}), "0/12");
    EXPECT_EQ(VQIntPairFormat({-1, -5}), "");
    EXPECT_EQ(parseInt(" 007 songs"), 7);
    // More than 32 bits can hold, so the result must be wider.
    EXPECT_EQ(parseInt("5000000000"), 5'000'000'000);
    EXPECT_EQ(VQIntFormat(5'000'000'000), "5000000000");
}

TEST(TagText, ReadsAndWritesDecimals) {
    EXPECT_EQ(VQDoubleFormat(parseDouble("120.50 bpm")), "120.5");
    EXPECT_EQ(VQDoubleFormat(98), "98");
    // Cutting off zeros must stop at the decimal point, or 100 would become 1.
    EXPECT_EQ(VQDoubleFormat(100), "100");
    EXPECT_EQ(VQDoubleFormat(0.004), "");
    EXPECT_EQ(VQDoubleFormat(-3), "");
    // Too large for a double, and the text "inf" must not get into a tag.
    EXPECT_EQ(VQDoubleFormat(parseDouble("1e999")), "");
}

TEST(TagText, GivesValuesTheirStoredForm) {
    const auto normalized = [](const char* text, VQTagKey key) { return VQTagValueNormalize(text, key); };
    EXPECT_EQ(normalized("   ", VQTagKey_Title), "");
    // Spaces around real text are kept; a title of nothing but spaces counts as empty.
    EXPECT_EQ(normalized(" Ночь ", VQTagKey_Title), " Ночь ");
    // Of too many digits the last four stay.
    EXPECT_EQ(normalized("12345", VQTagKey_Year), "2345");
    EXPECT_EQ(normalized("0", VQTagKey_Year), "");
    EXPECT_EQ(normalized("3 of 12", VQTagKey_Track), "3/12");
    EXPECT_EQ(normalized("120.50", VQTagKey_Tempo), "120.5");
    EXPECT_EQ(normalized("yes", VQTagKey_IsCompilation), "");
    // A number other than 0 means yes and is stored as 1, while the word "yes" contains none and
    // gives nothing.
    EXPECT_EQ(normalized("2", VQTagKey_IsCompilation), "1");
    EXPECT_EQ(normalized("4", VQTagKey_Advisory), "2");
    EXPECT_EQ(normalized("2019/3/7", VQTagKey_ReleaseDate), "2019-03-07");
}

TEST(TagText, ReadsDates) {
    // A time counts only with its seconds, so 14:05 is dropped while 14:05:09.250 stays without
    // its fraction. Parts that are too large are cut to their maximum: 99999-13-40 becomes
    // 9999-12-31. A date needs three parts with the year in front.
    const std::pair<const char*, const char*> dates[] = {
        {"2019-3-7", "2019-03-07"},
        {"2019/03/07 14:05", "2019-03-07"},
        {"2019-03-07 14:05:09.250", "2019-03-07T14:05:09Z"},
        {"99999-13-40", "9999-12-31"},
        {"2019-03", ""},
        {"20190307", ""},
        {"0000-00-00", ""},
        {"07.03.2019", ""}, // 7 is no year
        {"", ""},
    };
    for (const auto& [text, date] : dates) EXPECT_EQ(VQDateNormalize(text), date) << text;
}

TEST(TagText, KnowsTheFormatsOfTags) {
    // The fourth row has the bits of both ID3v2 versions, 0x2000 for 2.3.0 and 0x0100 for 2.4.0,
    // and the text names just the newer one.
    const std::pair<std::uint32_t, const char*> texts[] = {
        {0x0001, "No tags"},
        {0x0B10, "Vorbis, ID3v2.4.0, ID3v1"},
        {0x2A10, "Vorbis, ID3v2.3.0, ID3v1"},
        {0x2501, "ID3v2.4.0, Info"},
        {0x1002, "MP4"},
    };
    for (const auto& [flags, text] : texts) EXPECT_EQ(VQTagFormatFlagsToText(flags), text);
    EXPECT_EQ(VQTagFormatFlagsFromText("vorbis, ID3V1"), 0x0A00u);
    // Without a version, ID3v2 has a bit of its own, different from those of 2.3.0 and 2.4.0.
    EXPECT_EQ(VQTagFormatFlagsFromText("ID3v2"), 0x8000u);
    EXPECT_EQ(VQTagFormatFlagsFromText("ID3v2.3.0, Info"), 0x2400u);
    EXPECT_EQ(VQTagFormatFlagsFromText("No tags"), 0u);
    // Leaves one version of ID3v2. Here 2.3.0 wins when both bits are set, unlike in the text
    // above; with the versionless bit, 0x8200 becomes 2.4.0 and keeps ID3v1: 0x0100 + 0x0200.
    EXPECT_EQ(tagFormatsWithID3v2(0x2100), 0x2000u);
    EXPECT_EQ(tagFormatsWithID3v2(0x8200), 0x0300u);
    EXPECT_THAT(tagFormatsOf(0x0001),
                ElementsAre("ID3v2.3.0", "ID3v2.4.0", "ID3v2.3.0, ID3v1", "ID3v2.4.0, ID3v1"));
    EXPECT_EQ(tagFormatsOf(0), VQTagFormatDefaultList());
}

TEST(Languages, AreFoundByNameAndCode) {
    EXPECT_EQ(VQLanguageNameFromCode("ENG"), "English");
    // Codes are looked up strictly, in the one form that is stored. The way back is generous and
    // takes names, their beginnings and other codes, but always gives that stored form, so "deu"
    // becomes "ger".
    EXPECT_EQ(VQLanguageNameFromCode("deu"), "");
    EXPECT_EQ(VQLanguageNameFromCode("en"), "");
    for (const char* text : {"German", "deu", "de", "ger", "Germ"})
        EXPECT_EQ(VQLanguageCodeFromText(text), "ger") << text;
    EXPECT_EQ(VQLanguageCodeFromText("English (UK)"), "eng");
    EXPECT_EQ(VQLanguageCodeFromText("xx"), "");
    EXPECT_EQ(VQLanguageCodeFromText(""), "");
    const std::vector<std::string> offered = VQLanguageNameList();
    EXPECT_EQ(offered.size(), 63u);
    EXPECT_EQ(offered.front(), "Albanian");
    EXPECT_EQ(offered.back(), "Yiddish");
}

// Each time zone in a process of its own, as a program knows only one.
TEST(TagText, DatesAreThoseOfTheCalendarHere) {
    // In this style the child starts the test program anew instead of going on in a copy of the
    // running one, so no time zone has been used before TZ is set.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    const auto areRight = [](const char* zone) {
        qputenv("TZ", zone);
        const QLocale locale = QLocale::c();
        QLocale::setDefault(locale);
        // Chosen around the edges: a day before 1970, and the changes to and from summer time in
        // Europe in 2024. In Berlin 1,711,846,799 is 01:59:59, and one second later it is 03:00.
        for (const qint64 time : {-86'399LL, 1LL, 1'711'846'799LL, 1'711'846'800LL, 1'729'990'800LL,
                                  1'729'994'400LL, 2'100'000'000LL}) {
            const QString text = recordDateText(time);
            const QDateTime local = QDateTime::fromSecsSinceEpoch(time);
            if (!text.endsWith(locale.toString(local.time(), u" HH:mm"_s)) ||
                !text.contains(locale.toString(local.date(), u"d"_s)) ||
                !text.contains(locale.toString(local.date(), u"yyyy"_s))) {
                std::cerr << zone << ' ' << time << ": " << text.toStdString() << '\n';
                // Ends the child at once, and its exit code is all that the parent sees; the line
                // on std::cerr tells which zone and time failed.
                std::_Exit(1);
            }
        }
        std::_Exit(0);
    };
    // The second zone spells out its rules and so needs no time zone database, unlike
    // Europe/Berlin. In this notation a positive offset lies west of Greenwich, so the last one is
    // nine and a half hours behind UTC.
    for (const char* zone : {"UTC", "CET-1CEST,M3.5.0,M10.5.0/3", "Europe/Berlin", "XXX9:30"})
        EXPECT_EXIT(areRight(zone), testing::ExitedWithCode(0), "");
}
