#include "files/SaveLogEntry.h"

#include <QDataStream>
#include <QIODevice>
#include <QtEndian>
#include <algorithm>
#include <cstdlib>
#include <functional>

#include "files/FileHandle.h"

namespace lorimel {

namespace {

constexpr int blockSize = FileChange::blockSize;

// An entry is its state, the length and the checksum of what follows, and the change.
constexpr int lengthAt = 1, checksumAt = 5, headLength = 13;

QByteArray bytesOf(std::string_view text) {
    return QByteArray::fromRawData(text.data(), qsizetype(text.size()));
}

bool isMoved(std::string_view before, std::string_view after, int by) {
    return by > 0 ? before.substr(0, blockSize - by) == after.substr(by)
                  : before.substr(-by) == after.substr(0, blockSize + by);
}

// By the whole length when the new block has nothing of the old one.
int moveOf(std::string_view before, std::string_view after) {
    for (int by = 1; by < blockSize; ++by) {
        if (isMoved(before, after, by)) return by;
        if (isMoved(before, after, -by)) return -by;
    }
    return blockSize;
}

QDataStream& operator<<(QDataStream& stream, const ChangedBlock& block) {
    return stream << qint64(block.start) << quint64(block.before) << quint64(block.after)
                  << qint16(block.moved) << bytesOf(block.rest);
}

QDataStream& operator>>(QDataStream& stream, ChangedBlock& block) {
    qint64 start = 0;
    quint64 before = 0, after = 0;
    QByteArray rest;
    stream >> start >> before >> after >> block.moved >> rest;
    block.start = start;
    block.before = before;
    block.after = after;
    block.rest = rest.toStdString();
    const bool isSound = start >= 0 && start % blockSize == 0 && std::abs(block.moved) <= blockSize &&
                         std::abs(block.moved) == rest.size();
    if (!isSound) stream.setStatus(QDataStream::ReadCorruptData);
    return stream;
}

// The middle of a long stretch tells how far most of it has moved.
void write(QDataStream& stream, const FileChange::Stretch& stretch) {
    const auto blockOf = [](const std::string& bytes, std::size_t at) {
        return std::string_view(bytes).substr(at, blockSize);
    };
    const std::size_t size = stretch.before.size(), middle = size / blockSize / 2 * blockSize;
    const int moved =
        middle > 0 ? moveOf(blockOf(stretch.before, middle), blockOf(stretch.after, middle)) : blockSize;
    for (std::size_t at = 0; at < size; at += blockSize) {
        const std::string_view before = blockOf(stretch.before, at), after = blockOf(stretch.after, at);
        const int by = isMoved(before, after, moved) ? moved : blockSize;
        stream << ChangedBlock{stretch.start + std::int64_t(at), ChangedBlock::checksumOf(before),
                               ChangedBlock::checksumOf(after), std::int16_t(by),
                               std::string(by > 0 ? before.substr(blockSize - by) : before.substr(0, -by))};
    }
}

} // namespace

std::uint64_t ChangedBlock::checksumOf(std::string_view block) {
    return std::hash<std::string_view>()(block);
}

std::string ChangedBlock::takeBack(std::string_view after) const {
    return moved > 0 ? std::string(after.substr(moved)) + rest
                     : rest + std::string(after.substr(0, blockSize + moved));
}

std::string SaveLogEntry::of(const std::string& path, const FileChange& change) {
    QByteArray bytes(headLength, Begun);
    QDataStream stream(&bytes, QIODevice::Append);
    stream << bytesOf(path) << qint64(change.sizeBefore) << qint64(change.sizeAfter);
    for (const FileChange::Stretch& stretch : change.stretches) write(stream, stretch);
    std::string entry = bytes.toStdString();
    const std::string_view content = std::string_view(entry).substr(headLength);
    qToBigEndian(quint32(content.size()), entry.data() + lengthAt);
    qToBigEndian(quint64(ChangedBlock::checksumOf(content)), entry.data() + checksumAt);
    return entry;
}

// What a power failure has cut off was not yet acted upon, nor was what follows.
std::vector<SaveLogEntry> SaveLogEntry::allIn(std::string_view log) {
    std::vector<SaveLogEntry> entries;
    for (std::size_t place = systemNameLength; place + headLength < log.size();) {
        const char* head = log.data() + place;
        const std::size_t length = qFromBigEndian<quint32>(head + lengthAt);
        const std::string_view content = log.substr(place + headLength, length);
        if (content.size() != length ||
            ChangedBlock::checksumOf(content) != qFromBigEndian<quint64>(head + checksumAt))
            break;
        QDataStream stream(bytesOf(content));
        QByteArray path;
        qint64 sizeBefore = 0, sizeAfter = 0;
        stream >> path >> sizeBefore >> sizeAfter;
        SaveLogEntry entry{std::int64_t(place), State(*head), path.toStdString(), sizeBefore, sizeAfter};
        while (!stream.atEnd() && stream.status() == QDataStream::Ok) stream >> entry.blocks.emplace_back();
        if (stream.status() != QDataStream::Ok || sizeBefore < 0 || sizeAfter < 0) break;
        entries.push_back(std::move(entry));
        place += headLength + length;
    }
    return entries;
}

std::string nameOfRunningSystem() {
    std::string name(systemNameLength, '?');
    VQFileHandle("/proc/sys/kernel/random/boot_id").Read(name.data(), name.size());
    return name;
}

} // namespace lorimel
