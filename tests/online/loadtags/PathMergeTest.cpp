#include "loadtags/PathMerge.h"

#include <gtest/gtest.h>

#include "loadtags/PathTags.h"

using namespace lorimel;

TEST(PathMerge, NoRightTagBecomesWorse) {
    struct Row {
        const char* path;
        TagName key;
        const char* own;
        bool isKept;
    };
    for (const auto& [path, key, own, isKept] : std::initializer_list<Row>{
             {"/data/AC_DC/Live/01 Song.mp3", "artist", "AC/DC", true},
             {"/data/Beatles, The/Live/01 Song.mp3", "artist", "The Beatles", true},
             {"/data/Nova/Concerning the Sighting Near Highl/01 Song.mp3", "album",
              "Concerning the Sighting Near Highland", true},
             {"/data/Nova/1998 - Night Tides [Disc 2]/01 Song.mp3", "album", "Night Tides", true},
             {"/data/Nova/Night Tides 2/01 Song.mp3", "album", "Night Tides", false},
             {"/data/Prince/1999/02 Song.mp3", "album", "1999", true},
             {"/data/Prince/1999 Live/02 Song.mp3", "year", "1982", false},
             {"/data/Nova/Live/Track 07.mp3", "title", "Blue Hours", true},
             {"/data/Nova/Live/207 Blue Hours.mp3", "trackNumber", "7", true},
             {"/data/Nova/Live/01 Guests - Song.mp3", "albumArtist", "Various Artists", true},
             // What says less, or something else, goes.
             {"/data/Nova/Live/07 Blue Hours.mp3", "title", "Track 07", false},
             {"/data/Nova/Live/07 Blue Hours.mp3", "title", "blue hours", false},
             {"/data/Nova/Live/07 Blue Hours (Live).mp3", "title", "Blue Hours", false},
             {"/data/Nova/Live/07 Blue Hours.mp3", "artist", "Guests", false},
             {"/data/Nova/Live/07 Blue Hours.mp3", "trackNumber", "1", false}}) {
        TagDictionary guessed = VQTagLibImportTagsFromPath(path);
        ASSERT_FALSE(valueOf(guessed, key).empty()) << path;
        dropWorseTags(guessed, {{key, own}}, path);
        EXPECT_EQ(valueOf(guessed, key).empty(), isKept) << path << ' ' << own;
    }
}

TEST(PathMerge, NumbersOfNamesAreNoYearsAndTracks) {
    const char* path = "/data/Prince/1999 Live/99 Problems.mp3";
    TagDictionary guessed = VQTagLibImportTagsFromPath(path);
    EXPECT_EQ(valueOf(guessed, "year"), "1999");
    dropWorseTags(guessed,
                  {{"title", "99 Problems"}, {"album", "1999 Live"}, {"year", "1982"}, {"trackNumber", "4"}},
                  path);
    EXPECT_EQ(valueOf(guessed, "year") + valueOf(guessed, "trackNumber"), "");
}
