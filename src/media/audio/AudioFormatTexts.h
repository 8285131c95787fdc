#pragma once

#include <string>
#include <string_view>

#include "audio/AudioProperties.h"

struct AVCodecContext;

namespace lorimel {

// How the columns Format, Codec and Channels describe a file.

std::string VQAudioCodecDescription(const AVCodecContext* codec);

// A count of 0 stands for the codec's own.
std::string VQAudioChannelsDescription(const AVCodecContext* codec, int channels = 0);

enum VQMP3ChannelMode { VQMP3ChannelMode_Stereo, VQMP3ChannelMode_Joint, VQMP3ChannelMode_Dual };
std::string VQMP3ChannelModeName(VQMP3ChannelMode mode);

// "Unknown Format (reason)" and its like.
void VQAudioPropertiesSetUnknown(VQAudioPropertiesInfo& properties, std::string_view reason);

// The texts of an empty file, for which only its extension (".mp3") speaks.
void VQAudioPropertiesFromExtension(VQAudioPropertiesInfo& properties, std::string_view extension);

} // namespace lorimel
