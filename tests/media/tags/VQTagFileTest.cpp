/*
 * Tests how tags and covers get into songs of several formats and out again, and that a save that
 * fails leaves file and object as they were. Tests work on copies in a folder of their own, mostly
 * one of an MP3 song. After a save they tend to open the song anew, since the object that saved
 * would also answer from memory. Some go below VQTagFile, to the property file or the stored
 * bytes, where its own answers would not be proof enough.
 */
#include "tags/VQTagFile.h"

#include <gtest/gtest.h>

#include <QBuffer>
#include <filesystem>

#include "files/FilePlace.h"
#include "support/SizeLimit.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/VQTagLibArtworkRecord.h"
#include "tags/VQTagLibPropertyFile.h"
#include "tags/WholeFile.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Needs at least 2 x 2 pixels, as the white one is at (1, 1).
QImage picture(int width, int height, Qt::GlobalColor color = Qt::red) {
    QImage image(width, height, QImage::Format_RGB32);
    image.fill(color);
    image.setPixelColor(1, 1, Qt::white);
    return image;
}

QByteArray encoded(const QImage& image, const char* format) {
    QBuffer buffer;
    image.save(&buffer, format);
    return buffer.data();
}

class VQTagFileTest : public testing::Test {
  protected:
    std::unique_ptr<VQTagFile> open(unsigned flags = VQTagFile::ForWriting) const {
        return VQTagFile::createWithPath(path, flags);
    }
    bool save(VQTagFile& file) const { return file.save(TagFormat_ID3v23); }
    // Gets the bytes as they are in the file, without decoding them, so that a picture that was
    // encoded again can be told from the original.
    QByteArray storedPicture() const {
        QByteArray picture;
        VQTagLibReadArtwork(path, picture);
        return picture;
    }

    // Comes before path, which copies the song into it when the fixture is made.
    TempFolder folder;
    const std::string path = TestMedia::copyTo(folder.path(u"song.mp3"_s)).toStdString();
};

// Its tags are not found any more once they have changed.
class DamagedFile final : public VQTagLibPropertyFile {
  public:
    // Called here and not left to the base class: while that is constructed, the overrides below
    // are not reached yet and m_isRead is not set.
    explicit DamagedFile(const std::string& path) : VQTagLibPropertyFile(path, ForWriting) { open(); }

  private:
    TagFileError openFile() override {
        // exchange() returns the old value, so the first call looks for the tag at 0, where it is.
        // Later calls look at the end of the stream, where none can begin.
        addID3v2(std::exchange(m_isRead, true) ? m_stream.length() : 0);
        return TagFileError::None;
    }
    std::uint32_t kindFlag() const override { return TagFormat_MP3File; }
    std::uint32_t formatsToWrite(std::uint32_t) override { return TagFormat_ID3v24; }
    bool m_isRead = false;
};

} // namespace

