/*
 * Reads uncompressed samples from a file and hands them out as decoder samples. The base class
 * keeps the position in frames, answers silence for what lies before frame 0 or behind the end,
 * and asks readFrames() just for the part between. The PCM kind reads that part in blocks of bytes
 * and passes them through the converter of its StoredSamples. Both classes share the place in the
 * file: it must match the position, so whoever looks elsewhere in the file has to put it back.
 */
#include "audio/SampleFile.h"

#include <QtEndian>
#include <algorithm>

#include "audio/DecoderFactory.h"
#include "audio/Samples.h"
#include "files/FileInfo.h"
#include "filetypes/FileTypes.h"

namespace lorimel {

namespace {

// Bounds the buffer however much is asked for: 8192 frames of 16-bit stereo take 32768 bytes.
constexpr int64_t framesAtOnce = 8192;

template <typename Stored>
void convert(const uint8_t* stored, int32_t* samples, size_t count) {
    // The values are read through a byte pointer, so they need no alignment in the buffer.
    for (size_t i = 0; i < count; ++i)
        samples[i] = convertSample(qFromLittleEndian<Stored>(stored + i * sizeof(Stored)));
}

void convert24(const uint8_t* stored, int32_t* samples, size_t count) {
    // The three bytes go to the top of 32 bits, so that their sign bit becomes that of the int32_t
    // and the shift back by 12 keeps it. The bytes 00 00 40 give 0x40000000, then 0x40000, which
    // is half of full scale.
    for (size_t i = 0; i < count; ++i, stored += 3)
        samples[i] =
            int32_t(uint32_t(stored[0]) << 8 | uint32_t(stored[1]) << 16 | uint32_t(stored[2]) << 24) >> 12;
}

void copyNative(const uint8_t* stored, int32_t* samples, size_t count) {
    // Native samples already have the scale of the decoders, so nothing but the byte order may
    // change.
    qFromLittleEndian<int32_t>(stored, qsizetype(count), samples);
}

constexpr char nativeText[] = "Velquor Native Stream";

} // namespace

const StoredSamples VQAudioDecoderPCMFile::Unsigned8 = {1, convert<uint8_t>, "wav",
                                                        "PCM signed 8-bit little-endian"};
const StoredSamples VQAudioDecoderPCMFile::Signed16 = {2, convert<int16_t>, "wav",
                                                       "PCM signed 16-bit little-endian"};
const StoredSamples VQAudioDecoderPCMFile::Signed24 = {3, convert24, "wav",
                                                       "PCM signed 24-bit little-endian"};
const StoredSamples VQAudioDecoderPCMFile::Signed32 = {4, convert<int32_t>, "wav",
                                                       "PCM signed 32-bit little-endian"};
const StoredSamples VQAudioDecoderPCMFile::Float32 = {4, convert<float>, "wav",
                                                      "PCM signed 32-bit little-endian"};
const StoredSamples VQAudioDecoderPCMFile::Native = {4, copyNative, "", nativeText};

// m_dataStart is taken from m_file, not from the emptied parameter. This needs m_file to stay
// declared before it.
SampleFileDecoder::SampleFileDecoder(VQFileHandle file, int64_t rate, int64_t channelCount)
    : VQAudioDecoder(rate, channelCount), m_file(std::move(file)), m_dataStart(int64_t(m_file.Tell())) {
    if (!m_file.isopen()) status = MediaError_Open;
}

void SampleFileDecoder::read(int32_t* samples, int32_t frames) {
    // At position -100, a request for 512 frames gives 100 silent ones and up to 412 from the
    // file. With 1000 frames in all and position 900, 100 are read and 412 are silent.
    const int64_t start = m_position, before = std::clamp<int64_t>(-start, 0, frames);
    const int64_t wanted = std::clamp<int64_t>(length() - std::max<int64_t>(start, 0), 0, frames - before);
    // Moves by all frames asked for, even when the file gives fewer, so the position can run on
    // behind the end.
    m_position += frames;
    samples = std::fill_n(samples, before * channels, 0);
    const int64_t found = wanted > 0 ? readFrames(samples, wanted) : 0;
    std::fill_n(samples + found * channels, (frames - before - found) * channels, 0);
}

void SampleFileDecoder::seek(int64_t frame) {
    // The position keeps the frame asked for, while the file stays within the sound. After
    // seek(-100) the file stands at frame 0, which is right once read() has passed the 100 silent
    // frames.
    m_position = frame;
    seekFrame(std::clamp<int64_t>(frame, 0, length()));
}

VQAudioDecoderPCMFile::VQAudioDecoderPCMFile(VQFileHandle file, int64_t rate, int64_t channelCount,
                                             const StoredSamples& stored, std::optional<int64_t> dataSize)
    : SampleFileDecoder(std::move(file), rate, channelCount), m_stored(stored), m_isLengthUnknown(!dataSize) {
    // An incomplete last frame is not counted: 1003 bytes at 4 per frame are 250 frames.
    if (dataSize) m_length = *dataSize / bytesPerFrame();
}

int64_t VQAudioDecoderPCMFile::length() {
    if (!m_isLengthUnknown) return m_length;

    // read() calls this before it reads on, so the place must be restored below.
    const uint64_t place = m_file.Tell();
    uchar size[4];
    m_file.Seek(uint64_t(m_dataStart) - sizeof size);
    if (m_file.Read(size, sizeof size) == sizeof size) {
        // Until a usable size stands there, each call looks again. Once found, it is kept and the
        // file is not asked any more.
        if (const auto dataSize = waveDataSize(qFromLittleEndian<uint32_t>(size))) {
            m_length = *dataSize / bytesPerFrame();
            m_isLengthUnknown = false;
        }
    }
    m_file.Seek(place);
    // While the size is unknown, the length follows from the present size of the file and can grow
    // from call to call.
    return m_isLengthUnknown ? (int64_t(m_file.Size()) - m_dataStart) / bytesPerFrame() : m_length;
}

int64_t VQAudioDecoderPCMFile::readFrames(int32_t* samples, int64_t frames) {
    m_buffer.resize(size_t(std::min(frames, framesAtOnce) * bytesPerFrame()));
    int64_t found = 0;
    while (found < frames) {
        const int64_t asked = std::min(frames - found, framesAtOnce);
        // Bytes of a frame that is not complete are dropped by the division.
        const int64_t count =
            int64_t(m_file.Read(m_buffer.data(), size_t(asked * bytesPerFrame()))) / bytesPerFrame();
        m_stored.convert(m_buffer.data(), samples + found * channels, size_t(count * channels));
        found += count;
        // A short block means the file has ended early; read() fills the missing frames with
        // silence.
        if (count < asked) break;
    }
    return found;
}

void VQAudioDecoderPCMFile::seekFrame(int64_t frame) {
    m_file.Seek(uint64_t(m_dataStart + frame * bytesPerFrame()));
}

std::optional<int64_t> VQAudioDecoderPCMFile::getInfo(AudioInfo info) const {
    switch (info) {
        case AudioInfo::BytesPerSample:
            return m_stored.bytes;
        case AudioInfo::CodecIdentifier:
            return AudioCodecFamily_Own | AudioCodec_PCM;
        case AudioInfo::CanSeek:
            return 1;
        default:
            return {};
    }
}

std::string VQAudioDecoderPCMFile::getInfoText(AudioInfo info) const {
    if (info == AudioInfo::CodecText) return m_stored.codecText;
    // Compares addresses, not contents, so this works just for the static object itself and not
    // for a copy of it.
    if (info == AudioInfo::FormatText)
        return &m_stored == &Native ? nativeText : VQFileTypeDescription(m_stored.fileType);
    return {};
}

std::optional<int64_t> waveDataSize(uint32_t stored) {
    constexpr uint32_t largest = 0xFFFFFF00;
    // 0xFFFFFF00 itself still counts as a size; 0xFFFFFFFF does not.
    if (stored > largest) return {};
    return stored;
}

VQAudioDecoderRef VQAudioDecoderNativeCreate(std::string_view path) {
    // Five little-endian numbers of 4 bytes, read straight from the file, 20 bytes in all. The
    // sound follows at once, so the decoder can take the file over where it stands.
    struct {
        qint32_le signature, unused, sampleRate;
        quint32_le channels;
        qint32_le secondSignature;
    } header;
    constexpr int32_t signature = 0x5835;
    constexpr uint32_t mostChannels = 250;

    if (!VQFileSystem::PathExists(path)) return VQAudioDecoderRef(MediaError_NotFound);
    VQFileHandle file(path);
    if (!file.isopen()) return VQAudioDecoderRef(MediaError_Open);
    if (file.Read(&header, sizeof header) != sizeof header || header.signature != signature ||
        header.secondSignature != signature || header.channels > mostChannels)
        return VQAudioDecoderRef(MediaError_Corrupted);
    const int64_t dataSize = int64_t(file.Size() - sizeof header);
    return VQAudioDecoderRef(std::make_unique<VQAudioDecoderPCMFile>(
        std::move(file), header.sampleRate, header.channels, VQAudioDecoderPCMFile::Native, dataSize));
}

} // namespace lorimel
