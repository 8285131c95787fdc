/*
 * Keeps a growing run of bytes with a shared position for reading and writing. Writes first make
 * room, then copy, then advance the position, and the size follows when the position passes it.
 * All growth ends in `reserve`, which also moves wrapped memory into an own block. The position
 * stays within the capacity, because the room left is computed by an unsigned subtraction.
 */
#include "agreed/Buffer.h"

#include <QtEndian>
#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <limits>

#include "text/CompressedBlock.h"

namespace lorimel {

namespace {

constexpr std::size_t blockStep = 16, spareBytes = 15;
// Low enough that a position, a count and a quarter on top can be added without overflow.
constexpr std::size_t maximumCount = std::numeric_limits<std::ptrdiff_t>::max() / 2;

[[noreturn]] void throwOutOfMemory(std::size_t count) {
    throw VQBufferException(
        1, "VQBuffer::reserve(): Not enough memory, cannot allocate " + std::to_string(count) + " bytes ");
}

} // namespace

// Null data gives an empty buffer, whatever the length. Wrapped memory has its capacity equal to
// its size, so a write that would come within `slack` bytes of its end moves the data to an own
// block first, and the end zeros never land in the caller's memory.
VQBuffer::VQBuffer(void* data, std::size_t length, bool copy) {
    if (!data) return;
    if (copy) {
        assign(data, length);
    } else {
        m_data = static_cast<char*>(data);
        m_capacity = m_size = length;
    }
}

// The copy is finished before the swap, so an exception leaves this buffer as it was, and
// assigning a buffer to itself works.
VQBuffer& VQBuffer::operator=(const VQBuffer& other) {
    VQBuffer copy;
    if (other.m_owns) {
        // The position may lie behind the data and must still fit into the capacity of the copy.
        copy.reserve(std::max(other.m_size, other.m_position));
        std::memcpy(copy.m_data, other.m_data, other.m_size);
    } else {
        copy.m_data = other.m_data;
        copy.m_capacity = other.m_capacity;
    }
    copy.m_size = other.m_size;
    copy.m_position = other.m_position;
    if (copy.m_owns) copy.writeEndZeros();
    swap(copy);
    return *this;
}

// The old block is freed with `taken`, and the other buffer is left empty.
VQBuffer& VQBuffer::operator=(VQBuffer&& other) noexcept {
    VQBuffer taken(std::move(other));
    swap(taken);
    return *this;
}

VQBuffer::~VQBuffer() {
    if (m_owns) std::free(m_data);
}

void VQBuffer::swap(VQBuffer& other) noexcept {
    std::swap(m_data, other.m_data);
    std::swap(m_capacity, other.m_capacity);
    std::swap(m_blockSize, other.m_blockSize);
    std::swap(m_size, other.m_size);
    std::swap(m_position, other.m_position);
    std::swap(m_owns, other.m_owns);
}

// Sets the position to the start, ready for reading, whereas the constructor from text leaves it
// behind the text.
void VQBuffer::assign(const void* data, std::size_t length) {
    resize(length);
    if (length > 0) std::memcpy(m_data, data, length);
    m_position = 0;
}

// Keeps an own block for later writes. Wrapped memory is left untouched, as the buffer changes to
// a block of its own.
void VQBuffer::clear() {
    resize(0);
}

void VQBuffer::reserve(std::size_t count) {
    if (count > maximumCount) throwOutOfMemory(count);
    if (!m_owns) count = std::max(count, m_size);
    // Rounds up to steps of 16 with at least 15 bytes to spare, which leaves space for the end
    // zeros: 20 bytes need (20 + 30) / 16 * 16 = 48.
    const std::size_t needed = (count + spareBytes + blockStep - 1) / blockStep * blockStep;
    if (m_owns && needed <= m_capacity) return;

    // The block can be larger than the capacity. Going from a block of 32 to a need of 48
    // allocates 64, and a later need of 64 then only raises the capacity.
    if (needed > m_blockSize) {
        // Many small steps would each copy a small block; a large one grows where it is.
        constexpr std::size_t large = 1 << 16;
        const std::size_t size = needed < large ? std::max(needed, 2 * m_blockSize) : needed;
        // Wrapped memory belongs to the caller and must not reach realloc; a null pointer makes it
        // allocate a new block.
        void* const block = std::realloc(m_owns ? m_data : nullptr, size);
        if (!block) throwOutOfMemory(needed);
        if (!m_owns && m_size > 0) std::memcpy(block, m_data, m_size);
        m_data = static_cast<char*>(block);
        m_blockSize = size;
        m_owns = true;
    }
    m_capacity = needed;
    writeEndZeros();
}

void VQBuffer::resize(std::size_t size) {
    reserve(size);
    m_size = size;
    // A shrinking buffer pulls the position back, so that it does not stay behind the new end.
    m_position = std::min(m_position, size);
    writeEndZeros();
}

void VQBuffer::reserveAndSetPosition(std::size_t position) {
    reserve(position);
    m_position = position;
}

std::size_t VQBuffer::read(void* destination, std::size_t count) {
    const std::size_t found = m_position < m_size ? std::min(count, m_size - m_position) : 0;
    if (found > 0) std::memcpy(destination, m_data + m_position, found);
    // With two bytes left, reading four copies two, clears the other two and answers 2.
    if (count > found) std::memset(static_cast<char*>(destination) + found, 0, count - found);
    m_position += found;
    return found;
}

std::uint32_t VQBuffer::readUInt32BE() {
    char bytes[4];
    // A short read still uses up the bytes that were left.
    return read(bytes, sizeof bytes) == sizeof bytes ? qFromBigEndian<std::uint32_t>(bytes) : 0;
}

std::string_view VQBuffer::readString() {
    if (m_position >= m_size) return "";
    const std::size_t rest = m_size - m_position;
    const std::string_view text(m_data + m_position, strnlen(m_data + m_position, rest));
    // Passes over the zero byte too, if there is one. In "ab", zero, "cd" the first call moves the
    // position to 3, the second to the end at 5.
    m_position += std::min(text.size() + 1, rest);
    return text;
}

bool VQBuffer::readCompressed(VQBuffer& destination) {
    // Without this check the subtraction below would wrap around.
    if (m_position > m_size) return false;
    QDataStream stream(QByteArray::fromRawData(data() + m_position, qsizetype(m_size - m_position)));
    const std::optional<QByteArray> block = lorimel::readCompressed(stream);
    if (!block) return false;
    // Moves on by what the stream consumed, so a failed read leaves the position where it was.
    m_position += std::size_t(stream.device()->pos());
    destination.assign(block->constData(), std::size_t(block->size()));
    return true;
}

void VQBuffer::grow(std::size_t count) {
    // Checked before the sum below, which could overflow otherwise.
    if (count > maximumCount) throwOutOfMemory(count);
    const std::size_t needed = m_position + count + slack;
    // A quarter more saves growing at each small write: position 100 and count 20 need 128 bytes,
    // so 160 are reserved.
    reserve(needed + needed / 4);
}

void VQBuffer::writeUInt32BE(std::uint32_t value) {
    const std::uint32_t bytes = qToBigEndian(value);
    write(&bytes, sizeof bytes);
}

void VQBuffer::writeString(std::string_view text, bool withZero) {
    write(text.data(), text.size());
    if (withZero) write("", 1);
}

const char* VQBuffer::appendFormat(const char* format, ...) {
    // A first guess. If "%s" gets a text of 1000 bytes, the room of 257 is too small, and the
    // second round asks for exactly 1000.
    std::size_t room = std::strlen(format) + 255;
    while (true) {
        makeRoom(room);
        va_list arguments;
        // vsnprintf uses up the list, so each round must start it anew.
        va_start(arguments, format);
        // The one byte more is for the closing zero; it fits because `makeRoom` leaves `slack`
        // bytes beyond the count.
        const int length = std::vsnprintf(m_data + m_position, room + 1, format, arguments);
        va_end(arguments);
        if (length < 0) return "";
        if (std::size_t(length) <= room) {
            advance(length);
            return m_data + m_position - length;
        }
        room = length;
    }
}

bool VQBuffer::writeCompressed(const VQBuffer& source) {
    QByteArray block;
    QDataStream stream(&block, QIODevice::WriteOnly);
    if (!lorimel::writeCompressed(stream, QByteArray::fromRawData(source.data(), qsizetype(source.m_size))))
        return false;
    write(block.constData(), std::size_t(block.size()));
    // Cuts off older data that reached beyond the new block.
    resize(m_position);
    return true;
}

} // namespace lorimel
