#pragma once

#include <optional>

#include "tags/RIFFChunks.h"
#include "tags/VQTagLibPropertyFile.h"

namespace lorimel {

// What WAV and AIFF files have in common: each of their tags is a chunk.
class RIFFPropertyFile : public VQTagLibPropertyFile {
  protected:
    using VQTagLibPropertyFile::VQTagLibPropertyFile;

    void addID3v2Chunks();
    // The content of the chunk for the tag.
    virtual TagLib::ByteVector contentOf(const Part& part);
    void writeParts() override;

    std::optional<RIFFChunks> m_chunks;
};

} // namespace lorimel
