/*
 * Tests that a song whose save was cut off gets its old content back at the next start. A forked
 * child saves through a SaveJournal and is killed, which leaves its log; the test then writes into
 * the song what a cut-off save might have left, and a new journal reads the log and decides.
 * Blocks of one letter make the states easy to tell apart. The program's own syncfs and statx,
 * steered by global variables, imitate broken disks and file systems that tell less or something
 * else about a file.
 */
#include "files/SaveJournal.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <filesystem>
#include <thread>

#include "support/SizeLimit.h"
#include "support/TempFolder.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

constexpr int blockSize = FileChange::blockSize;
// These steer syncfs and statx below. A forked child inherits their values, and a test that
// changes one has to set it back for the tests after it.
bool areBirthsKnown = true, isDiskBroken = false;
int hoursAhead = 0; // of the births

QByteArray block(char letter) {
    return QByteArray(blockSize, letter);
}

// A song of four blocks "aabb" that a save changes to "xayb" and makes longer: "xaybz".
class SaveJournalTest : public testing::Test {
  protected:
    const QByteArray old = block('a') + block('a') + block('b') + block('b'),
                     saved = block('x') + block('a') + block('y') + block('b') + block('z');
    TempFolder folder;
    const QString song = folder.write(u"music/song"_s, old);
    const std::string logs = folder.makeFolder(u"logs"_s).toStdString();

    static void save(SaveJournal& journal, const QString& song, const QByteArray& version) {
        // The path is resolved first, so the journal gets a place without links in it.
        const FilePlace place(std::filesystem::canonical(song.toStdString()));
        const VQFileHandle file = place.open(O_RDWR);
        const auto read = [&](std::int64_t start, char* target, std::int64_t length) {
            std::copy_n(version.begin() + start, length, target);
        };
        // The whole song is given as one changed range, even where blocks stay the same. If the
        // save fails, the process ends with 1, which saveAndKill() recognizes because its child
        // must die by a signal.
        if (journal.write(place, file, FileStamp(file), {version.size(), {{0, version.size()}}, read}) !=
            SaveJournal::Result::Written)
            _exit(1);
    }
    // The program is killed right after the last save.
    void saveAndKill(const QStringList& songs, const std::vector<QByteArray>& versions) const {
        const pid_t child = fork();
        if (child == 0) {
            auto* journal = new SaveJournal(logs);
            for (const QByteArray& version : versions)
                for (const QString& path : songs) save(*journal, path, version);
            kill(getpid(), SIGKILL);
        }
        int status = 0;
        waitpid(child, &status, 0);
        ASSERT_TRUE(WIFSIGNALED(status));
        ASSERT_EQ(folder.read(u"music/song"_s), versions.back());
        // The log must have outlived the child, or the tests would have nothing to take back.
        ASSERT_FALSE(std::filesystem::is_empty(logs));
    }
    void saveAndKill() const { saveAndKill({song}, {saved}); }
    void startAnew() const { SaveJournal(logs).finishInterrupted(); }
};

} // namespace

// The program calls these instead of those of the system.
extern "C" {

int syncfs(int file) noexcept {
    return isDiskBroken ? -1 : int(syscall(SYS_syncfs, file));
}

int statx(int folder, const char* name, int flags, unsigned mask, struct statx* status) noexcept {
    const int result = int(syscall(SYS_statx, folder, name, flags, mask, status));
    // Clearing the bit tells the caller that the time of birth is unknown, as on file systems that
    // do not record it.
    if (result == 0 && !areBirthsKnown) status->stx_mask &= ~STATX_BTIME;
    status->stx_btime.tv_sec += hoursAhead * 3600;
    return result;
}
}

TEST_F(SaveJournalTest, TakesBackOnlyWhatNobodyElseHasChanged) {
    // A mixture of old and new blocks is a cut-off save and goes back to "aabb". A song that is
    // wholly old or wholly new stays, and so does one with a block that is neither, since somebody
    // else wrote it. In "aaybz" just the first block is still old, which is enough to take the
    // rest back.
    const struct {
        const char* what;
        QByteArray found, expected;
    } cases[] = {
        {"cut off between two blocks", block('a') + saved.mid(blockSize), old},
        {"cut off before it grew", saved.first(old.size()), old},
        {"whole", saved, saved},
        {"not begun", old, old},
        {"changed by others", block('o') + saved.mid(blockSize), block('o') + saved.mid(blockSize)},
        {"another file", "another", "another"},
    };
    for (const auto& [what, found, expected] : cases) {
        folder.write(u"music/song"_s, old);
        saveAndKill();
        folder.write(u"music/song"_s, found);
        startAnew();
        EXPECT_EQ(folder.read(u"music/song"_s), expected) << what;
        // The log goes in the cases without a change as well, because the matter is settled.
        EXPECT_TRUE(std::filesystem::is_empty(logs)) << what;
    }
}

