/*
 * Checks the decoder built on FFmpeg and the probe that opens files for it. Lossless files must
 * give the very samples of the WAV reader, and after seeking a decoder must give what its own
 * reading from the start gave. The probe has to name the reason when a file does not open, and to
 * stay modest with memory and reading when a file is damaged or cut off. The last test turns
 * FFmpeg off for the whole process and on again.
 */
#include "audio/FFmpegDecoder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <bit>
#include <filesystem>
#include <fstream>
#include <limits>

#include "audio/DecoderFactory.h"
#include "audio/MediaProbe.h"
#include "audio/Sounds.h"

using namespace lorimel;

TEST(VQAudioDecoderFFmpeg, LosesNothingOfLosslessFiles) {
    constexpr const char* files[][2] = {{"music.wav", "music.wav"},
                                        {"music.aiff", "music.wav"},
                                        {"lossless.m4a", "music.wav"},
                                        {"song.flac", "song.wav"}};
    for (const auto& [name, original] : files) {
        const VQAudioDecoderRef decoder = VQAudioDecoderOpenFFmpeg(mediaPath(name)),
                                wave = VQAudioDecoderOpenWAV(mediaPath(original));
        // The length counts as unknown until the end has been reached, even for a WAV file.
        // Reading everything settles it, so the order of these lines matters.
        EXPECT_TRUE(decoder->isLengthUnknown());
        EXPECT_EQ(readAll(decoder), readAll(wave)) << name;
        EXPECT_FALSE(decoder->isLengthUnknown());
        EXPECT_EQ(decoder->length(), wave->length());
        EXPECT_EQ(readFrames(*decoder, 2), Samples(size_t(2 * decoder->channels), 0));
        // Silence beyond the end moves the position like any other frames.
        EXPECT_EQ(decoder->position(), wave->length() + 2);
    }
}

TEST(VQAudioDecoderFFmpeg, TakesSamplesOf64BitsByTheirValue) {
    // The level of 1.0 is 2 to the power of 19, which leaves room for louder samples in 32 bits.
    constexpr int32_t fullScale = 524'288;
    const TempFolder folder;
    std::string doubles, integers;
    // 1e300 is far too loud and ends at the largest sample, and what is not a number becomes
    // silence.
    for (const double value : {1.0, -0.5, 1e300, std::numeric_limits<double>::quiet_NaN()})
        doubles += littleEndian(std::bit_cast<uint64_t>(value));
    // Here 2 to the power of 63 is full scale, so one step of the result is worth 2 to the power
    // of 44: the last value gives 1, and the second, 2 to the power of 62, gives half of full
    // scale.
    for (const int64_t value : {INT64_MIN, INT64_MAX / 2 + 1, int64_t(0), int64_t(1) << 44})
        integers += littleEndian(value);
    const std::string floating =
        writeFile(folder, "a.wav", wave({.tag = 3, .bits = 64, .blockSize = 8}, doubles));
    EXPECT_EQ(readAll(VQAudioDecoderOpenFFmpeg(floating)),
              (Samples{fullScale, -fullScale / 2, INT32_MAX, 0}));
    const std::string whole = writeFile(folder, "b.wav", wave({.bits = 64, .blockSize = 8}, integers));
    EXPECT_EQ(readAll(VQAudioDecoderOpenFFmpeg(whole)), (Samples{-fullScale, fullScale / 2, 0, 1}));
}

TEST(VQAudioDecoderFFmpeg, SeeksToTheFrameThatReadingReaches) {
    for (const char* name :
         {"music.wav", "music.flac", "lossless.m4a", "music-vbr.mp3", "attacks-22050.mp3"}) {
        const VQAudioDecoderRef decoder = VQAudioDecoderOpenFFmpeg(mediaPath(name));
        // Also makes the length known, which the next line needs.
        const Samples all = readAll(decoder);
        const int32_t frames = int32_t(decoder->length());
        // Goes back from the end, further back almost to the start, and then far ahead, so that no
        // seek profits from where the last one stopped.
        for (const int32_t frame : {frames / 2, 7, frames - 50}) {
            decoder->seek(frame);
            EXPECT_EQ(decoder->position(), frame);
            EXPECT_EQ(readAll(decoder), Samples(all.begin() + frame * decoder->channels, all.end()))
                << name << ' ' << frame;
        }
        // Before the start lies silence: of the 8 frames, 3 are zeros and 5 come from the
        // beginning.
        decoder->seek(-3);
        Samples start(size_t(3 * decoder->channels), 0);
        start.insert(start.end(), all.begin(), all.begin() + 5 * decoder->channels);
        EXPECT_EQ(readFrames(*decoder, 8), start) << name;
    }
}

