#include <gtest/gtest.h>

#include <QAccessible>
#include <QLineEdit>
#include <random>

#include "support/TestTable.h"
#include "windows/Composition.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Composes as real input methods do: it takes away what it has shown between two letters, and forgets
// everything when somebody else gets the keyboard.
class InputMethod {
  public:
    // Shows each beginning of the word in turn, with an empty composition in between: for two
    // letters that is nothing, one letter, nothing, both. Nothing is written until write() is
    // called. If the focus moves during a step, for instance because an editor opens and takes it,
    // the word is dropped and the test fails.
    void compose(const QString& word) {
        for (qsizetype length = 1; length <= word.size(); ++length) {
            const QObject* const partner = QGuiApplication::focusObject();
            show({});
            show(word.left(length));
            if (partner != QGuiApplication::focusObject()) return forget();
        }
        m_word = word;
    }
    // Takes away what is shown, then commits the word. The word is kept, so a second call commits
    // it again; tests use this to play input methods that repeat themselves after the focus has
    // moved.
    void write() {
        show({});
        send({}, m_word);
    }
    void giveUp() { show({}); }

  private:
    void forget() {
        m_word.clear();
        ADD_FAILURE() << "the keyboard went to another widget";
    }
    void show(const QString& word) { send(word, {}); }
    void send(const QString& shown, const QString& written) {
        QInputMethodEvent event(shown, {});
        event.setCommitString(written);
        // The receiver is looked up for every event, so after a change of focus the text goes to
        // the new widget.
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
    }

    QString m_word;
};

} // namespace

TEST(Typing, ACompositionGoesOnWhereItBegan) {
    const TestTable test(3);
    InputMethod method;
    method.compose(u"đâ"_s);
    method.write();
    ASSERT_TRUE(test.editor());
    EXPECT_EQ(test.editor()->text(), u"đâ"_s);
    method.compose(u"жук"_s);
    // Text that is only being composed is not yet part of the editor's text.
    EXPECT_EQ(test.editor()->text(), u"đâ"_s) << "it has written nothing yet";
    method.write();
    test.key(Qt::Key_Return);
    EXPECT_EQ(test.text(0, "title"), u"đâжук"_s);
    EXPECT_TRUE(test.view()->hasFocus());

    method.compose(u"x"_s);
    // A composition that was given up must leave the title of row 1 as it was when the current
    // cell moves on.
    method.giveUp();
    test.key(Qt::Key_Down);
    EXPECT_EQ(test.text(1, "title"), u"Song 2"_s);
}

TEST(Typing, CandidatesStandAtTheCell) {
    const TestTable test(3);
    // The input method reports its cursor relative to the window, so it is mapped to the viewport
    // before it can be compared with a cell.
    const auto place = [&] {
        const QRectF cursor = QGuiApplication::inputMethod()->cursorRectangle(); // in the window
        return test.view()->viewport()->mapFrom(test.window->window(), cursor.center().toPoint());
    };
    for (const int row : {0, 2}) {
        test.view()->selectCellAtRow(row, test.column("album"), false);
        const QRect cell = test.view()->cellRect(row, test.column("album"));
        // Must hold before composing, when no editor is open yet, as well as during it.
        EXPECT_TRUE(cell.contains(place()));
        InputMethod().compose(u"か"_s);
        EXPECT_TRUE(cell.contains(place()));
        test.view()->discardEditing();
    }
}

TEST(Typing, NobodyComposesWhereNothingCanBeWritten) {
    const TestTable test(1);
    for (const auto& [column, canWrite] : {std::pair("title", true), {"tagFormat", true}, {"artist", true}}) {
        test.view()->selectCellAtRow(0, test.column(column), false);
        EXPECT_EQ(test.view()->testAttribute(Qt::WA_InputMethodEnabled), canWrite) << column;
    }
    // The bitrate column has to be shown before it can be selected; its cells cannot be edited, so
    // input methods must be off there.
    test.table->table().columns.show(columnsNamed({u"bitrate"_s}));
    test.view()->selectCellAtRow(0, test.column("bitrate"), false);
    EXPECT_FALSE(test.view()->testAttribute(Qt::WA_InputMethodEnabled));
}

