/*
 * Keeps one song as a row of a table and tells the table's list what happens to it. Edits by key
 * run through `change`, which compares the song with a copy taken beforehand and hands the
 * differing fields to the list, if the record is in one. Jobs work on the songs that `songsOf`
 * copies out, and `takeSongs` brings their results back through `take`, which merges them with
 * edits made meanwhile.
 */
#include "records/VQTagLibRecord.h"

#include "platform/MainQueue.h"
#include "records/VQTagLibRecordArrayController.h"

using namespace Qt::StringLiterals;

namespace lorimel {

namespace {

Picture pictureOf(const QVariant& value) {
    return value.typeId() == QMetaType::QImage ? value.value<QImage>() : value.value<Picture>();
}

} // namespace

VQTagLibRecord::VQTagLibRecord(Song song) : m_song(std::move(song)) {}

// Every change of the song goes through here. Answers which fields have other values now.
template <typename Change>
auto VQTagLibRecord::change(Change change) {
    Q_ASSERT(!m_list || MainQueue::isMain());
    const Song before = m_song;
    change(m_song);
    const Fields changed = m_song.differences(before);
    // The list is told even when no field differs, since it also recounts here whether the record
    // is modified.
    if (m_list) m_list->recordHasChanged(*this, changed);
    return changed;
}

Fields VQTagLibRecord::take(ChangedSong song) {
    Fields changed = song.fields;
    if (m_song.isCopyOf(song.before)) {
        m_song = std::move(song.after);
        if (m_list) m_list->recordHasChanged(*this, changed);
    } else {
        // The song was edited while the job ran. The result becomes the base, and the fields in
        // which the edited song differs from `before` are laid over it: if the job set the artist
        // and the user the title, both survive, and only the artist is reported as changed.
        changed = change([&](Song& own) {
            const Song now = std::exchange(own, std::move(song.after));
            for (const Field field : now.differences(song.before)) own.adopt(field, now);
        });
    }
    // This shortens the answer only; the list has already been told of all the fields.
    if (changed.contains("image")) // what describes a picture goes with it
        for (const Field field : Fields{"imageFormat", "imageTitle", "imageType"}) changed.remove(field);
    return changed;
}

// Values by key

QVariant VQTagLibRecord::valueForKey(const QString& key) const {
    const std::optional<Field> field = Field::named(key);
    if (!field) return m_song.fact(key);
    return field == Field("image") ? QVariant(image()) : QVariant(m_song.text(*field));
}

QString VQTagLibRecord::textForKey(const QString& key) const {
    return m_song.textOf(key);
}

void VQTagLibRecord::setValueForKey(const QVariant& value, const QString& key) {
    setValueAndCheck(value, key);
}

bool VQTagLibRecord::setValueAndCheck(const QVariant& value, const QString& key) {
    const std::optional<Field> field = Field::named(key);
    if (!field) return false;
    const bool takesPicture = field == Field("image");
    const QString text = value.toString();
    // Text is no picture, so it is refused before anything changes. A QImage has no text form and
    // passes; an empty value passes too and sets an empty picture.
    if (takesPicture && !text.isEmpty()) return false;
    const Fields changed = change([&](Song& song) {
        if (takesPicture)
            song.setPicture(pictureOf(value));
        else
            song.set(*field, text);
    });
    return changed.contains(*field);
}

std::string VQTagLibRecord::path() const {
    return m_song.path();
}
VQTagLibRecord::LoadError VQTagLibRecord::loadError() const {
    return LoadError(m_song.readError());
}
bool VQTagLibRecord::hasAudioProperties() const {
    return m_song.hasSound();
}
bool VQTagLibRecord::hasWriteError() const {
    return m_song.hasWriteError();
}
bool VQTagLibRecord::hasRenameError() const {
    return m_song.hasRenameError();
}

// Changes since loading

bool VQTagLibRecord::isModified() const {
    return m_song.isEdited();
}
bool VQTagLibRecord::isModified(const QString& key) const {
    const std::optional<Field> field = Field::named(key);
    return field && m_song.edited().contains(*field);
}
// Checks

bool VQTagLibRecord::isReadOnly() const {
    return m_song.isReadOnly();
}
bool VQTagLibRecord::isEditable(QString* message) const {
    return m_song.isEditable(message);
}

bool VQTagLibRecord::isEditable(const QString& key, QString* message) const {
    const std::optional<Field> field = Field::named(key);
    if (field) return m_song.isEditable(*field, message);
    // A key that is no field can't be edited in any case. The song's own reason comes first, and
    // the column is blamed only when the song itself could be edited.
    if (isEditable(message) && !key.isEmpty() && message) *message = u"Column '{{TITLE}}' is read-only."_s;
    return false;
}

// Artwork

bool VQTagLibRecord::hasImage() const {
    return m_song.hasPicture();
}
QImage VQTagLibRecord::image() const {
    return m_song.picture().image();
}

QList<Song> songsOf(const Records& records) {
    QList<Song> songs;
    songs.reserve(records.size());
    for (const VQTagLibRecordPtr& record : records) songs.append(record->song());
    return songs;
}

// The three lists run in parallel: `before` and `after` need an entry for each record, in the same
// order.
void takeSongs(const Records& records, const QList<Song>& before, const QList<Song>& after) {
    for (qsizetype i = 0; i < records.size(); ++i) // others may have gone on meanwhile
        if (!after[i].isCopyOf(before[i])) records[i]->take({before[i], after[i]});
}

Records recordsOf(const QList<Song>& songs) {
    Records records;
    records.reserve(songs.size());
    for (const Song& song : songs) records.append(std::make_shared<VQTagLibRecord>(song));
    return records;
}

} // namespace lorimel
