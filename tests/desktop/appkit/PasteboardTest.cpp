/*
 * Checks that text, pictures and file paths survive a trip over the pasteboard, and that foreign
 * content is read or refused properly. The first test writes to the real pasteboard and reads it
 * back; the others pass in QMimeData of their own. Path parsing hands each candidate to a
 * predicate, which returns the path to keep or an empty string to drop it.
 */
#include "appkit/Pasteboard.h"

#include <gmock/gmock.h>

#include <QUrl>

#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

using testing::ElementsAre;
using testing::IsEmpty;

TEST(Pasteboard, KeepsTextPictureAndFiles) {
    QImage image(6, 4, QImage::Format_RGB32);
    image.fill(Qt::green);
    // The percent sign matters as well: unless it is encoded in the URL, it could be read as the
    // start of an escape.
    const std::string path = "/music/caf\xE9 100%.mp3"; // a name that is no UTF-8
    {
        // The writer lives only inside these braces, so writing is over before reading begins. The
        // two calls with nothing to store return false and must not spoil what was set before
        // them.
        const auto pasteboard = VQNSPasteboardStartWrite();
        VQNSPasteboardStringSet(*pasteboard, u"a\tb\nc\td"_s);
        EXPECT_TRUE(VQNSPasteboardImageSet(*pasteboard, image, true));
        EXPECT_FALSE(VQNSPasteboardImageSet(*pasteboard, QImage(), true));
        EXPECT_TRUE(VQNSPasteboardURLSet(*pasteboard, {path, "/music/b.mp3"}));
        EXPECT_FALSE(VQNSPasteboardURLSet(*pasteboard, {}));
    }
    const QMimeData* pasteboard = VQNSPasteboardStartRead();
    EXPECT_EQ(VQNSPasteboardStringGet(pasteboard), u"a\tb\nc\td"_s);
    EXPECT_EQ(pasteboard->text(), u"a\tb\nc\td"_s);
    bool isOwn = false;
    EXPECT_EQ(Picture::read(VQNSPasteboardImageGet(pasteboard, &isOwn)).image().pixelColor(2, 2),
              QColor(Qt::green));
    EXPECT_TRUE(isOwn);
    EXPECT_EQ(pasteboard->urls().size(), 2);
    const auto same = [](const std::string& candidate) { return candidate; };
    // A limit of 0 means no limit and gives both paths; a limit of 1 stops after the first.
    EXPECT_THAT(VQNSPasteboardParseFilePathsPred(pasteboard, 0, same), ElementsAre(path, "/music/b.mp3"));
    EXPECT_THAT(VQNSPasteboardParseFilePathsPred(pasteboard, 1, same), ElementsAre(path));
}

TEST(Pasteboard, ReadsPicturesOfOtherPrograms) {
    QMimeData picture, drawing, text;
    picture.setData(u"image/tiff"_s, TempFolder::readFile(TestMedia::path(u"picture.tif"_s)));
    drawing.setData(u"image/svg+xml"_s, "<svg xmlns='http://www.w3.org/2000/svg' width='5' height='5'/>");
    text.setText(u"no picture"_s);
    // Starts as true, so the false below shows that the call really wrote to it.
    bool isOwn = true;
    EXPECT_TRUE(VQNSPasterboardImageHas(&picture));
    EXPECT_FALSE(VQNSPasteboardImageGet(&picture, &isOwn).isEmpty());
    EXPECT_FALSE(isOwn);
    for (const QMimeData* pasteboard : {&text, &drawing, static_cast<QMimeData*>(nullptr)}) {
        EXPECT_FALSE(VQNSPasterboardImageHas(pasteboard));
        EXPECT_TRUE(VQNSPasteboardImageGet(pasteboard).isEmpty());
    }
}

TEST(Pasteboard, TakesPathsFromTextOnlyWithoutFiles) {
    const TempFolder folder;
    const std::string song = folder.write(u"a song.mp3"_s).toStdString();
    const std::string text = "nothing\n  " + song + " \r\nhttps://example.org/x.mp3\nmissing.mp3\nsong.mp3\n";
    const auto parse = [](const QMimeData& pasteboard, const PathPredicate& predicate) {
        return VQNSPasteboardParseFilePathsPred(&pasteboard, 0, predicate);
    };
    const auto same = [](const std::string& candidate) { return candidate; };
    const auto none = [](const std::string&) { return std::string(); };

    QMimeData pasteboard;
    pasteboard.setText(QString::fromStdString(text));
    // The spaces and the carriage return around the song are trimmed and the web address is taken
    // as it is. The names that lead to no file are dropped.
    EXPECT_THAT(parse(pasteboard, same), ElementsAre(song, "https://example.org/x.mp3"));
    EXPECT_THAT(parse(pasteboard, none), IsEmpty());

    pasteboard.setUrls({QUrl(u"file:///other%20song.mp3"_s)});
    EXPECT_THAT(parse(pasteboard, same), ElementsAre("/other song.mp3"));
    // The text is still on the pasteboard beside the URL. It is tried when the predicate has
    // turned down every file, not only when there are none.
    EXPECT_THAT(parse(pasteboard, [&](const auto& path) { return path == song ? path : std::string(); }),
                ElementsAre(song)); // the files gave nothing
}
