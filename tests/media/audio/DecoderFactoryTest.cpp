/*
 * Checks which decoder is chosen for a file, what decoders tell about their sound, how bit rates
 * are fitted to a codec, and how frames are read in blocks. Real files are opened by name, and
 * their samples are compared with those of the WAV reader. Where exact counts matter, a
 * CountingDecoder takes their place. It is moved into a VQAudioDecoderRef, and the test keeps a
 * plain reference to it, which holds as long as that owner lives.
 */
#include "audio/DecoderFactory.h"

#include <gtest/gtest.h>

#include "audio/BitRates.h"
#include "audio/DecoderProperties.h"
#include "audio/FFmpeg.h"
#include "audio/Sounds.h"
#include "jobs/ProcessInterface.h"

using namespace lorimel;

namespace {

// Counts its frames and answers what it is told to.
class CountingDecoder : public VQAudioDecoder {
  public:
    explicit CountingDecoder(int64_t length, int rate = 44'100, int channels = 1)
        : VQAudioDecoder(rate, channels), m_length(length) {}

    // The first frame gets 1, the next 2, so a sample tells where it was read. It writes one
    // sample per frame, enough for the single channel used when reading, and does not watch its
    // length: stopping there is up to the caller.
    void read(int32_t* samples, int32_t frames) override {
        blocks.push_back(frames);
        for (int i = 0; i < frames; ++i) samples[i] = int32_t(++m_position);
    }
    int64_t position() const override { return m_position; }
    int64_t length() override { return m_length; }
    // Anything but the bit rate is unknown, and so is that until a test sets it. The properties
    // then have to be worked out from the format.
    std::optional<int64_t> getInfo(AudioInfo info) const override {
        return info == AudioInfo::BitRate ? bitRate : std::nullopt;
    }

    std::optional<int64_t> bitRate;
    std::vector<int32_t> blocks;

  private:
    int64_t m_position = 0, m_length;
};

class StopsAfterOneBlock : public VQProcessInterfaceStd {
  public:
    // Says no once and yes from then on, so a loop that asks before each block gets through
    // exactly one.
    bool isStopRequested() override { return m_tests++ > 0; }

