/*
 * Wraps an FFmpeg decoder so that the length is fixed at opening and formats and codecs get names
 * of their own. The factory opens the source and offers it to the constructor, which takes it over
 * or sets an error status. Without a source there is nothing to read, so read() and seek() need a
 * status without error, and the two info methods check it themselves. Reading passes through to
 * the source up to the length and goes on with silence.
 */
#include "audio/SystemDecoder.h"

#include <QByteArray>
#include <algorithm>

#include "audio/AudioFormatTexts.h"
#include "audio/DecoderFactory.h"
#include "files/Path.h"
#include "filetypes/FileTypes.h"

namespace lorimel {

namespace {

constexpr int anyProfile = -1;

// The first line that fits wins, so the lines for single AAC profiles must stay before the one for
// any profile.
constexpr struct {
    AVCodecID codec;
    int profile;
    const char* text;
} codecTexts[] = {{AV_CODEC_ID_MP1, anyProfile, "MPEG-1/2 (MPEG audio layer 1)"},
                  {AV_CODEC_ID_MP2, anyProfile, "MPEG-1/2 (MPEG audio layer 2)"},
                  {AV_CODEC_ID_MP3, anyProfile, "MP3 (MPEG audio layer 3)"},
                  {AV_CODEC_ID_MACE3, anyProfile, "MACE 3:1"},
                  {AV_CODEC_ID_MACE6, anyProfile, "MACE 6:1"},
                  {AV_CODEC_ID_QDM2, anyProfile, "QDesign2"},
                  {AV_CODEC_ID_QDMC, anyProfile, "QDesign"},
                  {AV_CODEC_ID_QCELP, anyProfile, "QUALCOMM"},
                  {AV_CODEC_ID_AAC, AACHighEfficiency, "High Efficiency AAC"},
                  {AV_CODEC_ID_AAC, AACHighEfficiency2, "High Efficiency AAC v2"},
                  {AV_CODEC_ID_AAC, AACLowDelay, "Low Delay AAC"},
                  {AV_CODEC_ID_AAC, AACEnhancedLowDelay, "Enhanced Low Delay AAC"},
                  {AV_CODEC_ID_AAC, anyProfile, "Low Complexity AAC"},
                  {AV_CODEC_ID_AC3, anyProfile, "ATSC A/52A (AC-3)"},
                  {AV_CODEC_ID_ALAC, anyProfile, "Apple Lossless Audio Codec"},
                  {AV_CODEC_ID_PCM_ALAW, anyProfile, "aLaw 2:1"},
                  {AV_CODEC_ID_PCM_MULAW, anyProfile, "PCM mu-law / G.711 mu-law"},
                  {AV_CODEC_ID_ADPCM_IMA_QT, anyProfile, "IMA 4:1 ADPCM"},
                  {AV_CODEC_ID_GSM_MS, anyProfile, "GSM Microsoft variant"},
                  {AV_CODEC_ID_AMR_NB, anyProfile, "AMR Narrow Band"},
                  {AV_CODEC_ID_TWINVQ, anyProfile, "MPEG-4 TwinVQ"}};

// "PCM signed 16-bit big-endian"; empty for what is no linear PCM.
std::string pcmText(const AVCodecContext& codec) {
    const std::string_view name = codec.codec->name; // "pcm_s16be"
    // The sixth character tells linear PCM from the rest: it is "1" in "pcm_s16be" but "l" in
    // "pcm_alaw". The size is tested before the character is looked at.
    if (!name.starts_with("pcm_") || name.size() < 6 || name[5] < '0' || name[5] > '9') return {};
    const std::string bits = std::to_string(std::max(VQAVGetBitsPerSample(codec.codec_id), 8)) + "-bit";
    if (name[4] == 'f') return "PCM float " + bits;
    if (name[4] != 's' && name[4] != 'u') return {};
    // Without "be" at its end a name counts as little-endian, even "pcm_u8", where the order means
    // nothing.
    return (name[4] == 's' ? "PCM signed " : "PCM unsigned ") + bits +
           (name.ends_with("be") ? " big-endian" : " little-endian");
}

// "Core Audio (3-CE)" of the code "ec-3"; empty when the codec has none that can be read.
std::string codeText(uint32_t code) {
    std::string text;
    // Takes the highest byte first. FFmpeg keeps the first letter of a tag in the lowest byte,
    // which is why the letters come out in reverse.
    for (int shift = 24; shift >= 0; shift -= 8) text += char(code >> shift & 255);
    const bool isReadable =
        std::all_of(text.begin(), text.end(), [](char c) { return c >= ' ' && c <= '~'; });
    // One byte outside printable ASCII is enough to refuse the code, so a tag of 0 gives an empty
    // text.
    if (!isReadable) return {};
    return "Core Audio (" + QByteArray::fromStdString(text).trimmed().toUpper().toStdString() + ')';
}

} // namespace

// The rate and channel count given to the base class hold just until setFormat(). On an error the
// source stays with the caller.
VQAudioDecoderExtAudioFile::VQAudioDecoderExtAudioFile(std::unique_ptr<VQAudioDecoderFFmpeg>& source,
                                                       std::string_view path)
    : VQAudioDecoder(44100, 1), m_extension(VQFileExt::GetLowerExtension(path)) {
    status = source->status;
    // These two errors reach the caller as they are; the others become MediaError_Format below.
    if (status == MediaError_NotFound || status == MediaError_Protected) return;
    // The codec is asked for after the status, so a source that failed to open is not touched.
    // FLAC is refused even when it opened well.
    if (status != MediaError_None || source->codec().codec_id == AV_CODEC_ID_FLAC) {
        status = MediaError_Format;
        return;
    }
    m_source = std::move(source);
    // Must come before the length, which is counted in frames of this sampleRate.
    setFormat(m_source->sampleRate, m_source->channels);
    const AVStream& stream = m_source->stream();
    // The stream's duration counts in its own time base, that of the file in microseconds. 2500000
    // of the latter at 44100 Hz are 110250 frames. A negative result becomes 0.
    const bool isKnown = stream.duration > 0;
    m_length = std::max<int64_t>(VQAVRescaleQRnd(isKnown ? stream.duration : m_source->format().duration,
                                                 isKnown ? stream.time_base : AVRational{1, AV_TIME_BASE},
                                                 {1, sampleRate}, AV_ROUND_NEAR_INF),
                                 0);
    m_hasVariableBitRate = m_source->codec().codec_id == AV_CODEC_ID_MP3 && VQAudioDecoderMP3Probe(path);
}

void VQAudioDecoderExtAudioFile::read(int32_t* samples, int32_t frames) {
    // With 48000 frames in all and position 47900, a request for 512 takes 100 from the source and
    // leaves 412 silent.
    const int32_t wanted = int32_t(std::clamp<int64_t>(m_length - m_position, 0, frames));
    m_source->read(samples, wanted);
    std::fill_n(samples + int64_t(wanted) * channels, int64_t(frames - wanted) * channels, 0);
    // Once the source knows its real length, a shorter one replaces the estimate. The length never
    // grows here, so what lies behind the estimate is not played.
    if (!m_source->isLengthUnknown()) m_length = std::min(m_length, m_source->length());
    m_position += frames;
}

void VQAudioDecoderExtAudioFile::seek(int64_t frame) {
    // The source goes no further than the end, but the position keeps the frame asked for, so
    // reading from there gives silence.
    m_source->seek(std::min(frame, m_length));
    m_position = frame;
}

// Of the samples as the system hands them out.
int VQAudioDecoderExtAudioFile::bytesPerSample() const {
    const AVCodecContext& codec = m_source->codec();
    if (codec.codec_id == AV_CODEC_ID_GSM_MS) return 2;
    // What is not linear PCM counts as 32 bits, so 4 bytes. Linear PCM keeps its own size, 3 bytes
    // for 24 bits, but 64 bits are limited to 4 bytes.
    const int bits = pcmText(codec).empty() ? 32 : VQAVGetBitsPerSample(codec.codec_id);
    return std::clamp(bits / 8, 1, 4);
}

std::optional<int64_t> VQAudioDecoderExtAudioFile::getInfo(AudioInfo info) const {
    if (status != MediaError_None) return {};
    switch (info) {
        case AudioInfo::BytesPerSample:
            return bytesPerSample();
        case AudioInfo::BitRate: {
            const int64_t own = m_source->codec().bit_rate, whole = m_source->format().bit_rate;
            // One number would mislead for a variable bit rate, so there is no answer. Otherwise
            // the codec's rate goes before that of the file, in kbit/s, and 0 means that neither
            // is known.
            if (m_hasVariableBitRate) return {};
            return std::max<int64_t>(own > 0 ? own : whole, 0) / 1000;
        }
        case AudioInfo::CodecIdentifier:
            // Exchanges the family in the source's identifier and keeps the codec. The source has
            // to answer this question, as its optional is read without a test.
            return AudioCodecFamily_System | (*m_source->getInfo(info) & ~AudioCodecFamily_FFmpeg);
        case AudioInfo::CanSeek:
            return 1;
        default:
            return {};
    }
}

std::string VQAudioDecoderExtAudioFile::getInfoText(AudioInfo info) const {
    if (status != MediaError_None) return {};
    if (info == AudioInfo::FormatText) return VQFileTypeDescription(m_extension);
    if (info != AudioInfo::CodecText) return {};
    const AVCodecContext& codec = m_source->codec();
    // From the most exact name to the most general: linear PCM, the table, the tag of the file,
    // and last FFmpeg's description.
    if (const std::string text = pcmText(codec); !text.empty()) return text;
    for (const auto& [id, profile, text] : codecTexts)
        if (id == codec.codec_id && (profile == anyProfile || profile == codec.profile)) return text;
    const std::string text = codeText(codec.codec_tag);
    return text.empty() ? VQAudioCodecDescription(&codec) : text;
}

VQAudioDecoderRef VQAudioDecoderExtAudioFileCreate(std::string_view path) {
    auto source = std::make_unique<VQAudioDecoderFFmpeg>(path);
    // The constructor empties `source` if it accepts it. If not, the source is closed at the end
    // of this function and the status alone is passed on.
    auto decoder = std::make_unique<VQAudioDecoderExtAudioFile>(source, path);
    return decoder->status == MediaError_None ? VQAudioDecoderRef(std::move(decoder))
                                              : VQAudioDecoderRef(decoder->status);
}

} // namespace lorimel
