/*
 * Plays a MIDI file by sending the events of a `MidiSequence` to a `MidiSynthesizer` and rendering
 * the sound between them. The constructor loads everything and fixes the length; when it fails,
 * `status` tells why and the length stays 0. `read` goes on from `m_nextEvent` and `m_rendered`,
 * which only grow, while `seek` changes nothing but the reported position.
 */
#include "audio/MidiDecoder.h"

#include <algorithm>
#include <cmath>

#include "audio/DecoderFactory.h"
#include "files/FileBytes.h"
#include "files/FileInfo.h"

namespace lorimel {

VQAudioDecoderMIDI::VQAudioDecoderMIDI(std::string_view path)
    : VQAudioDecoder(MidiSynthesizer::sampleRate, 2) {
    constexpr size_t largestFile = 64 << 20;
    constexpr double beatsToFadeOut = 8, longestSeconds = INT32_MAX;

    status = MediaError_NotFound;
    if (!VQFileSystem::PathExists(path)) return;
    status = MediaError_Open;
    const auto bytes = VQFileLoad(path, largestFile);
    if (!bytes || !m_sequence.load(*bytes)) return;
    status = MediaError_None;
    // The last notes get eight more beats to fade, 4 seconds at 0.5 seconds per beat. The limit
    // keeps the conversion to whole frames in range.
    const double seconds = m_sequence.secondsForBeats(m_sequence.endBeats() + beatsToFadeOut);
    m_length = int64_t(std::ceil(std::min(seconds, longestSeconds) * sampleRate));
}

void VQAudioDecoderMIDI::read(int32_t* samples, int32_t frames) {
    m_position += frames;
    constexpr double framesAtOnce = 8192;
    const std::vector<MidiEvent>& events = m_sequence.events();
    const auto framesToNextEvent = [&] {
        if (m_nextEvent == events.size()) return framesAtOnce;
        return events[m_nextEvent].seconds * sampleRate - double(m_rendered);
    };
    while (frames > 0) {
        // Events less than a frame away are due now; otherwise `count` would become 0 and the loop
        // would never end. With 100.7 frames to go, 100 are rendered, then 0.7 are left and the
        // event is played.
        for (; framesToNextEvent() < 1; ++m_nextEvent) {
            const MidiEvent& event = events[m_nextEvent];
            m_synthesizer.play(event.status, event.data1, event.data2);
        }
        const int32_t count = int32_t(std::min({framesToNextEvent(), framesAtOnce, double(frames)}));
        m_synthesizer.render(samples, count);
        samples += 2 * int64_t(count);
        frames -= count;
        m_rendered += count;
    }
}

std::optional<int64_t> VQAudioDecoderMIDI::getInfo(AudioInfo info) const {
    switch (info) {
        case AudioInfo::BytesPerSample:
            return 2;
        case AudioInfo::CodecIdentifier:
            return AudioCodecFamily_MIDI | AudioCodec_PCM;
        case AudioInfo::CanSeek:
            return 0;
        default:
            return {};
    }
}

VQAudioDecoderRef VQAudioDecoderMIDICreate(std::string_view path) {
    return VQAudioDecoderRef(std::make_unique<VQAudioDecoderMIDI>(path));
}

} // namespace lorimel
