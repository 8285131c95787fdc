/*
 * Checks the process-wide library state: the online flag, which also silences std::cerr, the
 * registered cache clearing, and the limit on open files.
 */
#include "platform/Library.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <iostream>
#include <sstream>

using namespace lorimel;

namespace {

int clearings = 0;

// Registration happens during static initialisation, before a test runs.
const LibraryCache cache([] { ++clearings; });

} // namespace

TEST(Library, TellsWhoeverRegistered) {
    std::ostringstream errors;
    std::streambuf* const before = std::cerr.rdbuf(errors.rdbuf());
    EXPECT_TRUE(VQLibraryFlagOnline());

    VQLibraryInit(0);
    EXPECT_FALSE(VQLibraryFlagOnline());
    std::cerr << "heard";

    VQLibraryInit(Library_Online);
    EXPECT_TRUE(VQLibraryFlagOnline());
    std::cerr << "silenced";
    // The old buffer must be back before errors is destroyed, or std::cerr would write to a dead
    // one.
    std::cerr.rdbuf(before);
    EXPECT_EQ(errors.str(), "heard");

    VQLibraryClearCaches();
    EXPECT_EQ(clearings, 1);
}

TEST(OpenFileLimit, IsRaisedAndNeverLowered) {
    rlimit before;
    getrlimit(RLIMIT_NOFILE, &before);
    if (before.rlim_max < 5000) GTEST_SKIP() << "this machine permits no more";
    // A limit of 256 is raised to 4096, while 5000 is already higher and stays. The hard limit
    // must allow 5000, hence the skip above.
    for (const auto& [limit, expected] : {std::pair<rlim_t, rlim_t>(256, 4096), {5000, 5000}}) {
        const rlimit low = {limit, before.rlim_max};
        setrlimit(RLIMIT_NOFILE, &low);
        EXPECT_TRUE(VQRaiseOpenFileLimit());
        rlimit after;
        getrlimit(RLIMIT_NOFILE, &after);
        EXPECT_EQ(after.rlim_cur, expected);
        EXPECT_EQ(after.rlim_max, before.rlim_max);
    }
    setrlimit(RLIMIT_NOFILE, &before);
}
