/*
 * Reads the tags of a song file, with its picture on request. A file that cannot be read gives
 * nullopt, while one without texts gives an empty map.
 */
#include "music/SongTags.h"

#include "pictures/Images.h"
#include "tags/Song.h"

namespace lorimel {

std::optional<SongTags> SongTags::read(const std::string& path, bool withCover) {
    const Song song = Song::read(path);
    if (song.readError() != Song::ReadError::None) return std::nullopt;
    SongTags tags;
    song.visitTexts([&](Field field, const QString& text) {
        tags.texts[field.name().toStdString()] = text.toStdString();
    });
    if (withCover) tags.cover = coverOf(song.picture());
    return tags;
}

// JPEG has no transparency, so images with an alpha channel become PNG.
QByteArray SongTags::coverOf(const QImage& image) {
    return image.isNull()
               ? QByteArray()
               : VQNSImageRepresentation(image, image.hasAlphaChannel() ? VQBitmapPNG : VQBitmapJPEG);
}

} // namespace lorimel
