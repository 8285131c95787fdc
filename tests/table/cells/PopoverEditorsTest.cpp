/*
 * Checks the editors that open in a bubble over the table: long text, track numbering, file names
 * made of tags, and genres. Most tests select rows with openBubble(), work on the widgets found
 * inside the bubble, confirm by button or key, or click elsewhere, and compare the whole column
 * through texts(). Pending events are run between these steps so that the bubble has opened or
 * closed before the next one. The last two tests check the genre weights without a table.
 */
#include <gmock/gmock.h>

#include <QCheckBox>
#include <QLabel>
#include <QPlainTextEdit>
#include <QSpinBox>

#include "cells/GenreWeights.h"
#include "matching/Genres.h"
#include "msgbox/PopoverMessage.h"
#include "support/TestTable.h"
#include "windows/Responder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;
using testing::Pair;

namespace {

// Selects the cells of the column and presses the button of the first one.
void openBubble(const TestTable& test, const char* column, int firstRow, int lastRow) {
    // The column must be shown before its index is asked for, since a hidden one has no place in
    // the view.
    test.table->table().columns.show(columnsNamed({QString::fromLatin1(column)}));
    // Selecting from the last row up to the first makes the first row the current one, and that is
    // the cell whose bubble the key opens.
    test.view()->selectCellAtRow(lastRow, test.column(column), false);
    if (lastRow > firstRow) test.view()->selectCellAtRow(firstRow, test.column(column), true);
    runPendingEvents();
    test.key(Qt::Key_Return, Qt::ShiftModifier);
    runPendingEvents();
}

QStringList texts(const TestTable& test, const char* column) {
    // Rows are read in their arranged order, so the list follows what the table shows and not the
    // order of loading.
    QStringList texts;
    for (int row = 0; row < test.table->recordController()->arrangedCount(); ++row)
        texts.append(test.text(row, column));
    return texts;
}

} // namespace

TEST(PopoverEditors, LongTextsKeepEveryCharacterThatWasNotTyped) {
    const TestTable test(2);
    // A no-break space, a CR LF pair and a line separator. QPlainTextEdit returns them as a plain
    // space and line feeds, so writing its text back whole would change characters nobody touched.
    const QString value = u"a\u00A0b\r\nc\u2028d"_s;
    for (int row : {0, 1}) test.record(row)->setValueForKey(value, u"comment"_s);

    openBubble(test, "comment", 0, 0);
    test.pressInBubble(u"Done"_s);
    EXPECT_EQ(test.text(0, "comment"), value);

    openBubble(test, "comment", 0, 1);
    auto* text = test.contentOfBubble<QPlainTextEdit>();
    ASSERT_TRUE(text);
    // The insertion point starts at the front, so the typed characters precede the old value.
    QTest::keyClicks(text, u"! "_s);
    test.pressInBubble(u"Done"_s);
    EXPECT_EQ(texts(test, "comment"), QStringList(2, u"! "_s + value)) << "all selected cells take it";

    // The two values differ now. Done gives the first one to both rows, though the text was not
    // edited.
    test.record(1)->setValueForKey(u"Other"_s, u"comment"_s);
    openBubble(test, "comment", 0, 1);
    test.pressInBubble(u"Done"_s);
    EXPECT_EQ(texts(test, "comment"), QStringList(2, u"! "_s + value)) << "also when nothing was typed";

    openBubble(test, "comment", 0, 1);
    EXPECT_TRUE(Responder::isPossible(u"save"_s, test.contentOfBubble<QPlainTextEdit>()));
    QTest::keyClicks(test.contentOfBubble<QPlainTextEdit>(), u"One"_s);
    // Clicking elsewhere keeps the typed text for the first cell alone; row 1 does not take it as
    // it would with Done.
    test.click(1, test.column("title"));
    runPendingEvents();
    EXPECT_EQ(texts(test, "comment"), QStringList({u"One! "_s + value, u"! "_s + value}));
    EXPECT_EQ(test.view()->lastSelectedColumnIndex(), test.column("title"));
}

