/*
 * Turns MIDI channel messages into stereo sound, mixed from a fixed pool of voices. Messages
 * change the state of a channel or start and release voices, while rendering moves envelopes and
 * phases on. A voice copies its timbre when the note starts, but volume, pan, bend and pedal are
 * read from the channel once per rendered block, so a change reaches sounding notes with the next
 * block. A level of 0 marks a voice as free, both for starting notes and for rendering.
 */
#include "audio/MidiSynthesizer.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "audio/Samples.h"

namespace lorimel {

namespace {

constexpr int drumChannel = 9;
constexpr float silence = 1e-4f, loudestVoice = 0.2f;

// The waves take the phase in turns, from 0 up to 1, so the caller has to wrap it.
float sine(float phase) {
    return std::sin(2 * std::numbers::pi_v<float> * phase);
}
float triangle(float phase) {
    return 4 * std::abs(phase - 0.5f) - 1;
}
float sawtooth(float phase) {
    return 0.6f * (2 * phase - 1);
}
float square(float phase) {
    return phase < 0.5f ? 0.5f : -0.5f;
}

// Times in seconds.
struct Timbre {
    float (*wave)(float phase);
    // The attack must be above 0, because startNote() divides by it. The sustained level is a
    // fraction of the peak. Decay is the time for a fall to a thousandth, so a decay of 1 s that
    // ends at 0.3 lasts only about 0.17 s.
    float attack, decay, sustained, release;
};

// For each group of eight programs.
constexpr Timbre instruments[16] = {{triangle, 0.002f, 1.5f, 0, 0.2f},    // pianos
                                    {sine, 0.001f, 1, 0, 0.3f},           // bells and bars
                                    {square, 0.01f, 0.1f, 0.9f, 0.05f},   // organs
                                    {sawtooth, 0.002f, 1.2f, 0, 0.15f},   // guitars
                                    {triangle, 0.003f, 1, 0.3f, 0.1f},    // basses
                                    {sawtooth, 0.08f, 0.2f, 0.8f, 0.25f}, // strings
                                    {sawtooth, 0.1f, 0.2f, 0.8f, 0.3f},   // ensembles and voices
                                    {sawtooth, 0.03f, 0.1f, 0.8f, 0.1f},  // brass
                                    {square, 0.03f, 0.1f, 0.8f, 0.1f},    // reeds
                                    {sine, 0.05f, 0.1f, 0.9f, 0.1f},      // flutes
                                    {sawtooth, 0.005f, 0.1f, 0.8f, 0.1f}, // leads
                                    {triangle, 0.3f, 0.5f, 0.8f, 0.6f},   // pads
                                    {triangle, 0.2f, 1, 0.5f, 0.6f},      // effects
                                    {triangle, 0.002f, 0.8f, 0, 0.2f},    // plucked folk instruments
                                    {sine, 0.001f, 0.4f, 0, 0.2f},        // tuned drums
                                    {nullptr, 0.05f, 1, 0.3f, 0.3f}};     // noises

// Nothing is sustained here, so a drum dies away even while its key is held.
Timbre drum(int note) {
    constexpr int bassDrum = 35, secondBassDrum = 36, crash = 49, ride = 51, secondCrash = 57;
    constexpr int closedHiHat = 42, pedalHiHat = 44;
    if (note == bassDrum || note == secondBassDrum) return {sine, 0.001f, 0.15f, 0, 0.15f};
    if (note == closedHiHat || note == pedalHiHat) return {nullptr, 0.001f, 0.05f, 0, 0.05f};
    if (note == crash || note == ride || note == secondCrash) return {nullptr, 0.001f, 0.8f, 0, 0.8f};
    return {nullptr, 0.001f, 0.2f, 0, 0.2f};
}

// The factor that brings a level down to a thousandth in that time.
float fadeFactor(float seconds) {
    // The n-th root of a thousandth, for n samples: 0.05 s are 2205 samples, which gives about
    // 0.99687.
    return std::pow(0.001f, 1 / (seconds * MidiSynthesizer::sampleRate));
}

} // namespace

// A program number must be below 128, since an eighth of it is the index into the 16 timbres.
void MidiSynthesizer::play(uint8_t status, uint8_t data1, uint8_t data2) {
    enum : uint8_t { NoteOff = 0x80, NoteOn = 0x90, Control = 0xB0, Program = 0xC0, PitchBend = 0xE0 };
    const int channel = status & 15;
    const int message = status & 0xF0;
    // A NoteOn with velocity 0 means the end of the note and falls through to the next branch.
    if (message == NoteOn && data2 > 0) {
        startNote(channel, data1, data2);
    } else if (message == NoteOn || message == NoteOff) {
        // A key that was struck twice can have two voices, and both are let go. They fade in
        // renderVoice(), once the pedal is up too.
        for (Voice& voice : m_voices)
            if (voice.channel == channel && voice.note == data1) voice.isHeld = false;
    } else if (message == Control) {
        control(channel, data1, data2);
    } else if (message == Program) {
        m_channels[size_t(channel)].program = data1;
    } else if (message == PitchBend) {
        // The two data bytes make a 14-bit number with its centre at 8192. The range is two
        // semitones either way: data2 = 96 and data1 = 0 give 12288, hence (12288 - 8192) / 4096 =
        // 1 semitone up.
        m_channels[size_t(channel)].bend = float((data2 << 7 | data1) - 8192) / 4096;
    }
}

void MidiSynthesizer::control(int number, int controller, int value) {
    enum {
        Volume = 7,
        Pan = 10,
        Expression = 11,
        Pedal = 64,
        AllSoundOff = 120,
        Reset = 121,
        AllNotesOff = 123
    };
    Channel& channel = m_channels[size_t(number)];
    switch (controller) {
        case Volume:
            channel.volume = uint8_t(value);
            break;
        case Pan:
            channel.pan = uint8_t(value);
            break;
        case Expression:
            channel.expression = uint8_t(value);
            break;
        case Pedal:
            channel.pedal = value >= 64;
            break;
        case Reset:
            channel.expression = 127;
            channel.pedal = false;
            channel.bend = 0;
            break;
        case AllSoundOff:
        case AllNotesOff:
            for (Voice& voice : m_voices) {
                if (voice.channel != number) continue;
                voice.isHeld = false;
                // This frees the voice at once; with AllNotesOff it fades instead, and the pedal
                // can still hold it.
                if (controller == AllSoundOff) voice.level = 0;
            }
            break;
    }
}

void MidiSynthesizer::startNote(int channel, int note, int velocity) {
    const Timbre timbre =
        channel == drumChannel ? drum(note) : instruments[m_channels[size_t(channel)].program / 8];
    // Free voices have level 0 and win. When all are busy, the quietest one is cut off for the new
    // note.
    Voice& voice =
        *std::min_element(m_voices.begin(), m_voices.end(),
                          [](const Voice& first, const Voice& second) { return first.level < second.level; });
    const float loudness = float(velocity) / 127;
    voice = Voice();
    voice.channel = channel;
    voice.note = note;
    voice.isHeld = true;
    // The square makes velocity 64 about a quarter as strong as 127: 0.2 * (64 / 127)² is about
    // 0.051.
    voice.peak = loudestVoice * loudness * loudness;
    // Starting from 0 would make the voice count as free, and render() would pass it over.
    voice.level = silence;
    // A straight rise: an attack of 0.002 s takes about 88 samples.
    voice.attack = voice.peak / (timbre.attack * sampleRate);
    voice.decay = fadeFactor(timbre.decay);
    voice.sustained = voice.peak * timbre.sustained;
    voice.release = fadeFactor(timbre.release);
    voice.wave = timbre.wave;
}

void MidiSynthesizer::renderVoice(Voice& voice, int frames) {
    const Channel& channel = m_channels[size_t(voice.channel)];
    const float gain = float(channel.volume * channel.expression) / (127 * 127);
    // The two sides add up to 1; the default pan of 64 gives 0.504 on the right and 0.496 on the
    // left.
    const float right = float(channel.pan) / 127, left = 1 - right;
    const float bassDrumNote = 28;
    // On the drum channel the note number has already chosen the timbre, so the pitch is fixed and
    // ignores the bend.
    const float note = voice.channel == drumChannel ? bassDrumNote : float(voice.note) + channel.bend;
    // Turns per sample. Note 69 is 440 Hz, and 12 notes more double it.
    const float step = 440 * std::exp2((note - 69) / 12) / sampleRate;
    const bool released = isReleased(voice);
    for (int i = 0; i < frames && voice.level > 0; ++i) {
        // Release comes before the attack, so a key let go early fades from the level reached so
        // far.
        if (released) {
            voice.level *= voice.release;
        } else if (voice.attack > 0) {
            voice.level += voice.attack;
            if (voice.level >= voice.peak) voice.attack = 0;
        } else if (voice.level > voice.sustained) {
            voice.level *= voice.decay;
        }
        // Repeated multiplication would approach 0 very slowly; this cut ends the loop and frees
        // the voice.
        if (voice.level < silence) voice.level = 0;

        voice.phase += step;
        voice.phase -= std::floor(voice.phase);
        float value;
        if (voice.wave) {
            value = voice.wave(voice.phase);
        } else {
            // The generator relies on unsigned overflow and is shared by all noise voices. Read as
            // signed and divided by 2^32, its state lies between -0.5 and 0.5.
            m_random = m_random * 1664525 + 1013904223;
            value = float(int32_t(m_random)) / 4294967296.0f;
        }
        value *= voice.level * gain;
        m_mix[size_t(2 * i)] += value * left;
        m_mix[size_t(2 * i + 1)] += value * right;
    }
}

void MidiSynthesizer::render(int32_t* samples, int frames) {
    // Voices add to the mix, so it has to start from zero.
    m_mix.assign(size_t(2 * frames), 0);
    for (Voice& voice : m_voices)
        if (voice.level > 0) renderVoice(voice, frames);
    std::transform(m_mix.begin(), m_mix.end(), samples, [](float value) { return convertSample(value); });
}

} // namespace lorimel