// On some disks there may be less of a file than its length says. What stands at such an end is never asked.
TEST_F(SaveJournalTest, TheEndCountsOnlyWhenAllInFrontOfItIsNew) {
    // The shorter version is "xay", and "?" stands for an end whose content was lost. "xay?" has
    // the new blocks in front, so the save is completed by cutting off the end. "aayb" still
    // begins with an old block and goes back to "aabb".
    const QByteArray shorter = saved.first(3 * blockSize), lost = block('?');
    const struct {
        const char* what;
        QByteArray version, found, expected;
    } cases[] = {
        {"longer, and nothing else was written", saved, old + lost, old},
        {"longer, and some was written", saved, saved.first(blockSize) + old.mid(blockSize) + lost, old},
        {"only its end was to be cut off", shorter, shorter + lost, shorter},
        {"not to be cut off yet", shorter,
         old.first(blockSize) + saved.mid(blockSize, 2 * blockSize) + old.mid(3 * blockSize), old},
    };
    for (const auto& [what, version, found, expected] : cases) {
        folder.write(u"music/song"_s, old);
        saveAndKill({song}, {version});
        folder.write(u"music/song"_s, found);
        startAnew();
        EXPECT_EQ(folder.read(u"music/song"_s), expected) << what;
        EXPECT_TRUE(std::filesystem::is_empty(logs)) << what;
    }
}

// A song was on the disk before it was saved again.
TEST_F(SaveJournalTest, OnlyTheLastSaveOfASongCounts) {
    // This is "aaybz", a whole second save that looks just like the first one cut off. If the
    // first entry still counted, the song would wrongly go back to "aabb".
    const QByteArray partlyBack = old.first(blockSize) + saved.mid(blockSize);
    saveAndKill({song}, {saved, partlyBack});
    startAnew();
    EXPECT_EQ(folder.read(u"music/song"_s), partlyBack);
}

// Then the log has nothing of what was before.
TEST_F(SaveJournalTest, BringsManySongsThatAreSavedAgainToTheDiskTogether) {
    QStringList songs = {song};
    for (int number = 0; number < 30; ++number)
        songs.append(folder.write(u"music/song %1"_s.arg(number), old));
    saveAndKill(songs, {saved, old, saved});
    const VQFileHandle log(std::filesystem::directory_iterator(logs)->path().string());
    // There were three saves of 31 songs, 93 in all, but the log holds one entry for each song.
    EXPECT_EQ(SaveLogContent(log, log.Size()).entries().size(), std::size_t(songs.size()));
}

