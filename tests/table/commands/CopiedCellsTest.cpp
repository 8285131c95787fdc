#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include "commands/Clipboard.h"
#include "commands/CopiedCells.h"
#include "support/TableAlone.h"

using namespace lorimel;

namespace {

const QString title = u"title"_s, artist = u"artist"_s, album = u"album"_s, image = u"image"_s;

QImage picture(Qt::GlobalColor color) {
    QImage picture(8, 4, QImage::Format_RGB32);
    picture.fill(color);
    return picture;
}

// Rows of songs without tags.
class TableClipboardAlone : public testing::Test {
  protected:
    void SetUp() override {
        for (const QString& name : {u"a.mp3"_s, u"b.mp3"_s, u"c.mp3"_s, u"d.mp3"_s}) table.add(name);
        table.columns.setShown(
            columnsNamed({image, title, u"path"_s, artist, album, u"rating"_s, u"comment"_s, u"lyrics"_s}));
    }
    CopiedCells copied(const QStringList& columns, int lastRow, int chosen = -1) {
        VQProcessInterfaceStd job;
        return copyCells(job, songsOf(table.records.arrangedObjects().first(lastRow + 1)),
                         columnsNamed(columns), chosen);
    }
    void paste(const QString& text) {
        QGuiApplication::clipboard()->setText(text);
        table.run("paste");
    }
    QColor colourOf(int row) const { return table.record(row)->image().pixelColor(0, 0); }

    TableAlone table;
};

} // namespace

TEST_F(TableClipboardAlone, CopiesCellsAsAGrid) {
    table.set(0, title, u"a"_s);
    table.set(0, artist, u"b"_s);
    table.set(1, title, u"c"_s);
    table.set(1, artist, u"d"_s);
    const CopiedCells cells = copied({title, artist}, 1);
    EXPECT_EQ(cells.text, u"a\tb\nc\td"_s);
    EXPECT_EQ(cells.count, 4);
    EXPECT_TRUE(cells.fullValues.isEmpty());
}

TEST_F(TableClipboardAlone, KeepsAllLinesBesideTheText) {
    table.set(0, u"lyrics"_s, u"one\ttab\ntwo"_s);
    table.select(0, 0, u"lyrics"_s);
    table.run("copy");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), u"onetab"_s);
    table.select(1, 2, u"comment"_s);
    table.run("paste");
    EXPECT_EQ(table.texts(u"comment"_s)[2], u"one\ttab\ntwo"_s);
}

TEST_F(TableClipboardAlone, RepeatsLinesDownTheSelection) {
    table.select(0, 3, title);
    paste(u"1\r\n2\n"_s);
    EXPECT_EQ(table.texts(title), (QStringList{u"1"_s, u"2"_s, u"1"_s, u"2"_s}));
    EXPECT_EQ(table.reports.last(), told(aboutPaste(4, 0)));

    // Columns are never repeated.
    table.select(0, 0, artist, u"rating"_s);
    paste(u" x \ty"_s);
    EXPECT_EQ(table.texts(artist)[0] + table.texts(album)[0] + table.texts(u"rating"_s)[0], u"xy"_s);
}

TEST_F(TableClipboardAlone, ReadsQuotedCellsAsSpreadsheetsWriteThem) {
    table.select(0, 0, artist);
    paste(u"\"first\nsecond\"\tx\n\"\"\"Heroes\"\"\"\t\"a\tb\"\n\"Heroes\"\t\"7\"\" single\"\n\"open\ty\n"_s);
    EXPECT_EQ(table.texts(artist),
              (QStringList{u"first second"_s, u"\"Heroes\""_s, u"\"Heroes\""_s, u"\"open"_s}));
    EXPECT_EQ(table.texts(album), (QStringList{u"x"_s, u"a\tb"_s, u"7\" single"_s, u"y"_s}));

    table.select(0, 0, u"comment"_s);
    paste(u"\"first\nsecond\""_s);
    EXPECT_EQ(table.texts(u"comment"_s).first(), u"first\nsecond"_s);
}

