/*
 * Writes and reads entries of a small cache whose clock is under the test's control, then checks
 * ageing, the size limit and recovery from damaged files, foreign tables and failed writes. All
 * tests use the same folder, which the fixture's destructor removes, so nothing carries over from
 * one to the next. A read reports none, fresh or stale and hands out the bytes even of a stale
 * entry.
 */
#include "files/DiskCache.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include <QDirIterator>

#include "files/FileInfo.h"
#include "files/FileOperations.h"
#include "files/Sqlite.h"
#include "files/SystemFolders.h"
#include "files/WriteWholeFile.h"
#include "support/EventLoop.h"
#include "support/FakeClock.h"
#include "support/TempFolder.h"
#include "text/Codecs.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

constexpr std::int64_t smallest = 1 << 20;

struct DiskCache : testing::Test {
    FakeClock clock;
    // Entries stay fresh for less than 10 seconds, and the limit is 1 << 20 = 1,048,576 bytes.
    VQNetworkDiskCache cache{"test", 10, smallest};
    std::string bytes;

    ~DiskCache() override { cache.removeFolder(); }

    static QFileInfoList files() {
        QDirIterator it(QString::fromStdString(appCacheFolder()) + "/test"_L1, QDir::Files);
        QFileInfoList found;
        while (it.hasNext()) found += it.nextFileInfo();
        return found;
    }
};

} // namespace

// Stored caches are found again only while these values stay.
TEST_F(DiskCache, NamesOfEntriesNeverChange) {
    const std::string letters(70, 'A');
    // Keys are put into lower case first. 63 letters still serve as the name themselves, while 70
    // are replaced by the digest of the lower-case key.
    EXPECT_EQ(VQCacheKeyToFileName(letters.substr(0, 63)), std::string(63, 'a'));
    EXPECT_EQ(VQCacheKeyToFileName(letters), VQMD5HexDigest(std::string(70, 'a')));
    EXPECT_EQ(VQCacheKeyToFileName("?!"), "c16da609b86c01f16a2c609eac4ccb0c");
    EXPECT_EQ(VQCacheKeyToFileName(""), "");
}

TEST_F(DiskCache, NoKeyNamesAFolder) {
    // Both would otherwise name the folder itself or its parent, so they are hashed although they
    // are short.
    for (const char* key : {".", ".."}) EXPECT_EQ(VQCacheKeyToFileName(key), VQMD5HexDigest(key));
}

