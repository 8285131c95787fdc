#pragma once

#include <QString>

namespace lorimel {

// One second of music in every format: "music.mp3", "music-vbr.mp3", "music.m4a", "music.flac",
// "music.wav" and "music.aiff", all without tags. And "picture." with jpg, png, gif, bmp, tif, jp2, exr and
// webp: 32 by 16 pixels, red on the left and blue on the right. make-media.sh shows the rest.
class TestMedia {
  public:
    static QString path(const QString& name);

    // Copies the music of the target's extension there and answers the target.
    static QString copyTo(const QString& target);
};

} // namespace lorimel
