/*
 * Checks how a cover is found among the files of an album folder. One part lists the pictures and
 * picks a path by name and place alone; the search then reads a picture and reduces it if it is
 * large. The tests build real folders with files and links. The last one checks the comparison
 * that tells whether two pictures show the same artwork.
 */
#include "loadtags/LocalArtwork.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "pictures/Images.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

std::string picked(const TempFolder& folder) {
    VQProcessInterfaceStd process;
    const std::string root = folder.path().toStdString();
    const std::string path = VQTagLibImportLocalArtworkPick(VQTagLibImportLocalArtworkList(process, root));
    // Cuts off the root and the slash behind it, so the cases can name paths inside the folder.
    return path.empty() ? path : path.substr(root.size() + 1);
}

} // namespace

TEST(LocalArtwork, TakesThePictureWhoseNamePromisesMost) {
    // The name counts before the place: "front" in a subfolder beats "cover" beside the songs.
    // Without a telling name the file nearest to the root wins, as "2.png" does. A subfolder with
    // a song in it is another album, and hidden folders are left out.
    const struct {
        std::vector<const char*> files;
        const char* picked;
    } cases[] = {
        {{"Cover.JPG", "folder.png"}, "folder.png"},
        {{"back.jpg", "scan-cover-front.jpg"}, "scan-cover-front.jpg"},
        {{"cover.jpg", "Scans/front.jpg"}, "Scans/front.jpg"},
        {{"Scans/cover.jpg", "inlay.png", "back.jpg"}, "Scans/cover.jpg"},
        {{"b/1.png", "2.png", "a/longer/0.png"}, "2.png"},
        {{"cover.pdf", "back.jpg", "cover.txt"}, "back.jpg"},
        {{"Other album/song.mp3", "Other album/front.jpg", ".hidden/front.jpg"}, ""},
        {{"song.mp3", "front.jpg"}, "front.jpg"},
    };
    for (const auto& each : cases) {
        // A new folder for each case, so no file of the last one can win.
        const TempFolder folder;
        for (const char* file : each.files) folder.write(QString::fromUtf8(file));
        EXPECT_EQ(picked(folder), each.picked);
    }
}

TEST(LocalArtwork, ALinkOutOfTheAlbumIsNoCover) {
    const TempFolder folder;
    const QByteArray picture = TempFolder::readFile(TestMedia::path(u"picture.png"_s));
    folder.write(u"papers/passport.png"_s, picture);
    folder.write(u"Album/scans/1.png"_s, picture);
    const std::string album = folder.path(u"Album"_s).toStdString();
    const auto isFoundBehind = [&](const QString& target) {
        const QString link = folder.path(u"Album/cover.png"_s);
        // create_symlink throws if the name is taken, so the link of the call before has to go
        // first.
        std::filesystem::remove(link.toStdString());
        std::filesystem::create_symlink(target.toStdString(), link.toStdString());
        VQProcessInterfaceStd process;
        return !VQTagLibImportLocalArtworkSearch(process, album).isNull();
    };
    EXPECT_TRUE(isFoundBehind(u"scans/1.png"_s));
    // With this picture still there the search would find it, and a refused link could not be told
    // from an accepted one.
    QFile::remove(folder.path(u"Album/scans/1.png"_s));
    // A relative target starts from the folder of the link, so this and the absolute path below
    // lead to the same picture outside the album.
    EXPECT_FALSE(isFoundBehind(u"../papers/passport.png"_s));
    EXPECT_FALSE(isFoundBehind(folder.path(u"papers/passport.png"_s)));

    // Removes the link to the passport but not its target, so "papers" still holds a picture that
    // could be found when the album itself becomes a link.
    std::filesystem::remove_all(album);
    std::filesystem::create_symlink("papers", album);
    VQProcessInterfaceStd process;
    EXPECT_TRUE(VQTagLibImportLocalArtworkSearch(process, album).isNull()) << "the album itself";
}

TEST(LocalArtwork, GivesAPictureOfAModestSize) {
    const TempFolder folder;
    VQProcessInterfaceStd process;
    const std::string path = folder.path().toStdString();
    EXPECT_TRUE(VQTagLibImportLocalArtworkSearch(process, path).isNull());

    QFile::copy(TestMedia::path(QStringLiteral("picture.png")), folder.path(QStringLiteral("back.png")));
    // The better name but no picture, so the search has to go on to back.png.
    folder.write(QStringLiteral("front.png"), "damaged");
    EXPECT_EQ(VQTagLibImportLocalArtworkSearch(process, path).size(), QSize(32, 16))
        << "the one that can be read";

    QImage large(4000, 3000, QImage::Format_RGB32);
    large.fill(Qt::red);
    ASSERT_TRUE(large.save(QString::fromStdString(path + "/front.png")));
    // The longer side is limited to 2048 and the shape is kept: 3000 * 2048 / 4000 = 1536.
    EXPECT_EQ(VQTagLibImportLocalArtworkSearch(process, path).size(), QSize(2048, 1536));
}

TEST(LocalArtwork, KnowsAPictureAfterItWasCompressed) {
    const QImage picture = QImage(TestMedia::path(QStringLiteral("picture.png"))).scaled(600, 300);
    const QImage compressed = VQNSImageCreateWithData(VQNSImageRepresentation(picture, BitmapJPEG));
    // Makes sure that JPEG has really changed some pixels, or the next check would only compare
    // equal pictures.
    ASSERT_NE(compressed, picture);
    EXPECT_TRUE(looksLikeSameArtwork(compressed, picture));
    EXPECT_FALSE(looksLikeSameArtwork(picture.mirrored(true, false), picture));
    EXPECT_FALSE(looksLikeSameArtwork(picture, {}));

    QByteArray damaged = VQNSImageRepresentation(picture, BitmapPNG);
    // A PNG states its size at the very start, so 100 bytes keep it while the pixels are lost.
    // Equal sizes alone must not count as equal artwork.
    damaged.truncate(100); // the size can still be read
    ASSERT_EQ(Picture::ofFile(damaged).size(), picture.size());
    EXPECT_FALSE(looksLikeSameArtwork(picture, Picture::ofFile(damaged)));
}
