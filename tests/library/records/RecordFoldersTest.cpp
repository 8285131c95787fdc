/*
 * Checks how a table of records sums up the folders of its files, and which records of another
 * list it finds it does not hold yet.
 */
#include <gtest/gtest.h>

#include "agreed/Records.h"
#include "records/VQTagLibRecordArrayController.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using Controller = VQTagLibRecordArrayController;

TEST(RecordFolders, SummarizeFolders) {
    const auto summary = [](std::initializer_list<const char*> paths) {
        Controller controller;
        for (const char* path : paths) controller.addObjects({makeRecord(path)});
        const Controller::FolderSummary result = controller.folderSummary();
        return result.summary + u" | "_s + QString::fromStdString(result.folder);
    };
    EXPECT_EQ(summary({}), u" | "_s);
    EXPECT_EQ(summary({"/a/1.mp3", "/2.mp3"}), u"2 files | "_s);
    EXPECT_EQ(summary({"/a/1.mp3"}), u"1 file | "_s);
    // Both files share their whole folder, so its last part is the summary; one line below they
    // share only /m/Artist.
    EXPECT_EQ(summary({"/m/Artist/Album/1.mp3", "/m/Artist/Album/2.mp3"}), u"Album | /m/Artist/Album"_s);
    EXPECT_EQ(summary({"/m/Artist/One/1.mp3", "/m/Artist/Two/2.mp3"}), u"Artist | /m/Artist"_s);
    // No folder is common to the four: three parents are named, d becomes "and others", and the
    // folder is that of the first file.
    EXPECT_EQ(summary({"/a/aaaa/1.mp3", "/b/bbb/1.mp3", "/c/cc/1.mp3", "/d/d/1.mp3"}),
              u"aaaa, bbb, cc and others | /a/aaaa"_s);
}

TEST(RecordFolders, KnowFilesThatAreThereAlready) {
    Controller controller;
    controller.addObjects({makeRecord("/one.mp3")});
    const Records others{makeRecord("/one.mp3"), makeRecord("/other.mp3")};
    EXPECT_EQ(controller.objectsWithoutRecords(others), Records{others[1]});
}
