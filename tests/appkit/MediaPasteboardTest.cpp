/*
 * Puts files, links and pictures on a pasteboard and checks which paths the table would take from
 * it and which image would serve as artwork. The fixture starts with a single shortcut that points
 * to a song, and each `drop` adds one more file to what is already there.
 */
#include "appkit/MediaPasteboard.h"

#include <gmock/gmock.h>

#include <QUrl>

#include "appkit/Pasteboard.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using testing::ElementsAre;

class MediaPasteboardTest : public testing::Test {
  protected:
    MediaPasteboardTest() {
        song = TestMedia::copyTo(folder.path(u"song.mp3"_s)).toStdString();
        drop(u"shortcut.url"_s, shortcutTo("file://" + QByteArray::fromStdString(song)));
    }

    static QByteArray shortcutTo(const QByteArray& url) {
        return "[InternetShortcut]\r\nURL=" + url + "\r\n";
    }

    // Writes the file and sets the whole list again, so the pasteboard holds all files dropped so
    // far in their order.
    std::string drop(const QString& name, const QByteArray& content = {}) {
        const QString path = folder.write(name, content);
        files += QUrl::fromLocalFile(path);
        pasteboard.setUrls(files);
        return path.toStdString();
    }

    TempFolder folder;
    std::string song;
    QList<QUrl> files;
    QMimeData pasteboard;
};

TEST_F(MediaPasteboardTest, TakesWhatTheTableCanOpen) {
    const std::string album = folder.makeFolder(u"Album"_s).toStdString();
    files += QUrl::fromLocalFile(QString::fromStdString(album));
    const std::string list = drop(u"list.m3u"_s), sheet = drop(u"sheet.cue"_s);
    drop(u"cover.jpg"_s);
    drop(u"web.url"_s, shortcutTo("https://example.org/song.mp3"));
    drop(u"folder.url"_s, shortcutTo("file://" + folder.makeFolder(u"Linked"_s).toUtf8()));
    // A shortcut that leads to itself must be left out and must not be followed forever.
    drop(u"loop.url"_s, shortcutTo("file://" + folder.path(u"loop.url"_s).toUtf8()));
    pasteboard.setUrls(files << QUrl(u"https://example.org/song.mp3"_s));
    EXPECT_TRUE(VQTagLibPasteboardMediaPathHas(&pasteboard));
    // The song is found only through its shortcut, as it was never dropped itself. The picture,
    // both web addresses and the loop are missing, and the rest keeps its order.
    EXPECT_THAT(VQTagLibPasteboardMediaPathGet(&pasteboard),
                ElementsAre(song, album, list, sheet, folder.path(u"Linked"_s).toStdString()));
    EXPECT_FALSE(VQTagLibPasteboardMediaPathHas(nullptr));
}

TEST_F(MediaPasteboardTest, TakesArtworkFromFilesFirst) {
    pasteboard.setUrls({QUrl::fromLocalFile(folder.path())});
    EXPECT_FALSE(VQTagLibPasteboardImageHas(&pasteboard));
    EXPECT_TRUE(VQTagLibPasteboardImageGet(&pasteboard).isNull());

    // A song without artwork: its icon, unless there is a picture beside it.
    pasteboard.setUrls(files);
    EXPECT_TRUE(VQTagLibPasteboardImageHas(&pasteboard));
    EXPECT_FALSE(VQTagLibPasteboardImageGet(&pasteboard).isNull());
    // The image lies beside the file list. It replaces the song's icon, but a dropped picture file
    // takes precedence over it, which the change from 7x7 to 32x16 below shows.
    VQNSPasteboardImageSet(pasteboard, QImage(7, 7, QImage::Format_RGB32), false);
    EXPECT_EQ(VQTagLibPasteboardImageGet(&pasteboard).size(), QSize(7, 7));

    drop(u"cover.jpg"_s, TempFolder::readFile(TestMedia::path(u"picture.jpg"_s)));
    EXPECT_EQ(VQTagLibPasteboardImageGet(&pasteboard).size(), QSize(32, 16));
}
