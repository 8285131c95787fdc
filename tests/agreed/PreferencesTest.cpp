/*
 * Checks that the preference queries follow the window as it is shown and closed, and that a table
 * settings observer is told only between being added and being removed.
 */
#include "agreed/Preferences.h"

#include <gtest/gtest.h>

#include "app/VQTagLibTablePreferences.h"
#include "commands/TableSettings.h"
#include "support/PrivateSettings.h"

using namespace lorimel;

TEST(Preferences, TellWhetherTheyAreShown) {
    const PrivateSettings settings;
    EXPECT_TRUE(preferencesHidden());
    VQTagLibTablePreferences::show();
    EXPECT_FALSE(preferencesHidden());
    VQTagLibTablePreferences::close();
    EXPECT_TRUE(preferencesHidden());
    EXPECT_FALSE(preferencesLastVisibilityStatus());
}

TEST(Preferences, TellOnlyWhoStillListens) {
    const PrivateSettings settings;
    int told = 0;
    const auto observer = VQTableSettingsObserverAdd(nullptr, [&] { ++told; });
    VQTableSettingsNotify();
    // The callback holds a reference to told, so it has to be removed before the test returns.
    VQTableSettingsObserverRemove(observer);
    VQTableSettingsNotify();
    EXPECT_EQ(told, 1);
}