TEST_F(SaveJournalTest, TheLogCanBeReadWhileOthersAddToIt) {
    const auto log = SaveLog::create(folder.path().toStdString());
    std::atomic<bool> isDone = false;
    std::thread others([&] {
        // What is added consists of "x" alone, so a "?" behind the head would be something that
        // nobody added.
        for (int count = 0; count < 200; ++count) log->add(std::string(100'000, 'x'));
        isDone = true;
    });
    while (!isDone) EXPECT_EQ(log->content().bytes().find('?', logHead.size()), std::string_view::npos);
    others.join();
}

TEST_F(SaveJournalTest, WaitsForADiskThatIsAway) {
    const QString away = folder.path(u"away"_s), music = folder.path(u"music"_s);
    saveAndKill();
    folder.write(u"music/song"_s, saved.first(old.size()));
    ASSERT_TRUE(QDir().rename(music, away));
    SaveJournal journal(logs);
    // The song cannot be found now, so its log must be kept. The same journal takes the song back
    // once the folder has returned.
    journal.finishInterrupted();
    ASSERT_TRUE(QDir().rename(away, music));
    journal.finishInterrupted(song.toStdString());
    EXPECT_EQ(folder.read(u"music/song"_s), old);
    EXPECT_TRUE(std::filesystem::is_empty(logs));
}

TEST_F(SaveJournalTest, TakesBackWhatAPulledDiskHasTakenInPart) {
    auto* const journal = new SaveJournal(logs); // a thread goes on with it
    save(*journal, song, saved);
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    // The song is whole, so there is nothing to take back, but the log must still know the old
    // content for the end of this test.
    EXPECT_TRUE(journal->finishInterrupted(song.toStdString()));
    isDiskBroken = true;
    // As syncfs fails, the song must not count as being on the disk. Dropping its entry now would
    // make the last step impossible.
    journal->bringSongsToDisk();
    isDiskBroken = false;
    folder.write(u"music/song"_s, saved.first(old.size()));
    EXPECT_TRUE(journal->finishInterrupted(song.toStdString()));
    EXPECT_EQ(folder.read(u"music/song"_s), old);
}

TEST_F(SaveJournalTest, FindsASongByItsPathWhereNothingElseStays) {
    // This is set before the fork, so the log is written without a time of birth too.
    areBirthsKnown = false;
    saveAndKill();
    ASSERT_TRUE(QDir().rename(folder.path(u"music"_s), folder.path(u"away"_s)));
    SaveJournal journal(logs);
    journal.finishInterrupted();
    // The original now lies in the folder "away" and this is a different file. It has the path in
    // common with the logged one, and that has to be enough.
    folder.write(u"music/song"_s, saved.first(old.size()));
    journal.finishInterrupted(song.toStdString());
    areBirthsKnown = true;
    EXPECT_EQ(folder.read(u"music/song"_s), old);
}

TEST_F(SaveJournalTest, FindsASongOnADiskThatIsReadInAnotherTimeZone) {
    saveAndKill();
    folder.write(u"music/song"_s, saved.first(old.size()));
    // Births now appear 7200 seconds earlier than the log says, and the song must still be
    // recognized.
    hoursAhead = -2;
    startAnew();
    hoursAhead = 0;
    EXPECT_EQ(folder.read(u"music/song"_s), old);
}

TEST_F(SaveJournalTest, TellsThatASongIsStillCutOff) {
    saveAndKill();
    folder.write(u"music/song"_s, saved.first(old.size()));
    SaveJournal journal(logs);
    {
        const SizeLimit diskTakesNothing(1);
        // The old content cannot be written while the limit lasts. The log must survive this
        // failure, since the second call works from it.
        EXPECT_FALSE(journal.finishInterrupted(song.toStdString()));
    }
    EXPECT_TRUE(journal.finishInterrupted(song.toStdString()));
    EXPECT_EQ(folder.read(u"music/song"_s), old);
}

TEST_F(SaveJournalTest, FollowsNoLinkAndBelievesNoDamagedLog) {
    saveAndKill();
    const QByteArray cutOff = saved.first(old.size());
    folder.write(u"private"_s, cutOff);
    // The private file holds exactly what a cut-off save would leave, so following the link would
    // change it.
    ASSERT_TRUE(QFile::remove(song) && QFile::link(folder.path(u"private"_s), song));
    startAnew();
    EXPECT_EQ(folder.read(u"private"_s), cutOff);

    ASSERT_TRUE(QFile::remove(song));
    folder.write(u"music/song"_s, cutOff);
    // The start that met the link must have kept the log, which is read here.
    const std::string log = std::filesystem::directory_iterator(logs)->path();
    const QByteArray whole = TempFolder::readFile(QString::fromStdString(log));
    const auto name = QString::fromStdString("logs/" + std::filesystem::path(log).filename().string());
    for (const qsizetype damaged : {36, 40, 60, 1000}) {
        QByteArray bytes = whole;
        // The exclusive or changes the byte whatever its value was. The damage is done to a fresh
        // copy of the whole log in each round, so one place is tested at a time, and a log that
        // was believed would turn the song into "aabb".
        bytes[damaged] = char(bytes[damaged] ^ 0x5A);
        if (damaged == 36) bytes.truncate(50);
        folder.write(name, bytes);
        startAnew();
        EXPECT_EQ(folder.read(u"music/song"_s), cutOff) << damaged;
    }
}

TEST_F(SaveJournalTest, NobodyElseReadsTheLog) {
    saveAndKill();
    struct stat status = {};
    ASSERT_EQ(stat(std::filesystem::directory_iterator(logs)->path().c_str(), &status), 0);
    // The log contains old content of the songs, so it is open to its owner alone.
    EXPECT_EQ(status.st_mode & 0777, 0600u);
}