TEST(VQAudioDecoderFFmpeg, KeepsItsFormatWhenTheStreamChanges) {
    // One second in stereo, then one in mono at half the sample rate.
    const VQAudioDecoderRef decoder = VQAudioDecoderOpenFFmpeg(mediaPath("changing.aac"));
    const Samples all = readAll(decoder);
    EXPECT_EQ(decoder->sampleRate, 44'100);
    EXPECT_EQ(decoder->channels, 2);
    // Both seconds count in full at the first format, so the mono part must be stretched to 44,100
    // frames. The rest allows for what the codec adds at the ends.
    EXPECT_NEAR(double(all.size()) / 2, 2 * 44'100, 6000);
    const auto loudest = [&](size_t second) {
        // A second holds 88,200 samples in stereo. Looking at 40,000 of them from 20,000 on keeps
        // clear of the change itself.
        const auto start = all.begin() + long(second * 88'200 + 20'000);
        return *std::max_element(start, start + 40'000);
    };
    // The second part may be neither silent nor much louder after its conversion.
    EXPECT_NEAR(loudest(1), loudest(0), loudest(0) / 2);
}

TEST(VQAVMediaProbe, TellsWhyAFileDoesNotOpen) {
    const TempFolder folder;
    const std::string music = readFile(mediaPath("music.m4a"));
    std::string protectedMusic = music;
    // Both codes have four letters, so the sizes in the file still hold. The new one marks
    // protected sound.
    protectedMusic.replace(music.find("mp4a"), 4, "drms");
    const struct {
        // The name counts as well as the bytes: good music is refused as .txt and called protected
        // as .m4p. FFmpeg could take "a:" for a protocol and "%d" for a row of numbered files, so
        // such a name must be taken literally.
        const char* name;
        std::string bytes;
        MediaError error;
    } files[] = {{"a.m4a", music, MediaError_None},
                 {"a:b%d.m4a", music, MediaError_None},
                 {"a.txt", music, MediaError_CodecUnsupported},
                 {"a.ram", music, MediaError_CodecUnsupported},
                 {"a.mp3", "nothing", MediaError_Corrupted},
                 {"a.mp3", "", MediaError_Corrupted},
                 {"a.unknown", "nothing", MediaError_Format},
                 {"a.m4p", music, MediaError_Protected},
                 {"b.m4a", protectedMusic, MediaError_Protected}};
    for (const auto& [name, bytes, expected] : files) {
        // Left unset on purpose of the check below: the probe has to fill it in, on success too.
        MediaError error;
        EXPECT_EQ(VQAVMediaProbe(writeFile(folder, name, bytes), &error) != nullptr,
                  expected == MediaError_None);
        EXPECT_EQ(error, expected) << name;
    }
}

// What this thread has read since it began, in bytes.
static int64_t bytesRead() {
    // The first entry of this file counts the bytes the thread got from read calls, even those
    // already in memory. Reading by other threads does not show. Without the file the count stays
    // -1, which the test catches.
    std::ifstream counters("/proc/thread-self/io");
    std::string name;
    int64_t count = -1;
    counters >> name >> count;
    return count;
}

TEST(VQAVMediaProbe, GivesDamagedFilesNoGigabytes) {
    const TempFolder folder;
    // The list claims nearly 2 GB and the text in it 1 GB, while a few bytes follow. Room must not
    // be made for them on trust.
    const std::string info =
        "LIST" + littleEndian(0x7FFFFFF0u) + "INFOISFT" + littleEndian(0x40000000u) + "damaged";
    EXPECT_EQ(VQAVMediaProbe(writeFile(folder, "a.wav", riff(WaveFormat().toChunk() + info))), nullptr);
    EXPECT_EQ(VQAVMalloc(0x40000000), nullptr) << "FFmpeg takes what a file claims";

    // As downloads look that were cut off.
    const struct {
        const char* name;
        std::string beginning;
        int64_t megabytes;
    } downloads[] = {{"a.mp3", "", 64}, {"b.wav", readFile(mediaPath("music.wav")), 300}};
    for (const auto& [name, beginning, megabytes] : downloads) {
        const std::string unfinished = writeFile(folder, name, beginning);
        // The added bytes are zeros, so the probe finds no sound however far it searches. Unlike
        // the damaged file above, these must still open.
        std::filesystem::resize_file(unfinished, 3LL << 30);
        const int64_t before = bytesRead();
        ASSERT_GT(before, 0);
        EXPECT_NE(VQAVMediaProbe(unfinished), nullptr) << name;
        // The shift turns megabytes into bytes: 64 becomes 67,108,864, of a file of 3 GB.
        EXPECT_LT(bytesRead() - before, megabytes << 20) << name;
    }
}

TEST(FFmpegLibrary, FailsWithoutFFmpeg) {
    const std::string path = mediaPath("music.m4a");
    setFFmpegEnabled(false);
    EXPECT_FALSE(VQAVLibAvailable());
    EXPECT_EQ(VQAVFrameAlloc(), nullptr);
    EXPECT_EQ(VQAVReadFrame(nullptr, nullptr), -1);
    MediaError error;
    EXPECT_EQ(VQAVMediaProbe(path, &error), nullptr);
    EXPECT_EQ(error, MediaError_NoFFmpeg);
    // The system's decoder, which usually takes this file, does not open it now either, and the
    // reason given differs from the probe's.
    EXPECT_EQ(VQAudioDecoderOpen(path)->status, MediaError_Format);

    // Turning it on again must work within the same process, and other tests rely on it.
    setFFmpegEnabled(true);
    EXPECT_EQ(VQAudioDecoderOpen(path)->status, MediaError_None);
}
