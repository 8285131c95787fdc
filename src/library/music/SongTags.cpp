/*
 * Reads a song file once and copies out what the caller asks for, together with the state of the
 * file.
 */
#include "music/SongTags.h"

#include "songs/Song.h"

using namespace Qt::StringLiterals;

namespace lorimel {

std::optional<SongTags> SongTags::read(const std::string& path, unsigned parts) {
    // Were the state taken afterwards, a write during the reading would leave old tags beside a
    // new state, and nobody would notice.
    const FileState file = FileState::of(path); // before it is read
    const Song song = Song::read(path, parts & WithLength ? unsigned(Song::WithSound) : 0);
    if (song.readError() != Song::ReadError::None) return std::nullopt;
    SongTags tags;
    tags.file = file;
    song.visitTexts([&](Field field, const QString& text) { tags.texts[field] = text.toStdString(); });
    if (parts & WithCover) tags.cover = song.picture().packed().file();
    if (parts & WithLength) tags.length = song.fact(u"durationSortValue"_s).toLongLong();
    return tags;
}

} // namespace lorimel