TEST(Typing, WhatIsComposedStaysWhereItWasTyped) {
    keepCompositionsInPlace();
    const TestTable test(4);
    InputMethod method;
    method.compose(u"한글"_s);
    // Clicking another row in mid-composition writes the word into the cell where it was begun.
    test.click(1, test.column("title"));
    EXPECT_EQ(test.text(0, "title"), u"한글"_s);
    method.write(); // again, as IBus does
    // The repeated word must be swallowed and not open an editor in row 1, which is current now.
    EXPECT_FALSE(test.editor());
    // A new composition is no repetition, even if its text was part of the last word, so it must
    // reach row 1.
    method.compose(u"글"_s);
    method.write();
    test.click(2, test.column("title"));
    EXPECT_EQ(test.text(1, "title"), u"글"_s);

    test.type(u"ab"_s);
    method.compose(u"한"_s);
    // Clicks near the start of the editor while composing at its end. The composed letter stays at
    // the end, and the write that follows must not add it again.
    QTest::mouseClick(test.editor(), Qt::LeftButton, {}, QPoint(1, 5));
    method.write();
    EXPECT_EQ(test.editor()->text(), u"ab한"_s);
    test.key(Qt::Key_Escape);

    QLineEdit other(test.window);
    other.show();
    method.compose(u"việt"_s);
    // The same holds between widgets: the word goes to row 2 of the table, and the field that gets
    // the focus stays empty. Below, the other way round is tried.
    other.setFocus();
    method.write();
    EXPECT_EQ(test.text(2, "title"), u"việt"_s);
    EXPECT_EQ(other.text(), QString());
    method.compose(u"nam"_s);
    test.view()->setFocus();
    method.write();
    EXPECT_EQ(other.text(), u"nam"_s);
    EXPECT_FALSE(test.editor());
}

