#pragma once

#include <functional>
#include <string_view>

#include "audio/AudioDecoder.h"

namespace lorimel {

enum AudioDecoderFlags : int32_t {
    AudioDecoderFlag_NoFFmpeg = 1,
    AudioDecoderFlag_NoSystem = 2,
    AudioDecoderFlag_NoMIDI = 4,
};

// The families of decoders; an order is a text of them.
enum AudioDecoderFamily : char {
    AudioDecoderFamily_MIDI = 1,
    AudioDecoderFamily_System = 2,
    AudioDecoderFamily_FFmpeg = 4,
    AudioDecoderFamily_Own = 8,
};

// Opens any audio file with the first decoder that can. A file that none can open gives a handle whose
// status tells why. An empty order is the one that suits the file.
VQAudioDecoderRef VQAudioDecoderOpen(std::string_view path, int32_t flags = 0, std::string_view order = {});

// The order that suits a file. Its streams are only counted when that decides.
std::string_view decoderOrderFor(std::string_view path, const std::function<int()>& countAudioStreams);

namespace VQAudioDecoderChooser {

// By its name or by its content.
bool isMIDIFile(std::string_view path);

} // namespace VQAudioDecoderChooser

// One decoder each. The FFmpeg and the system decoder answer a null decoder when they fail, the others
// themselves.
VQAudioDecoderRef VQAudioDecoderOpenFFmpeg(std::string_view path);
VQAudioDecoderRef VQAudioDecoderExtAudioFileCreate(std::string_view path);
VQAudioDecoderRef VQAudioDecoderMP3Create(std::string_view path, bool scanToEnd);
VQAudioDecoderRef VQAudioDecoderNativeCreate(std::string_view path);
VQAudioDecoderRef VQAudioDecoderMIDICreate(std::string_view path);

// For the kinds of sound that a WAV file can hold.
VQAudioDecoderRef VQAudioDecoderOpenWAV(std::string_view path);

// True when an MP3 file has a variable bit rate.
bool VQAudioDecoderMP3Probe(std::string_view path);

// False when the FFmpeg libraries are missing.
bool VQAudioDecoderCanUseFFmpeg();

} // namespace lorimel