TEST(PopoverEditors, TracksAreNumberedAroundThoseThatCannotBeEdited) {
    const TestTable test(4);
    const OrdinaryPermissions ordinary;
    // Row 1 becomes read-only on disk and is loaded again below, so that its record reflects the
    // changed file.
    QFile::setPermissions(QString::fromStdString(test.record(1)->path()), QFile::ReadOwner);
    loadWithPath(test.record(1), test.record(1)->path(), 0);
    openBubble(test, "trackNumber", 0, 3);
    // The lookup returns one spin box, and its siblings are collected through the parent. The
    // empty list makes the size assertion fail cleanly when no bubble has opened.
    const auto fields = test.contentOfBubble<QSpinBox>()
                            ? test.contentOfBubble<QSpinBox>()->parentWidget()->findChildren<QSpinBox*>()
                            : QList<QSpinBox*>();
    ASSERT_EQ(fields.size(), 2);
    EXPECT_EQ(fields[0]->value(), 1);
    EXPECT_EQ(fields[1]->value(), 4);
    fields[0]->setValue(5);
    // Four rows starting at 5 are numbered 5 to 8, so the total becomes 8; starting at 1 it is 4
    // again.
    EXPECT_EQ(fields[1]->value(), 8) << "the total follows the start";
    fields[0]->setValue(1);
    QTest::keyClick(fields[0]->window()->windowHandle(), Qt::Key_Return);
    // The read-only row stays empty but still uses up number 2, so the rows after it get 3 and 4.
    EXPECT_EQ(texts(test, "trackNumber"), QStringList({u"1"_s, u""_s, u"3"_s, u"4"_s}));
    EXPECT_EQ(texts(test, "tracksTotal"), QStringList({u"4"_s, u""_s, u"4"_s, u"4"_s}));

    // A single cell gets a message in place of the editor.
    openBubble(test, "trackNumber", 2, 2);
    EXPECT_FALSE(test.view()->editingInProgress()) << "one is no sequence";
    EXPECT_TRUE(VQPopoverMessageIsShown());

    openBubble(test, "trackNumber", 2, 3);
    // Pressing this option switches it off. Rows 2 and 3 are renumbered 1 and 2, while their total
    // stays 4 instead of becoming 2.
    test.pressInBubble(u"Update tracks total:"_s);
    test.pressInBubble(u"Done"_s);
    EXPECT_EQ(texts(test, "trackNumber"), QStringList({u"1"_s, u""_s, u"1"_s, u"2"_s}));
    EXPECT_EQ(test.text(2, "tracksTotal"), u"4"_s);
}

TEST(PopoverEditors, FileNamesAreMadeOfTags) {
    const TestTable test(2);
    for (int row : {0, 1}) {
        // The rows get tracks 3 and 4. The preview pads the number to "03" and turns the slash,
        // which cannot stand in a file name, into a space.
        test.record(row)->setValueForKey(QString::number(row + 3), u"trackNumber"_s);
        test.record(row)->setValueForKey(u"AC/DC"_s, u"artist"_s);
    }
    openBubble(test, "filename", 0, 1);
    EXPECT_EQ(test.contentOfBubble<QLabel>()->text(), u"03 - AC DC - Song 1"_s);
    // Down moves the highlight by one entry and Space switches that entry off, so the artist
    // leaves the preview.
    for (const Qt::Key key : {Qt::Key_Down, Qt::Key_Space}) // to "Artist"
        QTest::keyClick(test.contentOfBubble<QLabel>()->window()->windowHandle(), key);
    EXPECT_EQ(test.contentOfBubble<QLabel>()->text(), u"03 - Song 1"_s);
    QTest::keyClick(test.contentOfBubble<QLabel>()->window()->windowHandle(), Qt::Key_Return);
    // The preview showed the first song, but each row's name is made from its own tags.
    EXPECT_EQ(texts(test, "filename"), QStringList({u"03 - Song 1"_s, u"04 - Song 2"_s}));
}

TEST(PopoverEditors, AClickElsewhereChoosesNothing) {
    const TestTable test(2);
    for (const char* column : {"filename", "trackNumber"}) {
        const QStringList before = texts(test, column);
        openBubble(test, column, 0, 1);
        ASSERT_TRUE(test.view()->editingInProgress());
        test.click(1, test.column("title"));
        runPendingEvents();
        EXPECT_FALSE(test.view()->editingInProgress());
        EXPECT_EQ(texts(test, column), before);
    }
}

TEST(PopoverEditors, NoTipStandsInTheWay) {
    const TestTable test(1);
    // Even a tip shown as locked has to give way to the editor.
    VQPopoverMessageShowWithOptions(
        {.fromView = test.view(), .message = u"Hint"_s, .defaultButton = u"OK"_s, .popoverLocked = true});
    ASSERT_TRUE(VQPopoverMessageIsShown());
    openBubble(test, "comment", 0, 0);
    EXPECT_TRUE(test.contentOfBubble<QPlainTextEdit>());
    EXPECT_FALSE(VQPopoverMessageIsShown());
}

