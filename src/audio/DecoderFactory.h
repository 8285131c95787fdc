#pragma once

#include <string_view>

#include "audio/AudioDecoder.h"

enum VQAudioDecoderFlags : int32_t {
    VQAudioDecoderFlag_NoFFmpeg = 1,
    VQAudioDecoderFlag_NoSystem = 2,
    VQAudioDecoderFlag_NoMIDI = 4,
};

// The families of decoders; an order is a text of them.
enum VQAudioDecoderFamily : char {
    VQAudioDecoderFamily_MIDI = 1,
    VQAudioDecoderFamily_System = 2,
    VQAudioDecoderFamily_FFmpeg = 4,
    VQAudioDecoderFamily_Own = 8,
};

// Opens any audio file with the first decoder that can. A file that none can open gives a handle whose
// status tells why. An empty order is the one that suits the file.
VQAudioDecoderRef VQAudioDecoderOpen(std::string_view path, int32_t flags = 0, std::string_view order = {});

std::string_view VQAudioDecoderOrderForFile(std::string_view path);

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
