#include "music/SongTags.h"

#include "music/TrackProperties.h"
#include "records/VQTagLibRecord.h"

namespace lorimel {

std::optional<SongTags> SongTags::read(const std::string& path, bool withCover) {
    const VQTagLibRecordPtr record = VQTagLibRecord::make(path);
    if (record->hasLoadError()) return std::nullopt;
    SongTags tags;
    for (const QString& key : VQTagLibTunesTrackPropertyRecord::propertyNames())
        if (const QString text = record->textForKey(key); !text.isEmpty()) tags.texts.insert(key, text);
    if (withCover) tags.cover = record->image();
    return tags;
}

} // namespace lorimel
