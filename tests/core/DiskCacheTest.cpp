/*
 * Checks the age of cache entries, damaged files and failed writes, with a clock that the tests
 * move by hand. The fixture's cache keeps entries fresh for 10 seconds, and its folder is removed
 * after a test so that the next one starts empty.
 */
#include "core/DiskCache.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>

#include <QDirIterator>

#include "core/SystemFolders.h"
#include "support/FakeClock.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;

namespace {

struct DiskCache : testing::Test {
    FakeClock clock;
    VQNetworkDiskCache cache{"test", 10};
    std::string bytes;

    ~DiskCache() override { cache.removeFolder(); }

    QStringList files() const {
        QDirIterator it(QString::fromStdString(VQAppSupportFolder("Caches")) + "/test"_L1, QDir::Files,
                        QDirIterator::Subdirectories);
        QStringList paths;
        while (it.hasNext()) paths += it.next();
        return paths;
    }
};

} // namespace

TEST_F(DiskCache, EntriesBecomeStale) {
    std::int64_t time = 0;
    EXPECT_EQ(cache.read("Artist", bytes), VQNetworkDiskCache::None);
    ASSERT_TRUE(cache.write("Artist", "music"));
    clock.pass(9'999);
    // Keys ignore case, and 9,999 milliseconds are still within the 10 seconds.
    EXPECT_EQ(cache.read("ARTIST", bytes, &time), VQNetworkDiskCache::Fresh);
    EXPECT_EQ(bytes, "music");
    EXPECT_EQ(time, Clock::now().toSecsSinceEpoch() - 9);
    clock.pass(1);
    // At exactly 10 seconds the entry is stale, but its content is still delivered.
    EXPECT_EQ(cache.read("Artist", bytes), VQNetworkDiskCache::Stale);
    EXPECT_EQ(bytes, "music");
    // A lifetime of 0 means that entries do not age.
    EXPECT_EQ(VQNetworkDiskCache("test", 0).read("Artist", bytes), VQNetworkDiskCache::Fresh);

    ASSERT_TRUE(cache.write("Artist", ""));
    EXPECT_EQ(cache.read("Artist", bytes), VQNetworkDiskCache::Fresh);
    EXPECT_EQ(bytes, "");
    EXPECT_FALSE(cache.write("", "music"));

    cache.removeFolder();
    EXPECT_EQ(cache.read("Artist", bytes), VQNetworkDiskCache::None);
    EXPECT_TRUE(cache.write("Artist", "again"));
}

TEST_F(DiskCache, DamagedEntriesCountAsNone) {
    ASSERT_TRUE(cache.write("key", "music"));
    const QString path = files().value(0);
    const QByteArray content = TempFolder::readFile(path);
    QByteArray hugeSize = content, otherMagic = content;
    // These four bytes hold the size of the content; the entry now claims about 4 GB.
    hugeSize.replace(8, 4, "\xFF\xFF\xFF\xFF");
    otherMagic[0] = 'x';
    // Eleven bytes end inside the size field.
    for (const QByteArray& damaged : {hugeSize, otherMagic, content.chopped(1), content.first(11)}) {
        QFile file(path);
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(damaged);
        file.close();
        EXPECT_EQ(cache.read("key", bytes), VQNetworkDiskCache::None);
        // The claimed size must not be reserved before it is checked.
        EXPECT_LT(bytes.capacity(), 1'000);
    }
}

TEST_F(DiskCache, AFullDiskLeavesNoDamagedEntry) {
    ASSERT_TRUE(cache.write("key", "music"));
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit full = {100, before.rlim_max};
    // Writing beyond the limit raises SIGXFSZ, which would end the program; ignored, the write
    // just fails.
    const auto signalBefore = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    EXPECT_FALSE(cache.write("key", std::string(1'000, 'x')));
    setrlimit(RLIMIT_FSIZE, &before);
    signal(SIGXFSZ, signalBefore);
    // The older entry under the same key is gone as well.
    EXPECT_EQ(files(), QStringList());
}
