/*
 * Presents a file as a row of pieces, each either a stretch of the opened file or new bytes in
 * memory. Reading walks along the row, and every edit goes through one function that splits pieces
 * at both ends of the range and swaps what lies between. Saving writes in place when no old
 * stretch has moved, and otherwise builds a new file that takes the place of the old one. Both
 * ways first compare the file at the path with the state noted on opening. After a successful save
 * the row starts again from the file on the disk.
 */
#include "tags/TagFileStream.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <filesystem>
#include <stdexcept>

#include "core/FileInfo.h"
#include "core/Path.h"
#include "core/SystemFolders.h"
#include "tags/FileReplace.h"

using TagLib::ByteVector;

namespace {

constexpr long windowSize = 8 * 1024;
constexpr long copyBlockSize = 256 * 1024;
constexpr long largestSmallMove = 64 * 1024;
constexpr unsigned long skimmedLength = 32 * 1024; // has the size of nearly every picture
constexpr long largestBlock = 512 * 1024 * 1024;   // no tag is that large

bool readAt(const VQFileHandle& file, long offset, char* target, long length) {
    while (length > 0) {
        const ssize_t count = pread(file.descriptor(), target, length, offset);
        if (count < 0 && errno == EINTR) continue;
        // A count of 0 is the end of the file, so a stretch that is not there in full counts as a
        // failure.
        if (count <= 0) return false;
        target += count;
        offset += count;
        length -= count;
    }
    return true;
}
bool writeAt(const VQFileHandle& file, long offset, const char* bytes, long length) {
    while (length > 0) {
        const ssize_t count = pwrite(file.descriptor(), bytes, length, offset);
        if (count < 0 && errno == EINTR) continue;
        if (count <= 0) return false;
        bytes += count;
        offset += count;
        length -= count;
    }
    return true;
}

// The name of a file that is there already is not taken.
std::string nameForOld(const std::string& path) {
    std::string name = path + ".bak";
    // With song.mp3.bak there already, the next names tried are song.mp3.bak2 and song.mp3.bak3.
    for (int number = 2; VQFileSystem::PathExists(name); ++number)
        name = path + ".bak" + std::to_string(number);
    return name;
}

} // namespace

TagFileStream::TagFileStream(std::string path, Mode mode) : m_path(std::move(path)), m_mode(mode) {
    reopen();
}

void TagFileStream::reopen() {
    constexpr int flags = O_CLOEXEC | O_NONBLOCK; // a pipe would keep us waiting
    m_file.Reset(m_mode == ForWriting ? ::open(m_path.c_str(), O_RDWR | flags) : -1);
    m_canWrite = m_file.isopen();
    // Without the right to write, the file can still be read; `m_canWrite` remembers which of the
    // two was opened.
    if (!m_canWrite) m_file.Reset(::open(m_path.c_str(), O_RDONLY | flags));
    m_isWritable.reset();
    start();
}

void TagFileStream::start() {
    m_pieces.clear();
    // After a save in place the window would still show the old bytes.
    m_window.clear();
    m_position = 0;
    m_identity = {};
    struct stat status;
    if (m_file.isopen() && fstat(m_file.descriptor(), &status) == 0 && S_ISREG(status.st_mode))
        m_identity = Identity(status);
    else
        m_file.Close();
    m_length = m_identity.size;
    if (m_length > 0) m_pieces.push_back({m_length, 0, {}});
}

TagFileStream::Identity::Identity(const struct stat& status)
    : device(status.st_dev),
      number(status.st_ino),
      size(status.st_size),
      seconds(status.st_mtim.tv_sec),
      nanoseconds(status.st_mtim.tv_nsec) {}

bool TagFileStream::isStillTheOpenedFile() const {
    struct stat status;
    // Asks by path and not through the open file, so it also notices when another file has taken
    // over the name.
    return stat(m_path.c_str(), &status) == 0 && Identity(status) == m_identity;
}

