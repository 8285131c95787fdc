#include "tags/TagFileStream.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <stdexcept>
#include <thread>

#include "files/FileRename.h"
#include "files/FileReplace.h"
#include "files/SaveInProgress.h"
#include "files/SaveJournal.h"
#include "jobs/Disk.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr long windowSize = 8 * 1024, windowOfSlowDisk = 128 * 1024; // holds nearly all of a tag
constexpr long tailSize = 1024;
constexpr long copyBlockSize = 256 * 1024;
constexpr long largestSmallMove = 64 * 1024;
constexpr long shortFile = 1024 * 1024; // is written anew in no time
constexpr long largestOverwrite = 32 * 1024 * 1024;
constexpr unsigned long skimmedLength = 32 * 1024; // has the size of nearly every picture
constexpr long largestBlock = 512 * 1024 * 1024;   // no tag is that large

// Throws FileError where the disk does not answer: nobody may take what is missing for zeros.
void readAt(const VQFileHandle& file, long offset, char* target, long length) {
    errno = 0;
    if (file.ReadAt(offset, target, std::size_t(length)) == std::size_t(length)) return;
    errno ? throw FileError::ofSystem() : throw FileInUse(); // it was longer a moment ago
}

} // namespace

TagFileStream::TagFileStream(std::string path, Mode mode) : m_path(std::move(path)), m_mode(mode) {
    mode == ForReading ? openForReading() : openForSaving();
    start();
}

void TagFileStream::reopen() {
    release();
    m_openedAt = FileStamp::beforeAllToCome();
    openForReading();
    start();
}

void TagFileStream::openForReading() {
    SaveJournal::shared().finishInterrupted(m_path);
    m_file = m_place ? m_place->open(O_RDONLY)
                     : VQFileHandle(openWithoutWaiting(AT_FDCWD, m_path.c_str(), O_RDONLY));
}

// When another file has taken the place meanwhile, that one counts.
void TagFileStream::openForSaving() {
    if (!SaveJournal::shared().finishInterrupted(m_path))
        throw FileError("The last save was cut off, and the disk does not take it back.");
    if (!m_place) m_place.emplace(m_mode == ForSaving ? m_path : FilePlace::resolve(m_path));
    FileStamp stamp;
    do {
        stamp = m_place->stamp();
        m_lock = {};
        m_lock = SaveLock(stamp);
        m_file = m_place->open(O_RDONLY);
        if (!m_file.isopen()) throw FileError::ofSystem();
    } while (!FileStamp(m_file).isOfSameFile(stamp));
    if (readOnly()) throw FileError::ofSystem();
    m_lease.emplace(m_file, FileLease::Writers);
    if (m_lease->isRefused()) throw FileInUse();
    const FileStamp opened(m_file);
    while (opened.isOfThisMoment()) // else the next change would not show
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    if (FileStamp(m_file) != opened) throw FileInUse();
}

// Its own use would be in the way of others.
void TagFileStream::release() {
    m_lease.reset();
    m_file.Close();
    m_lock = {};
}

void TagFileStream::start() {
    m_pieces.clear();
    m_windows = {};
    m_position = 0;
    m_stamp = m_file.isopen() ? FileStamp(m_file) : FileStamp();
    if (!m_stamp.isOrdinary()) m_file.Close();
    m_length = m_file.isopen() ? m_stamp.size : 0;
    if (m_length > 0) m_pieces.push_back({m_length, 0, {}});
}

std::string TagFileStream::realPath() const {
    if (m_mode == ForSaving) return m_path; // a link in there would not have been followed
    const std::string path = FilePlace::pathOf(m_file);
    return path.empty() ? FilePlace::resolve(m_path) : path;
}

bool TagFileStream::readOnly() const {
    if (!m_isReadOnly) m_isReadOnly = !isOpen() || faccessat(AT_FDCWD, m_path.c_str(), W_OK, AT_EACCESS) != 0;
    return *m_isReadOnly;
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
    if (wanted > largestBlock) throw std::length_error("Too much to read at once");
    ByteVector block(static_cast<unsigned>(wanted), 0);
    read(m_position, block.data(), wanted);
    m_position += wanted;
    return block;
}

