/*
 * Chooses a decoder for a WAV file. The helpers read forward through one file handle: to the RIFF
 * form, over its format chunk, then to the data, so the format must stand before the data.
 * Decoders for plain samples and ADPCM take the handle over at the first byte of sound, while
 * those for MP3 and the system's formats open the path anew. What cannot be handled here goes to
 * the system decoder, unless the file cannot be opened or no form is found.
 */
#include <QtEndian>
#include <array>
#include <cstring>

#include "audio/AdpcmDecoder.h"
#include "audio/DecoderFactory.h"
#include "audio/SampleFile.h"

namespace lorimel {

namespace {

enum FormatTag : uint16_t {
    PCM = 1,
    IEEEFloat = 3,
    MuLaw = 7,
    IMAADPCM = 17,
    MPEGLayer3 = 85,
    Extensible = 0xFFFE,
};

struct Chunk {
    char id[4];
    quint32_le size;

    bool is(const char* name) const { return std::memcmp(id, name, sizeof id) == 0; }
};

struct Guid {
    quint32_le first;
    quint16_le second, third;
    std::array<uint8_t, 8> rest;
};

// Has the layout of the chunk in the file. A short chunk fills just the beginning, so the caller
// must set the rest to zero before.
struct Format {
    quint16_le tag, channels;
    quint32_le sampleRate, bytesPerSecond;
    quint16_le blockSize, bitsPerSample;
    quint16_le extensionSize, validBits;
    quint32_le channelMask;
    Guid subFormat;
};
// The struct is read as raw bytes, and padding between members would shift all that follows.
static_assert(sizeof(Format) == 40);

FormatTag tagOf(const Format& format) {
    constexpr int extensionSize = 22;
    constexpr std::array<uint8_t, 8> wave = {0x80, 0x00, 0x00, 0xAA, 0x00, 0x38, 0x9B, 0x71},
                                     pcm = {0xA1, 0x19, 0xFF, 0xFA, 0x01, 0xE4, 0xCE, 0x62};
    // The subformat counts only if the extension is long enough to hold it; otherwise the tag is
    // passed on as it is.
    if (format.tag != Extensible || format.extensionSize < extensionSize)
        return FormatTag(uint16_t(format.tag));
    const Guid& guid = format.subFormat;
    // The first number of such a Guid is an ordinary tag: 1 gives PCM, 3 gives IEEEFloat. Those
    // above MuLaw stay Extensible, which has no decoder here and leads to the system's.
    if (guid.second == 0 && guid.third == 0x10 && guid.rest == wave && guid.first <= MuLaw)
        return FormatTag(uint32_t(guid.first));
    if (guid.first == 0xE923AABF && guid.second == 0xCB58 && guid.third == 0x4471 && guid.rest == pcm)
        return PCM;
    return Extensible;
}

// Passes over the rest of a chunk and the byte that makes its size even.
bool skip(VQFileHandle& file, uint32_t size, uint32_t done = 0) {
    // A size of 5 with 4 bytes done leaves 5 + 1 - 4 = 2. A rest above INT32_MAX turns negative
    // and is refused, since it would move the file backwards.
    const uint32_t rest = size + (size & 1) - done;
    return int32_t(rest) >= 0 && file.Skip(int32_t(rest)) >= 0;
}

bool findChunk(VQFileHandle& file, const char* name, Chunk& chunk) {
    while (file.Read(&chunk, sizeof chunk) == sizeof chunk) {
        // The file now stands at the first byte of the chunk's content.
        if (chunk.is(name)) return true;
        if (!skip(file, chunk.size)) break;
    }
    return false;
}

// Other chunks may lie before the one of the sound.
MediaError findWave(VQFileHandle& file) {
    char formType[4];
    for (Chunk chunk; file.Read(&chunk, sizeof chunk) == sizeof chunk &&
                      file.Read(formType, sizeof formType) == sizeof formType;) {
        // The chunk is not passed over, because the format and the data lie inside it.
        if (chunk.is("RIFF") && std::memcmp(formType, "WAVE", sizeof formType) == 0) return MediaError_None;
        // The form type is already read and belongs to the chunk's size, so a chunk that holds no
        // more than it ends the search. This error still lets the caller try the system decoder,
        // unlike MediaError_Format.
        if (chunk.size <= sizeof formType || !skip(file, chunk.size, sizeof formType))
            return MediaError_CodecMissing;
    }
    return MediaError_Format;
}

bool readFormat(VQFileHandle& file, Format& format) {
    constexpr uint32_t smallest = 16, largest = 8192;
    Chunk chunk;
    if (!findChunk(file, "fmt ", chunk) || chunk.size < smallest || chunk.size > largest) return false;
    // Reads no more than the struct holds: of a chunk of 50 bytes 40 are read and 10 passed over.
    const uint32_t known = std::min<uint32_t>(chunk.size, sizeof format);
    return file.Read(&format, known) == known && skip(file, chunk.size, known);
}

const StoredSamples* storedSamples(FormatTag tag, int bits) {
    if (tag == IEEEFloat) return bits == 32 ? &VQAudioDecoderPCMFile::Float32 : nullptr;
    if (tag != PCM) return nullptr;
    // Odd depths take the next larger size: 12 bits are read as 16, 20 bits as 24.
    return bits <= 8    ? &VQAudioDecoderPCMFile::Unsigned8
           : bits <= 16 ? &VQAudioDecoderPCMFile::Signed16
           : bits <= 24 ? &VQAudioDecoderPCMFile::Signed24
           : bits <= 32 ? &VQAudioDecoderPCMFile::Signed32
                        : nullptr;
}

} // namespace

VQAudioDecoderRef VQAudioDecoderOpenWAV(std::string_view path) {
    constexpr int mostChannels = 255;
    constexpr uint32_t highestRate = 196000;

    VQFileHandle file(path);
    if (!file.isopen()) return VQAudioDecoderRef(MediaError_Open);
    const MediaError error = findWave(file);
    if (error == MediaError_Format) return VQAudioDecoderRef(error);

    Format format = {};
    Chunk data;
    // The order matters: the search for the data goes on where readFormat() has left the file, and
    // the fields are tested once they are filled.
    if (error == MediaError_None && readFormat(file, format) && findChunk(file, "data", data) &&
        format.channels >= 1 && format.channels <= mostChannels && format.sampleRate >= 1 &&
        format.sampleRate <= highestRate) {
        const FormatTag tag = tagOf(format);
        // Empty while the file is still being written. The PCM decoder then looks again in the
        // four bytes before the data, which are this chunk's size, as the file stands right behind
        // it.
        const auto dataSize = waveDataSize(data.size);
        if (const StoredSamples* stored = storedSamples(tag, format.bitsPerSample))
            return VQAudioDecoderRef(std::make_unique<VQAudioDecoderPCMFile>(
                std::move(file), format.sampleRate, format.channels, *stored, dataSize));
        if (tag == IMAADPCM && format.channels == 1)
            return VQAudioDecoderRef(std::make_unique<VQAudioDecoderIMAADPCM>(
                std::move(file), dataSize, format.sampleRate, format.blockSize));
        if (tag == MPEGLayer3) {
            const VQAudioDecoderRef decoder = VQAudioDecoderMP3Create(path, false);
            // A failure is not final, since the system decoder below may still read the file.
            if (decoder->status == MediaError_None) return decoder;
        }
    }
    const VQAudioDecoderRef decoder = VQAudioDecoderExtAudioFileCreate(path);
    // Whatever went wrong there, the caller gets one and the same error.
    return decoder->status == MediaError_None ? decoder : VQAudioDecoderRef(MediaError_CodecMissing);
}

} // namespace lorimel
