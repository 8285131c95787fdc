#include "files/Settings.h"

#include <gtest/gtest.h>

#include "support/PrivateSettings.h"

using namespace lorimel;

TEST(Settings, AreTextsUnderDomainAndKey) {
    const PrivateSettings settings;
    EXPECT_EQ(VQSettingComposeKey("Domain", "Key"), "Domain/Key");
    EXPECT_EQ(VQSettingComposeKey("Domain/", "Key"), "Domain/Key");
    EXPECT_EQ(VQSettingComposeKey("", "Key"), "/Key");

    const std::string text = std::string(300, 'x') + "Größe";
    EXPECT_EQ(VQSettingGet("D", "a", "none"), "none");
    VQSettingSet("D", "a", text);
    EXPECT_EQ(VQSettingGet("D", "a", "none"), text);
    EXPECT_EQ(settings.store().text(u"D/a"_s), QString::fromStdString(text));
    VQSettingSet("D", "a", "");
    EXPECT_EQ(VQSettingGet("D", "a"), "") << "an empty text is there";
    EXPECT_EQ(VQSettingGet("D", "b"), std::nullopt);

    const std::string bytes("\0\xff\x01 bytes", 9);
    VQSettingSetData("D", "data", bytes);
    EXPECT_EQ(VQSettingGetData("D", "data"), bytes);
    EXPECT_EQ(VQSettingGetData("D", "missing"), "");
}

TEST(Settings, NumbersAreReadFromTheFrontOfTheText) {
    const PrivateSettings settings;
    struct Case {
        const char* text;
        int number;
        bool flag;
    };
    for (const Case& test : {Case{"0", 0, false},
                             {" 1", 1, true},
                             {"yes", 0, false},
                             {"", 7, true},
                             {"12 px", 12, true},
                             {"-3", -3, true}}) {
        VQSettingSet("D", "n", test.text);
        EXPECT_EQ(VQSettingGetInt("D", "n", 7), test.number) << test.text;
        EXPECT_EQ(VQSettingGetBool("D", "n", true), test.flag) << test.text;
    }
}

TEST(Settings, OfTheTable) {
    const PrivateSettings settings;
    EXPECT_TRUE(VQTableSettingStatusBarVisible());
    EXPECT_FALSE(VQTableSettingEnableAutoComplete());
    EXPECT_EQ(VQTableSettingLoadTagsFlags(), 83);
    EXPECT_EQ(VQTableSettingComposeFileNameFlags(), 4103);
    VQTableSettingComposeFileNameFlags(0x80000001);
    EXPECT_EQ(VQTableSettingComposeFileNameFlags(), 0x80000001);
    EXPECT_EQ(VQSettingGet("VQTagLibTableSetting", "ComposeFileNameFlags"), "-2147483647");
}

TEST(Settings, OnlyAChangedConfirmationIsTold) {
    const PrivateSettings settings;
    int told = 0;
    const auto observer = VQTableSettingsObserverAdd(nullptr, [&] { ++told; });
    VQTableSettingShowConfirmationBeforeRemovingRows(true); // as it was by default
    VQTableSettingStatusBarVisible(false);
    EXPECT_EQ(told, 0);
    VQTableSettingShowConfirmationBeforeRemovingRows(false);
    VQTableSettingShowConfirmationBeforeRemovingRows(false);
    EXPECT_EQ(told, 1);
    VQTableSettingsObserverRemove(observer);
    VQTableSettingShowConfirmationBeforeRemovingRows(true);
    EXPECT_EQ(told, 1);
}
