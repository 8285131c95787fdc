/*
 * Checks how cells travel as plain text, as an HTML table, as pictures and as files, partly
 * through the functions that build or read these forms and partly through the copy and paste
 * commands. Plain text has room for one line per cell, so a value that does not fit goes into
 * fullValues, keyed by row and column within the copied block. The fixture offers four songs
 * without tags; tests fill some of them, then paste into the table and compare cells, reports and
 * selection.
 */
#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include "commands/CellMarkup.h"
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
    // The order of the columns matters to the tests: the read-only path lies between title and
    // artist, so a paste across them meets a cell it cannot change. In a CellRange title has place
    // 2 and artist place 4, as place 0 belongs to none of these columns.
    void SetUp() override {
        for (const QString& name : {u"a.mp3"_s, u"b.mp3"_s, u"c.mp3"_s, u"d.mp3"_s}) table.add(name);
        table.columns.setShown(
            columnsNamed({image, title, u"path"_s, artist, album, u"rating"_s, u"comment"_s, u"lyrics"_s}));
    }
    // Copies rows 0 to lastRow directly, without selection or clipboard. The row given as chosen
    // is the one whose artwork ends up in the image of the result.
    CopiedCells copied(const QStringList& columns, int lastRow, int chosen = -1) {
        VQProcessInterfaceStd job;
        return copyCells(job, songsOf(table.records.arrangedObjects().first(lastRow + 1)),
                         columnsNamed(columns), chosen);
    }
    // Puts nothing but plain text on the clipboard, as an editor would, so a paste has no full
    // values to draw on.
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
    // The tab would split the cell in two and the line break would begin a new row, so the text
    // has neither.
    EXPECT_EQ(QGuiApplication::clipboard()->text(), u"onetab"_s);
    table.select(1, 2, u"comment"_s);
    table.run("paste");
    // Row 2 is the second of the two selected rows: the full value must come along when a single
    // cell is repeated, too.
    EXPECT_EQ(table.texts(u"comment"_s)[2], u"one\ttab\ntwo"_s);
}

