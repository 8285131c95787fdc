/*
 * Checks that table settings come back as the flags and numbers they were set to, and that an
 * observer hears of a confirmation only when its value really changes.
 */
#include "commands/TableSettings.h"

#include <gtest/gtest.h>

#include "files/Settings.h"
#include "support/PrivateSettings.h"

using namespace lorimel;

TEST(TableSettings, AreNumbersAndFlags) {
    const PrivateSettings settings;
    EXPECT_TRUE(VQTableSettingStatusBarVisible());
    EXPECT_FALSE(VQTableSettingEnableAutoComplete());
    EXPECT_EQ(VQTableSettingLoadTagsFlags(), 83);
    EXPECT_EQ(VQTableSettingComposeFileNameFlags(), 4103);
    // With an argument the function sets, without one it reads.
    VQTableSettingComposeFileNameFlags(0x80000001);
    EXPECT_EQ(VQTableSettingComposeFileNameFlags(), 0x80000001);
    // Stored as a signed number: 0x80000001 is 2147483649, and less 4294967296 that is
    // -2147483647.
    EXPECT_EQ(VQSettingGet("VQTagLibTableSetting", "ComposeFileNameFlags"), "-2147483647");
}

TEST(TableSettings, OnlyAChangedConfirmationIsTold) {
    const PrivateSettings settings;
    int told = 0;
    const auto observer = VQTableSettingsObserverAdd(nullptr, [&] { ++told; });
    VQTableSettingShowConfirmationBeforeRemovingRows(true); // as it was by default
    VQTableSettingStatusBarVisible(false);
    EXPECT_EQ(told, 0);
    VQTableSettingShowConfirmationBeforeRemovingRows(false);
    VQTableSettingShowConfirmationBeforeRemovingRows(false);
    EXPECT_EQ(told, 1);
    NotificationCentre::remove(observer);
    // The value changes once more, but the removed observer must not count it.
    VQTableSettingShowConfirmationBeforeRemovingRows(true);
    EXPECT_EQ(told, 1);
}
