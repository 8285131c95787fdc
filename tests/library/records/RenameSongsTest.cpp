/*
 * Renames many songs at once and compares the outcome with renaming them one after the other, or
 * with what must hold when another program interferes or the job is stopped. A Draw turns a seed
 * into a folder of songs, wished names and foreign files, so the same seed gives the same starting
 * point in two folders. Files are recognised by inode, which a rename keeps, so a replaced or lost
 * file shows even when some file has the right name.
 */
#include "records/RenameSongs.h"

#include <gtest/gtest.h>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <QFileInfo>
#include <atomic>
#include <map>
#include <numeric>
#include <random>
#include <set>
#include <thread>

#include "TaggedFile.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

// Chosen to collide: "Song 2" and "Song 2 2" look as if they had been numbered already, and "a"
// and "A" or "Song 2" and "song 2" differ only in case.
constexpr const char* names[] = {"a",        "b",      "A",   "a 2", "Song", "Song 2", "Song 3",
                                 "Song 2 2", "Song 4", "a 3", "c",   "d",    "song 2"};

// Gives 0 when nothing is at the path. lstat looks at the entry itself and would not follow a
// link.
std::uint64_t fileAt(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0 ? status.st_ino : 0;
}

// Songs and their wishes, drawn from a number, among files that nobody renames.
struct Draw {
    Draw(unsigned seed, const TempFolder& folder) {
        std::mt19937 random(seed);
        const auto below = [&](std::size_t count) { return random() % count; };
        static const Song original = Song::read(TestMedia::path(u"music.mp3"_s).toStdString());
        for (const char* where : {"one", "two"}) {
            for (const char* name : names) {
                // A third of the names stays free, a third goes to files that must not move, and a
                // third to songs.
                const unsigned kind = unsigned(below(3));
                if (kind == 0) continue;
                const QString path = QString::fromLatin1(where) + u'/' + QString::fromLatin1(name) +
                                     (below(8) == 0 ? ".MP3"_L1 : ".mp3"_L1);
                folder.write(path, TempFolder::readFile(TestMedia::path(u"music.mp3"_s)));
                const std::string file = folder.path(path).toStdString();
                if (kind == 1) {
                    others[file] = fileAt(file);
                    continue;
                }
                songs.append(Song::read(file));
                // Two songs may wish for the same name, and a wish may be a name that a foreign
                // file holds.
                songs.last().set("filename", QString::fromLatin1(names[below(std::size(names))]));
                files.push_back(fileAt(file));
            }
        }
        // A song whose drawn wish is no edit gets no index and so is not asked to move.
        for (int i = 0; i < songs.size(); ++i)
            if (songs[i].isEdited()) indexes.push_back(i);
        // The order of the indexes decides who gets a contested name, so it should not simply
        // follow the list. The generator is seeded, so two draws of one seed are shuffled alike.
        std::shuffle(indexes.begin(), indexes.end(), random);
    }

    QStringList paths(const TempFolder& folder) const {
        QStringList all;
        // Without the temporary folder in front, the paths of two draws can be compared.
        for (const Song& song : songs)
            all.append(QString::fromStdString(song.path()).mid(folder.path().size()));
        return all;
    }
    void expectAllFilesThere() const {
        for (qsizetype i = 0; i < songs.size(); ++i)
            EXPECT_EQ(fileAt(songs[i].path()), files[std::size_t(i)]);
        for (const auto& [path, file] : others) EXPECT_EQ(fileAt(path), file) << path;
    }

    QList<Song> songs;
    std::vector<int> indexes;
    // Inodes in the order of songs, taken before any renaming.
    std::vector<std::uint64_t> files;
    std::map<std::string, std::uint64_t> others;
};

} // namespace

TEST(RenameSongs, SideBySideTheyGetTheSameNamesAsOneAfterTheOther) {
    // The seeds differ from run to run; the trace names the one that failed, so it can be put here
    // to repeat the case. Comparing with != also works when the unsigned number wraps around.
    const unsigned first = std::random_device()();
    VQProcessInterfaceStd job;
    for (unsigned seed = first; seed != first + 60; ++seed) {
        SCOPED_TRACE("drawn from " + std::to_string(seed));
        const TempFolder here, there;
        Draw together(seed, here), alone(seed, there);
        const std::vector<int> failed = renameSongs(job, together.songs, together.indexes),
                               expected = renameOneByOne(job, alone.songs.data(), alone.indexes);
        ASSERT_EQ(together.paths(here), alone.paths(there));
        EXPECT_EQ(failed, expected);
        together.expectAllFilesThere();
        if (testing::Test::HasFailure()) return;
    }
}

