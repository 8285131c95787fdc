#pragma once

#include <string>
#include <string_view>

namespace lorimel {

// What kind of file an extension stands for. Extensions are taken in any letter case, with or without dots
// in front.
bool VQFileTypeIsMedia(std::string_view extension);
bool VQFileTypeIsImage(std::string_view extension);
bool VQFileTypeIsText(std::string_view extension); // playlists, shortcuts and documents too
bool VQFileTypeIsOther(std::string_view extension);

// Whether a short text such as "mp3" or ".mp3" is an extension of any kind. Stricter than the tests above:
// it takes one dot at most and no more than five letters and digits.
bool VQIsFileExtension(std::string_view text);

// "WAV / WAVE (Waveform Audio)" for "wav"; empty when the media format is not known.
std::string VQFileTypeDescription(std::string_view format);

} // namespace lorimel
