#include "net/Reachability.h"

#include <gtest/gtest.h>

#include <QtGlobal>
#include <string>

#include "support/FakeClock.h"

using namespace lorimel;

TEST(Reachability, AsksForTheHostAndAWayToIt) {
    const FakeClock clock;
    VQProcessInterfaceStd process;
    const std::string impossible = "https://" + std::string(300, 'a') + "/";
    EXPECT_TRUE(VQNetworkIsReachable(process, "http://127.0.0.1:1/page"));
    EXPECT_FALSE(VQNetworkIsReachable(process, impossible));
    qputenv("all_proxy", "http://127.0.0.1:1");
    EXPECT_TRUE(VQNetworkIsReachable(process, impossible)) << "the proxy finds it";
    EXPECT_TRUE(VQNetworkIsReachable());
    qunsetenv("all_proxy");

    struct : VQProcessInterfaceStd {
        bool isStopRequested() override { return ++asked > 20; }
        int asked = 0;
    } impatient;
    EXPECT_FALSE(waitUntilNetworkIsReachable(impatient, impossible));
    EXPECT_TRUE(waitUntilNetworkIsReachable(process, "http://127.0.0.1"));
}