TEST_F(DiskCache, EntriesBecomeStale) {
    std::int64_t time = 0;
    EXPECT_EQ(cache.read("Artist", bytes), VQNetworkDiskCache::None);
    // The explicit length keeps the zero byte inside, so a value cut off there would be noticed.
    const std::string music("mu\0sic", 6);
    ASSERT_TRUE(cache.write("Artist", music));
    // One millisecond short of 10 seconds, so the entry is still fresh. Another spelling of the
    // key finds it, and the reported time is that of writing, 9 whole seconds ago. The next
    // millisecond makes it stale.
    clock.pass(9'999);
    EXPECT_EQ(cache.read("ARTIST", bytes, &time), VQNetworkDiskCache::Fresh);
    EXPECT_EQ(bytes, music);
    EXPECT_EQ(time, Clock::now().toSecsSinceEpoch() - 9);
    clock.pass(1);
    EXPECT_EQ(cache.read("Artist", bytes), VQNetworkDiskCache::Stale);
    EXPECT_EQ(bytes, music);
    // A lifetime of 0 means that entries do not age, so the same one is fresh here.
    EXPECT_EQ(VQNetworkDiskCache("test", 0).read("Artist", bytes), VQNetworkDiskCache::Fresh);

    ASSERT_TRUE(cache.write("Artist", ""));
    EXPECT_EQ(cache.read("Artist", bytes), VQNetworkDiskCache::Fresh);
    EXPECT_EQ(bytes, "");
    // An empty value is a valid entry, but an empty key is refused.
    EXPECT_FALSE(cache.write("", "music"));

    cache.removeFolder();
    EXPECT_EQ(cache.read("Artist", bytes), VQNetworkDiskCache::None);
    EXPECT_TRUE(cache.write("Artist", "again"));
}

TEST_F(DiskCache, TheOldestEntriesMakeRoom) {
    const std::string cover(100'000, 'x');
    // 50 covers of 100,000 bytes are about 5 MB, and at most ten fit within the limit. Number 0
    // must therefore have gone, while 45 is among the last five.
    for (int number = 0; number < 50; ++number) ASSERT_TRUE(cache.write(std::to_string(number), cover));
    EXPECT_EQ(cache.read("0", bytes), VQNetworkDiskCache::None);
    EXPECT_EQ(cache.read("45", bytes), VQNetworkDiskCache::Fresh);
    // A value as large as the whole limit is refused, and the attempt must not push out the
    // entries that are there.
    EXPECT_FALSE(cache.write("huge", std::string(smallest, 'x')));
    EXPECT_EQ(cache.read("45", bytes), VQNetworkDiskCache::Fresh);
    qint64 size = 0;
    for (const QFileInfo& file : files())
        if (!file.fileName().contains(u'-')) size += file.size(); // the others are emptied now and then
    EXPECT_LE(size, smallest);
    EXPECT_GT(size, smallest / 2);
}

TEST_F(DiskCache, ADamagedFileIsReplaced) {
    const std::string folder = appCacheFolder() + "/test";
    // The first content is no database at all. The second starts with the right header and goes
    // wrong after it, and its length of 25 includes the zero byte.
    for (const std::string& damaged :
         {std::string(100'000, 'x'), std::string("SQLite format 3\0 and more", 25)}) {
        cache.removeFolder();
        ASSERT_TRUE(VQFileOperations::MakeDirectories(folder));
        ASSERT_TRUE(writeFileAtOnce(folder + "/entries.sqlite", damaged));
        EXPECT_EQ(cache.read("key", bytes), VQNetworkDiskCache::None);
        EXPECT_TRUE(cache.write("key", "again"));
        EXPECT_EQ(cache.read("key", bytes), VQNetworkDiskCache::Fresh);
    }
}

TEST_F(DiskCache, OneWithOtherColumnsIsMadeAnew) {
    const std::string folder = appCacheFolder() + "/test";
    ASSERT_TRUE(VQFileOperations::MakeDirectories(folder));
    // The temporary object closes the database at the end of this statement, before the cache
    // opens the same file.
    Sqlite(folder + "/entries.sqlite").runAll("CREATE TABLE entries(key TEXT, value BLOB)");
    EXPECT_TRUE(cache.write("key", "music"));
    EXPECT_EQ(cache.read("key", bytes), VQNetworkDiskCache::Fresh);
}

TEST_F(DiskCache, AFullDiskHarmsNothing) {
    ASSERT_TRUE(cache.write("key", "music"));
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Imitates a full disk by limiting file sizes to 100,000 bytes. The hard limit stays as it is,
    // since an ordinary process could not raise it again afterwards.
    const rlimit full = {100'000, before.rlim_max};
    // Exceeding the limit raises this signal, which ends the process by default. Ignored, it lets
    // the write fail with an error instead.
    const auto signalBefore = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(cache.write("other", std::string(200'000, 'x')));
    EXPECT_EQ(cache.read("other", bytes), VQNetworkDiskCache::None);
    setrlimit(RLIMIT_FSIZE, &before);
    signal(SIGXFSZ, signalBefore);
    EXPECT_TRUE(cache.write("other", "more"));
    EXPECT_EQ(cache.read("other", bytes), VQNetworkDiskCache::Fresh);
}

TEST_F(DiskCache, WhatLayAmongTheUsersDataGoes) {
    const std::string former = VQAppSupportFolder("Caches/AudioProperties1/212");
    ASSERT_TRUE(writeFileAtOnce(former + "/song", "music"));
    VQNetworkDiskCache::removeFormerOnes();
    EXPECT_TRUE(waitUntil([] { return !VQFileSystem::PathExists(VQAppSupportFolder() + "/Caches"); }));
    EXPECT_TRUE(VQFileSystem::FolderExists(VQAppSupportFolder()));
}
