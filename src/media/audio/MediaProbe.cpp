/*
 * Finds out whether a file holds sound that can be decoded, and gives the open context, the best
 * stream and its decoder. `VQAVMediaProbe` turns files away by extension, opens the rest, tries
 * other formats behind a damaged header and searches the streams only where the headers leave
 * something open. On the way it changes the codec parameters in the context, so the order of its
 * steps matters. The other functions work on such a context or on one of its streams.
 */
#include "audio/MediaProbe.h"

#include <strings.h>

#include <algorithm>
#include <set>
#include <vector>

#include "audio/MediaFile.h"
#include "audio/Samples.h"
#include "files/FileHandle.h"
#include "files/Path.h"
#include "filetypes/ContentSignature.h"
#include "filetypes/FileTypes.h"

namespace lorimel {

namespace {

constexpr std::string_view neverSound[] = {
    ".txt", ".exe",  ".dll", ".cue", ".jp2", ".jpeg", ".jpg", ".nfo", ".tiff",   ".tif", ".html",
    ".htm", ".gif",  ".ico", ".dat", ".srt", ".idx",  ".zip", ".so",  ".plist",  ".png", ".nib",
    ".xib", ".icns", ".doc", ".xls", ".ppt", ".bmp",  ".log", ".ini", ".strings"};
// When one of these shows no audio stream right after opening, it counts as corrupted and no
// search follows.
constexpr std::string_view alwaysSound[] = {".aac", ".ac3", ".aif", ".aiff", ".au",
                                            ".caf", ".m4a", ".wma", ".mp3",  ".wav"};

template <size_t N>
bool contains(const std::string_view (&list)[N], std::string_view text) {
    return std::find(std::begin(list), std::end(list), text) != std::end(list);
}

// One of the names that the format goes by.
bool isFormat(const AVFormatContext* context, std::string_view name) {
    // FFmpeg may give several names with commas between them. Whole names are compared: "mov,mp4"
    // is cut at 3, "mov" differs, and "mp4" is left and matches. "asf" does not match "asf_o".
    std::string_view names = context->iformat->name;
    while (!names.empty()) {
        const size_t comma = std::min(names.find(','), names.size());
        if (names.substr(0, comma) == name) return true;
        // The last name has no comma behind it, so one more would go past the end.
        names.remove_prefix(std::min(comma + 1, names.size()));
    }
    return false;
}

// Behind a damaged header there can be sound that another format knows. FFmpeg names only the likeliest one,
// which is that of the header until its first bytes are left out.
VQAVFormatContextHolder openDamagedInput(VQFileHandle& file, std::string_view path, int& result,
                                         int64_t& mostBytes) {
    constexpr int goodScore = 11;
    constexpr size_t largest = 65535, sizeOfName = 16;
    const std::string name(path);
    std::vector<uint8_t> head(largest);
    file.Seek(0);
    head.resize(file.Read(head.data(), largest));
    std::set<const AVInputFormat*> tried;
    // Longer and longer beginnings are probed until the file has no more. One of 10000 bytes is
    // probed with 4096, 8192 and 10000 bytes, then the loop ends.
    for (const size_t size : {size_t(4096), size_t(8192), size_t(16384), size_t(32768), largest}) {
        const size_t count = std::min(size, head.size());
        if (count == 0) break;
        // Each beginning is probed whole, then without its first 16 bytes. These are left out for
        // the guess only: `openMedia` still starts at byte 0.
        for (const size_t from : {size_t(0), std::min(sizeOfName, count)}) {
            std::vector<uint8_t> bytes(head.begin() + long(from), head.begin() + long(count));
            // FFmpeg's probes may read a little past the given size, so zeros follow that `count -
            // from` does not include.
            bytes.resize(bytes.size() + AVPROBE_PADDING_SIZE);
            const AVProbeData start = {name.c_str(), bytes.data(), int(count - from), nullptr};
            int score = 0;
            const AVInputFormat* format = VQAVProbeInputFormat(&start, true, &score);
            // A format that comes up again is not opened twice, as each attempt takes from
            // `mostBytes`. Only guesses with a sufficient score are remembered.
            if (!format || score < goodScore || !tried.insert(format).second) continue;
            if (VQAVFormatContextHolder context = openMedia(file, path, result, mostBytes, format))
                return context;
        }
        if (count < size) break;
    }
    return {};
}

// FFmpeg decodes covers to learn their size, which takes longer than all the rest.
void setCoversAside(AVFormatContext* context) {
    // `isDescribed` accepts attachments as they are, so a cover alone no longer causes a search.
    for (unsigned i = 0; i < context->nb_streams; ++i)
        if (context->streams[i]->disposition & AV_DISPOSITION_ATTACHED_PIC)
            context->streams[i]->codecpar->codec_type = AVMEDIA_TYPE_ATTACHMENT;
}

// Only AAC that was made for a low sample rate can turn out to be High Efficiency AAC.
bool isLowComplexity(const AVCodecParameters& codec) {
    // Read from the first 13 bits: five for the kind, four for the rate. The bytes 0x12 0x10 give
    // kind 2 and rate 4 (44100 Hz), which is certain. 0x13 0x90 give kind 2 and rate 7 (22050 Hz),
    // which is left to the search.
    constexpr int lowComplexity = 2, rateOf32000 = 5; // the higher the rate, the lower its number
    if (codec.extradata_size < 2) return false;
    const int kind = codec.extradata[0] >> 3, rate = (codec.extradata[0] & 7) << 1 | codec.extradata[1] >> 7;
    return kind == lowComplexity && rate <= rateOf32000;
}

// Takes over what the first block of a FLAC file tells.
bool describeFLAC(const AVStream* stream) {
    constexpr int blockSize = 34;
    AVCodecParameters& codec = *stream->codecpar;
    if (codec.extradata_size != blockSize) return false;
    // 20 bits of sample rate, 3 of channels, 5 of bits per sample.
    const uint8_t* bytes = codec.extradata + 10;
    // The bytes 0A C4 42 F0 give 40960 + 3136 + 4 = 44100 Hz. The next three bits are 1, so 2
    // channels, and the last five are 15, so 16 bits. Channels and bits are stored as one less
    // than they are.
    codec.sample_rate = bytes[0] << 12 | bytes[1] << 4 | bytes[2] >> 4;
    VQAVChannelLayoutDefault(&codec.ch_layout, (bytes[2] >> 1 & 7) + 1);
    codec.bits_per_raw_sample = ((bytes[2] & 1) << 4 | bytes[3] >> 4) + 1;
    return codec.sample_rate > 0 && stream->duration > 0;
}

// Whether the header told all about the stream.
bool isDescribed(const AVStream* stream) {
    // More than a question: for FLAC and AAC it also fills in parameters of the stream, which stay
    // in the context when no search follows.
    AVCodecParameters& codec = *stream->codecpar;
    if (codec.codec_type == AVMEDIA_TYPE_ATTACHMENT) return true;
    if (codec.codec_id == AV_CODEC_ID_FLAC) return describeFLAC(stream);
    if (codec.codec_id == AV_CODEC_ID_AAC) {
        if (!isLowComplexity(codec)) return false;
        codec.profile = AACLowComplexity;
    }
    // A film stream always fails here, so a file with one is searched.
    return codec.codec_type == AVMEDIA_TYPE_AUDIO && codec.sample_rate > 0 &&
           codec.ch_layout.nb_channels > 0 && codec.bit_rate > 0 && stream->duration > 0;
}

// The search is the costly part. It runs for WAV and when at least one stream is not described,
// and only its failure makes this false.
bool findStreamInfo(AVFormatContext* context) {
    const bool mayBeWrong = isFormat(context, "wav"); // which may hold something else than it says
    return (!mayBeWrong &&
            std::all_of(context->streams, context->streams + context->nb_streams, isDescribed)) ||
           findStreamInfoNearby(context) >= 0;
}

// In ASF, an "encryption" entry that is not empty is enough, or a protection type of "DRM" in
// upper or lower case. In MP4 it is the extension or an AAC stream with the tag "drms".
bool isProtected(const AVFormatContext* context, std::string_view extension) {
    if (isFormat(context, "asf")) {
        const AVDictionaryEntry* entry = VQAVDictGet(context->metadata, "encryption", nullptr, 0);
        if (entry && *entry->value) return true;
        entry = VQAVDictGet(context->metadata, "ASF_Protection_Type", nullptr, 0);
        return entry && strcasecmp(entry->value, "DRM") == 0;
    }
    if (!isFormat(context, "mp4")) return false;
    return extension == ".m4p" ||
           std::any_of(context->streams, context->streams + context->nb_streams, [](const AVStream* stream) {
               return stream->codecpar->codec_id == AV_CODEC_ID_AAC &&
                      stream->codecpar->codec_tag == MKTAG('d', 'r', 'm', 's');
           });
}

// An unknown duration is a negative one.
int32_t durationMs(int64_t duration, double unitInSeconds) {
    // Calculated as double, so that a large duration cannot overflow when multiplied. 441000 units
    // of 1/44100 second give 10000 ms.
    return saturateSample(std::max(double(duration) * 1000 * unitInSeconds, 0.0));
}

// The libgsm decoders come first for the two kinds of GSM. Where FFmpeg was built without them the
// lookup gives null, and its default decoder is taken.
const AVCodec* findDecoder(AVCodecID codec) {
    const AVCodec* decoder = nullptr;
    if (codec == AV_CODEC_ID_GSM) decoder = VQAVCodecFindDecoderByName("libgsm");
    if (codec == AV_CODEC_ID_GSM_MS) decoder = VQAVCodecFindDecoderByName("libgsm_ms");
    return decoder ? decoder : VQAVCodecFindDecoder(codec);
}

} // namespace

bool VQAVMediaShouldProbe(std::string_view path) {
    const std::string extension = VQFileExt::GetLowerExtension(path);
    // The extension does not settle it here: the type found for the file does.
    if (extension == ".ram")
        return VQFileFormatMagickTypeOfFile(path, VQFileFormatMagickType_RealMedia) !=
               VQFileFormatMagickType_None;
    return !contains(neverSound, extension);
}

VQAVFormatContextHolder VQAVMediaProbe(std::string_view path, MediaError* error) {
    constexpr int64_t probeSize = 10'000'000, analyzeDuration = 1'000'000'000;

    MediaError ignored;
    MediaError& result = error ? *error : ignored;
    // Before each step `result` is set to the error that a return from that step means, so the
    // order of these assignments belongs to the order of the steps.
    result = MediaError_CodecUnsupported;
    if (!VQAVMediaShouldProbe(path)) return {};

    int code = 0;
    int64_t mostBytes = 256 << 20; // as many as an ID3v2 tag can have, with all its covers
    VQFileHandle file = openMediaFile(path);
    VQAVFormatContextHolder context = openMedia(file, path, code, mostBytes);
    // The attempts get what the first one left of the budget: if that read 200 MB of the 256, 56
    // remain for all of them together.
    if (!context) context = openDamagedInput(file, path, code, mostBytes);
    const std::string extension = VQFileExt::GetLowerExtension(path);
    if (!context) {
        if (!VQAVLibAvailable()) {
            result = MediaError_NoFFmpeg;
        } else if (code != AVERROR_PATCHWELCOME) {
            result = VQFileTypeIsMedia(extension) ? MediaError_Corrupted : MediaError_Format;
        }
        return {};
    }
    result = MediaError_Corrupted;
    if (contains(alwaysSound, extension) && VQAVFormatCountStreams(context.get(), AVMEDIA_TYPE_AUDIO) == 0)
        return {};
    // The file is open by now, so these limits affect the search for streams only. The duration is
    // in microseconds: 1000 seconds.
    context->probesize = probeSize;
    if (isFormat(context.get(), "mpeg")) context->max_analyze_duration = analyzeDuration;
    result = MediaError_AudioStream;
    // Has to come before `findStreamInfo`, which would decode the covers.
    setCoversAside(context.get());
    if (!findStreamInfo(context.get())) return {};
    result = MediaError_Protected;
    if (isProtected(context.get(), extension)) return {};
    result = MediaError_None;
    return context;
}

int VQAVFormatCountStreams(const AVFormatContext* context, AVMediaType type) {
    return int(
        std::count_if(context->streams, context->streams + context->nb_streams,
                      [type](const AVStream* stream) { return stream->codecpar->codec_type == type; }));
}

AVStream* VQAVFormatBestAudioStream(const AVFormatContext* context) {
    AVStream* best = nullptr;
    int32_t longest = 0;
    int64_t highestRate = 0;
    for (unsigned i = 0; i < context->nb_streams; ++i) {
        AVStream* stream = context->streams[i];
        const AVCodecParameters& codec = *stream->codecpar;
        if (codec.codec_type != AVMEDIA_TYPE_AUDIO || !findDecoder(codec.codec_id)) continue;
        // The first stream with a decoder is kept in case none tells its channels, rates and
        // length. Any stream that tells enough replaces it, even with 0 seconds, since its bit
        // rate is above 0.
        if (!best) best = stream;
        if (codec.ch_layout.nb_channels <= 0 || codec.sample_rate <= 0 || codec.bit_rate <= 0) continue;
        // Whole seconds, so that small differences do not count: of 180.9 s at 128 kbit/s and
        // 180.2 s at 320 kbit/s, the second wins.
        const int32_t seconds = VQAVStreamDurationMs(stream) / 1000;
        if (seconds < longest || (seconds == longest && codec.bit_rate <= highestRate)) continue;
        best = stream;
        longest = seconds;
        highestRate = codec.bit_rate;
    }
    return best;
}

std::string VQAVFormatDescription(const AVFormatContext* context) {
    const std::string_view name = context->iformat->name;
    // One of the names is enough, wherever it stands in the list of names.
    for (const char* mp4 : {"mp4", "m4a", "mov"})
        if (name.find(mp4) != name.npos) return "MP4 (MPEG-4 Part 14)";
    if (name.find("flac") != name.npos) return "FLAC (Free Lossless Audio Codec)";
    const char* longName = context->iformat->long_name;
    return longName && *longName ? longName : "Unknown";
}

int32_t VQAVStreamDurationMs(const AVStream* stream) {
    return durationMs(stream->duration, av_q2d(stream->time_base));
}

int32_t mediaDurationMs(const AVFormatContext* context, const AVStream* stream) {
    const int32_t duration = VQAVStreamDurationMs(stream);
    // FFmpeg counts the length of a whole file in units of 1/AV_TIME_BASE second, not in those of
    // the stream.
    return duration > 0 ? duration : durationMs(context->duration, 1.0 / AV_TIME_BASE);
}

CodecContextHolder createFFmpegDecoder(const AVStream* stream) {
    const AVCodec* decoder = findDecoder(stream->codecpar->codec_id);
    if (!decoder) return {};
    CodecContextHolder codec(VQAVCodecAllocContext(decoder));
    if (!codec || VQAVCodecParametersToContext(codec.get(), stream->codecpar) < 0) return {};
    // These have to be set before the codec is opened. The time base lets the decoder understand
    // the times of the packets; with one thread it starts no workers.
    codec->pkt_timebase = stream->time_base;
    codec->thread_count = 1;
    return codec;
}

CodecContextHolder VQAVDecoderOpen(const AVStream* stream) {
    CodecContextHolder codec = createFFmpegDecoder(stream);
    // Null stands for both a missing decoder and one that does not open.
    if (codec && VQAVCodecOpen2(codec.get(), codec->codec, nullptr) < 0) codec.reset();
    return codec;
}

} // namespace lorimel
