#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

enum VQMediaError : int32_t {
    VQMediaError_None = 0,
    VQMediaError_Open = 4,
    VQMediaError_Memory = 5,
    VQMediaError_NotFound = 6,
    VQMediaError_Corrupted = 7,
    VQMediaError_Format = 10,
    VQMediaError_NoFFmpeg = 11,
    VQMediaError_Released = 101,
    VQMediaError_Protected = 102,
    VQMediaError_CodecMissing = 103,
    VQMediaError_CodecUnsupported = 104,
    VQMediaError_NoAudioStream = 105,
    VQMediaError_AudioStream = 106,
};

// "File does not exist"; empty when there is nothing to tell.
std::string VQMediaErrorName(VQMediaError error);

// What a decoder can be asked for beside its samples.
enum class VQAudioInfo : int32_t {
    BytesPerSample = 7,
    BitRate = 8, // kbit/s
    CodecIdentifier = 9,
    Duration = 10, // ms
    FormatText = 11,
    CodecText = 12,
    ChannelsText = 14,
    CanSeek = 16,
};

// The values of `VQAudioInfo::CodecIdentifier`: who decodes, plus what.
enum VQAudioCodecIdentifier : int32_t {
    VQAudioCodecFamily_Own = 0x1000,
    VQAudioCodecFamily_System = 0x2000,
    VQAudioCodecFamily_FFmpeg = 0x4000,
    VQAudioCodecFamily_MIDI = 0x8000,

    VQAudioCodec_ADPCM = 0x01,
    VQAudioCodec_MPEG = 0x02,
    VQAudioCodec_AAC = 0x04,
    VQAudioCodec_GSM = 0x08,
    VQAudioCodec_Lossless = 0x10,
    VQAudioCodec_PCM = 0x11,
    VQAudioCodec_None = 0x31,
};

// The sound of an opened file. Reading never fails: what lies before the start or after the end, and what
// cannot be decoded, is silence. A decoder belongs to one thread at a time.
class VQAudioDecoder {
  public:
    virtual ~VQAudioDecoder() = default;
    VQAudioDecoder(const VQAudioDecoder&) = delete;
    VQAudioDecoder& operator=(const VQAudioDecoder&) = delete;

    int32_t sampleRate; // at least 1
    int32_t channels;   // at least 1
    VQMediaError status = VQMediaError_None;

    // Writes `frames` times `channels` samples and moves the position on by `frames`. Full scale is 2^19 in
    // both directions (a 16-bit sample times 16); louder sound is not clipped.
    virtual void read(int32_t* samples, int32_t frames) = 0;

    // In frames. A position before 0 begins with silence.
    virtual int64_t position() const = 0;
    virtual void seek(int64_t) {}

    // While the length is unknown it may grow from call to call; `waitForData` gives it the time to.
    virtual int64_t length() = 0;
    virtual bool isLengthUnknown() const { return false; }
    virtual void waitForData(uint32_t milliseconds);

    virtual std::optional<int64_t> getInfo(VQAudioInfo) const { return {}; }
    virtual std::string getInfoText(VQAudioInfo) const { return {}; }

  protected:
    VQAudioDecoder(int64_t rate, int64_t channelCount) { setFormat(rate, channelCount); }

    // What a file says about itself; impossible values are replaced and make it a corrupted file.
    void setFormat(int64_t rate, int64_t channelCount);
};

// Stands for a file that did not open: silence of no length.
class VQAudioDecoderNull : public VQAudioDecoder {
  public:
    explicit VQAudioDecoderNull(VQMediaError error);

    void read(int32_t* samples, int32_t frames) override;
    int64_t position() const override { return 0; }
    int64_t length() override { return 0; }
    std::optional<int64_t> getInfo(VQAudioInfo info) const override;
};

// Always holds a decoder; several handles may share one.
class VQAudioDecoderRef {
  public:
    explicit VQAudioDecoderRef(VQMediaError error = VQMediaError_Released)
        : m_decoder(std::make_shared<VQAudioDecoderNull>(error)) {}
    VQAudioDecoderRef(std::unique_ptr<VQAudioDecoder> decoder) : m_decoder(std::move(decoder)) {}
    // Copied even where it could be moved, so that no handle is ever empty.
    VQAudioDecoderRef(const VQAudioDecoderRef&) = default;
    VQAudioDecoderRef& operator=(const VQAudioDecoderRef&) = default;

    VQAudioDecoder* operator->() const { return m_decoder.get(); }
    VQAudioDecoder& operator*() const { return *m_decoder; }
    void reset() { *this = VQAudioDecoderRef(); }

  private:
    std::shared_ptr<VQAudioDecoder> m_decoder;
};
