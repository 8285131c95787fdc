/*
 * Keeps a list of the chunks in a RIFF, RF64, BW64 or FORM file and edits them in the file itself.
 * The constructor reads the list; write and append then change file and list together and finish
 * with the size of the container. Starts in the list are places in the file, so whatever inserts
 * or removes bytes must also shift the chunks behind. Sizes beyond 32 bits are kept in the "ds64"
 * chunk, whose place decides how sizes are read and written. A last chunk that is cut off stays
 * out of the list until makeWhole adds it.
 */
#include "tags/RIFFChunks.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <stdexcept>

#include "filetypes/AudioFormat.h"
#include "tags/Bytes.h"

namespace lorimel {

using TagLib::ByteVector;

namespace {

constexpr long fileHeadSize = 12, chunkHeadSize = 8;
// With more bytes than this behind a chunk, a change tries not to move them. The unknown size in a
// "data" chunk means that the real one stands in "ds64".
constexpr long longestMove = 64 * 1024, unknownSize = 0xFFFFFFFF;
// Counted from m_longSizesAt, where the size of the whole container takes the first eight bytes.
constexpr long soundSizeAt = 8, sampleCountAt = 16; // behind the size of an RF64 file
constexpr std::size_t mostChunks = 10'000;          // no recording has that many

// Others allow these signs.
bool isChunkId(const ByteVector& id) {
    return id.size() == 4 &&
           std::all_of(id.begin(), id.end(), [](unsigned char byte) { return byte >= 32 && byte <= 127; });
}

// Such tags may stand behind the container.
bool isOtherTag(const ByteVector& id) {
    return id.startsWith("TAG") || id == "APET" || id == "LYRI";
}

} // namespace

// A file with another head is left at once, without type or chunks being read.
RIFFChunks::RIFFChunks(TagFileStream& stream, Container container)
    : m_stream(stream), m_isBigEndian(container == FORM) {
    m_stream.seek(0);
    const ByteVector head = m_stream.readBlock(fileHeadSize);
    const bool isLong = head.startsWith("RF64") || head.startsWith("BW64");
    const bool isMeant = container == FORM ? head.startsWith("FORM") : isLong || head.startsWith("RIFF");
    if (head.size() != fileHeadSize || !isMeant) return;
    m_type = head.mid(8);
    // A long file has its real size elsewhere, so it is treated here like one without a size,
    // which reaches to the end of the file.
    const long size = isLong ? 0 : head.toUInt(4u, m_isBigEndian);
    // Has to be known before readAll, which needs it for the size of the sound. The content of
    // "ds64" starts at 12 + 8 = 20.
    if (isLong && m_stream.readBlock(4) == "ds64") m_longSizesAt = fileHeadSize + chunkHeadSize;
    const long declaredEnd =
        size == 0 ? m_stream.length() : std::min(size + chunkHeadSize, m_stream.length());
    readAll();
    // What the container claims behind the last chunk is remembered, so that updateSize goes on
    // counting it. With a size of 1000 it ends at 1008; if the chunks end at 908, 100 bytes are
    // unread, and 908 + 100 - 8 gives 1000 again.
    m_unreadSize = std::max(0L, declaredEnd - end());
}

long RIFFChunks::end() const {
    return m_chunks.empty() ? fileHeadSize : m_chunks.back().end();
}

void RIFFChunks::readAll() {
    for (long position = fileHeadSize; position + chunkHeadSize <= m_stream.length();) {
        m_stream.seek(position);
        const ByteVector head = m_stream.readBlock(chunkHeadSize);
        Chunk chunk = {head.mid(0, 4), position + chunkHeadSize, long(head.toUInt(4u, m_isBigEndian)), false};
        const bool isChunk = isChunkId(chunk.id);
        if (m_longSizesAt > 0 && chunk.id == "data" && chunk.size == unknownSize)
            chunk.size = longNumber(soundSizeAt);
        // Comes before the check of the end, since a tag with a wrong size may fit once it is
        // mended.
        mendSizeOfTag(chunk);
        if (!isChunk || chunk.end() > m_stream.length()) {
            // A "data" chunk of size 0 followed by no chunk is a recording whose size was not
            // filled in. Taken off the list, it lets makeWhole start at its head and give it all
            // that follows.
            const bool isUnfinished =
                !m_chunks.empty() && m_chunks.back().id == "data" && m_chunks.back().size == 0;
            if (isUnfinished) m_chunks.pop_back();
            // Bytes that are no chunk, or another tag, do not make the file incomplete. A proper
            // id whose size passes the end of the file does.
            m_isWhole = !isUnfinished && (!isChunk || isOtherTag(chunk.id));
            m_claimsTooMuch = !m_isWhole && !isUnfinished && chunk.id != "data" && chunk.id != "SSND";
            return;
        }
        // Has to be set before the end is used, because the next chunk starts behind the fill
        // byte.
        chunk.isFilledUp = hasFillByte(chunk);
        position = chunk.end();
        m_chunks.push_back(std::move(chunk));
        if (m_chunks.size() > mostChunks) throw std::length_error("Too many chunks");
    }
}

// A tag tells its own length, and others read it by that.
void RIFFChunks::mendSizeOfTag(Chunk& chunk) {
    if (chunk.id != "ID3 " && chunk.id != "id3 ") return;
    const auto isEnd = [&](long position) {
        // Both places are tried because a fill byte may stand between the chunks.
        return std::ranges::any_of(std::array{position, position + 1},
                                   [&](long each) { return each == m_stream.length() || isChunkAt(each); });
    };
    // A size that leads to the next chunk or to the end of the file is believed, whatever the tag
    // says.
    if (isEnd(chunk.end())) return;
    m_stream.seek(chunk.start);
    auto size = long(VQID3v2TagSize(viewOf(m_stream.readBlock(16))));
    // Others also read one that claims more than an AIFF file has: the end of the file may have cut it off. A
    // WAV file is repaired then.
    const long rest = m_stream.length() - chunk.start;
    const bool isTooLong = m_isBigEndian && chunk.size > rest;
    const bool isBehindSound = std::ranges::find(m_chunks, ByteVector("SSND"), &Chunk::id) != m_chunks.end();
    if (isTooLong && isBehindSound) size = std::min(size, rest);
    // The length from the tag must pass the same test: if a chunk of 1000 leads nowhere but the
    // tag tells 1010 and a chunk starts there, 1010 is taken. Only a tag that was too long behind
    // the sound is spared the test.
    if (size == 0 || size > rest || !(isTooLong || isEnd(chunk.start + size))) return;
    chunk.size = size;
    // Changes the file already while it is read. Four bytes replace four, so nothing moves.
    m_stream.insert(number(std::uint32_t(size)), chunk.start - 4, 4);
}

// Only for files with "ds64", whose numbers have the lowest byte first. A negative one counts as
// 0.
long RIFFChunks::longNumber(long at) const {
    m_stream.seek(m_longSizesAt + at);
    return std::max(0LL, m_stream.readBlock(8).toLongLong(false));
}

void RIFFChunks::setSoundSize(long size) {
    // The old numbers must be read before they are overwritten. 4000 bytes for 1000 samples make 4
    // bytes each, so a new size of 6000 gives 1500 samples.
    const long bytesOfSample = longNumber(soundSizeAt) / std::max(1L, longNumber(sampleCountAt));
    const ByteVector samples = ByteVector::fromLongLong(bytesOfSample > 0 ? size / bytesOfSample : 0, false);
    m_stream.insert(ByteVector::fromLongLong(size, false) + samples, m_longSizesAt + soundSizeAt, 16);
}

// Some programs leave the byte out, or have one where none belongs.
bool RIFFChunks::hasFillByte(const Chunk& chunk) {
    const long position = chunk.end();
    // An even chunk has such a byte only if it ends at an odd place and the next chunk is found
    // one byte later, not directly behind it.
    if (chunk.size % 2 == 0) return position % 2 != 0 && !isChunkAt(position) && isChunkAt(position + 1);
    m_stream.seek(position);
    const ByteVector next = m_stream.readBlock(1);
    // For an odd chunk a zero is enough, and so is any byte unless a chunk starts right here and
    // none after it. At the end of the file there is none.
    return !next.isEmpty() && (next[0] == 0 || isChunkAt(position + 1) || !isChunkAt(position));
}

// The end of the file may have cut off a tag.
bool RIFFChunks::isChunkAt(long position) {
    m_stream.seek(position);
    const ByteVector head = m_stream.readBlock(chunkHeadSize);
    if (head.startsWith("ID3 ")) return true;
    return isChunkId(head.mid(0, 4)) &&
           position + chunkHeadSize + head.toUInt(4u, m_isBigEndian) <= m_stream.length();
}

ByteVector RIFFChunks::content(const Chunk& chunk) const {
    m_stream.seek(chunk.start);
    return m_stream.readBlock(chunk.size);
}

bool RIFFChunks::startsWith(const Chunk& chunk, const char* bytes) const {
    m_stream.seek(chunk.start);
    // A chunk shorter than the bytes asked for gives fewer of them and so does not match.
    return m_stream.readBlock(std::min(chunk.size, long(std::strlen(bytes)))) == bytes;
}

// Gives the cut off chunk everything up to the end of the file and enters it in the list. The size
// of the container is not corrected until the next write or append.
void RIFFChunks::makeWhole() {
    if (m_isWhole) return;
    m_stream.seek(end());
    const ByteVector head = m_stream.readBlock(chunkHeadSize);
    const long start = end() + chunkHeadSize, size = m_stream.length() - start;
    // The mark for a long size stays in place. The next updateSize finds that "ds64" tells another
    // size and corrects it there.
    const bool hasLongSize =
        m_longSizesAt > 0 && head.startsWith("data") && head.toUInt(4u, false) == unknownSize;
    if (!hasLongSize) // More than that cannot be told. `updateSize` will refuse it.
        m_stream.insert(number(std::uint32_t(std::min(size, unknownSize))), start - 4, 4);
    m_chunks.push_back({head.mid(0, 4), start, size, false});
    m_isWhole = true;
    m_unreadSize = 0;
}

// Reads the file anew and compares, to find out whether it still holds the chunks this list
// describes.
void RIFFChunks::check() const {
    if (RIFFChunks(m_stream, m_isBigEndian ? FORM : RIFF).m_chunks != m_chunks)
        throw FileError("The file is too damaged.");
}

// Only the id changes. Size and content stay, so that the chunks behind are still found.
void RIFFChunks::disable(Chunk& chunk) {
    chunk.id = "JUNK";
    m_stream.insert(chunk.id, chunk.start - chunkHeadSize, chunk.id.size());
}

ByteVector RIFFChunks::number(std::uint32_t value) const {
    return ByteVector::fromUInt(value, m_isBigEndian);
}

// Without the byte behind an odd chunk other programs do not find the next ones.
void RIFFChunks::fillUp() {
    long added = 0;
    for (Chunk& chunk : m_chunks) {
        // Moves by the bytes added so far, before the end of this chunk is used. After two odd
        // chunks without the byte, the third one starts 2 later.
        chunk.start += added;
        if (chunk.size % 2 == 0 || chunk.isFilledUp) continue;
        m_stream.insert(ByteVector(1, '\0'), chunk.end(), 0);
        chunk.isFilledUp = true;
        ++added;
    }
}

// Empty content removes the chunk. Other content is written in place when its size is the same or
// little stands behind it; otherwise the old chunk goes and a new one is inserted further on.
void RIFFChunks::write(std::size_t index, const ByteVector& content) {
    fillUp();
    Chunk& chunk = m_chunks[index];
    if (!content.isEmpty() &&
        (chunk.size == long(content.size()) || m_stream.length() - chunk.end() <= longestMove)) {
        ByteVector bytes = number(content.size()) + content;
        // With the same size the fill byte stays as it was, even an unusual one behind an even
        // chunk, so that nothing behind moves.
        const bool isFilledUp =
            chunk.size == long(content.size()) ? chunk.isFilledUp : content.size() % 2 != 0;
        if (isFilledUp) bytes.append('\0');
        // The id stays in the file, and writing starts at the four bytes of the size.
        const long oldEnd = chunk.end(), start = chunk.start - 4;
        m_stream.insert(bytes, start, oldEnd - start);
        chunk = {chunk.id, chunk.start, long(content.size()), isFilledUp};
        for (std::size_t i = index + 1; i < m_chunks.size(); ++i) m_chunks[i].start += chunk.end() - oldEnd;
    } else {
        // A copy, because remove erases the chunk or changes its id to "JUNK".
        const ByteVector id = chunk.id;
        remove(index);
        // After remove the index is at the disabled chunk or the one that followed, so the search
        // covers all that stand behind the old place. Without another of the kind the new chunk
        // goes to the end.
        if (!content.isEmpty()) insert(nextOfKind(id, content, index), id, content);
    }
    updateSize();
}

// Of two chunks that say the same, readers believe the first.
std::size_t RIFFChunks::nextOfKind(const ByteVector& id, const ByteVector& content, std::size_t index) const {
    constexpr unsigned kindSize = 3; // "ID3", or enough of "INFO"
    const std::string kind(content.data(), std::min(content.size(), kindSize));
    while (index < m_chunks.size() &&
           (m_chunks[index].id != id || !startsWith(m_chunks[index], kind.c_str())))
        ++index;
    return index;
}

void RIFFChunks::remove(std::size_t index) {
    Chunk& chunk = m_chunks[index];
    // The sound need not move when an empty chunk takes the place.
    if (!m_isBigEndian && m_stream.length() - chunk.end() > longestMove) {
        m_stream.insert(ByteVector(unsigned(chunk.size), '\0'), chunk.start, chunk.size);
        return disable(chunk);
    }
    // Includes the fill byte, which would otherwise be left between the chunks.
    const long start = m_chunks[index].start - chunkHeadSize, length = m_chunks[index].end() - start;
    m_stream.removeBlock(start, length);
    m_chunks.erase(m_chunks.begin() + index);
    for (; index < m_chunks.size(); ++index) m_chunks[index].start -= length;
}

void RIFFChunks::append(const ByteVector& id, const ByteVector& content) {
    // The new chunk has to start behind the fill byte of the last one.
    fillUp();
    insert(m_chunks.size(), id, content);
    updateSize();
}

// Leaves the size of the container to the caller, so that write can remove and insert before it is
// set once.
void RIFFChunks::insert(std::size_t index, const ByteVector& id, const ByteVector& content) {
    const long position = index < m_chunks.size() ? m_chunks[index].start - chunkHeadSize : end();
    ByteVector bytes = id;
    bytes.append(number(content.size()));
    bytes.append(content);
    if (content.size() % 2 != 0) bytes.append('\0');
    m_stream.insert(bytes, position, 0);
    m_chunks.insert(m_chunks.begin() + long(index),
                    {id, position + chunkHeadSize, long(content.size()), content.size() % 2 != 0});
    while (++index < m_chunks.size()) m_chunks[index].start += long(bytes.size());
}

void RIFFChunks::updateSize() {
    // The size leaves out the first 8 bytes of the file, its id and the size itself.
    const long size = std::max(0L, end() + m_unreadSize - chunkHeadSize);
    if (m_longSizesAt > 0) {
        m_stream.insert(ByteVector::fromLongLong(size, false), m_longSizesAt, 8);
        // Some readers take that of the sound from there even when its chunk tells another one.
        const auto sound = std::ranges::find(m_chunks, ByteVector("data"), &Chunk::id);
        // When the sizes agree, the stored number of samples is left alone and not calculated
        // anew.
        if (sound != m_chunks.end() && sound->size != longNumber(soundSizeAt)) setSoundSize(sound->size);
        return;
    }
    if (size > unknownSize) throw FileError("The file is too large for its format.");
    m_stream.insert(number(std::uint32_t(size)), 4, 4);
}

} // namespace lorimel
