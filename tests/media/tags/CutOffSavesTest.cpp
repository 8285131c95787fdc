#include <gtest/gtest.h>
#include <sys/stat.h>

#include <optional>
#include <set>

#include "RecordedDisk.h"
#include "files/SaveJournal.h"
#include "support/TempFolder.h"
#include "tags/TagFileStream.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

namespace {

using Edit = void (*)(TagFileStream& stream);

template <int place, char letter>
void writeInOneBlock(TagFileStream& stream) {
    stream.seek(place);
    stream.writeBlock(TagLib::ByteVector(10, letter));
}

// Those of one block, among others that they must not mix with; then tags in front and behind the sound, as
// long as before, longer and shorter.
constexpr Edit edits[] = {
    writeInOneBlock<5000, 'a'>,
    writeInOneBlock<6000, 'b'>,
    writeInOneBlock<6000, 'c'>,
    [](TagFileStream& stream) {
        stream.seek(5100);
        stream.writeBlock(TagLib::ByteVector(2000, 'd'));
    },
    writeInOneBlock<6000, 'e'>,
    [](TagFileStream& stream) {
        stream.seek(100);
        stream.writeBlock(TagLib::ByteVector(3000, 'a'));
        stream.seek(-700, TagFileStream::End);
        stream.writeBlock("tail");
    },
    [](TagFileStream& stream) {
        stream.seek(600);
        stream.writeBlock(TagLib::ByteVector(2000, 'b'));
        stream.seek(-100, TagFileStream::End);
        stream.writeBlock(TagLib::ByteVector(2500, 'c'));
    },
    [](TagFileStream& stream) {
        stream.writeBlock("head");
        stream.truncate(stream.length() - 3500);
        stream.seek(-20, TagFileStream::End);
        stream.writeBlock("tail");
    },
};

ino_t numberOf(const QString& path) {
    struct stat status = {};
    stat(path.toUtf8(), &status);
    return status.st_ino;
}

// A song that is saved again and again, and what can be left of it.
class CutOffSaves : public testing::Test {
  protected:
    CutOffSaves() {
        for (int i = 0; i < first.size(); ++i) first[i] = char(i / 512 + i);
        const QString path = folder.write(u"song"_s, first);
        SaveJournal::shared().bringSongsToDisk();
        states = {first};
        disk.emplace([&] {
            for (const Edit edit : edits) {
                TagFileStream stream(path.toStdString(), TagFileStream::ForSaving);
                edit(stream);
                stream.commit();
                states.push_back(folder.read(u"song"_s));
            }
            SaveJournal::shared().bringSongsToDisk();
        });
        song = numberOf(path);
        log =
            std::ranges::find_if(disk->events(), [&](const auto& event) { return event.file != song; })->file;
    }

    // Which of the states it has, or how many there are.
    int stateOf(const std::string& bytes) const {
        return int(std::ranges::find(states, QByteArray::fromStdString(bytes)) - states.begin());
    }
    int stateAfterStart(const std::string& songLeft, const std::string& logLeft,
                        const std::string& runningSystem) const {
        folder.write(u"song"_s, QByteArray::fromStdString(songLeft));
        folder.write(u"logs/1"_s, QByteArray::fromStdString(logLeft));
        SaveJournal(folder.path(u"logs"_s).toStdString(), runningSystem).finishInterrupted();
        return stateOf(folder.read(u"song"_s).toStdString());
    }

    const TempFolder folder;
    QByteArray first = QByteArray(12'000, 's');
    std::vector<QByteArray> states;
    std::optional<RecordedDisk> disk;
    ino_t song = 0, log = 0;
};

} // namespace

TEST_F(CutOffSaves, APowerFailureLeavesTheSongAsItWasAfterOneOfThem) {
    std::mt19937 chance(1);
    std::set<int> ends;
    int damaged = 0;
    const auto left = [&](std::size_t count, ino_t file) {
        return disk->fileAfter(count, file, file == song ? first.toStdString() : std::string(), chance);
    };
    for (std::size_t count = 0; count <= disk->events().size(); ++count)
        for (int round = 0; round < 12; ++round) {
            const std::string songLeft = left(count, song);
            damaged += stateOf(songLeft) == int(states.size());
            const int state = stateAfterStart(songLeft, left(count, log), "a system that was started later");
            ASSERT_LT(state, int(states.size())) << "after event " << count << ", round " << round;
            ends.insert(state);
        }
    EXPECT_GT(damaged, 100);
    EXPECT_TRUE(ends.contains(0));
    // In the end there is no log any more.
    for (int round = 0; round < 12; ++round)
        EXPECT_EQ(stateOf(left(disk->events().size(), song)), int(states.size()) - 1);
}

TEST_F(CutOffSaves, AKillTakesBackTheLastOneAtMost) {
    int last = 0;
    for (std::size_t count = 0; count <= disk->events().size(); ++count) {
        const int state = stateAfterStart(disk->fileAfterKill(count, song, first.toStdString()),
                                          disk->fileAfterKill(count, log, {}), nameOfRunningSystem());
        ASSERT_LT(state, int(states.size())) << "after event " << count;
        EXPECT_GE(state, last) << "after event " << count;
        last = state;
    }
    EXPECT_EQ(last, int(states.size()) - 1);
}
