/*
 * Copies cells, pictures and files out of a controller with four songs and pastes them into other
 * rows and columns. The content made by copyValues goes straight into paste, or a test fills one
 * by hand as if it came from another program. Paste writes into the records, counts in its result
 * what happened, and calls back for each refusal, which the fixture collects as text.
 */
#include <gtest/gtest.h>

#include "TaggedFile.h"
#include "records/VQTagLibRecordArrayController.h"

using namespace Qt::StringLiterals;

namespace {

using Controller = VQTagLibRecordArrayController;

// Rows of songs without tags.
class RecordClipboard : public testing::Test {
  protected:
    void SetUp() override {
        for (const char* name : {"a.mp3", "b.mp3", "c.mp3", "d.mp3"})
            controller.addObjects({TaggedFile::record(folder, {}, name)});
    }
    void set(int row, const QString& key, const QVariant& value) {
        controller.objectAtIndexSafe(row)->setValueForKey(value, key);
    }
    QStringList column(const QString& key) const {
        QStringList texts;
        // Goes by the arranged order, so the index in the list is the row.
        for (const VQTagLibRecordPtr& record : controller.arrangedObjects())
            texts.append(record->textForKey(key));
        return texts;
    }
    Controller::PasteResult paste(const QString& text, const QStringList& identifiers, const QList<int>& rows,
                                  const QStringList& rest = {}) {
        // Only the text is filled in, so nothing but its tabs and line ends can tell the cells.
        VQTagLibClipboardContent content;
        content.text = text;
        return paste(content, identifiers, rows, rest);
    }
    Controller::PasteResult paste(const VQTagLibClipboardContent& content, const QStringList& identifiers,
                                  const QList<int>& rows, const QStringList& rest = {}) {
        Controller::PasteResult result;
        refusals.clear();
        controller.paste(
            content, identifiers, rest, rows, result,
            [&](const VQTagLibRecordPtr&, const QString& identifier, int row, const QString& message) {
                // Gives for example "rating0: " and the message, with the row right after the
                // identifier.
                refusals.append(identifier + QString::number(row) + u": "_s + message);
            });
        return result;
    }

    const QString title = u"title"_s, artist = u"artist"_s, album = u"album"_s, image = u"image"_s;
    TempFolder folder;
    // Declared after the folder and so destroyed before it, while the files of its records still
    // exist.
    Controller controller;
    QStringList refusals;
};

} // namespace

TEST_F(RecordClipboard, CopiesCellsAsAGrid) {
    set(0, title, u"a"_s);
    set(0, artist, u"b"_s);
    set(1, title, u"c"_s);
    set(1, artist, u"d"_s);
    const VQTagLibClipboardContent content = controller.copyValues({title, artist}, {0, 1}, nullptr);
    EXPECT_EQ(content.text, u"a\tb\nc\td"_s);
    // Counts cells, not rows: two columns by two rows.
    EXPECT_EQ(content.count, 4);
    EXPECT_TRUE(content.fullValues.isEmpty());
}

TEST_F(RecordClipboard, KeepsAllLinesBesideTheText) {
    set(0, u"lyrics"_s, u"one\ttab\ntwo"_s);
    const VQTagLibClipboardContent content = controller.copyValues({u"lyrics"_s}, {0}, nullptr);
    // A tab or a line break would look like a new cell or row, so the text drops the tab and ends
    // at the first line. The whole value travels in fullValues, and paste prefers it.
    EXPECT_EQ(content.text, u"onetab"_s);
    paste(content, {u"comment"_s}, {1, 2});
    EXPECT_EQ(column(u"comment"_s)[2], u"one\ttab\ntwo"_s);
}

TEST_F(RecordClipboard, RepeatsLinesDownTheSelection) {
    // Both kinds of line end count, and the last one starts no further row. Two lines over four
    // rows give 1, 2, 1, 2.
    const Controller::PasteResult result = paste(u"1\r\n2\n"_s, {title}, {0, 1, 2, 3});
    EXPECT_EQ(column(title), (QStringList{u"1"_s, u"2"_s, u"1"_s, u"2"_s}));
    EXPECT_EQ(result.changed, 4);
    // The distance from the first row to the last one written, 3 - 0.
    EXPECT_EQ(result.maxRowShift, 3);

    // Columns are never repeated.
    paste(u" x \ty"_s, {title, artist, album}, {0});
    // The spaces around x are gone, and album stays empty because the line has just two cells.
    EXPECT_EQ(column(title)[0] + column(artist)[0] + column(album)[0], u"xy"_s);
}

