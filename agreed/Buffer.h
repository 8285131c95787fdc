#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <exception>
#include <string>
#include <string_view>
#include <utility>

namespace lorimel {

// What the core throws.
class VQExceptionStd : public std::exception {
  public:
    VQExceptionStd(int code, std::string className, std::string message)
        : m_code(code), m_className(std::move(className)), m_message(std::move(message)) {}

    const char* what() const noexcept override { return m_message.c_str(); }
    const std::string& className() const { return m_className; }
    int code() const { return m_code; }

  private:
    int m_code;
    std::string m_className, m_message;
};

// There is no memory for the bytes.
class VQBufferException : public VQExceptionStd {
  public:
    VQBufferException(int code, std::string message)
        : VQExceptionStd(code, "VQBufferException", std::move(message)) {}
};

// Bytes with one position for reading and writing. A buffer owns its block, and then four zero bytes follow
// the data; or it wraps memory of the caller, until it has to grow.
class VQBuffer {
  public:
    VQBuffer() = default;
    explicit VQBuffer(std::string_view text) { writeString(text); }
    // Without a copy the memory must outlive the buffer, and writes inside it change it.
    VQBuffer(void* data, std::size_t length, bool copy);

    // A copy of a buffer that wraps memory wraps the same memory.
    VQBuffer(const VQBuffer& other) { *this = other; }
    VQBuffer& operator=(const VQBuffer& other);
    VQBuffer(VQBuffer&& other) noexcept { swap(other); }
    VQBuffer& operator=(VQBuffer&& other) noexcept;
    ~VQBuffer();

    void assign(const void* data, std::size_t length);
    void clear();
    void swap(VQBuffer& other) noexcept;

    // Never null: an empty text when there is no block.
    const char* data() const { return m_data ? m_data : ""; }
    char* data() { return const_cast<char*>(std::as_const(*this).data()); }
    std::string_view view() const { return {data(), m_size}; }

    std::size_t size() const { return m_size; }
    std::size_t capacity() const { return m_capacity; }
    std::size_t position() const { return m_position; }
    bool isEmpty() const { return m_size == 0; }

    // These and all writes throw VQBufferException when memory runs out. A block never shrinks.
    void reserve(std::size_t count);
    void resize(std::size_t size);
    // The position may lie behind the data; the next write then makes the data reach there.
    void reserveAndSetPosition(std::size_t position);

    // Answers how many bytes there were; zeros fill the rest of the destination.
    std::size_t read(void* destination, std::size_t count);
    // 0 when fewer than four bytes are left.
    std::uint32_t readUInt32BE();
    // The text up to the next zero byte, or up to the end of the data. Valid until the buffer changes.
    std::string_view readString();
    // A block of `writeCompressed`, or one that was stored as it is. The end of the data is an empty block.
    [[nodiscard]] bool readCompressed(VQBuffer& destination);

    // A null source passes over the bytes that are there.
    void write(const void* source, std::size_t count) {
        makeRoom(count);
        if (source) std::memcpy(m_data + m_position, source, count);
        advance(count);
    }
    void writeUInt32BE(std::uint32_t value);
    void writeString(std::string_view text, bool withZero = false);
    // Answers the start of the written text.
    const char* appendFormat(const char* format, ...) __attribute__((format(printf, 2, 3)));
    // Ends the data behind the block. False, with nothing written, when no reader would accept it.
    [[nodiscard]] bool writeCompressed(const VQBuffer& source);

  private:
    static constexpr std::size_t endZeros = 4, slack = 8;

    void makeRoom(std::size_t count) {
        const std::size_t room = m_capacity - m_position;
        if (room < slack || room - slack < count) grow(count);
    }
    void grow(std::size_t count);
    void advance(std::size_t count) {
        m_position += count;
        if (m_position < m_size) return;
        m_size = m_position;
        writeEndZeros();
    }
    void writeEndZeros() { std::memset(m_data + m_size, 0, endZeros); }

    char* m_data = nullptr;
    std::size_t m_capacity = 0, m_size = 0, m_position = 0;
    std::size_t m_blockSize = 0; // of an own block: at least the capacity
    bool m_owns = false;
};

} // namespace lorimel