TEST_F(TableClipboardAlone, KeepsTheLinesOfTheLastOfManySongs) {
    // Only the last song has a second line. However the work is divided, its key must be the row
    // within the whole block, 1'499, with lyrics as column 1.
    QList<Song> songs(1'500, table.record(0)->song());
    songs.last().set("lyrics", u"one\ntwo"_s);
    VQProcessInterfaceStd job;
    const CopiedCells cells = copyCells(job, songs, columnsNamed({title, u"lyrics"_s}), -1);
    EXPECT_EQ(cells.fullValues.keys(), (QList<std::pair<int, int>>{{1'499, 1}}));
}

TEST_F(TableClipboardAlone, ATextThatComesBackTakesNoLinesAway) {
    table.set(0, u"comment"_s, u"one\ntwo"_s);
    table.set(1, u"comment"_s, u"three\nfour"_s);
    table.select(0, 1, u"comment"_s);
    // The text "one" is just what a copy of row 0 would give, so that cell counts as untouched and
    // keeps its second line. "3" differs from "three", so it replaces the whole value of row 1.
    paste(u"one\n3"_s); // from an editor, where the second one was changed
    EXPECT_EQ(table.texts(u"comment"_s).first(2), (QStringList{u"one\ntwo"_s, u"3"_s}));

    // Pasting "Ann " over itself must not strip the blank, while pasting "Ann" is a real change
    // although only the blank differs.
    for (const QString& text : {u"Ann "_s, u"Ann"_s}) {
        table.set(0, artist, u"Ann "_s);
        table.select(0, 0, artist);
        paste(text);
        EXPECT_EQ(table.text(0, artist), text) << "a blank was corrected";
    }
}

// Nobody has touched those that cannot be edited, nor the cover.
TEST_F(TableClipboardAlone, ATableComesBackFromASpreadsheet) {
    table.set(0, image, picture(Qt::red));
    for (int row = 0; row < 2; ++row) table.set(row, title, u"old"_s);
    // Saved first, so that the titles are in the files and survive the loading of row 1 below.
    // Only that row becomes read-only.
    ASSERT_TRUE(saveRecord(table.record(0)) && saveRecord(table.record(1)));
    QFile::setPermissions(QString::fromStdString(table.record(1)->path()), QFile::ReadOwner);
    loadWithPath(table.record(1), table.record(1)->path(), 0);
    table.columns.setShown(columnsNamed({image, u"imageTitle"_s, title, u"path"_s, artist}));
    table.select(0, 1, image, artist);
    table.run("copy");
    QString text = QGuiApplication::clipboard()->text();
    paste(text);
    // The block comes back exactly as it was copied, so even read-only cells have nothing to
    // refuse and nothing is counted.
    EXPECT_EQ(table.reports.last(), told(aboutPaste(0, 0)));
    // Both titles differ now. Row 0 takes the new one and row 1 cannot, hence one change and one
    // refusal; the cover keeps its picture although its cell came back as text.
    paste(text.replace(u"old"_s, u"new"_s));
    EXPECT_EQ(table.texts(title).first(2), (QStringList{u"new"_s, u"old"_s}));
    EXPECT_EQ(table.reports.last(), told(aboutPaste(1, 1)));
    EXPECT_TRUE(table.record(0)->song().hasPicture());
}

TEST_F(TableClipboardAlone, RepeatsLinesDownTheSelection) {
    table.select(0, 3, title);
    // "\r\n" is one line break, and the break at the end starts no third line. Two lines over four
    // rows give 1, 2, 1, 2.
    paste(u"1\r\n2\n"_s);
    EXPECT_EQ(table.texts(title), (QStringList{u"1"_s, u"2"_s, u"1"_s, u"2"_s}));
    EXPECT_EQ(table.reports.last(), told(aboutPaste(4, 0)));

    // Columns are never repeated.
    table.select(0, 0, artist, u"rating"_s);
    // Two cells meet three selected columns: x goes to artist without its blanks, y to album, and
    // rating stays empty.
    paste(u" x \ty"_s);
    EXPECT_EQ(table.texts(artist)[0] + table.texts(album)[0] + table.texts(u"rating"_s)[0], u"xy"_s);
}

TEST_F(TableClipboardAlone, QuotationMarksBelongToTheText) {
    table.select(0, 0, artist);
    // A mark neither opens nor closes a quoted field. If the one before Weird did, it would
    // swallow the tab and the line break after it. Doubled marks stay doubled as well.
    paste(u"\"Weird Al\tx\n12\"\ty\n\"Heroes\"\t\"7\"\" single\"\n"_s);
    EXPECT_EQ(table.texts(artist), (QStringList{u"\"Weird Al"_s, u"12\""_s, u"\"Heroes\""_s, QString()}));
    EXPECT_EQ(table.texts(album), (QStringList{u"x"_s, u"y"_s, u"\"7\"\" single\""_s, QString()}));
}

// As another program, or a second Lorimel, gets the cells and gives them back.
TEST_F(TableClipboardAlone, ATableKeepsEveryCell) {
    // Each of these breaks a careless conversion: quotation marks, characters of markup, blanks in
    // a row or at the ends, a non-breaking space and an empty line. The first four fill row 0, the
    // others row 1.
    const QStringList texts{u"\"Weird Al"_s,     u"12\""_s,       u"1/2"_s,
                            u"=1+1 <b>&amp;"_s,  u"a  b"_s,       u" \t blanks  "_s,
                            u"a\u00a0\u2014é"_s, u"one\n\n two"_s};
    for (int row = 0; row < 2; ++row)
        for (int column = 0; column < 4; ++column)
            table.set(row, QStringList{title, artist, album, u"comment"_s}[column], texts[row * 4 + column]);
    const CopiedCells cells = copied({title, artist, album, u"comment"_s}, 1);
    auto* content = new QMimeData;
    content->setHtml(QString::fromUtf8(markupOfCells(cells)));
    // The text disagrees with the markup on purpose: the cells can come back right only if the
    // paste reads the HTML.
    content->setText(u"not this"_s);
    QGuiApplication::clipboard()->setMimeData(content);
    // Puts the four columns side by side. With the fixture's columns, path would take the second
    // cell of each row.
    table.columns.setShown(columnsNamed({title, artist, album, u"comment"_s}));
    table.select(2, 2, title);
    table.run("paste");
    for (int row = 0; row < 2; ++row)
        for (const QString& column : {title, artist, album, u"comment"_s})
            EXPECT_EQ(table.texts(column)[row + 2], table.texts(column)[row]);
}

TEST_F(TableClipboardAlone, ReadsTablesAsOthersWriteThem) {
    // Writes a parsed table as one string: the text without its final line break, then each full
    // value as " row,column:value". The word none stands for markup that is not accepted.
    const auto gridOf = [](const QString& markup) {
        const auto cells = cellsOfMarkup(markup);
        if (!cells) return u"none"_s;
        QString text = cells->text.chopped(1);
        for (auto value = cells->fullValues.begin(); value != cells->fullValues.end(); ++value)
            text += u" %1,%2:%3"_s.arg(value.key().first).arg(value.key().second).arg(value->toString());
        return text;
    };
    // A cell with several lines has no text at all, only a full value: "a<br>b" in row 1, column 0
    // leaves that place empty and adds " 1,0:a\nb". In the second case the closing tags are
    // absent, blanks and line breaks shrink to one blank, and unknown entities stay as they are.
    const struct {
        const char *markup, *grid;
    } cases[] = {
        {"<!DOCTYPE html><html><head><title>T</title><style>a > b {}</style></head><body><table border=0>\n"
         "<colgroup width=\"89\"></colgroup>\n\t<tr>\n\t\t<td align=left x='>'><b>&quot;A&eacute;</b></td>\n"
         "<td><br></td>\n</tr><tr><td>a<br>b</td><td>&#39;&#x1F3B5;&nbsp;c</td></tr></table></body></html>",
         "\"A\u00e9\t\n\t'\U0001F3B5\u00a0c 1,0:a\nb"},
        {"<TABLE><TR><TH>\n  one\n  two \n<TD>x & y &z; &<P>3<P>4<TR><TD>",
         "one two\t\n 0,1:x & y &z; &\n3\n4"},
        {"<table><tr><td>a<a class=x></a><comment>note</comment></td></tr></table><!-- -- x -->", "a"},
        {"<table><tr><td>a</td></tr></table> and more", "none"},
        {"<table><tr><td>a<table><tr><td>b</td></tr></table></td></tr></table>", "none"},
        {"<table><tr><td>a</td></tr></table><table><tr><td>b</td></tr></table>", "none"},
        {"<table><tr><td colspan=\"2\">a</td></tr><tr><td>b</td><td>c</td></tr></table>", "none"},
        {"<td>a</td>", "none"},
        {"<p>text</p>", "none"},
        {"<table></table>", "none"},
        {"", "none"},
    };
    // Anything but one plain table with cells is refused as a whole: text after it, a nested or
    // second table, or a cell that spans columns, where the grid would be ambiguous.
    for (const auto& [markup, grid] : cases)
        EXPECT_EQ(gridOf(QString::fromUtf8(markup)), QString::fromUtf8(grid)) << markup;
}

TEST_F(TableClipboardAlone, LinesOfOthersBecomeOneWhereACellHasNoMore) {
    auto* data = new QMimeData;
    data->setText(u"one\ntwo"_s);
    // The text alone would mean two rows, the markup means one cell with two lines. A title holds
    // a single line, so there they are joined by a blank.
    data->setHtml(u"<table><tr><td>one<br>two</td></tr></table>"_s);
    QGuiApplication::clipboard()->setMimeData(data);
    for (const QString& column : {title, u"lyrics"_s}) {
        table.select(0, 0, column);
        table.run("paste");
    }
    EXPECT_EQ(table.text(0, title), u"one two"_s);
    EXPECT_EQ(table.text(0, u"lyrics"_s), u"one\ntwo"_s);
}

TEST_F(TableClipboardAlone, GrowsFromASingleCell) {
    // The read-only column between them takes its cell and drops it.
    table.select(2, 2, title);
    // A lone "\r" also ends a line. From row 2 of four, a to f fill two rows, b and e are dropped
    // at path, and the line with g finds no row; that is the 1 in aboutPaste(4, 0, 1).
    paste(u"a\tb\tc\rd\te\tf\rg"_s);
    EXPECT_EQ(table.texts(title), (QStringList{QString(), QString(), u"a"_s, u"d"_s}));
    EXPECT_EQ(table.texts(artist), (QStringList{QString(), QString(), u"c"_s, u"f"_s}));
    EXPECT_EQ(table.reports.last(), told(aboutPaste(4, 0, 1)));
    EXPECT_EQ(table.selection().range(), (CellRange{2, 2, 4, 3}));
}

TEST_F(TableClipboardAlone, TellsWhatIsRefused) {
    // Becomes row 4, a song whose file does not exist, so it refuses each value.
    table.records.addObjects({makeRecord("/missing.mp3")});
    const struct {
        int firstRow;
        const char *text, *title, *reason;
    } pastes[] = {
        {0, "5\n9\n1\n2\n3", "Paste",
         "Number is required between 1 and 5 for Rating.\n\nThe contents of 3 cells have been changed.\nRead "
         "only cell was ignored."},
        {4, "5", "Paste", "The media file does not exist"},
    };
    // All five rows and all places count as on screen, so a report can appear at the cell it is
    // about.
    table.cellsOnScreen = [] { return CellRange{0, 0, 8, 4}; };
    Report last;
    QObject::connect(&table, &Table::report, [&](const Report& report) { last = report; });
    // In the first paste 5, 1 and 2 are taken, 9 is out of range and 3 meets the missing file. The
    // box names the first refusal, then the count of changes. In the second paste nothing is
    // taken, and only the reason remains.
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
        // Returns where the picture's data lies: the encoded file if there is one, else the
        // pixels. Equal addresses for two rows prove that both songs share one buffer.
        const Picture picture = table.record(row)->song().picture();
        return picture.file().isEmpty() ? picture.image().constBits()
                                        : reinterpret_cast<const uchar*>(picture.file().constData());
    };
    // The clipboard still holds two pictures, so over four rows they alternate: rows 0 and 2 get
    // the first, rows 1 and 3 the second.
    table.select(0, 3, image);
    table.run("paste");
    EXPECT_EQ(pixels(0), pixels(2));
    EXPECT_EQ(pixels(1), pixels(3));

    // What is not saved yet is copied, too.
    table.set(1, image, picture(Qt::yellow));
    table.select(0, 1, image);
    table.run("copy");
    table.select(2, 3, image);
    table.run("paste");
    EXPECT_EQ(colourOf(3), QColor(Qt::yellow));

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
    // The text has the bare names with a break after each, while files has the full paths in the
    // same order.
    EXPECT_EQ(cells.text, u"b.mp3\nd.mp3\n"_s);
    EXPECT_EQ(cells.files, (std::vector{table.folder.path(u"b.mp3"_s).toStdString(),
                                        table.folder.path(u"d.mp3"_s).toStdString()}));
}
