#include "music/SongTags.h"

#include "songs/Song.h"

namespace lorimel {

std::optional<SongTags> SongTags::read(const std::string& path, bool withCover) {
    const Song song = Song::read(path);
    if (song.readError() != Song::ReadError::None) return std::nullopt;
    SongTags tags;
    song.visitTexts([&](Field field, const QString& text) { tags.texts[field] = text.toStdString(); });
    if (withCover) tags.cover = song.picture().packed().file();
    return tags;
}

} // namespace lorimel
