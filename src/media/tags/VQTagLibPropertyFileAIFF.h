/*
 * Reads the ID3v2 chunks of an IFF file whose type is AIFF or AIFC, then each NAME chunk as a
 * second tag. m_chunks is filled first, since the type check and the loop over the chunks both
 * work on it.
 */
#pragma once

#include "tags/AIFFName.h"
#include "tags/RIFFPropertyFile.h"

namespace lorimel {

// The tag of an AIFF file is ID3v2. Some have their title in another place, too.
class VQTagLibPropertyFileAIFF final : public RIFFPropertyFile {
  public:
    VQTagLibPropertyFileAIFF(const std::string& path, unsigned openFlags)
        : RIFFPropertyFile(path, openFlags) {
        // Virtual calls reach the overrides below from this constructor on, not yet from the one
        // of the base.
        open();
    }

  private:
    TagFileError openFile() override {
        m_chunks.emplace(m_stream, RIFFChunks::FORM);
        if (m_chunks->type() != "AIFF" && m_chunks->type() != "AIFC") return TagFileError::NotThisKind;
        addID3v2Chunks();
        for (const RIFFChunks::Chunk& chunk : m_chunks->chunks())
            if (chunk.id == "NAME")
                add(std::make_unique<AIFFName>(m_chunks->content(chunk)), chunk.start, chunk.size,
                    Part::Second);
        return TagFileError::None;
    }
    std::uint32_t kindFlag() const override { return TagFormat_AIFFFile; }
    std::uint32_t formatsToWrite(std::uint32_t flags) override { return tagFormatsWithID3v2(flags); }
};

} // namespace lorimel
