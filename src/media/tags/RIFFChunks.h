#pragma once

#include <tbytevector.h>

#include <cstddef>
#include <cstdint>
#include <vector>

#include "tags/TagFileStream.h"

namespace lorimel {

// The row of chunks that a WAV or an AIFF file consists of.
class RIFFChunks {
  public:
    struct Chunk {
        TagLib::ByteVector id; // four bytes
        long start;            // of the chunk's content; eight bytes of id and size stand in front
        long size;             // without the byte that fills an odd one up
        bool isFilledUp;
        long end() const { return start + size + isFilledUp; }
        bool operator==(const Chunk& other) const = default;
    };

    // AIFF files have "FORM" and big numbers first, WAV files "RIFF" and small ones. A recording above 4 GB
    // is an "RF64" file, in which a chunk of its own tells the sizes.
    enum Container { FORM, RIFF };
    RIFFChunks(TagFileStream& stream, Container container);
    TagFileStream& stream() const { return m_stream; }

    // "AIFF" or "WAVE"; empty when the file is no such container.
    const TagLib::ByteVector& type() const { return m_type; }
    const std::vector<Chunk>& chunks() const { return m_chunks; }
    TagLib::ByteVector content(const Chunk& chunk) const;
    bool startsWith(const Chunk& chunk, const char* bytes) const;

    // False when the last chunk claims more than the file has. It is not among the chunks then. Also false
    // for a recording that was never finished: nobody told how long its sound is.
    bool isWhole() const { return m_isWhole; }
    // The same, and it is not the sound that was cut off.
    bool claimsTooMuch() const { return m_claimsTooMuch; }
    // Lets that last chunk end with the file.
    void makeWhole();

    // Changes the content. A chunk that needs another size, and has the sound behind it, moves to the end, or
    // in front of the next one of its kind.
    // Empty content removes the chunk.
    void write(std::size_t index, const TagLib::ByteVector& content);
    void append(const TagLib::ByteVector& id, const TagLib::ByteVector& content);
    // Throws when others would not find the chunks where they were written.
    void check() const;

  private:
    void readAll();
    void mendSizeOfTag(Chunk& chunk);
    bool hasFillByte(const Chunk& chunk);
    bool isChunkAt(long position);
    TagLib::ByteVector number(std::uint32_t value) const;
    long longNumber(long at) const; // of an RF64 file
    void setSoundSize(long size);
    void remove(std::size_t index);
    std::size_t nextOfKind(const TagLib::ByteVector& id, const TagLib::ByteVector& content,
                           std::size_t index) const;
    void insert(std::size_t index, const TagLib::ByteVector& id, const TagLib::ByteVector& content);
    void fillUp();
    void disable(Chunk& chunk);
    void updateSize();
    long end() const; // of the last chunk

    TagFileStream& m_stream;
    bool m_isBigEndian;
    TagLib::ByteVector m_type;
    std::vector<Chunk> m_chunks;
    bool m_isWhole = true, m_claimsTooMuch = false;
    long m_longSizesAt = 0; // in an RF64 file
    long m_unreadSize = 0;  // what the container's size counts behind the chunks
};

} // namespace lorimel
