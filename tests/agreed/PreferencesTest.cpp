#include "agreed/Preferences.h"

#include <gtest/gtest.h>

#include "app/VQTagLibTablePreferences.h"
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
