/*
 * Checks that the addresses and keys of services follow the settings. The first test writes an
 * address and reads it back in its tidied form; the second builds a new key pool for each
 * question, so a choice can last only through what is stored.
 */
#include "net/OnlineServices.h"

#include <gmock/gmock.h>

#include "files/Settings.h"
#include "support/FakeClock.h"
#include "support/PrivateSettings.h"

using namespace testing;
using namespace lorimel;

TEST(OnlineServices, AddressesAreSettings) {
    const PrivateSettings settings;
    EXPECT_EQ(addressOf(musicBrainz), "https://musicbrainz.org");
    EXPECT_THAT(userAgent(), MatchesRegex(".+/[0-9.]+ \\( https?://.+ \\)"));
    struct Case {
        const char *setting, *address;
    };
    for (const Case& each : {Case{"", ""},
                             {" mirror.example:8443/ ", "https://mirror.example:8443"},
                             {"http://localhost:81/musicbrainz", "http://localhost:81/musicbrainz"}}) {
        VQSettingSet("Services", "MusicBrainz", each.setting);
        EXPECT_EQ(addressOf(musicBrainz), each.address);
    }
}

TEST(OnlineServices, AnInstallationStaysWithItsKeyForThreeDays) {
    const PrivateSettings settings;
    const FakeClock clock;
    EXPECT_EQ(VQNetworkKeyPool(lastFm).key(), "");
    EXPECT_FALSE(settings.store().contains(u"VQTagLibNetworkKeyIndex/LastFm"_s)) << "nothing to choose from";
    // The double space must not count as an empty key between two others.
    VQSettingSet("Services", "LastFmKeys", "one two  three");
    const std::string key = VQNetworkKeyPool(lastFm).key();
    EXPECT_THAT(key, AnyOf("one", "two", "three"));

    const auto chosenAt = [] { return VQSettingGet("VQTagLibNetworkKeyTime", "LastFm", {}); };
    const std::string time = chosenAt();
    // Exactly three days keep the key and its time; the second slept after that is past the limit.
    Clock::sleep(3 * 86'400'000);
    EXPECT_EQ(VQNetworkKeyPool(lastFm).key(), key);
    EXPECT_EQ(chosenAt(), time);
    Clock::sleep(1'000);
    // The new choice may fall on the same key, so only the changed time proves it.
    EXPECT_NE(VQNetworkKeyPool(lastFm).key(), "");
    EXPECT_NE(chosenAt(), time);
    VQSettingSet("VQTagLibNetworkKeyIndex", "LastFm", "3");
    EXPECT_NE(VQNetworkKeyPool(lastFm).key(), "") << "an index that is not there";
}
