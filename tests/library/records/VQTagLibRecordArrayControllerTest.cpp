/*
 * Checks how a list of records is sorted, filtered, moved and emptied, and what it announces about
 * changes. Where only the order matters, one-letter titles stand for records: add() appends them,
 * show() filters them, and rows() joins the visible titles into one text to compare. Tests about
 * modified values use records of real files, and count or collect the changed signals, which come
 * from the event loop or at once through announceNow(). A malloc_trim defined here shows when
 * memory is given back.
 */
#include <gtest/gtest.h>

#include <atomic>

#include "TaggedFile.h"
#include "records/VQTagLibRecordArrayController.h"
#include "support/EventLoop.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Counts for the whole process and is not reset, so a trim caused by an earlier test would count
// too where a test waits for 1.
std::atomic<int> trims = 0;

} // namespace

// The program calls this one instead of that of the system.
extern "C" int malloc_trim(std::size_t) noexcept {
    return ++trims;
}

namespace {

// Records without files: their titles are the letters of a text.
class VQTagLibRecordArrayControllerTest : public testing::Test {
  protected:
    static VQTagLibRecordPtr record(const QString& title) {
        const VQTagLibRecordPtr record = makeRecord("/music/" + title.toStdString() + ".mp3");
        record->setValueForKey(title, u"title"_s);
        return record;
    }
    void add(const QString& titles) {
        Records records;
        for (const QChar title : titles) records.append(record(title));
        controller.addObjects(records);
    }
    QString rows() const {
        QString titles;
        for (const VQTagLibRecordPtr& record : controller.arrangedObjects())
            titles += record->textForKey(u"title"_s);
        return titles;
    }
    void show(const QString& titles) {
        Records shown;
        // Searches the unarranged records, so that rows hidden by an earlier filter can be shown
        // again.
        for (const VQTagLibRecordPtr& record : controller.unarrangedObjects())
            if (titles.contains(record->textForKey(u"title"_s))) shown.append(record);
        controller.filterWithObjects(shown);
    }

    VQTagLibRecordArrayController controller;
};

} // namespace

TEST_F(VQTagLibRecordArrayControllerTest, SortsOnlyWhenAskedTo) {
    add(u"cBa"_s);
    controller.setSortDescriptors({{u"title"_s}});
    EXPECT_EQ(rows(), u"aBc"_s);
    // A new record goes to the end although a sort order is set: "A" lands behind "c". Case does
    // not count in sorting, as "aBc" shows.
    add(u"A"_s);
    EXPECT_EQ(rows(), u"aBcA"_s);
    EXPECT_TRUE(controller.moveArrangedObjectsToPositions(-1, 1, 1));
    EXPECT_EQ(rows(), u"BacA"_s);
    // Descending order still leaves equal titles as they stood: in "BacA" the "a" comes before
    // "A", and so it does in "cBaA". Sorting upwards and reversing the result would give "cBAa".
    controller.setSortDescriptors({{u"title"_s, SortDescriptor::Text, false}});
    EXPECT_EQ(rows(), u"cBaA"_s);
}

TEST_F(VQTagLibRecordArrayControllerTest, SortsEqualRowsByTheNextColumn) {
    add(u"edcba"_s);
    // The rows are e, d, c, b, a, so e and c get 10, d and a get 9, and b gets none. By number the
    // empty one comes first, then 9, then 10, and the title decides within each pair: b, ad, ce.
    const char* plays[] = {"10", "9", "10", "", "9"};
    for (int row = 0; row < 5; ++row)
        controller.arrangedObjects()[row]->setValueForKey(QString::fromUtf8(plays[row]), u"playCounter"_s);
    controller.setSortDescriptors({{u"playCounterSortValue"_s, SortDescriptor::Number}, {u"title"_s}});
    EXPECT_EQ(rows(), u"badce"_s);
}

TEST_F(VQTagLibRecordArrayControllerTest, SortsTextsByTheNumbersInThem) {
    controller.addObjects({record(u"Part 10."_s), record(u"part 9."_s), record(u"Part 1."_s)});
    controller.setSortDescriptors({{u"title"_s}});
    EXPECT_EQ(rows(), u"Part 1.part 9.Part 10."_s);
}

TEST_F(VQTagLibRecordArrayControllerTest, FiltersAndFindsRows) {
    add(u"abcde"_s);
    const VQTagLibRecordPtr e = controller.objectAtIndexSafe(4);
    show(u"bde"_s);
    EXPECT_EQ(rows(), u"bde"_s);
    EXPECT_EQ(controller.unarrangedCount(), 5);
    EXPECT_EQ(controller.indexOfObject(e.get()), 2);

    // Hidden rows keep their places, new ones are seen.
    controller.moveArrangedObjectsToPositions(1, 0, 0);
    add(u"f"_s);
    EXPECT_EQ(rows(), u"dbef"_s);
    controller.clearFilter();
    EXPECT_EQ(rows(), u"adcbef"_s);

    // Filtering with an empty list hides every row; it is not the same as clearFilter().
    show(QString());
    EXPECT_TRUE(controller.isEmpty());
    EXPECT_EQ(controller.indexOfObject(e.get()), -1);
    EXPECT_EQ(controller.objectAtIndexSafe(0), nullptr);
}