  private:
    int m_tests = 0;
};

// The closing zero is needed, as these arrays become string views, which look for it to find their
// length.
constexpr char onlyFFmpeg[] = {AudioDecoderFamily_FFmpeg, 0}, onlyOwn[] = {AudioDecoderFamily_Own, 0};

} // namespace

TEST(VQAudioDecoderOpen, ChoosesTheDecoder) {
    const TempFolder folder;
    // The length is given because the text holds zeros: without it the string would end after
    // "MThd". The header takes 14 bytes and the track 12.
    const std::string midi("MThd\0\0\0\6\0\0\0\1\0\x60MTrk\0\0\0\4\0\xFF\x2F\0", 26);
    const std::string midiData = writeFile(folder, "a.dat", midi),
                      midiFile = writeFile(folder, "A.MID", midi);
    // The order decides about the error too: the usual one calls this file corrupted, FFmpeg alone
    // does not know the format.
    const std::string noMP3 = writeFile(folder, "a.mp3", "nothing");
    // The same bytes as music.m4a, but the name takes part in the choice: .m4a goes to the
    // system's decoder, .mp4 to FFmpeg.
    const std::string movie = writeFile(folder, "a.mp4", readFile(mediaPath("music.m4a")));
    const struct {
        std::string path;
        int32_t flags;
        std::string_view order;
        MediaError error;
        // Family and codec joined in one number; 0 where nothing opens and there is no codec to
        // ask for.
        int32_t identifier;
    } files[] = {
        {mediaPath("music.m4a"), 0, {}, MediaError_None, AudioCodecFamily_System | AudioCodec_AAC},
        {movie, 0, {}, MediaError_None, AudioCodecFamily_FFmpeg | AudioCodec_AAC},
        {mediaPath("music.flac"), 0, {}, MediaError_None, AudioCodecFamily_FFmpeg | AudioCodec_Lossless},
        {mediaPath("music.flac"), AudioDecoderFlag_NoFFmpeg, {}, MediaError_Format, 0},
        {mediaPath("music.mp3"),
         AudioDecoderFlag_NoFFmpeg,
         {},
         MediaError_None,
         AudioCodecFamily_System | AudioCodec_MPEG},
        {mediaPath("music.mp3"), 0, onlyOwn, MediaError_None, AudioCodecFamily_Own | AudioCodec_MPEG},
        {mediaPath("music.wav"), 0, onlyOwn, MediaError_None, AudioCodecFamily_Own | AudioCodec_PCM},
        {noMP3, 0, {}, MediaError_Corrupted, 0},
        {noMP3, 0, onlyFFmpeg, MediaError_Format, 0},
        {midiData, 0, {}, MediaError_None, AudioCodecFamily_MIDI | AudioCodec_PCM},
        {midiFile, 0, {}, MediaError_None, AudioCodecFamily_MIDI | AudioCodec_PCM},
        {midiFile, AudioDecoderFlag_NoMIDI, {}, MediaError_Open, 0},
        {midiFile, 0, onlyFFmpeg, MediaError_Open, 0},
        {writeFile(folder, "a.m4p", readFile(movie)), 0, {}, MediaError_Protected, 0},
        {"/nowhere.mp3", 0, {}, MediaError_NotFound, 0},
    };
    for (const auto& [path, flags, order, error, identifier] : files) {
        // A failure also gives a decoder that can be asked for its status.
        const VQAudioDecoderRef decoder = VQAudioDecoderOpen(path, flags, order);
        EXPECT_EQ(decoder->status, error) << path << ' ' << flags;
        if (identifier != 0) {
            EXPECT_EQ(decoder->getInfo(AudioInfo::CodecIdentifier), identifier) << path << ' ' << flags;
        }
    }
}

TEST(VQAudioDecoderExtAudioFile, KnowsItsLengthAndItsOwnTexts) {
    const VQAudioDecoderRef decoder = VQAudioDecoderExtAudioFileCreate(mediaPath("music.aiff"));
    EXPECT_FALSE(decoder->isLengthUnknown());
    EXPECT_EQ(decoder->length(), 44'100);
    EXPECT_EQ(VQDecoderCodecText(decoder), "PCM signed 16-bit big-endian");
    EXPECT_EQ(decoder->getInfo(AudioInfo::BytesPerSample), 2);
    const Samples all = readAll(decoder);
    EXPECT_EQ(all, readAll(VQAudioDecoderOpenWAV(mediaPath("music.wav"))));
    // 100 of the 44,100 frames are left, which makes 200 samples in stereo. Beyond them comes
    // silence, not an error.
    decoder->seek(44'000);
    EXPECT_EQ(readAll(decoder), Samples(all.end() - 200, all.end()));
    EXPECT_EQ(readFrames(*decoder, 1), Samples(2, 0));

    EXPECT_EQ(VQDecoderCodecText(VQAudioDecoderExtAudioFileCreate(mediaPath("music.m4a"))),
              "Low Complexity AAC");
    const TempFolder folder;
    std::string unnamed = readFile(mediaPath("lossless.m4a"));
    // The new code is as long as the old one, so the sizes stored in the file stay right. It has
    // no name in the table of texts, so the code itself is shown, in capitals and from back to
    // front.
    unnamed.replace(unnamed.find("alac"), 4, "ec-3");
    EXPECT_EQ(VQDecoderCodecText(VQAudioDecoderExtAudioFileCreate(writeFile(folder, "a.m4a", unnamed))),
              "Core Audio (3-CE)");
    EXPECT_EQ(VQAudioDecoderExtAudioFileCreate(mediaPath("music.flac"))->status, MediaError_Format);
}

TEST(VQDecoderProperties, FollowFromTheFormatWhereTheDecoderDoesNotTell) {
    // One frame more than three seconds, which must vanish in the rounding to 3000 ms.
    auto counting = std::make_unique<CountingDecoder>(132'301, 44'100, 2);
    CountingDecoder& source = *counting;
    const VQAudioDecoderRef decoder(std::move(counting));
    // Worked out as for 16 bits: 44,100 * 2 * 16 / 1000 is 1411. A bit rate of 0 counts as not
    // told and leads to the same result, while 96 is believed.
    EXPECT_EQ(VQDecoderBitRate(decoder), 1411);
    EXPECT_EQ(VQDecoderDuration(decoder), 3000);
    EXPECT_EQ(VQDecoderChannelsText(decoder), "Stereo");
    source.bitRate = 0;
    EXPECT_EQ(VQDecoderBitRate(decoder), 1411);
    source.bitRate = 96;
    EXPECT_EQ(VQDecoderBitRate(decoder), 96);

    const auto channelsText = [](int channels) {
        return VQDecoderChannelsText(VQAudioDecoderRef(std::make_unique<CountingDecoder>(0, 8000, channels)));
    };
    EXPECT_EQ(channelsText(1), "Mono");
    EXPECT_EQ(channelsText(3), "3 Channels");
    EXPECT_EQ(VQDecoderChannelsText(VQAudioDecoderRef(MediaError_NotFound)), "Unknown (File does not exist)");
}

TEST(VQAudioBitRateSnap, AnswersAllowedRates) {
    // Each row holds a codec, the rate wanted and the rate allowed. Between two steps the higher
    // one is taken, 129 becoming 160, and the ends of the list limit the rest. The unknown codec
    // 99 leaves 77 as it is.
    constexpr int32_t rates[][3] = {{31, 0, 8},     {31, 128, 128}, {31, 129, 160}, {31, 500, 320},
                                    {40, 500, 448}, {42, 20, 24},   {99, 77, 77}};
    for (const auto& [codec, rate, allowed] : rates) EXPECT_EQ(VQAudioBitRateSnap(codec, rate), allowed);
}

TEST(VQAudioDecoderReadFrames, StopsAtTheEndAndOnRequest) {
    auto counting = std::make_unique<CountingDecoder>(20'000);
    CountingDecoder& source = *counting;
    const VQAudioDecoderRef decoder(std::move(counting));
    // Filled with -1, so that zeros written by the reading show. It has room for more than the
    // 20,000 frames there are.
    Samples samples(30'000, -1);
    StopsAfterOneBlock process;
    EXPECT_EQ(VQAudioDecoderReadFramesChecked(process, decoder, samples.data(), 30'000), 8192);
    EXPECT_EQ(samples[8191], 8192);
    // What was not read is silenced, also after a stop.
    EXPECT_EQ(samples[8192], 0);

    // Goes on where the stop left the decoder, so 11,808 frames remain and the first of them is
    // 8193.
    EXPECT_EQ(VQAudioDecoderReadFrames(decoder, samples.data(), 30'000), 20'000 - 8192);
    EXPECT_EQ(samples[0], 8193);
    EXPECT_EQ(samples[20'000 - 8192], 0);
    EXPECT_EQ(samples.back(), 0);
    // The last block is cut to what is left, 20,000 - 2 * 8192 = 3616, so the decoder is never
    // asked for frames beyond its length.
    EXPECT_EQ(source.blocks, (std::vector<int32_t>{8192, 8192, 3616}));
}
