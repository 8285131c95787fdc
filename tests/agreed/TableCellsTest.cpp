/*
 * Checks when two cell addresses are equal and what is read through an address into a list of
 * records.
 */
#include "agreed/TableCells.h"

#include <gtest/gtest.h>

#include "agreed/Records.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(VQTagLibTableCellIndexPath, IsTheSameWhereverItsColumnIs) {
    using Address = VQTagLibTableCellIndexPath;
    // Only row and identifier are compared, so the column indexes 1 and 7 make no difference.
    EXPECT_EQ((Address{3, u"title"_s, 1}), (Address{3, u"title"_s, 7}));
    EXPECT_FALSE((Address{3, u"title"_s, 1}) == (Address{4, u"title"_s, 1}));
    // An address without an identifier equals nothing, not even one built from the same values.
    EXPECT_FALSE((Address{3, {}, 1}) == (Address{3, {}, 1}));
}

TEST(VQTagLibTableCellIndexPath, HasNoValueBehindTheLastRow) {
    VQTagLibRecordArrayController records;
    records.addObjects({makeRecord("/music/a.mp3")});
    records.objectAtIndexSafe(0)->setValueForKey(u"a"_s, u"title"_s);
    EXPECT_EQ(valueAtIndexPathSafe(records, {0, u"title"_s}), u"a"_s);
    // With one record, row 1 is just past the end and gives an invalid variant.
    EXPECT_FALSE(valueAtIndexPathSafe(records, {1, u"title"_s}).isValid());
}
