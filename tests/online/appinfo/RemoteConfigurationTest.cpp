/*
 * Checks how key=value text is fetched from a web server, stored, and read back through typed
 * getters. Each test queues replies on a local HttpServer, loads, and compares the values and the
 * number of requests that arrived. Settings are private and the clock is fake, so a stored copy
 * can age by a day at once. What is loaded is shared by the whole process, so
 * endRemoteConfiguration() has to come before another load and at the end of each test.
 */
#include "appinfo/RemoteConfiguration.h"

#include <gtest/gtest.h>

#include "appinfo/ServiceSettings.h"
#include "files/Settings.h"
#include "support/EventLoop.h"
#include "support/FakeClock.h"
#include "support/HttpServer.h"
#include "support/NetworkAtHand.h"
#include "support/PrivateSettings.h"

using namespace lorimel;

namespace {

constexpr char path[] = "/appconf/app-1.0";

struct RemoteConfiguration : testing::Test {
    PrivateSettings settings;
    NetworkAtHand network;
    FakeClock clock;
    HttpServer server;

    RemoteConfiguration() { VQSettingSet("Services", "Configuration", server.url(u""_s).toStdString()); }
    ~RemoteConfiguration() override { endRemoteConfiguration(); }

    void load() {
        VQBaseAppInfoNetworkLoadStored("app-1.0");
        ASSERT_TRUE(waitUntil(isRemoteConfigurationSettled));
    }
    // Plays a new start of the program: the old load has to end first, so that load() begins again
    // from the stored copy.
    void restart() {
        endRemoteConfiguration();
        load();
    }
};

} // namespace

TEST_F(RemoteConfiguration, IsAskedForOnceADay) {
    // Keys are found whatever their case, and spaces around a key or value are cut off. The first
    // of two equal keys counts: A=1 stands against A=3.
    server.reply(path, {200, "A=1\r\nb = two\n\n=x\nnothing\nA=3\nzero=0\nminus=-4\nhalf=0.5"});
    int calls = 0;
    VQBaseAppInfoNetworkObserverAdd(nullptr, [&] { ++calls; });
    EXPECT_EQ(VQBaseAppInfoNetworkGetInt("a", 5), 5);
    load();
    ASSERT_TRUE(waitUntil([&] { return calls > 0; }));
    // The first observer has been called once by now. The second is called while it is being
    // added, which makes two.
    VQBaseAppInfoNetworkObserverAdd(nullptr, [&] { ++calls; });
    EXPECT_EQ(calls, 2) << "at once";
    EXPECT_EQ(VQBaseAppInfoNetworkGetInt("a", 5), 1);
    EXPECT_EQ(VQBaseAppInfoNetworkGetString("B"), "two");
    // Zero and negative numbers count as no number, so the caller's 5 comes back.
    EXPECT_EQ(VQBaseAppInfoNetworkGetInt("zero", 5), 5);
    EXPECT_EQ(VQBaseAppInfoNetworkGetInt("minus", 5), 5);

    clock.pass(1000);
    restart();
    EXPECT_EQ(VQBaseAppInfoNetworkGetInt("a"), 1);
    EXPECT_EQ(server.requests().size(), 1);
    // 86'400'000 milliseconds are a whole day, after which the stored copy no longer saves a
    // request.
    Clock::sleep(86'400'000);
    restart();
    EXPECT_EQ(VQBaseAppInfoNetworkGetInt("a"), 1);
    EXPECT_EQ(server.requests().size(), 2);
}

TEST_F(RemoteConfiguration, KeepsTheOldCopyWhenTheServerFails) {
    // The first load takes one reply, the second the other three, as it asks again after an answer
    // it can't use. That makes 1 + 3 requests, and the a=2 that came with status 500 must not get
    // through.
    for (const HttpServer::Reply& reply :
         {HttpServer::Reply{200, "a=1"}, {200, "a page"}, {500, "a=2"}, {200, ""}})
        server.reply(path, reply);
    load();
    Clock::sleep(90'000'000);
    restart();
    EXPECT_EQ(VQBaseAppInfoNetworkGetInt("a"), 1);
    EXPECT_EQ(server.requests().size(), 4);
}

TEST_F(RemoteConfiguration, TakesAnyCopyWithoutTheServer) {
    server.reply(path, {200, "a=1"});
    load();
    Clock::sleep(90'000'000);
    VQSettingSet("Services", "Configuration", "http://" + std::string(300, 'a')); // no such host
    endRemoteConfiguration();
    VQBaseAppInfoNetworkLoadStored("app-1.0");
    EXPECT_TRUE(waitUntil(VQBaseAppInfoNetworkIsLoadFinished));
    EXPECT_EQ(VQBaseAppInfoNetworkGetInt("a"), 1);
}

TEST_F(RemoteConfiguration, SettingsOfServices) {
    // Two hosts remain: mbh0 begins with #, mbh6 has no port and mbh128 is not read. Port 443
    // turns into https without a port, while port 5000 stays in an http address.
    server.reply("/appconf/com.velquor.lormix",
                 {200,
                  "mbd=50000\nmbgz=YES\nmbh0=#off:80\nmbh3 = one.example : 443\n"
                  "mbh5=two.example:5000:700:2\nmbh6=no port\nmbh128=late:80\napk=key\nafd=900"});
    VQProcessInterfaceStd process;
    const std::vector<VQMusicBrainzHostEntry> hosts{{"https://one.example", 10'000, 0xFFFFFF},
                                                    {"http://two.example:5000", 700, 2}};
    EXPECT_EQ(VQBaseAppInfoNetworkMusicBrainzHosts(process), hosts);
    EXPECT_TRUE(VQBaseAppInfoNetworkMusicBrainzGzip(process));
    EXPECT_EQ(VQBaseAppInfoNetworkAcoustIDKey(process), "key");
    EXPECT_EQ(VQBaseAppInfoNetworkAcoustIDKey2(process), "");
    EXPECT_EQ(VQBaseAppInfoNetworkAcoustIDInterval(process), 400);
    EXPECT_EQ(VQBaseAppInfoNetworkAcoustIDInterval2(process), 900);
    EXPECT_EQ(server.requests().size(), 1);

    // A local setting goes before the hosts from the server. It is given a scheme and loses its
    // last slash.
    VQSettingSet("Services", "MusicBrainz", "localhost:8123/musicbrainz/");
    EXPECT_EQ(VQBaseAppInfoNetworkMusicBrainzHosts(process)[0].address, "https://localhost:8123/musicbrainz");
    VQSettingSet("Services", "MusicBrainz", "");
    EXPECT_TRUE(VQBaseAppInfoNetworkMusicBrainzHosts(process).empty());
}