TEST(RenameSongs, NothingIsReplacedWhenAnotherProgramTakesNamesMeanwhile) {
    const unsigned first = std::random_device()();
    VQProcessInterfaceStd job;
    for (unsigned seed = first; seed != first + 20; ++seed) {
        SCOPED_TRACE("drawn from " + std::to_string(seed));
        const TempFolder folder;
        Draw draw(seed, folder);
        std::atomic<bool> isOver = false;
        std::thread program([&] {
            while (!isOver)
                for (const char* name : names) {
                    const std::string path = folder.path(u"one/"_s).toStdString() + name + ".mp3";
                    // O_EXCL creates the file only if the name is free at that moment, so this
                    // thread never takes over a song. Its inode goes into others, where a later
                    // replacement would show.
                    const int file = open(path.c_str(), O_CREAT | O_EXCL | O_WRONLY, 0666);
                    if (file < 0) continue;
                    struct stat status;
                    fstat(file, &status);
                    draw.others[path] = status.st_ino;
                    close(file);
                }
        });
        renameSongs(job, draw.songs, draw.indexes);
        isOver = true;
        // The thread writes to draw.others, so it must have ended before the map is read below.
        program.join();
        draw.expectAllFilesThere();
        if (testing::Test::HasFailure()) return;
    }
}

TEST(RenameSongs, StopLeavesTheRestAsItIs) {
    struct : VQProcessInterfaceStd {
        // Stops somewhere in the middle of 300 songs. The counter is atomic because several
        // threads may ask.
        bool isStopRequested() override { return ++asked > 400; }
        std::atomic<int> asked = 0;
    } job;
    const TempFolder folder;
    QList<Song> songs;
    for (int i = 0; i < 300; ++i) {
        songs.append(Song::read(TaggedFile::make(folder.path(u"%1.mp3"_s.arg(i)), {})));
        songs.last().set("filename", u"new %1"_s.arg(i));
    }
    std::vector<int> indexes(300);
    std::iota(indexes.begin(), indexes.end(), 0);
    // Songs that were not reached are no failures; they merely keep their edit, which is counted
    // below.
    EXPECT_EQ(renameSongs(job, songs, indexes), std::vector<int>());
    int edited = 0;
    for (const Song& song : songs) {
        EXPECT_NE(fileAt(song.path()), 0);
        edited += song.edited() == Fields{"filename"};
    }
    EXPECT_GT(edited, 0);
    EXPECT_LT(edited, 300);
}

// Nobody is left with the number that made room for another song.
TEST(RenameSongs, StopFinishesAnExchangeOrLeavesIt) {
    // A closed circle: no song can move before another makes room, so one needs a name for the
    // meantime.
    const QStringList before = {u"a"_s, u"b"_s, u"c"_s}, wanted = {u"b"_s, u"c"_s, u"a"_s};
    std::set<QStringList> seen;
    for (int steps = 0; steps < 8; ++steps) {
        struct : VQProcessInterfaceStd {
            // With left at 0 the first question already stops the job, with 7 it is the eighth.
            bool isStopRequested() override { return --left < 0; }
            std::atomic<int> left = 0;
        } job;
        job.left = steps;
        const TempFolder folder;
        QList<Song> songs;
        for (qsizetype i = 0; i < before.size(); ++i) {
            songs.append(Song::read(TaggedFile::make(folder.path(before[i] + ".mp3"_L1))));
            songs.last().set("filename", wanted[i]);
        }
        renameOneByOne(job, songs.data(), {0, 1, 2});
        QStringList after;
        for (const Song& song : songs)
            after.append(QFileInfo(QString::fromStdString(song.path())).baseName());
        seen.insert(after);
    }
    // Both outcomes must occur among the eight runs, and no third one, such as a song left
    // halfway.
    EXPECT_EQ(seen, (std::set{before, wanted}));
}
