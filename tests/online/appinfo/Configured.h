#pragma once

#include <gtest/gtest.h>

#include "appinfo/RemoteConfiguration.h"
#include "appinfo/WebPages.h"
#include "files/Settings.h"
#include "support/FakeClock.h"
#include "support/PrivateSettings.h"

namespace lorimel {

// A program that has got a configuration, and what it opens in the web browser.
struct Configured : testing::Test {
    PrivateSettings settings;
    FakeClock clock;
    inline static std::vector<std::string> pages;

    Configured() {
        pages.clear();
        setPageOpener([](const std::string& url) {
            pages.push_back(url);
            return true;
        });
    }
    ~Configured() override {
        endRemoteConfiguration();
        setPageOpener(nullptr);
    }

    // As the next start of the program would find it, with a copy from the same day.
    void configure(std::string_view text) {
        endRemoteConfiguration();
        constexpr char domain[] = "VQBaseAppInfoSetting";
        VQSettingSet("Services", "Configuration", "http://127.0.0.1:1");
        VQSettingSet(domain, "VQBaseAppInfoSettingTimeStamp",
                     std::to_string(Clock::now().toSecsSinceEpoch()));
        VQSettingSetData(domain, "VQBaseAppInfoSettingData", text);
        VQBaseAppInfoNetworkLoadStored("app");
        ASSERT_TRUE(VQBaseAppInfoNetworkIsLoadFinished());
    }
};

} // namespace lorimel
