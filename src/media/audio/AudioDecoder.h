#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

namespace lorimel {

enum MediaError : int32_t {
    MediaError_None = 0,
    MediaError_Open = 4,
    MediaError_Memory = 5,
    MediaError_NotFound = 6,
    MediaError_Corrupted = 7,
    MediaError_Format = 10,
    MediaError_NoFFmpeg = 11,
    MediaError_Released = 101,
    MediaError_Protected = 102,
    MediaError_CodecMissing = 103,
    MediaError_CodecUnsupported = 104,
    MediaError_NoAudioStream = 105,
    MediaError_AudioStream = 106,
};

// "File does not exist"; empty when there is nothing to tell.
std::string VQMediaErrorName(MediaError error);

// What a decoder can be asked for beside its samples.
enum class AudioInfo : int32_t {
    BytesPerSample = 7,
    BitRate = 8, // kbit/s
    CodecIdentifier = 9,
    Duration = 10, // ms
    FormatText = 11,
    CodecText = 12,
    ChannelsText = 14,
    CanSeek = 16,
};

// The values of `AudioInfo::CodecIdentifier`: who decodes, plus what.
enum AudioCodecIdentifier : int32_t {
    AudioCodecFamily_Own = 0x1000,
    AudioCodecFamily_System = 0x2000,
    AudioCodecFamily_FFmpeg = 0x4000,
    AudioCodecFamily_MIDI = 0x8000,

    AudioCodec_ADPCM = 0x01,
    AudioCodec_MPEG = 0x02,
    AudioCodec_AAC = 0x04,
    AudioCodec_GSM = 0x08,
    AudioCodec_Lossless = 0x10,
    AudioCodec_PCM = 0x11,
    AudioCodec_None = 0x31,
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
    MediaError status = MediaError_None;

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

    virtual std::optional<int64_t> getInfo(AudioInfo) const { return {}; }
    virtual std::string getInfoText(AudioInfo) const { return {}; }

  protected:
    VQAudioDecoder(int64_t rate, int64_t channelCount) { setFormat(rate, channelCount); }

    // What a file says about itself; impossible values are replaced and make it a corrupted file.
    void setFormat(int64_t rate, int64_t channelCount);
};

// Stands for a file that did not open: silence of no length.
class VQAudioDecoderNull : public VQAudioDecoder {
  public:
    explicit VQAudioDecoderNull(MediaError error);

    void read(int32_t* samples, int32_t frames) override;
    int64_t position() const override { return 0; }
    int64_t length() override { return 0; }
    std::optional<int64_t> getInfo(AudioInfo info) const override;
};

// Always holds a decoder; several handles may share one.
class VQAudioDecoderRef {
  public:
    explicit VQAudioDecoderRef(MediaError error = MediaError_Released)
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

} // namespace lorimel
