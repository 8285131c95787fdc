#pragma once

#include <QImage>
#include <QVariantMap>
#include <optional>
#include <string>

namespace lorimel {

// What the music library takes from a file: texts by record key, and the cover.
struct SongTags {
    QVariantMap texts;
    QImage cover;

    // Nothing when the tags cannot be read. The cover is only there when it is asked for.
    static std::optional<SongTags> read(const std::string& path, bool withCover = false);
};

} // namespace lorimel
