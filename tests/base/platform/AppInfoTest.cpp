/*
 * Sets the application record twice and checks that empty fields of the second leave the user
 * agent, key and build number as they were.
 */
#include "platform/AppInfo.h"

#include <gtest/gtest.h>

using namespace lorimel;

TEST(AppInfo, EmptyFieldsKeepWhatWasThere) {
    const std::string version = VQBundleGetShortVersion().toStdString();
    EXPECT_EQ(VQBaseAppInfoGetUserAgent(), "Lorimel/" + version + " +https://velquor.example/");
    VQBaseAppInfoRecord record;
    record.appName = "Other";
    record.appKey = "Lorim1";
    record.buildNumber = 12;
    VQBaseAppInfoSet(record);
    // The record is process-wide, so this empty one would blank the name if empty fields were
    // copied.
    VQBaseAppInfoSet({});
    EXPECT_EQ(VQBaseAppInfoGetUserAgent(), "Other/" + version + " +https://velquor.example/");
    EXPECT_EQ(VQBaseAppInfoGetAppKeyLwr(), "lorim1");
    EXPECT_EQ(VQBaseAppInfoGetCompanyKey(), "Velquor");
    EXPECT_EQ(VQAppBuildNumber(), 12);
}