TEST(Typing, WhatIsComposedInTheFindBarIsSearchedFor) {
    keepCompositionsInPlace();
    const TestTable test(3);
    const VQTagLibRecordPtr last = test.record(2);
    test.run("performTextFinderActionShowFindInterface");
    InputMethod().compose(u"Song 3"_s);
    // The text in the find bar is composed but not written yet when the search begins; it must be
    // found all the same.
    test.run("findNext");
    EXPECT_TRUE(waitUntil([&] { return test.table->table().currentRecord() == last; }, 2'000));
}

// Of a word that an input method has written, it may offer the same once more. Dead keys show nothing before.
TEST(Typing, TheSameTextMayBeWrittenTwice) {
    keepCompositionsInPlace();
    const TestTable test(2);
    InputMethod method;
    method.compose(u"谢"_s);
    method.write();
    // Nothing has moved the focus since the first write, so this is no repetition to swallow but
    // the same text wanted twice.
    method.write();
    test.key(Qt::Key_Return);
    EXPECT_EQ(test.text(0, "title"), u"谢谢"_s);

    // Commits a letter without a composition before it. The same event goes to two rows, and the
    // second must not be taken for a repetition of the first.
    QInputMethodEvent accented;
    accented.setCommitString(u"é"_s);
    for (int row = 0; row < 2; ++row) {
        test.click(row, test.column("album"));
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &accented);
        test.view()->endEditing();
        EXPECT_EQ(test.text(row, "album"), u"é"_s);
    }
}

// ---- Any keys and clicks in any order

namespace {

// What somebody expects who knows spreadsheets.
class Expected {
  public:
    // Columns count from 0 here but from 1 in the view, so whoever compares or clicks has to add
    // 1.
    static constexpr int rows = 4, columns = 3;

    QString texts[rows][columns];
    int row = 0, column = 0;
    // Empty while no editor is open; an open editor without text holds an empty string instead.
    std::optional<QString> edited;

    // The first text after open() replaces what the editor holds, later text is appended: opened
    // on "Song 1", typing "ab" gives "ab" and then "c" gives "abc". Without an editor, writing
    // starts one with just the new text.
    void write(const QString& text) {
        edited = edited && !m_replaces ? *edited + text : text;
        m_replaces = false;
    }
    void open() {
        edited = texts[row][column];
        m_replaces = true;
    }
    // Even a composition that comes to nothing leaves the editor open, with the cell's old text
    // selected.
    void giveUpComposing() {
        if (!edited) open();
    }
    // Opens the editor if none is open. Otherwise the text goes to all selected rows of the
    // column: with the anchor in row 1 and the current row 3, rows 1..3 get it. Only a single
    // selected cell lets the current one move down.
    void returnKey() {
        if (!edited) return open();
        const bool isAlone = m_anchorRow == row;
        // An empty edit in an empty cell changed nothing, so it must not clear the other selected
        // rows.
        const bool isNothing = edited->isEmpty() && texts[row][column].isEmpty();
        for (int each = std::min(row, m_anchorRow); !isNothing && each <= std::max(row, m_anchorRow); ++each)
            texts[each][column] = *edited;
        edited.reset();
        if (isAlone) moveTo(row + 1, column);
    }
    void escape() { edited.reset(); }
    void clear() {
        for (int each = std::min(row, m_anchorRow); each <= std::max(row, m_anchorRow); ++each)
            texts[each][column].clear();
    }
    // Leaving a cell writes an open edit to that cell only, not to all selected rows as Return
    // does. Rows beyond the ends are clamped, so Up in row 0 stays there but still closes the
    // editor.
    void moveTo(int toRow, int toColumn, bool extends = false) {
        toRow = std::clamp(toRow, 0, rows - 1);
        // Comes before the edit is written: Shift+Down in the last row leaves an open editor open.
        if (extends && toRow == row) return; // there is nothing more to select
        if (edited) texts[row][column] = *std::exchange(edited, std::nullopt);
        // The current cell keeps what is selected around it.
        if (!extends && (toRow != row || toColumn != column)) m_anchorRow = toRow;
        row = toRow;
        column = toColumn;
    }
    // Counts the cells row by row: from row 1, column 2, a step of +1 gives 1 * 3 + 2 + 1 = 6,
    // which is row 2, column 0. Before the first or after the last cell, nothing moves, but an
    // open edit is still written.
    void tab(int step) {
        const int place = row * columns + column + step;
        if (place >= 0 && place < rows * columns) return moveTo(place / columns, place % columns);
        if (edited) texts[row][column] = *std::exchange(edited, std::nullopt);
    }

  private:
    // The row where the selection began; the selected rows lie between it and the current one, in
    // either direction.
    int m_anchorRow = 0;
    bool m_replaces = false; // all of the edited text is selected
};

} // namespace

TEST(Typing, EverythingGoesToTheCellThatIsMeant) {
    // Set TEST_SEED to repeat a run. Unset or 0 draws a random seed below 1,000,000, and each
    // failure prints the seed that was used.
    const unsigned seed = qEnvironmentVariableIntValue("TEST_SEED") ?: std::random_device()() % 1'000'000;
    SCOPED_TRACE("TEST_SEED=" + std::to_string(seed));
    std::mt19937 random(seed);
    const auto draw = [&](int count) { return int(random() % unsigned(count)); };

    keepCompositionsInPlace();
    // Completed text would differ from what was typed, and the model knows nothing of completion.
    VQTableSettingEnableAutoComplete(false);
    const TestTable test(Expected::rows);
    const char* const fields[Expected::columns] = {"title", "artist", "album"};
    test.table->table().columns.setShown(columnsNamed({u"title"_s, u"artist"_s, u"album"_s}));
    test.view()->selectCellAtRow(0, 1, false);
    runPendingEvents();
    Expected expected;
    // Only titles are taken over from the table; artist and album are expected to be empty at the
    // start.
    for (int row = 0; row < Expected::rows; ++row) expected.texts[row][0] = test.text(row, "title");
    const auto press = [&](Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QTest::keyClick(test.window->window()->windowHandle(), key, modifiers);
    };
    // One to three equal letters from a to z.
    const auto word = [&] { return QString(1 + draw(3), QChar(u'a' + draw(26))); };

    struct Action {
        const char* name;
        std::function<void()> perform;
    };
    const Action actions[] = {
        {"type",
         [&] {
             const QString text = word();
             // The key codes of letters equal their capitals, hence toUpper(); without Shift the
             // letter still arrives as a small one.
             for (const QChar letter : text) press(Qt::Key(letter.toUpper().unicode()));
             expected.write(text);
         }},
        {"compose",
         [&] {
             const QString text = word();
             InputMethod method;
             method.compose(text);
             method.write();
             expected.write(text);
         }},
        {"compose and click",
         [&] {
             const QString text = word();
             // The next row, and from row 3 back to row 0, so the click always leaves the current
             // cell. The word is written twice but expected once.
             const int row = (expected.row + 1) % Expected::rows;
             InputMethod method;
             method.compose(text);
             test.click(row, expected.column + 1);
             method.write(); // again
             expected.write(text);
             expected.moveTo(row, expected.column);
         }},
        {"give up composing",
         [&] {
             // With an open editor the model has no rule for this, so the action is skipped.
             if (expected.edited) return;
             InputMethod method;
             method.compose(word());
             method.giveUp();
             expected.giveUpComposing();
         }},
        {"Return", [&] { press(Qt::Key_Return), expected.returnKey(); }},
        {"Escape", [&] { press(Qt::Key_Escape), expected.escape(); }},
        {"Tab", [&] { press(Qt::Key_Tab), expected.tab(+1); }},
        {"Shift+Tab", [&] { press(Qt::Key_Backtab, Qt::ShiftModifier), expected.tab(-1); }},
        {"Up", [&] { press(Qt::Key_Up), expected.moveTo(expected.row - 1, expected.column); }},
        {"Down", [&] { press(Qt::Key_Down), expected.moveTo(expected.row + 1, expected.column); }},
        {"Shift+Down",
         [&] {
             press(Qt::Key_Down, Qt::ShiftModifier);
             expected.moveTo(expected.row + 1, expected.column, true);
         }},
        {"Delete",
         [&] {
             // Within an editor the key would delete letters, which the model does not follow; so
             // it is pressed only when cells are meant.
             if (!expected.edited) press(Qt::Key_Delete), expected.clear();
         }},
        {"click",
         [&] {
             const int row = draw(Expected::rows), column = draw(Expected::columns);
             // A click on the current cell could land in its open editor and move the cursor
             // there, which the model does not know.
             if (row == expected.row && column == expected.column) return;
             test.click(row, column + 1);
             expected.moveTo(row, column);
         }},
    };
    QStringList done;
    // Ends with the first step that fails, since every later one would start from a state that
    // already differs. The messages name up to 8 last actions.
    for (int step = 0; step < 400 && !HasFailure(); ++step) {
        const Action& action = actions[draw(std::size(actions))];
        action.perform();
        done.append(QLatin1String(action.name));
        const QString last = done.mid(std::max<qsizetype>(done.size() - 8, 0)).join(", "_L1);
        for (int row = 0; row < Expected::rows; ++row)
            for (int column = 0; column < Expected::columns; ++column)
                EXPECT_EQ(test.text(row, fields[column]), expected.texts[row][column])
                    << row << ' ' << column << " after " << last.toStdString();
        // Compares in one go whether an editor is open and what it holds.
        EXPECT_EQ(test.editor() ? std::optional(test.editor()->text()) : std::nullopt, expected.edited)
            << last.toStdString();
        EXPECT_EQ(test.view()->lastSelectedRowIndex(), expected.row) << last.toStdString();
        EXPECT_EQ(test.view()->lastSelectedColumnIndex(), expected.column + 1) << last.toStdString();
    }
}

// ---- Whoever hears the table

TEST(ScreenReader, KnowsWhatIsSelected) {
    const TestTable test(3);
    const QItemSelectionModel& selection = *test.view()->selectionModel();
    test.key(Qt::Key_Down, Qt::ShiftModifier);
    // Two rows of one column are selected, hence 2 indexes, and the lower one is current.
    EXPECT_EQ(selection.selectedIndexes().size(), 2);
    EXPECT_EQ(selection.currentIndex().row(), 1);
    test.run("selectAll");
    EXPECT_TRUE(selection.isRowSelected(2));

    // The header of a column is asked for through its first cell.
    VQTagLibRecordArrayController* const records = test.table->recordController();
    records->removeObjects(records->arrangedObjects());
    runPendingEvents();
    QAccessibleInterface* const heard = QAccessible::queryAccessibleInterface(test.view());
    // The table is empty now, yet this cell must still yield a cell interface.
    QAccessibleInterface* const cell = heard->tableInterface()->cellAt(0, 1);
    EXPECT_TRUE(cell && cell->tableCellInterface());
}
