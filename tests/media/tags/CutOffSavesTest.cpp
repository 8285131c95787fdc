/*
 * Saves songs in a forked process that ends after a chosen number of disk steps, with or without a
 * loss of power, while another program may rename, rewrite or delete the same files, and then
 * checks that no song is torn or lost. The content of a song follows from its SongState, so a file
 * can be checked on its own. What was expected when the process ended stands in Memory, which
 * parent and child share. A round has a fixed order: makeSongs, the saves, startAnew, which
 * finishes what was interrupted, and expectWholeSongs.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <map>
#include <optional>
#include <random>

#include "RecordedDisk.h"
#include "files/SaveJournal.h"
#include "files/SystemFolders.h"
#include "support/TempFolder.h"
#include "tags/TagFileStream.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

using Chance = std::mt19937;

// Equal seeds give equal bytes, on which SongState::of relies. The arithmetic wraps at 32 bits,
// and the top byte is taken, as the low bits of such a generator soon repeat.
std::string noise(std::uint32_t seed, std::size_t length) {
    std::string bytes(length, '\0');
    for (char& byte : bytes) byte = char((seed = seed * 1'664'525 + 1'013'904'223) >> 24);
    return bytes;
}

// What a song holds: its title is ours, its cover is that of another program. Each byte follows from this.
struct SongState {
    // These four numbers are the first 16 bytes of the file. frontLength is derived: bytes() sets
    // it, and it tells saveTitle where the sound starts.
    std::int32_t song = 0, title = 0, cover = 0, frontLength = 0;

    bool operator==(const SongState&) const = default;
    std::string sound() const { return noise(song, 3000 + song * 1000 % 9000); }
    std::string bytes();
    static std::optional<SongState> of(const std::string& bytes);
};

// Tags in front that have some room to grow, the sound, and tags behind it that have none. Of some songs a
// new title changes one block alone.
std::string SongState::bytes() {
    const bool isLarge = song % 4 == 0 && cover % 2 == 1;
    // When song % 3 is 1, the title has no say in any length or in the tags at the end. It then
    // alters the 16 bytes of state and at most 419 behind them, which is the one block.
    const int longTitle = song % 3 == 1 ? 0 : title;
    std::string front = noise(title, (longTitle * 37 + song) % 400 + 20);
    front += noise(song * 1000 + cover, isLarge ? 300'000 + cover * 1000 : (cover * 531 + song * 97) % 5000);
    // Song 1 with cover 2 fills 21 + 1159 = 1180 bytes of its 1700, the rest being zeros. With
    // cover 4 it needs 21 + 2221 = 2242 and gets 300 more.
    const std::size_t room = 1000 + song * 700 % 6000;
    front.resize(front.size() < room ? room : front.size() + 300);
    frontLength = std::int32_t(front.size());
    std::string bytes(reinterpret_cast<const char*>(this), sizeof *this);
    return bytes + front + sound() + noise(longTitle * 1000 + cover, (longTitle * 131 + cover * 29) % 900);
}

std::optional<SongState> SongState::of(const std::string& bytes) {
    SongState state;
    if (bytes.size() < sizeof state) return std::nullopt;
    std::memcpy(&state, bytes.data(), sizeof state);
    // bytes() writes to its object, hence the copy. A wrong frontLength in the file is found as
    // well, since the copy gets the right one before the bytes are compared.
    SongState same = state;
    return bytes == same.bytes() ? std::optional(state) : std::nullopt;
}

constexpr int songCount = 3;

// What the world knows when the process has been killed.
struct Memory {
    SongState now[songCount], next[songCount]; // while it is saved, it can be either
    bool isBeingSaved[songCount], isGone[songCount];
    int covers[songCount];
    std::uint64_t halfWritten[songCount]; // the number of a file that somebody else has not finished
    std::int64_t steps;
    bool hasLostPower;
    bool isMissed;      // a title was not there when its save had ended
    bool isOverwritten; // by somebody who had read the song before
};

std::string readAll(int file) {
    // The file may shrink between the two calls, or the read may fail; then fewer bytes or none
    // come back.
    std::string bytes(std::size_t(FileStamp(file, "").size), '\0');
    bytes.resize(std::size_t(std::max<ssize_t>(0, pread(file, bytes.data(), bytes.size(), 0))));
    return bytes;
}

// Another program, which knows nothing of us. It puts covers into songs, and moves them about.
class OtherProgram {
  public:
    OtherProgram(std::map<int, std::string>& paths, Memory& memory, Chance& chance)
        : m_paths(paths), m_memory(memory), m_chance(chance) {}

    // Each call first goes on with what was begun before: a file that is open, one that is waited
    // for, or a replacement ready for its name. Only then is a new song picked, since m_song must
    // stay the same until the work on it is done.
    void act() {
        if (m_opened >= 0) return putCoverInPlace();
        if (m_wanted >= 0) return;
        if (!m_prepared.empty()) return replaceByPrepared();
        m_song = int(m_chance() % songCount);
        if (m_memory.isGone[m_song]) return;
        // A reference, so that a rename also changes the path for saveTitle, which got the same
        // string.
        std::string& path = m_paths[m_song];
        const std::string other = path + '-' + std::to_string(m_chance() % 1000); // no name of ours
        switch (m_chance() % 10) {
            case 0:
                if (rename(path.c_str(), other.c_str()) == 0) path = other;
                break;
            case 1:
                link(path.c_str(), other.c_str());
                break;
            case 2:
                prepareReplacement(path, other);
                break;
            case 3:
                if (m_chance() % 4 == 0) remove(path);
                break;
            default:
                m_wanted = open(path.c_str(), O_PATH | O_CLOEXEC);
                openWanted();
        }
    }

    // While somebody has the file for himself, one waits for the file, whatever has its name later.
    void openWanted() {
        if (m_wanted < 0) return;
        // The descriptor with O_PATH stands for the file itself, and /proc opens it whatever it is
        // called by now. O_NONBLOCK makes the attempt fail instead of waiting: this runs in the
        // process that saves, which would stop along with it.
        m_opened = open(("/proc/self/fd/" + std::to_string(m_wanted)).c_str(), O_RDWR | O_NONBLOCK);
        if (m_opened < 0) return;
        close(std::exchange(m_wanted, -1));
        if (m_chance() % 2) putCoverInPlace();
    }

  private:
    // He may pause in the middle of his work.
    void putCoverInPlace() {
        if (m_bytes.empty()) {
            m_bytes = withCover(m_opened);
            if (m_bytes.empty()) return void(close(std::exchange(m_opened, -1)));
            ftruncate(m_opened, off_t(m_bytes.size()));
            writePart(0);
            // Should the process end before the second part is written, expectWholeSongs knows the
            // torn file by this number.
            m_memory.halfWritten[m_song] = FileStamp(m_opened, "").number;
            if (m_chance() % 2) return;
        }
        writePart(m_bytes.size() / 2);
        m_memory.halfWritten[m_song] = 0;
        m_bytes.clear();
        close(std::exchange(m_opened, -1));
    }
    void writePart(std::size_t start) {
        // Both parts have the larger half as their length: of 7 bytes the first covers 0 to 3 and
        // the second 3 to 6.
        pwrite(m_opened, m_bytes.data() + start, m_bytes.size() - m_bytes.size() / 2, off_t(start));
        RecordedDisk::forget(m_opened);
    }
    // Some write a new file, and take their time until it gets the name.
    void prepareReplacement(const std::string& path, const std::string& other) {
        const int file = open(path.c_str(), O_RDONLY | O_NONBLOCK);
        if (file < 0) m_wanted = open(path.c_str(), O_PATH | O_CLOEXEC); // who waits does nothing else
        if (file < 0) return;
        m_state = SongState::of(readAll(file));
        m_stamp = FileStamp(file, "");
        close(file);
        if (!m_state) return;
        ++m_state->cover;
        const std::string bytes = m_state->bytes();
        const int made = open(other.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
        pwrite(made, bytes.data(), bytes.size(), 0);
        close(made);
        m_prepared = other;
    }
    void replaceByPrepared() {
        const char* path = m_paths[m_song].c_str();
        // Asked before the rename, while the name still leads to the file that goes away. If its
        // bytes are no longer those that were read, what came in between is lost, and saveTitle
        // must not count that as a title missed.
        m_memory.isOverwritten |= !FileStamp(AT_FDCWD, path).hasSameBytes(m_stamp);
        if (rename(std::exchange(m_prepared, {}).c_str(), path) == 0) remember(*m_state);
    }
    void remove(const std::string& path) {
        struct stat status;
        // With a second name the song lives on, and isGone would then excuse a real loss.
        if (stat(path.c_str(), &status) == 0 && status.st_nlink == 1)
            m_memory.isGone[m_song] = unlink(path.c_str()) == 0;
    }
    std::string withCover(int file) {
        std::optional<SongState> state = SongState::of(readAll(file));
        if (!state) return {};
        ++state->cover;
        const std::string bytes = state->bytes();
        remember(*state);
        return bytes;
    }

    void remember(const SongState& state) {
        m_memory.now[m_song] = state;
        m_memory.isBeingSaved[m_song] = false;
        // By this count saveTitle sees that others wrote during its commit.
        ++m_memory.covers[m_song];
    }

    std::map<int, std::string>& m_paths;
    std::string m_prepared, m_bytes;
    std::optional<SongState> m_state;
    FileStamp m_stamp;
    Memory& m_memory;
    Chance& m_chance;
    int m_song = 0, m_wanted = -1, m_opened = -1;
};

bool isTitleIn(const std::string& path, int title) {
    SongState state;
    return VQFileHandle(path).ReadAt(0, &state, sizeof state) == sizeof state && state.title == title;
}

// As a song is saved: from reading, as often as others come in between.
void saveTitle(int song, const std::string& path, Memory& memory) {
    const int title = memory.now[song].title ^ 1; // so that old bytes come back
    for (int attempt = 0; attempt < 10; ++attempt) try {
            TagFileStream stream(path, TagFileStream::ForSaving);
            const TagLib::ByteVector read = stream.readBlock(stream.length());
            const std::string old(read.data(), read.size());
            const std::optional<SongState> state = SongState::of(old);
            if (!state) continue;
            SongState next = *state;
            next.title = title;
            // bytes() also sets next.frontLength, which the parts below need.
            const std::string bytes = next.bytes();
            const std::size_t head = sizeof next, sound = head + state->frontLength,
                              soundLength = next.sound().size();
            const auto part = [&](std::size_t start, std::size_t length) {
                const std::string cut = bytes.substr(start, length);
                return TagLib::ByteVector(cut.data(), unsigned(cut.size()));
            };
            // The end goes first: its place is counted in the old file and would move with a front
            // of another length. The sound is not passed on at all, as its length and bytes follow
            // from the song number alone.
            stream.insert(part(head + next.frontLength + soundLength, bytes.npos), sound + soundLength,
                          old.size() - sound - soundLength);
            stream.insert(part(0, head + next.frontLength), 0, sound);
            // Both are set before the commit, during which the process may end; from then on
            // either state counts as right.
            memory.next[song] = next;
            memory.isBeingSaved[song] = true;
            const int covers = memory.covers[song];
            memory.isOverwritten = false;
            stream.commit();
            // If a cover was added meanwhile, remember() has already noted what the file should
            // hold.
            if (memory.covers[song] == covers) memory.now[song] = next;
            memory.isMissed |= !memory.isOverwritten && !isTitleIn(path, title);
            memory.isBeingSaved[song] = false;
            return;
        } catch (const FileInUse&) { // it may have come right after
        } catch (const FileError&) {
            memory.isBeingSaved[song] = attempt > 0; // the one before may have arrived
        }
}

// Called so, they come before all tests that start threads: a process that is split off knows nothing of
// those, and waits for ever for what they had locked.
class CutOffSavesDeathTest : public testing::Test {
  protected:
    // Shared pages outlast the child and show the parent what it noted last. Ordinary members are
    // copied by fork, so changes to paths stay in the child, and the checks search the folder
    // instead.
    CutOffSavesDeathTest()
        : memory(*static_cast<Memory*>(
              mmap(nullptr, sizeof(Memory), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0))) {}
    ~CutOffSavesDeathTest() override {
        munmap(&memory, sizeof(Memory));
        removeLogs();
    }
    void removeLogs() const { // of songs that are gone
        for (const auto& log : std::filesystem::directory_iterator(logs)) std::filesystem::remove(log);
    }

    void makeSongs(Chance& chance) {
        // Some resemble the private names of saves without being such: ".lorimel-1" is too short
        // for isPrivate.
        static const char* const names[] = {
            "Song.mp3",        "Song (good copy).mp3", "Song.mp3.bak", "Song 2.mp3", ".Song.mp3",
            "Song (copy).mp3", ".lorimel-1",           "Song.mp3~",    "lorimel-new"};
        std::filesystem::remove_all(album());
        removeLogs();
        memory = {};
        paths.clear();
        const int first = int(chance() % 100), name = int(chance() % std::size(names));
        for (int song = 0; song < songCount; ++song) {
            // The numbers follow each other, so that expectWholeSongs gets the index by
            // subtraction. bytes() below also fills in frontLength, without which no state read
            // from a file would equal this one.
            memory.now[song] = {first + song, int(chance() % 50), int(chance() % 50)};
            paths[song] =
                folder
                    .write(u"music/album/"_s + QLatin1String(names[(name + song) % std::size(names)]),
                           QByteArray::fromStdString(memory.now[song].bytes()))
                    .toStdString();
        }
        if (chance() % 3 == 0) link(paths[0].c_str(), (album() + "/other name").c_str());
    }
    std::string album() const { return folder.path(u"music"_s).toStdString(); }

    // In a process of its own, which ends after so many steps.
    void run(Chance& chance, std::int64_t steps, bool areOthersThere, const std::function<void()>& work) {
        // Drawn before the fork: the child goes on with a copy of chance, so the parent's numbers
        // depend on the seed alone, however many the child uses.
        const bool losesPower = chance() % 2;
        const pid_t child = fork();
        if (child == 0) {
            // A child that hangs is ended by the signal, and its status is then not 0.
            alarm(60);
            OtherProgram other(paths, memory, chance);
            RecordedDisk::record([&, left = steps]() mutable {
                ++memory.steps;
                if (--left == 0) {
                    memory.hasLostPower |= losesPower;
                    if (losesPower) RecordedDisk::losePower(album(), logs, chance);
                    // No destructor runs, as the fixture still belongs to the parent.
                    _exit(0);
                }
                other.openWanted();
                if (areOthersThere && chance() % 3 == 0) other.act();
                if (chance() % 40 == 0) RecordedDisk::fillUp(chance() % 2 ? 5 : 200);
            });
            work();
            _exit(0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }

    // Between the end and the next start somebody tidies up.
    void tidyUp(Chance& chance) {
        if (chance() % 3 == 0) rename((album() + "/album").c_str(), (album() + "/tidy").c_str());
        // The list is complete before the first rename, as moving files while a folder is being
        // read can show them twice or not at all.
        for (const auto& entry : std::vector<std::filesystem::directory_entry>(
                 std::filesystem::recursive_directory_iterator(album()), {}))
            if (chance() % 6 == 0 && entry.is_regular_file() && !isPrivate(entry.path()))
                rename(entry.path().c_str(), (album() + "/tidied" + std::to_string(chance())).c_str());
    }
    // What a save that was cut off has left: a song on its way, or an old one.
    static bool isPrivate(const std::filesystem::path& path) {
        const std::string name = path.filename().string();
        constexpr std::string_view beginning = ".lorimel-";
        // At least 12 digits have to follow the 9 characters of the beginning.
        return name.starts_with(beginning) && name.size() > 20 &&
               name.find_first_not_of("0123456789", beginning.size()) == name.npos;
    }

    void startAnew() { SaveJournal(logs).finishInterrupted(); }
    // At least one file of each song must hold the state in now, or the one in next if a save was
    // under way. After a loss of power any whole state will do, since an older one may come back.
    void expectWholeSongs() {
        EXPECT_FALSE(memory.isMissed);
        std::map<int, bool> isThere;
        std::map<int, std::string> found;
        for (const auto& entry : std::filesystem::recursive_directory_iterator(album())) {
            if (!entry.is_regular_file() || isPrivate(entry.path())) continue;
            const std::uint64_t number = FileStamp(AT_FDCWD, entry.path().c_str()).number;
            if (const auto half = std::ranges::find(memory.halfWritten, number);
                half != std::end(memory.halfWritten)) {
                // Torn by the other program and not by a save, so it counts as there.
                isThere[int(half - memory.halfWritten)] = true;
                continue;
            }
            TagFileStream stream(entry.path());
            const TagLib::ByteVector read = stream.readBlock(stream.length());
            const auto state = SongState::of(std::string(read.data(), read.size()));
            ASSERT_TRUE(state) << entry.path() << " is torn";
            const int song = state->song - memory.now[0].song;
            // Where others have replaced one name of two, the other one keeps what it was.
            isThere[song] |= memory.hasLostPower || *state == memory.now[song] ||
                             (memory.isBeingSaved[song] && *state == memory.next[song]);
            found[song] +=
                " title " + std::to_string(state->title) + " cover " + std::to_string(state->cover);
        }
        for (int song = 0; song < songCount; ++song)
            EXPECT_TRUE(isThere[song] || memory.isGone[song])
                << "song " << song << " has" << found[song] << " instead of title " << memory.now[song].title
                << " cover " << memory.now[song].cover;
    }

    const TempFolder folder;
    const std::string logs = VQAppSupportFolder("Saving");
    Memory& memory;
    std::map<int, std::string> paths;
};

} // namespace

// After each step in turn, and for good.
TEST_F(CutOffSavesDeathTest, HarmNoSongOnAFullDisk) {
    for (int steps = 1; steps <= 8; ++steps) {
        // The same seed makes the same songs each time, so that only the step at which the disk
        // fills up differs.
        Chance chance(2);
        makeSongs(chance);
        const pid_t child = fork();
        if (child == 0) {
            RecordedDisk::record([left = steps]() mutable {
                if (--left == 0) RecordedDisk::fillUp(1'000'000);
            });
            saveTitle(1, paths[1], memory);
            _exit(0);
        }
        waitpid(child, nullptr, 0);
        startAnew();
        expectWholeSongs();
    }
}

// SAVES=100000 makes a long run, and SEED repeats one that has failed.
TEST_F(CutOffSavesDeathTest, HarmNoSongWhoeverElseIsThere) {
    const auto number = [](const char* name, unsigned otherwise) {
        const QByteArray given = qgetenv(name);
        return given.isEmpty() ? otherwise : given.toUInt();
    };
    const unsigned first = number("SEED", std::random_device()()), count = number("SAVES", 100);
    std::int64_t steps = 0;
    // Compared with != because the sum may wrap: SEED=4294967290 with 100 saves ends at 94, and a
    // < would end the loop at once.
    for (unsigned seed = first; seed != first + count && !HasFailure(); ++seed) {
        SCOPED_TRACE("SEED=" + std::to_string(seed) + " SAVES=1 repeats this");
        Chance chance(seed);
        makeSongs(chance);
        // Set in the parent before the fork, so that the child gets them too, and put back after
        // the loop because they would last into later tests.
        RecordedDisk::keepWholeSeconds(chance() % 4 == 0);
        RecordedDisk::behaveLike(RecordedDisk::Kind(chance() % 4));
        const bool areOthersThere = chance() % 2;
        run(chance, 1 + chance() % 60, areOthersThere, [&] {
            for (int count = 0; count < 4; ++count) {
                const int song = int(chance() % songCount);
                saveTitle(song, paths[song], memory);
            }
        });
        if (chance() % 2) tidyUp(chance);
        // The recovery itself may be cut off within ten steps; the call after it then has to
        // finish from there.
        if (chance() % 2) run(chance, 1 + chance() % 10, false, [&] { startAnew(); });
        startAnew();
        expectWholeSongs();
        steps += memory.steps;
    }
    RecordedDisk::keepWholeSeconds(false);
    RecordedDisk::behaveLike(RecordedDisk::Ext4);
    std::printf("%u saves of 4 songs from SEED=%u, %ld steps\n", count, first, long(steps));
}
