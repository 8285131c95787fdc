/*
 * Checks the helpers for loosely typed values: reading members of a parsed JSON reply, looking for
 * missing ones, copying between maps and combining lists. The readers do not convert between
 * kinds; a member of another kind is treated like one that is absent. The copying and merging
 * helpers change their first argument in place, while the intersection returns a new list.
 */
#include "agreed/Values.h"

#include <gtest/gtest.h>

#include <QJsonDocument>

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(Values, ReadsMembersOfTheWantedKindAlone) {
    const QVariant reply =
        QJsonDocument::fromJson(R"({"status":"OK","count":3,"none":[],"results":[{"id":1}]})").toVariant();
    EXPECT_EQ(VQNSDictionaryGetString(reply, u"status"_s), u"OK"_s);
    // The third argument is the text the member must have. Case is ignored, and the text comes
    // back as the reply spells it.
    EXPECT_EQ(VQNSDictionaryGetString(reply, u"status"_s, u"ok"_s), u"OK"_s);
    EXPECT_TRUE(VQNSDictionaryGetString(reply, u"status"_s, u"error"_s).isNull());
    EXPECT_TRUE(VQNSDictionaryGetString(reply, u"count"_s).isNull());
    EXPECT_EQ(VQNSDictionaryGetNumber(reply, u"count"_s), 3);
    EXPECT_EQ(VQNSDictionaryGetNumber(reply, u"status"_s), std::nullopt);
    EXPECT_EQ(VQNSDictionaryGetNumber(reply, u"missing"_s), std::nullopt);
    // An empty array counts as missing unless the last argument allows it.
    EXPECT_EQ(VQNSDictionaryGetArray(reply, u"none"_s), std::nullopt);
    EXPECT_TRUE(VQNSDictionaryGetArray(reply, u"none"_s, true));

    const auto results = VQNSDictionaryGetArray(reply, u"results"_s);
    ASSERT_TRUE(results);
    EXPECT_EQ(VQNSDictionaryGetNumber(results->first(), u"id"_s), 1);

    // The container itself may be of the wrong kind, or invalid, and still gives a null string.
    for (const QVariant& noObject : {QVariant(), QVariant(u"error"_s), QVariant(QVariantList{1, 2})})
        EXPECT_TRUE(VQNSDictionaryGetString(noObject, u"status"_s).isNull());
}

TEST(Values, FindsMissingValues) {
    const QVariantMap tags{{u"title"_s, u"Song"_s}, {u"track"_s, 0}, {u"album"_s, u" \n"_s}};
    // A number 0 is a value, whereas text made only of white space counts as empty, as does an
    // absent key.
    EXPECT_FALSE(VQNSDictionaryHasEmptyValueForKeys(tags, {u"title"_s, u"track"_s}));
    EXPECT_TRUE(VQNSDictionaryHasEmptyValueForKeys(tags, {u"title"_s, u"album"_s}));
    EXPECT_TRUE(VQNSDictionaryHasEmptyValueForKeys(tags, {u"genre"_s}));
    // Without keys nothing can be missing.
    EXPECT_FALSE(VQNSDictionaryHasEmptyValueForKeys({}, {}));
}

TEST(Values, CopiesByItsRules) {
    const QVariantMap source{{u"a"_s, u"new"_s}, {u"b"_s, u" "_s}};
    const QStringList keys{u"a"_s, u"b"_s, u"c"_s};
    // Each call starts from a fresh target in which "b" is absent and "c" is blank. The result
    // lists a, b and c in this order, with a dash for an absent key.
    const auto copied = [&](unsigned flags) {
        QVariantMap map{{u"a"_s, u"old"_s}, {u"c"_s, u" "_s}};
        VQNSObjectCopy(map, source, keys, flags);
        QStringList texts;
        for (const QString& key : keys)
            texts += map.contains(key) ? u'\'' + map.value(key).toString() + u'\'' : u"-"_s;
        return texts.join(u' ');
    };
    // "a" is replaced and the blank "b" is copied, but "c" stays because the source lacks it.
    EXPECT_EQ(copied(0), u"'new' ' ' ' '"_s);
    EXPECT_EQ(copied(ObjectCopySkipEmpty), u"'new' - ' '"_s);
    EXPECT_EQ(copied(ObjectCopyKeepExisting), u"'old' ' ' ' '"_s);
    // Now the absent "c" is copied as an empty text over the blank one.
    EXPECT_EQ(copied(ObjectCopyMissingAsEmpty), u"'new' ' ' ''"_s);
    // Skipping wins: "c" would be copied as empty and is therefore left alone.
    EXPECT_EQ(copied(ObjectCopyMissingAsEmpty | ObjectCopySkipEmpty), u"'new' - ' '"_s);
}

TEST(Values, MergesAndIntersectsInTheOrderOfTheFirstList) {
    QStringList list;
    VQNSArrayMergeUnique(list, {u"b"_s, u"b"_s, u"a"_s});
    // An empty list takes the other one over as it is, with its duplicates.
    EXPECT_EQ(list, QStringList({u"b"_s, u"b"_s, u"a"_s}));
    VQNSArrayMergeUnique(list, {u"c"_s, u"a"_s});
    // This merge also removes the second "b" that was already in the list.
    EXPECT_EQ(list, QStringList({u"b"_s, u"a"_s, u"c"_s}));
    // The order is that of the first list, although the second one names "c" before "b".
    EXPECT_EQ(VQNSArrayIntersect<QStringList>(list, {u"c"_s, u"x"_s, u"b"_s}), QStringList({u"b"_s, u"c"_s}));

    const std::vector<std::string> paths{"/b", "/a", "/b"};
    // "/b" is in the first list twice but comes out once.
    EXPECT_EQ(VQNSArrayIntersect(paths, {"/b", "/c"}), std::vector<std::string>{"/b"});
}
