#include "audio/AudioProperties.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <vector>

#include "audio/AudioFormatTexts.h"
#include "audio/BitRates.h"
#include "audio/DecoderFactory.h"
#include "audio/DecoderProperties.h"
#include "audio/MediaProbe.h"
#include "audio/Mp3Decoder.h"
#include "files/FileHandle.h"
#include "files/FileInfo.h"
#include "files/ObjectCache.h"
#include "files/Path.h"
#include "filetypes/AudioFormat.h"
#include "platform/Library.h"
#include "text/ChunkFormat.h"
#include "text/Codecs.h"
#include "text/Streams.h"

namespace lorimel {

namespace {

// How the properties lie in the cache.
struct KnownProperties : VQAudioPropertiesInfo {
    // Sizes take two numbers; a small one leaves the second out.
    std::string serialize() const {
        VQChunkWriter writer;
        uint16_t tag = 0;
        for (const int32_t value :
             {int32_t(fileSize), int32_t(modificationTime), sampleRate, bitRate, channels, duration})
            writer.writeInt32(++tag, value);
        for (const std::string* text : {&channelsText, &formatText, &codecText})
            writer.writeText(++tag, *text);
        if (fileSize >> 32) writer.writeInt32(++tag, int32_t(fileSize >> 32));
        return writer.finish();
    }

