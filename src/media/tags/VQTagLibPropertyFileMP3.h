#pragma once

#include "tags/VQTagLibPropertyFile.h"

namespace lorimel {

// ID3v2 in front of the sound is the tag that counts. ID3v1 behind it is read where the other has nothing.
class VQTagLibPropertyFileMP3 final : public VQTagLibPropertyFile {
  public:
    VQTagLibPropertyFileMP3(const std::string& path, unsigned openFlags);

  private:
    TagFileError openFile() override;
    void writeParts() override;
    void putSizesRight();
    void addAPE(long end);
    std::uint32_t kindFlag() const override { return TagFormat_MP3File; }
    std::uint32_t formatsToWrite(std::uint32_t flags) override { return tagFormatsWithID3v2(flags); }

    long m_soundStart = 0;
};

} // namespace lorimel
