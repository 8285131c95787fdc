/*
 * Puts the format of an audio stream into words for display. Texts on codec and channels come from
 * an FFmpeg context, where tag and profile are tried before FFmpeg's own long name; a missing
 * context gives an empty text or a dash. For a file without usable sound, the texts are first
 * filled with a reason and then overwritten where something better is known.
 */
#include "audio/AudioFormatTexts.h"

#include <strings.h>

#include "audio/AudioDecoder.h"
#include "audio/FFmpeg.h"
#include "filetypes/AudioFormat.h"

namespace lorimel {

namespace {

constexpr struct {
    const char *profile, *text;
} aacProfiles[] = {{"he-aacv2", "High Efficiency AAC v2"},
                   {"he-aac", "High Efficiency AAC"},
                   {"lc", "Low Complexity AAC"},
                   {"eld", "Enhanced Low Delay AAC"},
                   {"ld", "Low Delay AAC"}};

} // namespace

std::string VQAudioCodecDescription(const AVCodecContext* codec) {
    if (!codec || !codec->codec) return {};
    if (codec->codec_tag == MKTAG('a', 'l', 'a', 'c')) return "Apple Lossless Audio Codec";
    if (codec->codec_tag == MKTAG('m', 'p', '4', 'a')) {
        if (codec->codec_id == AV_CODEC_ID_MP3ON4) return "MP3 (MPEG audio layer 3)";
        // The comparison ignores case. A profile that is not in the table falls through to the
        // tests below and in the end to the codec's long name.
        if (const char* profile = VQAVGetProfileName(codec->codec, codec->profile))
            for (const auto& [name, text] : aacProfiles)
                if (strcasecmp(profile, name) == 0) return text;
    }
    if (codec->codec_id == AV_CODEC_ID_GSM_MS) return "GSM Microsoft variant";
    if (codec->codec_id == AV_CODEC_ID_GSM) return "GSM";
    return codec->codec->long_name ? codec->codec->long_name : "";
}

std::string VQAudioChannelsDescription(const AVCodecContext* codec, int channels) {
    if (codec && channels == 0) channels = codec->ch_layout.nb_channels;
    if (!codec || channels <= 0) return "-";
    if (channels == 1) return "Mono";
    if (channels == 2) return "Stereo";
    // Works on a local copy: when the codec knows only a count and no order of channels, the
    // default layout is put in here and the codec's context stays as it was.
    AVChannelLayout layout = codec->ch_layout;
    if (layout.order == AV_CHANNEL_ORDER_UNSPEC) VQAVChannelLayoutDefault(&layout, channels);
    char text[260];
    return VQAVChannelLayoutDescribe(&layout, text, sizeof text) > 0 ? text : "-";
}

std::string VQMP3ChannelModeName(VQMP3ChannelMode mode) {
    switch (mode) {
        case VQMP3ChannelMode_Joint:
            return "Joint Stereo";
        case VQMP3ChannelMode_Dual:
            return "Dual Stereo";
        case VQMP3ChannelMode_Stereo:
            break;
    }
    return "Stereo";
}

void VQAudioPropertiesSetUnknown(VQAudioPropertiesInfo& properties, std::string_view reason) {
    const std::string why = " (" + std::string(reason) + ')';
    properties.formatText = "Unknown Format" + why;
    properties.codecText = "Unknown Codec" + why;
    properties.channelsText = "Unknown Channels" + why;
}

void VQAudioPropertiesFromExtension(VQAudioPropertiesInfo& properties, std::string_view extension) {
    VQAudioPropertiesSetUnknown(properties, VQFileReadErrorName(FileReadError_Empty));
    const VQAudioFormat format = VQAudioFormatFromExtension(extension);
    if (format == VQAudioFormat_Unknown || format == VQAudioFormat_NonAudio) return;
    // Each of these calls fills all three texts, so the format's name has to be set last. An empty
    // ".mp3" ends with the name of its format, but with "Unknown Codec (Could not find audio
    // stream)".
    VQAudioPropertiesSetUnknown(properties, VQMediaErrorName(MediaError_NoAudioStream));
    properties.formatText = VQAudioFormatName(format);
}

} // namespace lorimel
