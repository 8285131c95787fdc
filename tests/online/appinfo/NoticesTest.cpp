/*
 * Checks two notices that a configuration can trigger: a page of thanks and word of a newer build.
 */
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
    VQAppThankPageShow(); // before there is a configuration
    // The second round acts as another start with the same settings, and it must not open the page
    // again.
    for (int start = 0; start < 2; ++start) {
        configure("VQAppThPg=https://thanks.example/");
        VQAppThankPageShow();
    }
    EXPECT_THAT(pages, ElementsAre("https://thanks.example/"));
}

TEST_F(Notices, TellsOfANewerBuild) {
    VQBaseAppInfoRecord own;
    own.buildNumber = 120;
    VQBaseAppInfoSet(own);
    // Only a higher number counts as newer; the same build or an empty value does not.
    for (const auto& [build, isNewer] : {std::pair("121", true), {"120", false}, {"", false}}) {
        configure("first=1\nVQAppLastBuildNumber=" + std::string(build));
        EXPECT_EQ(VQAppNewerBuildAvailable(), isNewer) << build;
    }
}
