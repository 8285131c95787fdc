/*
 * Lets ffmpeg decode songs before and after tags are saved and removed, and compares checksums of
 * the sound. The saves go through the formats one after the other on the same file, so that each
 * has to cope with what the one before left.
 */
#include <gtest/gtest.h>

#include <QProcess>

#include "support/TempFolder.h"
#include "support/TestMedia.h"
#include "tags/TagFormats.h"
#include "tags/VQTagFile.h"
#include "tags/WholeFile.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

QByteArray decodedSound(const QString& path) {
    QProcess ffmpeg;
    // A cover counts as a video stream for ffmpeg, so the audio streams alone are picked and a new
    // cover does not change the sum.
    ffmpeg.start(u"ffmpeg"_s,
                 {u"-v"_s, u"error"_s, u"-i"_s, path, u"-map"_s, u"0:a"_s, u"-f"_s, u"md5"_s, u"-"_s});
    ffmpeg.waitForFinished();
    return ffmpeg.readAllStandardOutput();
}

} // namespace

// Another program hears the same after every kind of change.
TEST(Sound, StaysTheSameInEveryFormat) {
    TempFolder folder;
    QImage picture(300, 300, QImage::Format_RGB32);
    picture.fill(Qt::blue);
    for (const char* name : {"music.mp3", "music.m4a", "music.flac", "music.aiff", "music.wav"}) {
        const QString file = folder.path(QString::fromLatin1(name));
        ASSERT_TRUE(QFile::copy(TestMedia::path(QString::fromLatin1(name)), file));
        const QByteArray sound = decodedSound(file);
        // If ffmpeg did not run, empty answers would equal each other below.
        ASSERT_TRUE(sound.startsWith("MD5="));

        const std::string path = file.toStdString();
        auto song = VQTagFile::createWithPath(path, VQTagFile::ForWriting);
        song->setimg(picture);
        for (const std::string& format : song->tagFormatList()) {
            // The lyrics grow by 10,000 letters in each round, so no save can do with the text of
            // the last one.
            song->setTagValue(song->getTagValue(VQTagKey_Lyrics) + std::string(10'000, 'l'), VQTagKey_Lyrics);
            ASSERT_TRUE(song->save(VQTagFormatFlagsFromText(format)));
        }
        song.reset();
        EXPECT_EQ(decodedSound(file), sound) << name;
        ASSERT_TRUE(VQTagLibRemoveAllTags(path));
        EXPECT_EQ(decodedSound(file), sound) << name;
    }
}
