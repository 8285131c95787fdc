/*
 * Pins down the bytes of a log entry and then uses that entry to take back a cut-off save. The
 * song is a file in memory with computed text, and its stamp has fixed values, so the entry comes
 * out the same in each run. First the written bytes are compared with the expected ones; then the
 * expected bytes, not the written ones, are read to restore the song.
 */
#include "files/SaveLogEntry.h"

#include <gmock/gmock.h>
#include <sys/mman.h>

#include <QByteArray>

using namespace lorimel;

// A song can be cut off in one version of the program and taken back in the next.
TEST(SaveLogEntry, HasTheSameBytesInEveryVersion) {
    constexpr int size = 1'034, logSize = 742;
    std::string old;
    // The text runs "0 7919 15838 23757 " and so on, so it hardly repeats itself and can be made
    // anew without a file.
    for (int word = 0; old.size() < size; ++word) old += std::to_string(word * 7'919) + ' ';
    old.resize(size);
    // Four characters in front shift the whole text, so the change reaches beyond the first block.
    const std::string saved = "new " + old;
    FileStamp song;
    // The file's real number and times would differ from run to run and change the bytes of the
    // entry.
    song.device = 0x11;
    song.number = 0x22;
    song.madeAt = 0x33;
    song.size = size;
    song.writtenAt = 0x55;
    song.changedAt = 0x66;
    song.mode = 0100644;
    QByteArray log = QByteArray::fromHex(
        "6204108d56b6284f3f00000000000000001100000000000000220000000000000033000000000000000a0400"
        "000000000055000000000000006600000000000000a4810000000000000e0400000000000082ea99f40b304b"
        "aa150000000000000068020000000000002f6d656d66643a736f6e67202864656c6574656429000000000000"
        "0000b5c0dfabb33eec4c6575099510e247c504000000000000003933393200020000000000002f0e98169739"
        "8c75573258225a36811b0400000000000000353520310004000000000000885d93cdc7400bf26e86bb58a517"
        "cf6a000200000000000031353631373420313136");
    // The hexadecimal text covers the front; zeros fill the rest up to 742 bytes.
    log.resize(logSize, '\0');

    const VQFileHandle file(memfd_create("song", MFD_CLOEXEC));
    ASSERT_TRUE(file.WriteAt(0, old));
    FileChange change{std::int64_t(saved.size()), {{0, 3 * FileChange::blockSize}}, {}};
    change.read = [&](std::int64_t start, char* target, std::int64_t length) {
        saved.copy(target, std::size_t(length), std::size_t(start));
    };
    QByteArray written;
    SaveLogEntry::write(file, song, change, [&](const std::string& piece) {
        written += piece;
        return std::optional<std::int64_t>(0);
    });
    EXPECT_EQ(written.toHex(), log.toHex());

    // One new block in front of old ones is what a cut-off save leaves, hence Torn below.
    ASSERT_TRUE(file.WriteAt(0, saved.substr(0, FileChange::blockSize)));
    const std::vector<SaveLogEntry> entries = SaveLogEntry::allIn({log.constData(), logSize}, 0);
    ASSERT_THAT(entries, testing::SizeIs(1));
    EXPECT_EQ(entries[0].song, song);
    // No path was handed over. This is the name Linux shows for an open memory file.
    EXPECT_EQ(entries[0].path, "/memfd:song (deleted)");
    EXPECT_EQ(entries[0].lookAt(file), SaveLogEntry::Torn);
    EXPECT_TRUE(entries[0].takeBack(file));
    std::string found(size, '\0');
    file.ReadAt(0, found.data(), size);
    EXPECT_EQ(found, old);
}
