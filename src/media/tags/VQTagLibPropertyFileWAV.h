#pragma once

#include "tags/RIFFInfo.h"
#include "tags/RIFFPropertyFile.h"

namespace lorimel {

// WAV files have an INFO list for the most common fields, and an ID3v2 tag for all of them.
//
// One whose last chunk does not fit into the file is repaired with its first change. The old file stays
// beside it then.
class VQTagLibPropertyFileWAV final : public RIFFPropertyFile {
  public:
    VQTagLibPropertyFileWAV(const std::string& path, unsigned openFlags);

  private:
    TagFileError openFile() override;
    std::uint32_t kindFlag() const override { return TagFormat_WAVFile; }
    std::uint32_t formatsToWrite(std::uint32_t flags) override;
    std::string readValue(VQTagKey key) const override;
    TagLib::ByteVector contentOf(const Part& part) override;
    void commit() override;

    bool needsID3v2();

    bool m_isDamaged = false;
};

} // namespace lorimel
