/*
 * Sets the program's details twice, the second time with an empty record, which must change
 * nothing; the details outlast each call, and the first check needs them unset.
 */
#include "jobs/AppInfo.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(AppInfo, EmptyFieldsKeepWhatWasThere) {
    EXPECT_EQ(VQBaseAppInfoGetUserAgent(), "VelquorApp/0.0.0 +https://velquor.example/");
    VQBaseAppInfoRecord record;
    record.appName = "Lorimel";
    record.appKey = "Lorim1";
    record.buildNumber = 12;
    VQBaseAppInfoSet(record);
    VQBaseAppInfoSet({});
    EXPECT_EQ(VQBaseAppInfoGetUserAgent(), "Lorimel/0.0.0 +https://velquor.example/");
    // The key is given in lower case here, though it was set as Lorim1.
    EXPECT_EQ(VQBaseAppInfoGetAppKeyLwr(), "lorim1");
    EXPECT_EQ(VQBaseAppInfoGetCompanyKey(), "Velquor");
    EXPECT_EQ(VQAppBuildNumber(), 12);
}