    static std::optional<KnownProperties> deserialize(std::string_view document) {
        VQChunkReader reader(document);
        KnownProperties known;
        int32_t size = 0, sizeAbove = 0, modificationTime = 0;
        uint16_t tag = 0;
        for (int32_t* value :
             {&size, &modificationTime, &known.sampleRate, &known.bitRate, &known.channels, &known.duration})
            if (!reader.readInt32(++tag, *value)) return {};
        for (std::string* text : {&known.channelsText, &known.formatText, &known.codecText})
            if (!reader.readText(++tag, *text)) return {};
        reader.readInt32(++tag, sizeAbove);
        known.fileSize = uint64_t(uint32_t(sizeAbove)) << 32 | uint32_t(size);
        known.modificationTime = modificationTime;
        return known;
    }
};

ObjectCache<KnownProperties>& cache() {
    constexpr uint32_t maximumAge = 86'400'000; // 1,000 days
    constexpr size_t capacity = 16'384;
    static auto* const shared = new ObjectCache<KnownProperties>("AudioProperties1", maximumAge, capacity);
    return *shared;
}

const LibraryCache cacheOfLibrary([] { VQAudioPropertiesCacheClear(); });

int32_t limited(int64_t value) {
    return int32_t(std::clamp<int64_t>(value, 0, INT32_MAX));
}

VQMP3ChannelMode channelModeOf(const VQAudioDecoderMP3& decoder) {
    if (decoder.isJointStereo()) return VQMP3ChannelMode_Joint;
    return decoder.isDualChannel() ? VQMP3ChannelMode_Dual : VQMP3ChannelMode_Stereo;
}

// With the program's own decoder, which is faster than FFmpeg and counts frames where that one guesses.
bool describeMP3(VQAudioPropertiesInfo& properties, std::string_view path) {
    VQAudioDecoderMP3 decoder(path, true);
    if (decoder.status != MediaError_None) return false;
    const int32_t bitRate = (decoder.bitrate() + 999) / 1000;
    properties.bitRate = decoder.isVBR() ? bitRate : VQAudioBitRateSnap(AudioBitRateCodec_MPEG, bitRate);
    properties.sampleRate = decoder.sampleRate;
    properties.channels = decoder.channels;
    properties.duration = limited(msOfFrames(decoder.length(), decoder.sampleRate));
    properties.channelsText = decoder.channels == 2 ? VQMP3ChannelModeName(channelModeOf(decoder)) : "mono";
    properties.formatText = VQAudioFormatName(VQAudioFormat_MP3);
    properties.codecText = VQAudioDecoderMP3::codecText;
    if (decoder.isVBR()) properties.codecText += " (VBR)";
    return true;
}

MediaError fillFromDecoder(VQAudioPropertiesInfo& properties, std::string_view path, int32_t flags) {
    const VQAudioDecoderRef decoder = VQAudioDecoderOpen(path, flags);
    if (decoder->status != MediaError_None) return decoder->status;
    properties.sampleRate = decoder->sampleRate;
    properties.channels = decoder->channels;
    properties.duration = limited(VQDecoderDuration(decoder));
    properties.bitRate = VQDecoderEffectiveBitRate(decoder, path);
    properties.channelsText = VQDecoderChannelsText(decoder);
    if (const std::string text = VQDecoderFormatText(decoder); !text.empty()) properties.formatText = text;
    if (const std::string text = VQDecoderCodecText(decoder); !text.empty()) properties.codecText = text;
    return MediaError_None;
}

int32_t bitRateKbps(const AVCodecContext& codec, const AVFormatContext& format) {
    for (const int64_t known : {codec.bit_rate, format.bit_rate})
        if (known > 0) return limited(known / 1000);
    return limited(int64_t(codec.sample_rate) * codec.ch_layout.nb_channels * 2 / 125);
}

// Other files than MP3 can hold MP3 frames too. FFmpeg does not tell how those share their channels.
std::string channelsText(const AVCodecContext& codec, const AVFormatContext& format, std::string_view path) {
    if (codec.codec_id == AV_CODEC_ID_MP3 && codec.ch_layout.nb_channels == 2 &&
        VQAVFormatCountStreams(&format, AVMEDIA_TYPE_VIDEO) == 0) {
        const VQAudioDecoderMP3 decoder(path, false);
        if (decoder.status == MediaError_None && decoder.channels == 2)
            return VQMP3ChannelModeName(channelModeOf(decoder));
    }
    return VQAudioChannelsDescription(&codec);
}

// Where the frames of a FLAC file begin: behind a tag of another kind and its own blocks, which may hold
// pictures larger than the sound.
uint64_t startOfFrames(std::string_view path) {
    VQFileHandle file(path);
    std::array<uint8_t, 10> bytes{};
    const auto number = [&](size_t from, size_t count, int bits) {
        uint64_t value = 0;
        for (size_t i = from; i < from + count; ++i) value = value << bits | bytes[i];
        return value;
    };
    const auto startsWith = [&](const char* mark) { return std::memcmp(bytes.data(), mark, 3) == 0; };
    uint64_t position = 0;
    if (file.Read(bytes.data(), 10) == 10 && startsWith("ID3")) position = 10 + number(6, 4, 7);
    file.Seek(position);
    if (file.Read(bytes.data(), 4) != 4 || !startsWith("fLaC")) return 0;
    position += 4;
    constexpr uint8_t isLast = 0x80;
    do {
        file.Seek(position);
        if (file.Read(bytes.data(), 4) != 4) return 0;
        position += 4 + number(1, 3, 8);
    } while (!(bytes[0] & isLast));
    return position;
}

// Describes the file through FFmpeg, or else through any decoder that opens it.
MediaError describe(VQAudioPropertiesInfo& properties, std::string_view path) {
    constexpr int32_t withoutFFmpeg = AudioDecoderFlag_NoFFmpeg | AudioDecoderFlag_NoSystem;
    MediaError error;
    const VQAVFormatContextHolder format = VQAVMediaProbe(path, &error);
    if (!format) {
        const MediaError second = fillFromDecoder(properties, path, withoutFFmpeg);
        const bool tellsNothing = error == MediaError_Open || error == MediaError_NoFFmpeg;
        return second == MediaError_None ? second : tellsNothing ? MediaError_NoAudioStream : error;
    }
    properties.formatText = VQAVFormatDescription(format.get());
    const AVStream* stream = VQAVFormatBestAudioStream(format.get());
    const CodecContextHolder codec = stream ? createFFmpegDecoder(stream) : nullptr;
    if (!codec) {
        const bool hasOthers = stream && VQAVFormatCountStreams(format.get(), AVMEDIA_TYPE_AUDIO) != 1;
        const bool isFilled =
            !hasOthers && fillFromDecoder(properties, path, withoutFFmpeg) == MediaError_None;
        return isFilled ? MediaError_None : MediaError_NoAudioStream;
    }

    constexpr int mostChannels = 10;
    const int channels = codec->ch_layout.nb_channels;
    properties.codecText = VQAudioCodecDescription(codec.get());
    properties.sampleRate = std::max(codec->sample_rate, 0);
    properties.channels = channels > mostChannels ? 0 : channels;
    properties.duration = mediaDurationMs(format.get(), stream);
    properties.bitRate = bitRateKbps(*codec, *format);
    properties.channelsText = channelsText(*codec, *format, path);
    return MediaError_None;
}

MediaError describeFLAC(VQAudioPropertiesInfo& properties, std::string_view path) {
    const MediaError error = describe(properties, path);
    const uint64_t start = startOfFrames(path);
    if (properties.duration > 0 && start > 0 && start < properties.fileSize)
        properties.bitRate =
            limited(int64_t((properties.fileSize - start) * 8 / uint64_t(properties.duration)));
    return error;
}

enum class Outcome { Unreadable, Unknown, Known };

Outcome analyze(VQAudioPropertiesInfo& properties, std::string_view path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    if (properties.fileSize == 0) {
        VQAudioPropertiesFromExtension(properties, extension);
        return Outcome::Known;
    }
    FileHead head;
    const VQAudioFormat format = VQAudioFormatOfFile(path, extension, &head);
    if (head.error != FileReadError_None) {
        VQAudioPropertiesSetUnknown(properties, VQFileReadErrorName(head.error));
        return Outcome::Unreadable;
    }
    if (format == VQAudioFormat_MP3 && describeMP3(properties, path)) return Outcome::Known;
    const MediaError error =
        format == VQAudioFormat_FLAC ? describeFLAC(properties, path) : describe(properties, path);
    const std::string reason = VQMediaErrorName(error);
    const std::string unknown = reason.empty() ? "Unknown" : "Unknown (" + reason + ')';
    if (properties.formatText.empty()) properties.formatText = unknown;
    if (properties.codecText.empty()) properties.codecText = unknown;
    return error == MediaError_None ? Outcome::Known : Outcome::Unknown;
}

} // namespace

bool VQAudioPropertiesGet(VQAudioPropertiesInfo& properties, std::string_view path, bool* fromCache) {
    properties = {};
    if (fromCache) *fromCache = false;
    const auto status = FileStatus::of(path);
    if (!status) {
        VQAudioPropertiesSetUnknown(properties, VQMediaErrorName(MediaError_NotFound));
        return false;
    }
    const std::string key = VQMD5HexDigest(path) + '_' + std::to_string(int32_t(status->size));
    KnownProperties known;
    if (cache().load(known, key) && known.fileSize == status->size &&
        known.modificationTime == status->modificationTime) {
        properties = std::move(known);
        if (fromCache) *fromCache = true;
        return true;
    }

    properties.fileSize = status->size;
    properties.modificationTime = status->modificationTime;
    const Outcome outcome = analyze(properties, path);
    if (outcome == Outcome::Unreadable) return false;
    // What could not be read now may well be readable in the next run.
    if (outcome == Outcome::Known)
        cache().save({properties}, key);
    else
        cache().remember({properties}, key);
    return true;
}

bool VQAudioPropertiesCacheClear() {
    cache().clear();
    return true;
}

std::string VQDurationFormat(int64_t milliseconds) {
    const uint64_t amount = milliseconds < 0 ? -uint64_t(milliseconds) : uint64_t(milliseconds);
    const uint64_t seconds = amount / 1000 + (amount % 1000 > 500);
    const auto twoDigits = [](uint64_t number) {
        return std::string{':', char('0' + number / 10), char('0' + number % 10)};
    };
    return (milliseconds < 0 ? "-" : "") + std::to_string(seconds / 3600) + twoDigits(seconds / 60 % 60) +
           twoDigits(seconds % 60);
}

} // namespace lorimel