void TagFileStream::read(long position, char* target, long length) {
    long start = 0;
    for (const Piece& piece : m_pieces) {
        const long from = std::max(position, start), to = std::min(position + length, start + piece.length);
        if (from < to) {
            char* part = target + (from - position);
            if (piece.isNew())
                std::memcpy(part, piece.bytes.data() + (from - start), to - from);
            else
                readOpened(piece.offset + (from - start), part, to - from);
        }
        start += piece.length;
        if (start >= position + length) break;
    }
}

ByteVector TagFileStream::readPicture(unsigned long length) {
    const long end = m_position + long(length);
    const ByteVector picture = readBlock(m_isSkimming ? std::min(length, skimmedLength) : length);
    seek(end);
    return picture;
}

void TagFileStream::readOpened(long offset, char* target, long length) {
    const auto holdsAll = [&](const Window& window) {
        return offset >= window.offset && offset + length <= window.offset + long(window.bytes.size());
    };
    auto window = std::ranges::find_if(m_windows, holdsAll);
    if (window == m_windows.end()) {
        const long size = Disk::Reader::isSlow() ? windowOfSlowDisk : windowSize;
        if (length > size / 2) {
            readAt(m_file, offset, target, length);
            return;
        }
        // Several small tags may stand at the end, and those in front are read on afterwards.
        const long tail = std::max(m_stamp.size - tailSize, 0L), start = std::min(offset, tail);
        window = m_windows.begin() + (offset >= tail);
        std::vector<char> bytes = std::move(window->bytes);
        bytes.resize(std::size_t(std::min(size, m_stamp.size - start)));
        readAt(m_file, start, bytes.data(), long(bytes.size()));
        *window = {start, std::move(bytes)};
    }
    std::memcpy(target, window->bytes.data() + (offset - window->offset), length);
}

// Editing

void TagFileStream::writeBlock(const ByteVector& data) {
    edit(m_position, data.size(), data);
    m_position += data.size();
}

void TagFileStream::insert(const ByteVector& data, TagLibPlace start, unsigned long replace) {
    edit(long(start), replace, data);
    m_position = long(start) + data.size();
}

void TagFileStream::removeBlock(TagLibPlace start, unsigned long length) {
    edit(long(start), length, {});
}

void TagFileStream::truncate(long length) {
    edit(length, m_length - length, {});
}

void TagFileStream::edit(long start, long length, const ByteVector& bytes) {
    if (start < 0 || start > m_length) throw std::out_of_range("An edit behind the end of the file");
    length = std::clamp(length, 0L, m_length - start);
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
    for (; position > 0; ++index) {
        Piece& piece = m_pieces[index];
        if (position < piece.length) {
            Piece rest = {piece.length - position, piece.isNew() ? -1 : piece.offset + position, {}};
            if (piece.isNew()) {
                rest.bytes = piece.bytes.mid(position);
                piece.bytes = piece.bytes.mid(0, position);
            }
            piece.length = position;
            m_pieces.insert(m_pieces.begin() + index + 1, std::move(rest));
            return index + 1;
        }
        position -= piece.length;
    }
    return index;
}

// Saving

void TagFileStream::commit() {
    const bool isUnchanged = m_pieces.size() <= 1 && m_length == m_stamp.size &&
                             (m_pieces.empty() || m_pieces.front().offset == 0);
    if (isUnchanged) return;
    const SaveInProgress inProgress;
    reserve();
    if (m_length > shortFile) keepSmallMoves();
    if (movedLength() > 0 || !overwrite()) replace();
    reopen();
    if (!isOpen()) throw FileError::ofSystem(); // nor has the disk taken anything
}

void TagFileStream::commitRepair(const Check& isGood) {
    const SaveInProgress inProgress;
    reserve();
    FileReplacement repaired(*m_place);
    writeAllTo(repaired);
    if (!isGood(FilePlace::linkTo(repaired.file()))) throw FileError("The file is too damaged.");
    const FilePlace old = placeForOld(*m_place);
    FileReplacement copy(old, FileReplacement::NewFile);
    copy.copy(m_file);
    copy.create();
    try {
        replaceBy(repaired);
    } catch (const FileError&) {
        unlinkat(old.folder(), old.name().c_str(), 0);
        throw;
    }
    reopen();
}

// Nobody may have changed it since it was read.
void TagFileStream::reserve() {
    if (m_lease) return;
    openForSaving();
    if (FileStamp(m_file) != m_stamp) throw FileInUse();
}

