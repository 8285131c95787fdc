#pragma once

#include <string_view>

#include "audio/AudioDecoder.h"
#include "audio/MidiSequence.h"
#include "audio/MidiSynthesizer.h"

namespace lorimel {

// Plays a MIDI file. The music only moves forward, whatever the position is set to.
class VQAudioDecoderMIDI : public VQAudioDecoder {
  public:
    explicit VQAudioDecoderMIDI(std::string_view path);

    void read(int32_t* samples, int32_t frames) override;
    int64_t position() const override { return m_position; }
    int64_t length() override { return m_length; }
    void seek(int64_t frame) override { m_position = frame; }
    std::optional<int64_t> getInfo(AudioInfo info) const override;

  private:
    MidiSequence m_sequence;
    MidiSynthesizer m_synthesizer;
    size_t m_nextEvent = 0;
    int64_t m_rendered = 0, m_position = 0, m_length = 0; // in frames
};

} // namespace lorimel
