/*
 * Judges the table by its pixels: cells are grabbed from the viewport as images and searched for
 * contrast or for a certain colour. The fixture supplies twelve songs, the grabbing and the
 * search, and each test changes records and looks at the cells again. Artwork appears some time
 * after it is set, so those checks are repeated until they hold. Changes of text are announced by
 * hand before the grab.
 */
#include <gtest/gtest.h>

#include <QDir>

#include "support/TestTable.h"

using namespace lorimel;

namespace {

// The one colour given to the constructor is what Qt derives the other roles from; the background
// of the cells is then set apart from it.
QPalette darkPalette() {
    QPalette palette(QColor(0x2a, 0x2e, 0x32));
    palette.setColor(QPalette::Base, QColor(0x1b, 0x1e, 0x20));
    return palette;
}

QImage picture(Qt::GlobalColor color) {
    QImage image(400, 400, QImage::Format_RGB32);
    image.fill(color);
    return image;
}

} // namespace

class CellAppearance : public testing::Test {
  protected:
    // The palette belongs to the whole application, so it is put back even when a check has failed
    // and the next test starts with the default.
    ~CellAppearance() override { QApplication::setPalette({}); }

    QImage grab(const QRect& area) const { return test.view()->viewport()->grab(area).toImage(); }
    QImage cell(int row, const char* column) const {
        return grab(test.view()->cellRect(row, test.column(column)));
    }
    // From 0 at the left end of the cell to 1 at its right end; nothing when the colour is not there.
    static std::optional<double> placeOf(const QColor& color, const QImage& image) {
        // Looks along the middle line only and stops at the first exact match: in an image 200
        // pixels wide, a match at x = 50 gives 0.25.
        for (int x = 0; x < image.width(); ++x)
            if (image.pixelColor(x, image.height() / 2) == color) return double(x) / image.width();
        return std::nullopt;
    }

    const TestTable test{12};
};

// With TEST_SCREENSHOTS=folder the tables are also saved as pictures.
TEST_F(CellAppearance, IsReadableOnLightAndDarkDesktops) {
    // Neither change is saved, so both cells are modified as well as selected.
    test.record(2)->setValueForKey(u"Ella"_s, u"artist"_s);
    test.record(3)->setValueForKey(u"Ballads"_s, u"album"_s);
    setupSelectionSafe(*test.table, 2, 5, test.column("artist"), test.column("album"), 3,
                       test.column("album"));
    for (const bool isDark : {false, true}) {
        QApplication::setPalette(isDark ? darkPalette() : QPalette(Qt::white));
        runPendingEvents();
        struct Case {
            int row;
            const char* column;
        };
        // Modified, selected, the current cell, read-only.
        for (const Case& shown : {Case{0, "title"}, Case{2, "artist"}, Case{3, "album"}, Case{1, "num"}}) {
            const QImage image = cell(shown.row, shown.column);
            int darkest = 255, lightest = 0;
            // Three pixels at either end are left out, so that lines at the edge of the cell
            // cannot stand in for readable text. A darkest grey of 40 and a lightest of 130 would
            // just pass.
            for (int x = 3; x < image.width() - 3; ++x) {
                const int lightness = qGray(image.pixel(x, image.height() / 2));
                darkest = std::min(darkest, lightness);
                lightest = std::max(lightest, lightness);
            }
            EXPECT_GE(lightest - darkest, 90) << shown.column << (isDark ? " dark" : " light");
        }
        const QString folder = qEnvironmentVariable("TEST_SCREENSHOTS");
        if (folder.isEmpty()) continue;
        const QString name = isDark ? u"table-dark.png"_s : u"table-light.png"_s;
        EXPECT_TRUE(test.window->window()->grab().save(QDir(folder).filePath(name)));
    }
}

TEST_F(CellAppearance, ShowsTheArtworkAndFollowsItsChanges) {
    // The second colour replaces the first in the same row, so a picture kept from the first round
    // would fail. Row 5 has no artwork and must not show its neighbour's.
    for (const Qt::GlobalColor color : {Qt::green, Qt::magenta}) {
        test.record(4)->setValueForKey(picture(color), u"image"_s);
        EXPECT_TRUE(waitUntil([&] { return placeOf(color, cell(4, "image")); }));
        EXPECT_FALSE(placeOf(color, cell(5, "image")));
    }
    test.record(4)->setValueForKey(QVariant(), u"image"_s);
    EXPECT_TRUE(waitUntil([&] { return !placeOf(Qt::magenta, cell(4, "image")); }));
}

TEST_F(CellAppearance, ShowsANameThatTheFileCouldNotTakeInRed) {
    // Counts strongly red pixels over the whole cell and asks for more than three, so a few stray
    // ones at the edges of letters do not count as red text.
    const auto isRed = [&](const char* column) {
        const QImage image = cell(7, column);
        int reds = 0;
        for (int y = 0; y < image.height(); ++y)
            for (int x = 0; x < image.width(); ++x) {
                const QColor color = image.pixelColor(x, y);
                reds += color.red() > 200 && color.green() < 120;
            }
        return reds > 3;
    };
    const auto& record = test.record(7);
    test.view()->scrollColumnToVisibleSafe(test.column("filename"));
    record->setValueForKey(u"Other"_s, u"filename"_s);
    {
        const OrdinaryPermissions ordinary;
        // Renaming a file needs write permission for its folder, while writing tags into it does
        // not. So the save fails for the name alone. The permission is given back before anything
        // else is to be written there.
        QFile::setPermissions(test.folder.path(), QFile::ReadOwner | QFile::ExeOwner);
        EXPECT_FALSE(saveRecord(record));
        QFile::setPermissions(test.folder.path(), QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    }
    test.table->recordController()->announceNow();
    EXPECT_TRUE(isRed("filename"));
    EXPECT_FALSE(isRed("title")) << "the tags are saved";
    revertValueForKey(record, u"filename"_s);
    test.table->recordController()->announceNow();
    EXPECT_FALSE(isRed("filename"));
}

// The text is cut in its middle when it is too long: what was found stays where it is to be seen.
TEST_F(CellAppearance, HighlightsWhatIsFound) {
    // Marks the first "find" in a text with a green background, a colour that placeOf can look
    // for.
    test.table->table().findMatches = [](const auto&, const QString& text) {
        QList<QTextLayout::FormatRange> matches;
        if (const int found = int(text.indexOf(u"find"_s)); found >= 0) {
            matches.append({found, 4, {}});
            matches.last().format.setBackground(Qt::green);
        }
        return matches;
    };
    const QString filling(200, u'x');
    struct Case {
        QString text;
        double from, to; // where it is highlighted, if at all
    };
    // With 200 letters of filling the text is too long for the cell, and its start and end remain
    // visible. A match between two fillings falls into the part cut out, so none is expected; an
    // upper bound of 0 stands for that.
    const Case cases[] = {
        {u"find"_s, 0, 0.1},
        {filling + "find"_L1, 0.8, 1},
        {u"find "_s + filling, 0, 0.1},
        {filling + "find"_L1 + filling, 0, 0},
        {u"lost"_s, 0, 0},
    };
    for (const Case& row : cases) {
        test.record(6)->setValueForKey(row.text, u"title"_s);
        test.table->recordController()->announceNow();
        const std::optional<double> place = placeOf(Qt::green, cell(6, "title"));
        EXPECT_EQ(place.has_value(), row.to > 0) << row.text.left(10).toStdString();
        // The place is the left edge of the highlight: a match at the end of the text has to begin
        // in the last fifth of the cell.
        EXPECT_TRUE(!place || (*place >= row.from && *place <= row.to)) << *place;
    }
}
