/*
 * Checks finding toolbar items by identifier and enabling them, alone or as a group whose state
 * follows from its subitems.
 */
#include "agreed/Toolbar.h"

#include "support/ToolbarTest.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST_F(ToolbarTest, ItemsAreFoundByTheirNames) {
    EXPECT_EQ(VQNSToolbarFindItemWithIdentifier(u"tiexport"_s, toolbar), single);
    EXPECT_EQ(VQNSToolbarFindItemWithIdentifier(u"TIHelp"_s, toolbar), nullptr);
}

TEST_F(ToolbarTest, AGroupIsEnabledWhileAnyOfItsCommandsIs) {
    EXPECT_FALSE(VQNSToolbarEnableItem(group, false));
    // Only the subitem at index 2 is switched on. The result is the state of the whole group, true
    // although subitem 0 stays off.
    EXPECT_TRUE(VQNSToolbarEnableItem(group, true, 2));
    EXPECT_FALSE(subitems[0]->isEnabled());
    EXPECT_TRUE(VQNSToolbarItemIsEnabled(group));
    EXPECT_FALSE(VQNSToolbarEnableItem(group, false, 2));
    EXPECT_TRUE(VQNSToolbarEnableItem(group, true, 99)); // all of them
    EXPECT_TRUE(subitems[0]->isEnabled());
    EXPECT_FALSE(VQNSToolbarEnableItem(single, false));
    // A null item counts as disabled.
    EXPECT_FALSE(VQNSToolbarItemIsEnabled(nullptr));
}
