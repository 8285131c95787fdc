/*
 * Checks how access to a folder is tested and asked for, using real permission bits on a temporary
 * folder and a panel attached to a window as its sheet. Requests either wait on a worker thread
 * for the answer or report it through a callback. The tests play the user by ending the sheet.
 */
#include "appkit/FolderAccess.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <QListView>
#include <thread>

#include "appkit/Panels.h"
#include "support/EventLoop.h"
#include "support/OrdinaryPermissions.h"
#include "support/TempFolder.h"
#include "windows/SheetRegistry.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

class FolderAccessTest : public testing::Test {
  protected:
    FolderAccessTest() {
        path = temp.makeFolder(u"Music/Album"_s).toStdString();
        chmod(path.c_str(), 0);
        window.show();
    }
    // Runs before the members are destroyed, so temp finds a folder it can enter again when it
    // goes.
    ~FolderAccessTest() override { chmod(path.c_str(), 0700); }

    OpenPanel* panel() { return qobject_cast<OpenPanel*>(SheetRegistry::sheetOf(&window)); }

    // What a worker gets to hear when the user answers the panel like this.
    bool answerOfRequest(const std::function<void()>& user) {
        bool isGranted = false, isDone = false;
        const QPointer<QWidget> sheetWindow = &window;
        std::thread worker([&] {
            isGranted =
                VQSandBoxRequestAccessAndWait(sheetWindow, path, {}, AccessRequestAsk | AccessRequestWait);
            isDone = true;
        });
        // The panel is handled on this thread while the worker blocks on the answer. Joining the
        // worker before answering would leave both waiting for each other.
        if (waitUntil([&] { return panel() != nullptr; })) user();
        waitUntil([&] { return isDone; });
        worker.join();
        return isGranted;
    }

    OrdinaryPermissions permissions;
    TempFolder temp;
    std::string path;
    QWidget window;
};

TEST_F(FolderAccessTest, TheAnswerIsAFreshTest) {
    EXPECT_FALSE(VQSandBoxAccessForPath(path));
    EXPECT_FALSE(VQSandBoxRequestAccessAndWait(nullptr, path, {}, 0));
    EXPECT_FALSE(answerOfRequest([&] { panel()->reject(); }));
    // Accepting alone grants nothing: the folder still has mode 0. Only the next request, whose
    // user changes the mode before accepting, yields true.
    EXPECT_FALSE(answerOfRequest([&] { SheetRegistry::end(panel(), QDialog::Accepted); }));
    EXPECT_TRUE(answerOfRequest([&] {
        chmod(path.c_str(), 0700);
        SheetRegistry::end(panel(), QDialog::Accepted);
    }));
    EXPECT_TRUE(VQSandBoxRequestAccessAndWait(nullptr, path, {}, AccessRequestWritable));
    // Mode 0500 leaves the owner reading and searching but not writing, so the same folder fails
    // with AccessRequestWritable and passes without it.
    chmod(path.c_str(), 0500);
    EXPECT_FALSE(VQSandBoxRequestAccessAndWait(nullptr, path, {}, AccessRequestWritable));
    EXPECT_TRUE(VQSandBoxRequestAccessAndWait(nullptr, path, {}, 0));
}

TEST_F(FolderAccessTest, OnlyTheFolderAndThoseAboveItCanBeChosen) {
    temp.makeFolder(u"Mus"_s); // the path of Music begins with it
    VQSandBoxRequestAccessPanel(&window, path, {}, nullptr, [](const std::string&) {});
    panel()->setDirectory(temp.path());
    auto* view = panel()->findChild<QListView*>(u"listView"_s);
    ASSERT_TRUE(waitUntil([&] { return view->model()->rowCount(view->rootIndex()) == 2; }));
    for (int row = 0; row < 2; ++row) {
        const QModelIndex index = view->model()->index(row, 0, view->rootIndex());
        // Comparing the bare strings would enable "Mus" too; the match has to end at a path
        // separator.
        EXPECT_EQ(index.flags().testFlag(Qt::ItemIsEnabled), index.data().toString() == u"Music"_s);
    }
    panel()->reject();
}

TEST_F(FolderAccessTest, TheFolderInTheWayIsAskedFor) {
    chmod(path.c_str(), 0700);
    const std::string above = temp.path(u"Music"_s).toStdString();
    chmod(above.c_str(), 0600); // its names can be seen, and nothing more
    std::string granted;
    EXPECT_FALSE(VQSandBoxAccessForPath(path));
    VQSandBoxRequestAccessPanel(&window, path, {}, nullptr,
                                [&](const std::string& folder) { granted = folder; });
    ASSERT_TRUE(panel());
    // Album itself has mode 0700, yet it can't be reached through Music, so the panel asks for
    // Music and the callback gets that folder.
    EXPECT_EQ(panel()->paths(), std::vector{above});
    chmod(above.c_str(), 0700);
    SheetRegistry::end(panel(), QDialog::Accepted);
    EXPECT_EQ(granted, above);
}
