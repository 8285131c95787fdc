#include "agreed/AudioStreams.h"

#include <gtest/gtest.h>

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
