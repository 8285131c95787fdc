#pragma once

#include <QByteArray>
#include <optional>
#include <string>

#include "loadtags/PathTags.h"

namespace lorimel {

// What the music library takes from a file.
struct SongTags {
    TagDictionary texts;
    QByteArray cover; // a picture file; empty without one

    // Nothing when the tags cannot be read. The cover is only there when it is asked for.
    static std::optional<SongTags> read(const std::string& path, bool withCover = false);
};

} // namespace lorimel
