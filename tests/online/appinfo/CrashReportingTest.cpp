/*
 * Checks that a library file passes only if nobody but its owner may write to it and the owner is
 * acceptable, and that a missing file fails.
 */
#include "appinfo/CrashReporting.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(CrashReporting, LoadsNothingThatOthersCanChange) {
    const TempFolder folder;
    const std::string library = folder.write(u"lib/libcrashreporter.so"_s).toStdString();
    const struct {
        mode_t permissions;
        bool isTrusted;
    } cases[] = {{0755, true}, {0700, true}, {0775, false}, {0757, false}, {01777, false}};
    for (const auto& [permissions, isTrusted] : cases) {
        ASSERT_EQ(chmod(library.c_str(), permissions), 0);
        EXPECT_EQ(isWrittenByInstallerOnly(library), isTrusted) << std::oct << permissions;
    }
    // The last case left the file writable for everyone, which would hide whether the foreign
    // owner alone makes the check fail.
    ASSERT_EQ(chmod(library.c_str(), 0755), 0);
    constexpr uid_t somebodyElse = 4711;
    if (chown(library.c_str(), somebodyElse, somebodyElse) == 0) // by root alone
        EXPECT_FALSE(isWrittenByInstallerOnly(library));
    EXPECT_FALSE(isWrittenByInstallerOnly(folder.path(u"missing"_s).toStdString()));
}
