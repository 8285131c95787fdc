#include "music/SongTags.h"

#include "music/TrackProperties.h"
#include "pictures/Images.h"
#include "records/VQTagLibRecord.h"

namespace lorimel {

std::optional<SongTags> SongTags::read(const std::string& path, bool withCover) {
    const VQTagLibRecordPtr record = VQTagLibRecord::make(path);
    if (record->hasLoadError()) return std::nullopt;
    SongTags tags;
    for (const std::string& key : VQTagLibTunesTrackPropertyRecord::propertyNames())
        if (const QString text = record->textForKey(QString::fromStdString(key)); !text.isEmpty())
            tags.texts[key] = text.toStdString();
    if (withCover) tags.cover = coverOf(record->image());
    return tags;
}

QByteArray SongTags::coverOf(const QImage& image) {
    return image.isNull()
               ? QByteArray()
               : VQNSImageRepresentation(image, image.hasAlphaChannel() ? VQBitmapPNG : VQBitmapJPEG);
}

} // namespace lorimel
