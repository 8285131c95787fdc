#pragma once

#include <QByteArray>
#include <optional>
#include <string>

#include "loadtags/PathTags.h"
#include "music/FileState.h"

namespace lorimel {

// What the music library takes from a file.
struct SongTags {
    TagDictionary texts;
    FileState file;
    QByteArray cover;  // a picture file; empty without one
    qint64 length = 0; // in milliseconds

    // Nothing when the tags cannot be read. Cover and length are only there when they are asked for.
    enum Parts : unsigned { Texts = 0, WithCover = 1, WithLength = 2 };
    static std::optional<SongTags> read(const std::string& path, unsigned parts = Texts);
};

} // namespace lorimel
