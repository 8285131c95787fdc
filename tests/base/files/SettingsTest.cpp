/*
 * Tests that settings are stored as texts under "domain/key" and read back as text, bytes, numbers
 * or flags.
 */
#include "files/Settings.h"

#include <gtest/gtest.h>

#include "support/PrivateSettings.h"

using namespace lorimel;

TEST(Settings, AreTextsUnderDomainAndKey) {
    const PrivateSettings settings;
    EXPECT_EQ(VQSettingComposeKey("Domain", "Key"), "Domain/Key");
    EXPECT_EQ(VQSettingComposeKey("Domain/", "Key"), "Domain/Key");
    EXPECT_EQ(VQSettingComposeKey("", "Key"), "/Key");

    // The text is long and has letters outside ASCII, so neither a short buffer nor a wrong
    // encoding would go unnoticed.
    const std::string text = std::string(300, 'x') + "Größe";
    EXPECT_EQ(VQSettingGet("D", "a", "none"), "none");
    VQSettingSet("D", "a", text);
    EXPECT_EQ(VQSettingGet("D", "a", "none"), text);
    EXPECT_EQ(settings.store().text(u"D/a"_s), QString::fromStdString(text));
    VQSettingSet("D", "a", "");
    EXPECT_EQ(VQSettingGet("D", "a"), "") << "an empty text is there";
    EXPECT_EQ(VQSettingGet("D", "b"), std::nullopt);

    // The length is given because the first byte is zero and would end the text: three odd bytes
    // and " bytes" make nine.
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
    // An empty text gives the defaults, 7 and true. "yes" has no number in front and gives 0 and
    // false, not the defaults, while "12 px" is read as 12.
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