TEST_F(RecordClipboard, GrowsFromASingleCell) {
    // The read-only column between them takes its cell and drops it.
    const Controller::PasteResult result =
        paste(u"a\tb\tc\rd\te\tf\rg"_s, {title}, {2}, {title, QString(), artist});
    // Pasting starts at row 2 and a lone \r ends a line, so "a b c" goes to row 2 and "d e f" to
    // row 3. The g would need a row 4, which does not exist, and is dropped.
    EXPECT_EQ(column(title), (QStringList{QString(), QString(), u"a"_s, u"d"_s}));
    EXPECT_EQ(column(artist), (QStringList{QString(), QString(), u"c"_s, u"f"_s}));
    // These are a, c, d and f. The cells b and e fall on the column without an identifier and are
    // not counted as skipped either.
    EXPECT_EQ(result.accepted, 4);
    EXPECT_EQ(result.readOnlySkipped, 0);
    EXPECT_EQ(result.maxRowShift, 1);
    EXPECT_EQ(result.maxColShift, 2);
}

TEST_F(RecordClipboard, TellsWhatIsRefused) {
    controller.addObjects({VQTagLibRecord::make("/missing.mp3")});
    // Row 0 takes the 5 and refuses the 9. Row 4 belongs to a file that is not there, so the whole
    // row is skipped and reported once, with an empty message.
    const Controller::PasteResult result = paste(u"5\t9"_s, {u"rating"_s, u"rating"_s}, {0, 4});
    EXPECT_EQ(result.accepted, 1);
    EXPECT_EQ(result.readOnlySkipped, 1);
    EXPECT_EQ(refusals,
              (QStringList{u"rating0: Number is required between 1 and 5 for Rating."_s, u"rating4: "_s}));
    // There is nothing to paste, so paste returns false and needs no callback for refusals.
    EXPECT_FALSE(controller.paste({}, {title}, {}, {0}, *std::make_unique<Controller::PasteResult>(), {}));
}

TEST_F(RecordClipboard, CopiesArtworkOfManySongs) {
    for (const auto& [row, colour] : {std::pair(0, Qt::red), std::pair(1, Qt::blue)}) {
        set(row, image, TaggedFile::picture(colour));
        set(row, u"imageFormat"_s, u"PNG"_s);
        ASSERT_TRUE(controller.objectAtIndexSafe(row)->save());
    }
    const auto colourOf = [&](int row) {
        return controller.objectAtIndexSafe(row)->image().pixelColor(0, 0);
    };
    // Two pictures are copied, but an image for other programs can be just one: that of the record
    // given last, here the blue one.
    const VQTagLibClipboardContent content =
        controller.copyValues({image}, {0, 1}, controller.objectAtIndexSafe(1).get());
    EXPECT_EQ(content.image.pixelColor(0, 0), QColor(Qt::blue));
    // Each row gets its own picture, in the order in which they were copied.
    EXPECT_EQ(paste(content, {image}, {2, 3}).changed, 2);
    EXPECT_EQ(colourOf(2), QColor(Qt::red));
    EXPECT_EQ(colourOf(3), QColor(Qt::blue));

    // One picture in memory, however many songs it goes into.
    const auto pixels = [&](int row) { return controller.objectAtIndexSafe(row)->image().constBits(); };
    paste(content, {image}, {0, 1, 2, 3});
    // Two pictures over four rows go red, blue, red, blue, so rows 0 and 2 share one and rows 1
    // and 3 the other.
    EXPECT_EQ(pixels(0), pixels(2));
    EXPECT_EQ(pixels(1), pixels(3));

    // Into texts a picture cannot go.
    EXPECT_EQ(paste(content, {title}, {2}).accepted, 0);
    EXPECT_EQ(column(title)[2], QString());

    // A picture from elsewhere comes with or without a text.
    VQTagLibClipboardContent foreign;
    foreign.image = TaggedFile::picture(Qt::green);
    foreign.text = u"picture.png"_s;
    EXPECT_EQ(paste(foreign, {image}, {0, 1}).changed, 2);
    EXPECT_EQ(colourOf(1), QColor(Qt::green));
    EXPECT_EQ(pixels(0), pixels(1));
}

TEST_F(RecordClipboard, CopiesFiles) {
    // There is no row 7, and it is passed over.
    const VQTagLibClipboardContent content = controller.copyFiles({1, 3, 7});
    EXPECT_EQ(content.text, u"b.mp3\nd.mp3\n"_s);
    EXPECT_EQ(content.files,
              (std::vector{folder.path(u"b.mp3"_s).toStdString(), folder.path(u"d.mp3"_s).toStdString()}));
}
