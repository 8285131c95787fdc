/*
 * Checks which folders are opened, and in what order, when files are revealed without a file
 * manager on the bus. The fixture catches file URLs in place of the desktop and records the folder
 * names.
 */
#include "appkit/RevealFiles.h"

#include <gtest/gtest.h>

#include <QDesktopServices>
#include <QUrl>

#include "support/EventLoop.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

// Stands for the desktop: it has no file manager that selects files, so the folders open.
class RevealFiles : public QObject, public testing::Test {
    Q_OBJECT

  public:
    // QDesktopServices calls this by its name, so it must stay invokable.
    Q_INVOKABLE void open(const QUrl& url) { opened += QDir(url.toLocalFile()).dirName(); }

  protected:
    RevealFiles() {
        qputenv("DBUS_SESSION_BUS_ADDRESS", "unix:path=/nowhere");
        QDesktopServices::setUrlHandler(u"file"_s, this, "open");
    }
    ~RevealFiles() override { QDesktopServices::unsetUrlHandler(u"file"_s); }

    std::string file(const QString& name) const { return folder.write(name).toStdString(); }
    QStringList reveal(const std::vector<std::string>& files, const std::string& last) {
        opened.clear();
        VQNSWorkspaceRevealFiles(files, last);
        runPendingEvents();
        return opened;
    }

    TempFolder folder;
    QStringList opened;
};

TEST_F(RevealFiles, OpensTheFullestFoldersAndTheLastOneInFront) {
    std::vector<std::string> files;
    // Folder n gets n files, so 7 is the fullest and 28 files are listed.
    for (int number = 1; number <= 7; ++number)
        for (int count = 0; count < number; ++count)
            files.push_back(file(u"%1/%2 100%.mp3"_s.arg(number).arg(count)));
    EXPECT_EQ(reveal(files, {}), QStringList({u"7"_s, u"6"_s, u"5"_s, u"4"_s, u"3"_s}));
    // Folder 1 isn't among the five fullest and is added at the end. Folder 7 already is, so below
    // it only moves there.
    EXPECT_EQ(reveal(files, files.front()), QStringList({u"7"_s, u"6"_s, u"5"_s, u"4"_s, u"3"_s, u"1"_s}));
    EXPECT_EQ(reveal(files, files.back()), QStringList({u"6"_s, u"5"_s, u"4"_s, u"3"_s, u"7"_s}));

    QDir(folder.path(u"7"_s)).removeRecursively();
    // The missing folder 7 is skipped, and folder 2 doesn't take its place.
    EXPECT_EQ(reveal(files, files.back()), QStringList({u"6"_s, u"5"_s, u"4"_s, u"3"_s}));
    EXPECT_EQ(reveal({folder.path(u"gone.mp3"_s).toStdString(), {}}, {}), QStringList());
}

#include "RevealFilesTest.moc"
