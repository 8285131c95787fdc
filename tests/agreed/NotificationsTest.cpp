/*
 * Follows observations from adding through posting to removal, with a counter showing which calls
 * arrive.
 */
#include "agreed/Notifications.h"

#include <gtest/gtest.h>

#include <memory>

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Notifications, AnOwnerObservesANameOnce) {
    QObject owner;
    int calls = 0;
    const auto count = [&](const auto&) { ++calls; };
    const NotificationToken first = VQNSNotificationBlockAddUnique(u"Change"_s, &owner, count);
    EXPECT_NE(first, 0u);
    // Names are compared without case, so this is the same observation again; it is refused with
    // token 0.
    EXPECT_EQ(VQNSNotificationBlockAddUnique(u"CHANGE"_s, &owner, count), 0u);
    EXPECT_TRUE(VQNSNotificationPost(u"Change"_s, &owner));
    // The observation is tied to the owner as sender, so a post without one reaches nobody.
    EXPECT_FALSE(VQNSNotificationPost(u"Change"_s, nullptr));
    EXPECT_EQ(calls, 1);

    // A plain observation may stand beside the unique one, so the next post counts twice: 1 + 2 =
    // 3. Its token is refused by the unique removal.
    const NotificationToken plain = VQNSNotificationBlockAdd(u"Change"_s, &owner, count);
    EXPECT_FALSE(VQNSNotificationBlockRemoveUnique(plain));
    VQNSNotificationPost(u"Change"_s, &owner);
    EXPECT_EQ(calls, 3);

    EXPECT_TRUE(VQNSNotificationBlockRemove(plain));
    EXPECT_TRUE(VQNSNotificationBlockRemoveUnique(first));
    EXPECT_FALSE(VQNSNotificationBlockRemoveUnique(first));
    VQNSNotificationPost(u"Change"_s, &owner);
    EXPECT_EQ(calls, 3);
    // Removal frees the name for this owner again.
    EXPECT_NE(VQNSNotificationBlockAddUnique(u"change"_s, &owner, count), 0u);
}

TEST(Notifications, AUniqueObservationOutlivesItsOwnerSafely) {
    auto owner = std::make_unique<QObject>();
    const auto token = VQNSNotificationBlockAddUnique(u"Change"_s, owner.get(), [](const auto&) {});
    owner.reset();
    // The token stays valid for removal after the owner is destroyed.
    EXPECT_TRUE(VQNSNotificationBlockRemoveUnique(token));
}
