#pragma once

#include <optional>
#include <vector>

#include "audio/AudioDecoder.h"
#include "files/FileHandle.h"

namespace lorimel {

// A decoder that reads on in a file: all it leaves to its kinds is the sound between start and end.
class SampleFileDecoder : public VQAudioDecoder {
  public:
    void read(int32_t* samples, int32_t frames) final;
    int64_t position() const final { return m_position; }
    int64_t length() override { return m_length; }
    void seek(int64_t frame) final;

  protected:
    // Takes the file over; its sound begins where the file stands.
    SampleFileDecoder(VQFileHandle file, int64_t rate, int64_t channelCount);

    // Reads the next frames, which all lie before the end, and answers how many there really were.
    virtual int64_t readFrames(int32_t* samples, int64_t frames) = 0;
    // Neither before the start nor behind the end.
    virtual void seekFrame(int64_t frame) = 0;

    VQFileHandle m_file;
    int64_t m_dataStart;
    int64_t m_length = 0; // in frames

  private:
    int64_t m_position = 0;
};

// How samples lie in a file.
struct StoredSamples {
    int32_t bytes; // of one sample
    void (*convert)(const uint8_t* stored, int32_t* samples, size_t count);
    const char* fileType;
    const char* codecText;
};

// Samples without any compression.
class VQAudioDecoderPCMFile : public SampleFileDecoder {
  public:
    static const StoredSamples Unsigned8, Signed16, Signed24, Signed32, Float32, Native;

    // A file that is still being written has no size of its data yet. It will stand in the four bytes before
    // them.
    VQAudioDecoderPCMFile(VQFileHandle file, int64_t rate, int64_t channelCount, const StoredSamples& stored,
                          std::optional<int64_t> dataSize);

    int64_t length() override;
    bool isLengthUnknown() const override { return m_isLengthUnknown; }
    std::optional<int64_t> getInfo(AudioInfo info) const override;
    std::string getInfoText(AudioInfo info) const override;

  protected:
    int64_t readFrames(int32_t* samples, int64_t frames) override;
    void seekFrame(int64_t frame) override;

  private:
    int64_t bytesPerFrame() const { return int64_t(channels) * m_stored.bytes; }

    const StoredSamples& m_stored;
    bool m_isLengthUnknown;
    std::vector<uint8_t> m_buffer;
};

// The size of the data in a WAV file; none as long as the file is being written.
std::optional<int64_t> waveDataSize(uint32_t stored);

} // namespace lorimel