TEST_F(VQTagFileTest, WhatCouldNotBeWrittenIsTakenBack) {
    for (const char* extension : {"mp3", "m4a", "flac", "wav", "aiff"}) {
        const QString name = u"full."_s + QLatin1StringView(extension);
        const std::string song = TestMedia::copyTo(folder.path(name)).toStdString();
        const QByteArray before = folder.read(name);
        const auto file = VQTagFile::createWithPath(song, VQTagFile::ForWriting);
        const std::string title = file->getTagValue(VQTagKey_Title);
        {
            // The title alone has 20,000 letters, and the song may grow by 1,000 bytes. The limit
            // ends with this block, so the second save below has room again.
            const SizeLimit fullDisk(rlim_t(before.size()) + 1000);
            file->setTagValue(std::string(20'000, 'x'), VQTagKey_Title);
            EXPECT_FALSE(file->save()) << extension;
        }
        EXPECT_EQ(folder.read(name), before) << extension;
        EXPECT_EQ(file->getTagValue(VQTagKey_Title), title) << extension;
        // The object has to be usable after the failure. This save must bring the artist and the
        // old title, which shows that the refused one is not still waiting to be written.
        file->setTagValue("Artist", VQTagKey_Artist);
        EXPECT_TRUE(file->save()) << file->error().toStdString();
        const auto saved = VQTagFile::createWithPath(song);
        EXPECT_EQ(saved->getTagValue(VQTagKey_Title), title) << extension;
        EXPECT_EQ(saved->getTagValue(VQTagKey_Artist), "Artist") << extension;
    }
}

TEST_F(VQTagFileTest, TagsThatNobodyWouldFindAreNotWritten) {
    const QByteArray before = folder.read(u"song.mp3"_s);
    DamagedFile file(path);
    file.setValue(VQTagKey_Title, "New");
    // The tag is found when the file is opened, but not after the change. The save has to notice
    // this and leave the bytes alone.
    EXPECT_FALSE(file.save(0));
    EXPECT_EQ(file.failure(), "The file is too damaged.");
    EXPECT_EQ(folder.read(u"song.mp3"_s), before);
}

TEST_F(VQTagFileTest, StoresPicturesInTheFormatAskedFor) {
    const auto file = open();
    for (const char* type : {"image/png", "image/jpeg", "image/bmp"}) {
        VQTagLibPropertyImageAttributes attributes;
        attributes.mimeType = type;
        attributes.title = "Cover";
        file->setimg(picture(60, 40), &attributes);
        ASSERT_TRUE(save(*file));
        // The attributes are filled anew from the saved song, so the checks below do not just see
        // what was set above. The three types follow one another in one file, each replacing the
        // last.
        EXPECT_EQ(open()->getimg(&attributes).size(), QSize(60, 40));
        EXPECT_EQ(attributes.mimeType, type);
        EXPECT_EQ(attributes.title, "Cover");
    }
    // An empty picture removes the cover.
    file->setimg({});
    ASSERT_TRUE(save(*file));
    EXPECT_FALSE(open()->hasimg());
}

TEST_F(VQTagFileTest, APictureThatCannotBeConvertedIsNotDroppedInSilence) {
    VQTagLibPropertyImageAttributes attributes;
    attributes.mimeType = "image/jpeg";
    // The signature and the header of a PNG take 33 bytes, so 100 still tell the size, but not the
    // whole picture. As JPEG is asked for, it has to be decoded, and that fails.
    const Picture cutOff = Picture::ofFile(encoded(picture(60, 40), "PNG").first(100));
    EXPECT_THROW(open()->setimg(cutOff, &attributes), FileError);
}

TEST_F(VQTagFileTest, KeepsThePictureWhenOnlyItsTitleChanges) {
    // Decoders ignore what follows the end of a JPEG, and encoding it again would lose it. If
    // these bytes are still there, the picture was passed on untouched.
    const QByteArray jpeg = encoded(picture(60, 40), "JPEG") + "bytes that only this file has";
    auto raw = VQTagLibPropertyFileCreate(path, VQTagLibPropertyFile::ForWriting);
    raw->setImage(TagLib::ByteVector(jpeg.constData(), unsigned(jpeg.size())), nullptr);
    ASSERT_TRUE(raw->save(TagFormat_ID3v23));
    raw.reset();

    const auto file = open();
    VQTagLibArtworkRecord artwork(*file);
    artwork.setImageTitle("New title");
    // The record fetches the picture from the file through the function, and the new title travels
    // in the attributes.
    file->setimg(artwork.imageWithTagProvider([&] { return file.get(); }), &artwork.imageAttributes());
    ASSERT_TRUE(save(*file));
    EXPECT_EQ(storedPicture(), jpeg);
    EXPECT_EQ(VQTagLibArtworkRecord(*open()).imageTitle(), "New title");

    // Another format cannot be had without converting, so this time the stored bytes must change.
    artwork.setImageFormat("PNG");
    file->setimg(artwork.imageWithTagProvider([&] { return file.get(); }), &artwork.imageAttributes());
    ASSERT_TRUE(save(*file));
    EXPECT_TRUE(storedPicture().startsWith("\x89PNG"));
}

TEST_F(VQTagFileTest, ALargePictureSurvivesAFileThatWasOpenedForReading) {
    QImage noise(300, 400, QImage::Format_RGB32);
    // The product wraps at 32 bits, which scatters the colours, and the upper byte is set to FF as
    // RGB32 expects. Pixel 0 becomes FF000000 and pixel 1 FF3779B1.
    for (int i = 0; i < 300 * 400; ++i) noise.setPixel(i % 300, i / 300, 0xFF000000 | QRgb(i * 2654435761u));
    VQTagLibPropertyImageAttributes attributes;
    // PNG loses nothing, so the picture can be compared pixel by pixel at the end. JPEG would
    // change the noise.
    attributes.mimeType = "image/png";
    for (const char* extension : {"mp3", "m4a", "flac", "wav", "aiff"}) {
        const std::string song =
            TestMedia::copyTo(folder.path(u"large."_s + QLatin1StringView(extension))).toStdString();
        auto file = VQTagFile::createWithPath(song, VQTagFile::ForWriting);
        file->setimg(noise, &attributes);
        file->setTagValue("behind the picture", VQTagKey_Copyright);
        ASSERT_TRUE(file->save(VQTagFormatFlagsFromText(file->tagFormatList().front()))) << extension;

        // Opened without ForWriting this time. Up to the save it is asked for the size of the
        // picture but not for the picture itself, which must be in the song afterwards all the
        // same.
        file = VQTagFile::createWithPath(song);
        EXPECT_EQ(file->getimgSize(), noise.size()) << extension;
        EXPECT_EQ(file->getTagValue(VQTagKey_Copyright), "behind the picture");
        file->setTagValue("Title", VQTagKey_Title);
        ASSERT_TRUE(file->save(VQTagFormatFlagsFromText(file->tagFormat()))) << extension;
        EXPECT_EQ(VQTagFile::createWithPath(song)->getimg().image(), noise) << extension;
    }
}

TEST_F(VQTagFileTest, ArtworkRemembersWhatTheFileHad) {
    const auto file = open();
    const auto provider = [&] { return file.get(); };
    VQTagLibArtworkRecord none(*file);
    EXPECT_FALSE(none.hasImage());
    EXPECT_EQ(none.imageSize(), "");
    EXPECT_EQ(none.sortValue(), 2);
    // Taking away a picture where there is none is no change.
    none.setImage({});
    EXPECT_FALSE(none.isModified());

    const VQTagLibPropertyImageAttributes attributes;
    file->setimg(picture(600, 400), &attributes);
    // The record is made from the open file, whose new picture has not been saved.
    VQTagLibArtworkRecord artwork(*file);
    // Each number fills four places, so that 600 comes before 1200 when sorted as text.
    EXPECT_EQ(artwork.imageSize(), " 600 x  400");
    // The width takes the upper bits, so it decides before the height: 600 * 65536 + 400 =
    // 39,322,000.
    EXPECT_EQ(artwork.imageSizeSort(), 600 << 16 | 400);
    EXPECT_EQ(artwork.imageFormat(), "JPEG");
    EXPECT_EQ(artwork.imageType(), "Front Cover");
    EXPECT_EQ(artwork.imageWithTagProvider(provider).size(), QSize(600, 400));

    artwork.setImage({});
    EXPECT_EQ(artwork.status(), VQTagLibArtworkRecord::Removed);
    // The file still has its picture, but the record must not fetch it once it is marked as
    // removed.
    EXPECT_TRUE(artwork.imageWithTagProvider(provider).isNull());
    artwork.setImage(picture(30, 20));
    EXPECT_EQ(artwork.imageWithTagProvider(provider).size(), QSize(30, 20));
    // The width of 600 belonged to the picture of the file and must not be told of the new one.
    EXPECT_EQ(artwork.imageAttributes().width, 0);
    artwork.revertChanges();
    EXPECT_FALSE(artwork.isModified());
    // After the way back the record asks the file again, which was not changed in the meantime.
    EXPECT_EQ(artwork.imageWithTagProvider(provider).size(), QSize(600, 400));
}

TEST_F(VQTagFileTest, ReadsTheArtworkOfAnyFile) {
    const auto read = [](const QString& file) {
        // Not empty at first, so that the check below also shows that an old picture is cleared
        // when none is found.
        QByteArray buffer = "old";
        VQTagLibPropertyImageAttributes attributes;
        const bool isFound = VQTagLibReadArtwork(file.toStdString(), buffer, &attributes);
        EXPECT_EQ(isFound, !buffer.isEmpty());
        return attributes.mimeType;
    };
    const QByteArray jpeg = encoded(picture(8, 8), "JPEG");
    EXPECT_EQ(read(folder.write(u"cover.jpg"_s, jpeg)), "image/jpeg");
    // A picture under the name of a song: the content decides, not the ending.
    EXPECT_EQ(read(folder.write(u"cover.mp3"_s, jpeg)), "image/jpeg");
    EXPECT_EQ(read(folder.write(u"notes.txt"_s, "nothing")), "");
    EXPECT_EQ(read(folder.path(u"missing.mp3"_s)), "");
    EXPECT_EQ(read(QString::fromStdString(path)), "");
}

TEST_F(VQTagFileTest, StripsTheTagsOfAnyFile) {
    auto file = open();
    file->setTagValue("Title", VQTagKey_Title);
    ASSERT_TRUE(save(*file));
    file.reset();
    EXPECT_TRUE(VQTagLibRemoveAllTags(path));
    // The song has to equal the untouched original byte for byte, so padding left behind by the
    // tag would fail here too.
    EXPECT_EQ(TempFolder::readFile(QString::fromStdString(path)),
              TempFolder::readFile(TestMedia::path(u"music.mp3"_s)));
    const std::string other = folder.path(u"song.music"_s).toStdString();
    EXPECT_TRUE(VQTagLibRemoveAllTags(TestMedia::copyTo(folder.path(u"song.flac"_s)).toStdString()));
    // The ending now says nothing about the format, so it has to be recognised by its content. The
    // tags are gone already, and the call still has to succeed.
    std::filesystem::rename(folder.path(u"song.flac"_s).toStdString(), other);
    EXPECT_TRUE(VQTagLibRemoveAllTags(other));
    EXPECT_FALSE(VQTagLibRemoveAllTags(folder.path(u"missing.ogg"_s).toStdString()));
    EXPECT_FALSE(VQTagLibRemoveAllTags(folder.write(u"notes.txt"_s, "nothing").toStdString()));
}
