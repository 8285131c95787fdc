#pragma once

#include <string_view>

#include "audio/AudioDecoder.h"
#include "audio/DecodeContext.h"

namespace lorimel {

// Whatever FFmpeg can open and decode. The length is known when the end of the file was decoded.
class VQAudioDecoderFFmpeg : public VQAudioDecoder {
  public:
    explicit VQAudioDecoderFFmpeg(std::string_view path);

    void read(int32_t* samples, int32_t frames) override;
    int64_t position() const override { return m_position; }
    void seek(int64_t frame) override;
    int64_t length() override { return m_nextFrame + framesAhead(); }
    bool isLengthUnknown() const override { return !m_ended; }
    // Decodes on instead of waiting.
    void waitForData(uint32_t milliseconds) override;

    std::optional<int64_t> getInfo(AudioInfo info) const override;
    std::string getInfoText(AudioInfo info) const override;

    int audioStreams() const; // also when none of them can be decoded

    // Only while the status is 0.
    const AVFormatContext& format() const { return *m_format; }
    const AVStream& stream() const { return *m_stream; }
    const AVCodecContext& codec() const { return *m_decoder.codec(); }

  private:
    MediaError open(std::string_view path);
    bool readPacket();
    bool isRepeated(const AVPacket& packet);
    void fill(int64_t frames); // until so many are ahead
    int64_t framesAhead() const;
    int64_t inFrames(int64_t timestamp) const;

    VQAVFormatContextHolder m_format;
    AVStream* m_stream = nullptr;
    VQAVDecodeContext m_decoder;
    PacketHolder m_packet;
    bool m_ended = false;
    int64_t m_position = 0;
    int64_t m_nextFrame = 0; // the first of those ahead
    int64_t m_startTime = 0; // of frame 0, in frames
    int64_t m_lastTimestamp = AV_NOPTS_VALUE;
};

} // namespace lorimel
