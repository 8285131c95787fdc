/*
 * Checks that recordings on disk and samples fed by hand both end up as an audio fingerprint. The
 * first two tests go through a process interface and get back a success flag, the fingerprint and
 * a length in seconds. The last drives the holder itself, which takes sound only between start and
 * finish and can be started again afterwards.
 */
#include "audio/Fingerprint.h"

#include <gtest/gtest.h>

#include "audio/Sounds.h"
#include "jobs/ProcessInterface.h"

using namespace lorimel;

TEST(VQFingerprintCompute, AgreesWithOtherPrograms) {
    VQProcessInterfaceStd process;
    const std::string expected = readFile(mediaPath("song.fingerprint"));
    for (const char* name : {"song.wav", "song.flac"}) {
        VQChromaprint holder;
        int32_t seconds = 0;
        EXPECT_TRUE(VQFingerprintCompute(process, mediaPath(name), holder, seconds)) << name;
        EXPECT_EQ(seconds, 7);
        EXPECT_EQ(holder.fingerprint(), expected) << name;
    }
}

TEST(VQFingerprintCompute, RefusesWhatIsTooShortOrNoRecording) {
    VQProcessInterfaceStd process;
    VQChromaprint holder;
    int32_t seconds = 0;
    EXPECT_FALSE(VQFingerprintCompute(process, "/nowhere.mp3", holder, seconds));
    // The recording is refused, yet its length of one second is still reported.
    EXPECT_FALSE(VQFingerprintCompute(process, mediaPath("music.wav"), holder, seconds));
    EXPECT_EQ(seconds, 1);
}

TEST(VQChromaprint, TakesSoundBetweenStartAndFinish) {
    VQChromaprint holder;
    Samples loud(44'100);
    for (size_t i = 0; i < loud.size(); ++i)
        loud[i] = i / 50 % 2 ? 600'000 : -600'000; // clipped, not wrapped
    EXPECT_FALSE(holder.feed(loud.data(), 1));
    EXPECT_FALSE(holder.finish());
    EXPECT_TRUE(holder.start(11'025, 1));
    EXPECT_FALSE(holder.start(11'025, 1));
    EXPECT_TRUE(holder.feed(loud.data(), int32_t(loud.size())));
    EXPECT_EQ(holder.fingerprint(), "");
    EXPECT_TRUE(holder.finish());
    const std::string clipped = holder.fingerprint();

    // These are the loudest values that fit 16 bits, in samples 16 times as fine. As 600,000 lies
    // beyond 32,767 * 16 = 524,272, both inputs must give the same fingerprint.
    for (int32_t& sample : loud) sample = sample > 0 ? 32'767 * 16 : -32'768 * 16;
    EXPECT_TRUE(holder.start(11'025, 1));
    EXPECT_TRUE(holder.feed(loud.data(), int32_t(loud.size())));
    EXPECT_TRUE(holder.finish());
    EXPECT_EQ(holder.fingerprint(), clipped);
    EXPECT_FALSE(clipped.empty());
}
