/*
 * Checks that start-up and cache callbacks registered by static objects are called, and how the
 * online flag affects std::cerr. The order of the calls matters, as the first check needs the
 * state before initialization.
 */
#include "core/Library.h"

#include <gtest/gtest.h>

#include <iostream>
#include <sstream>

namespace {

unsigned startedWith = 0;
int clearings = 0;

const VQLibraryStartUp startUp([](unsigned flags) { startedWith = flags; });
const VQLibraryCache cache([] { ++clearings; });

} // namespace

TEST(Library, TellsWhoeverRegistered) {
    std::ostringstream errors;
    std::streambuf* const before = std::cerr.rdbuf(errors.rdbuf());
    EXPECT_TRUE(VQLibraryFlagOnline());

    VQLibraryInit(VQLibrary_ExtendedKeys);
    EXPECT_EQ(startedWith, VQLibrary_ExtendedKeys);
    EXPECT_FALSE(VQLibraryFlagOnline());
    std::cerr << "heard";

    VQLibraryInit(VQLibrary_Online | VQLibrary_ExtendedKeys);
    EXPECT_TRUE(VQLibraryFlagOnline());
    std::cerr << "silenced";
    // The stream gets its own buffer back before the local one goes away.
    std::cerr.rdbuf(before);
    EXPECT_EQ(errors.str(), "heard");

    VQLibraryClearCaches();
    EXPECT_EQ(clearings, 1);
}
