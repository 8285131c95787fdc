/*
 * Works the open panel as a user would, by selecting, typing and pressing its button, and checks
 * which paths come out. open() attaches the panel through SheetRegistry and waits for its file
 * list; select() and press() then act on that panel. The end callback stores the paths in chosen,
 * which the tests read after the panel has ended. The panel's own child widgets are found by type
 * and object name.
 */
#include "appkit/Panels.h"

#include <gmock/gmock.h>

#include <QFileSystemModel>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTreeView>

#include "support/EventLoop.h"
#include "support/TempFolder.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class OpenPanelTest : public testing::Test {
  protected:
    OpenPanelTest() {
        folder.write(u"Album/song.mp3"_s);
        folder.write(u"single.mp3"_s);
        folder.write(u"notes.txt"_s);
    }

    OpenPanel* open(OpenPanel::Choice choice) {
        auto* panel = VQNSOpenPanelCreate(choice);
        panel->setDirectory(folder.path());
        // Only mp3 files pass, so of the three entries in the folder notes.txt drops out and
        // open() can wait for exactly two rows: Album and single.mp3.
        panel->setAllowedExtensions(u"Music"_s, {u"mp3"_s});
        panel->setPrompt(u"Open Files"_s);
        panel->setMessage(u"Select media files or folders to add them to the table."_s);
        SheetRegistry::attach(nullptr, panel, [this, panel](int code) {
            // The paths are copied while the panel still exists; after a rejection chosen keeps
            // its former content.
            if (code == QDialog::Accepted) chosen = panel->paths();
            ended = true;
        });
        view = panel->findChild<QListView*>(u"listView"_s);
        // Qt's file system model reads folders in the background, so the rows aren't there right
        // after setDirectory.
        waitUntil([&] { return view->model()->rowCount(view->rootIndex()) == 2; });
        return panel;
    }
    void select(const QString& name) {
        const QModelIndexList found = view->model()->match(view->model()->index(0, 0, view->rootIndex()),
                                                           Qt::DisplayRole, name, 1, Qt::MatchExactly);
        ASSERT_FALSE(found.isEmpty());
        // Select without Clear adds to the selection, which lets a test call this twice to pick a
        // file and a folder together.
        view->selectionModel()->select(found.first(),
                                       QItemSelectionModel::Select | QItemSelectionModel::Rows);
    }
    void press(QDialog* panel) {
        const auto buttons = panel->findChildren<QPushButton*>();
        // The button is found by its caption, so this also depends on setPrompt having reached it.
        const auto button = std::ranges::find(buttons, u"Open Files"_s, &QPushButton::text);
        ASSERT_NE(button, buttons.end());
        QTest::mouseClick(*button, Qt::LeftButton);
        EXPECT_TRUE(ended);
        runPendingEvents();
    }
    std::string at(const QString& name) const { return folder.path(name).toStdString(); }

    TempFolder folder;
    QListView* view = nullptr;
    std::vector<std::string> chosen;
    bool ended = false;
};

TEST_F(OpenPanelTest, TakesFilesAndFoldersTogether) {
    OpenPanel* panel = open(OpenPanel::FilesAndFolders);
    EXPECT_EQ(panel->windowTitle(), u"Open Files"_s);
    select(u"Album"_s);
    select(u"single.mp3"_s);
    press(panel);
    EXPECT_THAT(chosen, testing::UnorderedElementsAre(at(u"Album"_s), at(u"single.mp3"_s)));
}

TEST_F(OpenPanelTest, TakesTheShownFolderWhenNothingIsSelected) {
    // With no selection and nothing typed, the answer is the folder on display rather than an
    // empty list.
    press(open(OpenPanel::FilesAndFolders));
    EXPECT_THAT(chosen, testing::ElementsAre(folder.path().toStdString()));
}

TEST_F(OpenPanelTest, TakesAFileAlone) {
    OpenPanel* panel = open(OpenPanel::FilesAndFolders);
    select(u"single.mp3"_s);
    press(panel);
    EXPECT_THAT(chosen, testing::ElementsAre(at(u"single.mp3"_s)));
}

TEST_F(OpenPanelTest, TakesATypedFolder) {
    OpenPanel* panel = open(OpenPanel::FilesAndFolders);
    auto* typed = panel->findChild<QLineEdit*>(u"fileNameEdit"_s);
    typed->setFocus();
    QTest::keyClicks(typed, folder.path(u"Album"_s));
    // Return in the name field must end the panel by itself, without the button.
    QTest::keyClick(typed, Qt::Key_Return);
    EXPECT_TRUE(ended);
    EXPECT_THAT(chosen, testing::ElementsAre(at(u"Album"_s)));
    runPendingEvents();
}

// While one types, each folder on the way may be selected, by Qt or by a hand on the way to the keyboard.
TEST_F(OpenPanelTest, TakesWhatWasTypedOrSelectedLast) {
    OpenPanel* panel = open(OpenPanel::FilesAndFolders);
    auto* typed = panel->findChild<QLineEdit*>(u"fileNameEdit"_s);
    const auto selectOnTheWay = [&] {
        const auto* files = qobject_cast<QFileSystemModel*>(view->model());
        ASSERT_TRUE(files);
        // Selects the folder that contains the temporary one, a step on the way to the typed path.
        // It must not turn up among the chosen paths.
        view->selectionModel()->select(files->index(QFileInfo(folder.path()).path()),
                                       QItemSelectionModel::Select | QItemSelectionModel::Rows);
    };
    typed->setFocus();
    QTest::keyClicks(typed, folder.path(u"Album"_s));
    selectOnTheWay();
    // The focus is still in the name field, so this selection counts as a side effect of typing
    // and the typed Album wins.
    select(u"single.mp3"_s);
    QTest::keyClick(typed, Qt::Key_Return);
    EXPECT_THAT(chosen, testing::ElementsAre(at(u"Album"_s)));
    runPendingEvents();

    panel = open(OpenPanel::FilesAndFolders);
    typed = panel->findChild<QLineEdit*>(u"fileNameEdit"_s);
    typed->setFocus();
    QTest::keyClicks(typed, folder.path(u"Al"_s));
    selectOnTheWay();
    // Now the focus leaves the name field before the selection is made. The selection is then the
    // later wish and beats the half-typed "Al".
    panel->findChild<QTreeView*>()->setFocus(); // the list in sight
    select(u"single.mp3"_s);
    press(panel);
    EXPECT_THAT(chosen, testing::ElementsAre(at(u"single.mp3"_s)));
}

TEST_F(OpenPanelTest, BeginsWhereItWasLastUsed) {
    OpenPanel* panel = open(OpenPanel::FilesAndFolders);
    auto* typed = panel->findChild<QLineEdit*>(u"fileNameEdit"_s);
    typed->setText(folder.path(u"Album/song.mp3"_s));
    press(panel);
    // Created directly, because open() would set the directory and hide where the panel begins.
    // The chosen file was Album/song.mp3, so its parent folder is expected.
    panel = VQNSOpenPanelCreate(OpenPanel::FilesAndFolders);
    EXPECT_EQ(panel->directory().path(), folder.path(u"Album"_s));
    panel->setDirectory(folder.path());
    // A rejected panel must leave the remembered folder alone, even though it was showing another
    // one.
    panel->reject();
    const std::unique_ptr<OpenPanel> next(VQNSOpenPanelCreate(OpenPanel::FilesAndFolders));
    EXPECT_EQ(next->directory().path(), folder.path(u"Album"_s)) << "nothing was chosen elsewhere";
}
