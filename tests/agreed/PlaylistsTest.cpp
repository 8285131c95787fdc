/*
 * Writes playlists over an existing file and into a missing folder to see what survives a failure.
 */
#include "agreed/Playlists.h"

#include <gtest/gtest.h>

#include "jobs/ProcessInterface.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(VQPlaylistWriteFile, KeepsTheOldFileWhenItCannotWrite) {
    VQProcessInterfaceStd nobody;
    const TempFolder folder;
    const std::string path = folder.write(u"list.m3u"_s, "old").toStdString();
    // The missing format has to be noticed before the old file is opened for writing, which would
    // empty it.
    EXPECT_FALSE(VQPlaylistWriteFile(nobody, path, {})) << "without a format";
    EXPECT_EQ(folder.read(u"list.m3u"_s), "old");
    EXPECT_FALSE(VQPlaylistWriteFile(nobody, folder.path(u"none/list.m3u"_s).toStdString(),
                                     {{}, VQPlaylistFormat_M3U}));
    // A list without entries is still written, with its header.
    EXPECT_TRUE(VQPlaylistWriteFile(nobody, path, {{}, VQPlaylistFormat_M3U}));
    EXPECT_TRUE(folder.read(u"list.m3u"_s).startsWith("#EXTM3U"));
}
