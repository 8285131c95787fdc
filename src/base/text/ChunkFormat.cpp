/*
 * Writes and reads a binary document: a head, then one root container with a flat row of chunks,
 * each made of tag, type, length and payload. Numbers are little-endian on every machine. The
 * writer leaves the root's length open until finish, and the reader checks the head before it
 * gives access to the chunks. Chunks are read in the order in which they were written.
 */
#include "text/ChunkFormat.h"

#include <QtEndian>
#include <optional>

#include "text/TextEncoding.h"

namespace lorimel {

namespace {

constexpr std::uint32_t magic = 0x7F7F0102; // in front of a document and behind it
constexpr std::uint16_t formatWord = 0x0102;
// The head takes 4 + 2 + 4 + 2 = 12 bytes, the root's tag and type 4 more, so its length stands at
// 16. Those 8 bytes end at 24, where the chunks begin. A change to the head must change both.
constexpr std::size_t rootLengthOffset = 16, rootStart = 24;

enum Type : std::uint16_t { Container = 0, Int32 = 2, Double = 5, Text = 6 };

template <typename Value>
void put(VQMemoryWriteStream& stream, Value value) {
    const Value stored = qToLittleEndian(value);
    stream.write(&stored, sizeof stored);
}

template <typename Value>
std::optional<Value> take(VQMemoryReadStream& stream) {
    const std::string_view bytes = stream.read(sizeof(Value));
    if (bytes.size() < sizeof(Value)) return std::nullopt;
    return qFromLittleEndian<Value>(bytes.data());
}

} // namespace

VQChunkWriter::VQChunkWriter(std::uint32_t kind, std::uint16_t version) {
    put(m_stream, magic);
    put(m_stream, formatWord);
    put(m_stream, kind);
    put(m_stream, version);
    // The length 0 holds the place until finish fills it in.
    writeHeader(0, Container, 0);
}

void VQChunkWriter::writeHeader(std::uint16_t tag, std::uint16_t type, std::uint64_t length) {
    put(m_stream, tag);
    put(m_stream, type);
    put(m_stream, length);
}

void VQChunkWriter::writeInt32(std::uint16_t tag, std::int32_t value) {
    writeHeader(tag, Int32, sizeof value);
    put(m_stream, value);
}

void VQChunkWriter::writeDouble(std::uint16_t tag, double value) {
    writeHeader(tag, Double, sizeof value);
    put(m_stream, value);
}

void VQChunkWriter::writeText(std::uint16_t tag, std::string_view text) {
    const std::string valid = VQStringAssignText(text);
    // The final zero belongs to the payload: "abc" has the length 4, and an empty text 1.
    const std::size_t lengthWithZero = valid.size() + 1;
    writeHeader(tag, Text, lengthWithZero);
    m_stream.write(valid.c_str(), lengthWithZero);
}

std::string VQChunkWriter::finish() {
    const std::size_t end = m_stream.position();
    m_stream.seek(rootLengthOffset);
    // Counts the chunks alone, without the head or the closing magic. A document without chunks
    // ends at 24 and gets 0.
    put<std::uint64_t>(m_stream, end - rootStart);
    m_stream.seek(end);
    put(m_stream, magic);
    // The document is moved out, so this is the writer's last call.
    return std::move(m_document);
}

VQChunkReader::VQChunkReader(std::string_view document, std::uint32_t kind) {
    VQMemoryReadStream stream(document);
    if (take<std::uint32_t>(stream) != magic || take<std::uint16_t>(stream) != formatWord ||
        take<std::uint32_t>(stream) != kind)
        return;
    const auto version = take<std::uint16_t>(stream), tag = take<std::uint16_t>(stream),
               type = take<std::uint16_t>(stream);
    const auto length = take<std::uint64_t>(stream);
    // The length is read last: if it is there, version, tag and type were there too, and the
    // version can be taken unchecked.
    if (!length || tag != 0 || type != Container) return;
    m_version = *version;
    m_children = VQMemoryReadStream(stream.read(*length));
    m_isOk = true;
}

std::optional<std::string_view> VQChunkReader::next(std::uint16_t tag) {
    // Works on a copy and keeps it only on success. With the tags 1 and 3 ahead, asking for 2
    // after 1 yields nothing, and 3 can still be read.
    VQMemoryReadStream stream = m_children;
    const auto foundTag = take<std::uint16_t>(stream);
    take<std::uint16_t>(stream); // the tag alone tells the type
    const auto length = take<std::uint64_t>(stream);
    if (!length || foundTag != tag || *length > stream.remaining()) return std::nullopt;
    const std::string_view payload = stream.read(*length);
    m_children = stream;
    return payload;
}

template <typename Value>
bool VQChunkReader::readNumber(std::uint16_t tag, Value& value) {
    const auto payload = next(tag);
    if (!payload) return false;
    VQMemoryReadStream stream(*payload);
    const auto number = take<Value>(stream);
    // A payload that is too short leaves the caller's value as it was, though its chunk is used
    // up.
    value = number.value_or(value);
    return number.has_value();
}

bool VQChunkReader::readInt32(std::uint16_t tag, std::int32_t& value) {
    return readNumber(tag, value);
}

bool VQChunkReader::readDouble(std::uint16_t tag, double& value) {
    return readNumber(tag, value);
}

bool VQChunkReader::readText(std::uint16_t tag, std::string& text) {
    const auto payload = next(tag);
    if (payload) text = VQStringAssignText(textBeforeZero(*payload));
    return payload.has_value();
}

} // namespace lorimel