TEST(PopoverEditors, GenresOfTheSelectionAreComposed) {
    const TestTable test(4);
    const char* const genres[] = {"Rock; Jazz", "Rock; Jazz", "Rock", "Pop"};
    for (int row = 0; row < 4; ++row)
        test.record(row)->setValueForKey(QString::fromLatin1(genres[row]), u"genre"_s);
    // Selects the four genre cells and opens the editor from the context menu. It is called twice
    // because the first round is abandoned.
    const auto open = [&] {
        test.view()->selectCellAtRow(0, test.column("genre"), false);
        test.view()->selectCellAtRow(3, test.column("genre"), true);
        runPendingEvents();
        test.runContextMenuItem(0, "genre", u"Compose Genre..."_s);
    };
    open();
    test.click(3, test.column("title"));
    runPendingEvents();
    EXPECT_EQ(test.text(0, "genre"), u"Rock; Jazz"_s) << "nothing was chosen";

    open();
    auto* jazz = test.contentOfBubble<QAbstractButton>(u"Jazz"_s);
    ASSERT_TRUE(jazz);
    // Jazz is in 2 of 4 values, a weight of 0.5, and the mark needs more than half. Rock has 3 of
    // 4 and is checked; Pop has 1 of 4 and is not.
    EXPECT_FALSE(jazz->isChecked()) << "half of the values is not enough";
    EXPECT_TRUE(test.contentOfBubble<QAbstractButton>(u"Rock"_s)->isChecked());
    EXPECT_FALSE(test.contentOfBubble<QAbstractButton>(u"Pop"_s)->isChecked());
    jazz->click();
    test.pressInBubble(u"Done"_s);
    // What is checked replaces the genres of all four songs, so Pop disappears from the last one.
    EXPECT_EQ(texts(test, "genre"), QStringList(4, u"Jazz; Rock"_s));
}

TEST(GenreWeights, CountValuesThatHoldAGenre) {
    // "-" and the blank value hold no genre and are left out of the divisor. Of the four that
    // remain, three hold Rock, which gives 0.75, and the others appear once, which gives 0.25. The
    // keys are in lower case, so "Rock" and "rock" are counted together.
    EXPECT_THAT(VQGenreWeightsCompose(
                    {u"Rock; Pop"_s, u"rock"_s, u"-"_s, u" "_s, u"Bossa Nova, Fado, Rock"_s, u"Zouk"_s}),
                ElementsAre(Pair("bossa nova", 0.25), Pair("fado", 0.25), Pair("pop", 0.25),
                            Pair("rock", 0.75), Pair("zouk", 0.25)));
    EXPECT_TRUE(VQGenreWeightsCompose({u"-"_s}).empty());
    EXPECT_EQ(VQGenreWeightGet(VQGenreWeightsCompose({u"Forró"_s}), "FORRó"), 1)
        << "letters beyond ASCII stay whole";
}

TEST(GenreWeights, AGenreIsFoundAsItIsShown) {
    // Sends one value through weights and back to text. With a single value its genres weigh 1, so
    // the limit of 0.5 lets through just those found under their listed name.
    const auto chosen = [](const QString& value) {
        const GenreWeights weights = VQGenreWeightsCompose({value});
        std::vector<std::string> genres;
        for (const std::string& genre : VQGenreListFromWeights(weights))
            if (VQGenreWeightGet(weights, genre) > 0.5) genres.push_back(genre);
        return VQGenreComposeResult(genres);
    };
    EXPECT_EQ(chosen(u"Hip Hop; Pop"_s), "Hip-Hop; Pop");
    // Three spellings of one genre must fold into a single entry.
    EXPECT_EQ(chosen(u"Hip Hop; Hip-Hop; hiphop"_s), "Hip-Hop");
    // This name contains commas itself, so it has to be recognised before commas are taken as
    // separators.
    EXPECT_EQ(chosen(u"Folk, World, & Country"_s), "Folk, World, & Country");
    EXPECT_EQ(chosen(u"Jazz, Folk, World, & Country, Blues"_s), "Blues; Jazz; Folk, World, & Country");
    for (const std::string_view name : VQGenreAllNames()) {
        const QString genre = QString::fromUtf8(name);
        EXPECT_NE(chosen(genre), "") << name;
        // Upper case, and spaces in place of hyphens, must lead to the same genre for the whole
        // list of names.
        EXPECT_EQ(chosen(QString(genre).replace(u'-', u' ').toUpper()), chosen(genre)) << name;
    }
}
