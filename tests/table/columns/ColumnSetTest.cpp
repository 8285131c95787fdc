/*
 * Exercises the set of shown columns without a table view: their order, widths, change signal and
 * storage. The fixture starts with four named columns and counts the signal from then on. Places
 * include the row numbers, which hold place 0, so the first named column is at 1. Destroying the
 * set and reopening the settings plays the part of a restart.
 */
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
        columns->setShown(columnsNamed({u"image"_s, u"title"_s, u"artist"_s, u"album"_s}));
        QObject::connect(columns.get(), &ColumnSet::changed, [this] { ++changes; });
    }
    QString shown() const { return identifiersOf(columns->shown()).join(u' '); }

    // Declared before the columns so that the settings exist when the set is built and outlast it
    // when it is destroyed.
    PrivateSettings settings;
    std::unique_ptr<ColumnSet> columns = std::make_unique<ColumnSet>();
    int changes = 0;
};

TEST_F(ColumnSetTest, ShowsHidesAndMovesAndTellsOnce) {
    // The new columns go in at place 2, behind the image, and come out as genre then year although
    // asked for the other way round. The title is already shown and stays put, and the unknown
    // name is ignored.
    columns->show(columnsNamed({u"year"_s, u"genre"_s, u"title"_s, u"no such column"_s}), 2);
    EXPECT_EQ(shown(), u"image genre year title artist album"_s);
    columns->move(1, 3);
    EXPECT_EQ(shown(), u"genre year image title artist album"_s);
    columns->move(0, 3); // the row numbers stay first
    columns->hide(columnsNamed({u"genre"_s, u"year"_s, u"label"_s}));
    EXPECT_EQ(shown(), u"image title artist album"_s);
    // Showing, moving and hiding tell once each; the refused move of the row numbers tells
    // nothing.
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(columns->placeOf(VQTagLibTableColumn::of("title")), 2);
    EXPECT_EQ(columns->placeOf(VQTagLibTableColumn::rowNumbers()), 0);
    EXPECT_EQ(columns->placeOf(VQTagLibTableColumn::of("genre")), -1);
}

TEST_F(ColumnSetTest, KeepsTheLastColumnInWhichToFind) {
    // The image may go although it is named last, because a search cannot use it. The artist stays
    // in its place.
    columns->hide(columnsNamed({u"title"_s, u"album"_s, u"artist"_s, u"image"_s}));
    EXPECT_EQ(shown(), u"artist"_s);
}

TEST_F(ColumnSetTest, ComesBackAsItWasLeft) {
    columns->move(4, 1);
    columns->setWidth(VQTagLibTableColumn::of("album"), 333);
    columns->setWidth(VQTagLibTableColumn::of("year"), 1'000); // as wide as it can be
    // Nothing saves explicitly, so the late changes must be stored by the time the set is gone.
    columns.reset();                                           // the program ends a moment later
    settings.reopen();
    const ColumnSet next;
    EXPECT_EQ(identifiersOf(next.shown()).join(u' '), u"album image title artist"_s);
    EXPECT_EQ(next.width(VQTagLibTableColumn::of("album")), 333);
    // The requested 1000 was cut to the column's greatest width, and the cut value is what comes
    // back.
    EXPECT_EQ(next.width(VQTagLibTableColumn::of("year")), 60);
}

TEST_F(ColumnSetTest, GrowsWithTheFontAndTheNumberOfRows) {
    columns->setWidth(VQTagLibTableColumn::of("album"), 200);
    const int numbers = columns->width(VQTagLibTableColumn::rowNumbers());
    QFont font;
    for (const int size : {12, 40}) {
        font.setPixelSize(size);
        columns->setFont(font);
        // Asking for far too much yields the greatest width, which has to leave room for a
        // four-digit year at either font size.
        columns->setWidth(VQTagLibTableColumn::of("year"), 1'000);
        const QFontMetrics metrics(font);
        EXPECT_GT(columns->width(VQTagLibTableColumn::of("year")), metrics.horizontalAdvance(u"2001"_s) + 8)
            << size;
        columns->setRowCount(100'000);
        EXPECT_GT(columns->width(VQTagLibTableColumn::rowNumbers()),
                  metrics.horizontalAdvance(u"100000"_s) + 8)
            << size;
    }
    // With the 40 pixel font the album, set to 200, is more than twice as wide.
    EXPECT_GT(columns->width(VQTagLibTableColumn::of("album")), 400);
    font.setPixelSize(12);
    columns->setFont(font);
    columns->setRowCount(9);
    // The exact 200 returns, so the scaled width must not replace the one that was set; otherwise
    // rounding would add up with repeated font changes.
    EXPECT_EQ(columns->width(VQTagLibTableColumn::of("album")), 200);
    EXPECT_EQ(columns->width(VQTagLibTableColumn::rowNumbers()), numbers);
}