TEST_F(TableClipboardAlone, GrowsFromASingleCell) {
    // The read-only column between them takes its cell and drops it.
    table.select(2, 2, title);
    paste(u"a\tb\tc\rd\te\tf\rg"_s);
    EXPECT_EQ(table.texts(title), (QStringList{QString(), QString(), u"a"_s, u"d"_s}));
    EXPECT_EQ(table.texts(artist), (QStringList{QString(), QString(), u"c"_s, u"f"_s}));
    EXPECT_EQ(table.reports.last(), told(aboutPaste(4, 0)));
    EXPECT_EQ(table.selection().range(), (CellRange{2, 2, 4, 3}));
}

TEST_F(TableClipboardAlone, TellsWhatIsRefused) {
    table.records.addObjects({makeRecord("/missing.mp3")});
    const struct {
        int firstRow;
        const char *text, *title, *reason;
    } pastes[] = {
        {0, "5\n9\n1\n2\n3", "Paste", "Number is required between 1 and 5 for Rating."},
        {4, "5", "Paste", "The media file does not exist"},
    };
    table.cellsOnScreen = [] { return CellRange{0, 0, 8, 4}; };
    Report last;
    QObject::connect(&table, &Table::report, [&](const Report& report) { last = report; });
    for (const auto& [firstRow, text, title, reason] : pastes) {
        table.select(firstRow, 4, u"rating"_s);
        paste(QLatin1String(text));
        EXPECT_EQ(last.where, Report::AtCell);
        EXPECT_EQ(last.column->identifier(), u"rating"_s);
        EXPECT_EQ(last.boxText, QLatin1String(reason));
    }
    EXPECT_EQ(table.texts(u"rating"_s).join(u'|'), u"5||1|2|"_s);
}

TEST_F(TableClipboardAlone, CopiesArtworkOfManySongs) {
    for (const auto& [row, colour] : {std::pair(0, Qt::red), std::pair(1, Qt::blue)}) {
        table.set(row, image, picture(colour));
        table.set(row, u"imageFormat"_s, u"PNG"_s);
        ASSERT_TRUE(saveRecord(table.record(row)));
    }
    EXPECT_EQ(copied({image}, 1, 1).image.read().image().pixelColor(0, 0), QColor(Qt::blue));
    table.select(0, 1, image);
    table.run("copy");
    table.select(2, 3, image);
    table.run("paste");
    EXPECT_EQ(table.reports.last(), told(aboutPaste(2, 0)));
    EXPECT_EQ(colourOf(2), QColor(Qt::red));
    EXPECT_EQ(colourOf(3), QColor(Qt::blue));

    // One picture in memory, however many songs it goes into.
    const auto pixels = [&](int row) {
        const Picture picture = table.record(row)->song().picture();
        return picture.file().isEmpty() ? picture.image().constBits()
                                        : reinterpret_cast<const uchar*>(picture.file().constData());
    };
    table.select(0, 3, image);
    table.run("paste");
    EXPECT_EQ(pixels(0), pixels(2));
    EXPECT_EQ(pixels(1), pixels(3));

    // Into texts a picture cannot go.
    table.select(2, 2, title);
    table.run("paste");
    EXPECT_EQ(table.texts(title)[2], QString());

    // A picture from elsewhere comes with or without a text.
    auto* foreign = new QMimeData;
    foreign->setData(u"image/png"_s, VQNSImageRepresentation(picture(Qt::green), BitmapPNG));
    foreign->setText(u"picture.png"_s);
    QGuiApplication::clipboard()->setMimeData(foreign);
    table.select(0, 1, image);
    table.run("paste");
    EXPECT_EQ(colourOf(1), QColor(Qt::green));
    EXPECT_EQ(pixels(0), pixels(1));
}

TEST_F(TableClipboardAlone, CopiesFiles) {
    const CopiedCells cells = copyFiles(songsOf({table.record(1), table.record(3)}));
    EXPECT_EQ(cells.text, u"b.mp3\nd.mp3\n"_s);
    EXPECT_EQ(cells.files, (std::vector{table.folder.path(u"b.mp3"_s).toStdString(),
                                        table.folder.path(u"d.mp3"_s).toStdString()}));
}
