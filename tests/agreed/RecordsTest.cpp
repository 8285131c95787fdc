/*
 * Pins the list of tag keys by its size, its first three keys, one index near its end and its last
 * key.
 */
#include "agreed/Records.h"

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(AgreedRecords, KnowTheirKeysInTheirOrder) {
    const QStringList keys = tagKeys();
    ASSERT_EQ(keys.size(), 87);
    EXPECT_EQ(keys.mid(0, 3), (QStringList{u"title"_s, u"artist"_s, u"album"_s}));
    EXPECT_EQ(keys.indexOf(u"filename"_s), 82);
    EXPECT_EQ(keys.last(), u"tagFormat"_s);
    // A set drops duplicates, so an equal size proves that no key occurs twice.
    EXPECT_EQ(QSet<QString>(keys.begin(), keys.end()).size(), 87);
}