bool TagFileStream::readOnly() const {
    if (m_canWrite) return false;
    // A file that was opened for reading only may still be saved, because `overwrite` opens it a
    // second time. So the rights to the path decide here, and the answer is kept until the next
    // `reopen`.
    if (!m_isWritable) m_isWritable = isOpen() && faccessat(AT_FDCWD, m_path.c_str(), W_OK, AT_EACCESS) == 0;
    return !*m_isWritable;
}

// Reading

void TagFileStream::seek(long offset, Position from) {
    if (from == Current) offset += m_position;
    if (from == End) offset += m_length;
    m_position = std::max(0L, offset);
}

ByteVector TagFileStream::readBlock(unsigned long length) {
    if (m_position >= m_length) return {};
    const long wanted = std::min<unsigned long>(length, m_length - m_position);
    // A damaged size field could otherwise ask for a huge amount of memory.
    if (wanted > largestBlock) throw std::length_error("Too much to read at once");
    ByteVector block(static_cast<unsigned>(wanted), 0);
    char* target = block.data();

    long start = 0;
    for (const Piece& piece : m_pieces) {
        // The part that this piece shares with the wanted range. With pieces of 10, 6 and 86
        // bytes, reading 6 bytes at 8 takes 2 from the end of the first and 4 from the start of
        // the second, which go to `target` + 2.
        const long from = std::max(m_position, start),
                   to = std::min(m_position + wanted, start + piece.length);
        if (from < to) {
            char* part = target + (from - m_position);
            if (piece.isNew())
                std::memcpy(part, piece.bytes.data() + (from - start), to - from);
            else
                readOpened(piece.offset + (from - start), part, to - from);
        }
        start += piece.length;
        if (start >= m_position + wanted) break;
    }
    m_position += wanted;
    return block;
}

ByteVector TagFileStream::readPicture(unsigned long length) {
    const long end = m_position + long(length);
    const ByteVector picture = readBlock(m_isSkimming ? std::min(length, skimmedLength) : length);
    // The position moves behind the whole picture even if only its beginning was read, so that the
    // caller finds what follows in the right place.
    seek(end);
    return picture;
}

void TagFileStream::readOpened(long offset, char* target, long length) {
    const auto isInWindow = [&] {
        return offset >= m_windowOffset && offset + length <= m_windowOffset + long(m_window.size());
    };
    if (!isInWindow()) {
        // Anything longer gains little from the window and goes straight to its target. What is
        // left fits into a window that begins at its offset.
        if (length > windowSize / 2) {
            readAt(m_file, offset, target, length);
            return;
        }
        m_windowOffset = offset;
        m_window.resize(std::min(windowSize, m_identity.size - offset));
        if (!readAt(m_file, offset, m_window.data(), m_window.size())) m_window.clear();
        // The window is empty after a failed read; the target then keeps the zeros that
        // `readBlock` filled it with.
        if (!isInWindow()) return;
    }
    std::memcpy(target, m_window.data() + (offset - m_windowOffset), length);
}

// Editing

void TagFileStream::writeBlock(const ByteVector& data) {
    // Replaces as many bytes as it writes. At the end of the file fewer are left to replace, and
    // the file grows: 5 bytes at 98 of 100 replace 2 and make it 103 long.
    edit(m_position, data.size(), data);
    m_position += data.size();
}

void TagFileStream::insert(const ByteVector& data, unsigned long start, unsigned long replace) {
    edit(start, replace, data);
    m_position = start + data.size();
}

void TagFileStream::removeBlock(unsigned long start, unsigned long length) {
    edit(start, length, {});
}

void TagFileStream::truncate(long length) {
    // Can only shorten: a length behind the end makes `edit` throw.
    edit(length, m_length - length, {});
}

