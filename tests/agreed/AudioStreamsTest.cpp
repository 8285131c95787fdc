/*
 * Runs the stream counter, the choice of decoders and the bit rate estimate on small sample media.
 */
#include "agreed/AudioStreams.h"

#include <gtest/gtest.h>

#include <QFileInfo>

#include "audio/BitRates.h"
#include "audio/DecoderFactory.h"
#include "support/TestMedia.h"

using namespace Qt::StringLiterals;
using namespace lorimel;

TEST(AudioStreams, AreCounted) {
    const auto count = [](const QString& name) {
        return VQAVMediaCountAudioStreams(TestMedia::path(name).toStdString());
    };
    EXPECT_EQ(count(u"two-streams.mp4"_s), 2);
    EXPECT_EQ(count(u"music.flac"_s), 1);
    EXPECT_EQ(count(u"picture.png"_s), 0);
}

// One stream leaves the system family in the decoder order; a second stream takes it out.
TEST(AudioStreams, AreNotLeftToADecoderThatWouldTakeAnyOfThem) {
    const auto asksSystem = [](const QString& name) {
        return VQAudioDecoderOrderForFile(TestMedia::path(name).toStdString())
                   .find(AudioDecoderFamily_System) != std::string_view::npos;
    };
    EXPECT_TRUE(asksSystem(u"music.m4a"_s));
    EXPECT_FALSE(asksSystem(u"two-streams.mp4"_s));
}

TEST(AudioStreams, HaveTheAverageOfVariableBitRates) {
    const QString path = TestMedia::path(u"music-vbr.mp3"_s);
    const VQAudioDecoderRef decoder = VQAudioDecoderOpen(path.toStdString());
    // Bytes times 8 are bits, and over one second a division by 1000 gives kbit/s: 20,000 bytes
    // would be 160. The estimate may lie 16 from the snapped value.
    const int32_t average = int32_t(8 * QFileInfo(path).size() / 1000); // it lasts a second
    EXPECT_NEAR(VQDecoderEffectiveBitRate(decoder, path.toStdString()),
                VQAudioBitRateSnap(AudioBitRateCodec_MPEG, average), 16);
}
