/*
 * Saves one song several times while a RecordedDisk notes the events, then plays through what a
 * power failure could leave behind. For every count of events it builds a possible song and log
 * from the recording, puts both into the folder and lets a new SaveJournal finish what was
 * interrupted. The song must then equal one of the states that were read after the saves. Counters
 * at the end show that the song was really damaged often enough to test anything.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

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
        // Covers 5100 to 7099: it begins in the same block of 512 bytes as the letters at 5000 and
        // runs over those at 6000.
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
        // The second piece starts 100 bytes before the end of 12000 and has 2500, so the song
        // grows to 14400.
        stream.seek(600);
        stream.writeBlock(TagLib::ByteVector(2000, 'b'));
        stream.seek(-100, TagFileStream::End);
        stream.writeBlock(TagLib::ByteVector(2500, 'c'));
    },
    [](TagFileStream& stream) {
        // Cuts 14400 bytes to 10900, which is less than the song had at first.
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

} // namespace

TEST(PowerFailure, LeavesEverySongAsItWasAfterOneOfItsSaves) {
    const TempFolder folder;
    QByteArray first(12'000, 's');
    // Block k begins with the value k, so no two of the 24 blocks are alike and one that is
    // missing or misplaced shows.
    for (int i = 0; i < first.size(); ++i) first[i] = char(i / 512 + i);
    const QString path = folder.write(u"song"_s, first);
    SaveJournal::shared().bringSongsToDisk();
    std::vector<QByteArray> states = {first};
    const RecordedDisk disk([&] {
        for (const Edit edit : edits) {
            TagFileStream stream(path.toStdString(), TagFileStream::ForSaving);
            edit(stream);
            stream.commit();
            states.push_back(folder.read(u"song"_s));
        }
        SaveJournal::shared().bringSongsToDisk();
    });

    const ino_t song = numberOf(path);
    const auto isOfLog = [&](const auto& event) { return event.file != song; };
    const ino_t log = std::ranges::find_if(disk.events(), isOfLog)->file;
    // A fixed seed, so that a failure comes again in the same round.
    std::mt19937 chance(1);
    std::vector<int> ends(states.size());
    int damaged = 0;
    for (std::size_t count = 0; count <= disk.events().size(); ++count)
        for (int round = 0; round < 30; ++round) {
            const std::string left = disk.fileAfter(count, song, first.toStdString(), chance);
            folder.write(u"song"_s, QByteArray::fromStdString(left));
            folder.write(u"logs/1"_s, QByteArray::fromStdString(disk.fileAfter(count, log, {}, chance)));
            // Counted before the journal repairs the song.
            damaged += std::ranges::find(states, QByteArray::fromStdString(left)) == states.end();
            SaveJournal(folder.path(u"logs"_s).toStdString(), "a system that was started later")
                .finishInterrupted();
            const auto state = std::ranges::find(states, folder.read(u"song"_s));
            ASSERT_NE(state, states.end()) << "after event " << count << ", round " << round;
            ++ends[std::size_t(state - states.begin())];
        }
    // Without these three the test would also pass if the recording never damaged a song, or if
    // the repair led to the same state each time.
    EXPECT_GT(damaged, 100);
    EXPECT_GT(ends.front(), 0);
    EXPECT_GT(ends.back(), 0);
}
