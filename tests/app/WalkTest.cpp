/*
 * Takes one window through a whole session by key presses and mouse clicks: open a folder, edit,
 * sort, revert, save and close. The helpers send input to whatever has the focus and then let
 * pending events run where the next step depends on them. The walk runs once in each theme, and at
 * the end ffprobe reads the files to show that the tags really reached the disk.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QFileDialog>
#include <QHeaderView>
#include <QListView>
#include <QProcess>
#include <QTest>

#include "TestApp.h"
#include "app/VQTagLibTableWindowStatusbar.h"
#include "app/VQTagLibTableWindowStatusbarField.h"
#include "commands/Reports.h"
#include "support/Themes.h"
#include "windows/WindowFrame.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// A walk through the program with keyboard and mouse. With TEST_SCREENSHOTS=folder each step is also saved as
// a picture.
class WalkTest : public testing::TestWithParam<bool> {
  protected:
    WalkTest() {
        for (const QString& name : {u"Album/1.mp3"_s, u"Album/2.flac"_s, u"Album/3.m4a"_s}) app.song(name);
        VQTagLibTableAppNewWindow();
        window = Controller::topController();
        runPendingEvents();
    }

    VQTagLibTableContentView* table() const { return window->tableView()->tableView(); }
    QString status() const { return window->window()->statusbar()->leftField()->stringValue(); }
    // Takes the records in arranged order, so the result follows sorting.
    QStringList column(const char* identifier) const {
        QStringList texts;
        for (const auto& record : window->tableView()->recordController()->arrangedObjects())
            texts += record->textForKey(QLatin1String(identifier));
        return texts;
    }

    // What has the keyboard. Here no window manager gives it back to the window after a dialog.
    QWidget* focus() const {
        if (!QApplication::focusWidget()) {
            WindowFrame::activate(window->window());
            runPendingEvents();
        }
        return QApplication::focusWidget();
    }
    void press(int key, Qt::KeyboardModifiers modifiers = {}) const {
        QTest::keyClick(focus(), Qt::Key(key), modifiers);
        runPendingEvents();
    }
    void type(const QString& text) const {
        // The focus is asked for anew with each letter, because the first one may open an editor
        // that has to get the rest. Only Latin-1 letters can be typed this way.
        for (const QChar letter : text) QTest::keyClick(focus(), letter.toLatin1());
    }
    void click(int row, const char* identifier, Qt::KeyboardModifiers modifiers = {}) const {
        const QRect cell = table()->cellRect(row, table()->columnWithIdentifier(QLatin1String(identifier)));
        // cellRect counts from the viewport, so the click has to go there and not to the table
        // itself.
        QTest::mouseClick(table()->viewport(), Qt::LeftButton, modifiers, cell.center());
    }
    void clickHeader(const char* identifier) const {
        QHeaderView* header = table()->horizontalHeader();
        const int section = table()->columnWithIdentifier(QLatin1String(identifier));
        QTest::mouseClick(header->viewport(), Qt::LeftButton, {},
                          {header->sectionViewportPosition(section) + 12, header->height() / 2});
        runPendingEvents();
    }

    void chooseFolder(const QString& name) const {
        ASSERT_TRUE(waitUntil([&] { return SheetRegistry::sheetOf(window->window()); }));
        // Needs the dialog drawn by Qt, since the list and the button are looked up among its
        // child widgets.
        auto* panel = qobject_cast<QFileDialog*>(SheetRegistry::sheetOf(window->window()));
        ASSERT_TRUE(panel);
        panel->setDirectory(app.folder.path());
        auto* view = panel->findChild<QListView*>(u"listView"_s);
        QModelIndexList found;
        // The dialog reads the folder in the background, so the search is repeated until the name
        // turns up.
        ASSERT_TRUE(waitUntil([&] {
            const QModelIndex first = view->model()->index(0, 0, view->rootIndex());
            found = view->model()->match(first, Qt::DisplayRole, name, 1, Qt::MatchExactly);
            return !found.isEmpty();
        }));
        view->setCurrentIndex(found.first());
        picture("2-choose");
        for (auto* button : panel->findChildren<QPushButton*>())
            if (button->text() == "Open Files"_L1) QTest::mouseClick(button, Qt::LeftButton);
        // The sheet may close before the rows arrive, so both conditions are needed.
        ASSERT_TRUE(waitUntil([&] { return !window->isEmpty() && !SheetRegistry::anyOpen(); }));
        runPendingEvents();
    }

    void picture(const char* step) const {
        const QString folder = qEnvironmentVariable("TEST_SCREENSHOTS");
        if (folder.isEmpty()) return;
        runPendingEvents();
        // A sheet, if there is one, is pictured instead of the window. With the dark theme the
        // step "3-edit" becomes "3-edit-dark.png".
        QWidget* shown = SheetRegistry::sheetOf(window->window());
        const QString file = QLatin1String(step) + (GetParam() ? "-dark.png"_L1 : "-light.png"_L1);
        EXPECT_TRUE((shown ? shown : window->window()->window())->grab().save(QDir(folder).filePath(file)));
    }

    // Declared before app, so the theme is set when the program starts and lasts until it is gone.
    const Theme theme{GetParam()};
    const TestApp app;
    Controller* window;
};

INSTANTIATE_TEST_SUITE_P(Themes, WalkTest, testing::Bool());

TEST_P(WalkTest, OpenEditSpreadSortRevertSaveClose) {
    picture("1-empty");
    press(Qt::Key_Return);
    chooseFolder(u"Album"_s);
    EXPECT_EQ(status(), u"Open: 3 files"_s);

    click(0, "artist");
    // The selection covers rows 0 to 2, so the text typed once is written to three cells on
    // Return.
    click(2, "artist", Qt::ShiftModifier);
    type(u"Nina"_s);
    picture("3-edit");
    press(Qt::Key_Return);
    EXPECT_EQ(column("artist"), QStringList({u"Nina"_s, u"Nina"_s, u"Nina"_s}));
    EXPECT_EQ(status(), u"Edit: "_s + aboutUpdatedCells(3).summary);
    picture("4-spread");

    // The first click sorts upwards and the second downwards, which gives 3, 2, 1.
    clickHeader("filename");
    clickHeader("filename");
    EXPECT_EQ(column("filename"), QStringList({u"3"_s, u"2"_s, u"1"_s}));

    click(0, "title");
    type(u"Wrong"_s);
    press(Qt::Key_Tab);
    EXPECT_EQ(column("title").first(), u"Wrong"_s);
    // After sorting, row 0 is 3.m4a. The cell is selected again because the undo is meant for this
    // title; the artist must survive it, as the last check shows.
    click(0, "title");
    press(Qt::Key_Z, Qt::ControlModifier);
    EXPECT_EQ(column("title").first(), QString());
    picture("5-reverted");

    press(Qt::Key_S, Qt::ControlModifier);
    // Saving runs under a sheet as well. The window must also count as unmodified, or the wait
    // could end before the saving has begun.
    EXPECT_TRUE(waitUntil([&] { return !SheetRegistry::anyOpen() && !window->isModified(); }));
    runPendingEvents();
    EXPECT_EQ(status(), u"Save: 3 files"_s);
    picture("6-saved");

    press(Qt::Key_W, Qt::ControlModifier);
    // Taken while the question about closing is still open; the answer follows.
    picture("7-close");
    TestApp::answer(u"Yes"_s);
    EXPECT_TRUE(Controller::controllers().isEmpty());

    for (const QString& name : {u"1.mp3"_s, u"2.flac"_s, u"3.m4a"_s}) {
        QProcess probe;
        probe.start(u"ffprobe"_s, {u"-v"_s, u"error"_s, u"-show_entries"_s, u"format_tags"_s,
                                   app.folder.path("Album/"_L1 + name)});
        ASSERT_TRUE(probe.waitForFinished());
        // The formats write the names of tags in different case, so the output is compared in
        // lower case, which also turns Nina into nina.
        EXPECT_TRUE(probe.readAll().toLower().contains("artist=nina")) << name.toStdString();
    }
}
