#include "platform/Library.h"

#include <gtest/gtest.h>

#include <iostream>
#include <sstream>

using namespace lorimel;

namespace {

unsigned startedWith = 0;
int clearings = 0;

const LibraryStartUp startUp([](unsigned flags) { startedWith = flags; });
const LibraryCache cache([] { ++clearings; });

} // namespace

TEST(Library, TellsWhoeverRegistered) {
    std::ostringstream errors;
    std::streambuf* const before = std::cerr.rdbuf(errors.rdbuf());
    EXPECT_TRUE(VQLibraryFlagOnline());

    VQLibraryInit(Library_ExtendedKeys);
    EXPECT_EQ(startedWith, Library_ExtendedKeys);
    EXPECT_FALSE(VQLibraryFlagOnline());
    std::cerr << "heard";

    VQLibraryInit(Library_Online | Library_ExtendedKeys);
    EXPECT_TRUE(VQLibraryFlagOnline());
    std::cerr << "silenced";
    std::cerr.rdbuf(before);
    EXPECT_EQ(errors.str(), "heard");

    VQLibraryClearCaches();
    EXPECT_EQ(clearings, 1);
}
