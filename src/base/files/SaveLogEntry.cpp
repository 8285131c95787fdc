#include "files/SaveLogEntry.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>
#include <span>
#include <type_traits>
#include <utility>

namespace lorimel {

namespace {

constexpr std::int64_t blockSize = FileChange::blockSize;

// What a log keeps of a FileStamp.
struct LoggedStamp {
    std::uint64_t device, number;
    std::int64_t madeAt, size, writtenAt, changedAt, mode;
};

LoggedStamp loggedStamp(const FileStamp& song) {
    return {song.device, song.number, song.madeAt, song.size, song.writtenAt, song.changedAt, song.mode};
}

FileStamp fileStamp(const LoggedStamp& song) {
    FileStamp stamp;
    stamp.device = song.device;
    stamp.number = song.number;
    stamp.madeAt = song.madeAt;
    stamp.size = song.size;
    stamp.writtenAt = song.writtenAt;
    stamp.changedAt = song.changedAt;
    stamp.mode = song.mode;
    return stamp;
}

// A piece is its state, this head, the path, and the blocks with their rests. Later versions of the program
// read all of that, too.
struct Head {
    std::uint64_t checksum = 0; // of what follows, to the end of the path
    std::int64_t first;         // where the change begins in the log; 0 when that is here
    LoggedStamp song;           // before the change
    std::int64_t sizeAfter;
    std::uint64_t cutOff, pathLength, blocksLength;
};
constexpr std::size_t headAt = 1, checkedAt = headAt + sizeof(Head::checksum);

template <typename Value>
std::string_view bytesOf(const Value& value) {
    static_assert(std::has_unique_object_representations_v<Value>);
    return {reinterpret_cast<const char*>(&value), sizeof value};
}

template <typename Value>
bool take(std::string_view& bytes, Value& value) {
    if (bytes.size() < sizeof value) return false;
    std::memcpy(&value, bytes.data(), sizeof value);
    bytes.remove_prefix(sizeof value);
    return true;
}

// The same on every system and for ever. Two texts that differ in eight neighbouring bytes never share it.
std::uint64_t checksumOf(std::string_view bytes) {
    std::uint64_t sum = bytes.size();
    while (!bytes.empty()) {
        std::uint64_t word = 0;
        std::memcpy(&word, bytes.data(), std::min(sizeof word, bytes.size()));
        bytes.remove_prefix(std::min(sizeof word, bytes.size()));
        sum = (sum ^ word) * 0x9E3779B97F4A7C15;
        sum ^= sum >> 32;
    }
    return sum;
}

bool isMoved(std::string_view before, std::string_view after, std::int64_t by) {
    return by > 0 ? before.substr(0, std::size_t(blockSize - by)) == after.substr(std::size_t(by))
                  : before.substr(std::size_t(-by)) == after.substr(0, std::size_t(blockSize + by));
}

// By the whole length when the new block has nothing of the old one.
std::int64_t moveOf(std::string_view before, std::string_view after) {
    for (std::int64_t by = 1; by < blockSize; ++by) {
        if (isMoved(before, after, by)) return by;
        if (isMoved(before, after, -by)) return -by;
    }
    return blockSize;
}

std::string takenBack(const ChangedBlock& block, std::string_view after) {
    return block.moved > 0
               ? std::string(after.substr(std::size_t(block.moved))) + std::string(block.rest)
               : std::string(block.rest) + std::string(after.substr(0, std::size_t(blockSize + block.moved)));
}

// The middle of a long stretch tells how far most of it has moved. The old block that is kept has all its
// bytes in the log.
void addBlocks(std::string& piece, std::int64_t start, std::string_view before, std::string_view after,
               std::int64_t kept) {
    const auto blockOf = [](std::string_view bytes, std::size_t at) { return bytes.substr(at, blockSize); };
    const std::size_t middle = before.size() / blockSize / 2 * blockSize;
    const std::int64_t moved =
        middle > 0 ? moveOf(blockOf(before, middle), blockOf(after, middle)) : blockSize;
    for (std::size_t at = 0; at < before.size(); at += blockSize) {
        const std::string_view old = blockOf(before, at), changed = blockOf(after, at);
        const std::int64_t by =
            start + std::int64_t(at) != kept && isMoved(old, changed, moved) ? moved : blockSize;
        piece += bytesOf(BlockHead{start + std::int64_t(at), checksumOf(old), checksumOf(changed), by});
        piece += by > 0 ? old.substr(std::size_t(blockSize - by)) : old.substr(0, std::size_t(-by));
    }
}

bool takeBlocks(std::string_view bytes, std::vector<ChangedBlock>& blocks) {
    while (!bytes.empty()) {
        BlockHead head;
        if (!take(bytes, head) || head.start < 0 || std::abs(head.moved) > blockSize || head.moved == 0)
            return false;
        const std::size_t length = std::size_t(std::abs(head.moved));
        if (length > bytes.size()) return false;
        blocks.push_back({head, bytes.substr(0, length)});
        bytes.remove_prefix(length);
    }
    return true;
}

} // namespace

std::optional<std::int64_t> SaveLogEntry::write(const VQFileHandle& file, const FileStamp& song,
                                                FileChange& change, const AddToLog& add) {
    constexpr std::size_t longestPiece = 8 << 20;
    const std::string path = FilePlace::pathOf(file);
    const std::int64_t lastBlock = song.size / blockSize * blockSize;
    std::uint64_t cutOff = 0;
    if (change.size > song.size && lastBlock < song.size) {
        std::string block(blockSize, '\0');
        change.read(lastBlock, block.data(), song.size - lastBlock);
        cutOff = checksumOf(block);
    }
    std::string blocks;
    std::optional<std::int64_t> first;
    const auto addPiece = [&] {
        Head head{0, first.value_or(0), loggedStamp(song), change.size, cutOff, path.size(), blocks.size()};
        const std::string checked = std::string(bytesOf(head).substr(sizeof head.checksum)) + path;
        head.checksum = checksumOf(checked);
        const std::optional<std::int64_t> place =
            add(begun + std::string(bytesOf(head.checksum)) + checked + std::exchange(blocks, {}));
        if (!first) first = place;
        return place.has_value();
    };

    const auto note = [&](std::int64_t start, std::string_view before, std::string_view after) {
        addBlocks(blocks, start, before, after, lastBlock);
        return blocks.size() <= longestPiece || addPiece();
    };
    if (!change.keepWhatDiffersFrom(file, note)) return std::nullopt;
    const bool isComplete = first && blocks.empty();
    return isComplete || addPiece() ? first : std::nullopt;
}

// What a power failure has cut off was not yet acted upon, nor was what follows.
std::vector<SaveLogEntry> SaveLogEntry::allIn(std::string_view log, std::size_t place) {
    std::vector<SaveLogEntry> entries;
    std::map<std::int64_t, std::size_t> indexes; // by their places
    while (place < log.size()) {
        std::string_view rest = log.substr(place);
        char state = 0;
        Head head;
        if (!take(rest, state) || !take(rest, head) || head.pathLength > rest.size() ||
            head.blocksLength > rest.size() - head.pathLength)
            break;
        const std::size_t length = headAt + sizeof head + head.pathLength;
        if (checksumOf(log.substr(place + checkedAt, length - checkedAt)) != head.checksum) break;
        const std::int64_t first = head.first ? head.first : std::int64_t(place);
        const auto [index, isNew] = indexes.try_emplace(first, entries.size());
        if (isNew)
            entries.push_back({first, state == settled, std::string(rest.substr(0, head.pathLength)),
                               fileStamp(head.song), head.sizeAfter, head.cutOff});
        SaveLogEntry& entry = entries[index->second];
        if (!takeBlocks(rest.substr(head.pathLength, head.blocksLength), entry.blocks))
            entry.isSettled = true;
        place += length + head.blocksLength;
    }
    return entries;
}

// What the song has gained counts only when all in front of it is new, and so does the end that it was to
// lose. Else nobody looks there: after a power failure there may be less of a file than its length says, and
// to read on makes Linux write-protect the disk.
SaveLogEntry::Find SaveLogEntry::lookAt(const VQFileHandle& file) const {
    const std::int64_t size = std::int64_t(file.Size());
    if (size < std::min(song.size, sizeAfter) || size > std::max(song.size, sizeAfter)) return Other;
    bool isOld = true, isNew = true;
    std::string found(blockSize, '\0');
    for (const ChangedBlock& block : blocks) {
        if (block.start >= song.size ? !isNew : block.start >= sizeAfter && isNew) break;
        readBlocks(file, block.start, found);
        const std::uint64_t checksum = checksumOf(found);
        isOld &= checksum == block.before;
        isNew &= checksum == block.after;
        const bool canBeTakenBack = (checksum == block.after || checksum == cutOff) &&
                                    checksumOf(takenBack(block, found)) == block.before;
        if (checksum != block.before && !canBeTakenBack) return Other;
    }
    if (isNew && size >= sizeAfter) return size == sizeAfter ? Done : TooLong;
    if (size < song.size) return Other; // its end would be missing
    return isOld && size == song.size ? Untouched : Torn;
}

// What it has gained is cut off.
bool SaveLogEntry::takeBack(const VQFileHandle& file) const {
    std::string found(blockSize, '\0');
    FileChange change{.size = song.size};
    for (const ChangedBlock& block : blocks) {
        if (block.start >= song.size) break;
        readBlocks(file, block.start, found);
        if (checksumOf(found) != block.before) change.stretches.push_back({block.start, blockSize});
    }
    change.read = [&](std::int64_t start, char* target, std::int64_t length) {
        readBlocks(file, start, found);
        const auto block = std::ranges::lower_bound(blocks, start, {}, &ChangedBlock::start);
        takenBack(*block, found).copy(target, std::size_t(length));
    };
    return change.write(file);
}

bool SaveLogEntry::cutEnd(const VQFileHandle& file) const {
    return FileChange{.size = sizeAfter}.write(file);
}

SaveLogContent::SaveLogContent(const VQFileHandle& log, std::int64_t size) {
    if (!m_file.open(log.descriptor(), QFile::ReadOnly)) return;
    if (const uchar* bytes = m_file.map(0, size))
        m_bytes = {reinterpret_cast<const char*>(bytes), std::size_t(size)};
}

} // namespace lorimel
