/*
 * Decodes MP3 files into interleaved samples and seeks in them to the exact sample frame. Opening
 * probes the first frames for the format, the average bit rate and the length, which may be an
 * estimate. Reading takes one frame after the other from the stream, so the stream must stand
 * before the next frame between calls. Seeking finds frames through a table of offsets that grows
 * on demand, then decodes some earlier frames to rebuild the state that decoding carries along.
 * Whenever the real end turns up, the length is corrected.
 */
#include "audio/Mp3Decoder.h"

#include <QtEndian>
#include <algorithm>
#include <cmath>
#include <cstring>
#include <numeric>

#include "audio/BitRates.h"
#include "audio/DecoderFactory.h"
#include "filetypes/FileTypes.h"

namespace lorimel {

namespace {

constexpr size_t probedFrames = 13, steadyFrames = 8;
// Limits the frame count a file may claim: 8000 bit/s at 24000 Hz make 576 / 8 * 8000 / 24000 = 24
// bytes.
constexpr int smallestFrame = 24; // bytes

// Frames before the wanted one that are decoded for what they leave behind.
constexpr int64_t leadIn = 64;

int32_t snappedBitRate(int32_t bitsPerSecond) {
    return VQAudioBitRateSnap(AudioBitRateCodec_MPEG, bitsPerSecond / 1000);
}

} // namespace

// Failure shows in the status only; the length then stays 0, which makes seek() do nothing and
// read() give silence.
VQAudioDecoderMP3::VQAudioDecoderMP3(std::string_view path, bool scanToEnd) : VQAudioDecoder(44100, 1) {
    if (!m_stream.Open(path)) {
        status = MediaError_Open;
        return;
    }
    if (!probe()) {
        status = MediaError_Corrupted;
        return;
    }
    setFormat(m_reference.sampleRate(), m_reference.channels());
    if (scanToEnd && m_isVBR && !m_isFrameCountKnown) {
        // No file has that many frames, so the search runs to the end and sets the counted length.
        // The average needs that length, and the stream has to return to the first frame
        // afterwards.
        frameOffset(INT64_MAX);
        setAverageBitRate();
        m_stream.Seek(m_frameOffsets[0]);
    }
}

void VQAudioDecoderMP3::setFrameCount(int64_t count) {
    m_length = count * m_reference.samplesPerFrame();
}

// Needs the length and the first offset to be set. For example, 4000000 bytes and 11025000 sample
// frames at 44100 Hz give 128000 bit/s.
void VQAudioDecoderMP3::setAverageBitRate() {
    constexpr double highest = 320000;
    const double bits = 8.0 * double(m_stream.audioEnd() - m_frameOffsets[0]);
    m_reference.bitrate =
        int32_t(std::clamp(bits * m_reference.sampleRate() / double(m_length), 0.0, highest));
}

// Looks at the first frames: what they have in common, and whether their bit rate changes.
bool VQAudioDecoderMP3::probe() {
    if (!m_reference.FindFirstFrame(m_stream)) return false;
    // The search stops behind the header and its checksum, so their size leads back to the
    // beginning of the frame.
    const int64_t start = m_stream.Tell() - m_reference.HeaderSize();
    m_frameOffsets = {start};
    if (readFrameCount(start)) return true;

    std::vector<int32_t> rates;
    int changes = 0;
    // The attempt to read a frame count has moved the stream. The rates are taken from the second
    // frame on.
    m_stream.Seek(start + m_reference.FrameLength());
    while (rates.size() < probedFrames && m_reference.FindFirstFrame(m_stream)) {
        changes += !rates.empty() && m_reference.bitrate != rates.back();
        rates.push_back(m_reference.bitrate);
        m_stream.Seek(m_stream.Tell() - m_reference.HeaderSize() + m_reference.FrameLength());
    }
    // A single frame is not enough to accept the file.
    if (rates.empty()) return false;
    // One change is still taken for a constant rate, as when a small frame precedes equal ones. It
    // takes two changes within the full 13 frames.
    m_isVBR = rates.size() == probedFrames && changes > 1;
    // The first frames of a song are often smaller than the others.
    if (rates.size() > steadyFrames) rates.erase(rates.begin(), rates.end() - steadyFrames);
    if (m_isVBR) {
        m_reference.bitrate = std::accumulate(rates.begin(), rates.end(), 0) / int32_t(rates.size());
    } else {
        // The median keeps a single odd frame from shifting the rate. Of eight rates it is the
        // fifth in order.
        std::nth_element(rates.begin(), rates.begin() + long(rates.size() / 2), rates.end());
        m_reference.bitrate = rates[rates.size() / 2];
    }
    // The bit rate must be set before this. The average length keeps its fraction: at 128000 bit/s
    // and 44100 Hz it is 417.96 bytes, so 4179592 bytes are 10000 frames, where 417 would give
    // 10023.
    setFrameCount(
        std::llround(double(std::max<int64_t>(m_stream.audioEnd() - start, 0)) / averageFrameLength()));
    m_stream.Seek(start);
    return true;
}

// Files with a variable bit rate mostly begin with a frame that holds no sound, but the number of frames.
bool VQAudioDecoderMP3::readFrameCount(int64_t frameStart) {
    // Zeros stay where the file ends early, so a short read matches no tag. The last field used
    // ends at byte 18.
    uint8_t bytes[18] = {};
    m_stream.Seek(frameStart + 4 + m_reference.SideInfoSize());
    m_stream.Read(bytes, sizeof bytes);
    int64_t count = 0;
    // The lowest bit of the flags tells that the count is present.
    if (std::memcmp(bytes, "Xing", 4) == 0 && (bytes[7] & 1)) {
        count = qFromBigEndian<uint32_t>(bytes + 8);
    } else if (std::memcmp(bytes, "VBRI", 4) == 0) {
        count = qFromBigEndian<uint32_t>(bytes + 14);
    }
    const int64_t audioStart = frameStart + m_reference.FrameLength(),
                  audioSize = m_stream.audioEnd() - audioStart;
    // A damaged count must not yield an absurd length: 24000 bytes can hold at most 1000 frames.
    // After a refusal probe() falls back to its estimate.
    if (count < 1 || count > audioSize / smallestFrame) return false;
    m_stream.Seek(audioStart);
    if (!m_reference.FindFirstFrame(m_stream)) return false; // that one has the channel mode of the sound

    // The known count also spares the constructor its scan. The offsets restart behind the tag
    // frame, so frame 0 is the first one with sound.
    m_isVBR = m_isFrameCountKnown = true;
    m_frameOffsets = {audioStart};
    setFrameCount(count);
    setAverageBitRate();
    m_stream.Seek(audioStart);
    return true;
}

// Skips frames of other streams and what only looks like a frame.
bool VQAudioDecoderMP3::findNextFrame() {
    // After a stranger the search goes on right behind its header, not behind its frame, so a
    // false header cannot hide a real one. On success the stream is behind the header in m_header.
    constexpr int mostStrangers = 10;
    for (int i = 0; i <= mostStrangers && m_header.FindFirstFrame(m_stream); ++i)
        if (m_header.continues(m_reference)) return true;
    return false;
}

int64_t VQAudioDecoderMP3::frameOffset(int64_t frame) {
    if (frame < int64_t(m_frameOffsets.size())) return m_frameOffsets[size_t(frame)];

    // The walk restarts at the last known frame, which is found again first and therefore not
    // added a second time. This moves the stream and overwrites m_header, so callers have to seek
    // afterwards.
    m_stream.Seek(m_frameOffsets.back());
    for (bool first = true; frame >= int64_t(m_frameOffsets.size()); first = false) {
        if (!findNextFrame()) {
            // The file has ended, so the number of frames found replaces the earlier count.
            setFrameCount(int64_t(m_frameOffsets.size()));
            break;
        }
        const int64_t offset = m_stream.Tell() - m_header.HeaderSize();
        if (!first) m_frameOffsets.push_back(offset);
        m_stream.Seek(offset + m_header.FrameLength());
    }
    return m_frameOffsets.back();
}

// Writes one whole frame for all channels. False means that no further frame was found; a frame
// with missing data still succeeds, as silence.
bool VQAudioDecoderMP3::decodeFrame(int32_t* samples) {
    if (!findNextFrame()) return false;
    const bool complete = m_frame.Read(m_stream, m_header);
    for (int granule = 0; granule < m_header.granules(); ++granule) {
        if (complete) {
            m_lines.Read(m_frame, m_header, granule);
        } else {
            // The synthesis runs on silence too, so its state and the timing of the output stay
            // continuous.
            m_lines.Silence();
        }
        for (int channel = 0; channel < channels; ++channel)
            m_synthesis.TransformLines(channel, m_lines.lines[channel], m_lines.blocks[channel]);
        m_synthesis.WriteSamples(channels, samples);
        samples += VQMP3Synthesis::granuleFrames * channels;
    }
    return true;
}

void VQAudioDecoderMP3::read(int32_t* samples, int32_t frames) {
    const int32_t frameSize = m_reference.samplesPerFrame();
    const int64_t available = std::clamp<int64_t>(m_length - m_position, 0, frames);
    int32_t left = int32_t(available);
    while (left > 0) {
        // The rest of a buffered frame goes first. Later, whole frames are decoded straight into
        // the caller's memory and a last partial one into the buffer. With an empty buffer, 3000
        // sample frames of MPEG-1 are 2 * 1152 directly and 696 from the buffer, which keeps 456
        // for the next call.
        if (m_decodedNext < frameSize) {
            const int32_t count = std::min(left, frameSize - m_decodedNext);
            samples = std::copy_n(m_decoded.data() + m_decodedNext * channels, count * channels, samples);
            m_decodedNext += count;
            left -= count;
        } else if (left >= frameSize) {
            if (!decodeFrame(samples)) break;
            samples += frameSize * channels;
            left -= frameSize;
        } else {
            if (!decodeFrame(m_decoded.data())) break;
            m_decodedNext = 0;
        }
    }
    // The stream ended before the assumed length, which shrinks to what was decoded. The caller
    // still gets all its frames, the remainder as silence, and the position moves by the full
    // number.
    if (left > 0) m_length = m_position + available - left;
    std::fill_n(samples, (frames - available + left) * channels, 0);
    m_position += frames;
}

void VQAudioDecoderMP3::seek(int64_t frame) {
    if (m_length <= 0) return;
    m_position = std::clamp<int64_t>(frame, 0, m_length);
    const int32_t frameSize = m_reference.samplesPerFrame();
    const int64_t wanted = m_position / frameSize, first = std::max<int64_t>(wanted - leadIn, 0);
    // Called for its effect: it extends the table to the wanted frame, or corrects the length if
    // the file ends sooner.
    frameOffset(wanted);
    m_stream.Seek(frameOffset(first));
    m_synthesis.Reset();
    m_frame.Reset();
    // Marks the buffer as empty, in case decoding stops before the wanted frame.
    m_decodedNext = frameSize;
    // Each frame overwrites the one before, and the wanted one remains. Position 100000 with
    // frames of 1152 lies in frame 86 at 928, and decoding starts at frame 22.
    for (int64_t i = first; i <= wanted; ++i) {
        if (!decodeFrame(m_decoded.data())) return;
    }
    m_decodedNext = int32_t(m_position % frameSize);
}

bool VQAudioDecoderMP3::isJointStereo() const {
    return m_reference.channelMode == 1 || (m_reference.channelMode == 2 && m_reference.modeExtension == 1);
}

std::optional<int64_t> VQAudioDecoderMP3::getInfo(AudioInfo info) const {
    switch (info) {
        case AudioInfo::BytesPerSample:
            return 2;
        case AudioInfo::BitRate:
            return snappedBitRate(m_reference.bitrate);
        case AudioInfo::CodecIdentifier:
            return AudioCodecFamily_Own | AudioCodec_MPEG;
        case AudioInfo::CanSeek:
            return 1;
        default:
            return {};
    }
}

std::string VQAudioDecoderMP3::getInfoText(AudioInfo info) const {
    if (info == AudioInfo::FormatText) return VQFileTypeDescription("mp3");
    if (info == AudioInfo::CodecText) return codecText;
    return {};
}

// The decoder is returned even when opening failed, so its status has to be checked.
VQAudioDecoderRef VQAudioDecoderMP3Create(std::string_view path, bool scanToEnd) {
    return VQAudioDecoderRef(std::make_unique<VQAudioDecoderMP3>(path, scanToEnd));
}

// A file that cannot be opened or has no usable frames also gives false.
bool VQAudioDecoderMP3Probe(std::string_view path) {
    return VQAudioDecoderMP3(path, false).isVBR();
}

} // namespace lorimel
