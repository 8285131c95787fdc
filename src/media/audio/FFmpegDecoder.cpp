/*
 * Decodes the best audio stream of a file into a queue of samples, from which read takes its
 * frames. fill drives this: it reads packets, drops those of other streams and repeated ones, and
 * decodes until enough frames are queued or m_ended is set. Two counters describe the place:
 * m_position is where the caller reads, m_nextFrame is the number of the first queued frame. They
 * differ after a seek that lands late and behind the end, and read makes up the difference with
 * silence.
 */
#include "audio/FFmpegDecoder.h"

#include <algorithm>

#include "audio/AudioFormatTexts.h"
#include "audio/DecoderFactory.h"
#include "audio/MediaProbe.h"
#include "files/FileInfo.h"

namespace lorimel {

namespace {

int32_t codecIdentifier(AVCodecID codec) {
    // The range is half open: FFmpeg numbers its PCM codecs from 0x10000, and 0x11000 is already
    // the first ADPCM codec, which gets the family alone.
    constexpr int firstPCM = 0x10000, behindPCM = 0x11000;
    if (codec >= firstPCM && codec < behindPCM) return AudioCodecFamily_FFmpeg | AudioCodec_PCM;
    switch (codec) {
        case AV_CODEC_ID_MP3:
        case AV_CODEC_ID_MP3ADU:
        case AV_CODEC_ID_MP3ON4:
            return AudioCodecFamily_FFmpeg | AudioCodec_MPEG;
        case AV_CODEC_ID_AAC:
            return AudioCodecFamily_FFmpeg | AudioCodec_AAC;
        case AV_CODEC_ID_GSM:
        case AV_CODEC_ID_GSM_MS:
            return AudioCodecFamily_FFmpeg | AudioCodec_GSM;
        case AV_CODEC_ID_FLAC:
        case AV_CODEC_ID_SHORTEN:
        case AV_CODEC_ID_ALAC:
        case AV_CODEC_ID_TTA:
        case AV_CODEC_ID_WAVPACK:
        case AV_CODEC_ID_APE:
        case AV_CODEC_ID_MP4ALS:
            return AudioCodecFamily_FFmpeg | AudioCodec_Lossless;
        default:
            return AudioCodecFamily_FFmpeg;
    }
}

} // namespace

VQAudioDecoderFFmpeg::VQAudioDecoderFFmpeg(std::string_view path) : VQAudioDecoder(44100, 1) {
    const MediaError error = open(path);
    if (error != MediaError_None) status = error;
}

MediaError VQAudioDecoderFFmpeg::open(std::string_view path) {
    if (!VQFileSystem::PathExists(path)) return MediaError_NotFound;
    MediaError error;
    m_format = VQAVMediaProbe(path, &error);
    if (!m_format) return error;
    m_stream = VQAVFormatBestAudioStream(m_format.get());
    if (!m_stream) return MediaError_NoAudioStream;
    m_packet.reset(VQAVPacketAlloc());
    if (!m_packet || !m_decoder.Open(m_stream)) return MediaError_CodecUnsupported;

    // Some streams tell their format only once something is decoded. setFormat must come before
    // inFrames, which counts in the sample rate set there.
    if (!m_decoder.isFormatKnown()) fill(1);
    setFormat(m_decoder.format().sampleRate, m_decoder.format().channels);
    if (m_stream->start_time != AV_NOPTS_VALUE) m_startTime = inFrames(m_stream->start_time);
    return status;
}

int VQAudioDecoderFFmpeg::audioStreams() const {
    return m_format ? VQAVFormatCountStreams(m_format.get(), AVMEDIA_TYPE_AUDIO) : 0;
}

// The next packet of the stream.
bool VQAudioDecoderFFmpeg::readPacket() {
    constexpr int mostFailures = 16, mostEmptyAnswers = 1000;
    // Both counts hold for one call and end the search in a file that gives nothing but errors or
    // empty packets. Packets of other streams and repeated ones count as neither.
    for (int failures = 0, empty = 0; failures < mostFailures && empty < mostEmptyAnswers;) {
        VQAVPacketUnref(m_packet.get());
        const int result = VQAVReadFrame(m_format.get(), m_packet.get());
        if (result == AVERROR_EOF) return false;
        if (result == AVERROR(EAGAIN) || (result >= 0 && m_packet->size <= 0)) {
            ++empty;
        } else if (result < 0) {
            ++failures;
        } else if (m_packet->stream_index == m_stream->index && !isRepeated(*m_packet)) {
            return true;
        }
    }
    return false;
}

// Where the time steps back a little, the same sound comes again. A wide step begins another recording.
bool VQAudioDecoderFFmpeg::isRepeated(const AVPacket& packet) {
    constexpr int64_t wideStep = 11;
    const int64_t time = packet.dts != AV_NOPTS_VALUE ? packet.dts : packet.pts;
    const bool comparable =
        m_lastTimestamp != AV_NOPTS_VALUE && m_lastTimestamp != 0 && time != AV_NOPTS_VALUE && time != 0;
    // After 10000, a packet at 9900 is dropped, as 10000 / 9900 is 1, and m_lastTimestamp stays,
    // so dropping goes on until 10000 is reached again. A packet at 900 gives 11 and is taken as a
    // new recording. A time of 0 was ruled out above, as it can't divide.
    if (comparable && time < m_lastTimestamp && m_lastTimestamp / time < wideStep) return true;
    m_lastTimestamp = time;
    return false;
}

void VQAudioDecoderFFmpeg::fill(int64_t frames) {
    while (!m_ended && framesAhead() < frames) {
        const bool found = readPacket();
        // At the end Decode is called once more, with null. A failure to decode ends the stream as
        // well, and only seek clears m_ended.
        if (!m_decoder.Decode(found ? m_packet.get() : nullptr) || !found) m_ended = true;
    }
}

int64_t VQAudioDecoderFFmpeg::framesAhead() const {
    // The queue counts single samples: 4096 of them in stereo are 2048 frames. The 1 avoids a
    // division by zero while the format is unknown.
    return int64_t(m_decoder.samples.available()) / std::max(m_decoder.format().channels, 1);
}

void VQAudioDecoderFFmpeg::waitForData(uint32_t) {
    constexpr int64_t aFewSeconds = 1 << 17;
    fill(aFewSeconds);
}

void VQAudioDecoderFFmpeg::read(int32_t* samples, int32_t frames) {
    // Silence up to the first queued frame: at position 0 with m_nextFrame 100, a read of 512
    // gives 100 silent frames and 412 decoded ones.
    const int64_t before = std::clamp<int64_t>(m_nextFrame - m_position, 0, frames);
    samples = std::fill_n(samples, before * channels, 0);
    const int64_t wanted = frames - before;
    fill(wanted);
    const int64_t found = m_decoder.samples.Read(samples, size_t(wanted * channels)) / channels;
    std::fill_n(samples + found * channels, (wanted - found) * channels, 0);
    m_nextFrame += found;
    // Grows by all frames asked for, also by silent ones behind the end, while m_nextFrame counts
    // only those that were found.
    m_position += frames;
}

int64_t VQAudioDecoderFFmpeg::inFrames(int64_t timestamp) const {
    return VQAVRescaleQRnd(timestamp, m_stream->time_base, {1, sampleRate}, AV_ROUND_NEAR_INF);
}

void VQAudioDecoderFFmpeg::seek(int64_t frame) {
    const int64_t target = std::max<int64_t>(frame, 0),
                  leadIn = sampleRate / 4; // decoders need some to settle
    // Aims a quarter of a second early: for frame 44100 at 44100 Hz that is 33075, counted from
    // the start time of the stream.
    const int64_t time = VQAVRescaleQRnd(m_startTime + std::max<int64_t>(target - leadIn, 0), {1, sampleRate},
                                         m_stream->time_base, AV_ROUND_ZERO);
    const auto goTo = [&](int64_t time) {
        return VQAVSeekFrame(m_format.get(), m_stream->index, time, AVSEEK_FLAG_BACKWARD) >= 0;
    };
    if (!goTo(time) && !goTo(0)) return; // not every place can be found, but the start can
    m_decoder.ResetForSeek();
    // Otherwise isRepeated would compare with the time before the jump and drop the packets after
    // a short step back.
    m_lastTimestamp = AV_NOPTS_VALUE;
    m_ended = false;
    fill(1);
    const auto timestamp = m_decoder.firstTimestamp();
    // The place reached is rarely the one asked for, so the frames are numbered by the first
    // timestamp. Without one, the target is taken as reached.
    m_nextFrame = timestamp ? inFrames(*timestamp) - m_startTime : target;

    std::vector<int32_t> unwanted;
    while (m_nextFrame < target) {
        fill(1);
        const int64_t count = std::min(target - m_nextFrame, framesAhead());
        // Nothing is queued even after fill, so the file ends before the target.
        if (count == 0) break;
        unwanted.resize(size_t(count * channels));
        m_decoder.samples.Read(unwanted.data(), unwanted.size());
        m_nextFrame += count;
    }
    // The frame as asked for, even a negative one; read then gives silence up to frame 0.
    m_position = frame;
}

std::optional<int64_t> VQAudioDecoderFFmpeg::getInfo(AudioInfo info) const {
    // After a failed open there may be no codec, and codec() must not be called then.
    if (!m_decoder.codec()) return {};
    switch (info) {
        case AudioInfo::BytesPerSample:
            return m_decoder.BytesPerSample();
        case AudioInfo::BitRate:
            return m_decoder.bitRateKbps();
        case AudioInfo::CodecIdentifier:
            return codecIdentifier(codec().codec_id);
        case AudioInfo::Duration:
            return mediaDurationMs(m_format.get(), m_stream);
        case AudioInfo::CanSeek:
            return 1;
        default:
            return {};
    }
}

std::string VQAudioDecoderFFmpeg::getInfoText(AudioInfo info) const {
    if (!m_decoder.codec()) return {};
    switch (info) {
        case AudioInfo::FormatText:
            return VQAVFormatDescription(m_format.get());
        case AudioInfo::CodecText:
            return VQAudioCodecDescription(&codec());
        case AudioInfo::ChannelsText:
            return VQAudioChannelsDescription(&codec(), channels);
        default:
            return {};
    }
}

VQAudioDecoderRef VQAudioDecoderOpenFFmpeg(std::string_view path) {
    auto decoder = std::make_unique<VQAudioDecoderFFmpeg>(path);
    return decoder->status == MediaError_None ? VQAudioDecoderRef(std::move(decoder))
                                              : VQAudioDecoderRef(decoder->status);
}

} // namespace lorimel
