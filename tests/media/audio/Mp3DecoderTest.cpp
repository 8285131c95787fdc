/*
 * Compares the MP3 decoder with FFmpeg, and with its own output after seeking or with tags added,
 * and feeds it damaged data. The input comes from recordings, from altered copies of them and from
 * generated frames, the last two written to a temporary folder first. Samples are interleaved
 * integers, 16 times as fine as 16 bits, and the tolerance against FFmpeg is one 16-bit step.
 */
#include "audio/Mp3Decoder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>

#include "audio/DecoderFactory.h"
#include "audio/Mp3Frames.h"
#include "audio/Sounds.h"

using namespace lorimel;

namespace {

// The largest difference to what FFmpeg decodes, whose first frame is our frame `offset`.
int32_t differenceToFFmpeg(const std::string& path, size_t offset) {
    const VQAudioDecoderRef own = VQAudioDecoderMP3Create(path, false),
                            other = VQAudioDecoderOpenFFmpeg(path);
    EXPECT_EQ(own->status, MediaError_None);
    EXPECT_EQ(other->status, MediaError_None);
    EXPECT_EQ(own->sampleRate, other->sampleRate);
    EXPECT_EQ(own->channels, other->channels);
    const Samples ours = readAll(own), theirs = readAll(other);
    // From here on the offset counts samples, not frames. It must not exceed the size of ours,
    // because the subtraction below is unsigned.
    offset *= size_t(own->channels);
    const size_t count = std::min(ours.size() - offset, theirs.size());
    // The results must overlap for more than 80 % of our sound, and that sound must be loud;
    // otherwise a nearly empty or silent result would pass as agreement.
    EXPECT_GT(count, ours.size() * 8 / 10);
    int32_t largest = 0, loudest = 0;
    for (size_t i = 0; i < count; ++i) {
        largest = std::max(largest, std::abs(ours[offset + i] - theirs[i]));
        loudest = std::max(loudest, std::abs(ours[offset + i]));
    }
    EXPECT_GT(loudest, 20'000);
    return largest;
}

constexpr int32_t sixteenBitStep = 16;

} // namespace

TEST(VQAudioDecoderMP3, DecodesWhatEncodersWrite) {
    // FFmpeg leaves out what the encoder put in front, where the file tells how much it was.
    constexpr struct {
        const char* name;
        size_t offset;
    } files[] = {{"music.mp3", 0},         {"music-vbr.mp3", 1105},  {"attacks-44100.mp3", 0},
                 {"attacks-22050.mp3", 0}, {"attacks-11025.mp3", 0}, {"attacks-mono.mp3", 0}};
    for (const auto& [name, offset] : files)
        EXPECT_LE(differenceToFFmpeg(mediaPath(name), offset), sixteenBitStep) << name;
}

TEST(VQAudioDecoderMP3, DecodesEveryKindOfBlockAndStereo) {
    const TempFolder folder;
    // Each generator starts from the same default seed, so a combination that fails gives the same
    // frames on the next run.
    for (const auto version : {Mp3Frames::MPEG1, Mp3Frames::MPEG2, Mp3Frames::MPEG25}) {
        for (const auto stereo :
             {Mp3Frames::Separate, Mp3Frames::Intensity, Mp3Frames::MiddleAndSide, Mp3Frames::Both}) {
            const std::string path = writeFile(folder, "frames.mp3", Mp3Frames(version, stereo).make(60));
            EXPECT_LE(differenceToFFmpeg(path, 0), sixteenBitStep) << version << ' ' << stereo;
        }
    }
}

TEST(VQAudioDecoderMP3, SeeksToTheFrameThatReadingReaches) {
    const TempFolder folder;
    const std::string whole = readFile(mediaPath("attacks-44100.mp3"));
    // The first frames of the cut file need bits that are gone.
    const std::string cut = writeFile(folder, "cut.mp3", whole.substr(2000));
    for (const std::string& path :
         {mediaPath("music.mp3"), mediaPath("music-vbr.mp3"), mediaPath("attacks-22050.mp3"), cut}) {
        VQAudioDecoderMP3 decoder(path, false);
        const int32_t length = int32_t(decoder.length());
        const Samples all = readFrames(decoder, length);
        // These are the middle, a place shortly before the end, the start, and the last of the
        // first 1,152 frames. The match must be exact, so a seek has to rebuild what decoding
        // carries over from earlier MP3 frames: the overlap between blocks and the bits saved up.
        for (const int32_t frame : {length / 2, length - 700, 0, 1151}) {
            decoder.seek(frame);
            EXPECT_EQ(decoder.position(), frame);
            const Samples rest(all.begin() + frame * decoder.channels, all.end());
            EXPECT_EQ(readFrames(decoder, length - frame), rest) << path << ' ' << frame;
        }
    }
}

TEST(VQAudioDecoderMP3, CountsOnlyTheSound) {
    const TempFolder folder;
    const std::string music = readFile(mediaPath("music.mp3"));
    // The size field holds 7 bits in each byte, so \1\0 means 128 bytes: the 32 imitated frame
    // headers of 4 bytes added next.
    std::string tag("ID3\3\0\0\0\0\1\0", 10); // with a picture, where much looks like a frame
    for (int i = 0; i < 32; ++i) tag += "\xFF\xFB\x50\xC4";
    const std::string path =
        writeFile(folder, "tagged.mp3", tag + tag + music + "TAG" + std::string(125, ' '));
    VQAudioDecoderMP3 plain(mediaPath("music.mp3"), false), tagged(path, false);
    EXPECT_EQ(tagged.length(), plain.length());
    EXPECT_EQ(readFrames(tagged, 5000), readFrames(plain, 5000));
    EXPECT_FALSE(plain.isVBR());
    EXPECT_EQ(plain.bitrate(), 128'000);
}

TEST(VQAudioDecoderMP3, TellsVariableBitRatesWithAndWithoutTheirTag) {
    const TempFolder folder;
    std::string music = readFile(mediaPath("music-vbr.mp3"));
    VQAudioDecoderMP3 tagged(mediaPath("music-vbr.mp3"), false);
    EXPECT_TRUE(tagged.isVBR());
    // In MPEG-1 stereo, 4 bytes of header and 32 of side information come before the Xing mark, so
    // its frame begins 36 bytes ahead of it.
    const auto soundSize = double(music.size()) - double(music.find("Xing") - 36);
    EXPECT_NEAR(tagged.bitrate(), 8 * soundSize * 44100 / double(tagged.length()), 5000);

    // Counts that cannot be are no counts.
    const size_t count = music.find("Xing") + 8;
    for (const char* wrong : {"\0\0\0\0", "\xFF\xFF\xFF\xFF"}) {
        // The length is passed because the first of the two values consists of zero bytes.
        music.replace(count, 4, wrong, 4);
        const std::string path = writeFile(folder, "wrong.mp3", music);
        VQAudioDecoderMP3 scanned(path, true);
        EXPECT_TRUE(scanned.isVBR());
        EXPECT_EQ(scanned.length(), tagged.length() + 1152) << "the frame of the tag";
        EXPECT_NEAR(scanned.bitrate(), tagged.bitrate(), 10'000);
    }
}

TEST(VQAudioDecoderMP3, SurvivesNonsense) {
    const TempFolder folder;
    std::minstd_rand random;
    std::string noise = Mp3Frames(Mp3Frames::MPEG1, Mp3Frames::Both).make(300);
    // A frame starts every 1,044 bytes. Its 4 header bytes stay, so frames can still be found,
    // while side information and data turn to noise.
    for (size_t i = 0; i < noise.size(); ++i)
        if (i % 1044 >= 4) noise[i] = char(random());
    VQAudioDecoderMP3 decoder(writeFile(folder, "noise.mp3", noise), false);
    EXPECT_EQ(decoder.status, MediaError_None);
    // Reading 100 frames past the end must still return and move the position.
    const int32_t frames = int32_t(decoder.length()) + 100;
    readFrames(decoder, frames);
    EXPECT_EQ(decoder.position(), frames);

    for (const std::string& bytes :
         {std::string(), std::string(100'000, '\0'), std::string("\xFF\xFB\x90", 3)})
        EXPECT_EQ(VQAudioDecoderMP3(writeFile(folder, "none.mp3", bytes), true).status, MediaError_Corrupted);
    EXPECT_EQ(VQAudioDecoderMP3("/nowhere.mp3", true).status, MediaError_Open);
}