void TagFileStream::replace() {
    const auto write = [this](FileReplacement::Kind kind) {
        FileReplacement replacement(*m_place, kind);
        writeAllTo(replacement);
        replaceBy(replacement);
    };
    try {
        write(FileReplacement::OfOldFile);
    } catch (const HomeIsFull&) { // together with others
        release();
        reserve();
        write(FileReplacement::OfOldFileAlone);
    }
}

void TagFileStream::replaceBy(FileReplacement& replacement) {
    m_lease.reset();
    m_file.Close(); // else somebody has it open
    replacement.replace(m_stamp);
    SaveJournal::shared().addNew(*m_place, m_stamp);
}

// Mostly every stretch of the opened file stays where it is: the tags have room to grow, or stand behind the
// sound.
long TagFileStream::movedLength() const {
    long start = 0, moved = 0;
    for (const Piece& piece : m_pieces) {
        if (piece.isMovedTo(start)) moved += piece.length;
        start += piece.length;
    }
    return moved;
}

// What stands behind a tag at the end of the file is soon rewritten along with it.
void TagFileStream::keepSmallMoves() {
    if (movedLength() > largestSmallMove) return;
    long start = 0;
    for (Piece& piece : m_pieces) {
        if (piece.isMovedTo(start)) {
            piece.bytes.resize(unsigned(piece.length));
            readAt(m_file, piece.offset, piece.bytes.data(), piece.length);
            piece.offset = -1;
        }
        start += piece.length;
    }
}

// Only the blocks that differ are written: what is not touched cannot be harmed. False when that has to be
// done in another way.
bool TagFileStream::overwrite() {
    constexpr std::int64_t size = FileChange::blockSize;
    FileChange change{m_length};
    const auto add = [&](std::int64_t from, std::int64_t to) {
        from = from / size * size;
        if (!change.stretches.empty()) {
            const auto& [start, length] = change.stretches.back();
            from = std::max(from, start + length);
        }
        if (from < to) change.stretches.push_back({from, FileChange::endOfBlocks(to) - from});
    };
    long start = 0;
    for (const Piece& piece : m_pieces) {
        if (piece.isNew() && piece.length > largestOverwrite) return false;
        if (piece.isNew()) add(start, start + piece.length);
        start += piece.length;
    }
    add(m_length, std::min(m_stamp.size, FileChange::endOfBlocks(m_length)));
    change.read = [this](long from, char* target, long length) { read(from, target, length); };
    if (putsChangedBlocksElsewhere(m_file)) {
        change.keepWhatDiffersFrom(m_file);
        if (!change.isWrittenAtOnce(m_stamp.size)) return changeClone(change);
    }
    m_lease.reset();
    VQFileHandle file = m_place->open(O_RDWR);
    if (!file.isopen()) return false;
    m_file = std::move(file);
    return SaveJournal::shared().write(*m_place, m_file, m_stamp, std::move(change)) ==
           SaveJournal::Result::Written;
}

// For a song that would be torn in its place when the disk is full, since taking that back needs room, too.
bool TagFileStream::changeClone(const FileChange& change) {
    FileReplacement replacement(*m_place);
    if (!replacement.clone(m_file)) return false;
    if (!change.write(replacement.file())) replacement.refuse();
    replaceBy(replacement);
    return true;
}

void TagFileStream::writeAllTo(FileReplacement& target) {
    VQFileHandle& file = target.file();
    // A few bytes can claim to be a long song, which would fill the disk before it fails.
    if (fallocate(file.descriptor(), FALLOC_FL_KEEP_SIZE, 0, m_length) != 0 && errno == ENOSPC)
        target.refuse();
    std::vector<char> block(std::size_t(std::min(copyBlockSize, m_length)));
    const auto write = [&](const char* bytes, long count) {
        if (file.Write(bytes, std::size_t(count)) != std::size_t(count)) target.refuse();
    };
    for (const Piece& piece : m_pieces) {
        if (piece.isNew()) {
            write(piece.bytes.data(), piece.length);
            continue;
        }
        for (long done = 0; done < piece.length;) {
            const long count = std::min(long(block.size()), piece.length - done);
            readAt(m_file, piece.offset + done, block.data(), count);
            write(block.data(), count);
            done += count;
        }
    }
}

} // namespace lorimel
