/*
 * Edits songs of several formats on real drives and checks that tags, cover, sound and file names
 * come out right, also while another process has the songs open. Each test runs once per drive in
 * a temporary folder there. Edits go through save(), which carries the saved songs over to the
 * next edit, and results are read only after mountAgain().
 */
#include <gtest/gtest.h>

#include <QElapsedTimer>
#include <QProcess>
#include <cstdlib>
#include <functional>
#include <list>

#include "audio/DecoderFactory.h"
#include "audio/Sounds.h"
#include "files/SaveJournal.h"
#include "records/SongJobs.h"
#include "support/TempFolder.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Those that tools/on-drives has mounted. Without them the disk of the temporary folders is one.
const QStringList mounted = qEnvironmentVariable("TEST_DRIVES").split(u' ', Qt::SkipEmptyParts);

// Another program that has a song open as long as the object exists.
class Player {
  public:
    // The process does nothing but hold the song open as its standard input. Waiting for its start
    // makes sure that this is so before anyone saves.
    explicit Player(const QString& song) {
        m_process.setStandardInputFile(song);
        m_process.start(u"sleep"_s, {u"infinity"_s});
        EXPECT_TRUE(m_process.waitForStarted());
    }
    ~Player() {
        m_process.kill();
        // Only when the process has ended is the song surely closed, and a drive with open files
        // could not be unmounted.
        m_process.waitForFinished();
    }

  private:
    QProcess m_process;
};

Samples soundOf(const QString& song) {
    const Samples sound = readAll(VQAudioDecoderOpen(song.toStdString()));
    // Two sounds that could not be read would both be empty and pass for equal, so a minimum is
    // asked for.
    EXPECT_GT(sound.size(), 40'000u); // a second
    return sound;
}

class Drives : public testing::TestWithParam<QString> {
  protected:
    void SetUp() override {
        for (const QString& name : names) songs.append(read(TestMedia::copyTo(folder.path(name))));
    }

    static Song read(const QString& path) { return Song::read(path.toStdString()); }

    void save(const std::function<void(Song&)>& edit) {
        QElapsedTimer time;
        time.start();
        for (Song& song : songs) edit(song);
        VQProcessInterfaceStd job;
        SavedSongs saved = saveSongs(job, songs);
        bringToDisk(saved, songs);
        // The next edit has to begin with the songs as saved, since their paths may have changed.
        songs = saved.songs;
        EXPECT_EQ(saved.failures, QStringList());
        EXPECT_EQ(saved.saved, songs.size());
        EXPECT_LT(time.elapsed(), 20'000); // nobody waits for a lease that the system has to take away
    }

    // What the system remembers of the drive is gone then.
    void mountAgain() const {
        // Has to come first, so that no work on the songs is pending when the drive goes. Without
        // mounted drives this is all that happens.
        SaveJournal::shared().bringSongsToDisk();
        if (mounted.isEmpty()) return;
        const std::string drive = GetParam().toStdString();
        EXPECT_EQ(std::system(("umount " + drive + " && mount " + drive).c_str()), 0);
    }

    // Hidden files are included, so a temporary file left behind by saving fails the comparison
    // with the names.
    QStringList files() const {
        return QDir(folder.path())
            .entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot, QDir::Name);
    }

    void expectToTakeEdits(bool arePlayed) {
        const QString comment(100'000, u'x'); // the sound has to make room
        const Picture cover = Picture::read(TempFolder::readFile(TestMedia::path(u"picture.jpg"_s)));
        // The order matters: the short title comes last and is the one expected at the end, while
        // comment and cover must survive the later edits.
        const std::pair<const char*, std::function<void(Song&)>> edits[] = {
            {"title", [](Song& song) { song.set("title", u"A new title"_s); }},
            {"comment", [&](Song& song) { song.set("comment", comment); }},
            {"cover", [&](Song& song) { song.setPicture(cover); }},
            {"short title", [](Song& song) { song.set("title", u"A"_s); }},
        };
        for (const auto& [what, edit] : edits) {
            SCOPED_TRACE(what);
            // A list, because a Player can be neither copied nor moved. The players live until the
            // end of the round, and thus through the whole save.
            std::list<Player> players;
            for (const QString& name : files())
                if (arePlayed) players.emplace_back(folder.path(name));
            save(edit);
        }

        mountAgain();
        EXPECT_EQ(files(), names);
        for (const QString& name : files()) {
            SCOPED_TRACE(name.toStdString());
            const Song song = read(folder.path(name));
            EXPECT_EQ(song.text("title"), u"A"_s);
            // Compared this way, a failure doesn't print 100,000 letters.
            EXPECT_TRUE(song.text("comment") == comment);
            EXPECT_EQ(song.picture().file(), cover.file());
            // The sound must equal that of the untouched original: for "one.mp3" this is
            // music.mp3.
            EXPECT_TRUE(soundOf(folder.path(name)) ==
                        soundOf(TestMedia::path(u"music."_s + name.section(u'.', 1))));
        }
    }

    // In alphabetical order, as files() answers them.
    const QStringList names = {u"one.mp3"_s,  u"song.aiff"_s, u"song.flac"_s,
                               u"song.m4a"_s, u"song.wav"_s,  u"two.mp3"_s};
    const TempFolder folder{GetParam()};
    QList<Song> songs;
};

} // namespace

INSTANTIATE_TEST_SUITE_P(, Drives,
                         testing::ValuesIn(mounted.isEmpty() ? QStringList(QDir::tempPath()) : mounted),
                         [](const auto& drive) {
                             // The test is named after the last part of the path of the drive.
                             return mounted.isEmpty() ? "disk" : drive.param.section(u'/', -1).toStdString();
                         });

TEST_P(Drives, SongsTakeEdits) {
    expectToTakeEdits(false);
}

TEST_P(Drives, SongsTakeEditsWhileTheyArePlayed) {
    expectToTakeEdits(true);
}

TEST_P(Drives, SongsTakeOtherLetterCaseAndExchangeTheirNames) {
    // The title keeps the first name of each file, so that it can be told apart after the
    // renaming.
    save([](Song& song) { song.set("title", song.text("filename")); });
    save([](Song& song) { song.set("filename", song.text("filename").toUpper()); });
    mountAgain();
    EXPECT_EQ(files(), QStringList({u"ONE.mp3"_s, u"SONG.aiff"_s, u"SONG.flac"_s, u"SONG.m4a"_s,
                                    u"SONG.wav"_s, u"TWO.mp3"_s}));

    // Both songs are in the same save and each wants a name that the other still has, so neither
    // can simply be renamed first.
    save([](Song& song) {
        if (song.text("title") == u"one"_s) song.set("filename", u"TWO"_s);
        if (song.text("title") == u"two"_s) song.set("filename", u"ONE"_s);
    });
    mountAgain();
    // Had one song overwritten the other, a file would be missing here.
    EXPECT_EQ(files().size(), names.size());
    EXPECT_EQ(read(folder.path(u"TWO.mp3"_s)).text("title"), u"one"_s);
    EXPECT_EQ(read(folder.path(u"ONE.mp3"_s)).text("title"), u"two"_s);
}
