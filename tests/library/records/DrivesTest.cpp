#include <gtest/gtest.h>

#include <QDirIterator>
#include <QProcess>
#include <cstdlib>
#include <list>

#include "audio/DecoderFactory.h"
#include "records/SongJobs.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Where drives are mounted, as tools/on-drives tells them. Else the ordinary disk has to stand for them.
QStringList drives() {
    const QStringList named = qEnvironmentVariable("TEST_DRIVES").split(u' ', Qt::SkipEmptyParts);
    return named.isEmpty() ? QStringList(QDir::tempPath()) : named;
}

std::vector<std::int32_t> soundOf(const QString& path) {
    const VQAudioDecoderRef decoder = VQAudioDecoderOpen(path.toStdString());
    std::vector<std::int32_t> samples(std::size_t(decoder->length() * decoder->channels));
    decoder->read(samples.data(), std::int32_t(decoder->length()));
    return samples;
}

// Another program that has a song open for as long as the object exists.
class Player {
  public:
    explicit Player(const QString& path) {
        m_process.setStandardInputFile(path);
        m_process.start(u"sleep"_s, {u"infinity"_s});
        if (!m_process.waitForStarted()) qFatal("No player has started");
    }
    ~Player() {
        m_process.kill();
        m_process.waitForFinished();
    }

  private:
    QProcess m_process;
};

class OnDrive : public testing::TestWithParam<QString> {
  protected:
    const QStringList names = {u"one.mp3"_s,  u"song.aiff"_s, u"song.flac"_s,
                               u"song.m4a"_s, u"song.wav"_s,  u"two.mp3"_s};

    void SetUp() override {
        for (const QString& name : names)
            songs.append(Song::read(TestMedia::copyTo(folder.path(name)).toStdString()));
    }

    // As the window does, up to its end.
    void save(const char* what) {
        VQProcessInterfaceStd job;
        SavedSongs saved = saveSongs(job, songs);
        bringToDisk(saved, songs);
        EXPECT_EQ(saved.saved, songs.size()) << what;
        EXPECT_EQ(saved.failures, QStringList()) << what;
        songs = saved.songs;
    }

    // What the system remembers of the drive is gone then.
    void mountAgain() const {
        if (!qEnvironmentVariableIsSet("TEST_DRIVES")) return;
        const std::string drive = GetParam().toStdString();
        EXPECT_EQ(std::system(("umount " + drive + " && mount " + drive).c_str()), 0);
    }

    QStringList files() const {
        return QDir(folder.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot, QDir::Name);
    }

    void edit(const char* what, const std::function<void(Song&)>& change) {
        std::list<Player> players;
        for (const QString& name : names)
            if (isPlayed) players.emplace_back(folder.path(name));
        for (Song& song : songs) change(song);
        save(what);
    }

    void takeEdits() {
        const QString comment(100'000, u'x'); // moves the sound
        const Picture cover = Picture::read(TempFolder::readFile(TestMedia::path(u"picture.jpg"_s)));
        edit("title", [](Song& song) { song.set("title", u"A new title"_s); });
        edit("comment", [&](Song& song) { song.set("comment", comment); });
        edit("cover", [&](Song& song) { song.setPicture(cover); });
        edit("short title", [](Song& song) { song.set("title", u"A"_s); });

        mountAgain();
        EXPECT_EQ(files(), names);
        for (const QString& name : names) {
            SCOPED_TRACE(name.toStdString());
            const Song song = Song::read(folder.path(name).toStdString());
            EXPECT_EQ(song.text("title"), u"A"_s);
            EXPECT_TRUE(song.text("comment") == comment);
            EXPECT_EQ(song.picture().size(), cover.size());
            const QString original = TestMedia::path(u"music."_s + name.section(u'.', 1));
            EXPECT_TRUE(soundOf(folder.path(name)) == soundOf(original));
        }
    }

    const TempFolder folder{GetParam()};
    bool isPlayed = false;
    QList<Song> songs;
};

} // namespace

INSTANTIATE_TEST_SUITE_P(Drives, OnDrive, testing::ValuesIn(drives()), [](const auto& drive) {
    return qEnvironmentVariableIsSet("TEST_DRIVES") ? drive.param.section(u'/', -1).toStdString() : "disk";
});

TEST_P(OnDrive, SongsTakeEdits) {
    takeEdits();
}

TEST_P(OnDrive, SongsTakeEditsWhileTheyArePlayed) {
    isPlayed = true;
    takeEdits();
}

TEST_P(OnDrive, SongsTakeNames) {
    for (Song& song : songs) song.set("title", song.text("filename"));
    save("titles");

    for (Song& song : songs) song.set("filename", song.text("filename").toUpper());
    save("letter case");
    mountAgain();
    EXPECT_EQ(files(), QStringList({u"ONE.mp3"_s, u"SONG.aiff"_s, u"SONG.flac"_s, u"SONG.m4a"_s, u"SONG.wav"_s,
                                    u"TWO.mp3"_s}));

    songs[0].set("filename", u"TWO"_s);
    songs.last().set("filename", u"ONE"_s);
    save("exchanged");
    mountAgain();
    EXPECT_EQ(Song::read(folder.path(u"TWO.mp3"_s).toStdString()).text("title"), u"one"_s);
    EXPECT_EQ(Song::read(folder.path(u"ONE.mp3"_s).toStdString()).text("title"), u"two"_s);
    EXPECT_EQ(files().size(), names.size());
}