void TagFileStream::edit(long start, long length, const ByteVector& bytes) {
    if (start < 0 || start > m_length) throw std::out_of_range("An edit behind the end of the file");
    length = std::clamp(length, 0L, m_length - start);
    // The front is split first: the second split happens at or behind it and leaves `first` valid.
    // Replacing 4 bytes at 10 by 6 in a fresh file of 100 gives pieces of 10, 4 and 86, then 10, 6
    // and 86, and a length of 102.
    const std::size_t first = splitAt(start), last = splitAt(start + length);
    m_pieces.erase(m_pieces.begin() + first, m_pieces.begin() + last);
    m_length += long(bytes.size()) - length;
    if (bytes.isEmpty()) return;

    // Long tables are rewritten number by number: these must not become a piece each.
    if (first > 0 && m_pieces[first - 1].isNew()) {
        m_pieces[first - 1].bytes.append(bytes);
        m_pieces[first - 1].length += bytes.size();
    } else {
        m_pieces.insert(m_pieces.begin() + first, {long(bytes.size()), -1, bytes});
    }
}

// Answers the index of the piece that begins there.
std::size_t TagFileStream::splitAt(long position) {
    std::size_t index = 0;
    // Needs a position within the length. 0 gives index 0, and the full length gives the number of
    // pieces, so `edit` can also add at the end.
    for (; position > 0; ++index) {
        Piece& piece = m_pieces[index];
        if (position < piece.length) {
            Piece rest = {piece.length - position, piece.isNew() ? -1 : piece.offset + position, {}};
            if (piece.isNew()) {
                rest.bytes = piece.bytes.mid(position);
                piece.bytes = piece.bytes.mid(0, position);
            }
            // Has to be set before the insertion, which may move the pieces and leave the
            // reference dangling.
            piece.length = position;
            m_pieces.insert(m_pieces.begin() + index + 1, std::move(rest));
            return index + 1;
        }
        position -= piece.length;
    }
    return index;
}

// Saving

bool TagFileStream::commit() {
    // While skimming, pictures may have been read in part, and saving could write them back cut
    // short. `keepSmallMoves` must run before the question whether overwriting is enough, because
    // it turns moved stretches into new bytes.
    if (m_isSkimming || readOnly() || !keepSmallMoves()) return false;
    if (onlyOverwrites()) {
        if (!overwrite()) return false;
        start();
    } else {
        if (!writeAnew()) return false;
        // The path now leads to another file than the open one, so `start` alone would not do.
        reopen();
    }
    return isOpen();
}

bool TagFileStream::commitRepair(const Check& isGood) {
    // Writes a new file even where overwriting would do, since the damaged one has to survive
    // unchanged.
    if (readOnly() || !writeAnew(isGood)) return false;
    reopen();
    return isOpen();
}

// True when every stretch of the opened file stays where it is. That holds for most changes: the tags have
// room to grow, or stand behind the sound.
bool TagFileStream::onlyOverwrites() const {
    long start = 0;
    for (const Piece& piece : m_pieces) {
        if (!piece.isNew() && piece.offset != start) return false;
        start += piece.length;
    }
    return true;
}

// What stands behind a tag at the end of the file is soon rewritten along with it.
bool TagFileStream::keepSmallMoves() {
    const auto forEachMoved = [&](auto&& visitor) {
        long start = 0;
        for (Piece& piece : m_pieces) {
            if (!piece.isNew() && piece.offset != start) visitor(piece);
            start += piece.length;
        }
    };
    long moved = 0;
    forEachMoved([&](const Piece& piece) { moved += piece.length; });
    // Too much to hold in memory. The pieces stay as they are, and `commit` goes on to write the
    // whole file anew.
    if (moved > largestSmallMove) return true;
    bool isRead = true;
    forEachMoved([&](Piece& piece) {
        ByteVector bytes(unsigned(piece.length), 0);
        isRead &= readAt(m_file, piece.offset, bytes.data(), piece.length);
        // The same bytes, now held as new ones. If a tag grows by 10 bytes with 32 bytes behind
        // it, those 32 are read here and can be written in place at their new position.
        piece = {piece.length, -1, bytes};
    });
    return isRead;
}

