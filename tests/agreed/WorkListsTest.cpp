/*
 * Checks which folder is named for a list of paths with a playlist in it, and that an artist can
 * be read from a title.
 */
#include "agreed/WorkLists.h"

#include <gtest/gtest.h>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(AgreedWorkLists, FindTheFolderToAskFor) {
    const TempFolder folder;
    folder.write(u"x/y/1.mp3"_s);
    const std::string playlist = folder.write(u"x/lists/a.m3u"_s, "../y/1.mp3").toStdString();
    VQCList list;
    // The playlist lies in x/lists and its song in x/y, so the folder that holds both is x.
    EXPECT_EQ(processPathList(list, {playlist}), folder.path(u"x"_s).toStdString());
    EXPECT_EQ(processPathList(list, {"http://example.org/", "/missing.mp3"}), "");
    // From here on the list is told to stop at once, and the playlist that just gave a folder
    // gives none.
    list.SetStopCallback([] { return true; });
    EXPECT_EQ(processPathList(list, {playlist}), "");
}

TEST(AgreedWorkLists, ATitleTellsTheArtist) {
    VQCListItem item;
    // An item without a title has no artist to tell.
    EXPECT_EQ(valueInTitle(item, "artist"), "");
    item.title = "The Harbour Band - Open Water";
    EXPECT_EQ(valueInTitle(item, "artist"), "The Harbour Band");
}
