/*
 * Expects no reachability in a thread without a network, then expects a proxy in the environment
 * to be enough.
 */
#include "net/Reachability.h"

#include <gtest/gtest.h>
#include <sched.h>

#include <QtGlobal>
#include <thread>

using namespace lorimel;

TEST(Reachability, NeedsAWayOrAProxy) {
    bool isAlone = false;
    // unshare() changes only the calling thread, so the test itself keeps its network.
    std::thread([&] {
        isAlone = unshare(CLONE_NEWNET) == 0;
        EXPECT_FALSE(isAlone && VQNetworkIsReachable());
    }).join();
    qputenv("all_proxy", "http://127.0.0.1:1");
    EXPECT_TRUE(VQNetworkIsReachable());
    qunsetenv("all_proxy");
    if (!isAlone) GTEST_SKIP() << "only root can take the network away";
}
