/*
 * Opens songs from folders without access rights and follows the questions that ask for them, one
 * panel after the other, until the readable songs are in the table.
 */
#include <gmock/gmock.h>
#include <sys/stat.h>

#include "TestApp.h"
#include "appkit/Panels.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(FolderQuestion, NamesEachFolderInTheWayUntilOneStaysClosed) {
    TestApp app;
    app.song(u"A/a.mp3"_s), app.song(u"B/Disc 1/b.mp3"_s), app.song(u"C/c.mp3"_s), app.song(u"d.mp3"_s);
    const auto path = [&](const char* name) {
        return app.folder.path(QString::fromLatin1(name)).toStdString();
    };
    // Without any rights a folder can be neither listed nor passed through, so B also bars the way
    // to Disc 1 inside it.
    for (const char* folder : {"A", "B", "C"}) ASSERT_EQ(chmod(path(folder).c_str(), 0), 0);

    std::vector<std::string> asked;
    VQTagLibTableAppLoadFiles({path("d.mp3"), path("A"), path("B/Disc 1/b.mp3"), path("C")});
    const Controller* controller = Controller::topController();
    EXPECT_TRUE(waitUntil([&] {
        if (auto* panel = qobject_cast<OpenPanel*>(SheetRegistry::sheetOf(controller->window()))) {
            asked.push_back(panel->paths().at(0));
            // A and B are opened up before their panel is accepted, C is not. So C is asked about
            // once and then left out.
            if (asked.size() < 3) chmod(asked.back().c_str(), 0700);
            SheetRegistry::end(panel, QDialog::Accepted);
        }
        // The three are d.mp3, a.mp3 and b.mp3.
        return controller->tableView()->recordController()->unarrangedCount() == 3;
    }));
    EXPECT_THAT(asked, testing::ElementsAre(path("A"), path("B"), path("C")));
    // Gives the rights back so that the temporary folder can be cleared away.
    chmod(path("C").c_str(), 0700);
}
