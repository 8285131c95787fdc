#include "columns/ColumnSet.h"

#include <gtest/gtest.h>

#include <QFontMetrics>

#include "support/EventLoop.h"
#include "support/PrivateSettings.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class ColumnSetTest : public testing::Test {
  protected:
    ColumnSetTest() {
        columns->setShown({u"image"_s, u"title"_s, u"artist"_s, u"album"_s});
        QObject::connect(columns.get(), &ColumnSet::changed, [this] { ++changes; });
    }
    QString shown() const { return columns->shown().join(u' '); }

    PrivateSettings settings;
    std::unique_ptr<ColumnSet> columns = std::make_unique<ColumnSet>();
    int changes = 0;
};

TEST_F(ColumnSetTest, ShowsHidesAndMovesAndTellsOnce) {
    columns->show({u"year"_s, u"genre"_s, u"title"_s, u"no such column"_s}, 2);
    EXPECT_EQ(shown(), u"image genre year title artist album"_s);
    columns->move(1, 3);
    EXPECT_EQ(shown(), u"genre year image title artist album"_s);
    columns->move(0, 3); // the row numbers stay first
    columns->hide({u"genre"_s, u"year"_s, u"label"_s});
    EXPECT_EQ(shown(), u"image title artist album"_s);
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(columns->placeOf(u"title"_s), 2);
    EXPECT_EQ(columns->placeOf(u"num"_s), 0);
    EXPECT_EQ(columns->placeOf(u"genre"_s), -1);
}

TEST_F(ColumnSetTest, KeepsTheLastColumnInWhichToFind) {
    columns->hide({u"title"_s, u"album"_s, u"artist"_s, u"image"_s});
    EXPECT_EQ(shown(), u"artist"_s);
}

TEST_F(ColumnSetTest, ComesBackAsItWasLeft) {
    columns->move(4, 1);
    columns->setWidth(u"album"_s, 333);
    columns->setWidth(u"year"_s, 1'000); // as wide as it can be
    columns.reset();                     // the program ends a moment later
    settings.reopen();
    const ColumnSet next;
    EXPECT_EQ(next.shown().join(u' '), u"album image title artist"_s);
    EXPECT_EQ(next.width(u"album"_s), 333);
    EXPECT_EQ(next.width(u"year"_s), 60);
}

TEST_F(ColumnSetTest, GrowsWithTheFontAndTheNumberOfRows) {
    columns->setWidth(u"album"_s, 200);
    const int numbers = columns->width(u"num"_s);
    QFont font;
    for (const int size : {12, 40}) {
        font.setPixelSize(size);
        columns->setFont(font);
        columns->setWidth(u"year"_s, 1'000);
        const QFontMetrics metrics(font);
        EXPECT_GT(columns->width(u"year"_s), metrics.horizontalAdvance(u"2001"_s) + 8) << size;
        columns->setRowCount(100'000);
        EXPECT_GT(columns->width(u"num"_s), metrics.horizontalAdvance(u"100000"_s) + 8) << size;
    }
    EXPECT_GT(columns->width(u"album"_s), 400);
    font.setPixelSize(12);
    columns->setFont(font);
    columns->setRowCount(9);
    EXPECT_EQ(columns->width(u"album"_s), 200);
    EXPECT_EQ(columns->width(u"num"_s), numbers);
}
