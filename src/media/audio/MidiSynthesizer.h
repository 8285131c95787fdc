#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace lorimel {

// A small synthesiser: plain waves with envelopes for the instruments of General MIDI, noise for drums.
class MidiSynthesizer {
  public:
    static constexpr int sampleRate = 44100;

    void play(uint8_t status, uint8_t data1, uint8_t data2);

    // Stereo, on the scale of decoders.
    void render(int32_t* samples, int frames);

  private:
    struct Channel {
        uint8_t program = 0, volume = 100, expression = 127, pan = 64;
        bool pedal = false;
        float bend = 0; // semitones
    };

    struct Voice {
        int channel = 0, note = 0;
        bool isHeld = false;                  // by its key
        float level = 0;                      // 0: the voice is free
        float peak = 0;                       // what the level grows to first
        float attack = 0;                     // growth for each sample; 0 afterwards
        float decay = 0;                      // factor for each sample
        float sustained = 0;                  // the level at which the decay ends
        float release = 0;                    // factor for each sample after the key
        float (*wave)(float phase) = nullptr; // null for noise
        float phase = 0;
    };

    void startNote(int channel, int note, int velocity);
    void control(int channel, int controller, int value);
    void renderVoice(Voice& voice, int frames);
    bool isReleased(const Voice& voice) const {
        return !voice.isHeld && !m_channels[size_t(voice.channel)].pedal;
    }

    std::array<Channel, 16> m_channels;
    std::array<Voice, 64> m_voices;
    std::vector<float> m_mix;
    uint32_t m_random = 1;
};

} // namespace lorimel
