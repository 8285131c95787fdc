/*
 * Works the find bar and its commands on a table of five songs, with keys, clicks and commands,
 * and checks which rows are shown, what was replaced and where the focus is. The bar acts on typed
 * text after a delay, which the fake clock skips. With the filter on, only rows with a match are
 * shown, and titles() lists just those, so its length tells whether the filter is at work.
 */
#include <gtest/gtest.h>

#include <QCheckBox>
#include <QMenu>
#include <QToolButton>

#include "appkit/SearchField.h"
#include "commands/TableFinder.h"
#include "support/FakeClock.h"
#include "support/TestTable.h"
#include "view/VQTopBarTextFinderView.h"

using namespace lorimel;

namespace {

// A table with its find bar, as somebody uses both.
class FindInTable : public testing::Test, protected TestTable {
  protected:
    // Opens the bar with both fields and forgets the reports so far, so that a test sees only its
    // own.
    FindInTable() : TestTable(5) {
        finder().performTextFinderAction(TableFinder::ShowReplace);
        reports.clear();
    }
    TableFinder& finder() const { return *table->table().finder; }
    VQTopBarTextFinderView& bar() const { return *table->findBar(); }
    // Types the text and lets the delay pass. Tests that check what happens before that call
    // typeInto directly.
    void find(const QString& text) {
        typeInto(bar().searchField(), text);
        clock.pass(200);
    }
    // Types with real key events over the selected old text. An empty text has no keys to send, so
    // Delete removes the old one instead.
    void typeInto(QLineEdit* field, const QString& text) const {
        field->setFocus();
        field->selectAll();
        text.isEmpty() ? QTest::keyClick(field, Qt::Key_Delete) : QTest::keyClicks(field, text);
    }
    // Matches the visible title or the accessible name, so buttons that show no text can be
    // pressed as well.
    void press(const char* title) const {
        for (auto* button : bar().findChildren<QAbstractButton*>())
            if (button->text() == QLatin1String(title) || button->accessibleName() == QLatin1String(title))
                button->click();
    }
    void setFilter(bool isOn) const {
        auto* const box = bar().findChildren<QCheckBox*>().first();
        // Unlike a mouse click, toggle() sends no clicked signal, so the bar must follow the state
        // of the box itself.
        if (bar().options().filterEnabled != isOn) box->toggle(); // as a screen reader does
    }
    // Sets and saves titles from row 0 on; rows beyond the list keep theirs. The pending events
    // must run before the test goes on, so that the table has caught up.
    void setTitles(const QStringList& titles) {
        for (int row = 0; row < titles.size(); ++row) {
            record(row)->setValueForKey(titles[row], u"title"_s);
            saveRecord(record(row));
        }
        runPendingEvents();
    }
    QStringList titles() const {
        QStringList all;
        for (int row = 0; row < table->recordController()->arrangedCount(); ++row)
            all.append(text(row, "title"));
        return all;
    }
    void selectTitles(int firstRow, int lastRow) const {
        setupSelectionSafe(*table, firstRow, lastRow, column("title"), column("title"), firstRow,
                           column("title"));
    }
    FakeClock clock;
};

} // namespace

TEST_F(FindInTable, AFilterThatTheProgramHasEndedStaysOff) {
    setTitles({u"a1"_s, u"a2"_s, u"b1"_s, u"b2"_s, u"b3"_s});
    setFilter(true);
    find(u"a"_s);
    // Moving a row ends the filter. After that neither a new search nor closing and opening the
    // bar may bring it back; only switching it on again does.
    run("moveRowDown"); // shows all rows
    ASSERT_EQ(view()->numberOfRows(), 5);
    find(u"b"_s);
    EXPECT_EQ(view()->numberOfRows(), 5);
    finder().performTextFinderAction(TableFinder::Hide);
    finder().performTextFinderAction(TableFinder::ShowFind);
    EXPECT_EQ(view()->numberOfRows(), 5);
    setFilter(true);
    EXPECT_EQ(titles(), QStringList({u"b1"_s, u"b2"_s, u"b3"_s}));
}

