/*
 * Finds out, shows and sorts the properties of a sound by one table of rows. A row joins a member
 * of the properties with the function that reads it from an OpenSound, and where needed with
 * functions for showing and sorting. The reading functions ask FFmpeg's codec where there is one
 * and otherwise the decoder, with extra knowledge for MP3. They answer 0 or an empty text for what
 * is unknown, and the showing functions rely on that.
 */
#include "audio/SoundTable.h"

#include <cctype>
#include <cstring>

#include "audio/AudioFormatTexts.h"
#include "audio/BitRates.h"
#include "audio/DecoderProperties.h"
#include "audio/MediaProbe.h"
#include "audio/Mp3Decoder.h"
#include "files/FileHandle.h"
#include "filetypes/AudioFormat.h"
#include "text/Codecs.h"

namespace lorimel {

namespace {

using Sound = VQAudioPropertiesInfo;
using Number = SoundRow::Number;
using Text = SoundRow::Text;

// Negative values become 0, which means unknown, and too large ones stop at INT32_MAX instead of
// wrapping.
int32_t limited(int64_t value) {
    return int32_t(std::clamp<int64_t>(value, 0, INT32_MAX));
}

// MP3 is known better than other formats.
const VQAudioDecoderMP3* mp3Of(const OpenSound& sound) {
    // Null for a decoder of another kind, which the callers use as their test for MP3.
    return dynamic_cast<const VQAudioDecoderMP3*>(&*sound.decoder);
}

std::string formatText(const OpenSound& sound) {
    if (sound.codec) return VQAVFormatDescription(sound.format);
    return mp3Of(sound) ? VQAudioFormatName(VQAudioFormat_MP3) : VQDecoderFormatText(sound.decoder);
}

std::string codecText(const OpenSound& sound) {
    if (sound.codec) return VQAudioCodecDescription(sound.codec);
    const VQAudioDecoderMP3* mp3 = mp3Of(sound);
    return VQDecoderCodecText(sound.decoder) + (mp3 && mp3->isVBR() ? " (VBR)" : "");
}

int32_t sampleRate(const OpenSound& sound) {
    return sound.codec ? std::max(sound.codec->sample_rate, 0) : sound.decoder->sampleRate;
}

int32_t channels(const OpenSound& sound) {
    constexpr int mostChannels = 10;
    const int count = sound.codec ? sound.codec->ch_layout.nb_channels : sound.decoder->channels;
    // A higher count is treated as unknown, and channelsShown() then gives "-" whatever the text
    // says.
    return count > mostChannels ? 0 : count;
}

int32_t duration(const OpenSound& sound) {
    return sound.codec ? mediaDurationMs(sound.format, sound.stream)
                       : limited(VQDecoderDuration(sound.decoder));
}

// How many bytes of a FLAC file are sound: it begins behind a tag of another kind and its own blocks, which
// may hold larger pictures. 0 when the frames lie in a file of another format.
uint64_t bytesOfFLACFrames(std::string_view path) {
    VQFileHandle file(path);
    std::array<uint8_t, 10> bytes{};
    const auto number = [&](size_t from, size_t count, int bits) {
        uint64_t value = 0;
        // Puts bytes together with the highest first. The size of an ID3 tag has 7 bits in each
        // byte: 0, 0, 2, 1 are 2 * 128 + 1 = 257, and with the tag's header of 10 bytes the FLAC
        // mark is expected at 267.
        for (size_t i = from; i < from + count; ++i) value = value << bits | bytes[i];
        return value;
    };
    const auto startsWith = [&](const char* mark) { return std::memcmp(bytes.data(), mark, 3) == 0; };
    uint64_t position = 0;
    if (file.Read(bytes.data(), 10) == 10 && startsWith("ID3")) position = 10 + number(6, 4, 7);
    // Needed without a tag too, as the test above has already read 10 bytes.
    file.Seek(position);
    if (file.Read(bytes.data(), 4) != 4 || !startsWith("fLaC")) return 0;
    position += 4;
    constexpr uint8_t isLast = 0x80;
    // Each block has a header of 4 bytes: a mark for the last one in the top bit, then the size in
    // 3 bytes. 84 00 10 00 is the last block and holds 4096 bytes, so the frames begin 4100 bytes
    // further on. A file that ends within the chain gives 0.
    do {
        file.Seek(position);
        if (file.Read(bytes.data(), 4) != 4) return 0;
        position += 4 + number(1, 3, 8);
    } while (!(bytes[0] & isLast));
    // The sizes come from the file and can point behind its end, where the unsigned difference
    // would wrap.
    return file.Size() > position ? file.Size() - position : 0;
}

// In kbit/s.
int32_t bitRate(const OpenSound& sound) {
    if (const VQAudioDecoderMP3* mp3 = mp3Of(sound)) {
        // Rounds up to whole kbit/s: 127001 bit/s become 128.
        const int32_t average = (mp3->bitrate() + 999) / 1000;
        return mp3->isVBR() ? average : VQAudioBitRateSnap(AudioBitRateCodec_MPEG, average);
    }
    if (!sound.codec) return limited(VQDecoderBitRate(sound.decoder));
    // Bits per millisecond are kbit/s: 30000000 bytes in 240000 ms give 1000. When the duration or
    // the frames cannot be found, the ways below are tried.
    if (const int32_t ms = duration(sound); ms > 0 && sound.codec->codec_id == AV_CODEC_ID_FLAC)
        if (const uint64_t bytes = bytesOfFLACFrames(sound.path)) return limited(int64_t(bytes * 8) / ms);
    // The stream's own rate goes before that of the whole file, which covers other streams too.
    for (const int64_t known : {sound.codec->bit_rate, sound.format->bit_rate})
        if (known > 0) return limited(known / 1000);
    // With no rate known, it is that of 16-bit samples without compression: 44100 * 2 channels * 2
    // / 125 = 1411.
    return limited(int64_t(sound.codec->sample_rate) * sound.codec->ch_layout.nb_channels * 2 / 125);
}

std::string modeOf(const VQAudioDecoderMP3& mp3) {
    return VQMP3ChannelModeName(mp3.isJointStereo()   ? VQMP3ChannelMode_Joint
                                : mp3.isDualChannel() ? VQMP3ChannelMode_Dual
                                                      : VQMP3ChannelMode_Stereo);
}

std::string channelsText(const OpenSound& sound) {
    if (const VQAudioDecoderMP3* mp3 = mp3Of(sound)) return mp3->channels == 2 ? modeOf(*mp3) : "mono";
    if (!sound.codec) return VQDecoderChannelsText(sound.decoder);
    // Other files than MP3 can hold MP3 frames too. FFmpeg does not tell how those share their channels.
    if (sound.codec->codec_id == AV_CODEC_ID_MP3 && sound.codec->ch_layout.nb_channels == 2 &&
        VQAVFormatCountStreams(sound.format, AVMEDIA_TYPE_VIDEO) == 0) {
        // Opens the file a second time just for the channel mode. If that fails, FFmpeg's
        // description is used.
        const VQAudioDecoderMP3 mp3(sound.path, false);
        if (mp3.status == MediaError_None && mp3.channels == 2) return modeOf(mp3);
    }
    return VQAudioChannelsDescription(sound.codec);
}

// "Mono" of "mono", "5.1(Side)" of "5.1(side)".
std::string channelsShown(const Sound& sound) {
    if (!sound.channels) return "-";
    std::string text = sound.channelsText;
    // The character functions need an unsigned value, because a negative char is undefined for
    // them. A text without letters stays as it is.
    const auto letter = std::ranges::find_if(text, [](unsigned char c) { return std::isalpha(c); });
    if (letter != text.end()) *letter = char(std::toupper(*letter));
    return text;
}

// Mono, then stereo, then the rest, and within those by name.
int32_t channelsOrder(const Sound& sound) {
    const char first = sound.channelsText.empty() ? '\0' : sound.channelsText.front();
    // The letter stays below 256, so it cannot outweigh a channel: "mono" gives 256 + 77 = 333,
    // "stereo" 512 + 83 = 595.
    return sound.channels * 256 + std::toupper(uint8_t(first));
}

// Nothing that can be heard lasts 0:00:00.
std::string durationShown(const Sound& sound) {
    if (sound.duration == 0) return "-";
    const bool isShort = sound.duration >= 500 && sound.duration < 1000;
    return VQDurationFormat(isShort ? 1000 : sound.duration);
}

// The columns stand in this order.
constexpr SoundRow rows[] = {
    {"audioFormat", Text{&Sound::formatText, formatText}, "Audio Format", 90, 100, 350},
    {"audioCodec", Text{&Sound::codecText, codecText}, "Audio Codec", 90, 100, 350},
    {"frequency", Number{&Sound::sampleRate, sampleRate}, "Sample Rate, Hz", 110, 110, 130},
    {"bitrate", Number{&Sound::bitRate, bitRate}, "Bit Rate, kbps", 90, 100, 120},
    {"duration", Number{&Sound::duration, duration}, "Duration", 65, 70, 90, durationShown},
    {"channels", Number{&Sound::channels, channels}, "Channels", 65, 75, 120, channelsShown, channelsOrder},
    {"channelsText", Text{&Sound::channelsText, channelsText}},
};

} // namespace

std::string SoundRow::shown(const Sound& sound) const {
    // A function of the row goes first, because it may need more than the row's own member, as the
    // channels do.
    if (shownAs) return shownAs(sound);
    if (const Text* text = std::get_if<Text>(&value)) return sound.*text->member;
    const int32_t number = sound.*std::get<Number>(value).member;
    return number ? std::to_string(number) : "-";
}

int32_t SoundRow::sortValue(const Sound& sound) const {
    // A text row without a function has no number, and std::get would throw for it. Ask isNumber()
    // first.
    return sortedBy ? sortedBy(sound) : sound.*std::get<Number>(value).member;
}

std::span<const SoundRow> soundRows() {
    return rows;
}

uint32_t kindOfEntries(std::span<const SoundRow> rows) {
    constexpr char corrections[] = "1"; // one more whenever a function of a row was wrong
    std::string values = corrections;
    // Names, kinds and order all go in, as "1audioFormat$audioCodec$frequency#" and so on, so a
    // row that is added, moved, renamed or given another kind changes the result. Titles and
    // widths do not.
    for (const SoundRow& row : rows) values += row.name + std::string(row.isNumber() ? "#" : "$");
    // Eight hexadecimal digits are exactly 32 bits, so nothing is lost in the conversion.
    return uint32_t(std::stoul(VQMD5HexDigest(values).substr(0, 8), nullptr, 16));
}

} // namespace lorimel
