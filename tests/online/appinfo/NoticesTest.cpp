#include "appinfo/Notices.h"

#include <gmock/gmock.h>

#include "appinfo/Configured.h"
#include "platform/AppInfo.h"

using namespace testing;
using namespace lorimel;

namespace {

struct Notices : Configured {};

} // namespace

TEST_F(Notices, OpensTheThankPageOnce) {
    VQAppThankPageShow();
    configure("VQAppThPg=file:///etc/passwd");
    VQAppThankPageShow();
    EXPECT_THAT(pages, IsEmpty());
    endRemoteConfiguration();
    VQAppThankPageShow(); // before there is a configuration
    for (int start = 0; start < 2; ++start) {
        configure("VQAppThPg=https://thanks.example/");
        VQAppThankPageShow();
    }
    EXPECT_THAT(pages, ElementsAre("https://thanks.example/"));
}

TEST_F(Notices, ComparesBuildsAndSystems) {
    VQBaseAppInfoRecord own;
    own.buildNumber = 120;
    VQBaseAppInfoSet(own);
    struct Case {
        const char* configuration;
        bool isNewer, isNewerHidden, isEligible;
    };
    for (const Case& each : {
             Case{"VQAppLastBuildNumber=121", true, true, false},
             {"VQAppLastBuildNumber=120\nVQAppMacOSVersionEligible=11", false, false, true},
             {"VQAppLastBuildNumberHidden=130\nVQAppMacOSVersionEligible=10 . 14", false, true, true},
             {"VQAppMacOSVersionEligible=12.0", false, false, false},
         }) {
        configure(each.configuration);
        EXPECT_EQ(VQAppNewerBuildAvailable(), each.isNewer) << each.configuration;
        EXPECT_EQ(VQAppNewerBuildAvailableHidden(), each.isNewerHidden) << each.configuration;
        EXPECT_EQ(VQAppMacOSVersionEligible(), each.isEligible) << each.configuration;
    }
}
