/*
 * Checks the translation between the properties of a track and the tags of a song, in both
 * directions. Reading leaves out values that say nothing and derives some tags from others.
 * Writing answers only the changes, so that applying them and asking again yields none.
 */
#include "music/TrackProperties.h"

#include <gmock/gmock.h>

#include "music/TrackDatabase.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

TEST(TrackProperties, NamesAllKeysInTheirOrder) {
    const std::vector<std::string>& names = VQTagLibTunesTrackPropertyRecord::propertyNames();
    EXPECT_EQ(names.size(), 36);
    // Three of the 36 entries repeat an earlier name, so the names can't serve as unique keys.
    EXPECT_EQ(std::set(names.begin(), names.end()).size(), 33);
    EXPECT_EQ(names.front(), "title");
    EXPECT_EQ(names.back(), "movementsTotal");
}

TEST(TrackProperties, ReadsTextsOfATrack) {
    // A track without properties gives no dictionary at all, whereas any case below gives at least
    // the media.
    EXPECT_FALSE(VQTunesTrackToTagDictionary({}));

    struct Case {
        QVariantMap properties;
        TagDictionary tags;
    };
    const QVariant video = quint32(MediaKindMusicVideo);
    // Limits are tried on both sides: a tempo of 19 and the year 1899 are dropped, 20 and 1900 are
    // kept. Stars are rounded down, so 59 gives 2 and 19 gives none. Loved counts as 5 stars even
    // against a rating of 20, disliked as 1. Work and movement make a song classical, but a music
    // video loses both.
    const Case cases[] = {
        {{{u"name"_s, u"A"_s}, {u"album"_s, u""_s}, {u"bpm"_s, 19}, {u"year"_s, 1899}, {u"trackNumber"_s, 0}},
         {{"title", "A"}, {"media", "Music"}}},
        {{{u"bpm"_s, 20}, {u"year"_s, 1900}, {u"compilation"_s, 1}, {u"playedCount"_s, 3}},
         {{"tempo", "20"},
          {"year", "1900"},
          {"isCompilation", "Y"},
          {"playCounter", "3"},
          {"media", "Music"}}},
        {{{u"work"_s, u"W"_s}, {u"movement"_s, u"M"_s}, {u"movementNumber"_s, 2}},
         {{"work", "W"},
          {"movement", "M"},
          {"movementNumber", "2"},
          {"isClassical", "Y"},
          {"media", "Music"}}},
        {{{u"work"_s, u"W"_s}, {u"movement"_s, u"M"_s}, {u"movementNumber"_s, 2}, {u"mediaKind"_s, video}},
         {{"movementNumber", "2"}, {"media", "Music Video"}}},
        {{{u"objectDescription"_s, u"D"_s}},
         {{"comment", "D"}, {"podcastDescription", "D"}, {"media", "Music"}}},
        {{{u"rating"_s, 59}}, {{"rating", "2"}, {"media", "Music"}}},
        {{{u"rating"_s, 19}}, {{"media", "Music"}}},
        {{{u"rating"_s, 20}, {u"loved"_s, 1}}, {{"rating", "5"}, {"media", "Music"}}},
        {{{u"disliked"_s, 1}}, {{"rating", "1"}, {"media", "Music"}}},
    };
    for (const Case& each : cases) EXPECT_EQ(VQTunesTrackToTagDictionary(each.properties), each.tags);
}

TEST(TrackProperties, WritesOnlyWhatDiffersAndNeverClearsANumber) {
    const QVariantMap track{{u"name"_s, u"Old"_s}, {u"album"_s, u"Album"_s},
                            {u"trackNumber"_s, 3}, {u"genre"_s, u"Rock"_s},
                            {u"loved"_s, 1},       {u"mediaKind"_s, quint32(MediaKindMusicVideo)}};
    const TagDictionary tags{{"title", "New"},        {"trackNumber", "0"}, {"genre", "Pop; Rock"},
                             {"year", "1850"},        {"rating", "5"},      {"isCompilation", "Y"},
                             {"media", "music video"}};
    // The album is missing from the tags and is therefore emptied, while the track number 0 and
    // the year 1850 leave the numbers alone. Of "Pop; Rock" only the first genre is written. The
    // rating is no change because the track is loved, which already reads as 5, and the media
    // matches without regard to case.
    QVariantMap changes = VQTunesTrackApplyTags(track, tags);
    EXPECT_EQ(
        changes,
        QVariantMap(
            {{u"name"_s, u"New"_s}, {u"album"_s, u""_s}, {u"genre"_s, u"Pop"_s}, {u"compilation"_s, 1}}));
    QVariantMap changed = track;
    changed.insert(changes);
    EXPECT_THAT(VQTunesTrackApplyTags(changed, tags), IsEmpty());

    // An empty rating takes the stars away, and everything but a music video is music.
    changes = VQTunesTrackApplyTags(track, {{"isPodcast", "Y"}, {"media", "Music Video"}});
    // No rating is given here, which counts as an empty one.
    EXPECT_EQ(changes[u"rating"_s], 0);
    // Being a podcast outweighs the media that is named beside it.
    EXPECT_EQ(changes[u"mediaKind"_s].toUInt(), quint32(MediaKindMusic));
    // More than 5 stars are cut to 5, which is 100.
    EXPECT_EQ(VQTunesTrackApplyTags({}, {{"rating", "7"}})[u"rating"_s], 100);
}
