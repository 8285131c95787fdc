/*
 * Writes WAV and native files with known samples and checks that the decoders find the sound,
 * scale it and keep to its bounds. Helpers assemble the bytes, a temporary folder holds them, and
 * the opened decoder is read back and compared with numbers worked out by hand. For ADPCM a
 * recording is also compared with FFmpeg. One test switches FFmpeg off for a while, so that files
 * it could read instead show up as refused.
 */
#include "audio/SampleFile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "audio/AdpcmDecoder.h"
#include "audio/DecoderFactory.h"
#include "audio/FFmpeg.h"
#include "audio/Sounds.h"

using namespace lorimel;

using testing::ElementsAre;

namespace {

// Full scale is 2 to the power of 19: a 16-bit value is multiplied by 16, so -32,768 becomes
// -524,288. The type leaves room for louder values.
constexpr int32_t fullScale = 524'288;

std::string samples16(std::initializer_list<int> values) {
    std::string bytes;
    for (const int value : values) bytes += littleEndian(int16_t(value));
    return bytes;
}

} // namespace

TEST(VQAudioDecoderOpenWAV, BringsEveryStoredFormToOneScale) {
    const TempFolder folder;
    // Where the format tag is 0xFFFE, the first two bytes of this GUID hold the real one, here 3
    // for floats.
    const std::string floatGuid("\3\0\0\0\0\0\x10\0\x80\0\0\xAA\0\x38\x9B\x71", 16);
    constexpr float infinity = std::numeric_limits<float>::infinity(),
                    nan = std::numeric_limits<float>::quiet_NaN();
    const std::string floats =
        littleEndian(std::bit_cast<uint32_t>(1.0f)) + littleEndian(std::bit_cast<uint32_t>(-0.5f)) +
        littleEndian(std::bit_cast<uint32_t>(1e30f)) + littleEndian(std::bit_cast<uint32_t>(-infinity)) +
        littleEndian(std::bit_cast<uint32_t>(nan));
    const Samples fromFloats = {fullScale, -fullScale / 2, INT32_MAX, INT32_MIN, 0};
    // Bytes are unsigned around 0x80, so 0xFF gives (255 - 128) * 4,096 = 520,192. 24 bits are
    // divided by 16. 32 bits are divided by 4,096 and rounded, so 2,047 gives 0 and 2,048 gives 1.
    // Floats may pass full scale up to the limits of int32_t, and a NaN becomes silence.
    const struct {
        WaveFormat format;
        std::string data;
        Samples samples;
    } files[] = {
        {{.bits = 8}, std::string("\0\x80\xFF", 3), {-fullScale, 0, 520'192}},
        {{.bits = 16}, samples16({-32768, 1}), {-fullScale, 16}},
        {{.bits = 24}, std::string("\0\0\x80\x10\0\0", 6), {-fullScale, 1}},
        {{.bits = 32}, littleEndian(2047) + littleEndian(2048), {0, 1}},
        {{.tag = 3, .bits = 32}, floats, fromFloats},
        {{.tag = 0xFFFE,
          .bits = 32,
          .extension = littleEndian(uint16_t(22)) + std::string(6, '\0') + floatGuid},
         floats,
         fromFloats},
    };
    for (const auto& [format, data, samples] : files) {
        const VQAudioDecoderRef decoder =
            VQAudioDecoderOpenWAV(writeFile(folder, "a.wav", wave(format, data)));
        EXPECT_EQ(decoder->status, MediaError_None);
        EXPECT_EQ(decoder->length(), int64_t(samples.size()));
        EXPECT_EQ(readAll(decoder), samples) << format.tag << ' ' << format.bits;
    }
}

TEST(VQAudioDecoderPCMFile, IsSilentOutsideOfItsSound) {
    const TempFolder folder;
    // Six samples and one byte more make three whole frames of 4 bytes; the rest is no frame.
    const std::string path =
        writeFile(folder, "a.wav", wave({.channels = 2}, samples16({1, 2, 3, 4, 5, 6}) + "x"));
    const VQAudioDecoderRef decoder = VQAudioDecoderOpenWAV(path);
    EXPECT_EQ(decoder->length(), 3);
    EXPECT_THAT(readFrames(*decoder, 4), ElementsAre(16, 32, 48, 64, 80, 96, 0, 0));
    EXPECT_EQ(decoder->position(), 4);
    // Positions before the start are kept, not moved to 0. The first read covers frame -2, the
    // second covers -1, still silent, and 0, where the sound begins.
    decoder->seek(-2);
    EXPECT_THAT(readFrames(*decoder, 1), ElementsAre(0, 0));
    EXPECT_THAT(readFrames(*decoder, 2), ElementsAre(0, 0, 16, 32));
    EXPECT_EQ(decoder->position(), 1);
    decoder->seek(100);
    EXPECT_THAT(readFrames(*decoder, 1), ElementsAre(0, 0));
}

TEST(VQAudioDecoderPCMFile, FollowsAFileThatIsBeingWritten) {
    const TempFolder folder;
    std::string bytes = wave({}, samples16({1, 2, 3}));
    // The size field of the data chunk begins 10 bytes before the end: its own 4 bytes and 6 of
    // samples. All bits set there stand for a length not yet known, so the decoder has to go by
    // the size of the file.
    const size_t size = bytes.size() - 10;
    bytes.replace(size, 4, "\xFF\xFF\xFF\xFF");
    const VQAudioDecoderRef decoder = VQAudioDecoderOpenWAV(writeFile(folder, "a.wav", bytes));
    EXPECT_TRUE(decoder->isLengthUnknown());
    EXPECT_EQ(decoder->length(), 3);
    writeFile(folder, "a.wav", bytes + samples16({4, 5}));
    EXPECT_EQ(decoder->length(), 5);
    EXPECT_THAT(readFrames(*decoder, 5), ElementsAre(16, 32, 48, 64, 80));
    // The field now names 4 bytes, which limits the sound to 2 frames although 3 are stored.
    writeFile(folder, "a.wav", bytes.replace(size, 4, littleEndian(4)));
    EXPECT_EQ(decoder->length(), 2);
    EXPECT_FALSE(decoder->isLengthUnknown());
}

TEST(VQAudioDecoderOpenWAV, FindsItsWayThroughTheFile) {
    const TempFolder folder;
    const std::string data = chunk("data", samples16({7})), format = WaveFormat().toChunk();
    const std::string oddFormat = WaveFormat{.extension = "x"}.toChunk();
    const std::string other = chunk("LIST", "odd"), leading = "JUNK" + littleEndian(8u) + "fourfour";
    const std::string unsupported = wave({.tag = 2}, "");
    // Chunks of odd size have a padding byte that the search must step over, and the format must
    // come before the data. A chunk size of 0xFFFFFFF8 plus 8 bytes of chunk header is 2 to the
    // power of 32, which is 0 in 32 bits: a search adding it that way would stay at the same chunk
    // forever.
    const struct {
        std::string bytes;
        MediaError error;
    } files[] = {
        {riff(other + format + other + data), MediaError_None},
        {riff(oddFormat + data), MediaError_None},
        {leading + riff(format + data), MediaError_None},
        {"", MediaError_Format},
        {"RIFF", MediaError_Format},
        {riff(data + format), MediaError_CodecMissing},
        {wave({.channels = 0}, "x"), MediaError_CodecMissing},
        {wave({.bits = 64}, "8 bytes."), MediaError_CodecMissing},
        {wave({.sampleRate = 196'001}, "x"), MediaError_CodecMissing},
        {"JUNK\xF8\xFF\xFF\xFF" + riff(format + data), MediaError_CodecMissing},
        {riff("JUNK\xF8\xFF\xFF\xFF" + format + data), MediaError_CodecMissing},
    };
    setFFmpegEnabled(false); // whatever the probe cannot read itself, nobody reads
    for (const auto& [bytes, error] : files) {
        const VQAudioDecoderRef decoder = VQAudioDecoderOpenWAV(writeFile(folder, "a.wav", bytes));
        EXPECT_EQ(decoder->status, error)
            << QByteArray::fromStdString(bytes).toPercentEncoding().toStdString();
        if (error == MediaError_None) {
            EXPECT_THAT(readAll(decoder), ElementsAre(7 * 16));
        }
    }
    // The switch outlasts this test, and other tests need FFmpeg. The checks above are of the
    // EXPECT kind, which go on after a failure, so this line is still reached.
    setFFmpegEnabled(true);
}

TEST(VQAudioDecoderIMAADPCM, DecodesSteps) {
    const TempFolder folder;
    // The header gives the first sample, 100, and step index 0, a step of 7. Code 7, the low half
    // of 0x87, adds 7 + 3 + 1 = 11, which makes 111. Code 8 then subtracts an eighth of the new
    // step, 16 / 8 = 2, which makes 109. The four bytes after the second block are only a header,
    // so they yield one sample, 0x3231.
    const std::string block = samples16({100}) + std::string("\0\0\x87", 3);
    const WaveFormat format = {.tag = 17, .bits = 4, .blockSize = 5};
    const VQAudioDecoderRef decoder =
        VQAudioDecoderOpenWAV(writeFile(folder, "a.wav", wave(format, block + block + "1234")));
    // The step of 7 grows to 16 after the largest change.
    EXPECT_THAT(readAll(decoder), ElementsAre(1600, 1776, 1744, 1600, 1776, 1744, 0x3231 * 16));
}

TEST(VQAudioDecoderIMAADPCM, SoundsAsDecodedByFFmpeg) {
    const std::string path = mediaPath("adpcm.wav");
    const VQAudioDecoderRef own = VQAudioDecoderOpenWAV(path), other = VQAudioDecoderOpenFFmpeg(path);
    // Without this check, a file passed on to FFmpeg would be compared with itself.
    ASSERT_TRUE(dynamic_cast<VQAudioDecoderIMAADPCM*>(&*own));
    const Samples all = readAll(own), theirs = readAll(other);
    ASSERT_GE(all.size(), theirs.size());
    for (size_t i = 0; i < theirs.size(); ++i) ASSERT_NEAR(all[i], theirs[i], fullScale / 100) << i;
    EXPECT_EQ(own->getInfo(AudioInfo::BitRate), 176);

    for (const int32_t frame : {5000, 1, 2041}) {
        own->seek(frame);
        EXPECT_EQ(readFrames(*own, 3000), Samples(all.begin() + frame, all.begin() + frame + 3000));
    }
}

TEST(VQAudioDecoderNative, ReadsItsOwnFormat) {
    const TempFolder folder;
    const auto file = [&](int signature, int rate, int channels, int second) {
        // Five 32-bit numbers form the header, with the signature first and last. Two samples
        // follow, then three bytes that are too few for a third.
        return writeFile(folder, "a.vqnative",
                         littleEndian(signature) + littleEndian(9) + littleEndian(rate) +
                             littleEndian(channels) + littleEndian(second) + littleEndian(-5) +
                             littleEndian(900'000) + "abc");
    };
    constexpr int signature = 0x5835;
    const VQAudioDecoderRef decoder = VQAudioDecoderOpen(file(signature, 48'000, 1, signature));
    EXPECT_EQ(decoder->status, MediaError_None);
    EXPECT_EQ(decoder->sampleRate, 48'000);
    // 900,000 lies above full scale and still comes through unchanged, while the incomplete third
    // sample reads as silence.
    EXPECT_THAT(readFrames(*decoder, 3), ElementsAre(-5, 900'000, 0));
    EXPECT_EQ(decoder->getInfoText(AudioInfo::FormatText), "Velquor Native Stream");

    for (const std::string& path : {file(signature, 48'000, 251, signature), file(signature, 48'000, 1, 0)})
        EXPECT_EQ(VQAudioDecoderNativeCreate(path)->status, MediaError_Corrupted);
    // A refused file must still leave a usable rate and channel count, not the -5 and 0 it
    // contains.
    const VQAudioDecoderRef strange = VQAudioDecoderNativeCreate(file(signature, -5, 0, signature));
    EXPECT_EQ(strange->status, MediaError_Corrupted);
    EXPECT_EQ(strange->sampleRate, 44'100);
    EXPECT_EQ(strange->channels, 1);
}