bool TagFileStream::overwrite() {
    VQFileHandle opened;
    if (!m_canWrite) opened.Reset(::open(m_path.c_str(), O_RDWR | O_CLOEXEC));
    const VQFileHandle& file = m_canWrite ? m_file : opened;
    // Must stand before the first write: the pieces describe the file as it was opened and would
    // spoil a changed one.
    if (!file.isopen() || !isStillTheOpenedFile()) return false;

    struct Change {
        long start;
        const ByteVector* bytes;
        std::string old;
    };
    std::vector<Change> changes;
    long start = 0;
    for (const Piece& piece : m_pieces) {
        if (piece.isNew()) {
            // Where the new bytes reach beyond the old end there is less to keep: 30 bytes at 90
            // of 100 have 10 old ones beneath them.
            const long oldLength = std::clamp(m_identity.size - start, 0L, piece.length);
            std::string old(oldLength, '\0');
            if (!readAt(file, start, old.data(), oldLength)) return false;
            changes.push_back({start, &piece.bytes, std::move(old)});
        }
        start += piece.length;
    }
    // What a shorter file loses at its end. All old bytes are in memory before anything is
    // written, so a failed read leaves the file untouched.
    std::string cutOff(std::max(0L, m_identity.size - m_length), '\0');
    if (!readAt(file, m_length, cutOff.data(), cutOff.size())) return false;

    // From the end, for only there the disk may turn out to be full.
    const bool written =
        std::all_of(changes.rbegin(), changes.rend(),
                    [&](const Change& change) {
                        return writeAt(file, change.start, change.bytes->data(), change.bytes->size());
                    }) &&
        (m_length >= m_identity.size || ftruncate(file.descriptor(), m_length) == 0);
    if (written) return true;

    // Puts everything back, whether or not its write was reached, and then takes away what had
    // grown beyond the old size.
    for (const Change& change : changes) writeAt(file, change.start, change.old.data(), change.old.size());
    writeAt(file, m_length, cutOff.data(), cutOff.size());
    [[maybe_unused]] const int result = ftruncate(file.descriptor(), m_identity.size);
    return false;
}

// Keeps the old file when there is a check.
bool TagFileStream::writeAnew(const Check& isGood) {
    std::error_code error;
    // Follows symbolic links, so that the file itself is replaced and not the link to it.
    const std::string target = std::filesystem::canonical(m_path, error);
    if (error) return false;
    std::string path = VQTempFileCreateInFolder(VQPath::GetFolderFromPath(target), ".tmp");
    if (path.empty()) path = VQTempFileCreate();
    if (path.empty()) return false;
    const VQScopedFileRemove remover(path);

    VQFileHandle file(::open(path.c_str(), O_WRONLY | O_CLOEXEC));
    if (!file.isopen() || !writeAllTo(file)) return false;
    // Otherwise a power failure may leave neither the old bytes nor the new ones.
    if (fdatasync(file.descriptor()) != 0) return false;
    // The check of the new file may take a while, so the old one is compared after it, right
    // before the exchange.
    return (!isGood || isGood(path)) && isStillTheOpenedFile() &&
           replaceFile(target, path, isGood ? nameForOld(target) : std::string());
}

bool TagFileStream::writeAllTo(VQFileHandle& target) {
    // The block is empty only for an empty file, which has no pieces; otherwise each round below
    // moves on by at least one byte.
    std::vector<char> block(std::min(copyBlockSize, m_length));
    for (const Piece& piece : m_pieces) {
        if (piece.isNew()) {
            if (target.Write(piece.bytes.data(), piece.length) != std::size_t(piece.length)) return false;
            continue;
        }
        for (long done = 0; done < piece.length;) {
            const long count = std::min<long>(block.size(), piece.length - done);
            if (!readAt(m_file, piece.offset + done, block.data(), count)) return false;
            if (target.Write(block.data(), count) != std::size_t(count)) return false;
            done += count;
        }
    }
    return true;
}
