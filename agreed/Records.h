#pragma once

#include "records/VQTagLibRecord.h"
#include "records/VQTagLibRecordArrayController.h"
#include "tags/TagFormats.h"

namespace lorimel {

// A record that works on its file by itself, at once. The program has jobs for that. All of it stands here,
// so that the tests of every room can use it.

inline VQTagLibRecordPtr makeRecord(const std::string& path, unsigned flags = 0) {
    return std::make_shared<VQTagLibRecord>(Song::read(path, flags));
}

// The keys whose values are saved, in their fixed order; and those edited as several lines.
inline QStringList tagKeys() {
    return Fields::all().names().first(Field::textCount);
}
inline QStringList editableTextKeys() {
    return {QStringLiteral("comment"), QStringLiteral("podcastDescription"), QStringLiteral("lyrics")};
}

// What `work` has made of the song comes back into the record.
template <typename Work>
bool workOnSong(const VQTagLibRecordPtr& record, Work work) {
    const Song before = record->song();
    Song after = before;
    const bool isDone = work(after);
    record->take({before, after});
    return isDone;
}

inline void loadWithPath(const VQTagLibRecordPtr& record, const std::string& path, unsigned flags) {
    workOnSong(record, [&](Song& song) { return song.readAgain(path, flags), true; });
}
inline void loadAudioProperties(const VQTagLibRecordPtr& record) {
    workOnSong(record, [](Song& song) { return song.readSound(), true; });
}

// Writes every value; `saveModified` those that were edited, and is true when there are none. Then the record
// is loaded anew. False: see `hasWriteError` and `hasRenameError`.
inline bool saveRecord(const VQTagLibRecordPtr& record, unsigned tagFormatFlags) {
    return workOnSong(record, [&](Song& song) {
        return song.save(tagFormatFlags, Song::Write::AllShown) && song.rename();
    });
}
inline bool saveRecord(const VQTagLibRecordPtr& record) {
    return saveRecord(record, VQTagFormatFlagsFromText(record->song().text("tagFormat").toStdString()));
}
inline bool saveModified(const VQTagLibRecordPtr& record) {
    return !record->isModified() ||
           workOnSong(record, [](Song& song) { return song.save() && song.rename(); });
}
inline bool stripTags(const VQTagLibRecordPtr& record) { // drops all edits with the tags
    return workOnSong(record, [](Song& song) { return song.strip(); });
}

inline QStringList modifiedKeys(const VQTagLibRecordPtr& record) {
    return record->song().edited().names();
}
inline void revertAllValues(const VQTagLibRecordPtr& record) {
    workOnSong(record, [](Song& song) { return song.revert(Fields::all()), true; });
}
inline void revertValueForKey(const VQTagLibRecordPtr& record, const QString& key) {
    workOnSong(record, [&](Song& song) { return song.revert(Fields::named({key})), true; });
}

// Accepts a value for a key and gives it its normal form, or tells in `error` why not.
inline bool validateValue(const VQTagLibRecordPtr& record, QVariant& value, const QString& key,
                          QString* error = nullptr) {
    const std::optional<Field> field = Field::named(key);
    if (!field) return true;
    const QString text = value.toString();
    if (field == Field("image")) {
        if (value.typeId() == QMetaType::QString && text.isEmpty()) value = QVariant();
        if (!text.isEmpty() && error) *error = QStringLiteral("Image is required for Artwork.");
        return text.isEmpty();
    }
    const FieldRow::Form form = field->row().form;
    const std::optional<QString> stored = record->song().accept(*field, text, error);
    const bool describesArtwork =
        form == FieldRow::ImageFormat || form == FieldRow::ImageTitle || form == FieldRow::ImageType;
    if (!stored && describesArtwork && !text.trimmed().isEmpty()) value = QString();
    if (stored && form >= FieldRow::FileName) value = *stored; // numbers and dates stay as they were typed
    return stored.has_value();
}

inline void removeObjectsAtArrangedObjectIndexes(VQTagLibRecordArrayController& list,
                                                 const QList<int>& indexes) {
    Records records;
    for (const int index : indexes)
        if (const VQTagLibRecordPtr record = list.objectAtIndexSafe(index)) records.append(record);
    list.removeObjects(records);
}

} // namespace lorimel
