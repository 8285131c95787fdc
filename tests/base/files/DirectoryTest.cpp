/*
 * Lists a folder of awkward entries and compares each path and kind, regardless of order. The loop
 * in `entriesOf` ends when the enumerator is no longer open, which is also how a missing folder
 * yields an empty list.
 */
#include "files/Directory.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::UnorderedElementsAre;

namespace {

struct Entry {
    std::string path;
    bool isFile, isFolder, isLink;
    bool operator==(const Entry&) const = default;
};

std::vector<Entry> entriesOf(const std::string& folder) {
    std::vector<Entry> found;
    for (VQDirectoryEnumeratorAll entries(folder); entries.IsOpen(); entries.Next())
        if (!entries.IsDotEntry())
            found.push_back({entries.EntryPath(), entries.EntryIsFile(), entries.EntryIsFolder(),
                             entries.EntryIsSymlink()});
    return found;
}

} // namespace

TEST(Directory, ListsEveryEntryWithItsKind) {
    const TempFolder folder;
    const std::string root = folder.path().toStdString();
    // The name begins with a byte that is not valid UTF-8 and contains dots and a backslash, so
    // the path must come back byte for byte.
    const std::string odd = root + "/\xff..\\odd";
    ASSERT_EQ(mkdir(odd.c_str(), 0700), 0);
    folder.write(u".hidden"_s);
    ASSERT_EQ(symlink(odd.c_str(), (root + "/link").c_str()), 0);
    ASSERT_EQ(symlink("missing", (root + "/dangling").c_str()), 0);

    // The kind of a link is that of its target: the one to a folder is both folder and link, the
    // dangling one is a link only.
    const auto all = UnorderedElementsAre(
        Entry{odd, false, true, false}, Entry{root + "/.hidden", true, false, false},
        Entry{root + "/link", false, true, true}, Entry{root + "/dangling", false, false, true});
    EXPECT_THAT(entriesOf(root), all);
    EXPECT_THAT(entriesOf(root + "/.hidden"), all) << "a file stands for its folder";
    EXPECT_THAT(entriesOf(root + "/missing"), testing::IsEmpty());
    EXPECT_TRUE(VQDirectoryEnumeratorAll(odd).IsOpen()) << "an empty folder can be opened";
    rmdir(odd.c_str()); // Qt cannot
}
