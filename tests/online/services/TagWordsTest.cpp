/*
 * Checks that tags are split at semicolons, hyphens and underscores become spaces, and a word that
 * returns in another case is dropped.
 */
#include "services/TagWords.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using namespace lorimel;

using testing::ElementsAre;

TEST(TagWords, KeepsEachWordThatTellsSomethingOnce) {
    EXPECT_THAT(VQTagLibNetworkLastFMAlbumTags({"hip-hop;rap", "Hip Hop", "1999", "albums I own", "-", " ; ",
                                                "drum_and/bass", "RAP", "Édith"}),
                ElementsAre("hip hop", "rap", "drum and bass", "Édith"));
}
