/*
 * Checks which media paths and artwork are taken from a pasteboard of file URLs, shortcuts and
 * image data. The fixture keeps a growing list of URLs, and drop() writes a file and puts the
 * whole list on the pasteboard again. The Has functions are compared with the Get functions, since
 * a possible source need not yield anything when read.
 */
#include "appkit/MediaPasteboard.h"

#include <gmock/gmock.h>

#include <QUrl>

#include "appkit/Pasteboard.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;

class MediaPasteboardTest : public testing::Test {
  protected:
    MediaPasteboardTest() {
        song = TestMedia::copyTo(folder.path(u"song.mp3"_s)).toStdString();
        // The song is on the pasteboard only through this shortcut, so a test that uses the
        // initial list has to follow the link to reach it.
        drop(u"shortcut.url"_s, shortcutTo("file://" + QByteArray::fromStdString(song)));
    }

    static QByteArray shortcutTo(const QByteArray& url) {
        return "[InternetShortcut]\r\nURL=" + url + "\r\n";
    }

    std::string drop(const QString& name, const QByteArray& content = {}) {
        const QString path = folder.write(name, content);
        files += QUrl::fromLocalFile(path);
        // Replaces only the URL list; image data set earlier stays on the pasteboard.
        pasteboard.setUrls(files);
        return path.toStdString();
    }

    TempFolder folder;
    std::string song;
    QList<QUrl> files;
    QMimeData pasteboard;
};

// None of these files exists.
TEST_F(MediaPasteboardTest, TakesByTheirNamesWhatTheTableMayOpen) {
    const auto put = [&](std::initializer_list<const char*> urls) {
        QList<QUrl> list;
        for (const char* url : urls) list += QUrl(QString::fromUtf8(url));
        pasteboard.setUrls(list);
    };
    // "Vol. 2" has a dot but no known extension and still passes as a folder name. The picture,
    // the text file and the web address are left out of the media paths.
    put({"file:///share/a.mp3", "file:///share/Album", "file:///share/Vol. 2", "file:///share/list.m3u8",
         "file:///share/sheet.cue", "file:///share/link.desktop", "file:///share/cover.jpg",
         "file:///share/notes.txt", "https://example.org/song.mp3"});
    EXPECT_TRUE(VQTagLibPasteboardMediaPathHas(&pasteboard));
    EXPECT_THAT(VQTagLibPasteboardMediaPathGet(&pasteboard),
                ElementsAre("/share/a.mp3", "/share/Album", "/share/Vol. 2", "/share/list.m3u8",
                            "/share/sheet.cue", "/share/link.desktop"));
    EXPECT_TRUE(VQTagLibPasteboardImageHas(&pasteboard));
    put({"file:///share/cover.jpg"});
    EXPECT_FALSE(VQTagLibPasteboardMediaPathHas(&pasteboard));
    EXPECT_TRUE(VQTagLibPasteboardImageHas(&pasteboard));
    // The name was enough for Has, but there is no file to read, so the picture is null.
    EXPECT_TRUE(VQTagLibPasteboardImageGet(&pasteboard).read().isNull());
    EXPECT_FALSE(VQTagLibPasteboardMediaPathHas(nullptr));
}

TEST_F(MediaPasteboardTest, TakesFoldersWhateverTheyAreCalled) {
    const QString ogg = folder.makeFolder(u"Album.ogg"_s), zip = folder.makeFolder(u"Live.zip"_s);
    pasteboard.setUrls({QUrl::fromLocalFile(zip)});
    EXPECT_TRUE(VQTagLibPasteboardMediaPathHas(&pasteboard));
    // Starts the list anew without the shortcut. The folder Live.zip is taken while the file
    // packed.zip is not, so the extension decides for files only.
    files = {QUrl::fromLocalFile(ogg), QUrl::fromLocalFile(zip)};
    drop(u"packed.zip"_s);
    const std::string stream = drop(u"stream.ram"_s);
    EXPECT_THAT(VQTagLibPasteboardMediaPathGet(&pasteboard),
                ElementsAre(ogg.toStdString(), zip.toStdString(), stream));
}

TEST_F(MediaPasteboardTest, TakesArtworkFromFilesFirst) {
    const auto sizeOfPicture = [&] { return VQTagLibPasteboardImageGet(&pasteboard).read().size(); };
    pasteboard.setUrls({QUrl::fromLocalFile(folder.path())});
    EXPECT_FALSE(VQTagLibPasteboardImageHas(&pasteboard));
    EXPECT_TRUE(VQTagLibPasteboardImageGet(&pasteboard).isEmpty());

    pasteboard.setUrls(files); // a song without artwork
    EXPECT_TRUE(VQTagLibPasteboardImageHas(&pasteboard));
    EXPECT_TRUE(sizeOfPicture().isEmpty());
    pasteboard.setData(u"image/bmp"_s,
                       VQNSImageRepresentation(QImage(7, 7, QImage::Format_RGB32), BitmapBMP));
    // The song gave no picture, so the 7 by 7 bitmap is used. Once cover.webp is dropped, its 32
    // by 16 picture wins although the bitmap is still there.
    EXPECT_EQ(sizeOfPicture(), QSize(7, 7));
    drop(u"cover.webp"_s, TempFolder::readFile(TestMedia::path(u"picture.webp"_s)));
    EXPECT_EQ(sizeOfPicture(), QSize(32, 16));
}