TEST_F(VQTagLibRecordArrayControllerTest, MovesBlocksAsFarAsThereIsRoom) {
    // Only rows whose target lies within the list move, and the others close up around them. With
    // offset -2 and rows 1 to 3, "b" would land at -1 and drops out, while "c" and "d" go to 0 and
    // 1: "cdabe". The two ends may come in either order, as in {1, 3, 1}.
    const struct {
        int offset, from, to;
        const char* rows;
    } cases[] = {{-1, 1, 3, "bcdae"}, {1, 3, 1, "aebcd"}, {-1, 0, 2, "bcade"}, {-2, 1, 3, "cdabe"},
                 {2, 2, 4, "abdec"},  {9, 0, 4, "abcde"}, {0, 0, 4, "abcde"}};
    for (const auto& test : cases) {
        controller.clearAllContent();
        add(u"abcde"_s);
        EXPECT_TRUE(controller.moveArrangedObjectsToPositions(test.offset, test.from, test.to));
        EXPECT_EQ(rows(), QString::fromUtf8(test.rows)) << test.offset;
    }
    // A range that reaches outside the list is refused, whereas an offset that is too large, such
    // as 9 above, still returns true and moves nothing.
    EXPECT_FALSE(controller.moveArrangedObjectsToPositions(1, 0, 5));
    EXPECT_FALSE(controller.moveArrangedObjectsToPositions(1, -1, 2));
}

TEST_F(VQTagLibRecordArrayControllerTest, KnowsWhetherAnythingIsModified) {
    const TempFolder folder;
    const VQTagLibRecordPtr song = TaggedFile::record(folder),
                            other = TaggedFile::record(folder, {}, "Other.mp3");
    controller.addObjects({song, other});
    int announced = 0;
    QObject::connect(&controller, &VQTagLibRecordArrayController::changed, &controller, [&] { ++announced; });
    EXPECT_FALSE(controller.isModifiedUnarranged());

    song->setValueForKey(u"New"_s, u"title"_s);
    other->setValueForKey(u"New"_s, u"title"_s);
    EXPECT_TRUE(controller.isModifiedUnarranged());
    EXPECT_TRUE(controller.isModifiedArranged());
    // The modified state is right at once, but the signal waits for the event loop, so two edits
    // make one announcement.
    runPendingEvents();
    EXPECT_EQ(announced, 1);

    revertAllValues(other);
    // Hides the song that is still modified: the arranged answer covers visible rows only, the
    // unarranged one covers hidden rows too.
    controller.filterWithObjects({other});
    EXPECT_FALSE(controller.isModifiedArranged());
    EXPECT_TRUE(controller.isModifiedUnarranged());
    controller.removeObjects({song});
    EXPECT_FALSE(controller.isModifiedUnarranged());
    controller.addObjects({song}); // with its edits
    EXPECT_TRUE(controller.isModifiedUnarranged());
}

TEST_F(VQTagLibRecordArrayControllerTest, NamesWhatHasChangedOnce) {
    const TempFolder folder;
    const VQTagLibRecordPtr song = TaggedFile::record(folder),
                            other = TaggedFile::record(folder, {}, "Other.mp3");
    controller.addObjects({song, other});
    std::vector<RecordsChange> changes;
    QObject::connect(&controller, &VQTagLibRecordArrayController::changed, &controller,
                     [&](const RecordsChange& change) { changes.push_back(change); });
    for (const char* title : {"One", "Two"}) song->setValueForKey(QString::fromLatin1(title), u"title"_s);
    other->setValueForKey(u"Bea"_s, u"artist"_s);
    controller.announceNow();
    ASSERT_EQ(changes.size(), 1u);
    // Three edits are merged: the song was edited twice but is named once, and so is its title
    // field.
    EXPECT_EQ(changes[0].records, (Records{song, other}));
    EXPECT_EQ(changes[0].fields, (Fields{"title", "artist"}));

    revertAllValues(song);
    controller.rearrangeObjects(); // the rows cannot wait, and take the values along
    runPendingEvents();
    // The waiting value change went out together with the rows, so the event loop has no third
    // announcement to deliver.
    ASSERT_EQ(changes.size(), 2u);
    EXPECT_EQ(changes[1].rows, RecordsChange::Changed);
    EXPECT_EQ(changes[1].records, Records{song});
    EXPECT_EQ(changes[1].before, (Records{song, other}));
}

TEST_F(VQTagLibRecordArrayControllerTest, RemovesRows) {
    add(u"abcde"_s);
    show(u"abde"_s);
    // The indexes refer to the visible rows "abde" before anything is removed: 3 is "e", 0 is "a",
    // and 7 is ignored as out of range. The hidden "c" survives, which makes the count 3.
    removeObjectsAtArrangedObjectIndexes(controller, {3, 0, 7});
    EXPECT_EQ(rows(), u"bd"_s);
    EXPECT_EQ(controller.unarrangedCount(), 3);
    controller.clearAllContent();
    EXPECT_EQ(controller.unarrangedCount(), 0);
}

// The window empties it first, and goes later.
TEST_F(VQTagLibRecordArrayControllerTest, AClosedTableGivesItsMemoryBack) {
    controller.addObjects(Records(6'000, record(u"a"_s)));
    controller.cleanup();
    EXPECT_TRUE(waitUntil([] { return trims == 1; }));
}

TEST(VQTagLibRecordArrayController, ARecordTellsTheListThatItHasMovedTo) {
    const TempFolder folder;
    const VQTagLibRecordPtr record = makeRecord(TestMedia::copyTo(folder.path(u"a.mp3"_s)).toStdString());
    VQTagLibRecordArrayController from, to;
    from.addObjects({record});
    to.addObjects({record});
    // The record is in both lists at this moment. Leaving the old list must not cut its tie to the
    // new one, so the order of these calls is what is tested.
    from.removeObjects({record});
    record->setValueForKey(u"New"_s, u"title"_s);
    EXPECT_TRUE(to.isModifiedUnarranged());
    EXPECT_FALSE(from.isModifiedUnarranged());
}
