/*
 * Types into the cell editor of a one-song table and checks what the completion popup offers and
 * which keys it takes. Key presses go through press(), which looks up the open list anew and falls
 * back to the cell editor, while offered() reads the popup's model as plain strings. A test has to
 * open an editor first, by typing or with Return, because press() has no other target while no
 * list is open.
 */
#include <gtest/gtest.h>

#include <QListView>

#include "commands/TableSettings.h"
#include "support/TestTable.h"

using namespace lorimel;

namespace {

// Null covers three cases: no active popup, a popup that is no item view, and a hidden one.
QAbstractItemView* list() {
    auto* popup = qobject_cast<QAbstractItemView*>(QApplication::activePopupWidget());
    return popup && popup->isVisible() ? popup : nullptr;
}

QStringList offered() {
    QStringList texts;
    if (const QAbstractItemView* view = list())
        for (int row = 0; row < view->model()->rowCount(); ++row)
            texts.append(view->model()->index(row, 0).data().toString());
    return texts;
}

// As the window system does it: an open list gets the keys first.
void press(const TestTable& test, Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    QTest::keyClick(list() ? static_cast<QWidget*>(list()) : test.editor(), key, modifiers);
}

} // namespace

class Completion : public testing::Test {
  protected:
    Completion() {
        // The table member is already built when this body runs. The setting is turned on again
        // for each test because the last one leaves it off.
        VQTableSettingEnableAutoComplete(true);
        test.table->table().columns.show(columnsNamed({u"mood"_s, u"genre"_s}));
    }
    const TestTable test{1};
};

TEST_F(Completion, OffersWhatTheTypedTextMayBecome) {
    test.view()->selectCellAtRow(0, test.column("mood"), false);
    test.type(u"s"_s);
    EXPECT_EQ(offered(), (QStringList{u"Sad"_s, u"Soothing"_s, u"Spooky"_s}));
    press(test, Qt::Key_O);
    EXPECT_EQ(offered(), QStringList{u"Soothing"_s});
    // Deleting must not bring the list back, although the remaining "s" matched three moods when
    // it was typed.
    press(test, Qt::Key_Backspace);
    EXPECT_EQ(offered(), QStringList());
    press(test, Qt::Key_P);
    press(test, Qt::Key_Down);
    press(test, Qt::Key_Return); // takes the line of the list
    ASSERT_TRUE(test.editor());
    EXPECT_EQ(test.editor()->text(), u"Spooky"_s);
    // The list has closed, so press() now sends Return to the editor, which commits.
    press(test, Qt::Key_Return);
    EXPECT_EQ(test.text(0, "mood"), u"Spooky"_s);
}

TEST_F(Completion, AnOpenListIsNotInTheWay) {
    test.view()->selectCellAtRow(0, test.column("mood"), false);
    test.type(u"s"_s);
    press(test, Qt::Key_Escape); // closes the list alone
    EXPECT_EQ(offered(), QStringList());
    ASSERT_TRUE(test.editor());
    press(test, Qt::Key_O);
    EXPECT_FALSE(offered().isEmpty());
    press(test, Qt::Key_Return); // nothing was chosen: the text holds as it was typed
    EXPECT_FALSE(test.editor());
    EXPECT_EQ(test.text(0, "mood"), u"so"_s);
}

TEST_F(Completion, CompletesTheValueUnderTheInsertionPoint) {
    test.view()->selectCellAtRow(0, test.column("genre"), false);
    test.type(u"x"_s);
    // The "x" served to open the editor; this replaces it with two values, the second unfinished.
    // Completion may touch just the part after the semicolon.
    test.editor()->setText(u"Rock; Hip-h"_s);
    press(test, Qt::Key_O);
    // This also guards the loop below, which steps down until it meets this very value.
    ASSERT_TRUE(offered().contains(u"Hip-Hop"_s));
    while (list()->currentIndex().data() != u"Hip-Hop"_s) press(test, Qt::Key_Down);
    press(test, Qt::Key_Return);
    EXPECT_EQ(test.editor()->text(), u"Rock; Hip-Hop"_s);
}

TEST_F(Completion, EscapeWithAModifierListsEverything) {
    test.view()->selectCellAtRow(0, test.column("mood"), false);
    test.key(Qt::Key_Return);
    press(test, Qt::Key_Escape, Qt::AltModifier);
    EXPECT_EQ(offered().size(), 11);
    test.view()->discardEditing();

    VQTableSettingEnableAutoComplete(false);
    test.type(u"s"_s);
    EXPECT_EQ(offered(), QStringList());
}
