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
    return path.empty() ? path : path.substr(root.size() + 1);
}

} // namespace

TEST(LocalArtwork, TakesThePictureWhoseNamePromisesMost) {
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
        const TempFolder folder;
        for (const char* file : each.files) folder.write(QString::fromUtf8(file));
        EXPECT_EQ(picked(folder), each.picked);
    }
}

TEST(LocalArtwork, ACoverMayBeALink) {
    const TempFolder folder;
    folder.write(u"Album/cover.png"_s, TempFolder::readFile(TestMedia::path(u"picture.png"_s)));
    const QString disc = folder.makeFolder(u"Album/CD1"_s);
    std::filesystem::create_symlink("../cover.png", disc.toStdString() + "/cover.png");
    VQProcessInterfaceStd process;
    EXPECT_FALSE(VQTagLibImportLocalArtworkSearch(process, disc.toStdString()).isNull());
}

TEST(LocalArtwork, GivesAPictureOfAModestSize) {
    const TempFolder folder;
    VQProcessInterfaceStd process;
    const std::string path = folder.path().toStdString();
    EXPECT_TRUE(VQTagLibImportLocalArtworkSearch(process, path).isNull());

    QFile::copy(TestMedia::path(QStringLiteral("picture.png")), folder.path(QStringLiteral("back.png")));
    folder.write(QStringLiteral("front.png"), "damaged");
    EXPECT_EQ(VQTagLibImportLocalArtworkSearch(process, path).size(), QSize(32, 16))
        << "the one that can be read";

    QImage large(4000, 3000, QImage::Format_RGB32);
    large.fill(Qt::red);
    ASSERT_TRUE(large.save(QString::fromStdString(path + "/front.png")));
    EXPECT_EQ(VQTagLibImportLocalArtworkSearch(process, path).size(), QSize(2048, 1536));
}

TEST(LocalArtwork, KnowsAPictureAfterItWasCompressed) {
    const QImage picture = QImage(TestMedia::path(QStringLiteral("picture.png"))).scaled(600, 300);
    const QImage compressed = VQNSImageCreateWithData(VQNSImageRepresentation(picture, BitmapJPEG));
    ASSERT_NE(compressed, picture);
    EXPECT_TRUE(looksLikeSameArtwork(compressed, picture));
    EXPECT_FALSE(looksLikeSameArtwork(picture.mirrored(true, false), picture));
    EXPECT_FALSE(looksLikeSameArtwork(picture, {}));

    QByteArray damaged = VQNSImageRepresentation(picture, BitmapPNG);
    damaged.truncate(100); // the size can still be read
    ASSERT_EQ(Picture::ofFile(damaged).size(), picture.size());
    EXPECT_FALSE(looksLikeSameArtwork(picture, Picture::ofFile(damaged)));
}
