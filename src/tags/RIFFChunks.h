#pragma once

#include <tbytevector.h>

#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <string_view>
#include <vector>

#include "tags/TagFileStream.h"

// The row of chunks that a WAV or an AIFF file consists of.
class VQRIFFChunks {
  public:
    struct Chunk {
        TagLib::ByteVector id; // four bytes
        long start;            // of the chunk's content; eight bytes of id and size stand in front
        std::uint32_t size;    // without the byte that fills an odd one up
        bool isFilledUp;
        long end() const { return start + size + isFilledUp; }
    };

    // AIFF files have "FORM" and big numbers first, WAV files "RIFF" and small ones.
    enum Container { FORM, RIFF };
    VQRIFFChunks(TagFileStream& stream, Container container);
    TagFileStream& stream() const { return m_stream; }

    // "AIFF" or "WAVE"; empty when the file is no such container.
    const TagLib::ByteVector& type() const { return m_type; }
    const std::vector<Chunk>& chunks() const { return m_chunks; }
    TagLib::ByteVector content(const Chunk& chunk) const;
    bool startsWith(const Chunk& chunk, const char* bytes) const;

    // False when the last chunk claims more than the file has. It is not among the chunks then. Also false
    // for a recording that was never finished: nobody told how long its sound is.
    bool isWhole() const { return m_isWhole; }
    // Lets that last chunk end with the file.
    void makeWhole();

    // Has everybody pass over the chunks of that name.
    void disable(const char* id);

    // Removes the chunks for which `isOld` is true and puts the new one in the place of the first, when it
    // has the same size, or behind all others, so that the sound need not move. Empty content only removes.
    template <typename IsOld>
    void replace(IsOld&& isOld, const char* id, const TagLib::ByteVector& content) {
        const auto first = std::find_if(m_chunks.begin(), m_chunks.end(), isOld);
        const std::size_t kept =
            !content.isEmpty() && first != m_chunks.end() && first->size == content.size()
                ? first - m_chunks.begin()
                : m_chunks.size();
        for (std::size_t i = m_chunks.size(); i-- > 0;)
            if (i != kept && isOld(m_chunks[i])) remove(i);
        if (kept < m_chunks.size())
            overwrite(m_chunks[kept], content);
        else if (!content.isEmpty())
            append(id, content);
        updateSize();
    }

  private:
    void readAll();
    bool hasFillByte(long position);
    bool isChunkAt(long position);
    TagLib::ByteVector number(std::uint32_t value) const;
    void overwrite(const Chunk& chunk, const TagLib::ByteVector& content);
    void remove(std::size_t index);
    void disable(Chunk& chunk);
    void append(const char* id, const TagLib::ByteVector& content);
    void updateSize();
    long end() const; // of the last chunk

    TagFileStream& m_stream;
    bool m_isBigEndian;
    TagLib::ByteVector m_type;
    std::vector<Chunk> m_chunks;
    bool m_isWhole = true;
    long m_unreadSize = 0; // what the container's size counts behind the chunks
};
