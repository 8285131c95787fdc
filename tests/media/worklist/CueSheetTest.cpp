/*
 * Parses cue sheets from text and from files, and checks which tracks come out, where they start
 * and which files on disk they stand for. Parse() fills a sheet from text, Load() does so from a
 * file, and VQMediaReferenceResolve() then looks for the named files around the loaded sheet.
 */
#include "worklist/CueSheet.h"

#include <gmock/gmock.h>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;
using testing::IsEmpty;

TEST(CueSheet, ReadsTracks) {
    VQCueSheet sheet;
    sheet.Parse(R"(
REM DATE 1999
rem genre "- Jazz -"
REM COMMENT
PERFORMER 'The Band'
TITLE Hello World
FILE "disc 1.wav" WAVE
  TRACK 01 AUDIO
    TITLE "First = one"
    TITLE ""
    FLAGS DCP 4CH
    INDEX 00 00:00:00
    INDEX 1 1:02:03
    INDEX 01 03:25:40
    TRACK 09
    ISRC ABC
  TRACK 02 AUDIO
    INDEX 02 04:00:00
  TRACK 03 MODE1/2352
    INDEX 01 05:00:00
    TITLE "Hello World"
FILE b.wav WAVE
  track 4 audio
    INDEX 01 01:00:00:74)");
    // The unquoted title at the top gives just "Hello"; the title in the MODE1 track then replaces
    // it as the title of the sheet.
    EXPECT_EQ(sheet.title, "Hello World") << "a data track has no title of its own";
    EXPECT_EQ(sheet.performer, "The Band");
    EXPECT_EQ(sheet.date + '/' + sheet.genre + '/' + sheet.comment, "1999/Jazz/");
    // Track 2 has no INDEX 01 and track 3 is data, so 1 and 4 remain. "TRACK 09" lacks its type
    // and opens no track, so the ISRC behind it still goes to track 1.
    ASSERT_EQ(sheet.tracks.size(), 2);
    const VQCueSheetTrack &first = sheet.tracks[0], &last = sheet.tracks[1];
    EXPECT_EQ(first.title + '|' + first.flags + '|' + first.isrc + '|' + first.file,
              "First = one|DCP|ABC|disc 1.wav");
    // A second has 75 frames: 3:25 is 205 s, and 40 / 75 adds 533 ms.
    EXPECT_EQ(first.positionMs, 205'533);
    EXPECT_EQ(last.number, 4);
    EXPECT_EQ(last.file, "b.wav");
    // Four parts begin with hours: 3600 s and 74 / 75, cut to 986 ms.
    EXPECT_EQ(last.positionMs, 3'600'986);

    sheet.Parse("TITLE Hello World");
    EXPECT_EQ(sheet.title, "Hello") << "without quotes, one word is the value";
}

TEST(CueSheet, TracksBelongToTheFileWhereTheirSoundBegins) {
    VQCueSheet sheet;
    sheet.Parse(
        "TITLE \"Caf\xE9\"\nFILE 1.wav WAVE\nTRACK 01 AUDIO\nINDEX 01 00:00:00\n"
        "TRACK 02 AUDIO\nINDEX 00 03:00:00\nFILE 2.wav WAVE\nINDEX 01 00:00:00\n");
    // Track 2 has its gap in 1.wav but its INDEX 01 in 2.wav, and the latter decides.
    ASSERT_EQ(sheet.tracks.size(), 2);
    EXPECT_EQ(sheet.tracks[0].file + ' ' + sheet.tracks[1].file, "1.wav 2.wav") << "gaps stand at the end";
    EXPECT_EQ(sheet.title, "Café");
}

TEST(CueSheet, FindsTheFilesItDescribes) {
    const TempFolder folder;
    const auto filesOf = [&](const QString& name, const std::vector<QByteArray>& entries) {
        QByteArray text;
        for (const QByteArray& entry : entries)
            text += "FILE \"" + entry + "\" WAVE\nTRACK 1 AUDIO\nINDEX 01 00:00:00\n";
        VQCueSheet sheet;
        EXPECT_TRUE(sheet.Load(folder.write(name, text).toStdString()));
        std::vector<std::string> files = VQMediaReferenceResolve(sheet);
        for (std::string& file : files) file.erase(0, folder.path().toStdString().size() + 1);
        return files;
    };
    folder.write(u"disc.flac"_s);
    folder.write(u"Audio/2.wav"_s);
    folder.write(u"album.flac"_s);
    folder.write(u"été.flac"_s);
    // A name can match with another folder or extension, and two entries that lead to disc.flac
    // give it once.
    EXPECT_THAT(filesOf(u"x.cue"_s,
                        {"..\\Audio\\disc.wav", "disc.flac", "Audio\\..\\Audio\\2.wav", "..", "none.wav"}),
                ElementsAre("disc.flac", "Audio/2.wav"));
    EXPECT_THAT(filesOf(u"x.cue"_s, {"\xE9t\xE9.wav"}), ElementsAre("été.flac"));
    // When the only entry is missing, the name of the sheet itself leads to the file.
    EXPECT_THAT(filesOf(u"album.flac.cue"_s, {"none.wav"}), ElementsAre("album.flac"));
    EXPECT_THAT(filesOf(u"album.cue"_s, {"none.wav", "none too.wav"}), IsEmpty());
    EXPECT_FALSE(VQCueSheet().Load(folder.path(u"missing.cue"_s).toStdString()));
}
