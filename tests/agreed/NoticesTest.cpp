/*
 * Feeds configuration text to the notice functions and compares build numbers, system versions and
 * a number with a fallback.
 */
#include "agreed/Notices.h"

#include <gtest/gtest.h>

#include "appinfo/Configured.h"
#include "platform/AppInfo.h"

using namespace lorimel;

namespace {

struct AgreedNotices : Configured {};

} // namespace

TEST_F(AgreedNotices, CompareBuildsAndSystems) {
    VQBaseAppInfoRecord own;
    // The cases compare with this build: 121 and the hidden 130 are newer, 120 itself is not.
    own.buildNumber = 120;
    VQBaseAppInfoSet(own);
    struct Case {
        const char* configuration;
        bool isNewerHidden, isEligible;
        double half;
    };
    // A missing version is not eligible, and spaces around its dot do no harm. For `half` the
    // fallback 5 is returned when the key is missing and also when its value is 0.
    for (const Case& each : {
             Case{"VQAppLastBuildNumber=121\nhalf=0.5", true, false, 0.5},
             {"VQAppLastBuildNumber=120\nVQAppMacOSVersionEligible=11", false, true, 5},
             {"VQAppLastBuildNumberHidden=130\nVQAppMacOSVersionEligible=10 . 14", true, true, 5},
             {"VQAppMacOSVersionEligible=12.0\nhalf=0", false, false, 5},
         }) {
        configure(each.configuration);
        EXPECT_EQ(VQAppNewerBuildAvailableHidden(), each.isNewerHidden) << each.configuration;
        EXPECT_EQ(VQAppMacOSVersionEligible(), each.isEligible) << each.configuration;
        EXPECT_EQ(VQBaseAppInfoNetworkGetDouble("half", 5), each.half) << each.configuration;
    }
}
