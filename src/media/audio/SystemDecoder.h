#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "audio/FFmpegDecoder.h"

namespace lorimel {

// The sound of an opened file as the system's own audio services tell it: with a length that is known from
// the start, and with their names for codecs.
class VQAudioDecoderExtAudioFile : public VQAudioDecoder {
  public:
    // Takes the source only when the status is 0 then.
    VQAudioDecoderExtAudioFile(std::unique_ptr<VQAudioDecoderFFmpeg>& source, std::string_view path);

    void read(int32_t* samples, int32_t frames) override;
    int64_t position() const override { return m_position; }
    int64_t length() override { return m_length; }
    void seek(int64_t frame) override;
    std::optional<int64_t> getInfo(AudioInfo info) const override;
    std::string getInfoText(AudioInfo info) const override;

  private:
    int bytesPerSample() const;

    std::unique_ptr<VQAudioDecoderFFmpeg> m_source;
    std::string m_extension;
    bool m_hasVariableBitRate = false;
    int64_t m_position = 0, m_length = 0; // in frames
};

} // namespace lorimel