TEST_F(FindInTable, ReplacesInTheSelectedCells) {
    setTitles({u"aaa"_s, u"aaa"_s, u"aaa"_s, u"a"_s});
    selectTitles(0, 2);
    // Rows 0 to 2 hold nine matches. Row 3 has one more, but lies outside the selection and must
    // keep its title.
    find(u"a"_s);
    typeInto(bar().replaceField(), u"aa"_s);
    // The clock has not moved since the typing, so the button must take the new text from the
    // field itself.
    press("All"); // before the bar has told what was typed last
    EXPECT_EQ(titles().first(4), QStringList({u"aaaaaa"_s, u"aaaaaa"_s, u"aaaaaa"_s, u"a"_s}));
    EXPECT_TRUE(reports.contains(told(aboutMatches(u"a"_s, 9, FindScope::Selection))));
    const Report report = aboutChangedTags(u"Replace All"_s, 3, true);
    EXPECT_EQ(reports.last(), told(report));
    EXPECT_EQ(alertText(), report.title + u'\n' + report.message);
    clock.pass(1'000);
    // Nine matches became two letters each: 18. The inserted text contains the search text but is
    // not replaced again, or it would never end.
    EXPECT_EQ(bar().rightLabelText(), u"18"_s);
}

// Those that the filter still shows of them, or all rows when one cell is left.
TEST_F(FindInTable, ReplacesWhereTheTableShowsIt) {
    VQTableSettingShowConfirmationAfterTagsUpdate(false);
    const struct {
        int firstRow, lastRow;
        QStringList after;
    } cases[] = {
        {1, 3, {u"Summer 1"_s, u"Sommer 2"_s, u"Sommer 3"_s, u"Summer 4"_s}},
        {0, 2, {u"Sommer 1"_s, u"Sommer 2"_s, u"Summer 3"_s, u"Summer 4"_s}},
        {2, 2, {u"Sommer 1"_s, u"Sommer 2"_s, u"Sommer 3"_s, u"Sommer 4"_s}},
    };
    // Rows 1 to 3 are Rain, Summer 2 and Summer 3. The filter hides Rain, so only the other two
    // change. Replaced rows stay in view although they no longer match, which is why four titles
    // are expected each time.
    for (const auto& [firstRow, lastRow, after] : cases) {
        setTitles({u"Summer 1"_s, u"Rain"_s, u"Summer 2"_s, u"Summer 3"_s, u"Summer 4"_s});
        selectTitles(firstRow, lastRow);
        finder().performTextFinderAction(TableFinder::ShowReplace);
        find(u"Summer"_s);
        typeInto(bar().replaceField(), u"Sommer"_s);
        press("All");
        EXPECT_EQ(titles(), after) << firstRow << " to " << lastRow;
        // Closing the bar shows all five rows again, which the next round needs to set its titles.
        finder().performTextFinderAction(TableFinder::Hide);
    }
}

TEST_F(FindInTable, ReplacesFromCellToCell) {
    setTitles({u"Rain"_s, u"Rain"_s});
    record(0)->setValueForKey(u"Rain"_s, u"artist"_s);
    selectTitles(0, 0);
    find(u"Rain"_s);
    typeInto(bar().replaceField(), u"Snow"_s);
    // After the first run has found a match, three more replace the three occurrences: two titles
    // and the artist of row 0. Only one cell was selected, so the search covers the whole table.
    for (int press = 0; press < 4; ++press) run("replaceAndFindNext"); // the first one finds
    EXPECT_EQ(titles().first(2), QStringList({u"Snow"_s, u"Snow"_s}));
    EXPECT_EQ(text(0, "artist"), u"Snow"_s);
}

TEST_F(FindInTable, ReplacesNothingBeforeItIsSaidWithWhat) {
    setTitles({u"one"_s, u"two"_s, u"one more"_s});
    finder().performTextFinderAction(TableFinder::ShowFind);
    find(u"one"_s);
    // While only the search field is shown, both commands change nothing. They open the replace
    // field and give it the focus, and ShowFind hides it again for the next round.
    for (const char* command : {"replaceAll", "replaceAndFindNext"}) {
        run(command);
        EXPECT_EQ(titles(), QStringList({u"one"_s, u"one more"_s})) << command;
        EXPECT_TRUE(bar().replaceField()->hasFocus()) << command;
        finder().performTextFinderAction(TableFinder::ShowFind);
    }
    finder().performTextFinderAction(TableFinder::Hide);
    // From a closed bar the command also just opens it with the replace field. Once a text is
    // typed there, the same command replaces.
    run("replaceAll");
    EXPECT_TRUE(bar().replace() && finder().isVisible());
    typeInto(bar().replaceField(), u"1"_s);
    run("replaceAll");
    EXPECT_EQ(titles(), QStringList({u"1"_s, u"1 more"_s}));
}

TEST_F(FindInTable, ShowsTheRowsWithAMatchUntilTheFilterIsInTheWay) {
    setTitles({u"one"_s, u"two"_s, u"one more"_s});
    view()->selectCellAtRow(2, column("title"), false);
    find(u"one"_s);
    press("Next");
    EXPECT_EQ(titles(), QStringList({u"one"_s, u"one more"_s}));
    EXPECT_EQ(text(view()->lastSelectedRowIndex(), "title"), u"one more"_s);
    view()->selectCellAtRow(0, column("title"), false);
    view()->setFocus();
    // Between the two shown rows lies a hidden one, so the first command only ends the filter, and
    // the second one moves the row.
    run("moveRowDown");
    EXPECT_EQ(titles().first(3), QStringList({u"one"_s, u"two"_s, u"one more"_s})) << "first all rows appear";
    EXPECT_FALSE(bar().options().filterEnabled);
    run("moveRowDown");
    EXPECT_EQ(titles().first(3), QStringList({u"two"_s, u"one"_s, u"one more"_s}));

    // Another option does not bring the filter back.
    QMenu* const options = bar().searchFieldButtonMenu();
    // The menu is not opened on screen, so the signal that comes before opening is sent by hand.
    Q_EMIT options->aboutToShow();
    options->actions().first()->trigger();
    // Without regard to case, "one ONE" would have two matches.
    EXPECT_TRUE(table->table().findMatches({}, u"one ONE"_s).size() == 1) << "case counts now";
    EXPECT_EQ(titles().size(), 5);
}

TEST_F(FindInTable, FollowsAScreenReader) {
    setTitles({u"one"_s, u"two"_s});
    // setText() sends textChanged but not textEdited, so the bar must listen to the former to
    // notice it.
    bar().searchField()->setText(u"one"_s);
    clock.pass(200);
    EXPECT_EQ(titles(), QStringList(u"one"_s));
    setFilter(false);
    EXPECT_EQ(titles().size(), 5);
    setFilter(true);
    EXPECT_EQ(titles(), QStringList(u"one"_s));
}

TEST_F(FindInTable, EscapeEndsItAfterAClickOnAnOption) {
    find(u"one"_s);
    auto* const filter = bar().findChildren<QCheckBox*>().first();
    // Clicks near the left edge, where the box itself is. Escape then goes to whatever has the
    // focus after the click, and must still close the bar.
    QTest::mouseClick(filter, Qt::LeftButton, {}, QPoint(5, filter->height() / 2));
    EXPECT_FALSE(bar().options().filterEnabled);
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
    EXPECT_FALSE(finder().isVisible());
}

TEST_F(FindInTable, FindsWhatIsSelectedInAnOpenEdit) {
    setTitles({u"one two"_s, u"two"_s});
    view()->selectCellAtRow(0, column("title"), false);
    view()->setFocus();
    key(Qt::Key_Return);
    ASSERT_TRUE(editor());
    // Three characters from position 4 are "two", which occurs in both titles, hence the count of
    // 2.
    editor()->setSelection(4, 3);
    run("useSelectionForFind");
    EXPECT_EQ(bar().findText(), u"two"_s);
    EXPECT_EQ(bar().rightLabelText(), u"2"_s);
}

TEST_F(FindInTable, WhatWasTypedCountsBeforeTheNextKey) {
    setTitles({u"one"_s, u"two"_s, u"one more"_s});
    view()->selectCellAtRow(1, column("title"), false);
    // The clock never moves in this test, yet leaving the bar with Tab must apply the typed text:
    // the row "two" is hidden at the end.
    typeInto(bar().searchField(), u"one"_s);
    QTest::keyClick(bar().searchField(), Qt::Key_Down, Qt::AltModifier);
    ASSERT_TRUE(bar().searchFieldButtonMenu()->isVisible()) << "no row moves while one types";
    bar().searchFieldButtonMenu()->close();
    bar().replaceField()->setFocus();
    QTest::keyClick(bar().replaceField(), Qt::Key_Tab);
    EXPECT_TRUE(view()->hasFocus());
    EXPECT_EQ(titles(), QStringList({u"one"_s, u"one more"_s}));
}
